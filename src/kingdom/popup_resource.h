// Uses items for resources or action points that are running short.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeResourceUse;
class PopupBase;

class PopupResource : public BackPopup {
 public:
  Ptr<Image> imgResource;
  Ptr<PopupBase> popupBase;
  Ptr<Node> goInfo;
  Ptr<Slider> barNeedResource;
  Ptr<Text> txtNeedResource;
  Ptr<Node> goMain;
  Ptr<ListView> lstView;
  int resourceIdx = 0;
  // missing amount of each resource; empty if nothing is missing
  List<int64_t> insufficientResources;
  List<Ref<ItemData>> itemList;

  void SetData(int index);
  void SetData(const List<int64_t>& needed);
  void OnChangeTab();
  void Start() override;

 private:
  void SelectTab(int index);
  void TakeOverUsedItemCode();
  void SetItemList();
  void OfferMultiUseAfterFirst();
  void RefreshResource(bool isOnResourceUpdate);
  void AnimateGain();
  Ptr<NodeResourceUse> LastUsedRow() const;
  void OnItemList(const std::string&, const JSONObject& json);
  void OnItemBuyUse(const std::string&, const JSONObject& json);
  void OnItemUpdate(const std::string&, const JSONObject&);
  void OnResourceUpdate(const std::string&, const JSONObject&);
  int64_t before = 0;  // amount before the pack was used
  int usedCode = 0;    // the pack that was used last
  bool flown = false;  // the animation has started
};

class PopupActionPoint : public BackPopup {
 public:
  Ptr<Slider> barNeedResource;
  Ptr<Text> txtNeedResource;
  Ptr<ListView> lstView;
  List<Ref<ItemData>> itemList;

  void Start() override;
  void Render() override { UpdateActionPoint(); }
  void UpdateActionPoint();

 private:
  void SetItemList();
  void OnItemUpdate(const std::string&, const JSONObject&) { SetItemList(); }
  void OnActionPointUpdate(const std::string&, const JSONObject&) { Render(); }
};

}  // namespace ostravel
