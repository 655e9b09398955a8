#include "march/node_ally_battle.h"

#include <algorithm>
#include <cmath>

#include "cards/node_alliance_flag.h"
#include "cards/node_profile_img.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "field/world_change.h"
#include "march/popup_ally_battle_info.h"
#include "net/api_chat.h"
#include "net/api_mail.h"
#include "net/is_reply_to.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeAllyBattle, Item, txtName, txtPower, txtLoc, nodeProfileImg, imgShrine, imgBG, nodeFlag,
       imgEnemyMonster, imgArrow1, imgArrow2, imgSpyL, imgSpyR, imgMarchL, imgMarchR, txtNumTroops,
       txtMaxTroops, txtTime, txtDistance, txtScouting, txtMessage, barTime, objJoin, goChat,
       btnTranslate, objIgnoreOnOff, objIgnoreOn, objIgnoreOff)

using March = Consts::MarchType;
using State = Consts::MarchState;

Event<> NodeAllyBattle::OnOver;

namespace {

std::string Tagged(const Ref<AllianceData>& alliance, const std::string& name) {
  return alliance ? "[" + alliance->tag + "]" + name : name;
}
std::string HolderAndSite(const Ref<AllianceData>& holder, const std::string& site) {
  return holder ? "[" + holder->tag + "] " + site : site;
}
bool IsSameId(const std::string& a, const std::string& b) { return !a.empty() && a == b; }

}  // namespace

void NodeAllyBattle::Start() {
  AddClick(node(), &NodeAllyBattle::ShowBattleInfo);
  AddClick(txtLoc[0]->node(), &NodeAllyBattle::OnClickLocFrom);
  AddClick(txtLoc[1]->node(), &NodeAllyBattle::OnClickLocTo);
  AddClick(btnTranslate, &NodeAllyBattle::OnClickTranslate);
  EveryFixedFrame(Handler(this, &NodeAllyBattle::Tick));
  EveryFrame(Handler(this, &NodeAllyBattle::UpdateWalkerPosition));
}

void NodeAllyBattle::SetData(const Ref<Record>& record) {
  data = record.As<AllianceBattleData>();
  // A push keeps the message translated or not, as the player reads it.
  isTranslated = isTranslated && data && data->message == originalText;
  Render();
}

// --- drawing

bool NodeAllyBattle::IsOurs() const {
  auto me = Data()->kingdom;
  if (data->isBF && data->leaderKingdom && data->leaderKingdom->worldId == me->worldId) return true;
  return data->fromAlliance && IsSameId(data->fromAlliance->_id, me->allianceId);
}

void NodeAllyBattle::Render() {
  if (!data) return;
  const bool ours = IsOurs(), scouts = data->marchType == March::spy;
  idx = ours ? 0 : 1;
  RenderDirection(ours);
  SetVisible(goChat, ours && !data->message.empty());
  originalText = data->message;
  if (ours) ShowLeaderMessage(isTranslated ? translatedText : data->message);
  SetVisible(txtScouting, scouts);
  SetVisible(objJoin, data->isJoined);
  RenderIgnore();
  RenderLeader();
  RenderTarget();

  const int most = data->maxTroops > 0 ? data->maxTroops : data->numTroops;
  const bool counted = !scouts && most > 0;
  SetText(txtNumTroops, counted ? Json(data->numTroops) : Json(""));
  SetText(txtMaxTroops, counted ? "/ " + Common::ConvertCommaNumber(most) : "");
  const auto& from = Data()->kingdom->loc;
  // in an alarm: the enemy's place
  const auto& to = ours || isIgnore ? data->fromLoc : data->toLoc;
  const double cells = std::hypot(from.Get(1) - to.Get(1), from.Get(2) - to.Get(2));
  SetText(txtDistance,
          Common::GetI2Text("distance", Common::ConvertCommaNumber(int(std::ceil(cells)))));
  RenderTime();
}

// The row becomes higher with the leader's message.
void NodeAllyBattle::ShowLeaderMessage(const std::string& text) {
  constexpr float kRow = 214, kWords = 53, kMost = 160;
  SetText(txtMessage, text);
  if (!isInPopup) return;
  const float more = txtMessage->Measure(txtMessage->node()->size().x).y - kWords;
  node()->GetOrAdd<LayoutItem>()->preferred.y = kRow + std::clamp(more, 0.f, kMost);
  node()->parent()->Get<Layout>()->MarkDirty();
}

