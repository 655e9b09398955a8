#include "field/monster_tile.h"

#include <algorithm>
#include <cstdio>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "field/layers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(Gargantua_Guage, UI, imgOn, txtCount)
FIELDS(MonsterTile, LabelTile, imgGauge, txtMonsterLevel, spineMarker, spineTile_fx, objTag)
FIELDS(MonsterFortressTile, LabelTile, goUI, txtState, txtStateTime, barStateTime, imgTerritory)

namespace {

// The giant Gargantua, the only monster with a storm and a shield of several layers.
constexpr int kGiant = Consts::FoCode::monster_gargantua;

// Name of the figure for a code. Several codes share one.
std::string FigureOf(int code) {
  auto row = Table::GetMonsterByCode(code, 1);
  return std::to_string(row && row->asset ? row->asset : code);
}

std::string DirectionSuffix(int rot) {
  char text[8];
  std::snprintf(text, sizeof text, "_%03d", rot % 1000);
  return text;
}

}  // namespace

// --- the giant's shield

void Gargantua_Guage::SetData(const List<uint8_t>& layers) {
  int on = 0;
  for (int i = 0; i < std::min(layers.Count(), imgOn.Count()); i++) {
    SetVisible(imgOn[i], layers[i]);
    on += layers[i];
  }
  SetText(txtCount, on);
}

// --- a monster

void MonsterTile::SetCode(int code) {
  const bool giant = code == kGiant;
  if (giant) {
    spineTile_fx->Load("monsters", std::to_string(code) + "_fx", 1, "default");
  } else {
    spineTile->Load("monsters", FigureOf(code), 1, "default");
    const bool magdar = Consts::FoCode::IsMagdar(code);
    spineMarker->Load("fx", magdar ? "fx_magdar_marker" : "fx_monster_marker", 1, "default");
  }
  SetVisible(spineTile_fx, giant);
  SetVisible(spineMarker, false);
  PlayMonsterIdle(code);
}

void MonsterTile::SetTile(const Ref<FieldObject>& fo) {
  if (!obj) GAUGE_SIZE = imgGauge->node()->size().x;
  LabelTile::SetTile(fo);
}

void MonsterTile::Render() {
  if (!obj) return;
  auto row = Table::GetMonsterByCode(obj->code, std::max(obj->level, 1));  // 0 in the first lesson
  SetText(txtMonsterLevel, "Lv. " + std::to_string(std::max(obj->level, 1)));
  const float health =
      row && row->amount > 0 ? obj->param["value"].Float() / float(row->amount) : 0;
  imgGauge->node()->SetSize(
      {GAUGE_SIZE * std::clamp(health, 0.f, 1.f), imgGauge->node()->size().y});
  RenderTag();
  RenderShield();
}

void MonsterTile::RenderShield() {
  SetVisible(spineTile_shield, false);
  const Json shield = obj->param["shield"];
  if (obj->code != kGiant || !shield) return;
  List<uint8_t> layers;
  for (int i = 0; i < shield.Count(); i++) layers.Add(shield[i].Bool());
  const bool active = std::find(layers.begin(), layers.end(), 1) != layers.end();
  if (!gargantuaGuage && active) gargantuaGuage = Core::res()->Instant<Gargantua_Guage>(objTag);
  if (!spineTile_shield && active)
    spineTile_shield = ShowState(nullptr, "gargantua_shield", true, {});
  if (gargantuaGuage) gargantuaGuage->SetData(layers);
  SetVisible(gargantuaGuage, active);
  SetVisible(spineTile_shield, active);
}

void MonsterTile::RenderTag() { ScaleTag(objTag, 1.54f); }

// --- the monster's movements

void MonsterTile::PlayMonster(const std::string& anim, int rot, int code) {
  if (!Consts::FoCode::IsMonster(code)) return;
  if (code == kGiant) {
    const std::string giant = std::to_string(code);
    spineTile->Load("monsters", giant + "_" + anim, 1, "default");
    spineTile_fx->Play(giant + "_fx_" + anim + DirectionSuffix(rot));
  }
  spineTile->Play(FigureOf(code) + "_" + anim + DirectionSuffix(rot));
  // An attacking monster moves to the layer of the marches, to be sorted among the troops.
  for (auto& figure : {spineTile, spineTile_fx})
    if (auto* picture = figure->node()->Get<WorldFigure>())
      picture->sorting_layer = anim == "atk" ? layers::kMarches : layers::kThings;
  UpdateOrder();
}

void MonsterTile::PlayMonster(const std::string& anim, int rot) {
  if (!obj) return;
  PlayMonster(anim, rot, obj->code);
  if (std::exchange(fights, anim == "atk")) fought = clock::Now();
}

