// Codes of the city: buildings and their places, tasks that take time, research.
#pragma once

namespace ostravel::Consts {

struct BuildingCode {
  static constexpr int castle = 40100101, storage = 40100102, watchtower = 40100103,
                       treasurehouse = 40100104, arcademy = 40100105, hospital = 40100106,
                       hallofalliance = 40100107, wall = 40100108, tradingpost = 40100109,
                       dragonest = 40100110, barrack = 40100201, farm = 40100202,
                       lumbercamp = 40100203, quarry = 40100204, goldmine = 40100205;
};

struct BuildingState {
  static constexpr int normal = 1, in_construct = 2, in_destroy = 3;
};

// Positions in the city: the first and last inside and outside the wall.
struct PositionCode {
  static constexpr int minInner = 1, maxInner = 10, minOuter = 101, maxOuter = 116;
};

struct TaskCode {
  static constexpr int build = 1, march = 2, train = 3, gather = 4, march_return = 5, research = 6,
                       support = 7, adv_build = 8, rally = 9, rally_joined = 10, rally_march = 11,
                       heal = 12, build_alliance_building = 13, search = 14,
                       alliance_research = 101, valliance_build = 102;
};

struct TaskStatus {
  static constexpr int run = 1, claimed = 2, complete = 3, cancel = 99;
};

struct ResearchStatus {
  static constexpr int can_learn = 1, in_learning = 2, max_level = 3, not_enough_condition = 4,
                       can_donation = 5;
};

}  // namespace ostravel::Consts
