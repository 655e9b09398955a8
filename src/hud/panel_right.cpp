#include "hud/panel_right.h"

#include "chain/popup_invite_klaytn.h"
#include "contest/popup_cvc.h"
#include "engine/draw/screen.h"
#include "engine/ui/tween.h"
#include "field/panel_skill_list.h"
#include "field/ui_field.h"
#include "field/world_change.h"
#include "net/api_alliance_work.h"
#include "net/api_packages.h"
#include "net/api_quest.h"
#include "net/api_war.h"
#include "profile/popup_captcha.h"
#include "puzzle/socket_io_mini_game.h"
#include "quest/popup_gathering_event.h"
#include "quest/popup_quest.h"
#include "quest/popup_roulette.h"
#include "services/common.h"
#include "services/core.h"
#include "services/on.h"
#include "services/sound_manager.h"
#include "shop/node_popup_package_icon.h"
#include "shop/package_codes.h"
#include "state/chain_state.h"
#include "state/codes.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/game_scene_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Event = Consts::EventMastCode;

struct Season {
  int event;      // kind of the event in the list of events
  int gathering;  // kind of its window
  const char* picture;
};
constexpr Season kSeasons[] = {
    {Event::halloween, Event::halloween_piece, "Image/btn/btn_event_halloween"},
    {Event::christmas, Event::christmas_piece, "Image/btn/btn_event_christmas"},
    {Event::anniversary, Event::anniversary_piece, "Image/btn/btn_event_anniversary"},
    {Event::anniversary_3, Event::anniversary_3_piece, "Image/btn/btn_event_anniversary2"},
    {Event::valentine, Event::valentine_piece, "Image/btn/btn_event_valentine"}};

const Season* SeasonOf(int event) {
  for (const Season& season : kSeasons)
    if (season.event == event) return &season;
  return nullptr;
}

std::string CountdownText(Time end) {
  int64_t left = Data()->GetRemainSec(end);
  return left < 1 ? "--" : Common::ConvertSecToTimeString6(left);
}

}  // namespace

FIELDS(PanelRight, UI, btnSkill, btnKingEvent, btnSettlerEvent, btnMonsterInvasion, objBattleField,
       objRoulette, objRouletteReddot, btnKlaytnInvite, objKlayInviteReddot, btnHelp, objCaptcha,
       btnPuzzle, btnHalloweenEvent, imgHalloweenEvent, txtEventTime, txtSettlerEventTime,
       txtMonsterInvasionTime, txtHaloweenEventTime, txtBFEventTime, txtRouletteEventTime,
       txtCaptchaTime, btnBattleField, lstPkgs, panelSkillList)

namespace {
const On<Visits> visits{[](const Visits& now) {
  if (auto* right = Find<PanelRight>()) now.another ? right->VisitMode() : right->NormalMode();
}};
const On<ArrivedInWorld> arrived{[](const ArrivedInWorld&) {
  if (auto* right = Find<PanelRight>()) right->CheckCVCEvent();
}};
}  // namespace

void PanelRight::Start() {
  for (const char* news : {"/pkg/recommend", "/pkg/list", "s/pkg/update", "s/pkg/new"})
    Listen(news, &PanelRight::OnPkgReload);
  ListenSuccess("/event/list", &PanelRight::OnEventList);
  Listen("s/event/klaytn/open", &PanelRight::CheckKlaytnEvent);
  Listen("s/building/update", &PanelRight::RefetchEventsForCastleLevel);
  ListenSuccess("/event/cvc/open", &PanelRight::CheckCVCEvent);
  ListenSuccess("/event/roulette/open", &PanelRight::CheckRouletteEvent);
  Listen("s/puzzle/enter", &PanelRight::OnPuzzleEnter);
  // Help may be sent from here, from a building, or from the alliance's window.
  ListenSuccess("/alliance/help/all", &PanelRight::ToastHelpSent);
  BindButtons();
  ShowPackages();
  NormalMode();
  CheckEvent();
  RefetchEventsForCastleLevel();
  CheckCVCEvent();
  CheckRouletteEvent();
  CheckKlaytnEvent();
  EveryFixedFrame(Handler(this, &PanelRight::OnFixedUpdate));
  OnFixedUpdate();
}

void PanelRight::BindButtons() {
  auto quests = [this](const Ptr<Node>& button, int event) {
    AddClick(button, [event] {
      if (auto quests = Core::ui()->Open<PopupQuest>()) quests->SetEventCode(event);
    });
  };
  quests(btnKingEvent, Event::best_of_kingdom);
  quests(btnSettlerEvent, Event::settler);
  quests(btnMonsterInvasion, Event::monster_invade);
  AddPopup<PopupCVC>(objBattleField);
  AddPopup<PopupRoulette>(objRoulette);
  AddPopup<PopupInviteKlaytn>(btnKlaytnInvite);
  AddClick(btnSkill, &PanelRight::OnClickSkill);
  AddClick(btnHalloweenEvent, &PanelRight::OnClickSeason);
  AddClick(btnHelp, &PanelRight::OnClickHelp);
  AddClick(btnPuzzle, &PanelRight::OnClickPuzzle);
  AddClick(objCaptcha, [] {
    if (!Core::ui()->Get<PopupVerisoul>()) Core::ui()->Popup<PopupVerisoul>();
  });
}

