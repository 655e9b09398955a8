// Questions to the server, and what players see until the answers come.
#include <algorithm>

#include "engine/core/loop.h"
#include "engine/draw/ahead.h"
#include "engine/ui/double_tap.h"
#include "engine/ui/layout.h"
#include "net/network.h"
#include "net/news.h"
#include "net/truth.h"
#include "services/common.h"
#include "services/core.h"
#include "services/on.h"
#include "services/time_manager.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/tapped.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Nobody is held for longer by a server that says nothing.
constexpr float kPatience = 3;

// The window in which a screen stands; for a screen outside windows the screen itself.
Node* WindowOf(const UI& screen) {
  auto* window = screen.node()->Above<Popup>();
  return window ? window->node() : screen.node();
}

bool IsWayOut(const Node& object) { return object.name == "btnBack" || object.name == "btnClose"; }

const On<OrderInDoubt> lost{[](const OrderInDoubt&) { UI::Doubt(); }};

List<Ptr<UI>> patient;  // whose window waits without holding anybody
// What a window that has closed didn't hear yet of what is true. Whoever looks on joins it.
List<Ref<cRequest>> unheard;

// Whether the player reads that he should try again. He need not know which button would ask.
bool IsForNow(const std::string& code) {
  auto words = [](const std::string& of) { return Common::GetI2Text("error_" + of); };
  if (code.empty() || OnRefusal::Find(code)) return false;
  return !UIManager::HasWords(code) || words(code) == words("unknown");
}

// The questions that were refused so, until the next tap asks them anew
std::vector<std::function<void()>> refused;

const On<Tapped> tapped{[](const Tapped&) {
  if (refused.empty()) return;
  auto askAnew = [all = std::exchange(refused, {})] {
    for (auto& ask : all) ask();
  };
  Core::time()->Invoke(Handler::Free(askAnew), 0);  // the tap itself may have asked or left
}};

}  // namespace

// --- asking

void UI::Pose(const Manner& manner, const Ref<cRequest>& queued, Heard answer) {
  if (!queued) return;  // there was nothing to ask, or it is on its way already
  if (manner.purpose == kAct && !Network::MakeOrder(queued)) return;
  const auto request = manner.purpose == kAct ? queued : Network::Shared(queued);
  const bool heard = std::any_of(questions.begin(), questions.end(),
                                 [&](const Question& one) { return one.request == request; });
  const Question question{manner, request, std::move(answer), pointer::Acting()};
  Replace(questions, question);
  Replace(shown, question);
  questions.push_back(question);
  if (!heard) {
    request->answers.Add(
        {this, [this](const std::string& path, const JSONObject& json) { Answer(path, json); }});
    request->joined = clock::FrameCount();
  }
  if (manner.area)
    ShowLoading(manner.area, manner.alpha);
  else if (manner.holds)
    ShowLoading();
}

// A new question replaces an older one for the same area and path. When a new tap asks for an area,
// the player wants to see something else there: all older questions for the area are forgotten.
void UI::Replace(std::vector<Question>& old, const Question& by) {
  std::erase_if(old, [&](const Question& one) {
    if (one.manner.area != by.manner.area || one.manner.purpose != by.manner.purpose) return false;
    const bool tapped = by.manner.area && by.tap != 0 && by.tap != one.tap;
    return one.request->cmd == by.request->cmd || (tapped && by.manner.purpose == kRead);
  });
}

