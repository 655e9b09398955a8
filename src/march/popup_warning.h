// The list of marches against the player or to his support. Each alarm can be muted.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;

class PopupWarning : public BackPopup {
 public:
  Ptr<Node> btnConfirm, btnIgnoreAll, goWarning, goSupport;
  Ptr<ListView> lstWarning;
  void Start() override;
  void Render() override;

 private:
  void OnAlarmList(const JSONObject& json);
};

}  // namespace ostravel
