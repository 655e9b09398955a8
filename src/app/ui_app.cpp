#include "app/ui_app.h"

#include "app/app.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "net/api_service.h"
#include "services/core.h"
#include "services/game_scene_manager.h"
#include "services/resource_manager.h"
#include "services/sound_manager.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(UIApp, UI, goInter, cloud, tutorial)

Ptr<UIApp> UIApp::instance;

void UIApp::Wake() { instance = this; }

void UIApp::Start() {
  SetVisible(goInter, false);
  SetVisible(tutorial, false);
  DataManager::instance->OnNoticeUpdate.Add(Handler(this, &UIApp::OnNoticeUpdate));
  application::OnFocus.Add(Callback<bool>(this, [this](bool on) {
    if (on) CheckKlipRequest();
  }));
  application::OnPause.Add(Callback<bool>(this, [this](bool paused) {
    if (!paused) CheckKlipRequest();
  }));
}

void UIApp::OnDestroy() {
  DataManager::instance->OnNoticeUpdate.Remove(Handler(this, &UIApp::OnNoticeUpdate));
  UI::OnDestroy();
}

// --- scenes

void UIApp::Show(const std::string& s) {
  if (!instance || s == instance->scene) return;
  instance->scene = s;
  if (s != "Title") instance->Run(instance->Cover(s));
}

Sequence UIApp::Cover(std::string s) {
  SetVisible(goInter, true);
  cloud->SetSpeed(3);
  float length = cloud->PlayAnimation("enter", Handler());
  Core::sound()->CheckBgm(1);
  co_await Seconds(length / 3);
  clouding = true;
  load = Scenes::LoadInBackground(s);
  std::function<bool()> loaded = [this] { return load->done; };
  co_await Until(loaded);
  if (s == "gameStatic") {
    App::instance->node()->Destroy();
    co_return;
  }
  std::string screen = "UI" + s;
  if (Core::res()->HasPrefab(screen)) Core::res()->Instant(screen, Ptr<Node>(FindNode("View")));
  App::InitCanvas();
  co_await Seconds(0.03f);
  if (s == "Kingdom") FadeCloud();
}

void UIApp::FadeInCloud() {
  if (clouding) return;
  SetVisible(goInter, true);
  clouding = true;
  cloud->SetSpeed(3);
  cloud->PlayAnimation("enter", false);
}

void UIApp::FadeCloud() {
  if (!clouding) return;
  clouding = false;
  cloud->SetSpeed(1);
  GameSceneManager::OnLoad();  // the new scene stands in place while the clouds open
  cloud->PlayAnimation("end", Handler(this, [this] {
                         SetVisible(goInter, false);
                         GameSceneManager::OnMove();
                         Core::sound()->CheckBgm(2);
                       }));
}

void UIApp::CancelSwitch() {
  StopSequences();
  if (load) load->cancelled = true;
  GameSceneManager::loadHandler = GameSceneManager::moveHandler = {};
  clouding = false;
  SetVisible(goInter, false);
}

// --- lessons

void UIApp::StartTutorial(const std::string& code) {
  // The lessons' own screen takes the code; without it the player goes to the city.
  DataManager::instance->popupInitParam = code;
  if (Core::res()->HasPrefab("TutorialControl")) {
    SetVisible(tutorial, true);
    return;
  }
  DataManager::instance->popupInitParam.reset();
  GameSceneManager::GoKingdom();
}

void UIApp::FinishTutorial() { SetVisible(tutorial, false); }
bool UIApp::IsTutorial() const { return tutorial && tutorial->ActiveInTree(); }

// --- back from another application

void UIApp::CheckKlipRequest() {
  auto take = [](const char* key, void (*send)(const std::string&)) {
    std::string value = settings::GetText(key);
    settings::Delete(key);
    if (!value.empty()) send(value);
  };
  take("klip_link_key", &APIService::KlipLink);
  take("invite_use_key", &APIService::NftInviteUseKey);
  take("item_use_key", &APIService::NftItemUseKey);
}

// --- notices

void UIApp::OnNoticeUpdate() {
  auto data = DataManager::instance;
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
