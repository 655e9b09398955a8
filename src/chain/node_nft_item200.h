// A cell for a token, with its status while it is being transferred.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeNFTItem200 : public ItemOf<ItemData> {
 public:
  Ref<JDItem> jdItem;
  Ptr<Image> imgItem, imgFrame, imgBackground;
  Ptr<Text> txtNum, txtAmount, txtNFTId;
  Ptr<Node> goBoxNum, goSelectedFrame, goNFTStatus, goNFTNotFinished, goNFTRequest;

  void SetData(const Ref<Record>& record) override;
  bool Filter(const std::any& category) override;
  void Tooltip() override;
  void Start() override;
  void Render() override;

 private:
  void ShowDurationOrContainedAmount();
  void RenderStatus();
};

// The owner of an invitation that was given away.
std::string InviterOrInviteeText(const std::string& mintKingdomId);

}  // namespace ostravel
