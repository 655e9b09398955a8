// The only copy of the player's state: changed by replies and pushes, read by every window.
#pragma once

#include <any>
#include <set>
#include <typeindex>

#include "engine/core/callback.h"
#include "state/forward.h"

namespace ostravel {

struct VersionInfo;
struct CryptoXORInfo;

// The state of the player who is logged in; it is cleared at logout. This struct holds the core of
// the kingdom, and every feature has a part of its own (see session_state.h).
struct PlayerState {
  std::string authToken;
  bool enterKingdom = false;
  // paths of the replies that have come since the player entered the kingdom
  std::set<std::string> there;

  // --- kingdom
  Ref<KingdomData> kingdom;
  List<Ref<BookmarkData>> bookmarks;
  List<std::string> blockUserIds;
  Ref<PuzzleStatusInfo> match3Info;
  Ref<WallData> wall;
  List<Ref<KingdomBuffData>> kingdomBuffs;
  Ref<AlarmUpdate> alarms;
  List<int> reddots;

  // --- worlds
  bool isVisitWorld = false;
  int visitWorldId = 0;

  // --- tasks and items
  List<Ref<TaskData>> fieldTasks, kingdomTasks;
  Ref<TaskData> boostTaskData;
  int usedBoostItemCode = 0, usedResourceItemCode = 0;
  int lastTrainTroopsCode = 0;
  List<Ref<ItemData>> items, treasures;
  List<Ref<EquippedTreasureData>> equippedTreasures;
  int treasurePage = 0;
  Ref<ItemUpdate> updateItem;
  int newItem = 0;
  std::map<int, bool> newGainItems;  // true once seen

  List<Ref<NoticeData>> noticeList;

  std::map<std::type_index, Ref<Record>> parts;
};

class DataManager : public Component, public PlayerState {
 public:
  static Ptr<DataManager> instance;

  DataManager();

  void Wake() override;
  void Start() override;

  // --- device, version, and the session's keys
  std::string platform, pushId, build = "global";
  JSONObject referrer, deviceInfo = Json::Object();
  Ref<VersionInfo> version;
  bool review = false;
  int reviewType = 0;
  List<std::string> lstProtect, lstCompressing;
  Ref<CryptoXORInfo> cryptoXORInfo;
  Ref<UserData> user;
  bool keepLogin = true;  // the auto-login mark of the title screen
  Ref<CaptchaData> captcha;
  std::string country;

  List<int> bfWorlds;
  int league = 0;
  Event<> OnNoticeUpdate;
  Event<int> OnBuilding;  // the building at this position is new, changed or gone

  // A start parameter for the next window: set by its opener, cleared by the window.
  std::any popupInitParam;
  template <class T>
  T PopupInitParam(T otherwise = {}) const {
    const T* value = std::any_cast<T>(&popupInitParam);
    return value ? *value : otherwise;
  }

  // Reads the host's start data: platform, push id and install referrer, joined by "^".
  static void InitApp(const std::string& value);
  void SetDeviceInfo();
  void Clear();  // at the title: removes everything of the last account

  bool IsInBF() const;
  bool IsInCVC() const;
  int GetWorldId() const;
  int GetBfWorldIdx(int continent) const;
  void VisitWorld(int worldId);
  void LeaveWorld();
  // `isNewHome`: the kingdom belongs to the new world from now on.
  void MoveKingdom(const JSONObject& fo, bool isNewHome);
  bool IsMyKingdom(const std::string& id) const;
  bool IsKing() const;
  bool IsKingQueen() const;
  bool IsTutorial() const;
  bool IsReviewActive() const;

  // --- the server's clock
  void InitServerTime(const std::string& dbServerTime);
  // Takes over the time in a reply, unless the present one agrees with it: a reply that was under
  // way for `duration` seconds would set the clock back.
  void CorrectServerTimeIfWrong(const std::string& dbServerTime, double requestSeconds);
  Time GetServerTime() const;
  double GetTimeFromStart() const;
  // rounded up, so at least 1 while any time is left
  int64_t GetRemainSec(Time endTime) const;
  int64_t GetRemainSec(const std::string& dateTime) const;  // truncated
  float GetRemainMS(Time endTime) const;                    // in seconds, with fractions
  int64_t GetFlowSec(Time startTime) const;
  int64_t GetFlowSec(const std::string& startTime) const;
  int64_t GetElapseSec(Time dateTime) const { return GetFlowSec(dateTime); }
  float GetFlowMs(Time startTime) const;
  void NewDay();

