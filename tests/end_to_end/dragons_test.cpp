// Dragons: moving them from the wallet into the nest, and using them there.
#include <set>

#include "cards/node_drago.h"
#include "chain/drago_soul.h"
#include "chain/panel_nft_drago.h"
#include "chain/popup_drago_enchant_info.h"
#include "chain/popup_drago_info.h"
#include "chain/popup_drago_manage.h"
#include "chain/popup_drago_nest.h"
#include "chain/popup_drago_resource_mint.h"
#include "end_to_end/on_map.h"
#include "engine/draw/screen.h"
#include "engine/host/host.h"
#include "engine/ui/pointer.h"
#include "march/popup_field_march.h"
#include "net/api_dragons.h"
#include "net/api_wallet.h"
#include "profile/popup_kingdom_profile.h"
#include "services/core.h"
#include "state/chain_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/march_object.h"
#include "state/profile_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Dragons : OnMap {
  static constexpr int kNest = 10;
  bool outside = false;
  void SetUp() override {
    outside ? OnMap::SetUp() : InCity::SetUp();
    dynamic_cast<DesktopHost&>(TheHost()).open_links = false;
    State(R"({"buildings": {"10": [40100110, 16]}, "resources": [15000000, 0, 0, 0],
              "items": {"10104140": 5000, "10104137": 5000000}})");
    ASSERT_TRUE(play.Until([] { return bool(At(kNest)); }));
    play.For(1);
  }
  void TearDown() override { play.Tell("calm"); }

  bool Comes(const std::string& what) {
    const bool came = play.Until([&] { return play.Sees(what); });
    play.For(0.7);
    return came;
  }
  // Moves dragons into the nest without a window.
  void House(int count) {
    play.Tell("wallet");
    List<Ref<DragoData>> all;
    APIService::GetNftDragoList();
    play.For(0.5);
    auto window = Core::ui()->Open<PopupDragoManage>();
    window->SetInfo(kNest);
    ASSERT_TRUE(play.Until([&] { return window->walletDragos.Count() >= 10; }));
    for (int i = 0; i < count; i++) {
      APIService::JoinDragoLair(window->walletDragos[i]->_id);
      ASSERT_TRUE(play.Until([&] { return window->dragos.Count() == i + 1; }));
    }
    Core::ui()->ClearPopups();
    play.For(0.7);
  }
  void Sign(const char* how) {
    play.Tell("sign", Json::Object().Set("how", how));
    play.For(1);
  }
};

TEST_F(Dragons, MoveBetweenWalletAndNest) {
  Open(kNest, "DragoManage", "PopupDragoManage");
  ASSERT_TRUE(Comes("panelUnlinked/btnLinkWallet"));
  play.Picture("dragons_unlinked");
  play.Tell("wallet");
  APIService::GetWalletInfo();
  ASSERT_TRUE(Comes("lstWalletDrago/NodeDrago"));
  play.For(1);
  play.Picture("dragons_wallet");
  auto window = Core::ui()->Get<PopupDragoManage>();
  EXPECT_EQ(window->walletDragos.Count(), 10) << "the egg stays outside";

  // A late reply, a refusal and a lost reply.
  const struct {
    const char* how;
    Json what;
    int housed;
  } steps[] = {{"refuse", Json::Parse(R"({"code":"invalid_drago_status"})"), 0},
               {"late", Json(1500), 1},
               {"unheard", Json(true), 2}};
  for (auto& [how, what, housed] : steps) {
    ASSERT_TRUE(play.Tap("lstWalletDrago/NodeDrago"));
    ASSERT_TRUE(Comes("PopupDragoInfo/btnNest")) << how;
    if (housed == 1) play.Picture("dragon_card");
    play.Answer("/drago/lair/join", how, what);
    ASSERT_TRUE(play.Tap("PopupDragoInfo/btnNest"));
    EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupDragoInfo"); })) << how;
    EXPECT_TRUE(play.Until([&] { return window->dragos.Count() == housed; })) << how;
    play.For(2);
    EXPECT_EQ(window->lstWalletDrago->items.Count(), 10 - housed) << how;
    EXPECT_EQ(play.Sees("PopupMessage"), housed == 0) << "a refusal tells why";
    if (housed == 0) play.Tap("PopupMessage/btnYes");
    play.For(0.7);
  }
  play.Picture("dragons_housed");
  ASSERT_TRUE(play.Tap("lstDrago/NodeDrago"));
  ASSERT_TRUE(Comes("PopupDragoInfo/btnWallet"));
  ASSERT_TRUE(play.Tap("PopupDragoInfo/btnWallet"));
  EXPECT_TRUE(play.Until([&] { return window->dragos.Count() == 1; }));
}

