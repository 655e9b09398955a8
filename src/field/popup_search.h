// Sends scouts who look for fields or monsters and report by mail.
#pragma once

#include "kingdom/focus_popup.h"

namespace ostravel {

class NodeSearchTarget : public UI {
 public:
  Ptr<Node> objSelect, objCheck;
  void SetSelect(bool flag);
};

class NodeSearchTime : public UI {
 public:
  Ptr<Image> imgBg;
  Ptr<Node> objSelect, objLock;
  Ptr<Text> txtDistance, txtTime, txtLv;
  void SetData(int level);
  void SetSelect(bool flag);
  void SetLock(bool flag) { SetVisible(objLock, flag); }
};

class PopupSearch : public KingdomFocusPopup {
 public:
  List<Ptr<NodeSearchTarget>> lstNodeSearchTarget;
  List<Ptr<NodeSearchTime>> lstNodeSearchTime;  // by level, from 1 on
  Ptr<Text> txtSearchTime;
  Ptr<Node> btnSearching;
  int selectTargetIdx = 0, selectTimeIdx = -1;  // -1 if no level is available yet

  static int UnlockedDistanceCount();
  void SetInfo(int positionCode) override;
  void OnClickTarget(int index);
  void OnClickTime(int index);
  void OnClickSearch();
  void Start() override;

 private:
  void UpdateUnlockedDistances();
  void OnSearchResult();
};

}  // namespace ostravel
