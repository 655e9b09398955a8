// Actions of the map menu's buttons. They use the object that was tapped: a dialog may be answered
// when the menu is closed or shows another one.
#include <algorithm>
#include <cmath>

#include "alliance/popup_alliance_building_info.h"
#include "contest/popup_bf_alliance_building_info.h"
#include "contest/popup_cvc_shrine_info.h"
#include "contest/popup_medal_shop.h"
#include "contest/popup_ruler.h"
#include "contest/popup_shrine_info.h"
#include "engine/draw/screen.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/field_menu_rules.h"
#include "field/grid.h"
#include "field/panel_skill_list.h"
#include "field/popup_field_info.h"
#include "field/popup_monster_invasion.h"
#include "march/popup_field_march.h"
#include "march/popup_troops_info.h"
#include "net/api_chat.h"
#include "net/api_march.h"
#include "net/api_skills.h"
#include "net/api_war.h"
#include "profile/popup_kingdom_profile.h"
#include "profile/popup_skin.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/item_codes.h"
#include "state/march_codes.h"
#include "state/march_limit.h"
#include "state/march_object.h"
#include "state/quest_codes.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

void FieldMenu::Select(int button) {
  if (!fo && !mo) return;
  const std::string& name = buttonNames[button];
  const auto target = fo;
  if (name == "Emoji") return Toggle(panelEmojiTooltip, buttons[button], 50);
  if (mo) {
    if (name == "Info") return ShowAlliedMarchOrOwnerProfile();
    if (name == "Accel") AskToSpeedUpBySkillOrCrystals();
    return;
  }
  // checked before the player chooses troops
  if (name == "Rally" && Data()->kingdom->allianceId.empty())
    return Core::ui()->AddErrorToast("not_in_alliance");
  if (name == "Battle" || name == "Monster" || name == "Support" || name == "Harvest" ||
      name == "Rally") {
    if (auto popup = Core::ui()->Open<PopupFieldMarch>())
      name == "Support" ? popup->SetHelp(target) : popup->Set(target, name == "Rally");
    return Hide();
  }
  if (name == "Spy") return AskToSendScouts();
  if (name == "Return") return AskToReturn();
  if (name == "Info") {
    ShowObjectInfo();
    return Hide();
  }
  if (name == "Profile") {
    const bool own = target->_id == Data()->kingdom->fieldObjectId;
    auto popup = Core::ui()->Open<PopupKingdomProfile>();
    if (popup && own) popup->SetMyProfile(0);
    if (popup && !own) popup->SetOtherProfile(target->occupied->id);
    return Hide();
  }
  if (name == "Enter") return GameSceneManager::GoKingdom();
  if (name == "Skin") {
    if (auto popup = Core::ui()->Open<PopupSkin>()) popup->Set(target, 0);
    return Hide();
  }
  if (name == "SkinInfo") {
    if (!target->occupied || !target->occupied->skin) return;
    panelSkillList->HideSKills();
    PlacePanelAndMoveMap(panelSkinTooltip);
    return SetVisible(panelSkinTooltip, !panelSkinTooltip->node()->active());
  }
  if (name == "Skill") {
    constexpr int kAgainstOthers = 2;
    if (panelSkillList->IsVisible()) return panelSkillList->HideSKills();
    SetVisible(panelSkinTooltip, false);
    PlacePanelAndMoveMap(panelSkillList);
    return panelSkillList->ShowSKills(kAgainstOthers, target);
  }
  if (name == "MedalShop") {
    if (auto popup = Core::ui()->Open<PopupMedalShop>()) popup->SetInfo(target->_id);
    return Hide();
  }
  if (name == "MonsterInvasion") {
    if (auto popup = Core::ui()->Open<PopupMonsterInvasion>()) popup->Set(target);
    return Hide();
  }
  if (name == "Title" || name == "Ruler" || name == "Bounty") {
    auto popup = Core::ui()->Open<PopupRuler>();
    if (!popup) return;
    popup->SetTarget(target);
    return name == "Bounty" ? popup->OpenTabBounty() : popup->OpenTabTitle();
  }
  if (name == "Kick") AskToKickCastleFromWar();
}