TEST_F(Dragons, MoveIntoAnUpgradedNest) {
  State(R"({"buildings": {"10": [40100110, 1]}})");
  House(2);
  Open(kNest, "DragoManage", "PopupDragoManage");
  auto window = Core::ui()->Get<PopupDragoManage>();
  ASSERT_TRUE(
      play.Until([&] { return window->dragos.Count() == 2 && !window->walletDragos.empty(); }));
  play.For(0.7);
  ASSERT_TRUE(play.Tap("lstWalletDrago/NodeDrago"));
  ASSERT_TRUE(Comes("PopupDragoInfo/btnNest"));
  State(R"({"buildings": {"10": [40100110, 16]}})");
  ASSERT_TRUE(play.Until([&] { return window->availableSlot > 2; }));
  ASSERT_TRUE(play.Tap("PopupDragoInfo/btnNest"));
  EXPECT_TRUE(play.Until([&] { return window->dragos.Count() == 3; }));
}

// The guards are shown in the nest even if the window was closed before the reply.
TEST_F(Dragons, GuardTheCityAfterTheWindowWasClosed) {
  const std::pair<const char*, Json> answers[] = {{"late", 200}, {"unheard", true}};
  House(2);
  for (int i = 0; i < 2; i++) {
    Open(kNest, "DragoNest", "PopupDragoNest");
    ASSERT_TRUE(Comes("PanelDragoNest/lstDrago"));
    Find<PanelDragoNest>()->lstDrago->Select(i);
    play.Answer("/drago/lair/defense/in", answers[i].first, answers[i].second);
    ASSERT_TRUE(play.Tap("PanelDragoNest/btnEquip"));
    Core::ui()->ClearPopups();
    EXPECT_TRUE(play.Until([&] { return Data()->GetDefenceDragos().Count() == i + 1; }, 10))
        << answers[i].first;
  }
}

TEST_F(Dragons, GuardTheCityUpToTheLimit) {
  House(5);
  Open(kNest, "DragoNest", "PopupDragoNest");
  ASSERT_TRUE(Comes("PanelDragoNest/btnEquip"));
  auto nest = Find<PanelDragoNest>();
  EXPECT_EQ(nest->availableSlot, 3);
  for (int i = 0; i < 3; i++) {
    nest->lstDrago->Select(i);
    ASSERT_TRUE(play.Tap("PanelDragoNest/btnEquip"));
    ASSERT_TRUE(play.Until([&] { return nest->defenceDragos.Count() == i + 1; }));
    play.For(0.5);
  }
  play.For(1);
  play.Picture("dragons_guard");
  nest->lstDrago->Select(3);
  ASSERT_TRUE(play.Tap("PanelDragoNest/btnEquip"));
  play.For(1);
  EXPECT_EQ(nest->defenceDragos.Count(), 3);
  nest->lstDrago->Select(0);
  ASSERT_TRUE(play.Tap("PanelDragoNest/btnUnequip"));
  EXPECT_TRUE(play.Until([&] { return nest->defenceDragos.Count() == 2; }));
  play.For(0.5);
  // When the selected dragon leaves the nest, the next one is selected.
  nest->lstDrago->Select(3);
  const std::string chosen = nest->dragos[3]->_id, next = nest->dragos[4]->_id;
  const std::pair<std::string, std::string> leaves[] = {{nest->dragos[0]->_id, chosen},
                                                        {chosen, next}};
  for (const auto& [who, stays] : leaves) {
    const int left = nest->dragos.Count() - 1;
    APIService::LeaveDragoLair(who);
    ASSERT_TRUE(play.Until([&] { return nest->dragos.Count() == left; }));
    EXPECT_EQ(nest->selectDrago->_id, stays);
  }
  ASSERT_TRUE(play.Tap("PanelDragoNest/btnBoost"));
  ASSERT_TRUE(Comes("PopupDragoBooster"));
  play.Picture("dragon_booster");
}

