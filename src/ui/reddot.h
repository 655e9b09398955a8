// The red number on a button, tab or row: how many things wait there.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

// Defines what a red dot counts. Each feature registers its own:
//
//   const DotCount dots[]{{"quest_main", {ReddotIdx::quest_main}, {"QUEST_MAIN"}}};
//
// Templates use the `id`. Tabs, which are named by the keys of their texts, show the dot by
// themselves.
struct DotCount {
  using Count = std::function<int64_t()>;
  DotCount(const char* id, Count count, const List<std::string>& tabs = {});
  // The sum of these entries of the server's list.
  DotCount(const char* id, const List<int>& entries, const List<std::string>& tabs = {})
      : DotCount(
            id, [entries] { return Sum(entries); }, tabs) {}

  static int64_t Sum(const List<int>& entries);
  static int64_t Of(const std::string& id);             // 0 for an unknown id
  static std::string IdForTab(const std::string& key);  // id of a tab's dot, or ""
};

// Writes a number on a badge and fits the badge to it: 7, or 99+.
void WriteCountAndResizeBadge(Node& badge, const Ptr<Text>& text, int count);

class WGReddot : public Item {
 public:
  Ptr<Node> goVisible;
  std::string id;  // of a DotCount, or "custom"
  Ptr<Text> txtCount;
  int customCount = 0;
  bool isForceInput = false;  // shows nothing until a count is set

  void SetCount(int count);
  void ForceRender(int count) { SetCount(count); }
  void Render() override;
  void Start() override;

 private:
  int Count() const;
  void OnUpdate(const std::string&, const JSONObject&) { Render(); }
};

}  // namespace ostravel
