#include "profile/popup_change_profile_img.h"

#include "chain/popup_nft_address.h"
#include "engine/data/mapper.h"
#include "net/api_profile.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/texture_util.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupChangeProfileImg, BackPopup, mPopupBase, panels, panelNft, btnOk, txtDesc,
       lstProfileImgs, lstNftProject, lstNft, numProfileImgs)

namespace {

constexpr int kPhoto = 10000;  // the tile to choose a photo
constexpr int kWallet = 2;     // index of the tab
constexpr int kOwnContract = 1000;

}  // namespace

void PopupChangeProfileImg::Start() {
  auto data = Data();
  SetVisible(mPopupBase, data->IsReviewActive());
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupChangeProfileImg::ShowTab));
  faceCode = data->kingdom->faceCode;
  List<int> codes{kPhoto};
  for (int code = 1; code <= numProfileImgs; code++) codes.Add(code);
  lstProfileImgs->Set(Values(codes));
  lstProfileImgs->SetHandler(Handler(this, &PopupChangeProfileImg::OpenGalleryIfPhotoTile));
  if (faceCode > 0 && faceCode <= numProfileImgs) lstProfileImgs->Select(faceCode);
  lstNftProject->SetHandler(Handler(this, &PopupChangeProfileImg::FetchAvatarsOrAskForNftAddress));
  lstNft->SetHandler(Handler(this, &PopupChangeProfileImg::CloseCollectionIfFirstTile));
  AddClick(btnOk, &PopupChangeProfileImg::Confirm);
  ShowTab();
}

void PopupChangeProfileImg::ShowTab() {
  const int tab = mPopupBase->GetSelectTabIdx();
  CancelQueries();  // a late reply would open a collection over another tab
  SetVisible(panelNft, false);
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == tab);
  if (tab != kWallet) return;
  const bool linked = !Data()->user->publicKey.empty();
  SetText(txtDesc, Common::GetI2Text(linked ? "nft_select_project" : "no_wallet_linked"));
  if (linked)
    Query(lstNftProject->node(), APIService::NftAvatarProjectList,
          &PopupChangeProfileImg::OnProjects);
}

// --- a photo

void PopupChangeProfileImg::OpenGalleryIfPhotoTile() {
  if (lstProfileImgs->selectedIndex != 0) return;
  lstProfileImgs->Unselect();  // until a photo is chosen
  Core::native()->Call("system.gallery",
                       ResponseHandler(this, &PopupChangeProfileImg::UploadPhotoAndClose));
}

void PopupChangeProfileImg::UploadPhotoAndClose(std::string base64) {
  constexpr int kSide = 200;
  auto photo = TextureUtil::SquareFromGallery(base64, kSide);
  if (!photo) return Core::ui()->AddErrorToast("unfit_picture");
  APIService::ProfileChangeFace(0, TextureUtil::TextureToBase64JPG(photo));
  Close();
}

// --- from the wallet

void PopupChangeProfileImg::OnProjects(const JSONObject& json) {
  projects = ReadList<Ref<NftAvatarProject>>(json["projects"]);
  lstNftProject->Set(projects);
}

void PopupChangeProfileImg::FetchAvatarsOrAskForNftAddress() {
  auto project = lstNftProject->GetData<NftAvatarProject>(lstNftProject->selectedIndex);
  if (project->index != kOwnContract)
    return FetchAvatars(project->index, project->network, project->address);
  if (auto address = Core::ui()->Open<PopupNFTAddress>())
    address->Set({this, [this](int network, const std::string& contract) {
                    FetchAvatars(kOwnContract, network, contract);
                  }});
}

void PopupChangeProfileImg::FetchAvatars(int projectIndex, int network,
                                         const std::string& contract) {
  Query(
      lstNftProject->node(),
      [=] { return APIService::NftAvatarList(projectIndex, network, contract); },
      &PopupChangeProfileImg::OnAvatars, &PopupChangeProfileImg::OnAvatars, 1);
}

void PopupChangeProfileImg::OnAvatars(const JSONObject& json) {
  if (json["err"]) return;  // a refusal has shown its own text
  auto told = ReadList<int>(json["avatars"]);
  if (told.Count() <= 1) return Core::ui()->AddError(Common::GetI2Text("info_no_nft"));
  avatars = told;
  lstNft->Set(Values(avatars));
  ShowCollection(true);
}

void PopupChangeProfileImg::CloseCollectionIfFirstTile() {
  if (lstNft->selectedIndex == 0) ShowCollection(false);
}

void PopupChangeProfileImg::ShowCollection(bool open) {
  SetVisible(panels[kWallet], !open);
  SetVisible(panelNft, open);
}

// --- the choice

// 0 for the tile for a photo, and for a collection's own picture.
int PopupChangeProfileImg::SelectedPictureOrZero() const {
  if (!panelNft->active()) return std::max(lstProfileImgs->selectedIndex, 0);
  return lstNft->selectedIndex > 0 ? std::max(avatars[lstNft->selectedIndex], 0) : 0;
}

void PopupChangeProfileImg::Confirm() {
  const int code = SelectedPictureOrZero();
  if (code > 0 && code != faceCode) APIService::ProfileChangeFace(code, "");
  Close();
}

}  // namespace ostravel
