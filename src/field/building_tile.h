// Buildings of alliances on the map, and those on a battlefield: a large one with land around it,
// and small ones.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class NodeAllianceFlag;
class objSpineAni;

// Each list has two entries: for the large building and for small ones.
class BuildingTile : public LabelTile {
 public:
  List<Ptr<Node>> panel, labels;
  List<Ptr<Text>> txtName;
  List<Ptr<SpineObject>> spineBuilding;
  Ptr<WorldSprite> imgTerritory;

  Ptr<SpineObject> ShowBuildingState(const Ptr<SpineObject>& current, const std::string& asset,
                                     bool flag);

  using LabelTile::SetTile;
  void SetTile(const Ref<FieldObject>& fo) override;
  void RenderTag() override;
  void HideTerritory() override;  // the large building's territory stays visible

 protected:
  virtual bool IsLarge() const = 0;
  bool HasBuildingData() const;
  void ShowPartsForBuildingSize();
  void ShowArea(const std::string& picture, Color color);
  void ShowTerritoryIfLargeOrSelected();
  Ref<AllianceBuildingData> data;
  int idx = 0;
  bool showsArea = false;
};

class AllyBuildingTile : public BuildingTile {
 public:
  List<Ptr<NodeAllianceFlag>> nodeFlag;
  List<Ptr<Node>> imgWallFront, imgTimer;  // only during construction
  List<Ptr<Text>> txtTime;
  List<Ptr<Slider>> barTime;
  List<Ptr<objSpineAni>> objSpineBuild;
  List<Ptr<Node>> objSpineDust;
  Ptr<SpineObject> spineFire;
  Ptr<Node> objServerImg;
  Ptr<Image> imgServerImg;
  Ptr<Text> txtServer;

  void SetSpineAnim();
  void SetFX();
  void Render() override;
  void ShowTerritory() override;
  void Start() override;

 protected:
  bool IsLarge() const override;

 private:
  bool IsOwn() const;
  void UpdateTime();
  float totalTime = 0;  // construction time in seconds
};

class BFBuildingTile : public BuildingTile {
 public:
  List<Ptr<Image>> imgWorldMark;
  List<Ptr<Text>> txtWorld;

  void SetSpineAnim();
  void SetTile(const Ref<FieldObject>& fo) override;
  void Render() override;
  void ShowTerritory() override;

 protected:
  bool IsLarge() const override;

 private:
  enum class Holder { kNobody, kOwn, kOther };
  Holder GetHolder() const;
};

}  // namespace ostravel
