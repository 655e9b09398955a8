// Alliance flags, and the window where one is chosen.
#include <thread>

#include "alliance/popup_ally_flag.h"
#include "engine/core/loop.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "engine/net/http.h"
#include "harness/stage.h"
#include "services/connect.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {
namespace {

// Replies with pictures when the test calls Send.
struct PictureServer : HttpClient {
  std::map<std::string, Done> asked;
  Ref<HttpTask> Send(HttpRequest request, Done done) override {
    asked[request.url] = std::move(done);
    return nullptr;
  }
  void Deliver(const std::string& url, const std::string& file) {
    loop::Frame(0.01);  // requests the pictures that are visible
    HttpReply reply;
    reply.status = 200;
    reply.body = file;
    asked.at(url)(reply);
    harness::Settle();
  }
};

// A picture with one color at the sides and another in the middle.
Ref<Texture> Photo(int width, int height) {
  std::vector<uint8_t> pixels;
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) {
      bool middle = std::abs(x * 2 + 1 - width) < height;
      pixels.insert(pixels.end(), {uint8_t(middle ? 0 : 255), uint8_t(middle ? 200 : 0), 0, 255});
    }
  return Texture::FromPixels(width, height, pixels.data());
}

struct Flags : Stage {
  Flags() {
    SetHttp(server);
    Consts::Connect::URL->s3 = "https://pictures.example/";
    auto kingdom = Data()->kingdom = Make<KingdomData>();
    kingdom->allianceId = "ours";
    Core::res()->urls.clear();
  }
  ~Flags() override {
    SetHttp(nullptr);
    Core::res()->urls.clear();
    PopupAllyFlag::MODE = PopupAllyFlag::CREATE;
  }

  Ptr<NodeAllianceFlag> Flag() { return Core::res()->Instant<NodeAllianceFlag>(FindNode("View")); }
  Ptr<PopupAllyFlag> Edit(int mode, int price) {
    PopupAllyFlag::MODE = mode;
    auto popup = Core::ui()->Open<PopupAllyFlag>();
    popup->Set(flag, Take(), price);
    Pass(0.5);
    return popup;
  }
  Callback<Ref<AllianceFlagData>, std::string> Take() {
    return Callback<Ref<AllianceFlagData>, std::string>::Detached(
        [this](Ref<AllianceFlagData> chosen, std::string picture) {
          answers++;
          taken = chosen;
          image = picture;
        });
  }
  void Choose(const Ptr<ListView>& list, int index) { Tap(list->items[index]->node()); }

  const std::string kOurs = "https://pictures.example/images/flag/ours";
  std::shared_ptr<PictureServer> server = std::make_shared<PictureServer>();
  Ref<AllianceFlagData> flag = Make<AllianceFlagData>(), taken;
  std::string image;
  int answers = 0;
};

}  // namespace

TEST_F(Flags, DrawClothAndCrestOrAnOwnPicture) {
  auto shown = Flag();
  shown->Set(7, 12);
  EXPECT_EQ(shown->imgBack->sprite()->name, "alliance_mark_1_07");
  EXPECT_EQ(shown->imgFront->sprite()->name, "alliance_mark_2_12");
  EXPECT_FALSE(shown->imgCustom->node()->active());

  auto alliance = Make<AllianceData>();
  alliance->_id = "theirs";
  alliance->flag = Make<AllianceFlagData>();
  alliance->flag->patternShape = 0;
  shown->Set(alliance);
  EXPECT_FALSE(shown->imgFront->node()->active());
  EXPECT_TRUE(shown->imgCustom->node()->active());
  EXPECT_EQ(shown->imgCustom->color().a, 0) << "a white square until the picture is there";
  server->Deliver("https://pictures.example/images/flag/theirs", Photo(60, 60)->Png());
  // another thread decodes it
  for (int i = 0; i < 10000 && shown->imgCustom->color().a == 0; i++) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    Frames(1);
  }
  EXPECT_EQ(shown->imgCustom->color().a, 1);
  EXPECT_EQ(shown->imgCustom->sprite()->texture->width, 60);

  shown->Set(Ref<AllianceFlagData>(), "theirs");
  EXPECT_FALSE(shown->imgBack->node()->active());
}

