// A resource field on the map: its content and who gathers there, with more details while its menu
// is open.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class NodeAllianceFlag;

class ResourceTile : public LabelTile {
 public:
  static constexpr float GAUGE_SIZE = 90;
  Ptr<WorldSprite> imgTile;  // shown while nobody gathers
  Ptr<Node> infoEmpty;       // level and content
  Ptr<Image> imgGauge;
  Ptr<Text> txtResourceLevel;
  Ptr<Node> infoLevel;  // only the level
  Ptr<Text> txtLevel;
  Ptr<Image> imgGather;   // whose troops gather there
  Ptr<Image> infoRemain;  // in the menu: its content
  Ptr<Text> txtRemain;
  Ptr<Image> imgResource;
  Ptr<Node> infoGather;  // in the menu: progress of the player's troops
  Ptr<Text> txtGather;
  Ptr<Image> imgGatherGauge;
  Ptr<Node> goOccupied;  // in the menu: the other player who gathers there
  Ptr<Text> txtOccupiedKingdomName;
  Ptr<Image> imgOccupiedGather;
  Ptr<Node> infoAlliance;  // on an alliance's field: whose it is, and for how long
  Ptr<NodeAllianceFlag> allyflag;
  Ptr<Text> txtAllyTag, txtStateTime;
  Ptr<Slider> barStateTime;
  Ptr<SpineObject> spineShield;
  Ptr<Node> objTag;  // parent of all these signs, scaled by the zoom

  void UpdateGathering();
  void UpdateGatheringTime();
  Ptr<SpineObject> ShowResourceState(const Ptr<SpineObject>& current, const std::string& asset,
                                     bool flag);

  void SetCode(int code) override;
  void Render() override;
  void RenderTag() override;
  void Select(const Ref<FieldObject>& fo) override;
  void Unselect() override;
  void Start() override;
  void Disabled() override;

 private:
  bool IsOwn() const;  // the player's troops gather there
  bool IsFull() const;
  void PlayFigure(const std::string& movement);  // animates the workers
  void ShowPictureOrFigure(bool picture);
  void ShowDetails();
  bool isSpineLoaded = false;
  bool isSelected = false;
  bool gathers = false;  // the progress of the player's troops is shown
  int64_t shownSecond = -1;
};

}  // namespace ostravel
