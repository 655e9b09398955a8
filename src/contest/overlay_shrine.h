// The shrines and the council on the map of the world: who holds them, and which leads to which.
#pragma once

#include "field/popup_world_map.h"
#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;
class objSpineAni;

// A site on the map.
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
  void RenderHolder(bool resting);
  bool rests = false;  // as it is drawn
};

// How long the first site that has opened stays as it is.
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
  void Tick();
  void ShowSiege();
  void ShowState(const char* key, int64_t left, bool calm, int color);
  int64_t Left(const char* when) const;
};

class OverlayShrine : public MapLayer {
 public:
  Ptr<NodeAlly> nodeAlly;
  Ptr<PanelShrine> panelShrine;
  // Arrows to other alliances' sites, and to the alliance's own sites.
  Ptr<Node> traArrows1, traArrows2;
  Ptr<Node> imgArrow1, imgArrow2;
  List<Ref<WorldObjectData>> objects;

  void Start() override;
  bool OnTap(Vec2 place) override;

 private:
  void Fetch();
  void OnShrines(const JSONObject& json);
  void Tick();
  void AddMarker(const WorldObjectData& site);
  void AddArrows(const WorldObjectData& from);
  void AddArrow(const WorldObjectData& from, const WorldObjectData& to);

  List<Ptr<Node>> markers;
  Expiry ending;
};

}  // namespace ostravel