// --- visibility of the buttons

void PanelRight::OnEventList() {
  CheckEvent();
  CheckKlaytnEvent();
}

void PanelRight::CheckEvent() {
  bkEventData = stEventData = miEventData = halloweenEventData = nullptr;
  for (auto& event : SessionState<QuestState>()->events) {
    int code = event->mastCode;
    if (code == Event::best_of_kingdom) bkEventData = event;
    if (code == Event::settler) stEventData = event;
    if (code == Event::monster_invade) miEventData = event;
    if (auto* season = SeasonOf(code)) {
      halloweenEventData = event;
      SetImage(imgHalloweenEvent, season->picture);
    }
  }
  SetVisible(btnKingEvent, bool(bkEventData));
  SetVisible(btnSettlerEvent, bool(stEventData));
  SetVisible(btnMonsterInvasion, bool(miEventData));
  SetVisible(btnHalloweenEvent, bool(halloweenEventData));
}

// Some events need a higher castle level.
void PanelRight::RefetchEventsForCastleLevel() {
  const int listed = SessionState<QuestState>()->castle;
  if (listed && listed != Data()->kingdom->level) Query({}, APIService::EventList, nullptr);
}

void PanelRight::CheckCVCEvent() {
  auto event = SessionState<ContestState>()->cvcEventOpen;
  bool open = event && (event->isOpen || event->isOnline);
  SetVisible(objBattleField, open && !Data()->isVisitWorld);
  RenderBattleField();
  RefetchEndedWar();
}

void PanelRight::CheckRouletteEvent() {
  auto event = SessionState<QuestState>()->rouletteEventOpen;
  SetVisible(objRoulette, event && event->isOpen);
}

void PanelRight::CheckKlaytnEvent() {
  auto event = SessionState<ChainState>()->klaytnEventOpen;
  const bool open = event && (event->isOpen || event->isOnline);
  SetVisible(btnKlaytnInvite, open);
  SetVisible(objKlayInviteReddot, open && event->alarm);
}

// The offer that came last is shown first.
void PanelRight::ShowPackages() {
  List<Ref<KingdomPkgData>> packages = SessionState<ShopState>()->recommendPkgs;
  for (auto& offer : SessionState<ShopState>()->popupPkgs) packages.Insert(0, offer);
  lstPkgs->Set(packages);
}

// --- updated ten times a second

void PanelRight::OnFixedUpdate() {
  RenderCaptcha();
  UpdateCountdownOrHideAndRefetch(bkEventData, btnKingEvent, txtEventTime);
  UpdateCountdownOrHideAndRefetch(stEventData, btnSettlerEvent, txtSettlerEventTime);
  UpdateCountdownOrHideAndRefetch(miEventData, btnMonsterInvasion, txtMonsterInvasionTime);
  RenderBattleField();
  RefetchEndedWar();
  if (auto event = SessionState<QuestState>()->rouletteEventOpen; event && event->isOpen) {
    SetText(txtRouletteEventTime, CountdownText(event->endDate));
    SetVisible(objRouletteReddot, event->alarm);
    if (wheel.FiresOnce(event->endDate)) Query({}, APIService::RouletteOpen, nullptr);
  }
  UpdateCountdownOrHideAndRefetch(halloweenEventData, btnHalloweenEvent, txtHaloweenEventTime);
  RefetchEndedOffers();
  ShowHelpButtonIfAsked();
}

// The button pulses as long as friends wait for help, and stops when it is tapped.
void PanelRight::ShowHelpButtonIfAsked() {
  const bool asked = Data()->reddots.Get(Consts::ReddotIdx::alliance_help) >= 1;
  SetVisible(btnHelp, asked);
  if (asked && !tween::IsRunning(btnHelp.get()))
    tween::Scale(btnHelp.get(), 1.2f, 0.7f).Ease(Easing::kLinear).Loops(-1, true);
}

// Shows an event's remaining time. At its end the button is hidden until the list names the next
// event, which often begins at once.
void PanelRight::UpdateCountdownOrHideAndRefetch(Ref<EventListData>& event, const Ptr<Node>& button,
                                                 const Ptr<Text>& time) {
  if (!event) return;
  const Time end = event->endDate;
  if (Data()->GetRemainSec(end) >= 1) {
    const int64_t left = Data()->GetRemainSec(event->seasonEnd ? event->seasonEnd : end);
    return SetText(time, Common::ConvertSecToTimeString6(left));
  }
  event = nullptr;
  SetVisible(button, false);
  if (events.FiresOnce(end)) Query({}, APIService::EventList, nullptr);
}

