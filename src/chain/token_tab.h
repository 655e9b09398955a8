// The wallet's resources and items as a list, shared by two tabs. Each network has its own kind.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class TokenTab : public UI {
 public:
  Ptr<Node> btnMint;
  List<Ref<ItemData>> items;             // the rows
  List<Ref<NftItemData>> nftItems;       // on Polygon
  List<Ref<ResourceNftData>> resources;  // on Ethereum
  bool canMint = false;

  void Start() override;
  void Disabled() override { HideAllLoading(); }

 protected:
  enum Kind { kResources, kItems };
  virtual bool ShowsEthereumTokens() const = 0;
  virtual Kind Shown() const { return kResources; }
  virtual void Load(bool reload) = 0;
  void Reload() { Load(true); }
  void FetchItems(Kind kind, bool reload, const Ptr<Node>& area, float alpha);
  void OpenCard(int index) const;

 private:
  void OnItems(const JSONObject& json);
  void OnResources(const JSONObject& json);
  void OnLinked(const JSONObject& json);
};

}  // namespace ostravel
