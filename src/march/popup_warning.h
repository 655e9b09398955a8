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
  void AskServer();
  void OnAlarmUpdate();
  void OnAlarmList(const std::string&, const JSONObject& json);
  List<int> comers;  // when the list was last asked for
};

}  // namespace ostravel
