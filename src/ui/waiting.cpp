// Tracks a window's requests, and shows that it waits for their replies.
#include <algorithm>

#include "engine/core/loop.h"
#include "engine/draw/ahead.h"
#include "engine/ui/double_tap.h"
#include "engine/ui/layout.h"
#include "net/core_state.h"
#include "net/handlers.h"
#include "net/network.h"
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

// Seconds after which players may leave a window that waits.
constexpr float kPatience = 3;

// The window that contains a panel, or the panel itself if there is none.
Node* WindowOf(const UI& screen) {
  auto* window = screen.node()->HereOrAbove<Popup>();
  return window ? window->node() : screen.node();
}

bool IsCloseButton(const Node& object) {
  return object.name == "btnBack" || object.name == "btnClose";
}

const On<MutationInDoubt> lost{[](const MutationInDoubt&) { UI::Resync(); }};

List<Ptr<UI>> patient;  // windows that wait, but may be left
// Resync queries of a window that has closed. Other windows join them.
List<APIService::Query> unheard;

// Whether the error's text asks the player to try again: then the window retries after the next
// tap, since he can't know which button would.
bool IsTemporaryRefusal(const std::string& code) {
  auto words = [](const std::string& of) { return Common::GetI2Text("error_" + of); };
  if (code.empty() || OnRefusal::Find(code)) return false;
  return !UIManager::HasErrorText(code) || words(code) == words("unknown");
}

// Retry the queries that were refused for now, after the next tap
std::vector<std::function<void()>> refused;

const On<Tapped> tapped{[](const Tapped&) {
  if (refused.empty()) return;
  auto askAnew = [all = std::exchange(refused, {})] {
    for (auto& ask : all) ask();
  };
  // the tap itself may have sent it or closed the window
  Core::time()->Invoke(Handler::Detached(askAnew), 0);
}};

}  // namespace

// --- sending

Ref<cRequest> UI::Track(const WaitOptions& manner, const Ref<cRequest>& queued,
                        ReplyMethod answer) {
  if (!queued) return nullptr;  // fatal alert, or the same mutation is pending
  if (manner.purpose == kAct && !Network::RegisterMutationOrDrop(queued)) return nullptr;
  const Ref<cRequest> request =
      manner.purpose == kAct ? queued : Network::Coalesce(APIService::Query(queued));
  const bool heard = std::any_of(pending.begin(), pending.end(),
                                 [&](const PendingRequest& one) { return one.request == request; });
  const PendingRequest question{manner, request, std::move(answer), pointer::CurrentTapId()};
  RemoveReplaced(pending, question);
  RemoveReplaced(shown, question);
  pending.push_back(question);
  if (!heard) {
    request->answers.Add(
        {this, [this](const std::string& path, const JSONObject& json, const Ref<cRequest>& asked) {
           HandleReply(path, json, asked);
         }});
    request->joinedFrame = clock::FrameCount();
  }
  if (manner.area)
    ShowLoading(manner.area, manner.contentAlpha);
  else if (manner.holds)
    ShowLoading();
  return request;
}

void UI::FetchArea(const Ptr<Node>& area) {
  for (size_t i = 0; i < watched.size(); i++)
    if (watched[i].area == area) FetchWatched(i, area);
}

void UI::Refetch() {
  for (size_t i = 0; i < watched.size(); i++) FetchWatched(i, nullptr);
}

void UI::FetchWatched(size_t index, const Ptr<Node>& area, float contentAlpha) {
  auto handle = [this, index](const std::string& path, const JSONObject& json,
                              const Ref<cRequest>& request) {
    const Watched one = watched[index];
    if (request == one.latest) one.answer(path, json, request);
  };
  watched[index].latest =
      Track({area, contentAlpha, kRead, false, int(index)}, watched[index].query(), handle);
}

// A new request replaces an older one for the same area and path. A new tap on an area means that
// the player wants to see something else there, and replaces all of its older queries.
void UI::RemoveReplaced(std::vector<PendingRequest>& old, const PendingRequest& by) {
  std::erase_if(old, [&](const PendingRequest& one) {
    if (one.manner.area != by.manner.area || one.manner.purpose != by.manner.purpose) return false;
    const bool tapped = by.manner.area && by.tap != 0 && by.tap != one.tap;
    return one.request->cmd == by.request->cmd || (tapped && by.manner.purpose == kRead);
  });
}

