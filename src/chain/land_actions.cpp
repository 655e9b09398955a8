#include "chain/land_actions.h"

#include <algorithm>

#include "chain/outside_pages.h"
#include "chain/popup_land_mode.h"
#include "chain/popup_pick_color.h"
#include "engine/data/text.h"
#include "field/grid.h"
#include "field/world_change.h"
#include "net/api_land.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupSetMainLand, BackPopup, btnYes, btnNo, goSetMainLand, goCancelMainLand)

// --- colour and motto

void LandActions::PickColor(const Ptr<UI>& screen, const Land& land) {
  auto popup = Core::ui()->Open<PopupPickColor>();
  if (!popup) return;
  auto paint = [screen, id = land->landId](uint32_t color) {
    screen->Mutate([=] { return APIService::LandUpdateProfile(id, {}, {}, color); }, &UI::Render);
  };
  popup->SetData(land, {screen.get(), paint});
}

void LandActions::EditMotto(const Ptr<UI>& screen, const Land& land) {
  auto popup = Core::ui()->Open<PopupTextArea>();
  if (!popup) return;
  const std::string limit = Common::GetI2Text("Land Comment Desc");
  auto send = [screen, id = land->landId](std::string text) {
    std::ranges::replace(text, '\n', ' ');  // visitors see it in a single line
    screen->Mutate([=] { return APIService::LandUpdateProfile(id, text, {}, 0); }, &UI::Render);
  };
  auto fits = [limit](const std::string& text) {
    const bool ok = CharacterCount(text) <= LONGEST_MOTTO;
    if (!ok) Core::ui()->AddError(limit);
    return ok;
  };
  popup->Show(Common::GetI2Text("Land Comment"), limit, {screen.get(), send}, fits);
  popup->Set(land->attributes->profile->comment, std::to_string(land->landId));
}

// --- resources of the plot

void LandActions::Collect(const Ptr<UI>& screen, const Land& land) {
  screen->Mutate([id = land->landId] { return APIService::LandClaimResources(id); }, &UI::Render);
}

void LandActions::Contribute(const Ptr<UI>& screen, const Land& land) {
  screen->Mutate([id = land->landId] { return APIService::Contribute(id); }, &UI::Render);
}

void LandActions::OpenWebPage(const Land& land) {
  OutsidePages::Open("land_page", std::to_string(land->landId));
}

void LandActions::CloseWindowsAndGoTo(const Land& land) {
  const int id = land->landId;
  if (Lands::IndexOf(id) < 0) return;
  const int x = Lands::ColumnOf(id), y = Lands::RowOf(id);
  Core::ui()->ClearPopups();
  if (Lands::IsHomeWorldInView()) return PopupLandMode::GoTo(x, y);
  const int home = Data()->kingdom->worldId;
  WorldChange::Show({home, x * Grid::LW + Grid::LW / 2, y * Grid::LH + Grid::LH / 2});
}

// --- main plot

void LandActions::AskToToggleMain(const Land& land) {
  auto popup = Core::ui()->Open<PopupSetMainLand>();
  if (popup) popup->SetMainLand(land->isMainLand ? 0 : land->landId);
}

void PopupSetMainLand::SetMainLand(int landId) {
  mainLandId = landId;
  SetVisible(goSetMainLand, landId != 0);
  SetVisible(goCancelMainLand, landId == 0);
}

void PopupSetMainLand::Start() {
  AddClick(btnYes, [this] {
    Mutate([id = mainLandId] { return APIService::SetMainLand(id); }, &UI::Hide, &UI::Hide);
  });
  AddClick(btnNo, [this] { Hide(); });
}

}  // namespace ostravel
