// Monsters on the map, and the fortress from which they invade.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

// The layers of the giant's shield.
class Gargantua_Guage : public UI {
 public:
  List<Ptr<Node>> imgOn;
  Ptr<Text> txtCount;
  void SetData(const List<uint8_t>& layers);
};

class MonsterTile : public LabelTile {
 public:
  Ptr<Image> imgGauge;  // remaining health
  Ptr<Text> txtMonsterLevel;
  Ptr<SpineObject> spineMarker;
  Ptr<SpineObject> spineTile_fx, spineTile_shield;  // the giant's storm and shield
  Ptr<Node> objTag;
  Ptr<Gargantua_Guage> gargantuaGuage;

  // "idle" or "atk", in a direction in steps of 45 degrees: 0 is up, 90 to the right.
  void PlayMonster(const std::string& anim, int rot, int code);
  void PlayMonster(const std::string& anim, int rot) override;
  void PlayMonsterIdle(int code);  // in a random direction
  void PlayMonsterIdle() override;
  void ShowDeathAni(std::function<void()> callback) { ShowDeathAni(1, std::move(callback)); }
  void ShowDeathAni(float scale, std::function<void()> callback);

  using LabelTile::SetTile;
  void SetCode(int code) override;
  void SetTile(const Ref<FieldObject>& fo) override;
  void Render() override;
  void RenderTag() override;
  void ShowSummon() override;
  void RemoveTeleport() override;  // a defeated monster falls first
  void Disabled() override;

 private:
  void RenderShield();
  bool fights = false;
  double fought = -10;  // end of the current fight
  float GAUGE_SIZE = 88;
};

class MonsterFortressTile : public LabelTile {
 public:
  Ptr<Node> goUI;  // time until the next invasion, or progress of the current one
  Ptr<Text> txtState, txtStateTime;
  Ptr<Slider> barStateTime;
  Ptr<WorldSprite> imgTerritory;

  void SetSpineAnim();
  void OnFixedUpdate();

  using LabelTile::SetTile;
  void SetTile(const Ref<FieldObject>& fo) override;
  void Render() override { SetSpineAnim(); }
  void RenderTag() override;
  void ShowTerritory() override;
  void HideTerritory() override { SetVisible(imgTerritory, false); }
  void Start() override;

  static bool IsInvading(const FieldObject& fortress);
  static int64_t SecondsUntilOpen(
      const FieldObject& fortress);  // seconds until it can be opened again

 private:
  bool rests = false;  // as last rendered
};

}  // namespace ostravel
