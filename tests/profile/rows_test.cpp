// Pictures of kingdoms, and rows for facts and abilities.
#include "state/rows.h"

#include "cards/node_profile_img.h"
#include "cards/node_stat.h"
#include "cards/panel_stat_list.h"
#include "cards/treasures.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "harness/stage.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "profile/node_ability.h"
#include "profile/panel_treasure.h"
#include "profile/popup_skill_info.h"
#include "profile/popup_treasure.h"
#include "profile/popup_treasure_info.h"
#include "services/connect.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/list_view.h"
#include "ui/popup_message.h"
#include "ui/tooltips.h"

namespace ostravel {
namespace {

struct Asked : HttpClient {
  std::string url;
  Ref<HttpTask> Send(HttpRequest request, Done) override {
    url = request.url;
    return nullptr;
  }
};

struct ProfileRows : Stage {
  ProfileRows() {
    SetHttp(server);
    Consts::Connect::URL->s3 = "https://s3/";
    Consts::Connect::URL->api = "https://api";
    Core::res()->urls.clear();
  }
  ~ProfileRows() override { SetHttp(nullptr); }
  std::shared_ptr<Asked> server = std::make_shared<Asked>();
};

}  // namespace

// Rows are reused for other kingdoms while pictures are loading.
TEST_F(ProfileRows, DontShowAnotherKingdomsPicture) {
  const std::pair<int, const char*> cases[] = {
      {0, "https://s3/images/face/k%2F1"},
      {1000000, "https://s3/img/avatar/nft_project_1.png"},
      {1000001, "https://api/nft/avatar/1/1"},
      {1000000005, "https://api/nft/avatar/1000/5"},
      {1005000000, "https://s3/img/avatar/nft_project_1000.png"}};
  auto face = Core::res()->Instant<NodeProfileImg>(FindNode("View"));
  for (auto& [code, url] : cases) {
    face->SetData(4, "k/2", false);
    face->SetData(code, "k/1", false);
    Pass(0.02);
    EXPECT_EQ(face->imgFace->sprite()->name, "photo_1") << "until it is there";
    EXPECT_EQ(server->url, url);
  }
}

// The visible alpha of a picture, including its parents.
static float Light(const Node* node) {
  float light = node->Get<Image>()->color().a;
  for (; node; node = node->parent())
    if (auto* group = node->Get<Group>()) light *= group->alpha();
  return light;
}

TEST_F(ProfileRows, ShowAStarForEachLevelOfATreasure) {
  ReadInto(R"({"item": [{"code": 10505001, "item_type": 5, "grade": 5}]})", ClassOf<Table>(),
           Table::instance.get());
  for (int level : {1, 4, 5}) {
    auto treasure = Read<ItemData>(Json::Parse(R"({"code": 10505001, "amount": 1})"));
    treasure->level = level;
    auto card = Core::ui()->Popup<PopupTreasureInfo>();
    card->SetInfo(treasure);
    Pass(0.5);
    int lit = 0;
    for (auto& star : card->imgMasterBonusStar) lit += Light(star.get()) > 0.9f;
    EXPECT_EQ(lit, level);
    Picture("treasure_stars" + std::to_string(level));
    card->Hide();
    Frames(2);
  }
}

// The animation of a new star takes a second. A tap during it must not upgrade to a sixth level.
TEST_F(ProfileRows, OfferNoUpgradeAboveTheHighestLevel) {
  ReadInto(R"({"item": [{"code": 10501001, "item_type": 5, "grade": 1, "ability_1": 1}],
               "pskill": [{"code": 1, "ability": 11}]})",
           ClassOf<Table>(), Table::instance.get());
  auto with = [](int level, int stars) {
    auto treasure = Read<ItemData>(Json::Parse(R"({"_id": "t", "code": 10501001, "amount": 1})"));
    treasure->skillLevel = {level, 0};
    treasure->level = stars;
    return treasure;
  };
  Data()->treasures = {with(4, 0)};
  auto card = Core::ui()->Popup<PopupTreasureInfo>();
  card->SetInfo(Data()->treasures[0]);
  Pass(0.5);
  auto* power = dynamic_cast<NodeTreasureAbility*>(card->lstTreasureBoost->items[0].get());
  EXPECT_TRUE(power->btnUpgrade->active());
  auto update = Make<ItemUpdate>();
  update->item = with(5, 1);
  Data()->ItemUpdate(update);
  EventManager::TriggerEvent("s/item/update", "s/item/update", JSONObject());
  EXPECT_FALSE(power->btnUpgrade->active());
}

