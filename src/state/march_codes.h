// Codes of marches, rallies and the alarms before them.
#pragma once

namespace ostravel::Consts {

struct MarchType {
  static constexpr int gather = 1, battle = 2, gathering = 3, occupy = 4, attack_monster = 5,
                       spy = 6, support = 7, rally_join = 8, monster_invade = 9,
                       attack_fortress = 10;
};

struct MarchState {
  static constexpr int prepare = 0, march = 1, working = 2, returning = 3, rally = 4,
                       rally_joined = 5, attack = 6, finished = 99, cancel = -1;
};

struct RallyTime {
  static constexpr int min_5 = 5, min_10 = 10, min_15 = 15, min_30 = 30;
};

struct AlarmType {
  static constexpr int attack = 1, spy = 2, support = 3;
};

struct SupportStatus {
  static constexpr int supporting = 1, waiting = 2, reserved = 3, build_supporting = 4;
};

struct BgmMode {
  static constexpr int peace = 1, attack = 2, rally_attack = 3, under_attack = 4,
                       under_rally_attack = 5;
};

}  // namespace ostravel::Consts
