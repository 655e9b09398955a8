// Selects members of the alliance as receivers.
#pragma once

#include "cards/node_profile_img.h"
#include "ui/popup.h"

namespace ostravel {

class PopupMailContact : public BackPopup {
 public:
  Ptr<Node> btnSelect, btnCheckAll, imgCheckAll;
  Ptr<ListView> lstContact;
  Ptr<Text> txtNum;
  Callback<List<Ref<AllianceMembersData>>> handler;

  void SetHandler(Callback<List<Ref<AllianceMembersData>>> h) { handler = std::move(h); }
  void Start() override;

 private:
  void OnSelect();
  void OnClickCheckAll();
  void OnAllianceMembersList(const JSONObject& json);
};

class NodeMailContact : public ItemOf<AllianceMembersData> {
 public:
  Ptr<Text> txtName;
  Ptr<Node> imgSelected;
  Ptr<NodeProfileImg> nodeProfileImg;

  void Toggle();
  void ForceSelect() { SetSelected(true); }
  void ForceUnselect() { SetSelected(false); }
  void Start() override;
  void Render() override;

 private:
  void SetSelected(bool selected);
};

}  // namespace ostravel