// The reply to the mutation may come first, before the state has changed.
TEST_F(ProfileRows, SumTheBonusesOfEquippedTreasures) {
  Begin("en");
  Node::Create("Network")->Add<Network>();
  ReadInto(R"({"item": [{"code": 10501001, "item_type": 5, "grade": 1, "ability_1": 1}],
               "pskill": [{"code": 1, "ability": 11, "ability_type": 1, "level_value_4": 4,
                           "level_value_5": 5}],
               "ability": [{"ability": 11, "icon": "icon40_march"}]})",
           ClassOf<Table>(), Table::instance.get());
  auto data = Data();
  auto with = [](int level) {
    auto treasure = Read<ItemData>(Json::Parse(R"({"_id": "t", "code": 10501001, "amount": 1})"));
    treasure->skillLevel = {level};
    return treasure;
  };
  data->treasures = {with(4)};
  data->equippedTreasures = {Make<EquippedTreasureData>()};
  data->equippedTreasures[0]->item = data->treasures[0];
  auto panel = Core::ui()->Popup<PopupTreasure>()->panelTreasure;
  Frames(2);
  panel->RefreshTreasureList(true);
  Frames(2);
  auto brings = [&] {
    return UI::GetText(panel->abilityInfo->lstView->Get<NodeAbility>(0)->txtValue);
  };
  EXPECT_EQ(brings(), " +4");
  EventManager::TriggerEvent("/kingdom/treasure/skill/upgrade", "/kingdom/treasure/skill/upgrade",
                             Json::Parse(R"({"result": true})"));
  auto update = Make<ItemUpdate>();
  update->item = with(5);
  data->ItemUpdate(update);
  EventManager::TriggerEvent("s/item/update", "s/item/update", JSONObject());
  Frames(2);
  EXPECT_EQ(brings(), " +5");
}

TEST_F(ProfileRows, ShowTheRemainingTimeOfASkill) {
  ReadInto(R"({"askill": [{"code": 10031, "level": 1, "duration": 60, "ability_1": 11}]})",
           ClassOf<Table>(), Table::instance.get());
  Data()->kingdom = Make<KingdomData>();
  auto skill = Read<SkillData>(
      Json::Parse(R"({"code": 10031, "level": 1, "endTime": "2999-01-01T00:00:00.000Z"})"));
  auto card = Core::ui()->Popup<PopupSkillInfo>();
  card->SetInfo(skill, nullptr);
  Pass(0.5);
  const auto lasts = [&] { return UI::GetText(card->lstAbility->Get<NodeStat>(1)->txtValue); };
  const std::string works = lasts();
  skill->endTime = {};
  Pass(0.5);
  EXPECT_LT(lasts().size(), works.size()) << "no last second stays behind";
}

// A curse would end the player's own shield, so a protected target is refused first.
TEST_F(ProfileRows, ConfirmOnlyCursesThatWork) {
  auto me = Data()->kingdom = Make<KingdomData>();
  me->boost = Make<Boost>();
  me->boost->total.Add({Consts::AbilityCode::kingdom_shield, 1, 1});
  auto skill = Make<SkillData>();
  skill->code = Consts::A_SkillCode::meteorStrike;
  skill->level = 1;
  auto castle = Make<FieldObject>();
  castle->occupied = Make<Occupied>();
  castle->occupied->shield = 1;
  auto card = Core::ui()->Popup<PopupSkillInfo>();
  card->SetInfo(skill, castle);
  for (const bool asks : {false, true}) {
    Pass(0.6);
    Tap(card->btnUse);
    Frames(2);
    EXPECT_EQ(bool(Core::ui()->Get<PopupMessage>()), asks);
    castle->occupied->shield = 0;
  }
}

