// Rows for the kingdom's buffs and curses: a single effect with its time, and the total for an
// ability.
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
  void UpdateRemainingTime();
};

// An entry of [ability, kind, value], with 1 or -1 if another kingdom has less or more.
class UIBoost : public ItemOf<Value> {
 public:
  Ptr<Image> imgIcon, imgArrow;
  Ptr<Text> txtTitle, txtValue;

  void Render() override;
};

}  // namespace ostravel
