// Callers of windows that nobody has built yet.
#include "harness/stage.h"
#include "ui/popup_toast.h"

namespace ostravel {

class HeaderAlone : public BackPopup {
 public:
  int code = 0;
};
class OverHeaderAlone : public Over {};
class WithoutTemplate : public BackPopup {};
FIELDS(WithoutTemplate, BackPopup)

TEST_F(Stage, TellsWhatIsStillToComeOnlyToThoseWhoTap) {
  auto ui = Core::ui();
  EXPECT_FALSE(ui->Popup<HeaderAlone>());
  EXPECT_FALSE(ui->Over<OverHeaderAlone>());
  EXPECT_FALSE(ui->Get<HeaderAlone>());
  EXPECT_TRUE(FindAll<Over>().empty());

  EXPECT_FALSE(ui->Open<HeaderAlone>());
  EXPECT_FALSE(ui->Open<OverHeaderAlone>());
  EXPECT_FALSE(ui->Open<WithoutTemplate>());
  EXPECT_EQ(FindAll<PopupToast>().Count(), 3);
  EXPECT_TRUE(FindAll<Popup>().empty());
}

}  // namespace ostravel
