// Questions to the server, and what players see until they are answered.
#include <algorithm>

#include "engine/draw/ahead.h"
#include "net/network.h"
#include "services/core.h"
#include "services/resource_manager.h"
#include "services/time_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Nobody is held for longer by a server that says nothing.
constexpr float kPatience = 3;

// The window in which a screen stands; itself where there is none.
Node* WindowOf(const UI& screen) {
  auto* window = screen.node()->Above<Popup>();
  return window ? window->node() : screen.node();
}

bool IsWayOut(const Node& object) { return object.name == "btnBack" || object.name == "btnClose"; }

List<Ptr<UI>> patient;  // whose window waits without holding anybody

}  // namespace

// --- asking

void UI::Pose(const Manner& manner, const std::function<void()>& question, Heard answer) {
  auto request = Network::SentBy(question, !manner.reads);
  if (!request) return;  // it waits for an answer already, or there was nothing to ask
  std::erase_if(questions, [&](const Question& one) {
    return one.manner.area == manner.area && one.request->cmd == request->cmd;
  });
  questions.push_back({manner, request});
  request->answer = {this, [this, answer](const std::string& path, const JSONObject& json) {
                       Answer(path, json, answer);
                     }};
  if (manner.area)
    ShowLoading(manner.area, manner.alpha);
  else if (!manner.reads)
    ShowLoading();
}

void UI::Answer(const std::string& path, const JSONObject& json, const Heard& answer) {
  auto asked = std::find_if(questions.begin(), questions.end(),
                            [](const Question& one) { return one.request == Network::Answered(); });
  if (asked == questions.end()) return;  // it was asked anew meanwhile
  const Manner manner = asked->manner;
  if (manner.reads && Network::Retry(json)) return;
  questions.erase(asked);
  try {
    answer(path, json);
  } catch (...) {
    EndWait(manner);
    throw;
  }
  EndWait(manner);
}

void UI::EndWait(const Manner& manner) {
  const bool more = std::any_of(questions.begin(), questions.end(), [&](const Question& one) {
    return one.manner.area == manner.area && (manner.area || !one.manner.reads);
  });
  if (more) return;
  if (manner.area)
    HideLoading(manner.area);
  else if (!manner.reads)
    HideLoading();
}

void UI::StopAsking(const Ptr<Node>& area) {
  const auto all = std::exchange(questions, {});
  for (const Question& one : all)
    if (area && one.manner.area != area) questions.push_back(one);
  for (const Question& one : all)
    if (!area || one.manner.area == area) EndWait(one.manner);
}

// --- waiting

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
  held = true;
  patient.Add(this);
}

void UI::HideLoading() {
  if (loading) loading->Close();
  loading = nullptr;
  held = false;
  std::erase_if(patient, [this](const auto& one) { return !one || one == this; });
}

bool UI::IsOutOfReach(const Ptr<Node>& object) const {
  const bool out = object && IsWayOut(*object);
  if (IsLoading()) return !out || loading || blocker;
  return !out && std::any_of(patient.begin(), patient.end(), [&](const Ptr<UI>& one) {
    return one && one->held && object && object->IsChildOf(WindowOf(*one));
  });
}

UI::Mark* UI::MarkOf(const Ptr<Node>& area) {
  for (Mark& mark : marks)
    if (mark.area == area) return &mark;
  return nullptr;
}

void UI::ShowLoading(const Ptr<Node>& object, float alpha) {
  if (!object) return;
  if (!MarkOf(object)) marks.push_back({object, Core::res()->Instant("Loading", object->parent())});
  MarkOf(object)->turn = ++turns;
  object->GetOrAdd<Group>()->SetAlpha(alpha);
  if (!blocker) blocker = Core::ui()->Over<OverBlocker>();
  auto letGo = [this, object, turn = turns] {
    Mark* mark = MarkOf(object);
    if (!mark || mark->turn != turn) return;
    SetInteractive(object, false);
    if (turn != turns) return;  // something else waits since
    if (blocker) blocker->Close();
    blocker = nullptr;
  };
  Core::time()->Invoke(Handler(this, letGo), kPatience);
}

void UI::HideLoading(const Ptr<Node>& object, float delay) {
  Mark* mark = MarkOf(object);
  if (!mark) return;
  auto hide = [this, object, turn = mark->turn] {
    Mark* now = MarkOf(object);
    if (!now || now->turn != turn) return;  // it waits for the next answer already
    ahead::Gather();
    if (now->sign) now->sign->Destroy();
    marks.erase(marks.begin() + (now - marks.data()));
    if (object) object->GetOrAdd<Group>()->SetAlpha(1);
    SetInteractive(object, true);
    if (!marks.empty()) return;
    if (blocker) blocker->Close();
    blocker = nullptr;
  };
  Core::time()->Invoke(Handler(this, hide), delay);
}

void UI::ReleaseLoading() {
  HideLoading();
  if (blocker) blocker->Close();
  blocker = nullptr;
  for (const Mark& mark : std::exchange(marks, {})) {
    if (mark.sign) mark.sign->Destroy();
    auto* group = mark.area ? mark.area->Get<Group>() : nullptr;
    if (!group) continue;
    group->SetAlpha(1);
    group->SetTouchable(true);
  }
}

}  // namespace ostravel
