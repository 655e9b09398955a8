// The dragons' nest: the number of places, and the base of its windows.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class PopupBase;

struct Nest {
  enum Room { kHome, kGuard, kWork };  // kinds of places, named by the building's abilities
  static int Level();                  // level of the player's highest nest
  static int SlotCount(Room room, int level);
  static List<int> UnlockingNestLevels(Room room);        // the level that unlocks each place
  static std::string FusionLevelText(const DragoData& drago);  // "+3"
  // Opens the window to move dragons from the wallet to the nest.
  static void OpenDragoTransferWindow();
};

// Base of the nest's three windows. Each keeps its own title, though all belong to one building.
class NestWindow : public KingdomFocusPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  void SetInfo(int position) override { SetInfo(position, 0); }
  void SetInfo(int position, int selectTab) override;
  void Start() override;

 protected:
  // The window covers the whole screen.
  bool LeavesRoomForResourceBar() const override { return false; }

 private:
  void RenderIfNestLevelChanged();  // the nest may have a new level
  int level = 0;
};

// A tab about the dragons in the nest. Fetches them whenever it is shown.
class NestTab : public UI {
 public:
  Ptr<Node> panelDrago, panelNone, btnBring;
  Ptr<ListView> lstDrago;
  List<Ref<DragoData>> dragos;

  void Start() override;
  void Enabled() override;
  void Disabled() override { HideAllLoading(); }  // the reply is still applied

 protected:
  bool empty = true;  // there are no dragons in the nest; the tab may show only some
  virtual bool IsListed(const DragoData&) const { return true; }
  void Load();
  Ref<DragoData> Chosen() const;  // the selected one

 private:
  void OnList(const JSONObject& json);
  void Reselect(const std::string& id);
};

}  // namespace ostravel
