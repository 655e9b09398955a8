// The bubble over a building, which shows that something waits there, and the action of a tap on
// it.
#pragma once

#include "engine/data/text.h"
#include "net/request.h"
#include "state/forward.h"

namespace ostravel {

class objBuilding;
class TutorialTask;

class BuildingBubble {
 public:
  explicit BuildingBubble(objBuilding& building) : on(building) {}

  void Refresh();  // called ten times a second
  void Show(bool show, bool full = false);
  void OnTap();
  bool AlsoTakesBuildingTaps() const;  // a tap on the building also counts
  bool WarnsOfFullHospital() const;    // then only a tap on the bubble itself opens it
  void Unlock();              // the troops or goods have arrived
  void Harvested(const JSONObject& reply, const Ref<cRequest>& request);
  static bool HasHealedTroops(const Buildings& hospital);  // healed troops wait to be called

  // --- reasons for a bubble
  void ShowIfFreeChest();
  void ShowAndAnnounceIfHealedOrFull();
  void ShowIfMembersNeedHelp();
  void ShowIfWallRepairable();
  void ShowIfNewTraders();
  void UpdateHarvestAndShowIfReady();

  // --- taps
  void OpenChestWindow();
  void OpenWall();
  void OpenCaravan();
  void ClaimResearch();
  void ClaimTroops();
  void ClaimHealedOrOpenFullHospital();
  void HelpAllMembers();
  void Harvest();

 private:
  enum class Hospital { kRests, kFull, kDone };
  Hospital HospitalFullOrHealed() const;
  static int CountHealedBatches(const Buildings& hospital);
  // A lesson claims without the server.
  void ClaimTask(const char* sound, void (TutorialTask::*claimInLesson)());

  objBuilding& on;
  bool drawn = false, drawnFull = false;
  struct {
    bool waits = false;
    int harvested = 0;
    Time since;
  } sent;  // goods whose reply is still to come
};

}  // namespace ostravel
