#include "ui/reddot.h"

#include <algorithm>
#include <limits>

#include "state/data_manager.h"

namespace ostravel {
namespace {

using Counts = std::map<std::string, DotCount::Count, std::less<>>;

// Filled by the features' files before main().
Counts& All() {
  static Counts all;
  return all;
}
std::map<std::string, std::string>& DotIdsByTab() {
  static std::map<std::string, std::string> tabs;
  return tabs;
}

}  // namespace

DotCount::DotCount(const char* id, Count count, const List<std::string>& tabs) {
  All()[id] = std::move(count);
  for (const auto& key : tabs) DotIdsByTab()[key] = id;
}

int64_t DotCount::Sum(const List<int>& entries) {
  int64_t count = 0;
  for (int entry : entries) count += Data()->reddots.Get(entry);
  return count;
}

int64_t DotCount::Of(const std::string& id) {
  auto found = All().find(id);
  return found == All().end() ? 0 : found->second();
}

std::string DotCount::IdForTab(const std::string& key) {
  auto found = DotIdsByTab().find(key);
  return found == DotIdsByTab().end() ? "" : found->second;
}

FIELDS(WGReddot, Item, goVisible, id, txtCount, isForceInput)

void WGReddot::Start() {
  Listen("s/reddot/update", &WGReddot::OnUpdate);
  Listen("s/pkgitem/new", &WGReddot::OnUpdate);
  Listen("s/reddot/list", &WGReddot::OnUpdate);
  Listen("s/item/update", &WGReddot::OnUpdate);   // the bag's dot counts new items
  Listen("s/alliance/own", &WGReddot::OnUpdate);  // members see what waits in the alliance
  if (!isForceInput) Render();
}

void WGReddot::SetCount(int count) {
  customCount = count;
  Render();
}

void WriteCountAndResizeBadge(Node& badge, const Ptr<Text>& text, int count) {
  UI::SetText(text, count > 99 ? "99+" : std::to_string(count));
  constexpr float kHigh = 40;  // the badge of a new row has no size yet
  badge.SetSize({std::max(kHigh, text->PreferredWidth() + 18), kHigh});
}

int WGReddot::Count() const {
  if (id == "custom" || id == "quest_event_node") return customCount;
  return int(std::clamp<int64_t>(DotCount::Of(id), 0, std::numeric_limits<int>::max()));
}

void WGReddot::Render() {
  if (Data()->reddots.empty()) return;  // the server hasn't sent them yet
  isForceInput = false;
  int count = Count();
  WriteCountAndResizeBadge(*node(), txtCount, count);
  SetVisible(goVisible, count > 0);
}

}  // namespace ostravel
