// What to do when the server refuses: too few resources, or no free builder.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeInsufficientResource : public Item {
 public:
  Ptr<Image> imgResource;
  Ptr<Text> txtResource;
  Ref<ItemData> itemData;  // a resource by its index, and how much is missing
  void SetData(const Ref<Record>& record) override;
};

class PopupInsufficientResources : public BackPopup {
 public:
  Ptr<Node> btnYes;
  Ptr<ListView> lstResources;
  List<int64_t> insufficientResources;  // all that is needed, by resource
  Handler handler;

  void SetData(const List<int64_t>& needed, Handler h);
  void Start() override;

 private:
  bool ListMissing();
  void OnKingdom();
  void OnConfirm();
};

// Offers a second builder for one, three or seven days.
class PopupNeedGoldenHammer : public BackPopup {
 public:
  List<Ptr<Node>> btnItems, btnCrystals;
  List<Ptr<Text>> txtItems, txtCrystals;
  Ptr<Node> btnOK;
  void Start() override;
  void CloseWhenFree();  // for who wants to build, and has no free builder

 private:
  void OnTasks();
};

}  // namespace ostravel