// Friends march to the right, enemies to the left.
void NodeAllyBattle::RenderDirection(bool ours) {
  SetVisible(imgBG[0], ours);
  SetVisible(imgArrow1, ours);
  SetVisible(imgBG[1], !ours);
  // Hunts have a dark row, unlike fights between players.
  const bool hunts = ours && data->marchType == March::attack_monster;
  SetImage(imgBG[0], hunts ? "Image/bg/50%/bg_black_50%" : "Image/bg/bg_war_own");
  SetVisible(imgArrow2, !ours);
  for (auto& figure : {imgSpyL, imgSpyR, imgMarchL, imgMarchR}) SetVisible(figure, false);
  if (walker) SetPositionX(walker->node(), walkFrom);
  const bool scouts = data->marchType == March::spy;
  walker = scouts ? (ours ? imgSpyL : imgSpyR) : (ours ? imgMarchL : imgMarchR);
  walkFrom = walker->node()->position().x;
  walkWay = ours ? 300 : -300;
  SetVisible(walker, true);
  if (scouts) return;
  const std::string icon = "Image/Icon/icon100_toastbox_";
  if (data->state == State::rally || data->marchType == March::support)
    SetImage(walker, icon + "support");
  else if (data->state == State::march)
    SetImage(walker, icon + (ours ? "attack" : "battle"));
}

void NodeAllyBattle::ShowPictureOfKind(int side, Face kind) {
  SetVisible(nodeProfileImg[side], kind == Face::kPerson);
  SetVisible(imgShrine[side], kind == Face::kSite);
  SetVisible(nodeFlag[side], false);
  // Monsters are on the right.
  if (side == 1 || kind == Face::kMonster) SetVisible(imgEnemyMonster, kind == Face::kMonster);
}

void NodeAllyBattle::RenderLeader() {
  auto leader = data->leaderKingdom;
  SetText(txtLoc[idx], StringUtil::Loc2XY(data->fromLoc));
  SetText(txtPower[idx], leader ? Json(leader->power) : Json(""));
  ShowPictureOfKind(idx, Face::kPerson);
  if (leader) nodeProfileImg[idx]->SetData(leader->faceCode, leader->_id, false);
  if (data->marchType == March::monster_invade && !data->fromAlliance) {
    SetText(txtName[idx], Common::GetI2Text("event_601073"));
    SetText(txtPower[idx], Common::GetI2Text("monster_invasion_wave", data->param["wave"].Int()));
    SetImage(imgEnemyMonster, "Image/icon/icon_troops/icon_601073");
    return ShowPictureOfKind(idx, Face::kMonster);
  }
  SetText(txtName[idx], Tagged(data->fromAlliance, leader ? leader->name : ""));
}

void NodeAllyBattle::ShowSite(const std::string& name, const Json& power) {
  const int side = 1 - idx;
  ShowPictureOfKind(side, Face::kSite);
  SetText(txtName[side], name);
  SetText(txtPower[side], power);
}

void NodeAllyBattle::RenderTarget() {
  const int side = 1 - idx;
  auto res = Core::res();
  SetText(txtLoc[side], StringUtil::Loc2XY(data->toLoc));
  auto free = [](const std::string& name) { return Common::GetI2Text("site_free", name); };
  if (auto person = data->targetKingdom) {
    ShowPictureOfKind(side, Face::kPerson);
    SetText(txtName[side], Tagged(data->toAlliance, person->name));
    SetText(txtPower[side], person->power);
    nodeProfileImg[side]->SetData(person->faceCode, person->_id, false);
  } else if (auto monster = data->targetMonster) {
    ShowPictureOfKind(side, Face::kMonster);
    SetText(txtName[side], res->GetFieldObjectName(monster->code, -1));
    SetText(txtPower[side], "Lv." + std::to_string(monster->level));
    SetImage(imgEnemyMonster, res->GetUITroopSpr(monster->code));
  } else if (auto shrine = data->targetShrine) {
    const std::string name = Common::GetI2Text("shrine_" + std::to_string(shrine->code));
    const auto& holder = shrine->siege;
    if (data->isBF)
      ShowSite(holder && holder->worldId ? name : free(name), "???");
    else
      ShowSite(HolderAndSite(holder, name), shrine->power);
    if (shrine->fo) SetImage(imgShrine[side], res->GetShrineSpr(shrine->fo->code));
    SetVisible(nodeFlag[side], !data->isBF && holder);
    if (!data->isBF && holder) nodeFlag[side]->Set(holder);
  } else if (auto site = data->targetBuilding) {
    const std::string name = Common::GetI2Text("fo_" + std::to_string(site->code));
    auto building = site->building;
    int picture = 2 - idx;
    if (data->isBF) {
      const int world = building && building->siege ? building->siege->worldId : 0;
      if (!world) picture = 0;
      ShowSite(world ? Common::GetI2Text("site_of_continent", world, name) : free(name), "???");
    } else {
      auto holder = building ? building->alliance : nullptr;
      ShowSite(HolderAndSite(holder, name), building ? building->power : 0);
      SetVisible(nodeFlag[side], bool(holder));
      if (holder) nodeFlag[side]->Set(holder);
    }
    SetImage(imgShrine[side], res->GetUIBuildingSpr(site->code, picture));
  }
}

