// Statistics of a kingdom.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelStatList;

class PopupProfileHistory : public BackPopup {
 public:
  Ptr<PanelStatList> lstHistory;
  bool isMine = true;
  std::string kingdomId;

  void SetMyHistory();
  void SetOtherHistory(const std::string& id);
  void Start() override;

 private:
  void OnStatistics(const JSONObject& json);
};

}  // namespace ostravel
