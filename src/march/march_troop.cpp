#include "march/march_troop.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "engine/core/random.h"
#include "field/layers.h"
#include "state/core_records.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/troop_codes.h"

namespace ostravel {

FIELDS(MarchTroop, Root, troops, drago, enableSetTroops)
FIELDS(MarchAttack, MarchTroop, effects)

namespace {

constexpr int kInfantry = 1, kArcher = 2, kCavalry = 3;

// The row of a kind of troops: cavalry in front, then infantry, then archers.
int LineOf(const JDTroops& row) { return row.type == kCavalry ? 0 : row.type == kInfantry ? 1 : 2; }

std::vector<Ref<JDTroops>> ShownTroops(const MarchObject& march) {
  std::array<Ref<JDTroops>, 3> best;
  auto take = [&](int code) {
    auto row = Table::GetTroopByCode(code);
    if (!row) return;
    auto& kept = best[size_t(LineOf(*row))];
    if (!kept || kept->code < row->code) kept = row;
  };
  for (auto& troop : march.troops) take(troop->code);
  std::vector<Ref<JDTroops>> rows;
  auto gather = [&] {
    for (auto& row : best)
      if (row) rows.push_back(row);
  };
  gather();
  // If the troops aren't known, shows an ordinary army.
  if (rows.empty()) {
    for (int code :
         {Consts::TroopCode::militia, Consts::TroopCode::hunter, Consts::TroopCode::stableman})
      take(code);
    gather();
  }
  return rows;
}

}  // namespace

// --- choice of figures

const List<Ptr<SpineObject>>& MarchTroop::TroopFigures() {
  if (objs.empty() && troops)
    for (auto& figure : troops->AllHereOrBelow<SpineObject>(true))
      if (figure->node()->tag.starts_with("Troops_line")) objs.Add(figure);
  return objs;
}

std::string MarchTroop::GetTroopsCode(const JDTroops& row) {
  const std::string kind = row.type == kInfantry  ? "Infantry"
                           : row.type == kArcher  ? "archer"
                           : row.type == kCavalry ? "cavalry"
                                                  : "";
  const int tier = row.code % 10;
  if (tier == 6 || tier == 7) return kind + "_t6_" + std::to_string(tier - 5);
  return kind + "_t" + std::to_string(tier);
}

std::string MarchTroop::GetDragoCode() const {
  static const char* colors[] = {"red", "blue", "yellow", "green", "purple"};
  const bool known = dragoAttribute >= 1 && dragoAttribute <= 4;
  return std::string("drago_") + colors[known ? dragoAttribute : 0];
}

void MarchTroop::SetTroops(const Ref<MarchObject>& data, int rf) {
  if (!enableSetTroops) return;
  for (auto& wing : wings)
    if (wing) wing->node()->Destroy();
  wings.clear();
  auto inLine = [](const Ptr<SpineObject>& figure, size_t line) {
    return figure->node()->tag == "Troops_line" + std::to_string(line + 1);
  };
  if (data->marchType == Consts::MarchType::monster_invade) {
    std::vector<int> kinds;
    for (auto& troop : data->troops) kinds.push_back(troop->code);
    // If the monsters aren't known, shows ordinary ones.
    if (kinds.empty()) kinds.push_back(Consts::FoCode::monster_1);
    for (auto& figure : TroopFigures()) {
      size_t line = 0;
      while (line + 1 < kinds.size() && !inLine(figure, line)) line++;
      figure->Load("monsters", std::to_string(kinds[line]), 1, "default");
    }
  } else {
    const auto rows = ShownTroops(*data);
    if (!rows.empty())
      for (auto& figure : TroopFigures()) {
        size_t line = 0;
        while (line + 1 < rows.size() && !inLine(figure, line)) line++;
        DressFigure(figure, *rows[line], rf != -1);
      }
  }
  dragoAttribute = -1;
  if (data->drago && data->drago->parts.Count() > 2 && data->drago->parts[2])
    dragoAttribute = data->drago->parts[2]->attr;
  if (!drago) return;
  drago->node()->SetActive(IsShowDrago());
  if (IsShowDrago()) drago->Load("drago", GetDragoCode(), 1, "default");
}

void MarchTroop::DressFigure(const Ptr<SpineObject>& figure, const JDTroops& row,
                             bool mayHaveWings) {
  const std::string code = GetTroopsCode(row);
  figure->Load("troops", code, 1, "default");
  if (!mayHaveWings || (code != "Infantry_t6_1" && code != "archer_t6_2")) return;
  // The best troops have wings, drawn behind the figure, or in front of it if it walks away from
  // the viewer.
  Node* object = Node::Create("wings", troops.get());
  object->SetPosition(figure->node()->position());
  auto* wing = object->Add<SpineObject>();
  wing->Load("troops", code + "fx", 1, "default");
  wings.Add(wing);
}

// --- direction

std::string MarchTroop::FacingDegrees() const {
  char degrees[8];
  std::snprintf(degrees, sizeof degrees, "%03d", rotfix % 360);
  return degrees;
}

void MarchTroop::SetRotate(float rot, int rf) {
  node()->SetRotation(rot);
  rotfix = rf;
  // The formation is rotated into the direction of the way. The figures have pictures for eight
  // directions, and are only rotated by the rest.
  const float turn = float(rf) - 360;  // relative to the formation
  auto stand = [turn](const Ptr<SpineObject>& figure) {
    if (figure) figure->node()->SetRotation(turn);
  };
  for (auto& figure : TroopFigures()) stand(figure);
  for (auto& wing : wings) stand(wing);
  if (IsShowDrago()) stand(drago);
  SetOrder(order);
  Play();
}

void MarchTroop::SetOrder(int value) {
  order = value;
  auto place = [this](const Ptr<SpineObject>& figure, float forward) {
    if (!figure) return;
    auto* picture = figure->node()->Get<WorldFigure>();
    if (!picture) return;
    picture->sorting_layer = layers::kMarches;
    picture->sorting_order = order;
    // Lower figures are drawn in front.
    Vec3 at = figure->node()->position();
    Vec2 world = node()->ToWorld() * at.xy() - node()->ToWorld() * Vec2();
    at.z = world.y * 0.0001f - forward;
    figure->node()->SetPosition(at);
  };
  for (auto& figure : TroopFigures()) place(figure, 0);
  const bool away = rotfix < 90 || rotfix > 225;
  for (auto& wing : wings) place(wing, away ? 0.00001f : -0.00001f);
  place(drago, 0.1f);  // above the troops
}

// --- animations

void MarchTroop::Play() {
  PlaySpine("walk_" + FacingDegrees());
  PlayDrago("fly_" + FacingDegrees());
}

void MarchTroop::PlaySpine(const std::string& anim) {
  for (auto& figure : TroopFigures()) {
    const std::string name = figure->currentCode;
    figure->Play(name.substr(0, name.find('_')) + "_" + anim);
    figure->RandomPlay();
  }
  for (auto& wing : wings)
    if (wing) wing->Play("Infantry_" + anim);
}

void MarchTroop::PlayDrago(const std::string& anim) {
  if (IsShowDrago()) drago->Play(GetDragoCode() + "_" + anim);
}

void MarchAttack::Play() {
  PlaySpine("atk_" + FacingDegrees());
  PlayDrago("atk_" + FacingDegrees());
}

void MarchAttack::PlayEffect() {
  if (!effects) return;
  for (auto& effect : effects->AllHereOrBelow<SpineObject>(true)) {
    auto* figure = effect->node()->Get<WorldFigure>();
    if (!figure) continue;
    effect->Load("fx", "fx_hit_01", 1, "default");
    effect->Play(effect->GetFirstAnim());
    effect->RandomPlay();
    const Vec3 home = effect->node()->position();
    figure->player.OnEnd.Add(Handler(this, [effect, home] {
      if (!effect) return;
      effect->node()->SetPosition(home +
                                  Vec3{random::Range(-30.f, 30.f), random::Range(-30.f, 30.f), 0});
    }));
  }
}

void MarchAttack::SetMonster(const Ptr<LabelTile>& m) {
  if (!m || m == monster) return;
  // This march attacks another monster now, whose tile is `m`.
  if (monster) monster->PlayMonsterIdle();
  monster = m;
  monster->PlayMonster("atk", (rotfix + 180) % 360);
}

bool MarchAttack::IsFightingAt(int x, int y) const {
  return monster && monster->x == x && monster->y == y && monster->obj &&
         monster->obj->tile == monster;
}

void MarchAttack::Disabled() {
  if (monster) std::exchange(monster, nullptr)->PlayMonsterIdle();
}

}  // namespace ostravel
