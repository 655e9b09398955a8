#include "net/handlers.h"

#include "net/network.h"
#include "services/message.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

struct Push {
  std::string path;
  OnPush::Action action;
  PushChannel channel;
};

// Created by the first registration, before main().
auto& Pushes() {
  static std::vector<Push> all;
  return all;
}
struct Reply {
  OnReply::Action action;
  OnReply::Of of;
  List<std::string> news;
};
auto& Replies() {
  static std::multimap<std::string, Reply> all;
  return all;
}
auto& RefusalsByCode() {
  static std::multimap<std::string, OnRefusal::Action> all;
  return all;
}

// Queries that the city needs from the start are retried until they are answered once: otherwise
// quests or chat would be missing until the next reconnect.
void RetryUntilFirstReply(const std::string& path, const Json& reply,
                          const Ref<cRequest>& request) {
  auto data = Data();
  if (!request || !data->kingdom || Network::SaysLoginOrClientExpired(reply)) return;
  const std::string asked = path + request->param.Serialize();
  if (!reply["noAnswer"].Bool())
    data->there.insert(asked);
  else if (!data->there.count(asked))
    Network::instance->ScheduleRetry(request);
}

template <class All>
void LogDuplicates(const All& all, const char* kind) {
  for (const auto& [name, one] : all)
    if (all.count(name) > 1) log::Failure(kind + name, "has two places");
}

}  // namespace

OnPush::OnPush(const char* path, Action action, PushChannel channel) {
  Pushes().push_back({path, action ? std::move(action) : [](const Json&) {}, channel});
}

void OnPush::Each(PushChannel channel,
                  const std::function<void(const std::string&, const Action&)>& f) {
  for (const Push& push : Pushes())
    if (push.channel == channel) f(push.path, push.action);
}

OnReply::OnReply(const char* path, Action action, Of of, List<std::string> news) {
  Replies().emplace(path, Reply{std::move(action), of, std::move(news)});
}

OnReply::Action OnReply::TrackEvent(const char* event) {
  return [event](const Json&, auto&) { Tracker::Event(event); };
}

void OnReply::Run(const std::string& path, const Json& reply, const Ref<cRequest>& request) {
  auto it = Replies().find(path);
  if (it == Replies().end()) return;
  const auto& [action, of, news] = it->second;
  if (of == kRetriedSnapshot) RetryUntilFirstReply(path, reply, request);
  if (of == kAll || reply["result"].Bool())
    Guarded("reply " + path, [&] { action(reply, request); });
}

bool OnReply::IsSnapshot(const std::string& path) {
  auto it = Replies().find(path);
  return it != Replies().end() && (it->second.of == kSnapshot || it->second.of == kRetriedSnapshot);
}

bool OnReply::IsInvalidatedBy(const std::string& push, const std::string& path) {
  auto it = Replies().find(path);
  return it != Replies().end() && it->second.news.Contains(push);
}

void OnReply::Check() { LogDuplicates(Replies(), "reply "); }

OnRefusal::OnRefusal(const char* code, Action action) { RefusalsByCode().emplace(code, action); }

void OnRefusal::Alert(const Refused& refused) {
  On<Message>::Publish({Message::kAlert, refused.code});
}

OnRefusal::Action OnRefusal::Find(const std::string& code) {
  auto it = RefusalsByCode().find(code);
  return it == RefusalsByCode().end() ? nullptr : it->second;
}

void OnRefusal::Check() { LogDuplicates(RefusalsByCode(), "refusal "); }

}  // namespace ostravel
