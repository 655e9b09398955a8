// A token as a cell: what it is, and whether it is on its way.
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
  void RenderNumber();
  void RenderStatus();
};

// Whose invitation a given token is
std::string GiftText(const std::string& mintKingdomId);

}  // namespace ostravel
