// Codes that most features need: limits, prices, resources and red dots. Others are in a header for
// their subject, beside this one or in the only feature that needs them.
#pragma once

namespace ostravel::Consts {

// Limits, and times in seconds. An action that costs `use_over_crystal` crystals or more asks for
// confirmation.
struct Global {
  static constexpr int MaxBuildingLevel = 35, MaxAllianceRank4Members = 8, MaxActionPoint = 150,
                       FreeSilverChestTime = 300, FreeGoldChestTime = 172800,
                       FreePlatinumChestTime = 604800, max_treasure_level = 5,
                       max_treasure_skill_level = 5, max_troops_tier = 7,
                       max_skin_enchant_level = 10, use_over_crystal = 2000, cvc_time = 2419200,
                       cvc_interval_time = 4838400;
  static constexpr float ActionPointRegenTime = 300.0;
};

struct ResourceCode {
  static constexpr int food = 10100001, wood = 10100002, stone = 10100003, gold = 10100004,
                       crystal = 10100005;
};

// Indices in the kingdom's list of resources.
struct ResourceIdx {
  static constexpr int food = 0, wood = 1, stone = 2, gold = 3, crystal = 4, dsa = 5;
};

// Crystal prices of fixed actions.
struct NeedCrystal {
  static constexpr int alliance_create = 200, alliance_change_tag = 100, alliance_change_name = 100,
                       alliance_change_flag = 100, change_name = 100, march_boost = 100,
                       mastery_reset = 1000;
};

// Indices in the list of red dots; `max` is the list's length.
struct ReddotIdx {
  static constexpr int quest_main = 0, quest_daily = 1, message_personal = 2, message_report = 3,
                       message_system = 4, message_alliance = 5, alliance_help = 6,
                       alliance_battle = 7, alliance_donate = 8, alliance_gift = 9,
                       alliance_request = 10, vip_bonus = 11, quest_event = 12,
                       pkg_subscription = 13, alliance_poll = 14, quest_event_bf = 15,
                       pkg_limited = 17, max = 18;
};

}  // namespace ostravel::Consts
