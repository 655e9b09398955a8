// Shrines and the council on the map of the whole world, with their holders, and arrows between
// them.
#pragma once

#include "field/popup_world_map.h"
#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;
class objSpineAni;

// The sign of a site.
class NodeAlly : public ItemOf<ShrineData> {
 public:
  Ptr<Image> imgArea, imgSwordShield;
  Ptr<objSpineAni> objSpine;
  Ptr<Text> txtShrineName, txtShrineState, txtAllyTag, txtInSiegeKingdom;
  Ptr<Node> imgAllyBg;
  Ptr<NodeAllianceFlag> nodeFlag;
  void Start() override;
  void Render() override;

 private:
  void RenderHolder(bool animate);
  bool rests = false;  // as last rendered
};

// The time for which the first open site stays open.
class PanelShrine : public UI {
 public:
  Ptr<Image> imgState;
  Ptr<Text> txtStateTime;
  Ptr<Slider> barStateTime;
  Ptr<Node> objBtnDesc;
  Ref<FieldObject> obj;
  Time startedSiege;

  void SetData(const Ref<FieldObject>& fo);
  void Start() override;

 private:
  void ShowShieldOrSiegeTimeLeft();
  void ShowSiegeTimeLeft();
  void ShowStateText(const char* key, int64_t left, bool calm, int color);
  int64_t Left(const char* when) const;
};

class OverlayShrine : public MapLayer {
 public:
  Ptr<NodeAlly> nodeAlly;
  Ptr<PanelShrine> panelShrine;
  // Arrows to sites of other alliances, and to those of the player's own.
  Ptr<Node> traArrows1, traArrows2;
  Ptr<Node> imgArrow1, imgArrow2;
  List<Ref<WorldObjectData>> objects;

  void Start() override;
  bool HandleTap(Vec2 place) override;

 private:
  void OnShrines(const JSONObject& json);
  void RefetchIfShieldChanged();
  void AddMarker(const WorldObjectData& site);
  void AddArrows(const WorldObjectData& from);
  void AddArrow(const WorldObjectData& from, const WorldObjectData& to);

  List<Ptr<Node>> markers;
  Expiry ending;
};

}  // namespace ostravel
