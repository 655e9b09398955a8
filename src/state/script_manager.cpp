#include "state/script_manager.h"

namespace ostravel {
namespace {

Ptr<ScriptManager> one;

}  // namespace

FIELDS(ScriptManager, Root)

Ptr<ScriptManager> ScriptManager::instance() {
  if (!one) Node::Create("_ScriptManager")->Add<ScriptManager>();
  return one;
}

void ScriptManager::Wake() {
  if (one) return node()->Destroy();
  one = this;
  node()->KeepRootAcrossScenes();
}

void ScriptManager::ReadAsset(const std::string& id, const std::string& key) {
  LoadTableByKey(id, [&](const Json& row) { return row[key].Str(); });
}

void ScriptManager::ReadAsset(const std::string& id, const std::string& key1,
                              const std::string& key2) {
  LoadTableByKey(id, [&](const Json& row) { return row[key1].Str() + "|" + row[key2].Str(); });
}

void ScriptManager::LoadTableByKey(const std::string& id,
                                   const std::function<std::string(const Json& row)>& key) {
  Json rows = Json::Object();
  Json::Parse(Core::res()->Read("Data/" + id)).Each([&](const std::string&, const Json& row) {
    std::string name = key(row);
    if (!rows.Has(name)) rows.Set(name, row);
  });
  mData.Set(id, rows);
}

}  // namespace ostravel
