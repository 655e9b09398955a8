// The lines of a channel: thousands of lines of different heights, shown with a few rows that are
// reused. Lines that are added above or below don't move what the player reads.
#pragma once

#include <set>

#include "state/social_records.h"
#include "ui/list_view.h"
#include "ui/wheel_scroll.h"

namespace ostravel {

// A row for a chat line.
class ChatRow : public ItemOf<ChatLogData> {
 public:
  static constexpr float WIDTH = 1340;  // minimum; a wider list has wider rows
  virtual void Fit() {}                 // sets the row's height for its text
};

class ChatLines : public ListView {
 public:
  static constexpr float BOTTOM_THRESHOLD = 10;

  std::set<std::string> translated;  // lines that show their translation

  using ListView::Set;
  void Set(const List<Ref<Record>>& list) override;
  int GetCount() const override { return datas.Count(); }
  Ptr<Item> GetItem(int index) const override;  // null if no row shows the record now
  Ref<ChatLogData> Line(int index) const { return datas[index].As<ChatLogData>(); }

  // Changes the list while the visible lines stay in place.
  void KeepScroll(const std::function<void()>& change);
  void InsertByTime(const Ref<ChatLogData>& line);  // after all lines that aren't newer
  // Replaces the line with the same id, if there is one.
  void Replace(const Ref<ChatLogData>& line);

  bool IsBottom();
  // Distance by which the list is pulled beyond its upper end.
  float PulledBy() const { return -ScrolledFromTop(); }
  // Whether the wheel was turned at the upper end since the last call, to request older lines.
  bool ConsumeWheelTurnAtTop() const;

  void LateFrame() override { Show(); }  // after the list has moved in this frame

 protected:
  void Prepare() override;

 private:
  float ScrolledFromTop() const;
  float Measure(const Ref<ChatLogData>& line);
  int FirstInView();
  void UpdateRowTopsIfStale();
  void MoveContentUp(float distance);
  void Show();
  Ptr<ChatRow> ReuseOrCreateRow(const std::string& kind);
  void ReleaseRow(const Ptr<Item>& row);

  Ptr<WheelScroll> scroll;
  Ptr<Layout> layout;
  float originY = 0;               // of the content when it isn't scrolled
  List<float> heights, tops;       // of each line
  bool arranged = false;           // the tops are valid
  Map<List<Ptr<ChatRow>>> unused;  // unused rows by template
};

}  // namespace ostravel
