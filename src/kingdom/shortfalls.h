// Offers help after a refusal: missing resources, or no free builder.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeInsufficientResource : public Item {
 public:
  Ptr<Image> imgResource;
  Ptr<Text> txtResource;
  Ref<ItemData> itemData;  // a resource by its index, and the missing amount
  void SetData(const Ref<Record>& record) override;
};

class PopupInsufficientResources : public BackPopup {
 public:
  Ptr<Node> btnYes;
  Ptr<ListView> lstResources;
  List<int64_t> insufficientResources;  // needed amounts by resource
  Handler handler;

  void SetData(const List<int64_t>& needed, Handler h);
  void Start() override;

 private:
  bool ListMissing();
  void ListMissingOrClose();
  void OnConfirm();
};

// Offers a second builder for one, three or seven days.
class PopupNeedGoldenHammer : public BackPopup {
 public:
  List<Ptr<Node>> btnItems, btnCrystals;
  List<Ptr<Text>> txtItems, txtCrystals;
  Ptr<Node> btnOK;
  void Start() override;
  // Closes the window once a builder is free, for a player who wanted to build.
  void CloseWhenBuilderFree();

 private:
  void OnTasks();
};

}  // namespace ostravel
