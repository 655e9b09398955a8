// Codes of quests and events.
#pragma once

namespace ostravel::Consts {

struct QuestGroup {
  static constexpr int main = 1, side = 2, daily = 11, weekly = 12;
};

struct QuestStatus {
  static constexpr int notOpen = 0, run = 1, complete = 2, claim = 3, cancel = 99;
};

struct QuestType {
  static constexpr int build_target = 101, research_target = 102, build = 103, research = 104,
                       harvest = 105, gathering_target = 106, monster_target = 107, monster = 108,
                       use_item_target = 109, use_boost_item = 110, use_resource_item = 111,
                       use_speedup_item = 112, help = 113, train_target = 114, train = 115,
                       alliance_join = 116, kill_troops = 117, heal_troops = 118,
                       power_target = 119, power_up = 120, building_power_up = 121,
                       research_power_up = 122, troops_power_up = 123, build_multi_target = 124,
                       change_profile_img = 125, spy = 127, use_speedup_item_duration = 128,
                       buy_caravan = 129, train_start = 130, total_troops = 131,
                       equip_treasure = 133, change_profile_name = 134, gathering = 135,
                       train_infantry = 136, train_ranged = 137, train_cavalry = 138,
                       event_point = 139, monster_target_no_level = 140, recycle = 148,
                       collect_build = 151, collect_research = 152, collect_harvest = 153,
                       collect_gathering = 154, collect_kill_monster = 155, collect_help = 156,
                       collect_train = 157, siege_object = 183, friend_kingdom_growth = 190,
                       gain_item_target = 191;
};

struct EventType {
  static constexpr int normal = 1, personal = 2, unlimited = 3, point_ranking = 4,
                       point_ranking2 = 5, collect = 6, exchange = 7, gathering = 8,
                       battlefield_point = 9, battlefield = 10, monster_invade = 16, cvc = 18,
                       cvc_point = 19, cvc_ranking = 20, cvc_donation = 21, cvc_exchange = 22;
};

struct EventStatus {
  static constexpr int notOpen = 0, run = 1, finished = 99;
};

struct EventMastCode {
  static constexpr int best_of_kingdom = 602, halloween = 603, christmas = 604, settler = 605,
                       anniversary = 606, anniversary_3 = 607, valentine = 608,
                       halloween_piece = 601034, christmas_piece = 601035,
                       anniversary_piece = 601085, anniversary_3_piece = 601086,
                       valentine_piece = 601088, monster_invade = 601073,
                       cvc_personal_ranking = 601080, cvc_alliance_ranking = 601081,
                       cvc_continent_ranking = 601082;
};

}  // namespace ostravel::Consts
