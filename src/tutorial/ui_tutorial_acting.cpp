#include "tutorial/ui_tutorial_acting.h"

#include "ui/app.h"
#include "ui/ui_app.h"

namespace ostravel {

FIELDS(UITutorialActing, UI)

void UITutorialActing::Start() {
  App::ShowTitle(false);
  App::InitCanvas();
  if (UIApp::instance) UIApp::instance->FadeCloud();
}

}  // namespace ostravel
