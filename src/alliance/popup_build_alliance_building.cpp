#include "alliance/popup_build_alliance_building.h"

#include "alliance/pages.h"
#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/layers.h"
#include "field/typed_place.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/spine_object.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelBuild, UI, imgTiles)
FIELDS(PopupBuildAllianceBuilding, Over, goArea_1x1, goArea_2x2, btnBack, btnGo, btnBuild, txtPosX,
       txtPosY, spineTile, txtBtnBuild)

// --- free places

void PanelBuild::Start() {
  Grid::OnCenterChanged.Add(Handler(this, &PanelBuild::OnCenterChanged));
  // Objects on the cells may be loaded after the window has opened.
  EveryFixedFrame(Handler(this, &PanelBuild::OnCenterChanged));
  OnCenterChanged();
}

void PanelBuild::OnCenterChanged() {
  IsCanMove = true;
  last = Grid::center;
  node()->SetPosition(Grid::GetPos(last));
  const int x = int(last.x), y = int(last.y);
  for (int i = 0; i < imgTiles.Count(); ++i) Check(imgTiles[i], x + i % 2, y + i / 2);
}

void PanelBuild::Check(const Ptr<Image>& image, int x, int y) {
  auto& home = Data()->kingdom->loc;
  const bool free = Grid::IsOnMap(x, y) && Grid::GetMap(x, y)->code == 0 &&
                    !(home.Get(1) == x && home.Get(2) == y);
  free ? SetImageGreen(image) : SetImageRed(image);
}

void PanelBuild::SetImageGreen(const Ptr<Image>& image) { SetColor(image, Color{0, 1, 0, 0.4f}); }

void PanelBuild::SetImageRed(const Ptr<Image>& image) {
  SetColor(image, Color{1, 0, 0, 0.4f});
  IsCanMove = false;
}

// --- the overlay

void PopupBuildAllianceBuilding::Start() {
  Listen("s/alliance/own", &PopupBuildAllianceBuilding::Hide);
  Listen("s/alliance/build/start", &PopupBuildAllianceBuilding::FetchAndCloseIfBuilt);
  if (auto menu = FieldMenu::instance) menu->Hide();
  page = Find<UIPage>();
  if (page) page->SetVisible(false);
  area = data->code == Consts::FoCode::alliance_building_1 ? goArea_2x2 : goArea_1x1;
  if (auto map = FieldControl::instance) area->node()->SetParent(map->node());
  area->node()->SetScale(1);
  SetVisible(area, true);
  auto* place = node()->GetOrAdd<TypedPlace>();
  place->Init(txtPosX, txtPosY);
  AddClick(btnGo, Handler(place, &TypedPlace::Go));
  AddClick(btnBack, [this] { Hide(); });
  AddClick(btnBuild, &PopupBuildAllianceBuilding::OnClickBuild);
  SetText(txtBtnBuild, Common::GetI2Text("build"));
  spineTile->node()->SetParent(area->node());
  const float middle = area == goArea_2x2 ? 70 : 0;
  spineTile->node()->SetPosition(Vec2{middle, middle});
  auto* ghost = spineTile->node()->GetOrAdd<WorldFigure>();
  ghost->sorting_layer = layers::kMenu;
  ghost->sorting_order = 1;
  ghost->SetColor({1, 1, 1, 0.75f});
  spineTile->Load("building", "fo_" + std::to_string(data->code) + "_1", 1, "default");
  spineTile->Play("building_fin");
}

void PopupBuildAllianceBuilding::OnDestroy() {
  Over::OnDestroy();
  for (auto& each : {goArea_1x1, goArea_2x2})
    if (each) each->node()->Destroy();
  if (page) page->SetVisible(true);
}

void PopupBuildAllianceBuilding::FetchAndCloseIfBuilt() {
  Query(
      nullptr, [] { return APIService::AllianceBuildingList(); },
      &PopupBuildAllianceBuilding::CloseIfBuilt);
}

// Another officer may have been faster: an alliance has each building only once.
void PopupBuildAllianceBuilding::CloseIfBuilt(const JSONObject& json) {
  for (auto& one : ReadList<Ref<AllianceBuildingData>>(json["buildings"]))
    if (one->code == data->code && one->building) return Hide();
}

void PopupBuildAllianceBuilding::OnClickBuild() {
  if (IsTapStale()) return;
  if (!area->IsCanMove) return Core::ui()->AddErrorToast("cant_build");
  AskPlayer(Common::GetI2Text("ALLIANCE_BUILD"), Common::GetI2Text("confirm_alliance_building"),
            Handler(this, [this] {
              Mutate(
                  [this] {
                    return APIService::AllianceBuildingBuild(data->code, int(area->last.x),
                                                             int(area->last.y));
                  },
                  &PopupBuildAllianceBuilding::Hide);
            }));
}

}  // namespace ostravel
