// The opponent in a report, if it isn't a kingdom: a field, monster, shrine or building. A tap
// shows it on the map. Empty if nothing is known about it.
#pragma once

#include "cards/node_alliance_flag.h"
#include "social/panel_mail_part.h"

namespace ostravel {

class PanelMailSide : public UI {
 public:
  Ptr<Text> txtLocation;

  using UI::Render;

 protected:
  bool ShowAll(bool known) const;
  void ShowLocation(const Ptr<UI>& owner, const List<int>& place);

 private:
  List<int> loc;
};

class PanelMailResourceSide : public PanelMailSide {
 public:
  Ptr<Image> imgResource;
  using UI::Render;
  void Render(const Ptr<UI>& owner, const Ref<FieldObject>& fo);
};

class PanelMailMonsterSide : public PanelMailSide {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtPower;
  using UI::Render;
  void Render(const Ptr<UI>& owner, const Ref<MailMonsterData>& monster);
};

// A wave of an invasion.
class PanelMailInvationMonsterSide : public PanelMailSide {
 public:
  Ptr<Text> txtPower;
  using UI::Render;
  void Render(const Ptr<UI>& owner, const Ref<MailMonsterData>& monster);
};

class PanelMailShrineSide : public PanelMailSide {
 public:
  Ptr<Image> imgShrine;
  Ptr<Text> txtName, txtPower;
  Ptr<NodeAllianceFlag> nodeFlag;
  using UI::Render;
  void Render(const Ptr<UI>& owner, const Ref<ShrineData>& shrine);
};

class PanelMailBuildingSide : public PanelMailSide {
 public:
  Ptr<Image> imgBuilding, imgWorld;
  Ptr<Text> txtName, txtPower;
  Ptr<NodeAllianceFlag> nodeFlag;
  using UI::Render;
  void Render(const Ptr<UI>& owner, const Ref<AllianceBuildingData>& building, int side);

 private:
  void ShowContinent(int holderWorldId);
};

}  // namespace ostravel
