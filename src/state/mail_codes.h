// Codes of letters and reports.
#pragma once

namespace ostravel::Consts {

struct MailType {
  static constexpr int normal = 0, alliance = 1, alliance_invite = 2,
                       alliance_monster_invade_start = 3, system = 11, system_package_purchase = 12,
                       system_event = 13, system_nft = 14, system_notice = 15, system_welcome = 16,
                       system_shrine_event_result = 18, system_cvc_reward = 19,
                       system_monster_invade_result = 20, report_battle = 21, report_gather = 22,
                       report_monster = 23, report_spy = 24, report_debuff = 25,
                       report_spy_resource = 26, report_spied = 27, report_spied_resource = 28,
                       report_shrine_battle = 29, report_spied_shrine = 30,
                       report_building_battle = 31, report_spied_building = 32, report_search = 34,
                       report_monster_invade_battle = 35, system_cvc_king_kick = 36,
                       report_buff = 39, report_atk_skill = 40;
};

struct MailCategory {
  static constexpr int personal = 0, report = 1, alliance = 2, system = 3, like = 4, sent = 5;
  static int Of(int mailType);
};

struct MailStatus {
  static constexpr int unread = 0, read = 1, deleted = 99;
};

// Kinds of the parts of a mail.
struct MailModType {
  static constexpr int obtain_resource = 1, obtain_token = 2, obtain_item = 3, battle_title = 4,
                       battle_troops_info = 7, debuff = 18, drago_exp_level = 46, buff = 50,
                       skill_attack = 51, kingdom_wall_durability = 52;
};

struct BattleResult {
  static constexpr int win = 1, epic_win = 2, lose = 3, epic_lose = 4;
};

struct SpyResult {
  static constexpr int success = 1, fail = 2;
};

}  // namespace ostravel::Consts