void UI::HandleReply(const std::string& path, const JSONObject& json,
                     const Ref<cRequest>& request) {
  auto isAsked = [&](const PendingRequest& one) { return one.request == request; };
  std::vector<PendingRequest> answered;
  std::copy_if(pending.begin(), pending.end(), std::back_inserter(answered), isAsked);
  if (answered.empty()) return;  // replaced by a newer request
  const bool lost = json["noAnswer"].Bool(), over = Network::SaysLoginOrClientExpired(json);
  if (answered[0].manner.purpose != kAct && Network::RetryIfLost(request, json)) return;
  std::erase_if(pending, isAsked);
  const std::string code = json["err"]["code"].Str();
  const bool isDone = json["result"].Bool(),
             isForNow = !lost && !isDone && IsTemporaryRefusal(code);
  bool isUnreadable = false;
  for (const PendingRequest& one : answered) {
    const bool isRead = one.manner.purpose == kRead;
    // A query that a button sends is repeated by that button.
    const bool isEmpty = isRead && isForNow && one.manner.area && !one.manner.area->Get<Button>();
    if ((isRead && isDone) || isEmpty) RememberQuery(one);
    if (isEmpty)
      refused.push_back([screen = Ptr<UI>(this), one] {
        auto isSame = [&](const PendingRequest& now) { return now.request == one.request; };
        if (screen && std::ranges::any_of(screen->shown, isSame)) screen->RepeatQuery(one);
      });
    const bool isHeard =
        !lost && Guarded("answer to " + path, [&] { one.answer(path, json, request); });
    isUnreadable |= isDone && !isHeard;
    if (!isHeard && !over && one.manner.purpose == kAct) {
      one.request->doubted = true;
      Resync(one.manner);
    }
    EndWaitUnlessOthersPending(one.manner);
  }
  // A window that stays empty tells so, even if the refusal has no text of its own.
  const bool silent =
      !lost && !code.empty() && !OnRefusal::Find(code) && !UIManager::HasErrorText(code);
  if ((silent || isUnreadable) &&
      std::any_of(answered.begin(), answered.end(), [](const PendingRequest& one) {
        return one.manner.purpose == kRead && one.manner.area;
      }))
    Core::ui()->AddErrorToast("unknown");
  for (const PendingRequest& one : answered)
    if (!lost && one.request->isStale && one.manner.purpose == kRead) RepeatQuery(one);
}

// Remembers a query whose reply is shown, for the next resync. A watched query is remembered only
// once, with its area.
void UI::RememberQuery(PendingRequest one) {
  if (const int index = one.manner.watched; index >= 0) {
    std::erase_if(shown, [&](const PendingRequest& old) { return old.manner.watched == index; });
    one.manner.area = watched[size_t(index)].area;
  }
  shown.push_back(std::move(one));
}

void UI::RepeatQuery(const PendingRequest& one) {
  if (one.manner.area && !one.manner.area->ActiveInTree()) return;
  if (one.manner.watched >= 0) return FetchWatched(size_t(one.manner.watched), one.manner.area, 1);
  const auto& asked = *one.request;
  Track({one.manner.area, 1, kRead}, Network::Send(asked.cmd, asked.param, asked.method),
        one.answer);
}

// Blocks the window until the current state is shown, so that the next tap can't pay again.
void UI::Resync(const WaitOptions& manner) {
  auto lookAgain = [this](const std::string&, const JSONObject&, const Ref<cRequest>&) {
    const bool more = std::any_of(pending.begin(), pending.end(), [](const PendingRequest& one) {
      return one.manner.purpose == kTruth;
    });
    if (more) return;
    List<Ptr<Node>> windows{WindowOf(*this)};
    if (auto* popup = windows[0]->Get<Popup>()) popup->doubted = true;
    for (auto& popup : FindAllActive<Popup>())
      if (popup->node() != windows[0]) windows.Add(popup->node());
    for (auto& window : windows)
      for (auto& screen : window->AllHereOrBelow<UI>())
        if (screen->node()->ActiveInTree()) Guarded("looking again", [&] { screen->OnResync(); });
    Network::UnlockMutationsOnceQueriesAnswered();
  };
  for (const auto& request : SendResyncQueries())
    Track({manner.area, manner.contentAlpha, kTruth, manner.holds}, request, lookAgain);
}

void UI::Resync() {
  Ptr<UI> screen = Core::ui()->page;
  if (!screen) screen = Find<Popup>();
  if (screen) screen->Resync({nullptr, 0, kTruth, false});
}

