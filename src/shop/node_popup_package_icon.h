// An offer on the main screen: its figure, the time that is left, and the way to it.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

class NodePopupPackageIcon : public ItemOf<KingdomPkgData> {
 public:
  Ptr<objSpineAni> ani;
  Ptr<Text> txtTime;
  Ptr<Node> goTime, goNews;  // goNews: the shop's news, for an icon that leads to the shop

  void Start() override;
  void Render() override;
  void OnResync() override { Render(); }  // only draws: opening the offer again takes a tap
  static bool IsTimed(const KingdomPkgData& offer);  // its icon counts down

 private:
  void RenderTime();
  void OnSelect();
  void ShowOffer();
  void OnPkgUpdate(const std::string&, const JSONObject&);
  void OnPkgRemains(const JSONObject& json);
};

}  // namespace ostravel