// A new alliance can't upload a picture yet.
TEST_F(Flags, OfferOnlyAvailableParts) {
  auto popup = Edit(PopupAllyFlag::CREATE, 0);
  EXPECT_EQ(popup->lstBack->GetCount(), 15);
  EXPECT_EQ(popup->lstPattern->GetCount(), 15);
  EXPECT_TRUE(popup->btnConfirm->active());
  EXPECT_FALSE(popup->btnNeedCrystal->active());
  popup->Close();
  Pass(0.3);

  popup = Edit(PopupAllyFlag::MODIFY, 1100);
  EXPECT_EQ(popup->lstBack->GetCount(), 16);
  EXPECT_EQ(popup->lstPattern->GetCount(), 16);
  EXPECT_FALSE(popup->btnConfirm->active());
  EXPECT_EQ(UI::GetText(popup->txtNeedCrystal), "1,100");
  Choose(popup->lstBack, 15);
  Choose(popup->lstPattern, 4);
  EXPECT_EQ(popup->nodeFlag->imgBack->sprite()->name, "alliance_mark_1_16");
  EXPECT_EQ(popup->nodeFlag->imgFront->sprite()->name, "alliance_mark_2_05");
  Tap(popup->btnNeedCrystal);
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(taken->backShape, 16);
  EXPECT_EQ(taken->patternShape, 5);
  EXPECT_EQ(image, "");
  // The server may still refuse it.
  EXPECT_EQ(flag->backShape, 1);
  EXPECT_EQ(flag->patternShape, 1);
}

TEST_F(Flags, UploadOnlyConfirmedPictures) {
  auto& known = Core::res()->urls;
  auto old = known[kOurs] = Sprite::Whole(Photo(180, 180), "old");
  auto& host = dynamic_cast<DesktopHost&>(TheHost());
  constexpr int kUpload = 15;

  auto popup = Edit(PopupAllyFlag::MODIFY, 0);
  host.Script("system.gallery", ToBase64("a letter"));
  Choose(popup->lstPattern, kUpload);
  Pass(0.3);
  EXPECT_FALSE(popup->lstPattern->selectedItem);
  EXPECT_EQ(popup->mark->patternShape, 1);
  EXPECT_EQ(known.Get(kOurs), old);

  for (bool confirm : {false, true}) {
    if (!popup) popup = Edit(PopupAllyFlag::MODIFY, 0);
    host.Script("system.gallery", "data:image/png;base64," + ToBase64(Photo(400, 300)->Png()));
    Choose(popup->lstPattern, kUpload);
    Pass(0.3);
    EXPECT_NE(known.Get(kOurs), old);
    EXPECT_EQ(popup->nodeFlag->imgCustom->sprite(), known.Get(kOurs));
    if (confirm) Picture("flag_picture");
    if (confirm)
      Tap(popup->btnConfirm);
    else
      Back();
    Pass(0.3);
    EXPECT_FALSE(popup);
    EXPECT_EQ(answers, confirm ? 1 : 0);
    EXPECT_EQ(known.Get(kOurs), confirm ? nullptr : old);
  }
  EXPECT_EQ(taken->patternShape, 0);
  EXPECT_EQ(flag->patternShape, 1);
  auto sent = Texture::Load(*FromBase64(image));
  EXPECT_EQ(sent->width, 180);
  EXPECT_EQ(sent->height, 180);
  auto pixels = sent->Pixels();
  EXPECT_LT(pixels[0], 30) << "the sides are cut off";
  EXPECT_LT(pixels[179 * 4], 30);
}

// Saves a picture of all flags on the map, in lists and in the window.
TEST_F(Flags, DrawAllOnOneSheet) {
  harness::LoadBundles({"ani"});
  UI::SetColor(FindNode("View")->Add<Image>(), Color::Rgb(0x5a7f4a));
  Core::res()->urls[kOurs] = Sprite::Whole(Photo(180, 180), "ours");
  for (int i = 0; i < 12; i++)
    for (float size : {240.f, 64.f}) {
      auto shown = Flag();
      shown->node()->SetSize({size, size});
      shown->node()->SetPosition(
          Vec2{float(i % 6) * 290 - 725, (i < 6 ? 280.f : -180.f) - (size < 100 ? 190 : 0)});
      shown->Set(i == 11 ? 16 : i + 1, i == 11 ? 0 : 15 - i);
      shown->VisibleShineAni(i == 3);
    }
  Pass(0.3);
  Picture("flags");
  auto popup = Edit(PopupAllyFlag::MODIFY, 100);
  Choose(popup->lstBack, 4);
  Choose(popup->lstPattern, 1);
  Pass(0.3);
  Picture("flag_editor");
  EXPECT_EQ(popup->mark->backShape, 5);
}

}  // namespace ostravel
