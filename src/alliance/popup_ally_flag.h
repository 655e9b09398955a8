// The window to choose the alliance's flag.
#pragma once

#include "cards/node_alliance_flag.h"
#include "ui/popup.h"

namespace ostravel {

// A tile for a cloth or crest.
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
  // Set MODE before the window opens. CREATE is for an alliance that doesn't exist yet, and allows
  // no picture of its own.
  static constexpr int CREATE = 1, MODIFY = 2;
  inline static int MODE = CREATE;

  Ptr<ListView> lstBack, lstPattern;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Node> btnConfirm, btnNeedCrystal;
  Ptr<Text> txtNeedCrystal;
  int needCrystal = 0;
  bool changed = false;  // a picture was chosen
  Callback<Ref<AllianceFlagData>, std::string> handler;
  Ref<AllianceFlagData> mark;
  std::string image;  // the chosen picture, as a PNG in Base64

  // The callback gets the new flag and its picture; `flag` itself isn't changed.
  void Set(const Ref<AllianceFlagData>& flag, Callback<Ref<AllianceFlagData>, std::string> action,
           int price);
  void Start() override;
  void OnDestroy() override;
  void Render() override;

 private:
  void OnBackgroundSelected();
  void ShowPatternOrOpenGallery();
  void OnGalleryPicture(std::string text);
  void OnConfirm();

  std::string url;     // address of the alliance's picture
  Ref<Sprite> before;  // the previous picture
  bool confirmed = false;
};

}  // namespace ostravel