// Reloads offers that have ended: there is a new treasure hunt each week, which only its icon
// opens.
void PanelRight::RefetchEndedOffers() {
  auto question = [] { return APIService::PkgList(Consts::PkgType::popup); };
  for (auto& record : lstPkgs->datas)
    if (auto offer = record.As<KingdomPkgData>();
        NodePopupPackageIcon::IsTimed(*offer) && packages.FiresOnce(offer->expired))
      return Query({}, question, nullptr);
}

// Shows the check against bots when it is due, until the player has passed it.
void PanelRight::RenderCaptcha() {
  auto captcha = Data()->captcha;
  SetVisible(objCaptcha, captcha && captcha->next);
  if (!captcha || !captcha->next) return;
  int64_t left = Data()->GetRemainSec(captcha->next);
  SetText(txtCaptchaTime, Common::ConvertSecToTimeString(std::max<int64_t>(left, 0)));
  SetTextColor(txtCaptchaTime, left < 0 ? 0xFF5400 : 0x54FF00);
  // Not during a lesson.
  if (left < 0 && !GameSceneManager::InLesson() && !Core::ui()->Get<PopupVerisoul>())
    Core::ui()->Popup<PopupVerisoul>();
}

void PanelRight::RenderBattleField() {
  auto event = SessionState<ContestState>()->cvcEventOpen;
  if (!event || !(event->isOnline || event->isOpen)) return;
  SetVisible(objBattleField, !Data()->isVisitWorld);
  bool begun = Data()->GetRemainSec(event->startDate) < 1;
  SetText(txtBFEventTime, CountdownText(begun ? event->endDate : event->startDate));
  std::string look = Worlds::IsCastleOut() ? "btn_bf_out" : begun ? "btn_bf_in" : "btn_bf_apply";
  if (btnBattleField->animationName != look) btnBattleField->PlayAnimation(look, true);
}

void PanelRight::RefetchEndedWar() {
  auto event = SessionState<ContestState>()->cvcEventOpen;
  if (!event || !(event->isOnline || event->isOpen) || Worlds::IsCastleOut()) return;
  if (war.FiresOnce(event->endDate)) Query({}, APIService::CVCOpen, nullptr);
}

// --- taps

void PanelRight::OnClickSkill() {
  constexpr int kBuffs = 1;
  if (panelSkillList->IsVisible()) return panelSkillList->HideSKills();
  MoveSkillListBesideIcons();
  panelSkillList->ShowSKills(kBuffs, nullptr);
}

void PanelRight::MoveSkillListBesideIcons() {
  constexpr float kGap = 12;
  const Ptr<Node> list = panelSkillList->node();
  float left = Screen::Units().x / 2;
  for (auto& icon : node()->AllHereOrBelow<Button>())
    left = std::min(left, icon->node()->WorldRect().x);
  const float way = left - kGap - list->WorldRect().right();
  list->SetWorldPosition(list->WorldPosition() + Vec3{way, 0, 0});
}

void PanelRight::OnClickSeason() {
  auto* season = halloweenEventData ? SeasonOf(halloweenEventData->mastCode) : nullptr;
  if (!season) return;
  if (auto gathering = Core::ui()->Open<PopupGatheringEvent>())
    gathering->SetGatherEventCode(season->gathering);
}

void PanelRight::ToastHelpSent() {
  Core::ui()->AddToast(Common::GetI2Text("ally_helped"), "Image/Icon/icon100_toastbox_alliance");
}

void PanelRight::OnClickHelp() {
  constexpr int kHelp = Consts::ReddotIdx::alliance_help;
  if (Data()->reddots.Count() > kHelp) Data()->reddots[kHelp] = 0;
  SetVisible(btnHelp, false);
  Core::sound()->Effect("osv_effect_alliance_help");
  APIService::AllianceHelpAll();
}

void PanelRight::OnClickPuzzle() {
  ShowLoading();
  SocketIOMiniGame::instance()->Connect();
}

void PanelRight::OnPuzzleEnter(const std::string&, const JSONObject&) {
  if (SocketIOMiniGame::instance()->IsReportingStoredVictory()) return;
  // If the reply took long, the player may be in a window or on the map: then the puzzle isn't
  // opened.
  const bool waits = IsLoading() && !Find<Popup>();
  HideLoading();
  if (!waits) return SocketIOMiniGame::instance()->DisconnectAndReportStoredVictory();
  auto refuse = [](const char* code) {
    Core::ui()->AddToast(SocketIOMiniGame::ErrorText(code));
    SocketIOMiniGame::instance()->DisconnectAndReportStoredVictory();
  };
  if (SocketIOMiniGame::instance()->refused)  // a message has already shown the reason
    return SocketIOMiniGame::instance()->DisconnectAndReportStoredVictory();
  auto status = SocketIOMiniGame::StatusInfo();
  if (!status) return refuse("no_match3");
  if (status->life <= 0 && Data()->GetElapseSec(status->regenTime) <= 0) return refuse("no_life");
  auto stage = Table::GetStageData(status->stageNum);
  if (!stage || Data()->kingdom->level < stage->level_limit) return refuse("level_limit");
  GameSceneManager::Go3Match();
}

}  // namespace ostravel
