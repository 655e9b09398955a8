// Every kind of letter and report.
#include "end_to_end/in_city.h"
#include "engine/ui/template.h"
#include "harness/screen.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_items_gain.h"
#include "social/panel_mail_main.h"
#include "social/popup_mail.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "ui/list_view.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Reports : InCity {
  void SetUp() override {
    InCity::SetUp();
    play.Tell("quiet");
    harness::OpenScreen(1440, 2600);  // high enough for a whole letter
    letter = Template::Parse("Letter", R"(<Node look="card" w="1380" at="tall" margin="12">
        <Template of="PanelMailMain" name="letter" at="fill" margin="12 10 12 10"/></Node>)",
                             "letter.xml")
                 ->Make(FindNode("View"))
                 ->HereOrBelow<PanelMailMain>(true);
  }

  // Number of parts, without title and text.
  int Parts() const {
    int shown = 0;
    for (const Node* part : letter->contents->children())
      if (part->active() && part->size().y > 0 && !part->Get<PanelMailTitle>()) shown++;
    return shown;
  }

  Ptr<PanelMailMain> letter;
};

}  // namespace

TEST_F(Reports, ShowAllTheirPartsWhateverIsMissing) {
  const Json mails = play.Tell("mails");
  ASSERT_GT(mails.Count(), 80);
  for (int i = 0; i < mails.Count(); i++) {
    const std::string kind = mails[i]["kind"].Str();
    if (kind == "odd") harness::AllowFailure("left out of the mail");
    auto mail = MailData::From(mails[i]);
    EXPECT_EQ(Consts::MailCategory::Of(mail->type), mails[i]["category"].Int()) << kind;
    letter->SetMail(mail, false, false);
    play.For(0.1);
    const bool isText =
        mail->type == 0 || (mail->type == 15 && mail->param.empty()) || mail->type == 36;
    if (kind == "odd") {
      EXPECT_GT(Parts(), 3);
    } else {
      EXPECT_EQ(Parts(), mail->param.Count() + isText) << kind;
    }
    for (const auto& text : letter->node()->AllHereOrBelow<Text>())
      EXPECT_EQ(UI::GetText(text).find("{0"), std::string::npos) << kind << UI::GetText(text);
    play.Picture("letter_" + kind);
  }
}

// Opens the letters from the mail box.
TEST_F(Reports, ClaimGiftsAndAnswerInvitations) {
  letter->node()->parent()->Destroy();
  harness::OpenScreen();
  play.Tell("mails", Json::Parse(R"({"kinds": ["attack", "stage", "invitation"]})"));
  auto read = [&](int category, const char* part) {
    if (!play.Sees("PopupMail")) play.Tap("PanelBottom/btnMessage");
    ASSERT_TRUE(play.Until([] {
      auto box = Core::ui()->Get<PopupMail>();
      return box && !box->IsLoading() && box->lstTab->items.Count() > 0;
    }));
    harness::Tap(*Core::ui()->Get<PopupMail>()->lstTab->items[category]->node());
    ASSERT_TRUE(play.Until([&] { return play.Sees(part); })) << part;
    play.For(0.5);
  };
  using Category = Consts::MailCategory;
  read(Category::system, "PanelMailClaimItems/btnClaim");
  play.Picture("mail_gift");
  ASSERT_TRUE(play.Tap("PanelMailClaimItems/btnClaim"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelMailClaimItems/goClaimed"); }));
  play.Picture("mail_gift_taken");
  play.Tap("PopupMail/btnReadAll");  // there may be another one
  const Ptr<Node> all = Core::ui()->Get<PopupMail>()->btnReadAll;
  EXPECT_TRUE(play.Until([&] { return !all->Get<Group>()->touchable(); })) << "nothing is left";
  play.For(1);
  Core::ui()->ClosePopup<PopupItemsGain>();
  play.For(0.5);
  play.Picture("mail_all_taken");

  read(Category::alliance, "PanelMailAllianceInvite/btnAccept");
  ASSERT_TRUE(play.Tap("PanelMailAllianceInvite/btnAccept"));
  play.For(1);
  EXPECT_TRUE(play.Sees("PanelMailAllianceInvite/nodeAccepted"));
  EXPECT_FALSE(Data()->kingdom->allianceId.empty());
  play.Picture("mail_invitation");

  play.Tell("mails", Json::Parse(R"({"kinds": ["attack", "attackAlone"]})"));
  read(Category::report, "PanelMailBattleTroops/btnMore");
  EXPECT_EQ(UI::GetText(Core::ui()->Get<PopupMail>()->txtReadAll),
            Common::GetI2Text("MAIL_READ_ALL"));
  play.Picture("mail_battle");
  ASSERT_TRUE(play.Tap("PanelMailBattleTroops/btnMore"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupMailTroopsDetail/NodeMailTroopsDetail"); }));
  play.For(0.5);
  play.Picture("mail_battle_details");
}

}  // namespace ostravel
