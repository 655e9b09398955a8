// A player's picture in its frame, used everywhere.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeProfileImg : public Item {
 public:
  Ptr<Image> imgFace, imgFrame, imgFlag;
  Ptr<Node> imgSelected, imgChange;
  int data = -1;  // the face code: a picture of the game, a photo, or one from a wallet
  std::string kingdomId, frameId;
  bool isBlock = false;
  bool canSelected = false;

  // Address of the photo that a player has uploaded.
  static std::string PhotoUrl(const std::string& kingdom);

  void SetData(int faceCode, const std::string& kingdom, bool blocked);
  void SetData(const Ref<Record>& record) override;  // a Value with the code
  void SetFrame(const std::string& flag);
  void Render() override;

 private:
  void ShowFace();
  void LoadFaceFrom(const std::string& url);
};

}  // namespace ostravel