TEST_F(Dragons, AreFusedOrExtracted) {
  House(7);
  Open(kNest, "DragoNest", "PopupDragoNest");
  ASSERT_TRUE(play.Tap("PopupDragoNest/objTab[1]"));
  ASSERT_TRUE(Comes("PanelDragoFusion/btnSelect"));
  auto fusion = Find<PanelDragoFusion>();
  auto have = [] { return Data()->GetNumItem(10104140); };
  auto choose = [&](int row) {
    fusion->lstDrago->Select(row);
    ASSERT_TRUE(play.Tap("PanelDragoFusion/btnSelect"));
    // The second tap of a double tap hits the button that appeared there.
    const Vec2 at = Screen::ToPixels(fusion->btnCancel->WorldRect().center());
    pointer::QueuePress(0, at);
    play.For(0.05);
    pointer::QueueRelease(0, at);
    EXPECT_TRUE(fusion->selectDrago);
    play.For(0.5);
  };
  choose(0);
  play.Picture("dragon_fusion");
  ASSERT_TRUE(play.Tap("PanelDragoFusion/btnEnchantInfo"));
  ASSERT_TRUE(Comes("PopupDragoEnchantInfo"));
  play.Picture("dragon_gains");
  auto gains = Core::ui()->Get<PopupDragoEnchantInfo>()->lstEnchantInfo[0]->traLevelInfos;
  EXPECT_NE(UI::GetText(gains->Child(1)->HereOrBelow<Text>()).find("3.5%"), std::string::npos)
      << "as its guards' list says: 3.45, rounded";
  ASSERT_TRUE(play.Tap("PopupDragoEnchantInfo/btnOk"));
  play.For(0.7);
  // Tries until both outcomes have occurred. Each attempt is paid once, even if replies are lost.
  std::set<std::string> outcomes;
  for (int i = 0; i < 30 && outcomes.size() < 2; i++) {
    if (!fusion->selectDrago) choose(5);
    const int before = have(), price = 5 * (fusion->selectDrago->fusion + 1);
    ASSERT_TRUE(play.Tap("PanelDragoFusion/btnFusion"));
    ASSERT_TRUE(Comes("PopupDragoInfo/btnOk"));
    EXPECT_EQ(before - have(), price);
    const std::string title = UI::GetText(Core::ui()->Get<PopupDragoInfo>()->txtTitle);
    if (outcomes.insert(title).second) play.Picture("dragon_fused_" + std::to_string(i));
    ASSERT_TRUE(play.Tap("PopupDragoInfo/btnOk"));
    play.For(0.7);
  }
  EXPECT_EQ(outcomes.size(), 2u);
  choose(0);
  const int before = have();
  play.Answer("/drago/fusion", "unheard", true);
  ASSERT_TRUE(play.Tap("PanelDragoFusion/btnFusion"));
  ASSERT_TRUE(play.Until([&] { return have() < before; }));
  play.For(2);
  EXPECT_FALSE(play.Sees("PopupDragoInfo")) << "nobody knows how it went";

  ASSERT_TRUE(play.Tap("PopupDragoNest/objTab[2]"));
  ASSERT_TRUE(Comes("PanelDragoExtraction/btnSelect"));
  auto soul = Find<PanelDragoExtraction>();
  const int owned = soul->dragos.Count();
  EXPECT_LT(owned, 7) << "those on the other network can't";
  for (const char* how : {"cancel", "fail", "sign"}) {
    const int had = have();
    if (!soul->selectDrago) {
      soul->lstDrago->Select(0);
      ASSERT_TRUE(play.Tap("PanelDragoExtraction/btnSelect"));
      play.For(0.5);
      play.Picture("dragon_soul");
    }
    ASSERT_TRUE(play.Tap("PanelDragoExtraction/btnExtraction"));
    ASSERT_TRUE(Comes("PopupExtraction"));
    play.Picture("dragon_extraction");
    ASSERT_TRUE(play.Tap("PopupExtraction/btnOK"));
    ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
    ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
    ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupExtraction"); }));
    Sign(how);
    if (std::string(how) == "sign") {
      EXPECT_TRUE(play.Until([&] { return have() > had && soul->dragos.Count() == owned - 1; }));
    } else {
      play.For(2);
      EXPECT_EQ(have(), had) << how;
    }
  }
  // When another dragon leaves the nest, the selection stays.
  soul->lstDrago->Select(1);
  auto marked = [&] { return soul->lstDrago->selectedItem->GetData<DragoData>()->_id; };
  const std::string id = marked();
  APIService::LeaveDragoLair(soul->dragos[0]->_id);
  ASSERT_TRUE(play.Until([&] { return soul->dragos.Count() == owned - 2; }));
  EXPECT_EQ(marked(), id);

  while (!soul->dragos.empty()) {
    const int left = soul->dragos.Count() - 1;
    APIService::LeaveDragoLair(soul->dragos[0]->_id);
    ASSERT_TRUE(play.Until([&] { return soul->dragos.Count() == left; }));
  }
  play.For(0.5);
  play.Picture("dragon_no_soul");
  EXPECT_EQ(play.TextOf("PanelDragoExtraction/txtNone"),
            "Only dragons on Polygon can give their soul.")
      << "others still live there";
}

