#include "march/move_map.h"

#include <cmath>

#include "engine/core/loop.h"
#include "engine/core/redraw_later.h"
#include "field/grid.h"
#include "services/core.h"
#include "services/utilities.h"
#include "state/march_object.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(MoveMap, Root)

Ptr<MoveMap> MoveMap::instance;

void MoveMap::Wake() {
  instance = this;
  Grid::OnZoneChanged.Add(Handler(this, &MoveMap::UpdateZone));
}

void MoveMap::Start() {
  if (Node* ground = node()->parent()->Child("Flat"))
    feet = Node::Create("feet", ground)->Add<SpriteBatch>();
}

void MoveMap::OnDestroy() {
  if (instance == Ptr<MoveMap>(this)) instance = nullptr;
}

void MoveMap::UpdateZone() {
  List<Ref<MarchObject>> over;
  for (auto& [id, march] : Grid::marchIdMap)
    if (march->IsTimeout()) over.Add(march);
  for (auto& march : over) march->Remove();
}

// --- every frame

void MoveMap::LateFrame() {
  const RedrawLater pace;
  made = false;
  times = std::fmod(times + 0.6f * float(clock::Delta()), 1.f);
  if (feet) feet->sprites.clear();
  List<Ref<MarchObject>> over;
  for (auto& [id, march] : Grid::marchIdMap)
    Guarded("march", [&, &march = march] {
      if (march->IsRemoved()) return over.Add(march);
      march->Render();
      if (march->HasLine() && march->IsLineIn()) DrawLine(*march);
    });
  for (auto& march : over) march->Remove();
  const bool some = feet && !feet->sprites.empty();
  if (some || drawn) feet->RequestRedraw();
  drawn = some;
}

void MoveMap::DrawLine(const MarchObject& mo) {
  static const Color colors[] = {ColorUtil::GetColor(0xD2FF00), ColorUtil::GetColor(0x00F6FF),
                                 ColorUtil::GetColor(0xFF0000), ColorUtil::GetColor(0xFFFFFF)};
  if (!feet) return;
  const auto picture = Core::res()->Get<Sprite>("footprint");
  const bool back = mo.GetStatus() == MarchObject::RETURN_STATUS;
  const Vec2 base = back ? mo.pe : mo.ps, step = mo.direct * (back ? -LINE_GAP : LINE_GAP);
  const float turn = mo.rot + (back ? 270.f : 90.f);  // the picture points to the right
  const int count = int(std::floor(mo.diff.Length() / LINE_GAP));
  for (int i = 0; i < count; i++) {
    const Vec2 at = base + step * (float(i) + times);
    if (Grid::bound.IsIn(at))
      feet->sprites.Add({picture, at, turn, 1, colors[mo.GetAllianceType()]});
  }
}

// --- figures

Ptr<MarchView> MoveMap::GenerateMarch(const Ref<MarchObject>& data) {
  made = true;
  auto* view = Node::Create("March", node())->Add<MarchView>();
  view->Set(data);
  return view;
}

Ptr<MarchTroop> MoveMap::GetTroop(const std::string& type) {
  auto& idle = movers[type];
  while (!idle.empty()) {
    auto troop = idle.front();
    idle.RemoveAt(0);
    if (!troop) continue;
    troop->node()->SetActive(true);
    return troop;
  }
  return Core::res()->Instant(type, Ptr<Node>(node()))->Get<MarchTroop>();
}

void MoveMap::ReleaseTroop(const std::string& type, const Ptr<MarchTroop>& troop) {
  if (!troop) return;
  troop->node()->SetActive(false);
  troop->node()->SetParent(node());
  movers[type].Add(troop);
}

}  // namespace ostravel
