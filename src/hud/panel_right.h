// The right edge of the main screen: running events with their times, offers, skills and the
// puzzle.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;
class PanelSkillList;

class PanelRight : public UI {
 public:
  Ptr<Node> btnSkill, btnKingEvent, btnSettlerEvent, btnMonsterInvasion, objBattleField,
      objRoulette, objRouletteReddot, btnKlaytnInvite, objKlayInviteReddot, btnHelp, objCaptcha,
      btnPuzzle;
  Ptr<Node> btnHalloweenEvent;  // the event of any season
  Ptr<Image> imgHalloweenEvent;
  Ptr<Text> txtEventTime, txtSettlerEventTime, txtMonsterInvasionTime, txtHaloweenEventTime,
      txtBFEventTime, txtRouletteEventTime, txtCaptchaTime;
  Ptr<objSpineAni> btnBattleField;
  Ptr<ListView> lstPkgs;
  Ptr<PanelSkillList> panelSkillList;
  Ref<EventListData> bkEventData, stEventData, miEventData, halloweenEventData;

  void NormalMode() { SetVisible(btnSkill, true); }
  void VisitMode() { SetVisible(btnSkill, false); }
  void CheckEvent();
  void CheckCVCEvent();
  void CheckRouletteEvent();
  void CheckKlaytnEvent();

  void Start() override;

 private:
  void BindButtons();
  void OnPkgReload(const std::string&, const JSONObject&) { ShowPackages(); }
  void OnEventList();
  void RefetchEventsForCastleLevel();
  void ShowPackages();
  void OnFixedUpdate();
  void RenderCaptcha();
  void RenderBattleField();
  void RefetchEndedWar();
  void UpdateCountdownOrHideAndRefetch(Ref<EventListData>& event, const Ptr<Node>& button,
                                       const Ptr<Text>& time);
  void RefetchEndedOffers();
  void ShowHelpButtonIfAsked();
  void OnClickSkill();
  void MoveSkillListBesideIcons();
  void OnClickSeason();
  void OnClickHelp();
  void ToastHelpSent();
  void OnClickPuzzle();
  void OnPuzzleEnter(const std::string&, const JSONObject&);
  Expiry events, wheel, war, packages;
};

}  // namespace ostravel
