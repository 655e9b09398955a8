// A new mail: to one kingdom by its name, to chosen members, or to a whole alliance.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMailWrite : public BackPopup {
 public:
  std::string receiverName;
  Ref<AllianceInfoData> allianceData;
  List<Ref<AllianceMembersData>> receivers;

  void OnReceiver(const std::string& name) { receiverName = name; }
  void SetAlliance(const Ref<AllianceInfoData>& alliance) { allianceData = alliance; }
  void OnReceivers(const List<Ref<AllianceMembersData>>& members) { receivers = members; }
};

}  // namespace ostravel
