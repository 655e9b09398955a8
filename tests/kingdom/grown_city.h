// A city on the screen without a server: what the game asks for is only written down.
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

// Whoever is led to a place of the city is there already.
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

  // A building of the kingdom, before or after the city is shown.
  Ref<Buildings> Build(int position, int code, int level, const std::string& more = "{}");
  void BuildAll();  // everything that a city can have
  KingdomControl* Show();
  Ptr<objBuilding> At(int position) { return KingdomControl::instance->GetBuilding(position); }

  void Frames(int count, double seconds = 1.0 / 60);
  void Pass(double seconds);  // on the screen and on the server's clock
  void Tap(const Ptr<Node>& node) { harness::Tap(*node); }
  void Reply(const std::string& path, const std::string& json);
  std::string Requests();                        // the paths asked for since the last call
  std::string Told() { return server->Told(); }  // what those requests contained
  void Picture(const std::string& name) { harness::Picture(name); }

  Ptr<DataManager> data;

 private:
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();
};

}  // namespace ostravel
