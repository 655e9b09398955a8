#include "ui/ui_app.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "services/core.h"
#include "services/on.h"
#include "services/scene_pictures.h"
#include "services/sound_manager.h"
#include "state/data_manager.h"
#include "state/goods_state.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/app.h"
#include "ui/cloud_cover.h"
#include "ui/game_scene_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(UIApp, UI, goInter, goNews, cloud, tutorial)

Ptr<UIApp> UIApp::instance;

namespace {

// Whether the state is loaded, or a timeout has passed: without the state, windows would show that
// the player has nothing.
std::function<bool()> ItemsKnownOrTimeout() {
  constexpr double kPatience = 3;  // seconds
  return [latest = clock::RealNow() + kPatience] {
    return SessionState<GoodsState>()->known || clock::RealNow() > latest;
  };
}

}  // namespace

void UIApp::Wake() { instance = this; }

void UIApp::Start() {
  SetVisible(goInter, false);
  SetVisible(tutorial, false);
  Data()->OnNoticeUpdate.Add(Handler(this, &UIApp::OnNoticeUpdate));
  application::OnFocus.Add(Callback<bool>(this, [](bool on) {
    if (on) On<AppResumed>::Publish({});
  }));
  application::OnPause.Add(Callback<bool>(this, [](bool paused) {
    if (!paused) On<AppResumed>::Publish({});
  }));
}

void UIApp::OnDestroy() {
  Data()->OnNoticeUpdate.Remove(Handler(this, &UIApp::OnNoticeUpdate));
  UI::OnDestroy();
}

// --- scenes

// If several scene changes are requested, the last one wins.
void UIApp::Show(const std::string& s) {
  if (!instance || s == instance->scene) return;
  instance->StopSwitchKeepingClouds();
  instance->scene = s;
  if (s == "Title") return instance->FinishTutorial();  // the next login starts it again
  instance->changing = true;
  instance->Run(instance->SwitchSceneBehindClouds(s));
}

Sequence UIApp::SwitchSceneBehindClouds(std::string next) {
  if (clock::Now() < covered) clouding = false;  // the clouds of a visit have only begun to close
  if (!clouding) {
    Close();
    Core::sound()->CheckBgm(1);
    co_await Seconds(closing);
    // Waits until the clouds hide the change, even if their pictures had to be decoded again.
    std::function<bool()> covered = scene_pictures::DecodedOrTimeout();
    co_await Until(covered);
    clouding = true;
  }
  load = Scenes::SwitchWhenAllowed(next);
  std::function<bool()> loaded = [this] { return load->done; };
  co_await Until(loaded);
  if (next == "gameStatic") {
    App::instance->node()->Destroy();
    co_return;
  }
  std::string screen = "UI" + next;
  if (Core::res()->HasPrefab(screen)) Core::res()->Instant(screen, Ptr<Node>(FindNode("View")));
  App::InitCanvas();
  co_await Seconds(0.03f);
  if (next != "Kingdom") co_return;
  std::function<bool()> known = ItemsKnownOrTimeout();
  co_await Until(known);
  FadeCloud();
}

void UIApp::Close() {
  SetVisible(goInter, true);
  Core::ui()->ShowToastsAndAlertsIn(goNews);
  closing = CloudCover::PlayClose(cloud);
  if (CloudCover::Remove()) {  // identical clouds have closed already
    cloud->SkipToEnd();
    closing = 0;
  }
  covered = clock::Now() + closing;
}

void UIApp::Clear() {
  SetVisible(goInter, false);
  Core::ui()->ShowToastsAndAlertsIn(IsTutorial() ? goNews : nullptr);
}

void UIApp::FadeInCloud() {
  if (clouding || changing) return;
  StopSequences();  // the clouds may be opening just now
  clouding = true;
  Close();
}

void UIApp::FadeCloud() {
  if (!clouding || (load && !load->done)) return;  // another scene change has replaced this one
  clouding = changing = false;
  Run(OpenCloudsAndFinishSwitch());
  GameSceneManager::OnLoad();  // the new scene is positioned while the clouds open
}

// Opens the clouds. Waits for the animation's length, since its callback also runs when an earlier
// animation ends.
Sequence UIApp::OpenCloudsAndFinishSwitch() {
  // The scene may be ready before the clouds have closed.
  const float left = float(covered - clock::Now());
  if (left > 0) co_await Seconds(left);
  std::function<bool()> whole = scene_pictures::DecodedOrTimeout();
  co_await Until(whole);
  cloud->SetSpeed(1);
  const float length = cloud->PlayAnimation("end", Handler());
  co_await Seconds(length);
  Clear();
  Core::sound()->CheckBgm(2);
  GameSceneManager::OnMove();
}

void UIApp::StopSwitchKeepingClouds() {
  StopSequences();
  if (load) load->cancelled = true;
  load = nullptr;
  changing = false;
}

void UIApp::CancelSwitch() {
  StopSwitchKeepingClouds();
  GameSceneManager::loadHandler = GameSceneManager::moveHandler = {};
  clouding = false;
  Clear();
}

// --- lessons

void UIApp::StartTutorial(const std::string& code) {
  if (!tutorial) return GameSceneManager::GoKingdom();
  SetVisible(tutorial, true);
  Core::ui()->ShowToastsAndAlertsIn(goNews);  // the cloud blocks all taps
  On<LessonStarted>::Publish({code});
}

void UIApp::FinishTutorial() {
  SetVisible(tutorial, false);
  if (!goInter->active()) Core::ui()->ShowToastsAndAlertsIn({});
}

bool UIApp::IsTutorial() const { return tutorial && tutorial->ActiveInTree(); }

// --- notices

void UIApp::OnNoticeUpdate() {
  auto data = Data();
  Time now = data->GetServerTime();
  auto& list = data->noticeList;
  for (int i = 0; i < list.Count();) {
    auto notice = list[i];
    double since = now - notice->lastShow, left = notice->expired - now;
    if (!notice->show) {
      notice->show = true;
      notice->lastShow = now;
      Core::ui()->AddNotice(notice->text, 1);
      if (!notice->loop) {
        list.RemoveAt(i);
        continue;
      }
    }
    if (notice->loop && since > notice->loopInterval) {
      notice->lastShow = now;
      Core::ui()->AddNotice(notice->text, 1);
    }
    if (left <= 0)
      list.RemoveAt(i);
    else
      i++;
  }
}

}  // namespace ostravel
