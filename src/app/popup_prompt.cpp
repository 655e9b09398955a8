#include "app/popup_prompt.h"

#include "engine/host/host.h"
#include "services/common.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupPrompt, BackPopup, btnYes, btnNo, txtTitle, txtContent, txtYes, txtNo)

void PopupPrompt::UseForHost() {
  auto* host = dynamic_cast<DesktopHost*>(&TheHost());
  if (!host) return;
  host->prompt = [](std::string title, std::string text, List<std::string> buttons,
                    std::function<void(int)> done) {
    auto say = [](std::string& said) {
      if (std::string known = Common::GetI2Text(said); !known.empty()) said = known;
    };
    say(title), say(text);
    for (auto& button : buttons) say(button);
    if (auto popup = Core::ui()->Popup<PopupPrompt>())
      popup->Ask(title, text, buttons, std::move(done));
    else
      done(-1);
  };
}

void PopupPrompt::Start() {
  AddClick(btnYes, [this] { Answer(0); });
  AddClick(btnNo, [this] { Answer(1); });
}

void PopupPrompt::Ask(const std::string& title, const std::string& text,
                      const List<std::string>& buttons, std::function<void(int)> answer) {
  SetText(txtTitle, title);
  SetText(txtContent, text);
  SetText(txtYes, buttons.Get(0));
  SetText(txtNo, buttons.Get(1));
  SetVisible(btnNo, buttons.Count() > 1);
  done = std::move(answer);
}

void PopupPrompt::Answer(int button) {
  if (auto answer = std::exchange(done, nullptr)) answer(button);
  Hide();
}

// Calls back even if the window closes without an answer.
void PopupPrompt::Hide() {
  if (auto answer = std::exchange(done, nullptr)) answer(-1);
  BackPopup::Hide();
}

}  // namespace ostravel
