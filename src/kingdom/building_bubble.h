// The bubble over a building: what waits there for the player, and what a tap does about it.
#pragma once

#include "engine/data/text.h"
#include "state/forward.h"

namespace ostravel {

class objBuilding;

class BuildingBubble {
 public:
  explicit BuildingBubble(objBuilding& building) : on(building) {}

  void Refresh();  // ten times a second
  void Show(bool show, bool full = false);
  void Tap();
  bool TakesTaps() const;  // a tap on the building counts as one on the bubble
  bool Warns() const;      // of a full hospital: then only a tap on the bubble itself opens it
  void Unlock();           // the troops or goods that the player called have come
  void Harvested(const JSONObject& reply);
  static bool AnyoneIsWell(const Buildings& hospital);  // healed troops wait to be called

  // --- what the bubble appears for
  void ForChests();
  void ForPatients();
  void ForHelp();
  void ForMasons();
  void ForTraders();
  void ForGoods();

  // --- taps
  void OpenChests();
  void OpenWall();
  void OpenCaravan();
  void CallScholars();
  void CallTroops();
  void CallPatients();
  void Help();
  void Harvest();

 private:
  enum class Hospital { kRests, kFull, kDone };
  Hospital Beds() const;
  static int HealedBatches(const Buildings& hospital);
  bool Claim(const char* sound);  // false in a lesson, which claims without the server

  objBuilding& on;
  bool drawn = false, drawnFull = false;
  struct {
    bool waits = false;
    int harvested = 0;
    Time since;
  } sent;  // goods on their way
};

}  // namespace ostravel
