// Small JSON tables that come with the program, with rows found by a key.
#pragma once

#include "engine/data/mapper.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

class ScriptManager : public Component {
 public:
  static Ptr<ScriptManager> instance();  // created on first use

  JSONObject mData = Json::Object();  // by table, then by key
  Map<int> mDic;
  List<std::string> abuseTexts;

  void LoadTable() {}  // does nothing: each table is read when it is used first
  // Reads Data/ID. If a key comes twice, the first row counts; two columns make the key "a|b".
  void ReadAsset(const std::string& id, const std::string& key);
  void ReadAsset(const std::string& id, const std::string& key1, const std::string& key2);
  // The whole file as one record, or null if it doesn't exist.
  template <class T>
  static Ref<T> ReadAsset(const std::string& fileName) {
    return Read<T>(Json::Parse(Core::res()->Read("Data/" + fileName)));
  }

  void Wake() override;

 private:
  void LoadTableByKey(const std::string& id,
                      const std::function<std::string(const Json& row)>& key);
};

}  // namespace ostravel