TEST_F(ProfileRows, ShowATreasuresBonusesWhenLoaded) {
  Begin("en");
  JDPSkill power;
  power.ability = Consts::AbilityCode::troops_training_cost;
  power.ability_type = Consts::AbilityType::multi;
  EXPECT_EQ(Treasures::Describe(power, -0.02f), "Training cost -2.0%");
  Abilities bonus;
  bonus.code = Consts::A_SkillCode::instantHarvest;
  bonus.type = Consts::AbilityType::unlock;
  bonus.value = 2;
  EXPECT_EQ(Treasures::Describe(bonus, false), "Harvest Home Lv.2");
  EXPECT_EQ(Treasures::Describe(bonus, true), "Harvest Home Lv.2 Unlocked");
}

TEST_F(ProfileRows, ShowFactsAndAbilities) {
  Add("test_facts", R"(<Node w="900" h="900"><Column at="fill" gap="14">
        <PanelStatList name="facts" h="460"><Column at="fill" gap="14"><Node name="NodeStat"/>
        </Column></PanelStatList>
        <ListView name="abilities" h="400"><Column at="fill" gap="8"><Node name="NodeAbility"/>
        </Column></ListView></Column></Node>)");
  Begin("en");
  ReadInto(R"({"ability": [{"ability": 11, "icon": "icon40_march"}]})", ClassOf<Table>(),
           Table::instance.get());
  auto sheet = Core::res()->Instant("TestFacts", Ptr<Node>(FindNode("View")));
  auto facts = sheet->HereOrBelow<PanelStatList>(true);
  facts->Prepare(5);
  facts->Prepare(4);
  facts->SetLabels({"Leader", "Members", "Level", "A collection with a very long name"});
  facts->SetIcons({"power", "troop", "march", "heal"});
  facts->SetValues({"Aldric", "47/50", 12000, "Collection 3 (12/50)"});
  facts->SetTooltip(3, "ok");
  Pass(0.2);
  ASSERT_EQ(facts->stats.Count(), 4);
  EXPECT_EQ(UI::GetText(facts->stats[2]->txtValue), "12,000");
  auto right = [](const Ptr<Text>& text) { return ViewUtil::GetBounds(text->node()).right; };
  EXPECT_LT(right(facts->stats[3]->txtValue), right(facts->stats[2]->txtValue) - 40)
      << "the value makes room for the question mark";

  auto abilities = sheet->HereOrBelow<ListView>(true);
  auto ability = [](int code, float value) {
    auto one = Make<Abilities>();
    one->code = code;
    one->value = value;
    one->type = 1;
    return one;
  };
  abilities->Set(List<Ref<Abilities>>{ability(11, 3), ability(11, -2), ability(10008, 2.9f)});
  auto compared = abilities->Get<NodeAbility>(0), loss = abilities->Get<NodeAbility>(1),
       skill = abilities->Get<NodeAbility>(2);
  compared->SetCurData(ability(11, 1));
  loss->SetValueColor();
  Pass(0.2);
  EXPECT_TRUE(compared->objNow->active());
  EXPECT_NE(UI::GetText(compared->txtNow), UI::GetText(compared->txtValue));
  EXPECT_GT(loss->txtValue->color().r, loss->txtValue->color().g);
  EXPECT_FALSE(skill->imgIcon->node()->active());
  EXPECT_TRUE(UI::GetText(skill->txtTitle).ends_with(" 2")) << UI::GetText(skill->txtTitle);
  Picture("facts");
  Tap(facts->stats[3]->btnTooltip);
  EXPECT_TRUE(Find<PanelDescTooltip2>());
}

}  // namespace ostravel
