// Here an alliance chooses its flag. The choice counts only when the player confirms it.
#pragma once

#include "cards/node_alliance_flag.h"
#include "ui/popup.h"

namespace ostravel {

// A tile for the number of a cloth or crest.
class NodeAllyFlagTile : public ItemOf<Value> {
 public:
  Ptr<Image> imgFlag;
  Ptr<Node> imgSelectedBg, imgSelected;

  void Start() override;
  void Render() override;

 protected:
  virtual Ref<Sprite> Picture() const = 0;
};

class NodeAllyFlagBack : public NodeAllyFlagTile {
  Ref<Sprite> Picture() const override;
};

class NodeAllyFlagPattern : public NodeAllyFlagTile {
  Ref<Sprite> Picture() const override;
};

class PopupAllyFlag : public BackPopup {
 public:
  // Set MODE before the window opens. With CREATE, for an alliance that is still to be founded,
  // players can't choose a picture of their own.
  static constexpr int CREATE = 1, MODIFY = 2;
  inline static int MODE = CREATE;

  Ptr<ListView> lstBack, lstPattern;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Node> btnConfirm, btnNeedCrystal;
  Ptr<Text> txtNeedCrystal;
  int needCrystal = 0;
  bool changed = false;  // a picture was picked
  Callback<Ref<AllianceFlagData>, std::string> handler;
  Ref<AllianceFlagData> mark;
  std::string image;  // the picture that was picked, as a PNG in Base64

  // The action gets the new flag and its picture; `flag` itself stays as it is.
  void Set(const Ref<AllianceFlagData>& flag, Callback<Ref<AllianceFlagData>, std::string> action,
           int price);
  void Start() override;
  void OnDestroy() override;
  void Render() override;

 private:
  void OnBack();
  void OnPattern();
  void OnGallery(std::string text);
  void OnConfirm();

  std::string url;     // of the alliance's picture
  Ref<Sprite> before;  // what the flags showed until now
  bool confirmed = false;
};

}  // namespace ostravel
