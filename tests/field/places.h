// A map with the player's castle and other objects, and a server that only records requests.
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

  // Adds an object, such as "'_id': 'orc', 'code': 20200101, 'loc': [1, 40, 50]".
  static Ref<FieldObject> Put(const std::string& members);
  static Json Quoted(std::string json);  // JSON with ' in place of "
  void Reply(const std::string& path, const std::string& json);
  std::string Asked();  // paths and members of all requests since the last call
  static std::string Says(const Ptr<Text>& text) { return UI::GetText(text); }
  static std::string Says(const char* key);
  std::string Toast();  // returns the last toast, and removes it
  void Background();    // for pictures

  Ptr<DataManager> data;

 private:
  struct Listener;
  std::shared_ptr<Listener> server;
};

}  // namespace ostravel