void MonsterTile::PlayMonsterIdle(int code) {
  const bool rare = Consts::FoCode::IsRareMonster(code);
  PlayMonster("idle", 135 + (rare ? 90 * random::Range(0, 2) : 45 * random::Range(0, 3)), code);
  spineTile->RandomPlay();
}

void MonsterTile::PlayMonsterIdle() {
  if (std::exchange(fights, false)) fought = clock::Now();
  if (obj) PlayMonsterIdle(obj->code);
}

void MonsterTile::ShowSummon() {
  constexpr float kRise = 0.3f;
  SetVisible(spineTile, false);
  ShowOnce("summon", "summon", {});
  Core::time()->Invoke(Handler(this, [this] { SetVisible(spineTile, true); }), kRise);
}

void MonsterTile::ShowDeathAni(float scale, std::function<void()> callback) {
  SetVisible(spineTile, false);
  ShowOnce("death", "fly", {}, std::move(callback), scale);
}

// The push about the troops' return may come before the one about their victory.
void MonsterTile::RemoveTeleport() {
  constexpr double kLately = 2;
  const bool beaten = fights || clock::Now() - fought < kLately;
  if (!beaten || !node()->ActiveInTree()) return LabelTile::RemoveTeleport();
  if (words) words->SetActive(false);
  SetVisible(spineMarker, false);
  ShowDeathAni([this] { LabelTile::RemoveTeleport(); });
}

void MonsterTile::Disabled() {
  LabelTile::Disabled();
  fights = false;
  fought = -10;
  SetVisible(spineTile, true);
}

// --- the fortress

void MonsterFortressTile::SetTile(const Ref<FieldObject>& fo) {
  LabelTile::SetTile(fo);
  Render();
}

static int64_t MinutesInSeconds(const Json& count) {
  return int64_t(count.Int()) * 60;
}  // in seconds

bool MonsterFortressTile::IsInvading(const FieldObject& fortress) {
  return fortress.param["status"].Int() == 1;
}

int64_t MonsterFortressTile::SecondsUntilOpen(const FieldObject& fortress) {
  const Json& param = fortress.param;
  if (!param.Has("status") || IsInvading(fortress)) return 0;
  const int64_t left =
      Data()->GetRemainSec(param["startDate"].Str()) + MinutesInSeconds(param["startCooltime"]);
  return std::max<int64_t>(left, 0);
}

void MonsterFortressTile::SetSpineAnim() {
  spineTile->Load("building", "fo_20100201", 1, "default");
  rests = obj && SecondsUntilOpen(*obj);
  spineTile->Play(rests ? "fo_20100201_off" : "fo_20100201_on");
  RenderTag();
}

void MonsterFortressTile::RenderTag() { ScaleTag(goUI, 1.25f); }

void MonsterFortressTile::Start() {
  EveryFixedFrame(Handler(this, [this] {
    if (obj && node()->ActiveInTree()) OnFixedUpdate();
  }));
}

void MonsterFortressTile::OnFixedUpdate() {
  const Json& param = obj->param;
  const bool runs = IsInvading(*obj);
  const int64_t rest = SecondsUntilOpen(*obj);
  if (rests && !rest) SetSpineAnim();  // there is no push when it can be opened again
  SetVisible(goUI, runs || rest);
  auto share = [](int64_t part, int64_t whole) {
    return whole > 0 ? float(part) / float(whole) : 0;
  };
  if (rest) {
    SetText(txtState, Common::GetI2Text("invasion_cooltime"));
    barStateTime->SetValue(share(rest, MinutesInSeconds(param["startCooltime"])));
    SetText(txtStateTime, Common::ConvertSecToTimeString3(rest));
  } else if (runs) {
    const int64_t left = std::max<int64_t>(Data()->GetRemainSec(param["waveDate"].Str()), 0);
    const std::string wave =
        std::to_string(param["wave"].Int()) + "/" + std::to_string(param["maxWave"].Int());
    SetText(txtState, Common::GetI2Text("monster_invasion_wave", wave));
    barStateTime->SetValue(share(left, MinutesInSeconds(param["waveInterval"])));
    SetText(txtStateTime, Common::ConvertSecToTimeString2(left));
  }
}

void MonsterFortressTile::ShowTerritory() {
  imgTerritory->SetSprite(Core::res()->Get<Sprite>("Image/img/img_monster_zone"));
  imgTerritory->draw_size = {560.8334f, 560.8334f};
  SetVisible(imgTerritory, true);
}

}  // namespace ostravel
