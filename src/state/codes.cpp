#include "state/codes.h"

#include <initializer_list>

#include "services/common.h"

namespace ostravel {
namespace {

struct Span {
  int from, to;
  Span(int one) : from(one), to(one) {}
  Span(int from, int to) : from(from), to(to) {}
};

bool In(int code, std::initializer_list<Span> spans) {
  for (const Span& s : spans)
    if (code >= s.from && code <= s.to) return true;
  return false;
}

}  // namespace

namespace Consts {

bool FoCode::IsKingdom(int code) { return code == 20300101; }
bool FoCode::IsResource(int code) {
  return In(code, {{20100101, 20100106}, {20800101, 20800105}, {20700601, 20700605}});
}
bool FoCode::IsAllianceResource(int code) { return In(code, {{20100107, 20100111}}); }
bool FoCode::IsMonster(int code) {
  return In(code, {{20200100, 20200299}, {20800400, 20800599}, {20700400, 20700599}});
}
bool FoCode::IsRareMonster(int code) {
  return In(code, {{20200201, 20200207}, {20700501, 20700506}, {20800501, 20800505}});
}
bool FoCode::IsMagdar(int code) { return code == 20200205; }
bool FoCode::IsSummon(int code) { return In(code, {{20200202, 20200205}}); }
bool FoCode::IsMonsterFortress(int code) { return code == 20100201; }
bool FoCode::IsParliament(int code) { return code == 20400101; }
bool FoCode::IsShrine(int code) { return In(code, {{20400201, 20400401}, {20800201, 20800203}}); }
bool FoCode::IsShrine1(int code) { return In(code, {20400201, 20800202}); }
bool FoCode::IsShrine2(int code) { return In(code, {20400301, 20800203}); }
bool FoCode::IsShrine3(int code) { return code == 20400401; }
bool FoCode::IsCvCGate(int code) { return In(code, {{20700101, 20700105}}); }
bool FoCode::IsCvCFortress(int code) { return In(code, {20700201, 20700202}); }
bool FoCode::IsCVCAncientTemple(int code) { return code == 20700301; }
bool FoCode::IsCharm(int code) { return In(code, {{20500101, 20500104}}); }
bool FoCode::IsAllianceBuilding(int code) { return In(code, {{20600101, 20600103}}); }
bool FoCode::IsAllianceBuilding1(int code) { return code == 20600101; }
bool FoCode::IsAllianceBuilding2(int code) { return code == 20600102; }
bool FoCode::IsAllianceBuilding3(int code) { return code == 20600103; }
bool FoCode::IsBFObject(int code) { return In(code, {{20800201, 20800302}}); }
bool FoCode::IsBFShrine(int code) { return In(code, {{20800201, 20800203}}); }
bool FoCode::IsBFShrine1(int code) { return In(code, {20800201, 20700301}); }
bool FoCode::IsBFShrine2(int code) { return code == 20800202; }
bool FoCode::IsBFShrine3(int code) { return code == 20800203; }
bool FoCode::IsBFBuilding(int code) { return In(code, {20800301, 20800302}); }
bool FoCode::IsBFBuilding1(int code) { return code == 20800301; }
bool FoCode::IsBFBuilding2(int code) { return code == 20800302; }

bool ItemCode::IsCollectible(int code) {
  return In(code, {halloween_candy, christmas_decoration, anniversary_decoration,
                   anniversary_decoration3, valentines_chocolate});
}
bool ItemCode::CheckEventSkin(int code) {
  return In(code, {merry_christmas, roaming_spirits, happy_anniversary, sweet_anniversary,
                   roaming_spirits_2, valentine_skin});
}

std::string MonsterInvadeDifficulty::GetDifficultyI2Text(int difficulty) {
  return Common::GetI2Text(difficulty == normal ? "normal" : difficulty == hard ? "hard" : "easy");
}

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

std::string CVCLeague::GetTextCVCLeague(int league) {
  if (league == 0) return "";
  if (league >= league1 && league <= league3) return Common::GetI2Text("cvc_major", league);
  if (league == rookie || league == rookie_2) return Common::GetI2Text("cvc_rookie");
  return Common::GetI2Text("cvc_minor", league - rookie_2);
}

}  // namespace Consts
}  // namespace ostravel
