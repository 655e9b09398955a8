// The dragons in the nest: city guards, fusion and extraction.
#pragma once

#include "chain/nest.h"

namespace ostravel {

class NodeDrago;
class NodeResourceUse;
class PanelAbilityInfo;
class PanelDragoInfo;
class objDrago;

class PopupDragoNest : public NestWindow {
 public:
  List<Ptr<Node>> panelNest;  // one for each tab
  void Start() override;
  void Render() override;

 private:
  void ChangeTab();
};

class PanelDragoNest : public NestTab {
 public:
  Ptr<Text> txtDragoNum, txtUpgrade, txtLevel;
  Ptr<objDrago> spineDrago;
  Ptr<Node> btnEquip, btnUnequip, btnBoost;
  Ptr<Slider> slLevel;
  Ptr<PanelDragoInfo> panelDragoInfo;
  List<Ptr<NodeDrago>> lstEquipDrago;  // the guards
  List<Ptr<Node>> objEquipLock;
  List<Ptr<Text>> txtLockLv;
  Ptr<PanelAbilityInfo> lstBoost;  // bonuses of the guards
  List<Ref<DragoData>> defenceDragos;
  Ref<DragoData> selectDrago;
  int selectIdx = 0, availableSlot = 0;

  void Start() override;
  void Render() override;

 private:
  void ShowSelectedDrago();
  void ShowSelectedDetails();
  void ShowGuardDragosAndBoosts();
  void StartGuarding();
  void StopGuarding();
};

// A list of ways to make dragons stronger.
class PopupDragoBooster : public BackPopup {
 public:
  Ptr<Text> txtUse;
  Ptr<NodeResourceUse> nodeUse;
  Ptr<Node> btnGoToGet;
};

}  // namespace ostravel
