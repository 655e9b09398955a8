// Requests have the names and the order that the server expects.
#include "engine/data/mapper.h"
#include "net/api_account.h"
#include "net/api_alliance.h"
#include "net/api_items.h"
#include "net/api_march.h"
#include "net/api_packages.h"
#include "net/api_shop.h"
#include "net/api_tokens.h"
#include "net/api_wallet.h"
#include "net/api_worlds.h"
#include "net/network.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui.h"
#include "wire.h"

namespace ostravel {

using Api = Wire;

// A mutation that is sent as a query could pay twice, so the compiler refuses it.
template <auto kRequest>
constexpr bool kIsQuery = requires(UI& screen) {
  screen.Query({}, kRequest, &UI::Render);
};
template <auto kRequest>
constexpr bool kIsMutation = requires(UI& screen) {
  screen.Mutate(kRequest, &UI::Render);
};
static_assert(kIsQuery<&APIService::GetWalletInfo> && !kIsMutation<&APIService::GetWalletInfo>);
static_assert(kIsMutation<&APIService::VIPClaim> && !kIsQuery<&APIService::VIPClaim>);
static_assert(!std::is_invocable_v<decltype(Network::Coalesce), APIService::Mutation>);
static_assert(!std::is_invocable_v<decltype(Network::RetryUntilAnswered), APIService::Mutation>);

TEST_F(Api, SendsTheExpectedMembers) {
  constexpr int64_t kLarge = 9007199254740993;  // can't be represented as a floating-point number
  auto troop = Make<TroopsData>(50100101, 900);
  troop->select = 20;
  auto flag = Read<AllianceFlagData>(Json::Parse(R"({"backShape":0,"patternShape":3})"));
  const struct {
    std::function<void()> ask;
    const char *path, *says;
  } cases[] = {
      {[] { APIService::GetWalletInfo(); }, "/auth/wallet/info", "{}"},
      {[] { APIService::CallbackItemUpdate("item/use", 10101001, 3); }, "/auth/analytics",
       R"({"url":"item/use","param":"10101001|3"})"},
      {[] { APIService::DsaPledging(kLarge); }, "/kingdom/dsavip/pledging",
       R"({"amount":9007199254740993})"},
      {[] { APIService::NftDstExchange("", kLarge); }, "/nft/dst/exchange",
       R"({"amount":9007199254740993})"},
      {[] { APIService::Teleport(7, 8, 1); }, "/field/teleport", R"({"loc":[12,7,8],"type":1})"},
      {[&] {
         APIService::MarchStart("", 5, {12, 7, 8}, {troop});
       },
       "/field/march/start", R"({"fromId":"","marchType":5,"toLoc":[12,7,8]})"},
      {[&] { APIService::AllianceCreate("TAG", "Name", "", flag, "en", 1, 0); }, "/alliance/create",
       R"({"tag":"TAG","name":"Name","desc":"","langCode":"en",)"
       R"("flag":{"backShape":0,"patternShape":3},)"
       R"("option":{"allowType":1,"minPower":0,"minLevel":1},"nftIndex":0})"},
      {[] { APIService::ItemUse(1, 2); }, "/item/use", R"({"code":1,"amount":2})"},
      {[] { APIService::ItemUse(1, 2, ""); }, "/item/use", R"({"code":1,"amount":2,"param":""})"},
      {[] { APIService::PkgPurchaseConfirm("osv_pkg_05", "t"); }, "/pkg/purchase/confirm",
       R"({"payCode":"osv_pkg_05","token":"t","costCode":5})"},
  };
  for (const auto& c : cases) {
    c.ask();
    Step();
    Json said = Json::Parse(Take(c.path).form());
    if (Json troops = said["marchTroops"]) {
      EXPECT_EQ(troops.Count(), 1);
      EXPECT_EQ(troops[0]["amount"].Int(), 20);
      said.Remove("marchTroops");
    }
    EXPECT_EQ(said.Serialize(), c.says);
  }
}

}  // namespace ostravel
