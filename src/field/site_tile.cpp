#include "field/site_tile.h"

#include <algorithm>

#include "cards/node_alliance_flag.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/shield_status.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/worlds.h"

namespace ostravel {

FIELDS(SiteTile, LabelTile, spineShield, dome, txtName, imgAllyBg, nodeFlag, txtInSiegeKingdom,
       imgWorldBg, txtWorld, imgState, txtStateTime, txtCalc, barStateTime, goUI, imgTerritory)
FIELDS(ShrineTile, SiteTile)
FIELDS(ParliamentTile, SiteTile)
FIELDS(GateTile, SiteTile)
OPTIONAL(ParliamentTile, txtCalc)

namespace {

using Fo = Consts::FoCode;
constexpr int kAlarm = 0xFF7A5C;

}  // namespace

void SiteTile::Wake() {
  LabelTile::Wake();
  imgBar = barStateTime->fill->Get<Image>();
}

void SiteTile::SetCode(int code) {
  spineTile->Load("building", Skeleton(code), 1, "default");
  spineShield->Load("fx", dome);
  spineShield->Play("animation");
}

void SiteTile::SetTile(const Ref<FieldObject>& fo) {
  LabelTile::SetTile(fo);
  PlayIdleAnimation();
  SetText(txtName, obj->name());
  SetTextColor(txtName, 0xFFFFFF);
  startedSiege = ParseTime(obj->param["shield"]["started"].Str()).value_or(Time());
  shownSecond = -1;
  RenderTag();
  ShowArea();
  ShowHolder();
  ShowTime();
}

void SiteTile::Select(const Ref<FieldObject>& fo) {
  LabelTile::Select(fo);
  Core::sound()->Effect(Ambience());
}

void SiteTile::Enabled() {
  LabelTile::Enabled();
  if (obj) Core::sound()->Effect(Ambience());
}

void SiteTile::RenderTag() { ScaleTag(goUI, 1); }

void SiteTile::Start() {
  EveryFixedFrame(Handler(this, [this] {
    if (!obj || !node()->ActiveInTree()) return;
    ShowTime();
    MoveMapToShowCountdown();
  }));
}

// Moves the map up if the countdown of a site is under the buttons of the main screen, as after a
// jump to it.
void SiteTile::MoveMapToShowCountdown() {
  constexpr float kLowestEdge = 325;  // distance from the lower edge of the screen
  auto map = FieldControl::instance;
  if (!map || map->node()->position() != node()->position() * -Grid::zoom) return;
  const float hidden = kLowestEdge - Screen::Units().y / 2 - imgState->node()->WorldRect().y;
  if (hidden > 0) map->MovePos(map->node()->position() + Vec3{0, hidden, 0}, 0.2f);
}

// --- holder

bool SiteTile::IsHeldByUs() const {
  auto me = Data()->kingdom;
  if (Data()->IsInBF()) return !obj->occupied || obj->occupied->worldId == me->worldId;
  const std::string holder = obj->param["siege"]["_id"].Str();
  return !holder.empty() && holder == me->allianceId;
}

void SiteTile::ShowArea() {
  const char* area = !obj->param["siege"] ? "img_shrine_zone"
                     : IsHeldByUs()       ? "img_alliance_zone"
                                          : "img_alliance_enemy_zone";
  imgTerritory->SetSprite(Core::res()->Get<Sprite>(area));
}

void SiteTile::ShowHolder() {
  const Json siege = obj->param["siege"];
  const bool war = Data()->IsInBF(), held = siege && obj->param["shield"];
  SetVisible(imgAllyBg, held && !war);
  SetVisible(imgWorldBg, held && war && obj->occupied && obj->occupied->worldId);
  if (!held) return;
  if (war) return ShowHolderWorld();
  nodeFlag->Set(Read<AllianceData>(siege));
  SetText(txtInSiegeKingdom, siege["name"].Str());
  SetTextColor(txtInSiegeKingdom, HolderColor());
}

void SiteTile::ShowHolderWorld() {
  const int world = obj->occupied ? obj->occupied->worldId : 0;
  if (!world) return;
  const bool own = world == Data()->kingdom->worldId;
  SetImage(imgWorldBg, Worlds::OwnOrForeignEmblem(world));
  SetTextColor(txtName, own ? 0x00B2FC : 0xF55C26);
  SetText(txtWorld, std::to_string(world));
}

// --- protection

int64_t SiteTile::Left(const char* when) const {
  const std::string date = obj->param["shield"][when].Str();
  // Includes the current second.
  return date.empty() ? 0 : Data()->GetRemainSec(date) + 1;
}

void SiteTile::ShowTime() {
  const int64_t second = Data()->GetServerTime().ms / 1000;
  if (second == std::exchange(shownSecond, second)) return;
  const Json shield = obj->param["shield"];
  const bool counting = txtCalc && obj->param["inFinalApproach"].Bool();
  const bool safe = obj->IsInShield();
  SetVisible(imgState, counting || shield);
  SetVisible(txtCalc, counting);
  SetVisible(txtStateTime, !counting);
  SetVisible(barStateTime, !counting && shield && safe);
  SetVisible(spineShield, safe);
  if (counting) {
    constexpr int kDots = 4;
    std::string dots(kDots, ' ');
    for (int i = 0; i < second % kDots; i++) dots[size_t(i)] = '.';
    return SetText(txtCalc, Common::GetI2Text("cvc_calculating") + dots);
  }
  if (!shield) return;
  if (!safe) return ShowSiegeTimeLeft();
  const int64_t protection = Data()->GetRemainSec(startedSiege);
  // 0 while the site is just about to open.
  const int64_t rest = Left("ended") > 0 ? 0 : Left("next");
  const int64_t left = std::max<int64_t>(protection >= 1 ? protection : rest, 0);
  ShowStateText("in protect", left, true);
  barStateTime->SetValue(ShieldStatus::ElapsedProtectionShare(shield, left));
}

void SiteTile::ShowSiegeTimeLeft() {
  const bool ours = obj->param["siege"] && IsHeldByUs();
  ShowStateText(ours ? "Occupied" : "siege", Left("ended"), ours);
  SetTextColor(txtStateTime, ours ? Common::GetAllianceColor() : kAlarm);
}

void SiteTile::ShowStateText(const std::string& key, int64_t left, bool calm) {
  SetText(txtStateTime, Common::GetI2Text(key) + " <color=#6cff00>" +
                            Common::ConvertSecToTimeString(std::max<int64_t>(left, 0)) +
                            "</color>");
  SetTextColor(txtStateTime, 0xFFFFFF);
  SetImage(imgState, calm ? "bg_shrine_time_01" : "bg_shrine_time_02");
  SetImage(imgBar, calm ? "gauge_green" : "gauge_red");
}

// --- three kinds

std::string ShrineTile::Skeleton(int code) const {
  if (Fo::IsCvCFortress(code)) return "fo_" + std::to_string(code);
  static const std::map<int, std::string> looks = {{Fo::shrine_1, "fo_204_2"},
                                                   {Fo::bf_shrine_2, "fo_204_2"},
                                                   {Fo::shrine_2, "fo_204_3"},
                                                   {Fo::bf_shrine_3, "fo_204_3"},
                                                   {Fo::shrine_3, "fo_204_4"}};
  auto look = looks.find(code);
  return look == looks.end() ? "" : look->second;
}

std::string ParliamentTile::Skeleton(int code) const {
  return code == Fo::cvc_ancient_temple ? "fo_20700301" : "fo_204_1";
}

int ParliamentTile::HolderColor() const {
  return IsHeldByUs() ? Common::GetAllianceColor() : kAlarm;
}

void ParliamentTile::ShowSiegeTimeLeft() {
  ShowStateText("siege", obj->param["shield"]["ended"] ? Left("ended") : ShieldStatus::kLongest,
                false);
}

bool GateTile::IsHeldByUs() const {
  return obj->param["siege"]["worldId"].Int() == Data()->kingdom->worldId;
}

void GateTile::PlayIdleAnimation() {
  auto row = Table::GetCVCObject(obj->x(), obj->y());
  if (!row) return spineTile->Play("gate_000");
  spineTile->Play(row->d == 90    ? "gate_090"
                  : row->d == 180 ? "gate_180"
                  : row->d == 270 ? "gate_270"
                                  : "gate_000");
}

}  // namespace ostravel
