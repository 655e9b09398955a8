#include "end_to_end/in_city.h"

#include "kingdom/kingdom_menu.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

void InCity::SetUp() {
  play.Tell("reset");  // deletes everything of earlier tests
  ASSERT_TRUE(play.ToTitle());
  ASSERT_TRUE(play.LogIn());
  play.For(3);  // the clouds open
}

Ref<Buildings> InCity::At(int position) { return Data()->GetBuildingInfo(position); }

void InCity::Choose(const char* entry) {
  int button = KingdomMenu::buttonNames.IndexOf(entry);
  ASSERT_TRUE(play.Tap("buttons[" + std::to_string(button) + "]")) << entry;
}

void InCity::Rejoice() {
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupLevelUpReward"); }));
  play.For(1);
  play.Picture("lord_rises");
  Core::ui()->ClearPopups();
  play.For(0.5);
}

void InCity::Open(int position, const char* entry, const char* window) {
  ASSERT_TRUE(play.Tap("objBuilding_" + std::to_string(position) + "/imgBuilding"));
  Choose(entry);
  ASSERT_TRUE(play.Until([&] { return play.Sees(window); })) << window;
  play.For(1);
  play.Picture(window);
}

}  // namespace ostravel
