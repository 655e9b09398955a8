#include "field/label_tile.h"

#include <algorithm>
#include <cmath>

#include "engine/data/text.h"
#include "engine/ui/template.h"
#include "field/field_control.h"
#include "field/game_map.h"
#include "field/grid.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"

namespace ostravel {

FIELDS(LabelTile, UI, spineTile, words)
OPTIONAL(LabelTile, words)
FIELDS(CharmTile, LabelTile)

// --- texts of the tile, on the canvas for all texts

void LabelTile::Wake() {
  // Creates all figures before the first one is loaded, so that all are sorted by the tile's row.
  for (auto& figure : node()->AllHereOrBelow<SpineObject>(true))
    figure->node()->GetOrAdd<WorldFigure>();
  auto map = FieldControl::instance;
  if (!words || !map || !map->words) return;
  words_at = words->position().xy();
  words->SetParent(map->words.get());
  words->SetPosition(node()->position().xy() + words_at);
}

void LabelTile::Enabled() {
  if (words) words->SetActive(true);
}
// Ends running effects, which belong to the previous object.
void LabelTile::Disabled() {
  if (words) words->SetActive(false);
  for (auto& effect : std::exchange(passing, {}))
    if (effect) effect->Destroy();
}
void LabelTile::OnDestroy() {
  if (words) words->Destroy();
  UI::OnDestroy();
}

// --- the object that the tile draws

void LabelTile::SetFO(const Ref<FieldObject>& fo) { obj = fo->FromMap(); }
void LabelTile::SetTile(const Ref<FieldObject>& fo) { SetFO(fo); }
void LabelTile::SetTile(int t, const Ref<Sprite>&) { type = t; }

void LabelTile::Select(const Ref<FieldObject>& fo) {
  if (obj && fo->_id == obj->_id) SetFO(fo);
}

void LabelTile::SetGrid(int gx, int gy) {
  if (gx == x && gy == y) return;
  x = gx;
  y = gy;
  node()->name = std::to_string(gx) + "_" + std::to_string(gy);
  node()->SetPosition(Grid::GetPos(gx, gy));
  if (words) words->SetPosition(Grid::GetPos(gx, gy) + words_at);
  UpdateOrder();
}

void LabelTile::RemoveTeleport() {
  if (GameMap::instance) GameMap::instance->Release(this);
}

int LabelTile::SortOrderOf(int y) { return 100 - int(std::nearbyint(float(y) / 0.64f)); }

void LabelTile::UpdateOrder() {
  for (auto& picture : node()->AllHereOrBelow<WorldSprite>(true))
    picture->sorting_order = SortOrderOf(y);
  for (auto& canvas : node()->AllHereOrBelow<WorldCanvas>(true))
    canvas->sorting_order = SortOrderOf(y);
}

void LabelTile::ScaleTag(const Ptr<Node>& tag, float size) {
  const float scale = size / std::sqrt(Grid::zoom);
  if (tag) tag->SetScale({scale, scale, 1});
}

void LabelTile::SetName(const Ptr<Text>& text, const std::string& name) {
  constexpr float kWidest = 400;
  auto letters = Characters(name);
  auto breaks = [](char32_t c) { return c < ' ' || c == 0x85 || c == 0x2028 || c == 0x2029; };
  std::replace_if(letters.begin(), letters.end(), breaks, U' ');
  auto style = text->style();
  style.shorten = Text::Shorten::kEllipsis;
  text->SetStyle(style);
  SetText(text, Utf8(letters));
  text->node()->SetSize({std::min(GetTextWidth(text), kWidest), text->node()->size().y});
}

// --- figures on top of the tile

Ptr<SpineObject> LabelTile::AddFigure(const std::string& figure, Vec2 at) {
  Node* laid = Node::Create(figure, node());
  laid->SetPosition(at);
  auto* spine = laid->Add<SpineObject>();
  spine->Load("fx", figure);
  if (auto* picture = laid->Get<WorldFigure>()) picture->sorting_order = SortOrderOf(y);
  return spine;
}

Ptr<SpineObject> LabelTile::ShowState(const Ptr<SpineObject>& current, const std::string& figure,
                                      bool flag, Vec2 at) {
  if (bool(current) == flag) return current;
  if (!flag) {
    current->node()->Destroy();
    return nullptr;
  }
  auto spine = AddFigure(figure, at);
  spine->Play("animation");
  return spine;
}

float LabelTile::ShowOnce(const std::string& figure, const std::string& movement, Vec2 at,
                          std::function<void()> then, float scale) {
  auto spine = AddFigure(figure, at);
  spine->node()->SetScale(scale);
  spine->Play(movement);
  const auto* player = spine->node()->Get<WorldFigure>();
  const float length = player ? player->player.Length() : 0;
  Ptr<Node> effect = spine->node();
  passing.Add(effect);
  Core::time()->Invoke(Handler(this,
                               [this, effect, then] {
                                 if (effect) effect->Destroy();
                                 std::erase(passing, effect);
                                 if (then) then();
                               }),
                       length);
  return length;
}

void LabelTile::RunLaterIfStillShown(float seconds, std::function<void()> action) {
  Core::time()->Invoke(Handler(this,
                               [this, target = obj, action] {
                                 if (obj == target && node()->ActiveInTree()) action();
                               }),
                       seconds);
}

void CharmTile::SetCode(int code) {
  static const std::map<int, std::string> grades = {{Consts::FoCode::charm_1, "normal"},
                                                    {Consts::FoCode::charm_2, "magic"},
                                                    {Consts::FoCode::charm_3, "epic"},
                                                    {Consts::FoCode::charm_4, "legend"}};
  auto grade = grades.find(code);
  if (grade == grades.end()) return;
  const std::string figure = "fx_field_buff_" + grade->second;
  spineTile->Load("monsterbuff", figure, 1,
                  code == Consts::FoCode::charm_4 ? "stone_legend" : "stone_magic");
  spineTile->Play(figure);
}

}  // namespace ostravel
