#include "cards/node_profile_img.h"

#include "engine/net/http.h"
#include "engine/ui/template.h"
#include "services/connect.h"
#include "services/version_info.h"

namespace ostravel {

FIELDS(NodeProfileImg, Item, imgFace, imgFrame, imgFlag, imgSelected, imgChange)
OPTIONAL(NodeProfileImg, imgFlag, imgSelected, imgChange)

namespace {

constexpr int kAdd = 10000;  // the cell that opens the choice of a new picture
constexpr unsigned kCollection = 1000000, kOwnContract = 1000;
const std::string kFaces = "Image/img/profile/";

bool HasArabicVersion(int code) { return code == 3 || code == 6 || code == 8; }

}  // namespace

std::string NodeProfileImg::PhotoUrl(const std::string& kingdom) {
  return Consts::Connect::URL->s3 + Consts::Connect::FACE_IMG_URL + UrlEncode(kingdom);
}

void NodeProfileImg::SetData(int faceCode, const std::string& kingdom, bool blocked) {
  data = faceCode;
  kingdomId = kingdom;
  isBlock = blocked;
  frameId.clear();
  Render();
}

void NodeProfileImg::SetData(const Ref<Record>& record) {
  data = record.As<Value>()->value.Int();
  if (!std::exchange(canSelected, true)) AddClick(node(), &Item::Select);
  Render();
}

void NodeProfileImg::SetFrame(const std::string& flag) {
  frameId = flag;
  Render();
}

void NodeProfileImg::Render() {
  SetVisible(imgFrame, data != kAdd);
  SetVisible(imgChange, false);
  SetImage(imgFrame, kFaces + "frame_profile");
  ShowFace();
  SetVisible(imgFlag, !frameId.empty());
  if (!frameId.empty()) SetImage(imgFlag, kFaces + "flag/" + frameId);
  SetVisible(imgSelected, canSelected && selected());
}

void NodeProfileImg::ShowFace() {
  const auto& url = Consts::Connect::URL;
  if (isBlock) return SetImage(imgFace, kFaces + "photo_block");
  if (data == kAdd) return SetImage(imgFace, "Image/btn/btn200_plus");
  if (data == 0) return LoadFaceFrom(PhotoUrl(kingdomId));
  if (data < int(kCollection)) {
    std::string code = std::to_string(std::max(data, 1));
    return SetImage(imgFace, kFaces + "photo_" + code +
                                 (Config::IsArab() && HasArabicVersion(data) ? "_a" : ""));
  }
  unsigned project = unsigned(data) / kCollection, token = unsigned(data) % kCollection;
  if (token == 0) {
    SetVisible(imgFrame, false);
    SetVisible(imgChange, true);
    return LoadFaceFrom(url->s3 + Consts::Connect::AVATAR_IMG_URL + "nft_project_" +
                        std::to_string(std::min(project, kOwnContract)) + ".png");
  }
  SetImage(imgFrame,
           kFaces + (project < kOwnContract ? "frame_nft_profile1" : "frame_nft_profile2"));
  LoadFaceFrom(url->api + "/nft/avatar/" + std::to_string(project) + "/" + std::to_string(token));
}

// Shows a plain face until the picture is loaded, not that of the row's last player.
void NodeProfileImg::LoadFaceFrom(const std::string& url) {
  SetImage(imgFace, kFaces + "photo_1");
  SetImageUrl(imgFace, url);
}

}  // namespace ostravel
