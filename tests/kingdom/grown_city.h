// A city without a server, which only records requests.
#pragma once

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "harness/screen.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

// The camera reaches buildings at once.
struct AtHome {
  AtHome() {
    Scenes::Register("Kingdom", [] {});
    Scenes::Load("Kingdom");
  }
};

class GrownCity {
 public:
  GrownCity();
  ~GrownCity();

  // Adds a building, before or after the city is shown.
  Ref<Buildings> Build(int position, int code, int level, const std::string& more = "{}");
  void BuildAll();  // one of each kind
  KingdomControl* Show();
  Ptr<objBuilding> At(int position) { return KingdomControl::instance->FindSlot(position); }

  void Frames(int count, double seconds = 1.0 / 60);
  void Pass(double seconds);  // on the screen and the server's clock
  void Tap(const Ptr<Node>& node) { harness::Tap(*node); }
  void Reply(const std::string& path, const std::string& json);
  std::string Requests();                        // paths of the requests since the last call
  std::string Told() { return server->Told(); }  // members of these requests
  void Picture(const std::string& name) { harness::Picture(name); }

  Ptr<DataManager> data;

 private:
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();
};

}  // namespace ostravel
