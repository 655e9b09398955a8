// The list of worlds, to look at, to visit, or to move to.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeAllianceFlag;

class NodeServerList : public ItemOf<WorldListData> {
 public:
  Ptr<Image> imgBg, imgTitleBg, imgServer, imgTier, imgCVCLeague, imgCVC;
  Ptr<Text> txtTitle, txtAlly, txtKingdomName, txtTime;
  Ptr<Node> objPanelCurrent, objPanelOther, objPanelOtherImmigration, panelKing, btnCurrent,
      btnVisit, btnVisitOnly, btnChange, btnImmigration, objCVCInfo;
  Ptr<NodeAllianceFlag> nodeAllianceFlag;
  Ptr<Slider> slTime;

  void Start() override;
  void Render() override;

 private:
  void RenderKing();
  void RenderVisitAndMigrationButtons();
  void RenderTime();
  int LeagueOfWorld() const;  // 0 if the world doesn't take part
  void OnClickVisit();
  void OnClickChange();
  void OnClickImmigration();
  void OnClickKing();
  void OnClickTier();
};

class PopupServerList : public BackPopup {
 public:
  Ptr<ListView> lstView;
  void Start() override;

 private:
  void OnWorldList(const JSONObject& json);
};

// Asks for confirmation before the kingdom moves to another world.
class PopupServerChange : public BackPopup {
 public:
  Ptr<Node> objBtnServerChange;
  int worldId = 0;

  void Set(int world) { worldId = world; }
  void Start() override;
};

}  // namespace ostravel
