// Applications to the alliance, and players who can be invited.
#pragma once

#include "alliance/pages.h"
#include "state/codes.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg;

class PanelAllyApply : public UI {
 public:
  Ptr<ListView> lstMember;
  void Start() override;

 private:
  void RefetchIfCountChanged();
  void OnList(const JSONObject& json);
  DotNumber count{Consts::ReddotIdx::alliance_request};
};

class PanelAllyInvite : public UI {
 public:
  Ptr<ListView> lstMember;
  Ptr<Input> input;
  Ptr<Node> btnSearch;
  void Start() override;

 private:
  void Search();
  void ShowCandidates(const JSONObject& json);
  // Whether the list shows search results, or else all players who can be invited.
  bool searches = false;
  std::string sought;
};

class NodeAllyCandidate : public ItemOf<AllianceRequestData> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtPower, txtKill;
  void Start() override;
  void Render() override;

 protected:
  void AddActionButton(const Ptr<Node>& button,
                       APIService::Mutation (*send)(const std::string& kingdomId));
  virtual void UpdateRowOrRefetchPage(const JSONObject& json, const Ref<cRequest>& request) = 0;
};

class NodeAllyMemberRequest : public NodeAllyCandidate {
 public:
  Ptr<Node> btnAccept, btnDeny;
  void Start() override;

 protected:
  void UpdateRowOrRefetchPage(const JSONObject& json, const Ref<cRequest>& request) override;
};

class NodeAllyMemberInvite : public NodeAllyCandidate {
 public:
  Ptr<Node> btnInvite, btnCancel, txtInviteComplete;
  void Start() override;
  void Render() override;

 protected:
  void UpdateRowOrRefetchPage(const JSONObject& json, const Ref<cRequest>& request) override;
};

}  // namespace ostravel
