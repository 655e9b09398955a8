// Moves dragons between the wallet and the nest.
#pragma once

#include "chain/nest.h"

namespace ostravel {

class PopupDragoManage : public NestWindow {
 public:
  Ptr<Text> txtSlot, txtMainNet, txtAddress;
  Ptr<Node> objImageNone, objImageLock;  // a free place, and one that a higher nest unlocks
  Ptr<ListView> lstDrago, lstWalletDrago;
  Ptr<Node> traContent, btnWallet, panelLinked, panelUnlinked, btnLinkWallet;
  Ptr<Image> imgWallet, imgNetwork;
  List<Ref<DragoData>> dragos, walletDragos;
  int availableSlot = 0;
  bool isTold = false;  // the list of dragons in the nest has been loaded

  void Wake() override;
  void Start() override;
  void Render() override;

 private:
  void Load();
  void LoadNest();
  void LoadWallet();
  void ReloadWallet();
  void OnNest(const JSONObject& json);
  void OnWallet(const JSONObject& json);
  void ShowWalletAddressOrLinkButton();
  void ShowWalletDragosOutsideNest();  // dragons that can move in
  bool IsFull() const { return dragos.Count() >= availableSlot; }
  void AddPlaces(const Ptr<Node>& placeToClone, int count);
  void OpenNestDragoInfo();
  void OpenWalletDragoInfo();
};

}  // namespace ostravel
