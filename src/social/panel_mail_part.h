// A part of a letter, one below the other: troops, goods, a gift to take. Each is a class and a
// template. MailParam::TYPES names the template for a type of part; a type whose template nobody
// has made yet is left out of the letter.
#pragma once

#include "profile/node_profile_img.h"
#include "state/social_records.h"
#include "ui/ui.h"

namespace ostravel {

class PanelMailPart : public UI {
 public:
  Ref<MailParam> data;
  std::string mailId;  // for what players tap; nobody knows it yet in the first Render

  void Render() override {}
  virtual void SetData(const Ref<MailParam>& param);  // draws at once
  void SetMailId(const std::string& id) { mailId = id; }
  void Start() override {}

 protected:
  // After a tap the whole letter comes anew. What can't be taken was taken already, maybe on
  // another device.
  void ReadAgain();
  // Who attacked whom: the player stands left, only the arrow turns.
  void ShowAttacker(const Ptr<Image>& imgAttack, const Ptr<Image>& imgDefense,
                    const List<Ptr<Image>>& imgArrow) const;
};

// Leads to a place on the world map. What is open closes, so that players see it.
void GoToLocation(const List<int>& loc);

// A kingdom in a report. It leads to its place by itself; without a kingdom it stays empty.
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
