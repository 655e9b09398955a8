// A research of the alliance: its effect, its progress, and the buttons to donate.
#pragma once

#include "kingdom/node_research.h"
#include "state/expiry.h"
#include "ui/popup.h"

namespace ostravel {

class PanelAbilityInfo;

class PopupAllyTechInfo : public BackPopup, public ResearchWindow {
 public:
  Ptr<Node> pnlAction, btnRecommend, panelDonation, panelTime, panelMaxLevelDesc, btnCrystal,
      btnDonation, btnDonationAll, objPanelSkill, btnOk, objAction;
  Ptr<Text> txtName, txtPoint, txtCount, txtLeftTime, txtBeforeLv, imgArrow, txtAfterLv, txtValue,
      txtOngoingDesc, txtDonationPointValue, txtTime, txtTitleDesc, txtCrystalValue,
      txtDonationValue, txtDonationAllValue;
  Ptr<Slider> slPoint, slCount, slLeftTime, slValue, slDonationPoint, slTime;
  Ptr<Image> imgIcon, imgDonation, imgDonationAll;
  Ptr<PanelAbilityInfo> mAbilityInfo;
  Ref<AllianceResearchInfo> mData;
  Ref<JDResearchAlly> mResearchAllyJDData;
  int techCode = 0;
  float totalTaskTime = 0;

  void SetInfo(const Ref<JDResearch>& row) override;
  void OnClickSkill(int code);
  void Start() override;
  void Hide() override;  // updates the page with the trees behind it
  void Render() override;

 private:
  void OnInfo(const JSONObject& json);
  void Donate(int typeOrAll);
  void OnDonated(const JSONObject& json);
  void ShowAsRecommended();
  void ColorStarIfRecommended();
  void RenderAbilities();
  void RenderState();
  void RenderPricesAndButtons();
  int DonationsUntilCompleteOrUsedUp() const;
  // Shows the required research that is missing, and returns the first of it.
  Ref<NeedsResearch> ShowRequirements();
  void ShowCountdownsThenRefetch();
  Expiry ending;
};

// The points of a donation, floating upwards.
class PanelDonationPoint : public UI {
 public:
  Ptr<Text> txtDonationPoint;
  float mFadeTime = 0.3f, mMoveTime = 0.5f;
  void SetPoint(int point);
};

}  // namespace ostravel
