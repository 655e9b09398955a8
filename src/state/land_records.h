// Plots of land: squares of 8 by 8 cells of the world map, which players own on the chain.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct LandStats : Record {
  float token = 0, osva = 0;  // DAI, and the game's own token
  uint64_t resources = 0;     // sum of `resource`
  List<uint64_t> resource;    // food, wood, stone and gold
};

struct LandProfile : Record {
  std::string comment, image;
  uint32_t color = 0;
};

struct LandAttributeData : Record {
  int devRank = 0, devPoint = 0;
  // earned so far; in store now
  Ref<LandStats> stats = Make<LandStats>(), storage = Make<LandStats>();
  Ref<LandProfile> profile = Make<LandProfile>();
};

struct LandSaleData : Record {
  int status = 0;
  std::string price;
};

struct LandOwnerData : Record {
  std::string name, address;
};

struct LandInfoData : Record {
  int landId = 0;
  std::string landName;
  Ref<LandAttributeData> attributes = Make<LandAttributeData>();
  Ref<LandSaleData> sale;
  Ref<LandOwnerData> owner;  // null if nobody owns it
  bool contributed = false;
  bool isMainLand = false;
};

// The player's own plots, the most developed first.
struct LandState : Record {
  List<Ref<LandInfoData>> lands;
};

}  // namespace ostravel
