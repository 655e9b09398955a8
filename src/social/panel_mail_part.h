// Base of the parts of a letter: troops, goods, a gift to claim. Each is a class with a template,
// which MailParam::TYPES names. Types without a template are left out.
#pragma once

#include "cards/node_profile_img.h"
#include "state/social_records.h"
#include "ui/ui.h"

namespace ostravel {

class PanelMailPart : public UI {
 public:
  Ref<MailParam> data;
  std::string mailId;  // still "" in the first Render

  void Render() override {}
  virtual void SetData(const Ref<MailParam>& param);  // renders at once
  void SetMailId(const std::string& id) { mailId = id; }
  void Start() override {}

 protected:
  // Refetches the whole letter after a tap on a gift. If it can't be claimed, that was done before,
  // maybe on another device.
  void RefetchLetter();
  // Shows who has attacked: the player is always on the left, and the arrow points to the side that
  // was attacked.
  void ShowAttackDirection(const Ptr<Image>& imgAttack, const Ptr<Image>& imgDefense,
                           const List<Ptr<Image>>& imgArrow) const;
};

// Shows a place on the world map, and closes all windows.
void GoToLocation(const List<int>& loc);

// A kingdom in a report. A tap shows it on the map. Empty without a kingdom.
class PanelMailKingdomSide : public UI {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtPower, txtLocation;

  using UI::Render;
  void Render(const Ptr<UI>& owner, const Ref<MailKingdomData>& kingdom);

 private:
  List<int> loc;
};

}  // namespace ostravel
