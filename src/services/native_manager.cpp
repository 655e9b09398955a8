#include "services/native_manager.h"

#include <algorithm>

#include "engine/core/settings.h"
#include "engine/data/text.h"
#include "engine/host/host.h"
#include "services/common.h"
#include "services/core.h"
#include "services/message.h"

namespace ostravel {
namespace {

// Makes an object of pairs of a name and a value, with all values as text.
Json ObjectFromPairs(const List<Json>& values) {
  Json object = Json::Object();
  for (int i = 0; i + 1 < values.Count(); i += 2) object.Set(values[i].Str(), values[i + 1].Str());
  return object;
}

}  // namespace

FIELDS(NativeManager, Root)

Ptr<NativeManager> Core::native() { return main()->GetOrAdd<NativeManager>(); }

void NativeManager::Wake() {
  Ptr<NativeManager> self = this;
  TheHost().on_call = [self](const std::string& operation, const std::string& text) {
    const auto call = TheHost().answered;
    if (self && operation == "Response") self->Response(text, call.command, call.parameter);
    if (operation == "InitApp") On<HostReady>::Publish({text});
  };
}

void NativeManager::Call(const std::string& command, const std::string& param) {
  TheHost().Call(command, param);
}

void NativeManager::Call(const std::string& command, const std::string& param, ResponseHandler r,
                         ResponseHandler failed) {
  Add({command, param, std::move(r), std::move(failed)});
  TheHost().Call(command, param, true);
}

void NativeManager::ListenForReply(const std::string& command, ResponseHandler r,
                                   ResponseHandler failed) {
  Add({command, "", std::move(r), std::move(failed), false});
}

void NativeManager::Add(Waiting now) {
  std::erase_if(waiting, [&](const Waiting& one) {
    return (one.command == now.command && one.param == now.param) || !one.reply;
  });
  waiting.push_back(std::move(now));
}

void NativeManager::OfferUpdate(const std::string& url) {
  Call("system.update",
       Join({Common::GetI2Text("notice_update_title"), Common::GetI2Text("notice_update_message"),
             url, Common::GetI2Text("StoreUpdate"), Common::GetI2Text("Close")}));
}

void NativeManager::Response(const std::string& value, const std::string& command,
                             const std::string& param) {
  auto asker = std::find_if(waiting.rbegin(), waiting.rend(), [&](const Waiting& one) {
    if (command.empty()) return one.asked;
    return one.command == command && (param.empty() || one.param == param);
  });
  const bool known = asker != waiting.rend();
  const Waiting one = known ? *asker : Waiting();
  const bool isFailure = value == "FAIL" || value.starts_with("FAIL^");
  if (known && (!isFailure || one.failed)) waiting.erase(std::next(asker).base());
  if (!isFailure) return one.reply(value);
  const std::string code = value.size() < 5 ? "" : value.substr(5, value.find('^', 5) - 5);
  if (!code.empty()) On<Message>::Publish({Message::kAlert, code});
  one.failed(code);
}

std::string NativeManager::Join(const List<std::string>& fields) {
  List<std::string> clean = fields;
  for (std::string& field : clean) std::erase(field, '^');
  return engine::Join(clean, "^");
}

void Tracker::Event(const std::string& name, const List<Json>& values) {
  Core::native()->Call("tracker.event", name + ":" + ObjectFromPairs(values).Serialize());
}

void Tracker::Property(const List<Json>& values) {
  Core::native()->Call("tracker.property", ObjectFromPairs(values).Serialize());
}

void Tracker::GetItemEvent(int grade) {
  static const char* const events[] = {"get_normal", "get_magic", "get_epic", "get_legendary"};
  if (grade >= 1 && grade <= 4) Event(events[grade - 1]);
}

void Tracker::UserProperty(const JSONObject& json) {
  if (!json.IsObject()) return;
  // Only values that have grown are sent again.
  static const char* const names[] = {"kingdom", "crystal", "vip", "purchase"};
  const std::string prefix = "user_property_";
  auto key = [&prefix](const char* name) { return prefix + name; };
  bool grown = settings::GetInt(key("kingdom")) <= 0;
  for (const char* name : names) grown |= settings::GetInt(key(name)) < json[name].Int();
  if (!grown) return;
  for (const char* name : names) settings::SetInt(key(name), json[name].Int());
  Core::native()->Call("tracker.property", json.Serialize());
}

void Analytics::Send(const std::string& category, const std::string& action,
                     const std::string& label, int value) {
  const std::string s = "\x01";
  Core::native()->Call("analytics.send",
                       category + s + action + s + label + s + std::to_string(value));
}

}  // namespace ostravel
