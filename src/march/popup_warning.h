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
  void OnAlarmList(const std::string&, const JSONObject& json);
};

}  // namespace ostravel
