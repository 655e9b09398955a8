// The lord's windows, opened from the portrait on the main screen.
#include "cards/node_profile_img.h"
#include "end_to_end/in_city.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"
#include "field/panel_skill_list.h"
#include "hud/panel_right.h"
#include "kingdom/troops.h"
#include "march/popup_profile_troops.h"
#include "net/api_skills.h"
#include "net/network.h"
#include "profile/panel_profile_kingdom.h"
#include "profile/panel_profile_setting.h"
#include "profile/popup_kingdom_profile.h"
#include "profile/popup_level_up_reward.h"
#include "profile/popup_mastery.h"
#include "profile/popup_profile_ranking.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/texture_util.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/list_view.h"
#include "ui/menu_rows.h"
#include "ui/popup_text_input.h"
#include "ui/select_language.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Lord : InCity {
  void TearDown() override { play.Tell("calm"); }

  static Ref<KingdomData> Me() { return Data()->kingdom; }
  static DesktopHost& Phone() { return dynamic_cast<DesktopHost&>(TheHost()); }

  // Taps a button, waits for a window and saves a picture of it.
  void Go(const std::string& button, const char* seen, const char* picture) {
    if (HasFatalFailure()) return;
    ASSERT_TRUE(play.Tap(button)) << button;
    ASSERT_TRUE(play.Until([&] { return play.Sees(seen); })) << seen;
    play.For(1);
    play.Picture(picture);
  }
  void Back() {
    Core::ui()->ClosePopup();
    play.For(0.5);
  }
  // The list of troops at home updates at once.
  void DismissAll() {
    auto list = Core::ui()->Get<PopupProfileTroops>();
    list->lstTab->Select(1);
    play.For(0.3);
    const int kinds = list->troops->kingdom.Count();
    ASSERT_TRUE(play.Tap("PopupProfileTroops/btnDismiss"));
    play.For(0.3);
    Core::ui()->Get<PopupDismissTroops>()->slider->SetValue(1);
    ASSERT_TRUE(play.Tap("PopupDismissTroops/btnDismiss"));
    ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
    EXPECT_TRUE(play.Until([&] { return list->troops->kingdom.Count() < kinds; }));
  }
  void Rename(const char* name) {
    ASSERT_TRUE(play.Tap("panelKingdom/btnChangeName"));
    play.For(0.3);
    UI::SetText(Core::ui()->Get<PopupTextInput>()->txtInput, name);
    ASSERT_TRUE(play.Tap("PopupTextInput/btnNeedCrystal"));
    play.For(0.5);
  }
};

TEST_F(Lord, OpensAllWindows) {
  Go("panelProfile", "panelKingdom", "profile_new");
  Go("panelKingdom/btnHistory", "PopupProfileHistory", "history_new");
  Back();
  Go("panelKingdom/btnTroops", "PopupProfileTroops", "troops_new");
  DismissAll();
  Back();
  Go("panelKingdom/btnRanking", "PopupProfileRanking/NodeProfileRanking", "ranking");
  Go("NodeProfileRanking", "PopupProfileRankingDetail/lstRanking/NodeProfileRankingDetail",
     "ranking_alliances");
  Back();
  // the ranking of kingdoms, which includes the player
  Core::ui()->Open<PopupProfileRankingDetail>();
  Core::ui()->HidePopup<PopupKingdomProfile>();
  Go("PopupProfileRankingDetail/nodeProfileRankingDetail", "panelKingdom", "ranking_own");
  EXPECT_TRUE(Core::ui()->Get<PopupKingdomProfile>()->isMine);
}

// The window for a new level opens even if the player is tapping when it comes.
TEST_F(Lord, ShowsNewLevelsDespiteTaps) {
  play.Tell("push", Json::Parse(R"({"event": "/lord/level/update",
      "data": {"oldLevel": 1, "newLevel": 2, "rewards": [{"code": 10100005, "amount": 20}]}})"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupLevelUpReward"); }));
  ASSERT_TRUE(play.TapAtOnce("panelProfile"));
  play.For(1);
  ASSERT_TRUE(play.Sees("PopupLevelUpReward"));
  ASSERT_TRUE(play.TapAtOnce("panelProfile"));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupLevelUpReward")) << "later, a tap beside the window closes it";
}

