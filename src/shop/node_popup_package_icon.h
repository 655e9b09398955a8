// The icon of an offer on the main screen, with its remaining time.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

class NodePopupPackageIcon : public ItemOf<KingdomPkgData> {
 public:
  Ptr<objSpineAni> ani;
  Ptr<Text> txtTime;
  Ptr<Node> goTime, goNews;  // goNews: the shop's red dot

  void Start() override;
  void Render() override;
  void OnResync() override { Render(); }             // opens nothing without a tap
  static bool IsTimed(const KingdomPkgData& offer);  // its icon has a countdown

 private:
  void RenderTime();
  void OnSelect();
  void OpenOffer();
  void OnPkgUpdate(const std::string&, const JSONObject&);
  void OnPkgRemains(const JSONObject& json);
};

}  // namespace ostravel
