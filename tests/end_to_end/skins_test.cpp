// Castle skins: wearing, previewing, merging and enchanting them.
#include "chain/wallet_manager.h"
#include "end_to_end/on_map.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/panel_field_task.h"
#include "net/api_skins.h"
#include "profile/panel_compose_skins.h"
#include "profile/panel_enchant_skin.h"
#include "profile/panel_skin_tooltip.h"
#include "profile/popup_skin.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Skins : OnMap {
  Skins() { isAlone = true; }  // passing troops would take taps on the castle
  // Opens one of the four pages from the menu of the player's castle.
  Ptr<PopupSkin> Open(int tab = 0) {
    TapObject(Castle());
    Menu("Skin");
    EXPECT_TRUE(play.Until([&] { return play.Sees("panelSkins/NodeItem180"); }));
    auto window = Core::ui()->Get<PopupSkin>();
    if (window) Turn(*window, tab);
    return window;
  }
  // Opens another page, and waits for its reply.
  void Turn(PopupSkin& window, int tab) {
    if (window.selectTab != tab) window.lstTab->Select(tab);
    Settle(window);
  }
  void Settle(PopupSkin& window) {
    EXPECT_TRUE(play.Until([&] {
      return !window.panelSkins->IsLoading() && !window.panelComposeSkins->IsLoading() &&
             !window.panelEnchantSkin->IsLoading();
    }));
    play.For(0.5);
  }
  void Menu(const char* entry) {
    play.For(1);
    const int button = FieldMenu::instance->buttonNames.IndexOf(entry);
    ASSERT_TRUE(play.Tap("buttons[" + std::to_string(button) + "]")) << entry;
  }
  int Worn() { return Castle()->occupied->skin; }
};

TEST_F(Skins, ArePreviewedUntilThePageCloses) {
  State(R"({"items": {"10701001": 1, "10704001": 1}})");
  struct {
    const char* how;
    std::function<void(PopupSkin&)> leave;
  } ways[] = {
      {"close", [](auto& window) { window.Close(); }},
      {"the back key", [](auto&) { Core::ui()->ClosePopup(); }},
      {"another page", [](auto& window) { window.lstTab->Select(3); }},
      {"everything closes", [](auto&) { Core::ui()->ClearPopups(); }},
      {"a tap beside it",
       [&](auto&) {
         const Vec2 beside = Screen::ToPixels({-500, 0});
         pointer::QueuePress(0, beside);
         play.For(0.05);
         pointer::QueueRelease(0, beside);
       }},
  };
  for (auto& [how, leave] : ways) {
    auto window = Open();
    ASSERT_TRUE(window) << how;
    EXPECT_EQ(Worn(), 0) << how;
    window->panelSkins->lstSkins->Select(1);
    EXPECT_NE(Worn(), 0) << how;
    if (window->selectTab == 0) play.For(0.5);
    play.Picture("skin_try_on");
    leave(*window);
    EXPECT_TRUE(play.Until([&] { return Worn() == 0 || play.Sees("panelEnchantSkin"); })) << how;
    Core::ui()->ClearPopups();
    play.For(1);
    EXPECT_EQ(Worn(), 0) << how;
  }
}

