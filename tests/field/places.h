// The player's kingdom among others on the map, and a server that only listens.
#pragma once

#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "harness/stage.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"

namespace ostravel {

struct Places : Stage {
  Places();
  ~Places() override;

  // An object of the map, such as "'_id': 'orc', 'code': 20200101, 'loc': [1, 40, 50]".
  static Ref<FieldObject> Put(const std::string& members);
  static Json Quoted(std::string json);  // with ' for "
  void Reply(const std::string& path, const std::string& json);
  std::string Asked();  // path and members of all requests since the last call
  static std::string Says(const Ptr<Text>& text) { return UI::GetText(text); }
  static std::string Says(const char* key);
  std::string Toast();  // the last message, which then goes
  void Background();    // for pictures

  Ptr<DataManager> data;

 private:
  struct Listener;
  std::shared_ptr<Listener> server;
};

}  // namespace ostravel
