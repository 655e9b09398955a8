// Codes of alliances: members, gifts, polls and buildings.
#pragma once

namespace ostravel::Consts {

struct MemberRank {
  static constexpr int rank_1 = 1, rank_2 = 2, rank_3 = 3, rank_4 = 4, rank_leader = 99;
};

struct AllowType {
  static constexpr int always = 1, request = 2;
};

struct DonateType {
  static constexpr int resource = 0, gold = 1;
};

struct PollStatus {
  static constexpr int empty = 0, run = 1, finished = 2, cancel = 99;
};

struct AllianceBuildingStatus {
  static constexpr int building = 0, normal = 1, in_fire = 2, repair = 3, not_siege = 4,
                       destoryed = 99;
};

struct AllyGiftCode {
  static constexpr int bronze = 10105001, silver = 10105002, gold = 10105003, platinum = 10105004,
                       diamond = 10105005, dragonLv1 = 10105012, dragonLv2 = 10105013,
                       dragonLv3 = 10105014;
};

}  // namespace ostravel::Consts
