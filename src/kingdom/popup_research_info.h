// A research of the academy: gains, requirements, and the buttons to start it.
#pragma once

#include "kingdom/node_research.h"
#include "ui/popup.h"

namespace ostravel {

class PanelAbilityInfo;
class PanelNeedBuilding;
class PanelNeedResource;

class PopupResearchInfo : public BackPopup, public ResearchWindow {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, imgArrow, txtBeforeLv, txtAfterLv, txtValue, txtDesc, txtTime, txtInstantCost,
      txtResearchTime;
  Ptr<Slider> slValue, slTime;
  Ptr<PanelAbilityInfo> mAbilityInfo;
  Ptr<PanelNeedResource> mNeedResource;
  Ptr<PanelNeedBuilding> mNeedBuilding;
  Ptr<Node> objPanelTime, btnBoost, btnCancel, objPanelMaxLevel, objPanelSkill, btnOk, objAction,
      btnInstant, btnResearch;

  Ref<ResearchInfo> mData;
  Ref<JDResearch> mResearchJDData;
  Ref<TaskData> mResearchTaskData;
  int researchCode = 0;
  bool instant = false;  // the last request was for crystals
  float totalTaskTime = 0;

  void SetInfo(const Ref<JDResearch>& row) override { mResearchJDData = row; }
  void Start() override;
  void Render() override;
  void NoAniHide() override;  // closes both windows, since the city comes to the front
  void OnResync() override { GetResearchInfo(); }

 private:
  void GetResearchInfo();
  bool IsRunning() const;  // the running research is this one
  Ref<NeedsResearch> FirstMissingResearch() const;
  std::string MissingBuilding() const;  // name and level of a missing building
  void RenderState();
  void RenderNeeds();
  void RenderAbilities();
  void UpdateCountdown();
  void OnClickSkill(int code);
  void OnClickResearch();
  void LearnAtOnceOrConfirmPrice(int agreedPrice);  // spends at most `agreedPrice` crystals
  void OnClickBoost();
  void OnClickCancel();
  void StartResearchAndClose(bool now);
  void OnResearch();
  void MarkMissingBuildings();
  void OnTaskCancel();
  void OnResearchUpdate(const std::string&, const JSONObject&) { GetResearchInfo(); }
};

}  // namespace ostravel
