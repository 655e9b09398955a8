// What strengthens or weakens the kingdom: one effect with its time, one ability in all.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeBuff : public ItemOf<KingdomBuffData> {
 public:
  Ptr<Image> imgIconBg, imgIcon, imgIconFrame;
  Ptr<Text> txtTitle, txtTime;
  Ptr<Slider> slTime;

  void Start() override;
  void Render() override;

 private:
  void Show(const Ref<Sprite>& icon, const std::string& title);
  void Tick();
};

// An entry of [ability, kind, value], and perhaps 1 or -1: more or less than another kingdom has.
class UIBoost : public ItemOf<Value> {
 public:
  Ptr<Image> imgIcon, imgArrow;
  Ptr<Text> txtTitle, txtValue;

  void Render() override;
};

}  // namespace ostravel
