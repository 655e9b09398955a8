#include "chain/popup_pick_color.h"

#include "services/utilities.h"

namespace ostravel {

FIELDS(NodeLandColor, Item, imgColor, goSelect)
FIELDS(PopupPickColor, BackPopup, lstColors, btnConfirm)

const List<int> PopupPickColor::COLORS{0xF93822, 0xFE5000, 0xFFD700, 0x00AB84,
                                       0x00249C, 0x440099, 0xBB29BB};

void NodeLandColor::Start() { AddClick(node(), &Item::Select); }

void NodeLandColor::Render() {
  SetColor(imgColor, ColorUtil::GetColor(int(data->value.Int())));
  SetVisible(goSelect, selected());
}

void PopupPickColor::SetData(const Ref<LandInfoData>& land, Callback<uint32_t> chosen) {
  data = land;
  handler = std::move(chosen);
}

void PopupPickColor::Start() {
  AddClick(btnConfirm, &PopupPickColor::OnConfirm);
  lstColors->SetHandler(Handler::Detached([] {}));  // a tap only selects
  lstColors->Set(Values(COLORS));
  const int now = COLORS.IndexOf(int(data->attributes->profile->color));
  if (now >= 0) lstColors->Select(now);
}

void PopupPickColor::OnConfirm() {
  if (auto chosen = lstColors->selectedItem)
    handler(uint32_t(chosen->GetData<Value>()->value.Int()));
  Hide();
}

}  // namespace ostravel
