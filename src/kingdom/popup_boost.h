// Shortens what is being built, trained or learned, with speed-ups from the bag or the shop.
#pragma once

#include "kingdom/obj_building.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeBoost : public Item {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle, txtOwn, txtCost, txtMultiUse;
  Ptr<Node> objBtnUse, objBtnBuyUse, objBtnMultiUse;
  Ref<BoostItemData> mData;
  int numMultiUse = 0;  // as many as fit into the time that is left

  void SetData(const Ref<Record>& record) override;
  Ref<Record> GetData() const override;
  void Select() override {}
  void Start() override;
  void Render() override;

 private:
  float Seconds() const;
  void UseItem(bool isBuy);
  void Send(int amount, bool isBuy);
};

class PopupBoost : public BackPopup, public CityWindow {
 public:
  Ptr<Image> imgBuilding;
  Ptr<Text> txtDesc1, txtTime;
  Ptr<Slider> slTime;
  Ptr<Node> btnCancel, goFloatingText;
  Ptr<ListView> lstView;
  Ref<TaskData> mTaskData;
  int mPositionCode = -1;
  int64_t remainSec = 0;

  void SetInfo(int position) override;
  void Start() override;
  void Render() override;

 private:
  void ShowItems();
  void Tick();
  void OnClickCancel();
  void OnItemList(const std::string&, const JSONObject& json);
  void OnSpeedUp(const std::string&, const JSONObject& json);
  void OnTaskCancel(const std::string&, const JSONObject& json);
  void OnTaskUpdate(const std::string&, const JSONObject&);
};

}  // namespace ostravel
