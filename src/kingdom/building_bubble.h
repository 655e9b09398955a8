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
  bool TakesTaps() const;  // those on the building, too
  bool Warns() const;      // of a full hospital: only the bubble itself leads inside
  void Unlock();           // what was called is here
  void Harvested(const JSONObject& reply);
  static bool AnyoneIsWell(const Buildings& hospital);  // and waits to be called

  // --- what it appears for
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
