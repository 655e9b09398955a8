/*
 * Shows a stage's monster with its health, the turns left and the player's lives. Show takes the
 * stage's data and resets the counters; after that FixedFrame compares them with the score and
 * limit of the level at short intervals and updates the display. StartHitMoving and StartHitEffect
 * add the shaking and the hurt animation. curHp is the real health and beforeHp the one on
 * display, and the monster's mood, death and coins follow beforeHp, so they agree with what the
 * player sees.
 */
#include "puzzle/pv_panel_ui.h"

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "puzzle/effects.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/socket_io_mini_game.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/resource_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(PVPanelUI, UI, txtStage, txtMonsterName, txtHp, txtMatchDamageValue, txtTurn, txtLife,
       txtRegenTime, txtDamage, slRegenTime, imgBg, imgGauge, imgMonster, spineMonster, spineHit,
       panelBuff, panelNuff, imgBuff, imgNuff)

namespace {

constexpr double fIvokeTime = 0.05;  // seconds between two updates
constexpr double kWince = 0.45;      // seconds that a hit is visible

struct Look {
  const char* name = "orc";
  Vec2 scale{1, 1};
  std::optional<Vec2> place = {};
};

Look LookOf(int monster) {
  switch (monster) {
    case Consts::FoCode::monster_2:
      return {"skeleton"};
    case Consts::FoCode::monster_3:
      return {"golem", {-1, 1}};
    case Consts::FoCode::rare_monster_1:
      return {"deathkar"};
    case Consts::FoCode::monster_magdar:
      return {"magdar", {1.67f, 1.67f}, Vec2{0, -501}};
    case Consts::FoCode::cvc_monster_spatoi:
      return {"spartoi", {-1.1f, 1.1f}};
    default:
      return {};
  }
}

}  // namespace

// --- a stage

void PVPanelUI::Wake() {
  // Saved before anything moves the monsters, because each shake ends by returning them to these
  // places.
  for (const auto& monster : imgMonster) vecMonOriginPos.Add(monster->node()->position().xy());
}

// The panel may be enabled before the game is entered, so Show runs on both occasions.
void PVPanelUI::Start() { LevelManager::OnEnterGame.Add(Handler(this, &PVPanelUI::Show)); }

void PVPanelUI::Enabled() {
  Resized();
  Show();
}

// Fits the background to any screen, with the monsters on the ground.
void PVPanelUI::Resized() {
  Node* meadow = imgBg->node();
  const Rect screen = node()->rect(), size = meadow->rect();
  const Vec2 at = meadow->position().xy();
  // Each value is the part of the screen to cover divided by what the background covers: 600 over
  // 500 gives 1.2. The largest one wins, and the background never shrinks below 1.
  const float below = (screen.y - at.y) / size.y, beside = (screen.right() - at.x) / size.right();
  meadow->SetScale(std::max({1.f, below, beside}));
}

void PVPanelUI::Show() {
  data = SocketIOMiniGame::StageInfo();
  if (!data) return;
  // Both start at full health, and told at 0, so that nothing counts as damage yet.
  curHp = beforeHp = data->hp;
  told = 0;
  hitTime = 0;
  for (const auto& hit : spineHit) SetVisible(hit, false);
  SetVisible(txtDamage, false);
  Render();
}

void PVPanelUI::Render() {
  SetText(txtStage, Common::GetI2Text("puzzle_stage", data->stage));
  SetText(txtMonsterName, Core::res()->GetFieldObjectName(data->monster, -1));
  SetText(txtHp, beforeHp);
  SetGauge(imgGauge, float(beforeHp) / float(data->hp));
  RenderMonster();
  auto icons = [](const Ptr<Node>& panel, const List<Ptr<Image>>& images, List<int> attributes) {
    // An attribute of 0 means none, and a panel with two of them is hidden.
    SetVisible(panel, attributes[0] || attributes[1]);
    for (int i = 0; i < 2; i++) {
      SetVisible(images[i], attributes[i] != 0);
      if (attributes[i]) SetImage(images[i], GetAttributeImg(attributes[i]));
    }
  };
  icons(panelBuff, imgBuff, {data->weak_1, data->weak_2});
  icons(panelNuff, imgNuff, {data->strong_1, data->strong_2});
}

