// Scrolls through a chat of 5,000 lines: CPU time of each frame and of loading each page of older
// lines.
#include <benchmark/benchmark.h>

#include "kingdom/grown_city.h"
#include "social/chat_lines.h"
#include "social/popup_chat.h"
#include "state/social_state.h"
#include "work.h"

namespace {

using namespace ostravel;

// A mix of texts, places and emoji
Ref<ChatLogData> Line(int i, Time now) {
  static const char* kWords[] = {"Good evening!", "Who has stone to spare? My wall needs some.",
                                 "The monsters at the lake are weak today, and there are many of "
                                 "them. Whoever needs crystals should go there before the night."};
  auto line = Make<ChatLogData>();
  // Twelve digits followed by twelve zeros give an id of 24 characters. As the length is the same
  // for each line, comparing ids as text gives the order of the lines.
  line->_id = std::to_string(100000000000 + i) + "000000000000";
  line->channel = "w1";
  line->from = "Hedwig";
  // The player's own lines are those with i divisible by 5. These are also the lines of type 2 and
  // 7 below, so the ordinary texts all come from "other".
  line->fromId = i % 5 ? "other" : Data()->kingdom->_id;
  line->faceCode = i % 9 + 1;
  line->registered = now + 30 * (i - 5000);
  line->type = i % 10 == 0 ? 2 : i % 10 == 5 ? 7 : 1;
  line->text = line->type == 2   ? "Lv.3?fo_20100101"
               : line->type == 7 ? "[soldier_hi]"
                                 : kWords[i % 3];
  return line;
}

void ReadsBack(benchmark::State& state) {
  GrownCity city;
  city.Show();
  city.Frames(3);
  Screen::SetUnseen(false);
  auto data = Data();
  auto talk = SessionState<SocialState>();
  // The lines are stored before the window opens, so the benchmark needs no answer from a server.
  for (int i = 0; i < 5000; i++) talk->GetChatLogs("w1").Add(Line(i, data->GetServerTime()));
  auto world = Make<ChannelData>();
  world->channel = "w1";
  world->chatChannel = 1;
  talk->chatChannels = {world};
  double page = 0, frame = 0, all = 0;
  int frames = 0, rows = 0, read = 0;
  for (auto _ : state) {
    auto chat = Core::ui()->Open<PopupChat>();
    chat->SetDefaultChannel("w1");
    city.Frames(30);
    // Returns the CPU time of one action and raises `longest` if this one took longer. Pages and
    // frames thus keep separate maxima.
    auto timed = [](double& longest, auto action) {
      const double start = CpuMs();
      action();
      const double took = CpuMs() - start;
      longest = std::max(longest, took);
      return took;
    };
    auto lines = chat->lstChatLogs;
    // Loads pages until a call of More() leaves the count unchanged. This relies on More() adding
    // its lines before it returns. That last call, which adds nothing, is timed too.
    for (int known = 0; known < lines->GetCount();) {
      known = lines->GetCount();
      timed(page, [&] { chat->More(); });
    }
    auto scroll = lines->GetScrollRect();
    constexpr int kSteps = 3000;
    for (int i = 0; i <= kSteps; i++) {
      // Goes from 0 to 1 in 3,001 frames, both ends included.
      scroll->SetVertical(float(i) / kSteps);
      all += timed(frame, [&] { city.Frames(1); });
      frames++;
      // The most row objects that existed at once, to be compared with the number of lines in the
      // list.
      rows = std::max(rows, lines->items.Count());
    }
    read = lines->GetCount();
    chat->Hide();
    city.Frames(2);
  }
  state.counters["longest page ms"] = page;
  state.counters["longest frame ms"] = frame;
  state.counters["frame ms"] = all / frames;
  state.counters["rows"] = rows;
  state.counters["lines"] = read;
}
BENCHMARK(ReadsBack)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
