#include "ui/app.h"

#include "engine/core/loop.h"
#include "engine/draw/screen.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"

namespace ostravel {

FIELDS(App, UI)

Ptr<App> App::instance;
Vec2 App::SIZE = App::BASE_SIZE;

void App::Wake() {
  instance = this;
  clock::SetFixedStep(0.1);
  clock::SetMaxFrame(0.1);
  Common::Init();
  Core::Init();
  InitCanvas();
  node()->KeepRootAcrossScenes();
}

void App::Start() { InitCanvas(); }

void App::InitCanvas() {
  SIZE = Screen::Units();
  for (auto& canvas : FindAllActive<Canvas>()) canvas->FitToScreen();
}

void App::ShowTitle(bool flag) {
  for (auto& canvas : FindAllActive<Canvas>())
    if (canvas->node()->name == "TitleCanvas")
      for (Node* child : canvas->node()->children()) child->SetActive(flag);
}

void App::Init() { Core::native()->Call("system.init"); }

}  // namespace ostravel
