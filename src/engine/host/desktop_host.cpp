#include <fstream>
#include <sstream>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "engine/host/program.h"

namespace engine {
namespace {

// The chosen file in the form in which a phone's gallery passes it. "" if it is too large for a
// portrait.
std::string ReadSmallFileAsBase64(std::string path) {
  constexpr size_t limit = 20 << 20;
  while (path.ends_with('\n')) path.pop_back();
  std::ifstream file(path, std::ios::binary);
  std::string bytes(limit + 1, '\0');
  file.read(bytes.data(), std::streamsize(bytes.size()));
  bytes.resize(size_t(file.gcount()));
  return bytes.size() > limit ? "" : ToBase64(bytes);
}

// --- sold items of the simulated store: command, sku and token. A sale of "playstore" is kept
// until the game has consumed the token, others until the game has been notified.

constexpr const char* kSold = "desktop_store";
constexpr const char* kConsumed = "playstore";

Json StoredSales() {
  Json list = Json::Parse(secrets::Get(kSold));
  return list.IsArray() ? list : Json::Array();
}

void StoreSale(const std::string& command, const std::string& sku, const std::string& token) {
  Json sale = Json::Object().Set("command", command).Set("sku", sku).Set("token", token);
  secrets::Set(kSold, StoredSales().Add(sale).Serialize());
}

void DeleteStoredSale(const std::string& token) {
  Json others = Json::Array();
  StoredSales().Each([&](const std::string&, const Json& one) {
    if (one["token"].Str() != token) others.Add(one);
  });
  secrets::Set(kSold, others.Count() ? others.Serialize() : "");
}

bool MeansPaid(const std::string& answer) {
  return answer != "cancel" && answer != "error" && !answer.starts_with("FAIL");
}

}  // namespace

void DesktopHost::DeleteDeliveredSale(const Reply& given_to_game) {
  const std::string& command = given_to_game.call.command;
  if (command.ends_with(".buy") && !command.starts_with(kConsumed) && MeansPaid(given_to_game.text))
    DeleteStoredSale(given_to_game.text);
}

void DesktopHost::Script(std::string command, std::string answer, double delay) {
  scripted_.push_back({std::move(command), std::move(answer), delay});
}

// There is no wallet on a desktop.
bool DesktopHost::Supports(const std::string& command) const {
  return !command.starts_with("facewallet.");
}

bool DesktopHost::Link(const std::string& url) { return !open_links || OpenLink(url); }

void DesktopHost::ShowPrompt(const List<std::string>& title_and_text, List<std::string> buttons,
                             std::function<void(int)> done) {
  if (prompt)
    prompt(title_and_text.Get(0), title_and_text.Get(1), std::move(buttons), std::move(done));
  else
    done(-1);
}

void DesktopHost::PromptToContinueOrQuit(const List<std::string>& texts_and_buttons) {
  ShowPrompt(texts_and_buttons, {texts_and_buttons.Get(2), texts_and_buttons.Get(3)},
             [replies = replies_](int button) {
               if (button == 1)
                 application::Quit();
               else
                 QueueReply(replies, "Response", "ok");
             });
}

void DesktopHost::Call(const std::string& command, const std::string& parameter, bool awaited) {
  if (calls.size() >= 200) calls.erase(calls.begin(), calls.begin() + 100);
  calls.push_back({command, parameter});
  auto scripted = std::find_if(scripted_.begin(), scripted_.end(),
                               [&](const Scripted& s) { return s.command == command; });
  const List<std::string> fields = Split(parameter, '^');
  const Replies replies = replies_;
  auto answer = [replies, call = calls.back(), sku = fields.Get(2)](const std::string& text,
                                                                    double delay = 0) {
    if (call.command.ends_with(".buy") && MeansPaid(text)) StoreSale(call.command, sku, text);
    QueueReply(replies, "Response", text, delay, call);
  };
  if (scripted != scripted_.end()) {
    const Scripted now = *scripted;
    scripted_.erase(scripted);
    return answer(now.answer, now.delay);
  }

  // Functions of a phone get a placeholder that the local server accepts. The questions are keys of
  // the game's texts.
  const std::string stand_in = "desktop-" + Device::This().id;
  auto receipt = [stand_in] { return stand_in + "-" + random::Secret(12); };

  if (command == "system.init") {
    QueueReply(replies, "InitApp", "desktop^^");
  } else if (command == "system.update") {
    ShowPrompt(fields, {fields.Get(3), fields.Get(4)},
               [open = open_links, page = fields.Get(2)](int button) {
                 if (button == 0 && open) OpenLink(page);
                 if (button >= 0) application::Quit();
               });
  } else if (command == "system.space" || command == "system.prompt") {
    PromptToContinueOrQuit(fields);
  } else if (command == "system.link" && !awaited) {
    Link(parameter);
  } else if (command == "system.link" || command == "system.show") {
    // A phone shows the page itself and detects the end of the payment. On a desktop, the player is
    // asked.
    const bool pays = command == "system.link";
    if (!Link(parameter) && pays) return answer("error");
    ShowPrompt({"host_browser", "host_browser_ask"}, {"ok", "CANCEL"},
               [answer, stand_in, receipt, pays](int button) {
                 if (button == 0)
                   answer(pays ? receipt() : stand_in);
                 else
                   answer(pays ? "cancel" : "FAIL");
               });
  } else if (command == "system.copy") {
    SetClipboard(parameter);
  } else if (command == "system.share" || command == "facebook.share") {
    // Without a share dialog, the text is copied to the clipboard.
    SetClipboard(command == "system.share"
                     ? parameter
                     : fields.Get(1) + " " + fields.Get(0) + " " + fields.Get(2));
    ShowPrompt({"SHARE", "copied"}, {"ok"}, [](int) {});
  } else if (command == "system.gallery") {
    // This file chooser isn't installed on every desktop.
    if (!StartProgram(
            {"zenity", "--file-selection", "--file-filter=*.png *.jpg *.jpeg *.PNG *.JPG *.JPEG"},
            [answer](const std::string& path) {
              if (!path.empty()) answer(ReadSmallFileAsBase64(path));
            }))
      ShowPrompt({"host_gallery", "host_gallery_ask"}, {"ok"}, [](int) {});
  } else if (command.ends_with(".login")) {
    answer(stand_in);
  } else if (command.ends_with(".buy")) {
    ShowPrompt({"host_store", "host_store_ask"}, {"BUY", "CANCEL"},
               [answer, receipt](int button) { answer(button == 0 ? receipt() : "cancel"); });
  } else if (command == "klip.request") {
    ShowPrompt({"host_wallet", "host_wallet_ask"}, {"ok", "CANCEL"},
               [answer, stand_in, parameter](int button) {
                 answer(button == 0 ? stand_in + " " + parameter : "cancel");
               });
  } else if (command == "playstore.check") {
    std::string left;
    StoredSales().Each([&](const std::string&, const Json& one) {
      const std::string sold = one["command"].Str(), token = one["token"].Str();
      if (!sold.starts_with(kConsumed))
        QueueReply(replies, "Response", token, 0,
                   {sold, ""});  // the game had ended before the notification
      else if (left.empty())
        left = one["sku"].Str() + "^" + token;
    });
    answer(left);
  } else if (command == "playstore.consume") {
    DeleteStoredSale(parameter);
  }
}

}  // namespace engine
