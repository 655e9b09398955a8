#include "field/resource_tile.h"

#include <algorithm>

#include "cards/node_alliance_flag.h"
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

namespace ostravel {

FIELDS(ResourceTile, LabelTile, imgTile, infoEmpty, imgGauge, txtResourceLevel, infoLevel, txtLevel,
       imgGather, infoRemain, txtRemain, imgResource, infoGather, txtGather, imgGatherGauge,
       goOccupied, txtOccupiedKingdomName, imgOccupiedGather, infoAlliance, allyflag, txtAllyTag,
       txtStateTime, barStateTime, objTag)

namespace {

using Fo = Consts::FoCode;

// The code that determines the picture. All levels look the same.
int PictureCodeOf(int code) {
  auto row = Table::GetFieldObjectByCode(code, 1);
  return row && row->asset ? row->asset : code;
}

// While troops gather, a field looks like the city's building for its resource.
std::string FigureWhileGathering(int code) {
  constexpr int kFirst = Fo::mine_crystal, kLast = Fo::alliance_crystal, kToCity = 20000101;
  const int look = PictureCodeOf(code);
  return std::to_string(look >= kFirst && look <= kLast ? look : look + kToCity);
}

// The last digits are 1 for food to 6 for tokens; those of alliance fields begin at 7.
std::string SoundOf(int code) {
  static const char* kinds[] = {"fieldfarm", "fieldlumbermil", "fieldqurry", "fieldgoldmine",
                                "crystalmine"};
  if (!Fo::IsResource(code) && !Fo::IsAllianceResource(code)) return "";
  const int kind = code % 100;
  return std::string("osv_effect_") + kinds[kind > 6 ? kind - 7 : std::min(kind - 1, 4)] + "_click";
}

}  // namespace

void ResourceTile::SetCode(int code) {
  if (imgTile) imgTile->SetSprite(Core::res()->GetFieldObjectSpr(PictureCodeOf(code)));
  ShowPictureOrFigure(true);
}

void ResourceTile::ShowPictureOrFigure(bool picture) {
  SetVisible(imgTile, picture);
  SetVisible(spineTile, !picture);
}

void ResourceTile::PlayFigure(const std::string& movement) {
  ShowPictureOrFigure(false);
  spineTile->Play(movement);
}

bool ResourceTile::IsFull() const {
  auto row = Table::GetFieldObjectByCode(obj->code, obj->level);
  return !row || obj->param["value"].Double() == double(row->production);
}

bool ResourceTile::IsOwn() const {
  return obj->IsOccupied() && obj->occupied->id == Data()->kingdom->_id;
}

// --- the field on the map

void ResourceTile::Render() {
  if (!obj) return;
  const std::string level = "Lv. " + std::to_string(obj->level);
  SetText(txtResourceLevel, level);
  SetText(txtLevel, level);
  const bool occupied = obj->IsOccupied(), alliance = obj->IsAllianceResource();
  if ((occupied || alliance) && !std::exchange(isSpineLoaded, true))
    spineTile->Load(
        "building",
        alliance ? std::to_string(PictureCodeOf(obj->code)) : FigureWhileGathering(obj->code), 1,
        "default");
  if (occupied) {
    SetImage(imgGather, Core::res()->GetGatherSpr(obj));
    PlayFigure("action");
  } else if (alliance) {
    PlayFigure("empty");
  } else {
    ShowPictureOrFigure(true);
  }
  auto row = Table::GetFieldObjectByCode(obj->code, obj->level);
  const float left =
      row && row->production > 0 ? obj->param["value"].Float() / float(row->production) : 0;
  imgGauge->node()->SetSize({std::clamp(left, 0.f, 1.f) * GAUGE_SIZE, imgGauge->node()->size().y});
  RenderTag();
  emojiControl.ShowEmoji(obj->param, node());
  const bool stays = isSelected;  // the menu is open, and the object has changed
  Unselect();
  if (stays) ShowDetails();
}

void ResourceTile::RenderTag() { ScaleTag(objTag, 1.54f); }

void ResourceTile::Unselect() {
  if (!obj) return;
  const bool alliance = obj->IsAllianceResource(), occupied = obj->IsOccupied(), full = IsFull();
  isSelected = gathers = false;
  SetVisible(imgGather, occupied && !alliance);
  SetVisible(infoEmpty, !alliance && !occupied && !full);
  SetVisible(infoLevel, !alliance && (occupied || full));
  SetVisible(txtResourceLevel, !alliance);
  SetVisible(infoAlliance, alliance);
  SetVisible(infoRemain, false);
  SetVisible(infoGather, false);
  SetVisible(goOccupied, false);
  auto holder = obj->occupied;
  if (!alliance) {
    spineShield = ShowResourceState(spineShield, "shield", holder && holder->shield > 0);
  } else if (holder) {
    allyflag->Set(holder->allianceFlag, holder->allianceId);
    SetText(txtAllyTag, holder->allianceTag);
  }
}

Ptr<SpineObject> ResourceTile::ShowResourceState(const Ptr<SpineObject>& current,
                                                 const std::string& asset, bool flag) {
  auto state = ShowState(current, asset, flag, {});
  if (state) state->node()->SetScale(0.5f);  // the figure's size is made for castles
  return state;
}

// --- the field while its menu is open

void ResourceTile::Select(const Ref<FieldObject>& fo) {
  if (!obj || fo->_id != obj->_id) return;
  obj = fo->FromMap();
  ShowDetails();
  if (const std::string sound = SoundOf(fo->code); !sound.empty()) Core::sound()->Effect(sound);
}

void ResourceTile::ShowDetails() {
  isSelected = true;
  const bool own = IsOwn(), occupied = obj->IsOccupied();
  SetText(txtRemain, obj->param["value"].Long());
  if (!obj->IsAllianceResource()) {
    SetImage(imgResource, Core::res()->GetResourceSpr(obj->code % 10 - 1));
    SetVisible(infoRemain, true);
    infoRemain->node()->SetSize({GetTextWidth(txtRemain) + 36, infoRemain->node()->size().y});
    SetVisible(infoGather, own);
    SetVisible(goOccupied, occupied && !own);
    SetVisible(infoEmpty, !occupied);
    SetVisible(txtResourceLevel, !occupied);
    SetVisible(infoLevel, false);
    SetVisible(infoAlliance, false);
    SetVisible(imgOccupiedGather, occupied);
  }
  gathers = own;
  shownSecond = -1;
  if (own) {
    UpdateGathering();
  } else if (occupied) {
    SetName(txtOccupiedKingdomName, obj->occupied->GetName());
    SetTextColor(txtOccupiedKingdomName, Core::res()->GetKingdomTagColor(obj));
    SetImage(imgOccupiedGather, Core::res()->GetGatherSpr(obj));
  }
}

void ResourceTile::Start() {
  EveryFixedFrame(Handler(this, [this] {
    if (!obj || !node()->ActiveInTree()) return;
    if (gathers) UpdateGathering();
    if (obj->IsAllianceResource()) UpdateGatheringTime();
  }));
}

void ResourceTile::Disabled() {
  LabelTile::Disabled();
  isSelected = gathers = false;
}

// By the server's clock, since the device's may be wrong.
void ResourceTile::UpdateGathering() {
  const Occupied& holder = *obj->occupied;
  const Time now = Data()->GetServerTime();
  const int64_t second = now.ms / 1000;
  if (second == std::exchange(shownSecond, second)) return;
  const double whole = double(holder.ended.ms - holder.started.ms);
  const double gone = double(now.ms - holder.started.ms);
  const double rate = whole > 0 ? std::clamp(gone / whole, 0., 1.) : 0;
  SetGauge(imgGatherGauge, float(rate));
  SetText(txtGather, Common::ConvertCommaNumber(int64_t(rate * holder.targetValue)) + "/" +
                         Common::ConvertCommaNumber(holder.targetValue));
}

void ResourceTile::UpdateGatheringTime() {
  const int64_t left = std::max<int64_t>(Data()->GetRemainSec(obj->expired), 0);
  if (left == std::exchange(shownSecond, left)) return;
  auto row = Table::GetFieldObjectByCode(obj->code, obj->level);
  barStateTime->SetValue(row && row->duration > 0 ? float(left) / row->duration : 0);
  SetText(txtStateTime, Common::ConvertSecToTimeString(left));
}

}  // namespace ostravel
