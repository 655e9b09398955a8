// Moves the kingdom on the map: its shadow is in the middle of the view, on green where there is
// room.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class SpineObject;

// The four cells that the castle needs.
class PanelMove : public UI {
 public:
  // The anchor cell, then those to the right, above, and above right.
  List<Ptr<Image>> imgTiles;
  Vec2 last;
  int limitDistance = 0;  // largest distance in cells; 0 for any
  bool IsAllianceTeleport = false;
  List<Ref<ShrineData>> shrineDatas;
  List<Ref<AllianceBuildingData>> buildingDatas;
  Ptr<Node> waits;  // covered by an hourglass until the alliance's land is known

  void SetLimitDistance(int cells) { limitDistance = cells; }
  void OnCenterChanged();
  void Check(const Ptr<Image>& image, int x, int y);
  bool IsAllowed(int x, int y) const;
  bool IsOutOfRange() const;  // for the lord's skill, which has a limited range
  bool IsMovable() const;
  // Called when a building on the map has changed.
  void RefetchAllianceTerritory() { FetchAllianceTerritory(nullptr); }
  void Start() override;

 private:
  void FetchAllianceTerritory(const Ptr<Node>& spinnerArea);
  // A square of alliance land.
  struct Land {
    int left, bottom, side;
    bool Has(int x, int y) const {
      return x >= left && y >= bottom && x < left + side && y < bottom + side;
    }
    Vec2 Middle() const { return {float(left + side / 2), float(bottom + side / 2)}; }
  };
  std::vector<Land> AllianceTerritory() const;
  bool IsInTerritory(int x, int y) const;
  void ShowTerritory();
  bool awaitsShrines = true, awaitsBuildings = true;  // the alliance's land is still being fetched
  bool isLed = false;                                 // the view was moved to the nearest land
  Vec2 opened;  // the view's position when the window was opened
  void OnTerritoryShrines(const JSONObject& json);
  void OnTerritoryBuildings(const JSONObject& json);
};

class PopupMoveKingdom : public Over {
 public:
  static constexpr int ALLIANCE = 4;
  Ptr<PanelMove> goArea;
  Ptr<Node> btnBack, btnGo, btnTeleport, goHint;
  Ptr<Input> txtPosX, txtPosY;
  Ptr<SpineObject> spineTile;
  Ptr<UIPage> page;  // of the main screen, hidden meanwhile
  // 0 with the item, 1 to 3 with the skill at that level, 4 with the item for alliance land.
  int teleportLevel = 0;

  void SetTeleportType(int level);
  void SetAllianceTeleport();
  void Teleport();
  void Start() override;
  void OnDestroy() override;

 private:
  void Send();
  void OnTeleport();
  void OnResync() override { Hide(); }  // the map shows the castle's current place
};

}  // namespace ostravel
