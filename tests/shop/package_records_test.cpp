// Records of offers.
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "harness/basic.h"
#include "state/shop_records.h"
#include "ui/list_view.h"

namespace ostravel {

class TestOffer : public Item {
 public:
  int drawn = 0;
  void Render() override { drawn++; }
};
FIELDS(TestOffer, Item)

TEST(Packages, AreNotFreeByMistake) {
  const struct {
    int costCode;
    std::optional<float> price;
  } cases[] = {{0, 0.f}, {1, 0.99f}, {9, 499.99f}, {10, std::nullopt}, {-1, std::nullopt}};
  for (auto& c : cases) {
    auto package = Make<PkgData>();
    package->costCode = c.costCode;
    EXPECT_EQ(package->price(), c.price) << c.costCode;
  }
}

TEST(Packages, ShowAPendingPurchase) {
  auto offer = Read<KingdomPkgData>(Json::Parse(R"({"_id": "a", "status": 0, "node": {}})"));
  offer->SetStatus(1);
  EXPECT_EQ(offer->status, 1);
  Ptr<Node> row = Node::Create("row");
  auto* shown = row->Add<TestOffer>();
  offer->draw = Handler(shown, &TestOffer::Render);
  offer->SetStatus(0);
  EXPECT_EQ(row->Get<TestOffer>()->drawn, 1);
  row->Destroy();
  loop::Frame(0.1);
  offer->SetStatus(1);
  EXPECT_EQ(offer->status, 1);
}

TEST(Packages, ComeWithTheCaravanToo) {
  auto caravan = Read<CaravanData>(Json::Parse(R"({"_id": "c", "time": 14400, "items": [
      {"_id": "i", "code": 10101013, "amount": 3, "costItemCode": 10100005, "cost": 40}]})"));
  EXPECT_EQ(caravan->items[0]->code, 10101013);
  EXPECT_EQ(caravan->items[0]->amount, 3);
  EXPECT_EQ(caravan->items[0]->cost, 40);
}

}  // namespace ostravel
