// A part of a letter, one below the other: troops, goods, a gift to take. Each is a class and a
// template. MailParam::TYPES names the template for a type of part; a type whose template nobody
// has made yet is left out of the letter.
#pragma once

#include "cards/node_profile_img.h"
#include "state/social_records.h"
#include "ui/ui.h"

namespace ostravel {

class PanelMailPart : public UI {
 public:
  Ref<MailParam> data;
  std::string mailId;  // for taps; still "" in the first Render

  void Render() override {}
  virtual void SetData(const Ref<MailParam>& param);  // draws at once
  void SetMailId(const std::string& id) { mailId = id; }
  void Start() override {}

 protected:
  // Asks for the whole letter again, after a tap on a gift. A gift that can't be taken was taken
  // already, maybe on another device.
  void ReadAgain();
  // Shows who attacked: the player always stands on the left, and the arrow points to the side that
  // was attacked.
  void ShowAttacker(const Ptr<Image>& imgAttack, const Ptr<Image>& imgDefense,
                    const List<Ptr<Image>>& imgArrow) const;
};

// Leads to a place on the world map. All open windows close, so that players see the place.
void GoToLocation(const List<int>& loc);

// A kingdom in a report. A tap leads to its place on the map. Without a kingdom this side stays
// empty.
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
