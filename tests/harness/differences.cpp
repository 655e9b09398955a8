#include "harness/differences.h"

#include <map>

namespace harness {
namespace {

using engine::Json;

std::string IdOf(const Json& record) {
  for (const char* name : {"_id", "position", "code", "slot", "channel"})
    if (!record[name].Str().empty()) return record[name].Str();
  return record["loc"].Serialize();
}

// Members of an object, or records of a list by their ids. Empty for other lists.
std::map<std::string, Json> Parts(const Json& value) {
  std::map<std::string, Json> parts;
  value.Each([&](const std::string& name, const Json& one) {
    parts.emplace(value.IsArray() ? IdOf(one) : name, one);
  });
  const bool isTold = !parts.contains("") && int(parts.size()) == value.Count();
  return isTold ? parts : std::map<std::string, Json>();
}

std::string Brief(const Json& value) {
  const std::string text = value ? value.Serialize() : "none";
  return text.size() > 400 ? text.substr(0, 400) + "..." : text;
}

struct Comparison {
  const std::set<std::string>& besides;
  std::vector<std::string> lines;

  void Compare(const std::string& way, const std::string& kind, const Json& before,
               const Json& now) {
    if (before == now || besides.contains(kind)) return;
    auto old = Parts(before), young = Parts(now);
    if (!before || !now || (old.empty() && young.empty())) {
      lines.push_back(way + ": " + Brief(before) + ", now " + Brief(now));
      return;
    }
    for (const auto& [name, value] : old) young.try_emplace(name);
    const bool isList = before.IsArray();
    const std::string gap = way.empty() ? "" : " ";
    for (const auto& [name, value] : young)
      Compare(way + gap + name, isList ? kind : kind + gap + name, old[name], value);
  }
};

}  // namespace

std::vector<std::string> Differences(const Json& before, const Json& now,
                                     const std::set<std::string>& besides) {
  Comparison all{besides, {}};
  all.Compare("", "", before, now);
  return all.lines;
}

}  // namespace harness