void UI::Answer(const std::string& path, const JSONObject& json) {
  auto isAsked = [asked = Network::Answered()](const Question& one) {
    return one.request == asked;
  };
  std::vector<Question> answered;
  std::copy_if(questions.begin(), questions.end(), std::back_inserter(answered), isAsked);
  if (answered.empty()) return;  // a newer question has replaced this one
  const bool lost = json["noAnswer"].Bool(), over = Network::IsOver(json);
  if (answered[0].manner.purpose != kAct && Network::Retry(json)) return;
  std::erase_if(questions, isAsked);
  const std::string code = json["err"]["code"].Str();
  const bool isDone = json["result"].Bool(), isForNow = !lost && !isDone && IsForNow(code);
  for (const Question& one : answered) {
    const bool isRead = one.manner.purpose == kRead;
    // What a button asks, the same button asks again.
    const bool isEmpty = isRead && isForNow && one.manner.area && !one.manner.area->Get<Button>();
    if ((isRead && isDone) || isEmpty) shown.push_back(one);
    if (isEmpty)
      refused.push_back([screen = Ptr<UI>(this), one] {
        auto isSame = [&](const Question& now) { return now.request == one.request; };
        if (screen && std::ranges::any_of(screen->shown, isSame)) screen->AskAnew(one);
      });
    const bool isHeard = !lost && Guarded("answer to " + path, [&] { one.answer(path, json); });
    if (!isHeard && !over && one.manner.purpose == kAct) {
      one.request->doubted = true;
      Doubt(one.manner);
    }
    EndWait(one.manner);
  }
  // Whoever waits for a window to fill reads that it stays empty, also when the refusal has no text
  // of its own.
  const bool silent =
      !lost && !code.empty() && !OnRefusal::Find(code) && !UIManager::HasWords(code);
  if (silent && std::any_of(answered.begin(), answered.end(), [](const Question& one) {
        return one.manner.purpose == kRead && one.manner.area;
      }))
    Core::ui()->AddErrorToast("unknown");
  for (const Question& one : answered)
    if (!lost && one.request->isStale && one.manner.purpose == kRead) AskAnew(one);
}

void UI::AskAnew(const Question& one) {
  if (one.manner.area && !one.manner.area->ActiveInTree()) return;
  const auto& asked = *one.request;
  Pose({one.manner.area, 1, kRead}, Network::Send(asked.cmd, asked.param, asked.method),
       one.answer);
}

// The next tap must not pay again before the player has seen what is true.
void UI::Doubt(const Manner& manner) {
  auto lookAgain = [this](const std::string&, const JSONObject&) {
    const bool more = std::any_of(questions.begin(), questions.end(),
                                  [](const Question& one) { return one.manner.purpose == kTruth; });
    if (more) return;
    List<Ptr<Node>> windows{WindowOf(*this)};
    if (auto* popup = windows[0]->Get<Popup>()) popup->doubted = true;
    for (auto& popup : FindAll<Popup>())
      if (popup->node() != windows[0]) windows.Add(popup->node());
    for (auto& window : windows)
      for (auto& screen : window->All<UI>())
        if (screen->node()->ActiveInTree()) Guarded("looking again", [&] { screen->LookAgain(); });
    Network::Settle();
  };
  for (const auto& request : AskWhatIsTrue())
    Pose({manner.area, manner.alpha, kTruth, manner.holds}, request, lookAgain);
}

void UI::Doubt() {
  Ptr<UI> screen = Core::ui()->page;
  if (!screen) screen = Find<Popup>();
  if (screen) screen->Doubt({nullptr, 0, kTruth, false});
}

// When the player closes a window before the result of an act is known, the other windows find it
// out and show it.
void UI::PassDoubtOn() const {
  auto time = Core::time();  // none where the game ends
  List<Ref<cRequest>> open;
  for (const Question& one : questions)
    if (one.manner.purpose == kTruth) open.Add(one.request);
  if (!time || open.empty()) return;
  auto passOn = [open] {
    unheard = open;
    Doubt();
    unheard.clear();
  };
  time->Invoke(Handler::Free(passOn), 0);
}

List<Ref<cRequest>> UI::AskWhatIsTrue() {
  if (!DataManager::instance->kingdom) return {};
  std::erase_if(unheard, [](const auto& one) { return !Network::IsOpen(one); });
  return unheard.empty() ? Truth::Ask() : unheard;
}

bool UI::AsksNothing() const {
  const auto parts = node()->All<UI>(true);  // a hidden tab, too
  return std::all_of(parts.begin(), parts.end(), [](auto& one) { return one->shown.empty(); });
}

void UI::LookAgain() {
  Guarded("drawing again", [this] { Render(); });  // what can't be drawn is asked for all the more
  for (const Question& one : std::vector<Question>(shown)) AskAnew(one);
}

void UI::EndWait(const Manner& manner) {
  const bool more = std::any_of(questions.begin(), questions.end(), [&](const Question& one) {
    return one.manner.area == manner.area && (manner.area || one.manner.holds);
  });
  if (more) return;
  if (manner.area && manner.alpha == 1)
    HideLoading(manner.area, 0);  // it has been in view all the time, and the finger is quick
  else if (manner.area)
    HideLoading(manner.area);
  else if (manner.holds)
    HideLoading();
}

