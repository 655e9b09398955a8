// A castle on the map: its picture by level or skin, its owner, and effects such as fire.
#pragma once

#include "engine/core/sequence.h"
#include "field/label_tile.h"

namespace ostravel {

class KingdomTile : public LabelTile {
 public:
  Ptr<Node> objKingdomTag, objKingdomTagLite;  // at high and at low zoom
  Ptr<Image> imgKingdomTag, imgKingdomTagLite;
  Ptr<Text> txtKingdomLevel, txtKingdomName, txtKingdomLevelLite;
  Ptr<SpineObject> spineFire, spineShield;  // shown while the castle burns, or is protected
  Ptr<Node> panelKingdomTitle;
  Ptr<Image> imgKingdomTitle;
  Ptr<Text> txtKingdomTitle;
  Ptr<Node> objEnchant;
  Ptr<Text> txtEnchant;
  Ptr<Node> objServerImg;  // on a battlefield: the world that the kingdom comes from
  Ptr<Image> imgServerImg;
  Ptr<Text> txtServer;

  void SetKingdom();  // updates the castle's picture if it has changed
  Ptr<SpineObject> ShowKingdomState(const Ptr<SpineObject>& current, const std::string& asset,
                                    bool flag);
  Sequence KingdomDamageAni(int skillCode, float duration);  // flashes red when it is hit

  using LabelTile::SetTile;
  void SetTile(const Ref<FieldObject>& fo) override;
  void Render() override;
  void RenderTag() override;
  void RemoveTeleport() override;
  void ShowTeleport() override;
  void ShowDebuff(int debuff) override;
  void ShowActiveSkill(int skillCode, int skillLv) override;
  void Disabled() override;

 private:
  void RenderTitle(int code);
  void RenderWorldInWar(int world);
  int kingdomLevel = 0, skin = 0, skinGrade = 0, skinEnchantLv = 0;  // as last rendered
};

}  // namespace ostravel