  // --- changes by pushes and replies
  void TaskNew(const Ref<TaskData>& task);
  void TaskUpdate(const Ref<TaskData>& task);
  void ResourceUpdate(const Ref<ostravel::ResourceUpdate>& update);
  void CrystalUpdate(const Ref<ostravel::CrystalUpdate>& update);
  void PowerUpdate(const Ref<ostravel::PowerUpdate>& update);
  void ItemUpdate(const Ref<ostravel::ItemUpdate>& update);
  void TroopUpdate(const Ref<ostravel::TroopUpdate>& update);
  void WallUpdate(const Ref<ostravel::WallUpdate>& update);
  void BuildNew(const Ref<Buildings>& building);
  void BuildUpdate(const Ref<Buildings>& building);
  void BuildDemolish(int position);
  void ResearchUpdate(const Ref<Research>& research);
  void ReddotUpdate(const Ref<ostravel::ReddotUpdate>& update);
  void ReddotList(const List<int>& counts) { reddots = counts; }
  void AlarmUpdate(const Ref<ostravel::AlarmUpdate>& update) { alarms = update; }
  void BuffList(const List<Ref<KingdomBuffData>>& buffs) { kingdomBuffs = buffs; }
  void CaptchaSet(const Ref<CaptchaData>& data) { captcha = data; }
  void APUpdate(const Ref<ostravel::APUpdate>& update);
  void VIPUpdate(const Ref<ostravel::VIPUpdate>& update);
  void BoostUpdate(const List<List<float>>& total);
  void AllianceLevelUpdate(const Ref<AllianceLevelData>& update);
  void ActionPointUpdate(const Ref<ActionPointData>& points);
  void DragoActionPointUpdate(const Ref<ActionPointData>& points);
  void LordLevelUpdate(const Ref<LordLevel>& update);
  void LordExpUpdate(const Ref<LordExp>& update);
  void NoticeUpdate(const Ref<NoticeData>& notice);
  // Subtracts an amount from the player's items.
  void useItem(int code, int64_t amount);
  void SortItems();
  void CheckEquipped();  // updates which treasures are in a slot

  // --- running tasks
  Ref<TaskData> GetBuildTask(int position) const;
  Ref<TaskData> GetBuildingTask(int position) const;
  Ref<TaskData> GetBuildingInTask(int buildingCode, int position) const;
  Ref<TaskData> GetTrainTask() const;
  Ref<TaskData> GetResearchTask() const;
  Ref<TaskData> GetSearchTask() const;
  bool IsTask(int taskCode) const;

  // --- values with all bonuses
  float ApplyBoost(int abilityCode, float baseValue, const Ref<DragoData>& drago = nullptr) const;
  float ApplyBoost(const List<int>& abilityCodes, float baseValue,
                   const List<Ref<DragoData>>& dragos = {}) const;
  bool IsShield() const;
  bool HaveBuff(int abilityCode) const;
  bool IsLockTroops(int troopCode) const;
  int GetActionPoint() const;
  int GetMaxActionPoint() const;  // limit of the points that grow back with time
  int GetNeedCrystal(const Ref<Needs>& needs) const;
  Ref<BuildingUpgradeInfo> GetUpgradeBuildingInfo(int buildingCode, int buildingLevel) const;
  Ref<ResearchInfo> GetResearchInfo(int researchCode) const;
  List<Ref<BoostItemData>> GetSpeedItemList(int taskCode) const;
  List<Ref<DragoData>> GetDefenceDragos() const;
  bool IsIdle(int questCode) const;

  // --- look-ups
  Ref<Buildings> GetBuildingInfo(int positionCode) const;
  Ref<Buildings> GetMostLvBuilding(int buildingCode) const;
  int GetNumBuildings(int buildingCode) const;
  int GetRecommendBuilding() const;
  int GetEmptyPositionCode() const;
  Ref<TroopsData> GetTroopInfo(int troopCode) const;
  int GetTroopAmount(int troopCode) const;
  int64_t GetResource(int code) const;
  Ref<Research> GetKingdomResearchInfo(int code) const;
  Ref<JDResearch> GetKingdomResearchJDInfo(int code) const;
  Ref<AllianceResearchData> GetKingdomResearchAllyInfo(int code) const;
  Ref<JDResearchAlly> GetKingdomResearchAllyJDInfo(int code) const;
  Ref<ItemData> GetItemData(int itemCode) const;
  int GetNumItem(int itemCode) const;
  Ref<ItemData> GetTreasureData(int itemCode) const;
  int GetNumPiece(int itemCode) const;

 private:
  void StartNewDayIfDue();
  void UpdatePieceCount(const ItemData& pieces);
  void UpsertOrRemoveItem(const Ref<ItemData>& item);
  void UpdateTreasure(const Ref<ItemData>& item);

  friend Ref<Record>& RetainedStateSlot(const std::type_info& type);
  std::map<std::pair<std::string, std::type_index>, Ref<Record>>
      kept;  // by kingdom: see session_state.h
  Time mServerDateTime, mStartDateTime, newDayCheckTime;
};

// The game's one copy of the player's state. Throws when there is none, as between two games.
inline const Ptr<DataManager>& Data() { return DataManager::instance; }

}  // namespace ostravel
