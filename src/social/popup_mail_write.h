// A new mail to a player, to selected members, or to a whole alliance.
#pragma once

#include "social/popup_letter.h"
#include "ui/list_view.h"

namespace ostravel {

class PopupMailWrite : public PopupLetter {
 public:
  struct Mode {
    static constexpr int none = 0, name = 1, members = 2, alliance = 3;
  };

  Ptr<Node> btnSelect, bgReceiver, goAllAllianceMembers;
  Ptr<Input> txtSubject, txtContent, ifReceiver;
  Ptr<Text> txtReceiver, txtNum;
  Ptr<ListView> lstReceivers;
  int mode = Mode::none;
  int numMax = 3000;
  std::string receiverName, receiverId;
  Ref<AllianceInfoData> allianceData;

  // Called by the opener of the window.
  void OnReceiver(const std::string& name, const std::string& id) {
    receiverName = name;
    receiverId = id;
  }
  void SetAlliance(const Ref<AllianceInfoData>& alliance) { allianceData = alliance; }
  void OnReceivers(const List<Ref<AllianceMembersData>>& members);
  void RemoveReceiver(const Ref<AllianceMembersData>& member);
  std::string GetIds() const;
  void Start() override;

 private:
  void OnSelect();
  void OnChangeMode();
  void Send();
  void UpdateLengthAndReceiverMode();
};

// The name of one of several receivers. A tap removes it.
class NodeMailReceiver : public ItemOf<AllianceMembersData> {
 public:
  Ptr<Text> txtTitle;
  Ptr<Node> imgSelected;
  void Start() override;
  void Render() override;

 private:
  void Remove();
};

}  // namespace ostravel