// One book is enough for the first level, which brings rewards and skill points. The portrait's red
// dot marks these, and treasures that can be combined.
TEST_F(Lord, GainsLevels) {
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelTop/goLordReddot"); }));
  State(R"({"items": {"10601001": 9}})");
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PanelTop/goLordReddot"); }))
      << "a piece is missing";
  Go("panelProfile", "panelKingdom", "profile");
  Go("panelKingdom/btnLordExp", "PopupLordExp/NodeResourceUse", "lord_exp");
  Go("PopupLordExp/objBtnBuyUse", "PopupLevelUpReward", "level_up");
  EXPECT_EQ(Me()->lord->level, 2);
  EXPECT_EQ(Me()->lord->point, 3);
  EXPECT_TRUE(play.Sees("PanelTop/goLordReddot"));
  EXPECT_EQ(play.TextOf("panelKingdom/txtPoint"), "3");
  for (int i = 0; i < 3; i++)
    Network::Send("/lord/mastery/train", Json::Object().Set("code", 11001));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PanelTop/goLordReddot"); }));
  EXPECT_FALSE(play.Sees("panelKingdom/goPoint"));
  ASSERT_TRUE(play.Tap("PopupLevelUpReward/btnOk"));
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupLevelUpReward"));
  Core::ui()->Popup<PopupLevelUpReward>()->SetLoadLevelup(3, {});
  ASSERT_TRUE(play.Tap("PopupLevelUpReward/btnOk"));
  EXPECT_EQ(FindAllActive<PopupMastery>().size(), 1u) << "he was looking at his masteries already";
  State(R"({"lord": {"level": 60, "xp": 2000000, "point": 99}})");
  play.For(1);
  EXPECT_FALSE(play.Sees("PopupLordExp")) << "there is nothing left to learn";
  EXPECT_FALSE(play.Sees("panelKingdom/btnLordExp"));
  EXPECT_EQ(play.TextOf("panelKingdom/txtLordExp"), "MAX");
  const std::string before = play.TextOf("panelKingdom/txtPower");
  State(R"({"buildings": {"1": 9}})");
  EXPECT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtPower") != before; }))
      << "he grows mightier while he looks";
}

// Medals and an attack come while the history is open.
TEST_F(Lord, UpdatesTheOpenHistory) {
  Go("panelProfile", "panelKingdom", "profile_won");
  State(R"({"items": {"10104082": 7}, "troops": {"50100105": 20000}})");
  EXPECT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtMedal") == "7"; }));
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  play.Later(120);
  EXPECT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtKill") != "0"; }));
}

TEST_F(Lord, ReturnsFromSkillsToTheirOrigin) {
  Go("PanelRight/btnSkill", "PanelRight/panelSkillList/NodeSkill100", "skills_new");
  ASSERT_TRUE(play.Tap("PanelRight/btnSkill"));
  play.For(0.5);
  EXPECT_FALSE(play.Sees("PanelRight/panelSkillList"));
}

