#include "hud/panel_resource.h"

#include "engine/core/behind.h"
#include "engine/ui/tween.h"
#include "hud/panel_top.h"
#include "kingdom/popup_resource.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "shop/popup_package.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/appearance_effect.h"
#include "ui/flying.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeResource, UI, imgResources, txtResources)
FIELDS(PanelResource, UI, nodeResource, btnAdd, goResources, txtCrystal)

namespace {
// Gives a window that covers the resource bar a bar of its own, in the same place. If the window
// opens with the scene, finishes the main screen's animation first.
const On<FullWindowOpened> covers{[](const FullWindowOpened& window) {
  auto bar = Core::res()->Instant("PanelResource", window.under);
  if (auto top = PanelTop::instance; top && top->panelResource) {
    if (auto* effect = top->node()->HereOrAbove<AppearanceEffect>()) effect->InitPlay();
    bar->SetWorldPosition(top->panelResource->node()->WorldPosition());
  }
  if (window.needsRoom) bar->Get<PanelResource>()->SetCrystal();
}};
}  // namespace

void NodeResource::SetInfo(int resourceCode) {
  mResourceCode = resourceCode;
  SetImage(imgResources, Core::res()->GetResourceSpr(resourceCode));
}

void NodeResource::SetValue(int64_t newVal) {
  if (now && *now != newVal) FloatingText::Show(txtResources, newVal - *now);
  now = newVal;
  SetText(txtResources, Common::ConvertResourceToString(newVal));
}

void NodeResource::MovingResourceEffectStart() {
  if (node()->ActiveInTree()) Run(PulseIconAfterDelay());
}

Sequence NodeResource::PulseIconAfterDelay() {
  int mine = ++pulse;
  co_await Seconds(1.1f);
  for (int i = 0; i < 5 && mine == pulse; ++i) {
    tween::Scale(imgResources->node(), 1.2f, 0.05f);
    co_await Seconds(0.05f);
    tween::Scale(imgResources->node(), 1, 0.05f);
    co_await Seconds(0.05f);
  }
}

void PanelResource::Start() {
  behind::ExemptFromThrottle(node());  // players watch it while they pay in a window
  if (auto top = PanelTop::instance) top->effectResource = this;
  AddClick(btnAdd, [] {
    if (!Core::ui()->Get<PopupPackage>()) Core::ui()->Open<PopupPackage>();
  });
  for (int i = 0; i < nodeResource.Count(); ++i) {
    nodeResource[i]->SetInfo(i);
    AddClick(nodeResource[i]->node(), [this, i] { OnClickResource(i); });
  }
  ListenSuccess("/kingdom/enter", &PanelResource::Render);
  Listen("s/resource/update", &PanelResource::OnUpdate);
  Listen("s/crystal/update", &PanelResource::OnUpdate);
  KingdomData::OnChanged.Add(Handler(this, &PanelResource::Render));
  Render();
}

void PanelResource::OnDestroy() {
  KingdomData::OnChanged.Remove(Handler(this, &PanelResource::Render));
  UI::OnDestroy();
}

void PanelResource::Render() {
  auto kingdom = Data()->kingdom;
  if (!kingdom) return;
  for (int i = 0; i < nodeResource.Count(); ++i)
    nodeResource[i]->SetValue(kingdom->resources.Get(i));
  int64_t crystal = kingdom->crystal;
  if (strNowCrystal && *strNowCrystal != crystal)
    FloatingText::Show(txtCrystal, crystal - *strNowCrystal);
  strNowCrystal = crystal;
  SetText(txtCrystal, Common::ConvertCommaNumber(crystal));
}

// Shows the new amount when the flying pieces arrive.
void PanelResource::OnUpdate(const std::string&, const JSONObject&) {
  Core::time()->Invoke(Handler(this, &PanelResource::Render), 1.3f);
}

void PanelResource::OnClickResource(int resourceIdx) {
  if (auto window = Core::ui()->Open<PopupResource>()) window->SetData(resourceIdx);
}

void PanelResource::SetCrystal() { SetVisible(goResources, false); }

Vec3 PanelResource::GetPosResources(int index) const {
  if (index < 0 || index >= nodeResource.Count()) return node()->WorldPosition();
  return nodeResource[index]->imgResources->node()->WorldPosition();
}

void PanelResource::ShowMovingStart(int index) {
  if (index >= 0 && index < nodeResource.Count()) nodeResource[index]->MovingResourceEffectStart();
}

}  // namespace ostravel
