// The academy: three trees of research, and the running one.
#pragma once

#include "kingdom/focus_popup.h"

namespace ostravel {

class PopupBase;

class PopupResearch : public KingdomFocusPopup {
 public:
  Ptr<PopupBase> mPopupBase;  // battle, production, advanced
  Ptr<Node> objTaskInfo, btnCancelTask, btnBoost;
  Ptr<Slider> barTask;
  Ptr<Text> txtBeforeLv, txtAfterLv, txtTaskDesc, txtTaskTime;
  Ptr<Image> imgResearch;
  List<Ptr<Node>> objResearchGroup, traContent;

  Ref<ResearchList> mData;
  Ref<TaskData> curResearchTask;
  // The first research in each tree that isn't complete: the tree opens there.
  Ref<JDResearch> leastBattle, leastProduct, leastAdvanced;

  void Start() override;

 private:
  void InitResearch();
  void GetResearchList();
  void ChangeTab();
  void CheckTask();
  void UpdateCountdown();
  void OnClickBoost();
  void OnClickCancelTask();
  void OnResearchUpdate(const std::string&, const JSONObject&) { GetResearchList(); }
  void OnTaskUpdate() {
    ClaimFinishedOnceNothingInDoubt();
    CheckTask();
  }
};

}  // namespace ostravel
