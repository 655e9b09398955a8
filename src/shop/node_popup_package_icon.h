// An offer on the main screen: its figure, the time that is left, and the way to it.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

class NodePopupPackageIcon : public ItemOf<KingdomPkgData> {
 public:
  Ptr<objSpineAni> ani;
  Ptr<Text> txtTime;
  Ptr<Node> goTime, goNews;  // news of the shop, where the tap leads there

  void Start() override;
  void Render() override;
  void LookAgain() override { Render(); }  // nobody has tapped it again

 private:
  bool IsTimed() const;
  void RenderTime();
  void OnSelect();
  void ShowOffer();
  void OnPkgUpdate(const std::string&, const JSONObject&);
  void OnPkgRemains(const JSONObject& json);
};

}  // namespace ostravel
