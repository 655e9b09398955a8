#include "end_to_end/on_map.h"

#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_app.h"

namespace ostravel {

void OnMap::SetUp() {
  InCity::SetUp();
  if (HasFatalFailure()) return;
  if (isAlone) play.Tell("quiet");
  ASSERT_TRUE(play.Tap("btnField"));
  ASSERT_TRUE(play.Until([] { return FieldControl::instance && !UIApp::instance->clouding; }));
  play.For(3);  // the clouds open
}

Ref<FieldObject> OnMap::Near(int code) {
  return Nearest([code](auto& fo) { return fo.code == code; });
}

Ref<FieldObject> OnMap::Nearest(const std::function<bool(const FieldObject&)>& fits) {
  Ref<FieldObject> found;
  float best = 0;
  for (auto& [id, fo] : Grid::foIdMap) {
    const float way = (Vec2{float(fo->x()), float(fo->y())} - Grid::center).Length();
    if (fits(*fo) && (!found || way < best)) found = fo, best = way;
  }
  return found;
}

Ref<FieldObject> OnMap::Shrine(int code, const char* phase, const char* more) {
  const Json shrine =
      play.Tell("siege", Json::Parse("{\"code\": " + std::to_string(code) + ", \"phase\": \"" +
                                     phase + "\", \"seconds\": 100000" + more + "}"));
  const Json loc = shrine["fo"]["loc"];
  const int x = loc[1].Int(), y = loc[2].Int();
  FieldControl::instance->SetGrid({float(x), float(y)});
  play.Until([&] { return Grid::GetMap(x, y)->code != 0; });
  play.For(0.5);
  return Grid::GetMap(x, y);
}

Ref<FieldObject> OnMap::Castle() { return Grid::GetMap(Data()->kingdom->fieldObjectId); }

void OnMap::TapCell(int x, int y) {
  FieldControl::instance->SetGrid({float(x), float(y)});
  play.For(0.2);
  const Vec2 middle = Screen::ToPixels({});
  pointer::QueuePress(0, middle);
  play.For(0.05);
  pointer::QueueRelease(0, middle);
  play.For(0.3);
}

}  // namespace ostravel
