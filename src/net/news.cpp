#include "net/news.h"

#include "net/network.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Push {
  std::string path;
  OnPush::Action action;
  Line line;
};

// Made by the first that registers, before the game begins.
auto& Pushes() {
  static std::vector<Push> all;
  return all;
}
auto& Replies() {
  static std::vector<OnReply> all;
  return all;
}
auto& Refusals() {
  static std::multimap<std::string, OnRefusal::Action> all;
  return all;
}

}  // namespace

OnPush::OnPush(const char* path, Action action, Line line) {
  Pushes().push_back({path, action ? std::move(action) : [](const Json&) {}, line});
}

void OnPush::Each(Line line, const std::function<void(const std::string&, const Action&)>& f) {
  for (const Push& push : Pushes())
    if (push.line == line) f(push.path, push.action);
}

OnReply::OnReply(const char* path, Action action, IfLost lost)
    : path(path), action(action), lost(lost) {
  Replies().push_back(*this);
}

const std::vector<OnReply>& OnReply::All() { return Replies(); }

OnRefusal::OnRefusal(const char* code, Action action) { Refusals().emplace(code, action); }

void OnRefusal::Alert(const Refused& refused) { Core::ui()->AddErrorCode(refused.code); }

OnRefusal::Action OnRefusal::Find(const std::string& code) {
  auto it = Refusals().find(code);
  return it == Refusals().end() ? nullptr : it->second;
}

void OnRefusal::Check() {
  for (const auto& [code, action] : Refusals())
    if (Refusals().count(code) > 1) log::Failure("refusal " + code, "told by two features");
}

}  // namespace ostravel
