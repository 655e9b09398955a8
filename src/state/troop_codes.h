// Codes of troops.
#pragma once

namespace ostravel::Consts {

struct TroopType {
  static constexpr int infantry = 1, ranged = 2, cavalry = 3;
};

struct TroopCode {
  static constexpr int militia = 50100101, warrior = 50100102, knight = 50100103,
                       guardian = 50100104, crusader = 50100105, paladin = 50100106,
                       destroyer = 50100107, hunter = 50100201, longbowman = 50100202,
                       ranger = 50100203, crossbowman = 50100204, sniper = 50100205,
                       marksman = 50100206, musketeer = 50100207, stableman = 50100301,
                       horseman = 50100302, heavycavalry = 50100303, ironcavalry = 50100304,
                       dragoon = 50100305, marauder = 50100306, valkyrie = 50100307;
};

struct TrainStatus {
  static constexpr int can_train = 1, in_training = 2, not_enough_condition = 4;
};

}  // namespace ostravel::Consts
