// The dragons' nest: how many find a place in it, and what its windows share.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class PopupBase;

struct Nest {
  enum Room { kHome, kGuard, kWork };  // by the building's abilities
  static int Level();                  // of the player's highest nest
  static int Places(Room room, int level);
  static List<int> Unlocks(Room room);                // the level that opens each place
  static std::string Fusion(const DragoData& drago);  // "+3"
  // Opens the window that brings dragons from the wallet.
  static void BringDragons();
};

// The base of the nest's three windows. Each keeps the title of its template, though all belong to
// one building.
class NestWindow : public KingdomFocusPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  void SetInfo(int position) override { SetInfo(position, 0); }
  void SetInfo(int position, int selectTab) override;
  void Wake() override {}  // the cave fills the whole screen, over the resources
  void Start() override;

 private:
  void OnBuilding();  // the nest may have a new level
  int level = 0;
};

// A tab about the dragons of the nest. Whenever the tab comes into view, it asks the server for the
// dragons.
class NestTab : public UI {
 public:
  Ptr<Node> panelDrago, panelNone, btnBring;
  Ptr<ListView> lstDrago;
  List<Ref<DragoData>> dragos;

  void Start() override;
  void Enabled() override;
  void Disabled() override { ReleaseLoading(); }  // the answer still counts

 protected:
  bool empty = true;  // the nest; a tab may show some of its dragons only
  virtual bool Fits(const DragoData&) const { return true; }
  void Load();
  Ref<DragoData> Chosen() const;  // in the list

 private:
  void OnList(const JSONObject& json);
  void OnLoaded() {}
  void Mark(const std::string& id);
};

}  // namespace ostravel