void PVPanelUI::RenderMonster() {
  const Look look = LookOf(data->monster);
  // Grade 1 shows all monsters, any other grade only the first.
  const bool group = data->grade == 1;
  SetImage(imgBg, group ? "Puzzle/Backgrounds/bg_monster1" : "Puzzle/Backgrounds/bg_monster2");
  for (int i = 0; i < imgMonster.Count(); i++) {
    SetVisible(imgMonster[i], i == 0 || group);
    SetImage(imgMonster[i], std::string("Puzzle/UI/monster_") + look.name);
    imgMonster[i]->SetAlpha(0);  // replaced by its animated figure
    spineMonster[i]->SetSpine("puzzle", std::string("puzzle_") + look.name);
    spineMonster[i]->SetSpeed(1 - 0.07f * float(i));  // so that they don't move in step
    spineMonster[i]->PlayAnimation("cheer", false);   // until the first hit
    spineMonster[i]->AddAnimation("cheer", false);
    spineMonster[i]->AddAnimation("idle", true);
    const bool mirrored = look.scale.x < 0;
    // Only the first monster takes the full scale. The others keep their size and just turn the
    // same way: a scale of -1.1 gives them -1.
    imgMonster[i]->node()->SetScale(i == 0 ? Vec3(look.scale.x, look.scale.y, 1)
                                           : Vec3(mirrored ? -1.f : 1.f, 1, 1));
  }
  // Stored and not merely applied, because Shake returns the monster to this place.
  if (look.place) vecMonOriginPos[0] = *look.place;
  imgMonster[0]->node()->SetPosition(vecMonOriginPos[0]);
  TintMonster();
  // Matches the animation queued above, so UpdateMonsterMood doesn't cut the cheering short.
  mood = "idle";
}

std::string PVPanelUI::MonsterMoodAnimation() const {
  constexpr float kLittle = 0.3f;
  // The order decides: a dead monster falls even if the game is over, and a living one cheers then
  // even when weak. With 1000 health, 290 gives rage and 310 idle.
  if (beforeHp == 0) return "fall";
  if (LevelManager::GetGameStatus() == GameState::GameOver) return "cheer";
  return float(beforeHp) < kLittle * float(data->hp) ? "rage" : "idle";
}

void PVPanelUI::UpdateMonsterMood() {
  const std::string now = MonsterMoodAnimation();
  // The hurt animation is left to finish, except when the monster dies.
  if (clock::Now() < winced + kWince && now != "fall") return;
  // The exchange stores the new mood and returns the old one, so an animation starts only on a
  // change. A fall is played once, the others repeat.
  if (now == std::exchange(mood, now)) return;
  for (const auto& monster : spineMonster) monster->PlayAnimation(now, now != "fall");
}

// The picture of an attribute, which is that of its pieces.
std::string PVPanelUI::GetAttributeImg(int attribute) {
  using Attribute = Consts::Puzzle_Attribute;
  static const std::map<int, int> pieces{{Attribute::fire, 1},
                                         {Attribute::light, 2},
                                         {Attribute::terra, 3},
                                         {Attribute::dark, 4},
                                         {Attribute::aqua, 5}};
  const auto piece = pieces.find(attribute);
  return "Puzzle/UI/item_0" + (piece == pieces.end() ? "" : std::to_string(piece->second));
}

// --- updates

void PVPanelUI::FixedFrame() {
  // fixed steps are shorter in the puzzle than in the rest of the game
  if (clock::Now() < next) return;
  next = clock::Now() + fIvokeTime;
  if (data) {
    // Comes before the mood, which depends on the health shown.
    HpReduce();
    UpdateMonsterMood();
  }
  // After a reconnect, a kingdom that has grown does more damage.
  if (data && data == SocketIOMiniGame::StageInfo())
    SetText(txtMatchDamageValue, SocketIOMiniGame::MatchDamage());
  RegrowAndShowLives();
  UpdateTurns();
}

// The shown health follows the real one in ten steps, beginning when the lights arrive.
void PVPanelUI::HpReduce() {
  // Damage beyond the monster's health counts as 0 left.
  const int64_t left = std::max<int64_t>(0, data->hp - LevelManager::Score);
  if (left != curHp) {
    curHp = left;
    // A drop from 1000 to 750 gives a rate of 25, so ten updates. The minimum of 1 makes sure that
    // a drop of less than 10 is shown too.
    reduceRate = std::max<int64_t>(1, (beforeHp - curHp) / 10);
  }
  if (curHp >= beforeHp) {
    // The display has caught up, so the next hit has to wait for its lights again.
    hitTime = 0;
    return;
  }
  if (hitTime == 0) hitTime = clock::Now();
  if (clock::Now() - hitTime < LevelManager::HitTime) return;
  // told is the damage already announced: if it is 100 and the total is now 300, the number shown
  // is 200. It is raised at once, so the updates that follow don't repeat it.
  if (const int64_t damage = data->hp - curHp; told < damage) {
    ShowDamageNumber(damage - told);
    told = damage;
  }
  beforeHp = std::max(curHp, beforeHp - reduceRate);
  SetText(txtHp, beforeHp);
  SetGauge(imgGauge, float(beforeHp) / float(data->hp));
  // Reached once for each death, because the next update finds both values at 0 and returns above.
  if (beforeHp == 0) effects::MonsterDeath({Target(), 0});
}

void PVPanelUI::ShowDamageNumber(int64_t damage) {
  SetText(txtDamage, damage);
  SetVisible(txtDamage, true);
  PlayAnimation(txtDamage->node(), "floating_word", "Animation/");
}

