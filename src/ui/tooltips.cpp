#include "ui/tooltips.h"

#include <algorithm>

#include "app/common.h"
#include "app/core.h"
#include "app/input_manager.h"
#include "app/native_manager.h"
#include "engine/core/loop.h"
#include "engine/draw/screen.h"
#include "engine/net/http.h"
#include "engine/ui/layout.h"
#include "engine/ui/template.h"

namespace ostravel {

FIELDS(TooltipBase, Over, arrow, bg)
FIELDS(PanelTooltip, TooltipBase, imgIcon, txtTitle, lstAttributes)
FIELDS(PanelDescTooltip, TooltipBase, txtTitle, txtDesc)
FIELDS(PanelDescTooltip2, TooltipBase, txtDesc)
FIELDS(PanelTextTooltip, TooltipBase, lstLinks, btnCopyAll)
FIELDS(NodeTooltipLine, Item, txtLine, data)
FIELDS(NodeTooltipLink, Item, txtLink, data)
OPTIONAL(TooltipBase, arrow)

void TooltipBase::Start() { EveryFrame(Handler(this, &TooltipBase::Watch)); }

void TooltipBase::Watch() {
  bool touched = Core::input()->IsTouchNonblockStart() && !pointer::Over(bg.get());
  if (touched || application::BackPressed()) Hide();
}

void TooltipBase::PlaceBeside(const Ptr<Node>& target) {
  ForceLayout(node());
  ViewBounds box = ViewUtil::GetBounds(target);
  Vec2 half = Screen::Units() / 2, size = bg->size();
  constexpr float kGap = 18;  // room for the arrow
  bool left = box.right + kGap + size.x > half.x;
  float x = left ? box.left - kGap - size.x / 2 : box.right + kGap + size.x / 2;
  float y = std::clamp(box.center.y, -half.y + size.y / 2, half.y - size.y / 2);
  bg->SetWorldPosition(Vec2{x, y});
  if (!arrow) return;
  arrow->SetRotation(left ? 90.f : -90.f);
  arrow->SetWorldPosition(Vec2{left ? x + size.x / 2 : x - size.x / 2, box.center.y});
}

void PanelTooltip::SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& icon,
                           const List<std::string>& texts) {
  SetText(txtTitle, title);
  SetImage(imgIcon, icon);
  SetVisible(imgIcon, !icon.empty());
  lstAttributes->Set(Values(texts));
  PlaceBeside(go);
}

void NodeTooltipLine::SetData(const Ref<Record>& d) {
  data = d.As<Value>();
  SetText(txtLine, data->value);
}

void PanelDescTooltip::SetInfo(const Ptr<Node>& go, const std::string& title,
                               const std::string& desc) {
  SetText(txtTitle, title);
  SetText(txtDesc, desc);
  PlaceBeside(go);
}

void PanelDescTooltip2::SetInfo(const Ptr<Node>& go, const std::string& desc) {
  SetText(txtDesc, desc);
  PlaceBeside(go);
}

void PanelTextTooltip::SetInfo(const Ptr<Node>& go, const std::string& t) {
  text = t;
  lstLinks->Set(Values(GetLinks()));
  AddClick(btnCopyAll, Handler(this, &PanelTextTooltip::Copy));
  PlaceBeside(go);
}

List<std::string> PanelTextTooltip::GetLinks() const {
  List<std::string> links;
  for (size_t at = text.find("http"); at != std::string::npos; at = text.find("http", at)) {
    std::string link = text.substr(at, text.find_first_of(" \n", at) - at);
    at += link.size();
    // Only what is an address of the web opens.
    if (auto url = Url::Parse(link); url && url->IsWeb()) links.Add(link);
  }
  return links;
}

void PanelTextTooltip::Copy() { Core::native()->Call("system.copy", text); }

void NodeTooltipLink::SetData(const Ref<Record>& d) {
  data = d.As<Value>();
  SetText(txtLink, data->value, true);
}

void NodeTooltipLink::Start() {
  AddClick(node(), [this] { Core::native()->Call("system.link", data->value.Str()); });
}

}  // namespace ostravel
