// Speeds up construction, training, research or healing, with items from the bag or the shop.
#pragma once

#include "kingdom/obj_building.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class NodeBoost : public Item {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Text> txtTitle, txtDesc, txtOwn, txtCost, txtMultiUse;
  Ptr<Input> ifMultiUse;
  Ptr<Node> objBtnUse, objBtnBuyUse, objBtnMultiUse;
  Ref<BoostItemData> mData;
  int inputMultiUse = 1;
  int numMultiUse = 0;  // the number that the remaining time needs

  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

 private:
  float SecondsPerItem() const;
  void OfferMultiUseAfterFirst();
  void SetAmountToUse(int64_t amount);
  void UseItem(bool isBuy);
  static void Send(int item, int amount, bool isBuy);
};

class PopupBoost : public BackPopup, public CityWindow {
 public:
  Ptr<Image> imgBuilding;
  Ptr<Node> goDesc1, goDesc2;  // texts for upgrades and for troops
  Ptr<Text> txtDesc1, txtBeforeLv, txtAfterLv, txtDesc2Title, txtDesc2, txtTime;
  Ptr<Slider> slTime;
  Ptr<Node> btnCancel, goFloatingText;
  Ptr<ListView> lstView;
  Ref<TaskData> mTaskData;
  float totalTaskTime = 0;
  List<List<Ref<HospitalData>>> mHospitalData;
  int mPositionCode = -1;
  bool forRecruits = false;
  int64_t remainSec = 0;

  void Use(int item, int amount, bool isBuy);
  void SetInfo(int position) override;
  // With a tab, shows the training, even if the barracks are being upgraded.
  void SetInfo(int position, int tab) override {
    forRecruits = tab != 0;
    SetInfo(position);
  }
  // The server has no task for healing, so the window makes one from the wounded.
  void SetHospitalInfo(const List<List<Ref<HospitalData>>>& wounded, Time healStart);
  void Start() override;
  void Render() override;

 private:
  bool IsHealing() const;
  void SetTaskAndShowTimeSaved(const Ref<TaskData>& task);
  void ListSpeedUpItems();
  void UpdateCountdownOrClose();
  void OnClickCancel();
  void OnResync() override;
  void OnSpeedUp(const JSONObject& json);
  void OnHealSpeedUp(const JSONObject& json);
  void OnTaskUpdate(const std::string&, const JSONObject&);
  void OnBuildingUpdate(const std::string&, const JSONObject&);
  void RefetchIfHealing();
  Time ended;  // end of the task, as last known
};

}  // namespace ostravel