void PVPanelUI::UpdateTurns() {
  constexpr int kFew = 5;
  if (!data) return;
  // otherwise there is still the last stage's data
  const bool begun = LevelManager::THIS->levelLoaded;
  const int left = begun ? std::max(0, LevelData::THIS->limit) : data->turn;
  const bool time = begun && LevelData::THIS->limitType == LIMIT::TIME;
  SetText(txtTurn, time ? Common::ConvertSecToTimeString2(left) : std::to_string(left));
  SetTextColor(txtTurn, left > kFew ? 0xffffff : 0xff5040);
  // Sounds only when the number passes the border: from 6 to 5, but not from 5 to 4.
  if (begun && left <= kFew && turnsShown > kFew) PuzzleSound::Play("alert");
  if (begun && left > turnsShown) tween::PunchScale(txtTurn->node(), 0.5f, 0.4f);
  // Stored last, because both lines above compare with the previous number.
  turnsShown = left;
}

void PVPanelUI::RegrowAndShowLives() {
  const Ref<PuzzleStatusInfo> status = SocketIOMiniGame::StatusInfo();
  if (!status) return;
  // The interval is in milliseconds, while the server's time is counted in seconds.
  const double interval = status->regenInterval / 1000;
  double passed = Data()->GetServerTime() - status->regenTime;
  // regenTime is when the next life is due. With an interval of 600 and a life due 20 seconds ago,
  // one life is added, 580 seconds are shown and the bar stands at 20/600. Each update adds one
  // life at most, so several missed ones follow in the next updates.
  if (passed > 0 && interval > 0 && status->life < status->lifeMax) {
    status->life++;
    status->regenTime = status->regenTime + interval;
    passed -= interval;
  }
  const bool full = status->life >= status->lifeMax;
  SetText(txtLife, std::to_string(status->life) + "/" + std::to_string(status->lifeMax));
  SetText(txtRegenTime, full ? Common::GetI2Text("MAX")
                             : Common::ConvertSecToTimeString2(int64_t(std::ceil(-passed))));
  // A full bar for an interval of 0 also avoids dividing by it.
  slRegenTime->SetValue(full || interval <= 0 ? 1
                                              : float(std::floor(interval + passed) / interval));
}

// --- hits

Vec2 PVPanelUI::Target() const {
  // Measured from the monster's parent, so that the target stays still while the monster shakes.
  return imgMonster[0]->node()->parent()->WorldPosition().xy() - Vec2{0, 421};
}

// Each shake has a number. A newer one ends the older after its current round, so they don't pull
// the monsters about together.
void PVPanelUI::StartHitMoving() { Run(Shake(++shakes)); }

Sequence PVPanelUI::Shake(int shake) {
  constexpr float kStep = 0.1f;
  co_await Seconds(LevelManager::HitTime);
  // Checked after the delay, since the monster may have died in the meantime.
  if (mood == "fall") co_return;
  for (int round = 0; round < 2 && shake == shakes; round++) {
    TintMonster(round == 0 ? 0xff8080 : 0xffc8c0);  // the tint fades in two steps
    for (int i = 0; i < imgMonster.Count(); i++) {
      const Vec2 push{random::Range(-16.f, 16.f), random::Range(-8.f, 8.f)};
      tween::Move(imgMonster[i]->node(), vecMonOriginPos[i] + push, kStep).Ease(Easing::kOutBounce);
    }
    co_await Seconds(2 * kStep);
    TintMonster();
    for (int i = 0; i < imgMonster.Count(); i++)
      tween::Move(imgMonster[i]->node(), vecMonOriginPos[i], kStep).Ease(Easing::kOutBounce);
    co_await Seconds(2 * kStep);
  }
}

// Tints the monsters. Those at the back are darker.
void PVPanelUI::TintMonster(int rgbOrZero) {
  for (int i = 0; i < imgMonster.Count(); i++)
    spineMonster[i]->SetColor(Color::Rgb(rgbOrZero ? rgbOrZero : i == 0 ? 0xffffff : 0xb0b0b0));
}

// A long explosion is shown as several hits.
void PVPanelUI::AnimateMonsterHit() {
  // Hits that come within 0.45 seconds of the last one don't restart the animation.
  if (clock::Now() < winced + kWince) return;
  winced = clock::Now();
  for (const auto& monster : spineMonster) {
    monster->PlayAnimation("hurt", false);
    // The mood is queued behind the hurt animation, because UpdateMonsterMood wouldn't start it
    // again while it is unchanged.
    monster->AddAnimation(mood, true);
  }
}

void PVPanelUI::StartHitEffect() {
  // Once the health shown is 0, further hits scatter coins instead of hurting the monster.
  if (beforeHp == 0) return effects::ScatterCoins({Target(), 0}, 2);
  AnimateMonsterHit();
  // About half of the hits get a flash, of random kind and size.
  if (random::Range(0, 1000) % 2 == 0 || spineHit.empty()) return;
  const Ptr<objSpineAni> hit = spineHit[random::Range(0, spineHit.Count())];
  const float size = random::Range(0.9f, 1.1f);
  hit->node()->SetScale({size, size, 1});
  SetVisible(hit, true);
  // Hidden when its animation ends, ready for a later hit.
  hit->PlayAnimation("animation", Handler(this, [hit] { SetVisible(hit, false); }));
}

}  // namespace ostravel
