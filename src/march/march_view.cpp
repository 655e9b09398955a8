#include "march/march_view.h"

#include <cmath>

#include "engine/core/redraw_later.h"
#include "engine/host/sound.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "march/move_map.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"

namespace ostravel {

FIELDS(MarchView, Root)

float MarchView::CLICK_AREA = 60;

using Type = Consts::MarchType;

void MarchView::Set(const Ref<MarchObject>& d) {
  data = d;
  status = data->GetStatus();
  CLICK_AREA = data->GetMover() == "MarchRally" ? RALLY_SIZE : NORMAL_SIZE;
  PlaySound();
  UpdateTroop();
}

void MarchView::Frame() {
  if (removed || !data) return;
  const RedrawLater pace;
  const int now = data->GetStatus();
  if (now != status) {
    status = now;
    if (FieldMenu::instance && FieldMenu::instance->mo == data) FieldMenu::instance->Hide();
    PlaySound();
    UpdateTroop();
  }
  if (std::exchange(sounds, SoundManager::EFFECT) != SoundManager::EFFECT) PlaySound();
  if (status == MarchObject::ATTACK_STATUS) AnimateAttackedMonster();
  UpdatePosition();
}

void MarchView::UpdatePosition() {
  const Vec3 at = data->GetPos();
  node()->SetPosition(at);
  emojiControl.ShowEmoji(data->param, node());
  const int here = int(std::lround(at.y / Grid::GH));
  if (troop && here != row) troop->SetOrder(LabelTile::SortOrderOf(row = here));
}

// --- the march's figures

void MarchView::UpdateTroop() {
  if (data->IsAttack())
    SetAttack();
  else
    GenerateTroop(data->GetMover());
}

void MarchView::SetAttack() {
  GenerateTroop("MarchAttack");
  AnimateAttackedMonster();
}

// Animates the attacked monster as soon as the map shows one, and keeps it, so that it needn't be
// found in every frame.
void MarchView::AnimateAttackedMonster() {
  if (data->marchType != Type::attack_monster || !attack) return;
  const int x = data->toLoc.Get(1), y = data->toLoc.Get(2);
  if (!attack->IsFightingAt(x, y)) attack->SetMonster(Grid::GetTileByGrid(x, y));
}

void MarchView::GenerateTroop(const std::string& t) {
  if (type != t || !troop) {
    if (troop) MoveMap::instance->ReleaseTroop(type, troop);
    type = t;
    troop = MoveMap::instance->GetTroop(t);
    attack = dynamic_cast<MarchAttack*>(troop.get());
    if (!troop) return;
    troop->node()->SetParent(node());
    troop->node()->SetScale(1);
    troop->node()->SetPosition(Vec2());
  }
  const bool back = status == MarchObject::RETURN_STATUS;
  const int facing = back ? (data->rotfix + 180) % 360 : data->rotfix;
  troop->SetTroops(data, facing);
  troop->SetRotate(data->rot + (back ? 180 : 0), facing);
  row = -1;
  UpdatePosition();
}

bool MarchView::CheckClick(Vec2 pos) const {
  return (node()->position().xy() - pos).Length() < CLICK_AREA;
}

// --- the march's sound

namespace {

std::string SoundOf(MarchObject& march) {
  const bool fights = march.attackTime > 0 && march.flow() < float(march.attackTime);
  switch (march.marchType) {
    case Type::gather:
      return "osv_effect_march_gathering";
    case Type::battle:
      if (fights) return "osv_effect_battle_kingdom";
      return march.GetMover() == "MarchRally" ? "osv_effect_march_rally"
                                              : "osv_effect_march_attack";
    case Type::attack_monster:
      return fights ? "osv_effect_battle_monster" : "osv_effect_march_monster";
    case Type::spy:
      return "osv_effect_march_spying";
    default:
      return "osv_effect_march_attack";
  }
}

}  // namespace

// Only the player's own marches, and those against his city, have a sound.
void MarchView::PlaySound() {
  auto kingdom = Data()->kingdom;
  if (!data || !kingdom || !node()->ActiveInTree()) return;
  const bool concerns = data->kingdomId == kingdom->_id || data->toLoc == kingdom->loc;
  if (!concerns || !SoundManager::EFFECT) return StopSound();
  const std::string key = SoundOf(*data);
  if (sfx && playing == key) return;
  StopSound();
  playing = key;
  sfx = Core::sound()->Effect(key, 1, true);
}

void MarchView::StopSound() {
  if (sfx) Core::sound()->StopEffect(std::exchange(sfx, nullptr), true);
}

void MarchView::Enabled() { PlaySound(); }

void MarchView::Disabled() {
  StopSound();
  if (FieldMenu::instance && FieldMenu::march.get() == node()) FieldMenu::instance->Hide();
}

void MarchView::Remove() {
  removed = true;
  if (troop && MoveMap::instance)
    MoveMap::instance->ReleaseTroop(type, std::exchange(troop, nullptr));
  node()->SetActive(false);
  node()->Destroy();
}

}  // namespace ostravel