TEST_F(Skins, StaySelectedWhenTheReplyIsLost) {
  State(R"({"items": {"10701001": 1, "10704001": 1}})");
  auto window = Open();
  ASSERT_TRUE(window);
  window->panelSkins->lstSkins->Select(2);
  const int chosen = Worn();
  play.For(0.3);
  play.Answer("/kingdom/skin/equip", "lost", true);
  ASSERT_TRUE(play.Tap("panelSkins/btnChange"));
  Settle(*window);
  EXPECT_EQ(Worn(), chosen);
  ASSERT_TRUE(play.Tap("panelSkins/btnChange"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupSkin"); }));
  EXPECT_EQ(Worn(), chosen);
}

// Each new castle level or shield causes a push with the skin that the castle really has.
TEST_F(Skins, KeepThePreviewWhenTheCastleUpdates) {
  State(R"({"items": {"10701001": 1}})");
  Json castle = WriteNonEmptyFields(Castle());
  const int level = Castle()->level + 1;
  auto window = Open();
  ASSERT_TRUE(window);
  window->panelSkins->lstSkins->Select(1);
  ASSERT_EQ(Worn(), 10701001);
  play.Tell("push", Json::Parse(R"({"channel": "field", "event": "/field/object/update"})")
                        .Set("data", Json::Object().Set("fo", castle.Set("level", level))));
  ASSERT_TRUE(play.Until([&] { return Castle()->level == level; }));
  play.For(0.1);
  EXPECT_EQ(Worn(), 10701001);
  window->Close();
  play.For(1);
  EXPECT_EQ(Worn(), 0);
}

TEST_F(Skins, AreWornOnTheMap) {
  State(R"({"items": {"10701001": 1}})");
  auto window = Open();
  play.Picture("skin_new");
  window->panelSkins->lstSkins->Select(1);
  ASSERT_TRUE(play.Tap("panelSkins/btnChange"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupSkin"); }));
  play.For(1);
  EXPECT_EQ(Worn(), 10701001);
  play.Picture("skin_worn");
  window = Open();
  EXPECT_EQ(window->panelSkins->lstSkins->selectedIndex, 1);
  Turn(*window, 1);
  ASSERT_TRUE(play.Tap("lstSelectItemBg[0]"));
  EXPECT_TRUE(window->panelComposeSkins->lstComposeItem.empty())
      << "nobody gives away what he wears";
  Turn(*window, 0);
  window->panelSkins->lstSkins->Select(0);
  play.For(0.3);
  ASSERT_TRUE(play.Tap("panelSkins/btnChange"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupSkin"); }));
  play.For(1);
  EXPECT_EQ(Worn(), 0);
}

TEST_F(Skins, AreMergedAndEnchanted) {
  State(R"({"items": {"10701001": 2, "10702001": 1, "10704001": 1, "10104137": 15000}})");
  auto window = Open(1);
  auto page = window->panelComposeSkins;
  EXPECT_EQ(page->lstSkins->GetCount(), 4);
  for (int i = 0; i < 3; i++) {
    EXPECT_FALSE(page->btnCompose->Get<Group>()->touchable()) << i;
    page->lstSkins->Select(i);
    ASSERT_TRUE(play.Tap(i == 1 ? "lstSelectItemBg[1]" : "panelComposeSkins/btnSelect"));
    play.For(0.2);
  }
  play.Picture("skin_compose");
  play.Answer("/item/combine/skin/legends", "members",
              Json::Parse(R"({"second": {"code": 10703001, "grade": 5}})"));
  ASSERT_TRUE(play.Tap("panelComposeSkins/btnCompose"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupComposeSkin"); }));
  play.For(1);
  play.Picture("skin_legend");
  ASSERT_TRUE(play.Tap("PopupComposeSkin/btnOk"));
  play.For(1);
  play.Picture("skin_second");
  ASSERT_TRUE(play.Tap("PopupComposeSkin/btnOk")) << "by luck there is a second one";
  Settle(*window);
  EXPECT_EQ(page->lstSkins->GetCount(), 1);
  EXPECT_EQ(page->skins[0]->grade, 4);

  State(R"({"items": {"10702001": 20}})");
  Turn(*window, 3);
  auto magic = window->panelEnchantSkin;
  play.Picture("skin_enchant_empty");
  ASSERT_TRUE(play.Tap("panelEnchantSkin/btnSelect"));
  play.For(0.3);
  play.Picture("skin_enchant");
  magic->lstSkins->ScrollToBottom();
  ASSERT_TRUE(play.Tap("panelEnchantSkin/btnEnchant"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupComposeSkin"); }));
  play.For(1);
  play.Picture("skin_enchanted");
  ASSERT_TRUE(play.Tap("PopupComposeSkin/btnOk"));
  Settle(*window);
  ASSERT_TRUE(magic->selectedItem);
  EXPECT_EQ(magic->selectedItem->skinEnchantLevel, 1);
  EXPECT_EQ(UI::GetText(magic->txtHaveDsa), "5,000");
  EXPECT_LT(magic->lstSkins->GetScrollRect()->Position().y, 0.1) << "the list stays where it was";
  ASSERT_TRUE(play.Tap("panelEnchantSkin/btnEnchantInfo"));
  play.For(0.7);
  play.Picture("skin_enchant_info");
}

// After the last three of a grade were merged, no preview of them remains.
TEST_F(Skins, EndThePreviewWhenTheyAreMerged) {
  State(R"({"items": {"10701001": 3}})");
  auto window = Open(1);
  ASSERT_EQ(Worn(), 10701001);
  List<std::string> ids;
  for (auto& skin : window->panelComposeSkins->skins) ids.Add(skin->_id);
  window->panelComposeSkins->Combine(ids);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupComposeSkin"); }));
  ASSERT_TRUE(play.Tap("PopupComposeSkin/btnOk"));
  Settle(*window);
  EXPECT_EQ(Worn(), 0);
  EXPECT_FALSE(play.Sees("goSkinInfo"));
}

// A merged skin can't be enchanted any more. The worn one keeps its new level when the window
// closes.
TEST_F(Skins, UpdateTheSelectionAfterAChange) {
  State(R"({"items": {"10701001": 3, "10704001": 1, "10104137": 15000}})");
  auto window = Open(3);
  ASSERT_TRUE(play.Tap("panelEnchantSkin/btnSelect"));
  Turn(*window, 1);
  List<std::string> ids;
  for (auto& skin : window->panelComposeSkins->skins)
    if (skin->code == 10701001) ids.Add(skin->_id);
  window->panelComposeSkins->Combine(ids);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupComposeSkin"); }));
  ASSERT_TRUE(play.Tap("PopupComposeSkin/btnOk"));
  Settle(*window);
  Turn(*window, 3);
  EXPECT_FALSE(window->panelEnchantSkin->selectedItem);
  const auto own = window->panelEnchantSkin->skins.back();
  APIService::SkinEquip(own->_id);
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupSkin"); }));
  play.For(1);
  window = Open(3);
  APIService::EnchantSkin(own->_id);
  ASSERT_TRUE(play.Until([&] { return window->oldSkinEnchant == 1; }));
  Core::ui()->ClearPopups();
  play.For(1);
  EXPECT_EQ(Castle()->occupied->skinEnchantLevel, 1);
}

// The player may look at the list of skins before the chain has confirmed the transfer.
TEST_F(Skins, MoveToTheWalletWhileTheListIsOpen) {
  play.Tell("wallet");
  auto asked = [&](const char* path) {
    return play.Until(
        [&] { return play.Tell("requests", Json::Object().Set("path", path)).Count() > 0; });
  };
  // the first query gives the kingdom a skin that can be transferred
  APIService::NftSkinList(true);
  ASSERT_TRUE(asked("/nft/skin/list"));
  auto window = Open();
  ASSERT_TRUE(window);
  const auto& skins = window->panelSkins->skins;
  ASSERT_EQ(skins.Count(), 2);
  window->panelSkins->lstSkins->Select(1);
  APIService::NftSkinTake("metamask", skins[1]->_id);
  ASSERT_TRUE(asked("/nft/skin/take"));
  play.Tell("sign");
  WalletManager::outsideAt = clock::Now();
  EXPECT_TRUE(play.Until([&] { return skins.Count() == 1; }));
  EXPECT_EQ(window->panelSkins->selectedItem->code, -1) << "the castle tries on what it has";
  EXPECT_EQ(Worn(), 0);
}

TEST_F(Skins, OfNeighboursAreShown) {
  Ref<FieldObject> dressed;
  for (auto& [id, fo] : Grid::foIdMap)
    if (fo->IsKingdom() && fo->occupied->skin && fo->occupied->skinEnchantLevel) dressed = fo;
  ASSERT_TRUE(dressed);
  Data()->fieldTasks.Add(Make<TaskData>());  // troops are on the map
  PanelFieldTask::instance->Render();
  auto& menu = FieldMenu::instance;
  for (const Vec2 size : {Vec2{1920, 1080}, {1440, 1080}, {2400, 1080}, {1080, 1080}, {1080, 1920}})
    for (float below : {0.f, 400.f}) {  // the castle is in the middle, or just above the chat
      const std::string name =
          std::to_string(int(size.x)) + "x" + std::to_string(int(size.y)) + (below ? "_below" : "");
      SCOPED_TRACE(name);
      Screen::ResizeWindow(int(size.x), int(size.y));
      play.For(0.5);
      TapObject(dressed);
      auto map = FieldControl::instance;
      map->SetPos(map->node()->position() - Vec3{0, below, 0});
      menu->Set({float(dressed->x()), float(dressed->y())});
      play.For(0.5);
      Menu("SkinInfo");
      ASSERT_TRUE(play.Until([&] { return play.Sees("panelSkinTooltip"); }));
      auto tooltip = Core::ui()->Get<PanelSkinTooltip>();
      ASSERT_TRUE(play.Until([&] { return tooltip && tooltip->item; }));
      play.For(0.5);
      play.Picture("skin_info_" + name);
      EXPECT_EQ(tooltip->item->code, dressed->occupied->skin);
      for (auto& button : menu->node()->AllHereOrBelow<Button>()) {
        const auto hits = pointer::Under(Screen::ToPixels(button->node()->WorldRect().center()));
        EXPECT_TRUE(!hits.empty() && hits[0]->IsSameOrBelow(button->node()))
            << button->node()->name;
        for (const Node* panel : {tooltip->node()->Child(0), tooltip->btnHide.get()})
          EXPECT_FALSE(!button->node()->IsSameOrBelow(tooltip->node()) &&
                       button->node()->WorldRect().Overlaps(panel->WorldRect()))
              << button->node()->name;
      }
      ASSERT_TRUE(play.Tap("panelSkinTooltip/btnHide"));
      play.For(0.3);
      EXPECT_FALSE(play.Sees("panelSkinTooltip"));
      menu->Hide();
    }
  Screen::ResizeWindow(1920, 1080);
}

}  // namespace
}  // namespace ostravel
