#include "kingdom/building_kind.h"

#include "kingdom/building_bubble.h"
#include "state/city_codes.h"

namespace ostravel {
namespace {

using Code = Consts::BuildingCode;
using Task = Consts::TaskCode;
using Bubble = BuildingBubble;
using Kind = BuildingKind;

constexpr BuildingKind kKinds[] = {
    {.code = Code::castle,
     .sound = "castle_click",
     .body = Kind::kLively,
     .cheer = 1.35f,
     .scaffold = {0, -26},
     .builders = -82},
    {.code = Code::storage, .sound = "storage_click", .body = Kind::kLively},
    {.code = Code::watchtower,
     .sound = "watchtower_click",
     .body = Kind::kLively,
     .cheer = 0.5f,
     .task = Task::search,
     .scaffold = {-17.7f, 13.5f}},
    {.code = Code::treasurehouse,
     .sound = "tresurehouse_click",
     .calls = &Bubble::ShowIfFreeChest,
     .tapped = &Bubble::OpenChestWindow,
     .apart = true},
    {.code = Code::arcademy,
     .sound = "academy_click",
     .effect = "fx_build_academy",
     .task = Task::research,
     .tapped = &Bubble::ClaimResearch},
    {.code = Code::hospital,
     .sound = "hospital_click",
     .body = Kind::kLively,
     .effect = "fx_build_hospital",
     .calls = &Bubble::ShowAndAnnounceIfHealedOrFull,
     .tapped = &Bubble::ClaimHealedOrOpenFullHospital},
    {.code = Code::hallofalliance,
     .sound = "hallofalliance_click",
     .calls = &Bubble::ShowIfMembersNeedHelp,
     .tapped = &Bubble::HelpAllMembers},
    {.code = Code::wall,
     .sound = "wall_click",
     .cheer = 1.35f,
     .calls = &Bubble::ShowIfWallRepairable,
     .tapped = &Bubble::OpenWall,
     .apart = true},
    {.code = Code::tradingpost,
     .sound = "market_click",
     .calls = &Bubble::ShowIfNewTraders,
     .tapped = &Bubble::OpenCaravan,
     .apart = true},
    {.code = Code::dragonest,
     .sound = "dragoslair_click2",
     .body = Kind::kMoves,
     .scaffoldSize = 0.7f},
    {.code = Code::barrack,
     .sound = "march_monster",
     .body = Kind::kMoves,
     .cheer = 0.7f,
     .task = Task::train,
     .outside = true,
     .tapped = &Bubble::ClaimTroops},
};

constexpr BuildingKind Field(int code, const char* sound) {
  return {.code = code,
          .sound = sound,
          .body = Kind::kMoves,
          .cheer = 0.7f,
          .outside = true,
          .calls = &Bubble::UpdateHarvestAndShowIfReady,
          .tapped = &Bubble::Harvest};
}

constexpr BuildingKind kFields[] = {
    Field(Code::farm, "farm_click"), Field(Code::lumbercamp, "lumbermill_click"),
    Field(Code::quarry, "qurry_click"), Field(Code::goldmine, "goldmine_click")};

}  // namespace

const BuildingKind& BuildingKind::Of(int code) {
  static constexpr BuildingKind kPlain;
  for (const BuildingKind& kind : kKinds)
    if (kind.code == code) return kind;
  for (const BuildingKind& field : kFields)
    if (field.code == code) return field;
  return kPlain;
}

}  // namespace ostravel
