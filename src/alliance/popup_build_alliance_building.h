// Chooses the place for an alliance building: the player moves the map below it until the ground is
// green.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class SpineObject;

// The cells that the building needs, in the middle of the view.
class PanelBuild : public UI {
 public:
  // The anchor cell, then those to the right, above, and above right.
  List<Ptr<Image>> imgTiles;
  Vec2 last;               // the anchor cell
  bool IsCanMove = false;  // all cells are free

  void OnCenterChanged();
  void Check(const Ptr<Image>& image, int x, int y);
  void SetImageRed(const Ptr<Image>& image);
  void SetImageGreen(const Ptr<Image>& image);
  void Start() override;
};

class PopupBuildAllianceBuilding : public Over {
 public:
  Ptr<PanelBuild> goArea_1x1, goArea_2x2;
  Ptr<Node> btnBack, btnGo, btnBuild;
  Ptr<Input> txtPosX, txtPosY;
  Ptr<SpineObject> spineTile;
  Ptr<Text> txtBtnBuild;
  Ptr<UIPage> page;  // the main screen, hidden meanwhile
  Ref<AllianceBuildingData> data;

  void SetInfo(const Ref<AllianceBuildingData>& kind) { data = kind; }
  void Start() override;
  void OnDestroy() override;

 private:
  void FetchAndCloseIfBuilt();
  void CloseIfBuilt(const JSONObject& json);
  void OnClickBuild();
  void OnResync() override { Hide(); }  // the map shows whether the building exists
  Ptr<PanelBuild> area;                 // goArea_1x1 or goArea_2x2, by the building's size
};

}  // namespace ostravel
