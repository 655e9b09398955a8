// A position of the city: its building, the task there, and the bubble.
#pragma once

#include "kingdom/building_bubble.h"
#include "ui/ui.h"

namespace ostravel {

class objSpineAni;
struct BuildingKind;

class objBuilding : public UI {
 public:
  int positionCode = 0;
  Ptr<Image> imgBuildWall_Back, imgBuildWall_Front, imgBuilding, imgHarvestBg, imgHarvest, imgIcon;
  Ptr<objSpineAni> objDust_L, objDust_R, objBuilders, objBuildingAni, objActiveAni, objLevelupAni;
  Ptr<Node> traBuildingFxAni, objState, imgStateCancel;
  Ptr<Text> txtDesc, txtTime;
  Ptr<Slider> slTime;

  Ref<Buildings> buildingInfo;    // null if it is empty
  bool isLockHarvestImg = false;  // a claim waits for its reply
  Callback<Ptr<objBuilding>> mBuildingCB;
  Ref<TaskData> taskData;
  float totalTaskTime = 0;
  int harvested = 0;
  List<Ref<DragoData>> dragos;

  void SetBuildingInfo(const Ref<Buildings>& data, bool lvCheck);
  bool IsBuilding() const { return bool(buildingInfo); }
  void SetPosition(int code) { positionCode = code; }
  void SetBuildingCB(Callback<Ptr<objBuilding>> callback) { mBuildingCB = std::move(callback); }
  void OnClickBuilding();
  void OnClickStateCancel();
  void OnClickHarvest();
  void TapBubbleIfShown();      // claims finished tasks, such as trained troops
  void HideBubbleUntilReply();  // to the claim
  void CheckTask();
  void HarvestResource(int amount);
  void OnTaskClaimedResearch();
  void OnTutorialTaskUpdate();
  float HeightAbovePosition() const;  // height of the building above its position
  float HeightWithSign() const;       // `HeightAbovePosition` with sign and bubble

  void Start() override;
  void Render() override;

 private:
  void Draw();
  void UpdateScaffold();
  void DrawEffects();
  void DrawDefendingDragon();
  Ref<TaskData> FindTaskOfKind() const;  // such as training, which other barracks share
  void ShowTask();
  void Refresh();
  void RefreshGauge();
  void PlaceBubble();
  void KeepSignVisible();
  float signs = 0;  // height of the signs
  void AnimatePower();
  const BuildingKind& Kind() const;
  void OnTaskNew();
  void OnClaimTask(const JSONObject& json, const Ref<cRequest>& request);
  void OnRecover(const JSONObject& json);
  void OnHarvest(const JSONObject& json, const Ref<cRequest>& request) {
    bubble.Harvested(json, request);
  }
  void OnLair(const JSONObject& json);
  BuildingBubble bubble{*this};
  int shownLevel = 0;  // the level that is shown; the record may change in place
};

// Opens windows about a position of the city.
struct CityWindow {
  virtual ~CityWindow() = default;
  virtual void SetInfo(int position) = 0;
  virtual void SetInfo(int position, int /*tab*/) { SetInfo(position); }
  static void Open(const std::string& name, int position, int tab = 0);
};

}  // namespace ostravel
