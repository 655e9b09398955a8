// Who wants to join the alliance, and who could be invited.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg;

class PanelAllyApply : public UI {
 public:
  Ptr<ListView> lstMember;
  void Start() override;

 private:
  void OnList(const std::string&, const JSONObject& json);
  void Ask();
};

class PanelAllyInvite : public UI {
 public:
  Ptr<ListView> lstMember;
  Ptr<Input> input;
  Ptr<Node> btnSearch;
  void Start() override;

 private:
  void OnList(const std::string&, const JSONObject& json);
  void OnSearch(const std::string&, const JSONObject& json);
};

class NodeAllyCandidate : public ItemOf<AllianceRequestData> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtPower, txtKill;
  void Start() override;
  void Render() override;

 protected:
  // The row waits until it has its answer.
  void AddAnswer(const Ptr<Node>& button, void (*send)(const std::string& kingdomId));
};

class NodeAllyMemberRequest : public NodeAllyCandidate {
 public:
  Ptr<Node> btnAccept, btnDeny;
  void Start() override;

 private:
  void OnAnswer() { HideLoading(); }
};

class NodeAllyMemberInvite : public NodeAllyCandidate {
 public:
  Ptr<Node> btnInvite, btnCancel, txtInviteComplete;
  void Start() override;
  void Render() override;

 private:
  void OnAnswer(const JSONObject& json);
};

}  // namespace ostravel
