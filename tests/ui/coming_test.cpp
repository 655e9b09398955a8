// Opening windows that don't exist yet.
#include "harness/stage.h"
#include "ui/popup_toast.h"

namespace ostravel {

class HeaderAlone : public BackPopup {
 public:
  int code = 0;
};
class OverHeaderAlone : public Over {};
class WithoutTemplate : public BackPopup {};
class TestPart : public UI {};
FIELDS(WithoutTemplate, BackPopup)
FIELDS(TestPart, UI)

TEST_F(Stage, ShowsComingSoonOnlyAfterATap) {
  auto ui = Core::ui();
  EXPECT_FALSE(ui->Popup<HeaderAlone>());
  EXPECT_FALSE(ui->Over<OverHeaderAlone>());
  EXPECT_FALSE(ui->Get<HeaderAlone>());
  EXPECT_TRUE(FindAllActive<Over>().empty());

  EXPECT_FALSE(ui->Open<HeaderAlone>());
  EXPECT_FALSE(ui->Open<OverHeaderAlone>());
  EXPECT_FALSE(ui->Open<WithoutTemplate>());
  EXPECT_EQ(FindAllActive<PopupToast>().Count(), 3);
  EXPECT_TRUE(FindAllActive<Popup>().empty());
}

TEST_F(Stage, AddsPanelsToWindows) {
  Add("test_part", "<TestPart w=\"300\" h=\"100\"/>");
  Begin("en");
  auto ui = Core::ui();
  Ptr<Node> window = Node::Create("window", FindNode("View"));
  Ptr<TestPart> panel = ui->AddPanel<TestPart>(window);
  EXPECT_EQ(panel->node()->parent(), window.get());
  EXPECT_EQ(ui->AddPanel("TestPart", window)->node()->SiblingIndex(), 1);
  EXPECT_FALSE(ui->AddPanel<HeaderAlone>(window));
  EXPECT_FALSE(ui->AddPanel("a mail of a kind that nobody knows", window));
}

}  // namespace ostravel