// Places a panel on the right of the menu, or on the left if the map has to move less. Both sides
// keep clear of the event buttons and the task list; on a narrow screen, the panel lies below that
// list if it can, and covers the menu otherwise. The map moves up if the panels at the bottom of
// the screen would cover this one.
void FieldMenu::PlacePanelAndMoveMap(const Ptr<UI>& panel) {
  constexpr float kInner = 240;  // distance of the panel's inner edge, beside the menu's buttons
  auto place = panel->node();
  const float scale = node()->scale().x * Grid::zoom, beside = kInner + place->size().x / 2,
              end = (kInner + place->size().x) * scale, menu = kSide * scale;
  const float here = (node()->position().x - Grid::pos.x) * Grid::zoom;
  const Rect area = place->WorldRect();
  const float lowest = LowerLimit() - area.y, belowTasks = TaskListBottom() - area.top();
  const float right = ScreenEventButtonsLeft();
  float up = std::max(lowest, 0.f);
  const bool isNarrow = right - LeftLimit(area.top() + up) < end + menu;
  if (isNarrow && belowTasks < up && belowTasks >= lowest) up = belowTasks;
  const float left = LeftLimit(area.top() + up);
  const float back = std::max(here + end - right, 0.f), on = std::max(left - here + end, 0.f);
  const bool isRight = back <= on;
  SetPositionX(place, isRight ? beside : -beside);
  const float wanted = isRight ? -back : on;
  auto map = FieldControl::instance;
  const float way = !map ? 0
                         : std::clamp(wanted, std::min(left + menu - here, 0.f),
                                      std::max(right - menu - here, 0.f));
  if (map && (way != 0 || up != 0)) map->MovePos(map->node()->position() + Vec3{way, up, 0}, 0.2f);
  place->SetWorldPosition(place->WorldPosition() + Vec3{wanted - way, 0, 0});
}

// Opens a panel beside its button, or closes it.
void FieldMenu::Toggle(const Ptr<UI>& panel, const Ptr<Node>& button, float above) {
  panel->node()->SetWorldPosition(button->WorldPosition() + Vec3{0, above, 0});
  ClampPanelToScreen(panel->node());
  SetVisible(panel, !panel->node()->active());
}

// Moves a panel away from the edges of the main screen.
void FieldMenu::ClampPanelToScreen(const Ptr<Node>& panel) {
  constexpr float kAbove = 110, kMargin = 40;
  const Vec2 half = Screen::Units() / 2;
  const Rect area = panel->WorldRect();
  Vec3 way;
  way.y = std::max(LowerLimit() - area.y, 0.f) + std::min(half.y - kAbove - area.top(), 0.f);
  way.x = std::max(LeftLimit(area.top() + way.y) + kMargin - area.x, 0.f) +
          std::min(ScreenEventButtonsLeft() - kMargin - area.right(), 0.f);
  panel->SetWorldPosition(panel->WorldPosition() + way);
}

// --- actions that ask for confirmation

void FieldMenu::AskToSendScouts() {
  auto data = Data();
  if (data->fieldTasks.Count() >= MarchLimit()) return Core::ui()->AddErrorCode("full_task");
  const bool endsShield = data->IsShield() && !Worlds::IsCastleOut();
  auto scout = [this, id = fo->_id, loc = fo->loc] {
    APIService::MarchStart(Data()->kingdom->fieldObjectId, Consts::MarchType::spy, loc, {}, {});
    HideFor(id);
  };
  AskPlayer(endsShield ? "" : Common::GetI2Text("Spy"),
            Common::GetI2Text(endsShield ? "confirm_spy_in_shield" : "confirm_spy"),
            Handler(this, scout));
}

void FieldMenu::AskToReturn() {
  std::string march = fo->occupied ? fo->occupied->moId : "";
  if (march.empty())
    if (auto task = MenuRules::TroopsAt(*fo)) march = task->param["moId"].Str();
  auto call = [this, march, id = fo->_id] {
    if (!march.empty()) APIService::MarchReturn(march);
    HideFor(id);
  };
  CloseWhenMarchMovesOn(AskPlayer(Common::GetI2Text("Return march"),
                                  Common::GetI2Text("confirm_return_march"), Handler(this, call)),
                        march);
}

// Closes a dialog when the march has moved on to its next stage.
void FieldMenu::CloseWhenMarchMovesOn(const Ptr<PopupMessage>& question, const std::string& march) {
  auto now = [march] {
    for (auto& task : Data()->fieldTasks)
      if (task->param["moId"].Str() == march) return task->code;
    return 0;
  };
  const int then = now();
  if (then) KeepOpenWhile(question, [now, then] { return now() == then; });
}

void FieldMenu::AskToKickCastleFromWar() {
  auto send = [this, id = fo->_id] {
    APIService::CVCKingKick(id);
    HideFor(id);
  };
  if (auto popup = Core::ui()->Popup<PopupMessage_Icon>())
    popup->Confirm(Common::GetI2Text("system_kick_title"), Common::GetI2Text("system_kick_desc"),
                   "Image/icon/icon140_warning", Handler(this, send), true);
}