void NodeAllyBattle::RenderTime() {
  if (!data) return;
  auto clock = Data();
  const float since = clock->GetFlowMs(data->startTime);
  barTime->SetValue(data->time > 0 ? std::clamp(since / float(data->time), 0.f, 1.f) : 0);
  const char* status = "rally_status_1";
  if (data->state == State::rally_joined) status = "Rally Joined";
  if (data->state == State::rally) status = "rally_status_4";
  if (data->state == State::march) {
    if (data->marchType == March::attack_monster) status = "MONSTER_ATTACK";
    if (data->marchType == March::spy) status = "SCOUTING";
    if (data->marchType == March::support) status = "supporting";
    if (data->marchType == March::rally_join) status = "Joined";
  }
  const int64_t left = clock->GetRemainSec(data->endTime);
  const std::string time = Common::ConvertSecToTimeString(std::max<int64_t>(0, left));
  SetText(txtTime, Common::GetI2Text(status) + " / " + time);
  if (const bool soon = left <= 60; soon != isSoon) {
    isSoon = soon;
    SetImage(barTime->fill, soon ? "Image/img/gauge_red" : "Image/img/gauge_gold");
  }
  if (left > 0) return;
  data = nullptr;
  Run(PublishOverInOneSecond());
}

Sequence NodeAllyBattle::PublishOverInOneSecond() {
  co_await Seconds(1);
  OnOver();
}

void NodeAllyBattle::Tick() { RenderTime(); }

void NodeAllyBattle::UpdateWalkerPosition() {
  constexpr double kSeconds = 3;
  if (!data || !walker) return;
  const double done = std::fmod(clock::Now(), kSeconds) / kSeconds;
  SetPositionX(walker->node(), walkFrom + walkWay * float(done));
}

// --- taps

void NodeAllyBattle::ShowBattleInfo() {
  if (isInPopup || !data) return;
  const auto& own = Data()->kingdom->allianceId;
  if (!data->fromAlliance || !IsSameId(data->fromAlliance->_id, own)) return OnClickLocFrom();
  if (auto info = Core::ui()->Open<PopupAllyBattleInfo>()) info->SetInfo(data->_id);
}

void NodeAllyBattle::CloseWindowsAndShowOnMap(int ourOrEnemySide) {
  if (!data) return;
  // Closes the windows that cover the map.
  if (WorldChange::Show(ourOrEnemySide == idx ? data->fromLoc : data->toLoc))
    Core::ui()->ClearPopups();
}

void NodeAllyBattle::OnClickTranslate() {
  if (!isTranslated)
    return Query(
        btnTranslate,
        [this] { return APIService::TranslateText(originalText, settings::GetText("ck_lang")); },
        &NodeAllyBattle::OnTranslated, 1);
  isTranslated = false;
  ShowLeaderMessage(originalText);
}

void NodeAllyBattle::OnTranslated(const JSONObject& json, const Ref<cRequest>& request) {
  if (!data || !IsReplyTo(request, "text", originalText)) return;
  isTranslated = true;
  translatedText = json["text"].Str();
  ShowLeaderMessage(translatedText);
}

// --- as an alarm

void NodeAllyBattle::SetIgnore() {
  if (!std::exchange(isIgnore, true)) {
    ListenSuccess("/alarm/ignore", &NodeAllyBattle::OnAlarmIgnore);
    ListenSuccess("/alarm/ignore/all", &NodeAllyBattle::OnAlarmIgnoreAll);
    AddClick(objIgnoreOn, &NodeAllyBattle::ToggleIgnore);
    AddClick(objIgnoreOff, &NodeAllyBattle::ToggleIgnore);
  }
  Render();
}

void NodeAllyBattle::RenderIgnore() {
  SetVisible(objIgnoreOnOff, isIgnore);
  SetVisible(objIgnoreOn, data && !data->ignore);
  SetVisible(objIgnoreOff, data && data->ignore);
}

void NodeAllyBattle::ToggleIgnore() {
  if (data) APIService::AlarmIgnore(data->_id);
}

void NodeAllyBattle::OnAlarmIgnore(const JSONObject& json, const Ref<cRequest>& request) {
  if (!data || !IsReplyTo(request, "alarmId", data->_id)) return;
  data->ignore = json["ignore"].Bool();
  RenderIgnore();
}

void NodeAllyBattle::OnAlarmIgnoreAll() {
  if (data) data->ignore = true;
  RenderIgnore();
}

}  // namespace ostravel
