// Working dragons: each packs resources of the kingdom into an item for the wallet.
#pragma once

#include "chain/nest.h"

namespace ostravel {

class NodeDrago;
class NodeItem;
class objDrago;

// A place for a working dragon.
class NodeResourceMint : public UI {
 public:
  Ptr<NodeDrago> nodeDrago;
  Ptr<Node> objLock, objMain, btnMint, btnClaim, btnCancel;
  Ptr<Text> txtLock, txtTime, txtPacking, txtSent, txtFree;
  Ptr<NodeItem> item;
  Ptr<Slider> slTime;
  Ref<DragoResourceMintInfo> data;  // the running work, or null
  Ref<DragoData> dragoData;         // selected, but not working yet
  bool isLock = false;
  int lockLv = 0;
  std::string txCode, wallet;

  void SetData(const Ref<DragoResourceMintInfo>& task, bool locked, int level);
  void SetDrago(const Ref<DragoData>& drago);
  void SetCancelCallback(Callback<Ref<DragoData>> callback);
  bool IsLock() const { return isLock; }
  void Start() override;
  void Render() override;

 private:
  void UpdateProgressAndButtons();
  void OpenMintWindow();
  void AskToCancel();
  void SelectWalletAndClaim();
  void OnChanged(const JSONObject& json);
};

class PopupDragoResourceMint : public NestWindow {
 public:
  Ptr<ListView> lstDrago;
  Ptr<Node> panelNone, btnBring;
  List<Ptr<NodeResourceMint>> lstMint;
  List<Ref<DragoData>> dragos;
  List<Ref<DragoResourceMintInfo>> mintInfo;
  Ref<DragoData> selectDragoData;  // in the next free place

  void Wake() override;
  void Start() override;
  void Render() override;
  void Load();

 private:
  void ShowMintsAndPoll(const JSONObject& json);
  void OnResync() override;  // without a spinner
  void ToggleSelectedDrago();
  void PutIntoFreePlace(const Ref<DragoData>& drago);  // puts it into the next free place
  void DeselectDrago();
  void MarkFreePlace();
  Ptr<NodeResourceMint> FindFreePlace() const;
  bool known = false;  // the list of working dragons has been loaded
  int turn = 0;
};

// Chooses the resource and the amount to pack.
class PopupDragoResourceMintInfo : public BackPopup {
 public:
  Ptr<objDrago> spineDrago;
  Ptr<Text> txtMintTime;
  List<Ptr<Node>> btnResources, btnAmount;
  List<Ptr<Image>> imgChecksResources, imgChecksAmount;
  List<Ptr<Text>> txtResources, txtTime;
  List<Ptr<NodeItem>> nodeItems;
  Ptr<Node> btnMint;
  Ref<DragoMintTimeInfo> data;
  Ref<DragoData> dragoData;
  int resourceIdx = 0, amountIdx = 0;

  static int PackCode(int resource, int size);  // code of the item
  void SetInfo(const Ref<DragoData>& drago) { dragoData = drago; }
  void Start() override;
  void Render() override;
  void OnResync() override;

 private:
  void OnInfo(const JSONObject& json);
  void ShowOwnedResources();
  void StartMintingAndClose();
  void ReloadMintsAndClose();
};

}  // namespace ostravel