TEST_F(Dragons, PackResourcesForTheWallet) {
  House(3);
  Open(kNest, "DragoMint", "PopupDragoResourceMint");
  ASSERT_TRUE(Comes("PopupDragoResourceMint/lstDrago/NodeDrago"));
  auto window = Core::ui()->Get<PopupDragoResourceMint>();
  window->lstDrago->Select(0);
  play.For(0.5);
  play.Picture("dragon_work");
  EXPECT_FALSE(play.Sees("lstMint[1]/txtFree")) << "another one would take the first one's place";
  play.Answer("/nft/item/getDragoMintInfo", "members",
              Json::Parse(R"({"reducePercentage": 1.05})"));
  ASSERT_TRUE(play.Tap("lstMint[0]/btnMint"));
  ASSERT_TRUE(Comes("PopupDragoResourceMintInfo"));
  auto order = Core::ui()->Get<PopupDragoResourceMintInfo>();
  ASSERT_TRUE(play.Until([&] { return bool(order->data); }));
  play.For(0.5);
  play.Picture("dragon_order");
  EXPECT_EQ(play.TextOf("PopupDragoResourceMintInfo/txtMintTime"), "5% faster");
  for (int amount : {1, 0}) {
    ASSERT_TRUE(play.Tap("PopupDragoResourceMintInfo/nodeItems[" + std::to_string(amount) + "]"));
    EXPECT_EQ(order->amountIdx, amount);
  }
  auto& food = Data()->kingdom->resources[0];
  const std::string shown = "PopupDragoResourceMintInfo/txtResources[1]";
  State(R"({"resources": [15000000, 1234, 0, 0]})");
  EXPECT_TRUE(play.Until([&] { return play.TextOf(shown) == "1234"; })) << "troops bring some";
  play.Answer("/nft/item/prepareDragoMint", "refuse",
              Json::Parse(R"({"code":"invalid_drago_status"})"));
  ASSERT_TRUE(play.Tap("PopupDragoResourceMintInfo/btnMint"));
  ASSERT_TRUE(Comes("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(0.7);
  EXPECT_TRUE(play.Sees("PopupDragoResourceMintInfo"));
  ASSERT_TRUE(play.Tap("PopupDragoResourceMintInfo/btnMint"));
  ASSERT_TRUE(Comes("lstMint[0]/btnCancel"));
  EXPECT_EQ(food, 5000000);
  EXPECT_FALSE(window->selectDragoData) << "it works already";
  EXPECT_FALSE(window->lstDrago->selectedItem);
  EXPECT_TRUE(play.Sees("lstMint[1]/txtFree"));
  play.Picture("dragon_works");
  ASSERT_TRUE(play.Tap("lstMint[0]/btnCancel"));
  ASSERT_TRUE(Comes("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return window->mintInfo.empty() && food == 15000000; }));

  window->lstDrago->Select(1);
  ASSERT_TRUE(Comes("lstMint[0]/btnMint"));
  ASSERT_TRUE(play.Tap("lstMint[0]/btnMint"));
  ASSERT_TRUE(Comes("PopupDragoResourceMintInfo/btnMint"));
  order = Core::ui()->Get<PopupDragoResourceMintInfo>();
  ASSERT_TRUE(play.Until([&] { return order->data && !order->IsLoading(); }));
  play.Answer("/nft/item/prepareDragoMint", "unheard", true);
  ASSERT_TRUE(play.Tap("PopupDragoResourceMintInfo/btnMint"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupDragoResourceMintInfo"); }))
      << "a dragon at work can't begin again";
  ASSERT_TRUE(Comes("lstMint[0]/btnCancel"));
  ASSERT_TRUE(play.Tap("lstMint[0]/btnCancel"));
  ASSERT_TRUE(Comes("PopupMessage/btnYes"));
  State(R"({"packed": true})");
  APIService::GetDragoMintList();
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupMessage"); })) << "its work is done";
  for (const char* how : {"cancel", "fail", "sign"}) {
    ASSERT_TRUE(Comes("lstMint[0]/btnClaim")) << how;
    if (std::string(how) == "cancel") play.Picture("dragon_packed");
    ASSERT_TRUE(play.Tap("lstMint[0]/btnClaim"));
    ASSERT_TRUE(Comes("PopupWallet/NodeWallet"));
    ASSERT_TRUE(play.Tap("PopupWallet/NodeWallet"));
    play.For(1);
    Sign(how);
  }
  APIService::GetDragoMintList();
  EXPECT_TRUE(play.Until([&] { return window->mintInfo.empty(); }));
}

TEST_F(Dragons, AreShownInTheWalletWithTheirEggs) {
  play.Tell("wallet");
  ASSERT_TRUE(play.Tap("panelProfile"));
  ASSERT_TRUE(play.Tap("PopupKingdomProfile/objTab[1]"));
  ASSERT_TRUE(Comes("panelLinked/btnNFTs[1]"));
  ASSERT_TRUE(play.Tap("panelLinked/btnNFTs[1]"));
  ASSERT_TRUE(Comes("PanelNFTDrago/NodeNFTDrago"));
  play.For(1);
  play.Picture("dragons_nft");
  EXPECT_EQ(Find<PanelNFTDrago>()->lst->items.Count(), 11);
}

struct FlyingDragons : Dragons {
  FlyingDragons() { outside = isAlone = true; }
};

TEST_F(Dragons, UpdateTheirStatusWhenTheyStartAndStopWorking) {
  House(1);
  const auto& dragons = SessionState<ChainState>()->dragos;
  ASSERT_EQ(dragons.Count(), 1);
  const std::string id = dragons[0]->_id;
  const auto becomes = [&](int status) {
    return play.Until([&] { return dragons[0]->lair->status == status; }, 5);
  };
  APIService::PrepareDragoMint(id, 10101021);
  EXPECT_TRUE(becomes(Consts::DragoLairStatus::mint));
  APIService::CancelDragoMint(id);
  EXPECT_TRUE(becomes(Consts::DragoLairStatus::joined));
}

TEST_F(FlyingDragons, JoinMarchesAndGainExperience) {
  House(1);
  auto orc = Nearest([](auto& fo) { return fo.code == 20200101 && fo.level == 1; });
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
  auto march = Find<PopupFieldMarch>();
  ASSERT_TRUE(play.Tap("PopupFieldMarch/objTopTab[1]"));
  ASSERT_TRUE(play.Until([&] { return march->lstDrago->items.Count() == 1; }));
  play.For(0.5);
  march->lstDrago->Select(0);
  play.For(0.7);
  play.Picture("dragon_march");
  const Rect cross = march->selectDrago->goCancel->WorldRect();
  EXPECT_TRUE(march->lstTroops->node()->WorldRect().Contains({cross.x, cross.top()}))
      << "a part of its cross is cut off";
  const int before = march->dragos[0]->xp;
  auto& tasks = Data()->fieldTasks;
  auto where = [] {
    auto& all = SessionState<ChainState>()->dragos;
    return all.empty() ? -1 : all[0]->lair->status;
  };
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Until([&] { return !tasks.empty(); }));
  APIService::GetDragoLairList();
  EXPECT_TRUE(play.Until([&] { return where() == 3; }));
  play.For(1);
  play.Picture("dragon_flies");
  Core::ui()->Open<PopupDragoManage>()->SetInfo(kNest);
  ASSERT_TRUE(Comes("lstDrago/NodeDrago"));
  ASSERT_TRUE(play.Tap("lstDrago/NodeDrago"));
  ASSERT_TRUE(Comes("PopupDragoInfo/btnWallet"));
  ASSERT_TRUE(play.Until([&] { return tasks.empty(); }, 60));
  EXPECT_TRUE(play.Until([&] { return where() == 1; }));
  EXPECT_TRUE(play.Until([] { return Find<PopupDragoManage>()->dragos[0]->lair->status == 1; }));
  EXPECT_GT(SessionState<ChainState>()->dragos[0]->xp, before);
  ASSERT_TRUE(play.Tap("PopupDragoInfo/btnWallet"));
  EXPECT_TRUE(play.Until([] { return Find<PopupDragoManage>()->dragos.empty(); }))
      << "its card knows that it is home";
}

}  // namespace
}  // namespace ostravel
