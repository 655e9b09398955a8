// A token in the wallet, with the button for its next step.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeNFTItem200;

class TokenCard : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtTokenId, txtOwner, txtStatus, txtInfo;
  Ptr<NodeNFTItem200> nodeItem;
  Ptr<Node> btnUse, panelTokenId;

 protected:
  void Show(const Ref<ItemData>& item, int status);
  // Sends the request with the wallet that the player chooses.
  void Send(std::function<APIService::Mutation(const std::string& wallet)> send);
};

class PopupUseNftItem : public TokenCard {
 public:
  Ptr<Node> btnMint, btnMintCheck, btnCancel;
  Ref<NftItemData> data;

  void Set(const Ref<NftItemData>& token);
  void Start() override;

 private:
  void ShowCancelledAndClose();
};

class PopupUseResourceNFT : public TokenCard {
 public:
  Ref<ResourceNftData> data;

  void Set(const Ref<ResourceNftData>& token);
  void Start() override;

 private:
  bool IsUsable() const;
};

}  // namespace ostravel
