// Changes the player's picture: one of the game's, a photo, or one from the wallet.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;
class PopupBase;

class PopupChangeProfileImg : public BackPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  List<Ptr<Node>> panels;  // pictures, frames, collections
  Ptr<Node> panelNft, btnOk;
  Ptr<Text> txtDesc;
  Ptr<ListView> lstProfileImgs, lstNftProject, lstNft;
  int numProfileImgs = 13;
  int faceCode = -1;  // at the opening
  List<Ref<NftAvatarProject>> projects;
  List<int> avatars;  // the first one is the collection itself

  void Start() override;

 private:
  void ShowTab();
  void OpenGalleryIfPhotoTile();
  void UploadPhotoAndClose(std::string base64);
  void FetchAvatarsOrAskForNftAddress();
  void FetchAvatars(int projectIndex, int network, const std::string& contract);
  void CloseCollectionIfFirstTile();
  void OnProjects(const JSONObject& json);
  void OnAvatars(const JSONObject& json);
  void ShowCollection(bool open);
  int SelectedPictureOrZero() const;
  void Confirm();
};

}  // namespace ostravel
