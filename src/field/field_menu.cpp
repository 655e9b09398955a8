#include "field/field_menu.h"

#include <cmath>

#include "field/field_object.h"
#include "field/game_map.h"
#include "field/grid.h"
#include "profile/panel_skill_list.h"

namespace ostravel {

FIELDS(FieldMenu, UI, buttons, goName, menuInfoAppearanceEffect, menuBgAppearanceEffect,
       imgPanelName, panelSkillList, panelEmojiTooltip, panelSkinTooltip)

Ptr<FieldMenu> FieldMenu::instance;
Ptr<MarchView> FieldMenu::march;

FieldMenu::FieldMenu()
    : buttonNames{"Accel",           "Battle",    "Harvest", "Support", "Profile", "Spy",   "Wall",
                  "Teleport",        "Info",      "Buff",    "Monster", "Enter",   "Rally", "Skill",
                  "Return",          "MedalShop", "Skin",    "Title",   "Bounty",  "Ruler", "Emoji",
                  "MonsterInvasion", "Kick",      "SkinInfo"} {}

void FieldMenu::Start() {
  instance = this;
  AddClick(goName, [this] { Hide(); });
  Hide();
}

void FieldMenu::OnDestroy() {
  UI::OnDestroy();
  if (instance == Ptr<FieldMenu>(this)) instance = nullptr;
}

void FieldMenu::Set(Vec2 grid) {
  UnselectTile();
  fo = Grid::GetMap(int(grid.x), int(grid.y));
  if (fo->code == 0) return Hide();
  mo = nullptr;
  march = nullptr;
  node()->SetPosition(Grid::GetPos(fo->x(), fo->y()));
  SetMenuScale();
  Show();
}

void FieldMenu::Set(const Ref<MarchObject>& m) {
  fo = nullptr;
  mo = m;
  Show();
}

void FieldMenu::Show() {
  SetActive(true);
  Render();
}

void FieldMenu::Hide() {
  UnselectTile();
  fo = nullptr;
  mo = nullptr;
  march = nullptr;
  SetActive(false);
}

void FieldMenu::Render() {
  for (auto& button : buttons) SetVisible(button, false);
}

// Far away it shrinks less than the map, so that fingers still hit it.
void FieldMenu::SetMenuScale() {
  if (Grid::zoom <= 1) node()->SetScale(1 / std::sqrt(Grid::zoom));
}

void FieldMenu::UnselectTile() {
  if (selectedTile) std::exchange(selectedTile, nullptr)->Unselect();
  if (territory) std::exchange(territory, nullptr)->HideTerritory();
}

}  // namespace ostravel
