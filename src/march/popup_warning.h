// Who marches against the player; each alarm can be silenced.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;

class PopupWarning : public BackPopup {
 public:
  Ptr<Node> btnConfirm, btnIgnoreAll;
  Ptr<ListView> lstWarning;
  void Start() override;

 private:
  void AskServer(const Ptr<Node>& area);
  void Follow() { AskServer(nullptr); }
  void OnAlarmList(const JSONObject& json);
};

}  // namespace ostravel
