#include "state/mail_codes.h"

namespace ostravel::Consts {

int MailCategory::Of(int mailType) {
  using Type = MailType;
  switch (mailType) {
    case Type::alliance:
    case Type::alliance_invite:
    case Type::alliance_monster_invade_start:
      return alliance;
    case Type::system:
    case Type::system_package_purchase:
    case Type::system_event:
    case Type::system_nft:
    case Type::system_notice:
    case Type::system_cvc_reward:
    case Type::system_monster_invade_result:
    case Type::system_cvc_king_kick:
      return system;
    case Type::report_battle:
    case Type::report_gather:
    case Type::report_monster:
    case Type::report_spy:
    case Type::report_debuff:
    case Type::report_spy_resource:
    case Type::report_spied:
    case Type::report_spied_resource:
    case Type::report_shrine_battle:
    case Type::report_search:
    case Type::report_monster_invade_battle:
    case Type::report_buff:
    case Type::report_atk_skill:
      return report;
  }
  return personal;
}

}  // namespace ostravel::Consts
