// The lines of a channel: thousands of them, each as high as its words, through the few rows that
// are in view. Whatever comes above or below, what somebody reads stays where it is.
#pragma once

#include <set>

#include "state/social_records.h"
#include "ui/list_view.h"
#include "ui/wheel_scroll.h"

namespace ostravel {

// Draws a line of the chat.
class ChatRow : public ItemOf<ChatLogData> {
 public:
  static constexpr float WIDTH = 1340;  // at least: a wider list has wider rows
  virtual void Fit() {}                 // makes the row as high as its words need
};

class ChatLines : public ListView {
 public:
  static constexpr float BOTTOM_THRESHOLD = 10;

  std::set<std::string> translated;  // lines that show their translation

  using ListView::Set;
  void Set(const List<Ref<Record>>& list) override;
  int GetCount() const override { return datas.Count(); }
  Ptr<Item> GetItem(int index) const override;  // none where no row shows the record now
  Ref<ChatLogData> Line(int index) const { return datas[index].As<ChatLogData>(); }

  // Makes a change to the list, while the lines in view stay where they are.
  void Keep(const std::function<void()>& change);
  void Insert(const Ref<ChatLogData>& line);  // behind all lines that are as old or older
  // Replaces the line with the same id, if the list has it.
  void Replace(const Ref<ChatLogData>& line);

  bool IsBottom();
  float Pulled() const { return -Scrolled(); }  // how far the list is pulled beyond its upper end
  // Whether the wheel was turned there since the last call: it asks for older lines.
  bool TakeWheel() const;

  void LateFrame() override { Show(); }  // after the list has moved in this frame

 protected:
  void Prepare() override;

 private:
  float Scrolled() const;
  float Measure(const Ref<ChatLogData>& line);
  int FirstInView();
  void Arrange();
  void Shift(float way);
  void Show();
  Ptr<ChatRow> Take(const std::string& kind);
  void PutAway(const Ptr<Item>& row);

  Ptr<WheelScroll> scroll;
  Ptr<Layout> layout;
  float originY = 0;               // of the content at rest
  List<float> heights, tops;       // of each line
  bool arranged = false;           // the tops are right
  Map<List<Ptr<ChatRow>>> unused;  // idle rows, by template
};

}  // namespace ostravel
