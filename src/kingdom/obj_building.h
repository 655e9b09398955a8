// A place of the city: its building, what goes on there, and the bubble that calls the player.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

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
  bool isAddToastCured = false;

  void SetBuildingInfo(const Ref<Buildings>& data, bool lvCheck);
  bool IsBuilding() const { return bool(buildingInfo); }
  void SetPosition(int code) { positionCode = code; }
  void SetBuildingCB(Callback<Ptr<objBuilding>> callback) { mBuildingCB = std::move(callback); }
  void OnClickBuilding();
  void OnClickStateCancel();
  void OnClickHarvest();
  void CheckTask();
  void HarvestResource(int amount);
  void OnTaskClaimedResearch();
  void OnTutorialTaskUpdate();
  float Top() const;   // of the building, above its place
  float Roof() const;  // of what hangs over it, too: its task, its bubble

  void Start() override;
  void Render() override;

 private:
  enum class Hospital { kRests, kFull, kDone };

  void Draw();
  void DrawSite();
  void DrawEffects();
  void DrawNest();
  void ShowTask();
  void Refresh();
  void RefreshBubble();
  void RefreshProduction();
  void RefreshHospital();
  void RefreshGauge();
  void ShowBubble(bool show, bool full = false);
  Hospital HospitalState() const;
  bool CaravanWaits() const;
  bool ChestWaits() const;
  bool IsHelpWanted() const;
  void Unlock();
  void FlyLight();
  void ListenFor(int code);
  void OnTaskAll(const std::string& cmd, const JSONObject& json);
  void OnTask(const std::string&, const JSONObject&);
  void OnClaimTask(const std::string&, const JSONObject& json);
  void OnRecover(const std::string&, const JSONObject& json);
  void OnHarvest(const std::string&, const JSONObject& json);
  void OnLair(const std::string&, const JSONObject& json);
  List<std::string> heard;
  struct {
    bool waits = false;
    int harvested = 0;
    Time since;
  } sent;  // goods on their way
  bool bubbleDrawn = false, bubbleFull = false;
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
