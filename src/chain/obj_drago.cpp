#include "chain/obj_drago.h"

#include <vector>

#include "engine/data/text.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(objDrago, UI, spineDrago, dragoData, objFxs)

namespace {

struct Slot {
  const char *name, *drawing;  // names of the figure
  int glow;
  float speed;  // speed of the glow, different for each part
};
const std::vector<Slot> kSlots[] = {  // by the part's position
    {{"horn_left", "horn/horn_{0}_l", 0, 1}, {"horn_right", "horn/horn_{0}_r", 1, 0.9f}},
    {{"eye", "eye/eye_{0}", 2, 1}},
    {{"head", "head/head_{0}", 3, 1}},
    {{"body", "body/body_{0}", 4, 1}},
    {{"wing_left", "wing/wing_{0}_l1", 5, 1}, {"wing_right", "wing/wing_{0}_r1", 6, 0.9f}},
    {{"leg_left", "leg/leg_{0}_l", 7, 1}, {"leg_right", "leg/leg_{0}_r", 8, 0.9f}},
    {{"tail", "tail/tail_{0}", 9, 1}}};

bool IsLegendary(const DragoPartsData& part) {
  return part.grade == Consts::DragoPartsGrade::legendery;
}

}  // namespace

void objDrago::SetData(const Ref<DragoData>& data) {
  dragoData = data;
  if (data) SetDragoParts(data->parts);
}

void objDrago::SetDragoParts(const List<Ref<DragoPartsData>>& parts) {
  for (auto& slots : kSlots)  // removes the parts of the previous dragon
    for (auto& slot : slots) spineDrago->SetAttachment(slot.name, "");
  for (auto& glow : objFxs) SetVisible(glow, false);
  for (int i = 0; i < parts.Count(); i++) SetDragoParts(i, parts[i]);
}

void objDrago::SetDragoParts(int position, const Ref<DragoPartsData>& part) {
  if (!part || position < 0 || position >= int(std::size(kSlots))) return;
  const int number = part->attr * 10 + (IsLegendary(*part) ? 10 : part->code);
  for (auto& slot : kSlots[position])
    spineDrago->SetAttachment(slot.name, Format(slot.drawing, number));
  for (auto& slot : kSlots[position]) SetFx(slot.glow, part, slot.speed);
}

void objDrago::SetFx(int index, const Ref<DragoPartsData>& part, float timeScale) {
  if (index >= objFxs.Count()) return;
  SetVisible(objFxs[index], IsLegendary(*part));
  const std::string colour = GetColorName(part->attr);
  auto glow = GetFxSpineAni(index);
  if (!IsLegendary(*part) || colour.empty() || !glow) return;
  glow->SetSpine("fx", "fx_legend_" + colour, true);
  glow->PlayAnimation("drago_legend_purple", true);  // the animation has this name in every colour
  glow->SetTimeScale(timeScale);
}

std::string objDrago::GetColorName(int attribute) {
  static constexpr const char* kNames[] = {"red", "blue", "yellow", "green", "purple"};
  return attribute >= 0 && attribute < int(std::size(kNames)) ? kNames[attribute] : "";
}

Ptr<objSpineAni> objDrago::GetFxSpineAni(int index) {
  if (spineFxs.empty())
    for (auto& glow : objFxs) spineFxs.Add(glow ? glow->HereOrBelow<objSpineAni>(true) : nullptr);
  return spineFxs[index];
}

}  // namespace ostravel
