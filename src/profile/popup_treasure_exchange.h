// Exchanges shards for pieces of a treasure, and lists other sources of pieces.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

// A source of pieces, with a button to open it.
class NodeGainPiece : public ItemOf<Value> {
 public:
  List<Ptr<Node>> icons;  // an icon for each kind of source
  Ptr<Text> txtTitle;
  Ptr<Node> btnGo;
  int gainRoute = 0;

  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

 private:
  void OnClickGo();
};

class PopupTreasureExchange : public BackPopup {
 public:
  Ptr<NodeItem> itemL;  // the shards
  Ptr<Text> txtItemNameL, txtValueL;
  Ptr<Input> inputField;
  Ptr<Node> btnMinus, btnPlus;
  Ptr<NodeItem> itemR;  // the treasure
  Ptr<Text> txtItemNameR, txtValueR;
  Ptr<Text> txtWhyNot;
  Ptr<Node> btnExchange, btnExchangeALL;
  Ptr<ListView> lstView;
  Ref<ItemData> itemPieceData, itemData;
  Ref<JDGainRoute> gainRoute;
  int exchangeValue = 0;

  void SetInfo(const Ref<ItemData>& treasure);
  void Start() override;
  void Render() override;

 private:
  bool TableAllowsExchange() const;
  int MaxUsefulAmount() const;
  void Change(int64_t value);
  void ExchangeShardsAndClose();
  void OnItemUpdate();
};

}  // namespace ostravel
