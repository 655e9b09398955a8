#include "engine/host/host.h"

#include <SDL.h>

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/program.h"
#include "engine/net/http.h"

namespace engine {
namespace {

std::shared_ptr<Host> host;
std::string own_clipboard;  // without a window

void DeliverReplies() {
  if (auto current = host) current->DeliverReplies();
}
const bool hooked = (loop::On(Phase::kArrivals, "host", &DeliverReplies), true);

}  // namespace

void Host::QueueReply(const Replies& replies, std::string operation, std::string text, double delay,
                      Called answered_call) {
  replies->Add(
      {clock::RealNow() + delay, std::move(operation), std::move(text), std::move(answered_call)});
}

void Host::DeliverReplies() {
  const Replies replies = replies_;
  List<Reply> due;
  std::erase_if(*replies, [&](const Reply& reply) {
    if (reply.due > clock::RealNow() + 1e-6) return false;
    due.push_back(reply);
    return true;
  });
  for (const Reply& reply : due)
    if (auto receiver = on_call) {
      answered = reply.call;
      Guarded("host " + reply.operation, [&] { receiver(reply.operation, reply.text); });
      DeleteDeliveredSale(reply);
    }
}

Host& TheHost() {
  if (!host) host = std::make_shared<DesktopHost>();
  return *host;
}

void SetHost(std::shared_ptr<Host> now) { host = std::move(now); }

bool OpenLink(std::string_view url) {
  auto parsed = Url::Parse(url);
  const std::string wallets = " " + settings::GetText("wallet_schemes") + " ";
  bool fine =
      parsed && (parsed->IsWeb() || wallets.find(" " + parsed->scheme + " ") != std::string::npos);
  if (!fine) {
    log::Warning("refused to open an address that is no web page");
    return false;
  }
  return StartProgram({"xdg-open", std::string(url)});
}

std::string Clipboard() {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return own_clipboard;
  char* text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void SetClipboard(std::string_view text) {
  own_clipboard = text;
  if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(own_clipboard.c_str());
}

}  // namespace engine
