// A place of the city: its building, what goes on there, and the bubble that calls the player.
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

  Ref<Buildings> buildingInfo;    // none: an empty place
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
  void CallOut();  // calls out who is done inside, such as trained troops
  void Silence();  // until the answer to that call
  void CheckTask();
  void HarvestResource(int amount);
  void OnTaskClaimedResearch();
  void OnTutorialTaskUpdate();
  float Top() const;   // of the building, above its place
  float Roof() const;  // also of the task's sign and the bubble over the building

  void Start() override;
  void Render() override;

 private:
  void Draw();
  void DrawSite();
  void DrawEffects();
  void DrawNest();
  Ref<TaskData> WorkInside() const;  // such as training, which may go on elsewhere, too
  void ShowTask();
  void Refresh();
  void RefreshGauge();
  void PlaceBubble();
  void KeepReadable();
  float signs = 0;  // how high the building's signs stand
  void FlyLight();
  const BuildingKind& Kind() const;
  void OnTaskNew();
  void OnClaimTask(const JSONObject& json);
  void OnRecover(const JSONObject& json);
  void OnHarvest(const JSONObject& json) { bubble.Harvested(json); }
  void OnLair(const JSONObject& json);
  BuildingBubble bubble{*this};
  int shownLevel = 0;  // the record may change in place
};

// A window about one place of the city.
struct CityWindow {
  virtual ~CityWindow() = default;
  virtual void SetInfo(int position) = 0;
  virtual void SetInfo(int position, int /*tab*/) { SetInfo(position); }
  static void Open(const std::string& name, int position, int tab = 0);
};

}  // namespace ostravel