// --- a faster march

void FieldMenu::AskToSpeedUpBySkillOrCrystals() {
  constexpr int kNeeded = 2;  // level of the treasure that lends the skill
  boosted = mo->_id;
  auto treasure = Data()->GetItemData(Consts::ItemCode::heartseeker);
  if (!treasure || treasure->level < kNeeded)
    return AskToSpeedUp(Common::GetI2Text("confirm_speedup_march"),
                        Consts::NeedCrystal::march_boost, true);
  Query(
      buttons[buttonNames.IndexOf("Accel")],
      [] { return APIService::SkillCheck(Consts::A_SkillCode::marchSpeedUp); },
      &FieldMenu::OnSkillCheck, &FieldMenu::OnSkillCheck, 1);
}

void FieldMenu::OnSkillCheck(const JSONObject& json) {
  if (!FindAllActive<Popup>().empty())
    return;  // the reply took long, and the player has opened a window
  if (!json["result"].Bool()) return OnClickSpeedUp();
  if (!json["skill"]) return AskToSpeedUp(Common::GetI2Text("confirm_use_marchspeedup"), 0, false);
  const int64_t seconds = Data()->GetRemainSec(json["skill"]["nextSkillTime"].Str());
  AskToSpeedUp(Common::GetI2Text("confirm_use_crystal_without_skill", (seconds + 59) / 60),
               Consts::NeedCrystal::march_boost, false);
}

void FieldMenu::OnClickSpeedUp() {
  AskToSpeedUp(Common::GetI2Text("confirm_speedup_march"), Consts::NeedCrystal::march_boost, false);
}

// The server uses the skill if it is ready, otherwise crystals.
void FieldMenu::AskToSpeedUp(const std::string& question, int crystals, bool closeMenu) {
  auto boost = [this, id = boosted, crystals, closeMenu] {
    APIService::MarchBoost(id).AddShownPrice(crystals);
    if (closeMenu) HideFor(id);
  };
  auto popup = Core::ui()->Popup<PopupMessage_Img>();
  if (!popup) return;
  popup->Confirm(Common::GetI2Text("speedup_march"), question, "Image/img/img_acceleration",
                 Handler(this, boost), crystals, crystals ? "" : Common::GetI2Text("use_skill"));
  CloseWhenMarchMovesOn(popup, boosted);
}

// --- what the object is

void FieldMenu::ShowObjectInfo() {
  auto ui = Core::ui();
  const auto target = fo;
  auto open = [&]<class T>(Ptr<T> popup) {
    if (popup) popup->SetInfo(target);
  };
  if (target->IsBFShrine() || target->IsBFBuilding())
    return open(ui->Open<PopupBFAllianceBuildingInfo>());
  if (target->IsCVCBuilding()) return open(ui->Open<PopupCVCShrineInfo>());
  if (target->IsShrine() || target->IsParliament()) return open(ui->Open<PopupShrineInfo>());
  if (target->IsAllianceBuilding()) return open(ui->Open<PopupAllianceBuildingInfo>());
  if (target->IsMonsterFortress()) {
    // Only this object belongs to an event for alliances.
    if (Data()->kingdom->allianceId.empty()) return ui->AddErrorToast("not_in_alliance");
    if (auto popup = ui->Open<PopupQuest>())
      popup->SetEventCode(Consts::EventMastCode::monster_invade);
    return;
  }
  if (auto popup = ui->Open<PopupFieldInfo>()) popup->Set(target);
}

void FieldMenu::ShowAlliedMarchOrOwnerProfile() {
  auto& kingdom = *Data()->kingdom;
  const auto target = mo;
  const bool allied = !target->allianceId.empty() && target->allianceId == kingdom.allianceId;
  if (target->kingdomId == kingdom._id || allied) {
    if (auto popup = Core::ui()->Open<PopupTroopsInfo>()) popup->Set(target);
  } else if (auto popup = Core::ui()->Open<PopupKingdomProfile>()) {
    popup->SetOtherProfile(target->kingdomId);
  }
}

// --- emoji, which everybody sees. They are free, so a lost reply doesn't matter

void FieldMenu::SendEmoji(const std::string& code) {
  if (fo)
    APIService::SendEmojiFo(fo->_id, code);
  else if (mo)
    APIService::SendEmojiMo(mo->_id, code);
  SetVisible(panelEmojiTooltip, false);
  Hide();
}

}  // namespace ostravel