void UI::StopAsking(const Ptr<Node>& area) {
  auto isFor = [&](const Question& one) { return !area || one.manner.area == area; };
  const auto all = questions;
  std::erase_if(questions, isFor);
  std::erase_if(shown, isFor);
  for (const Question& one : all) {
    if (!isFor(one)) continue;
    // The act is done all the same, and shows in the windows that are open by then.
    if (one.manner.purpose == kAct) one.request->answers = {nullptr};
    EndWait(one.manner);
  }
}

// --- waiting

// Puts an hourglass into the middle of the area, no higher than the area. In a new window places
// are only known a frame later. When the player leaves the area's tab, the hourglass goes with it.
Ptr<Node> UI::SignOver(const Ptr<Node>& area) {
  auto sign = Core::res()->Instant("Loading", area->parent());
  auto* item = sign->GetOrAdd<LayoutItem>();
  item->outside = true;
  if (area->active())
    item->EveryFrame(Handler(item, [area, sign] {
      if (area && sign) sign->SetActive(area->active());
    }));
  auto place = [area, sign] {
    if (!area || !sign) return;
    const Vec2 size = area->size();
    sign->SetWorldPosition(Vec3(area->WorldRect().center()));
    if (size.y > 0) sign->SetScale(std::min(1.f, size.y / sign->size().y));
  };
  place();
  Core::time()->Invoke(Handler(this, place), 0);
  return sign;
}

void UI::ShowLoading() {
  if (loading || held) return;
  loading = Core::ui()->Over<OverLoading>();
  Core::time()->Invoke(Handler(this,
                               [this, shown = loading] {
                                 if (shown && loading == shown) LetGo();
                               }),
                       kPatience);
}

void UI::ShowNftLoading() {
  if (loading) return;
  loading = Core::ui()->Over("NftLoading");
  if (!loading) ShowLoading();
}

void UI::LetGo() {
  HideLoading();
  held = Core::res()->Instant("Loading", WindowOf(*this));
  patient.Add(this);
}

void UI::HideLoading() {
  if (loading) loading->Close();
  if (held) held->Destroy();
  loading = nullptr;
  held = nullptr;
  std::erase_if(patient, [this](const auto& one) { return !one || one == this; });
}

bool UI::IsOutOfReach(const Ptr<Node>& object) const {
  if (loading) return true;
  if (!object || IsWayOut(*object)) return false;
  auto isWithin = [&](const Mark& mark) { return mark.area && object->IsChildOf(mark.area.get()); };
  if (held || std::any_of(marks.begin(), marks.end(), isWithin)) return true;
  return std::any_of(patient.begin(), patient.end(), [&](const Ptr<UI>& one) {
    return one && one->held && object->IsChildOf(WindowOf(*one));
  });
}

UI::Mark* UI::MarkOf(const Ptr<Node>& area) {
  for (Mark& mark : marks)
    if (mark.area == area) return &mark;
  return nullptr;
}

void UI::ShowLoading(const Ptr<Node>& object, float alpha) {
  if (!object) return;
  if (!MarkOf(object)) marks.push_back({object, SignOver(object)});
  MarkOf(object)->turn = ++turns;
  object->GetOrAdd<Group>()->SetAlpha(alpha);
  SetInteractive(object, false);
}

void UI::HideLoading(const Ptr<Node>& object, float delay) {
  Mark* mark = MarkOf(object);
  if (!mark) return;
  auto hide = [this, object, turn = mark->turn] {
    Mark* now = MarkOf(object);
    if (!now || now->turn != turn) return;  // the area waits for the next answer already
    ahead::Gather();
    if (now->sign) now->sign->Destroy();
    marks.erase(marks.begin() + (now - marks.data()));
    if (object) object->GetOrAdd<Group>()->SetAlpha(1);
    SetInteractive(object, true);
  };
  Core::time()->Invoke(Handler(this, hide), delay);
}

void UI::ReleaseLoading() {
  HideLoading();
  for (const Mark& mark : std::exchange(marks, {})) {
    if (mark.sign) mark.sign->Destroy();
    auto* group = mark.area ? mark.area->Get<Group>() : nullptr;
    if (!group) continue;
    group->SetAlpha(1);
    group->SetTouchable(true);
  }
}

}  // namespace ostravel
