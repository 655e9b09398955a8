#include "ui/link_text.h"

#include "engine/net/http.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(LinkText, UI)

List<std::string> WebLink::In(const std::string& text) {
  List<std::string> links;
  for (size_t at = text.find("http"); at != std::string::npos; at = text.find("http", at)) {
    std::string link = text.substr(at, text.find_first_of(" \t\r\n", at) - at);
    at += link.size();
    if (Is(link)) links.Add(link);
  }
  return links;
}

bool WebLink::Is(const std::string& address) {
  auto url = Url::Parse(address);
  return url && url->IsWeb();
}

void WebLink::Open(const std::string& address) {
  if (Is(address)) Core::native()->Call("system.link", address);
}

void LinkText::SetInfo(const std::string& kingdomId, const std::string& parameter) {
  targetKingdomId = kingdomId;
  param = parameter;
}

void LinkText::Start() {
  text = node()->Get<Text>();
  text->touch = true;
  AddClick(node(), &LinkText::OpenTooltip);
}

void LinkText::OpenTooltip() {
  auto popup = Core::ui()->Popup("PopupTextTooltip");
  if (auto* window = dynamic_cast<TextWindow*>(popup.get()))
    window->SetInfo(GetText(text), targetKingdomId, param);
}

}  // namespace ostravel