// If the player closes the window before the result of a mutation is known, the other windows fetch
// it.
void UI::HandOverResyncToPage() const {
  auto time = Core::time();  // null at the end of the game
  List<APIService::Query> open;
  for (const PendingRequest& one : pending)
    if (one.manner.purpose == kTruth) open.Add(APIService::Query(one.request));
  if (!time || open.empty()) return;
  auto passOn = [open] {
    unheard = open;
    Resync();
    unheard.clear();
  };
  time->Invoke(Handler::Detached(passOn), 0);
}

List<APIService::Query> UI::SendResyncQueries() {
  if (!Data()->kingdom) return {};
  std::erase_if(unheard, [](const auto& one) { return !Network::IsStillPending(one); });
  return unheard.empty() ? FetchCoreState() : unheard;
}

bool UI::ShowsNoServerData() const {
  const auto parts = node()->AllHereOrBelow<UI>(true);  // including hidden tabs
  return std::all_of(parts.begin(), parts.end(), [](auto& one) { return one->shown.empty(); });
}

void UI::OnResync() {
  // if rendering fails, refetching is all the more needed
  Guarded("drawing again", [this] { Render(); });
  for (const PendingRequest& one : std::vector<PendingRequest>(shown)) RepeatQuery(one);
}

void UI::EndWaitUnlessOthersPending(const WaitOptions& manner) {
  const bool more = std::any_of(pending.begin(), pending.end(), [&](const PendingRequest& one) {
    return one.manner.area == manner.area && (manner.area || one.manner.holds);
  });
  if (more) return;
  if (manner.area && manner.contentAlpha == 1)
    HideLoading(manner.area, 0);  // the area was visible all the time, so taps are allowed at once
  else if (manner.area)
    HideLoading(manner.area);
  else if (manner.holds)
    HideLoading();
}

void UI::CancelQueries(const Ptr<Node>& area) {
  auto isFor = [&](const PendingRequest& one) { return !area || one.manner.area == area; };
  const auto all = pending;
  std::erase_if(pending, isFor);
  std::erase_if(shown, isFor);
  for (const PendingRequest& one : all) {
    if (!isFor(one)) continue;
    // The mutation is carried out anyway, and the open windows will show it.
    if (one.manner.purpose == kAct) one.request->answers = {nullptr};
    EndWaitUnlessOthersPending(one.manner);
  }
}

// --- waiting

// Puts an hourglass into the middle of the area, no higher than the area. A new window is laid out
// a frame later. The hourglass is hidden with the area's tab.
Ptr<Node> UI::AddSpinner(const Ptr<Node>& area) {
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
                                 if (shown && loading == shown) AllowLeaving();
                               }),
                       kPatience);
}

void UI::ShowNftLoading() {
  if (loading) return;
  loading = Core::ui()->Over("NftLoading");
  if (!loading) ShowLoading();
}

void UI::AllowLeaving() {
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

bool UI::IsBlocked(const Ptr<Node>& object) const {
  if (loading) return true;
  if (!object || IsCloseButton(*object)) return false;
  auto isWithin = [&](const Mark& mark) {
    return mark.area && object->IsSameOrBelow(mark.area.get());
  };
  if (held || std::any_of(marks.begin(), marks.end(), isWithin)) return true;
  return std::any_of(patient.begin(), patient.end(), [&](const Ptr<UI>& one) {
    return one && one->held && object->IsSameOrBelow(WindowOf(*one));
  });
}

UI::Mark* UI::MarkOf(const Ptr<Node>& area) {
  for (Mark& mark : marks)
    if (mark.area == area) return &mark;
  return nullptr;
}

void UI::ShowLoading(const Ptr<Node>& object, float contentAlpha) {
  if (!object) return;
  if (!MarkOf(object)) marks.push_back({object, AddSpinner(object)});
  MarkOf(object)->turn = ++turns;
  object->GetOrAdd<Group>()->SetAlpha(contentAlpha);
  SetInteractive(object, false);
}

void UI::HideLoading(const Ptr<Node>& object, float delay) {
  Mark* mark = MarkOf(object);
  if (!mark) return;
  auto hide = [this, object, turn = mark->turn] {
    Mark* now = MarkOf(object);
    if (!now || now->turn != turn) return;  // the area waits for another reply
    ahead::HoldLastFrameUntilDecoded();
    if (now->sign) now->sign->Destroy();
    marks.erase(marks.begin() + (now - marks.data()));
    if (object) object->GetOrAdd<Group>()->SetAlpha(1);
    SetInteractive(object, true);
  };
  Core::time()->Invoke(Handler(this, hide), delay);
}

void UI::HideAllLoading() {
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