TEST_F(Lord, ChangesNameAndPicture) {
  Go("panelProfile", "panelKingdom", "profile");
  EXPECT_FALSE(play.Sees("panelKingdom/arrowName/imgArrow"));
  Back();
  Core::ui()->Open<PopupKingdomProfile>()->SetMyProfile(1);  // as the button "Go" of a quest does
  play.For(0.5);
  EXPECT_TRUE(play.Sees("panelKingdom/arrowName/imgArrow"));
  EXPECT_FALSE(play.Sees("panelKingdom/arrowImg/imgArrow"));
  play.Picture("profile_arrow");
  Rename("Al");
  EXPECT_TRUE(play.Sees("PopupTextInput")) << "too short";
  Back();
  Rename("Aldric the Bold");
  ASSERT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtName") == "Aldric the Bold"; }));
  EXPECT_TRUE(play.Until([] { return Me()->crystal == 400; }));

  // A refused picture is shown nowhere.
  auto photo = TextureUtil::TextureToBase64PNG(Texture::FromPixels(
      2, 2,
      std::vector<uint8_t>{200, 30, 30, 255, 30, 200, 30, 255, 30, 30, 200, 255, 9, 9, 9, 255}
          .data()));
  const std::string url = Consts::Connect::URL->s3 + "images/face/" + Me()->_id;
  for (bool refused : {true, false}) {
    if (refused)
      play.Answer("/kingdom/profile/change/face", "refuse", Json::Parse(R"({"code": "unknown"})"));
    Go("panelKingdom/btnChangeImg", "PopupChangeProfileImg/NodeProfileImg", "pictures");
    Phone().Script("system.gallery", refused ? photo : "data:image/png;base64," + photo);
    ASSERT_TRUE(play.Tap("PopupChangeProfileImg/NodeProfileImg"));
    ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupChangeProfileImg"); }));
    play.For(1);
    EXPECT_EQ(Me()->faceCode, refused ? 1 : 0);
    EXPECT_EQ(Core::res()->urls.Has(url), !refused);
  }
  play.Picture("photo");

  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupError"); }));
  Go("panelKingdom/btnChangeImg", "PopupChangeProfileImg/NodeProfileImg", "unfit_picture");
  Phone().Script("system.gallery", "");
  ASSERT_TRUE(play.Tap("PopupChangeProfileImg/NodeProfileImg"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
  EXPECT_TRUE(play.Sees("PopupChangeProfileImg"));
}

TEST_F(Lord, ShowsProfilesOfOthers) {
  auto profile = Core::ui()->Open<PopupKingdomProfile>();
  profile->SetOtherProfile("neighbour000000000001001");
  // never visible, not even for a moment
  for (const char* own : {"btnChangeName", "btnChangeImg", "imgArrow"})
    EXPECT_FALSE(play.Sees(std::string("PopupKingdomProfile/") + own)) << own;
  auto name = [&] { return play.TextOf("panelKingdom/txtName"); };
  ASSERT_TRUE(play.Until([&] { return !name().empty(); }));
  play.For(1);
  play.Picture("other");
  Go("panelKingdom/btnHistory", "PopupProfileHistory/NodeStat", "history_other");
  Back();
  ASSERT_TRUE(play.Tap("panelKingdom/btnBlock"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelKingdom/btnUnblock"); }));
  play.For(0.5);
  play.Picture("other_blocked");
  Go("panelKingdom/btnReport", "PopupReports", "reports");
  ASSERT_TRUE(play.Tap("PopupReports/btnReport"));
  EXPECT_TRUE(play.Sees("PopupReports")) << "no reason was given";
  ASSERT_TRUE(play.Tap("PopupReports/conditions[2]"));
  play.For(0.3);
  play.Picture("reports_chosen");
  ASSERT_TRUE(play.Tap("PopupReports/btnReport"));
  play.For(0.5);
  const Json asked = play.Tell("requests", Json::Parse(R"({"path": "/kingdom/report"})"));
  EXPECT_EQ(asked[0]["ask"]["reports"].Serialize(), "[2]");

  Core::ui()->ClearPopups();
  Core::ui()->Open<PopupKingdomProfile>()->SetOtherProfile(Me()->_id);  // opened from a ranking
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelKingdom/btnChangeName"); }));
  EXPECT_FALSE(play.Sees("panelKingdom/btnBlock"));
}

// A new photo has the same address as the old one.
TEST_F(Lord, ReloadsAChangedPhoto) {
  for (uint8_t light : {250, 10}) {
    auto photo = Texture::FromPixels(1, 1, std::vector<uint8_t>{light, light, light, 255}.data());
    const Json sent =
        Json::Object().Set("faceCode", 0).Set("image", TextureUtil::TextureToBase64JPG(photo));
    const Json other = play.Tell("other", Json::Object()
                                              .Set("who", "Mona")
                                              .Set("path", "/kingdom/profile/change/face")
                                              .Set("ask", sent));
    Core::ui()->Open<PopupKingdomProfile>()->SetOtherProfile(other["kingdom"]["_id"].Str());
    EXPECT_TRUE(play.Until([&] {
      auto cell = play.Find("panelKingdom/nodeProfileImg");
      auto face = cell ? cell->Get<NodeProfileImg>()->imgFace->sprite() : nullptr;
      return face && face->w == 1 && std::abs(face->texture->Pixels()[0] - light) < 9;
    })) << int(light);
    Back();
  }
}

// Missing, null, empty or invalid members leave a window usable.
TEST_F(Lord, ToleratesInvalidProfiles) {
  auto open = [](const char* name) { return [name] { Core::ui()->Open(name); }; };
  auto mastery = [] { Core::ui()->Open<PopupMastery>()->SetMastery(Me()->_id); };
  auto tree = [&] {
    mastery();
    play.For(0.5);
    Core::ui()->Get<PopupMastery>()->OpenMastery(11);
  };
  auto ranking = [] {
    Core::ui()->Open<PopupProfileRankingDetail>()->SetRankingType(
        Consts::ProfileRankingType::kingdom_power);
  };
  auto skills = [] { FindAllActive<PanelRight>()[0]->panelSkillList->ShowSKills(1, nullptr); };
  const struct {
    std::string path;
    const char* members;
    std::function<void()> open;
  } lies[] = {
      {"/kingdom/profile/my",
       R"({"profile": {"power": -1, "lord": null, "alliance": {}, "actionPoint": {"value": -9}}})",
       open("PopupKingdomProfile")},
      {"/lord/mastery/dashboard",
       R"({"dashboard": {"groups": [{"group": 11, "numPoint": -4}], "point": null}})", mastery},
      {"/lord/mastery", R"({"mastery": {"skills": [{"code": 7}, {"code": 11001, "point": 999}]}})",
       tree},
      {"/kingdom/treasure/list",
       R"({"treasures": [{"code": 1, "amount": 1}], "equipped": [{"item": {"code": 99}}], "page": 77})",
       open("PopupTreasure")},
      {"/kingdom/profile/ranking/dashboard",
       R"({"rankings": [{"type": 99, "data": []}, {"type": 3, "data": []}]})",
       open("PopupProfileRanking")},
      {"/kingdom/profile/ranking", R"({"rankings": [{"ranking": -1, "flag": {}}], "my": null})",
       ranking},
      {"/kingdom/profile/my/history", R"({"history": null})", open("PopupProfileHistory")},
      {"/kingdom/profile/troops", R"({"troops": {"total": null, "field": [{}], "info": null}})",
       open("PopupProfileTroops")},
      {"/item/list", R"({"items": [{"code": 10104010, "amount": -3}]})", open("PopupLordExp")},
      {"/skill/list", R"({"skills": [{"code": 10001, "level": 9}]})", skills},
  };
  for (auto& [path, members, show] : lies) {
    SCOPED_TRACE(path);
    play.Answer(path, "members", Json::Parse(members));
    show();
    play.For(1.5);
    for (auto& popup : FindAllActive<Popup>()) EXPECT_FALSE(popup->IsLoading());
    play.Picture("told_" + path.substr(path.rfind('/') + 1));
    while (!FindAllActive<Popup>().empty()) Core::ui()->ClosePopup(), play.For(0.5);
  }
}

TEST_F(Lord, ChangesSettings) {
  Go("panelProfile", "panelKingdom", "profile");
  play.Answer("/kingdom/option/get", "held", true);
  Go("PopupKingdomProfile/objTab[3]", "panelSetting", "settings");
  auto page = Core::ui()->Get<PanelProfileSetting>();
  const Vec2 place = page->goEffect->node()->WorldRect().center();
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelSetting/goPush"); }));
  play.For(0.2);
  EXPECT_EQ(page->goEffect->node()->WorldRect().center(), place) << "it left the finger";
  play.Tell("answer", Json::Parse(R"({"path": "/kingdom/option/set", "held": true,
                                      "refuse": {"code": "unknown"}})"));
  ASSERT_TRUE(play.Tap("panelSetting/goPush"));
  EXPECT_FALSE(page->goPush->selected);
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return page->goPush->selected; })) << "refused";
  play.Answer("/kingdom/option/set", "slow", 400);  // the first reply comes last
  for (int i = 0; i < 2; i++) ASSERT_TRUE(play.Tap("panelSetting/goPush"));
  ASSERT_TRUE(play.Until([] { return Network::instance->lstRequest.empty(); }));
  play.For(0.2);
  EXPECT_TRUE(page->goPush->selected);

  for (const char* own : {"goEffect", "goBgm"}) {  // music and effects are separate settings
    SCOPED_TRACE(own);
    const bool music = own == std::string("goBgm");
    ASSERT_TRUE(play.Tap(std::string("panelSetting/") + own));
    EXPECT_EQ(SoundManager::BGM, !music);
    EXPECT_EQ(SoundManager::EFFECT, music);
    ASSERT_TRUE(play.Tap(std::string("panelSetting/") + own));
  }

  UI::SetText(page->inputCoupon, "welcom");
  ASSERT_TRUE(play.Tap("panelSetting/btnCoupon"));
  ASSERT_TRUE(play.Until([&] { return !page->IsLoading(); }));
  EXPECT_EQ(UI::GetText(page->inputCoupon), "welcom") << "it lacks a letter";
  page->inputCoupon->Focus();
  page->inputCoupon->Type("e");
  page->inputCoupon->Press({.key = InputEvent::Key::kReturn});
  ASSERT_TRUE(play.Until([&] { return Me()->crystal == 600; }));
  play.For(0.5);
  play.Picture("coupon");
  ASSERT_TRUE(play.Sees("PopupItemsGain/NodeItem180")) << "what it has brought";
  EXPECT_EQ(UI::GetText(page->inputCoupon), "");
  ASSERT_TRUE(play.Tap("PopupItemsGain/btnYes"));

  // All visible texts change their language, each time.
  for (const char* language : {"ko", "en"}) {
    SCOPED_TRACE(language);
    Ptr<Node> before = play.Find("PanelTop");
    ASSERT_TRUE(play.Tap("panelSetting/btnLanguage"));
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupSelectLanguage"); }));
    auto languages = Core::ui()->Get<PopupSelectLanguage>();
    languages->lstLanguage->Select(Common::LANG_CODES.IndexOf(language));
    ASSERT_TRUE(play.Tap("PopupSelectLanguage/btnConfirm"));
    ASSERT_TRUE(play.Until([&] { return !before && play.Sees("panelSetting"); }));
    play.For(1);
    play.Picture(std::string("settings_") + language);
    EXPECT_EQ(Common::GetLangCode(), language);
    EXPECT_EQ(FindAllActive<PopupKingdomProfile>().Count(), 1);
  }
}

// A guest's kingdom moves to another login, and only to that one.
TEST_F(Lord, LinksAGuestsKingdom) {
  const std::string kingdom = Me()->_id;
  Go("panelProfile", "panelKingdom", "profile");
  Go("PopupKingdomProfile/objTab[2]", "panelAccount", "account_guest");
  List<std::string> offered;
  for (const char* login : {"Google", "Facebook", "Fractal", "Carv", "AppleWeb"})
    if (play.Sees(std::string("panelAccount/btn") + login)) offered.Add(login);
  Phone().Script("google.login", "cancel");
  ASSERT_TRUE(play.Tap("panelAccount/btnGoogle"));
  play.For(1);
  EXPECT_TRUE(play.Sees("panelAccount/panelLogin"));
  EXPECT_TRUE(play.Tell("requests", Json::Parse(R"({"path": "/auth/link"})"))[0].IsNone());
  ASSERT_TRUE(play.Tap("panelAccount/btnGoogle"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelAccount/txtLoginId"); }));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(0.5);
  play.Picture("account_linked");
  EXPECT_EQ(Data()->user->authType, "google");

  EXPECT_FALSE(secrets::Get("auth_token").empty());
  ASSERT_TRUE(play.Tap("panelAccount/btnLogout"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("goGuest"); }));
  EXPECT_EQ(secrets::Get("auth_token"), "");
  for (auto& login : offered)  // without a login, losing the device loses the kingdom
    EXPECT_TRUE(play.Sees("go" + login)) << login;
  ASSERT_TRUE(play.Tap("goGoogle"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
  play.For(3);
  EXPECT_EQ(Me()->_id, kingdom);

  Go("panelProfile", "panelKingdom", "profile");
  Go("PopupKingdomProfile/objTab[2]", "panelAccount", "account");
  ASSERT_TRUE(play.Tap("panelAccount/btnDelete"));
  ASSERT_TRUE(play.Tap("PopupDeleteAccount/btnDelete"));
  ASSERT_TRUE(play.TapAtOnce("PopupDeleteAccount/btnConfirm"));  // with a double tap
  play.For(1);
  EXPECT_TRUE(play.Tell("requests", Json::Parse(R"({"path": "/auth/delete"})"))[0].IsNone());
  play.Picture("delete_last");
  ASSERT_TRUE(play.Tap("PopupDeleteAccount/btnConfirm"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("goGuest"); }));
  EXPECT_EQ(secrets::Get("auth_token"), "");
}

}  // namespace
}  // namespace ostravel
