// Codes of tokens: what the player also owns outside the game.
#pragma once

namespace ostravel::Consts {

struct Network {
  static constexpr int ETHEREUM = 0, POLYGON = 1;
};

struct NftTokenType {
  static constexpr int resource = 0, item = 1, invite = 100;
};

struct NftItemStatus {
  static constexpr int created = 0, mint_requested = 1, minted = 4, use_requested = 5, used = 6,
                       cancelled = 99;
};

struct ResourceNftStatus {
  static constexpr int minted = 4, gift = 7, cancelled = 99;
};

struct LandType {
  static constexpr int my = 0;
};

}  // namespace ostravel::Consts
