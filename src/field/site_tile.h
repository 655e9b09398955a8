// A contested site on the map: its holder, and how long it is protected.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class NodeAllianceFlag;

class SiteTile : public LabelTile {
 public:
  Ptr<SpineObject> spineShield;        // over a protected site
  std::string dome = "shrine_shield";  // name of that figure
  Ptr<Text> txtName;
  Ptr<Node> imgAllyBg;  // the alliance that holds it
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Text> txtInSiegeKingdom;
  Ptr<Image> imgWorldBg;  // the world that holds it, in a war of worlds
  Ptr<Text> txtWorld;
  Ptr<Image> imgState;  // whether it is protected, and for how long
  Ptr<Text> txtStateTime, txtCalc;
  Ptr<Slider> barStateTime;
  Ptr<Image> imgBar;
  Ptr<Node> goUI;  // parent of all these signs, scaled by the zoom
  Ptr<WorldSprite> imgTerritory;

  using LabelTile::SetTile;
  void SetCode(int code) override;
  void SetTile(const Ref<FieldObject>& fo) override;
  void Select(const Ref<FieldObject>& fo) override;
  void RenderTag() override;
  void Wake() override;
  void Start() override;
  void Enabled() override;

 protected:
  virtual std::string Skeleton(int code) const = 0;
  virtual std::string Ambience() const { return "osv_ambiance_shrine"; }
  virtual void PlayIdleAnimation() { spineTile->Play("animation"); }
  virtual bool IsHeldByUs() const;
  virtual int HolderColor() const { return 0xFFFFFF; }
  virtual void ShowSiegeTimeLeft();  // while the site can be attacked
  void ShowStateText(const std::string& key, int64_t left, bool calm);
  int64_t Left(const char* when) const;  // seconds until a date of its protection; 0 without one

 private:
  void ShowTime();
  void ShowArea();
  void ShowHolder();
  void ShowHolderWorld();
  void MoveMapToShowCountdown();
  Time startedSiege;  // end of the protection
  int64_t shownSecond = -1;
};

class ShrineTile : public SiteTile {
 protected:
  std::string Skeleton(int code) const override;
};

class ParliamentTile : public SiteTile {
 protected:
  std::string Skeleton(int code) const override;
  std::string Ambience() const override { return "osv_ambiance_council"; }
  int HolderColor() const override;
  void ShowSiegeTimeLeft() override;
};

class GateTile : public SiteTile {
 protected:
  std::string Skeleton(int) const override { return "fo_20700101"; }
  void PlayIdleAnimation() override;
  bool IsHeldByUs() const override;
};

}  // namespace ostravel
