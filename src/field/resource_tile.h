// A field on the map: what is left of it, who gathers there, and more while its menu is open.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class NodeAllianceFlag;

class ResourceTile : public LabelTile {
 public:
  static constexpr float GAUGE_SIZE = 90;
  Ptr<WorldSprite> imgTile;  // the field while nobody works there
  Ptr<Node> infoEmpty;       // the field's level, and how much is left
  Ptr<Image> imgGauge;
  Ptr<Text> txtResourceLevel;
  Ptr<Node> infoLevel;  // the field's level alone
  Ptr<Text> txtLevel;
  Ptr<Image> imgGather;   // shows whose troops gather on the field
  Ptr<Image> infoRemain;  // while the field is selected: what it holds
  Ptr<Text> txtRemain;
  Ptr<Image> imgResource;
  Ptr<Node> infoGather;  // while selected: how far the player's own troops are
  Ptr<Text> txtGather;
  Ptr<Image> imgGatherGauge;
  Ptr<Node> goOccupied;  // while selected: who else gathers on the field
  Ptr<Text> txtOccupiedKingdomName;
  Ptr<Image> imgOccupiedGather;
  Ptr<Node> infoAlliance;  // on a field of an alliance: which alliance's, and for how long
  Ptr<NodeAllianceFlag> allyflag;
  Ptr<Text> txtAllyTag, txtStateTime;
  Ptr<Slider> barStateTime;
  Ptr<SpineObject> spineShield;
  Ptr<Node> objTag;  // holds all the signs above, as large as the zoom allows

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
  bool IsOwn() const;  // the player's troops gather on the field
  bool IsFull() const;
  void ShowWork(const std::string& movement);  // the field with its people
  void ShowStill(bool flag);
  void ShowDetails();
  bool isSpineLoaded = false;
  bool isSelected = false;
  bool gathers = false;  // shows how far the player's own troops are
  int64_t shownSecond = -1;
};

}  // namespace ostravel
