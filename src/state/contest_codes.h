// Codes of contests: between monsters, alliances and continents.
#pragma once

#include <string>

namespace ostravel::Consts {

// Titles that a ruler grants.
struct ShrineTitleCode {
  static constexpr int king = 101, queen = 102, duke = 103, count = 104, baron = 105, general = 106,
                       minister = 107, architect = 108, alchemist = 109, maid = 110, clown = 111,
                       butcher = 112, slave = 113;
};

struct BFStatus {
  static constexpr int offline = 0, online = 1;
};

struct CVCLeague {
  static constexpr int league1 = 1, league2 = 2, league3 = 3, rookie = 4, rookie_2 = 5, minor_1 = 6;
  static std::string GetTextCVCLeague(int league);
};

struct MonsterInvadeDifficulty {
  static constexpr int easy = 1, normal = 2, hard = 3;
  static std::string GetDifficultyI2Text(int difficulty);
};

}  // namespace ostravel::Consts
