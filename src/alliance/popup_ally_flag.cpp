#include "alliance/popup_ally_flag.h"

#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/texture_util.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeAllyFlagTile, Item, imgFlag, imgSelectedBg, imgSelected)
FIELDS(NodeAllyFlagBack, NodeAllyFlagTile)
FIELDS(NodeAllyFlagPattern, NodeAllyFlagTile)
FIELDS(PopupAllyFlag, BackPopup, lstBack, lstPattern, nodeFlag, btnConfirm, btnNeedCrystal,
       txtNeedCrystal)

namespace {

constexpr int kShapes = 15, kOwnCloth = 16;
constexpr int kUpload = 10000;  // the tile for choosing a picture of one's own

List<int> SelectableShapes(int extraWhenModifying) {
  List<int> shapes;
  for (int shape = 1; shape <= kShapes; shape++) shapes.Add(shape);
  if (PopupAllyFlag::MODE == PopupAllyFlag::MODIFY) shapes.Add(extraWhenModifying);
  return shapes;
}

}  // namespace

void NodeAllyFlagTile::Start() { AddClick(node(), &Item::Select); }

void NodeAllyFlagTile::Render() {
  SetImage(imgFlag, Picture());
  SetVisible(imgSelectedBg, selected());
  SetVisible(imgSelected, selected());
}

Ref<Sprite> NodeAllyFlagBack::Picture() const {
  return Core::res()->GetAllyFlagBack(data->value.Int());
}
Ref<Sprite> NodeAllyFlagPattern::Picture() const {
  return Core::res()->GetAllyFlagPattern(data->value.Int());
}

void PopupAllyFlag::Set(const Ref<AllianceFlagData>& flag,
                        Callback<Ref<AllianceFlagData>, std::string> action, int price) {
  mark = Make<AllianceFlagData>(*flag);
  handler = std::move(action);
  needCrystal = price;
  Render();
}

void PopupAllyFlag::Start() {
  Listen("s/alliance/own", &PopupAllyFlag::Hide);
  lstBack->Set(Values(SelectableShapes(kOwnCloth)));
  lstPattern->Set(Values(SelectableShapes(kUpload)));
  lstBack->SetHandler(Handler(this, &PopupAllyFlag::OnBackgroundSelected));
  lstPattern->SetHandler(Handler(this, &PopupAllyFlag::ShowPatternOrOpenGallery));
  AddClick(btnConfirm, &PopupAllyFlag::OnConfirm);
  AddClick(btnNeedCrystal, &PopupAllyFlag::OnConfirm);
  Render();
}

void PopupAllyFlag::Render() {
  if (!mark) return;
  nodeFlag->Set(mark, "");
  SetVisible(btnConfirm, needCrystal <= 0);
  SetVisible(btnNeedCrystal, needCrystal > 0);
  SetText(txtNeedCrystal, Common::ConvertCommaNumber(needCrystal));
}

void PopupAllyFlag::OnBackgroundSelected() {
  mark->backShape = lstBack->GetData<Value>(lstBack->selectedIndex)->value.Int();
  Render();
}

void PopupAllyFlag::ShowPatternOrOpenGallery() {
  int pattern = lstPattern->GetData<Value>(lstPattern->selectedIndex)->value.Int();
  if (pattern == kUpload) {
    lstPattern->Unselect();  // until a picture is chosen
    return Core::native()->Call("system.gallery",
                                ResponseHandler(this, &PopupAllyFlag::OnGalleryPicture));
  }
  mark->patternShape = pattern;
  Render();
}

// All flags of the alliance show the new picture at once.
void PopupAllyFlag::OnGalleryPicture(std::string text) {
  constexpr int kSide = 180;
  auto picture = TextureUtil::SquareFromGallery(text, kSide);
  if (!picture) return Core::ui()->AddErrorToast("unfit_picture");
  auto& known = Core::res()->urls;
  url = NodeAllianceFlag::PictureUrl(Data()->kingdom->allianceId);
  if (!std::exchange(changed, true)) before = known.Get(url);
  known[url] = Sprite::Whole(picture, url);
  image = TextureUtil::TextureToBase64PNG(picture);
  mark->patternShape = 0;
  Render();
}

void PopupAllyFlag::OnConfirm() {
  confirmed = true;
  auto action = handler;
  auto flag = mark;
  std::string picture = image;
  Close();
  action(flag, picture);
}

// After a confirmed choice, loads the picture from the server again; otherwise restores the old one
// in all flags.
void PopupAllyFlag::OnDestroy() {
  if (changed) {
    auto& known = Core::res()->urls;
    if (before && !confirmed)
      known[url] = before;
    else
      known.erase(url);
  }
  BackPopup::OnDestroy();
}

}  // namespace ostravel
