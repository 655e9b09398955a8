#include "ui/panel_top.h"

#include "app/common.h"
#include "app/core.h"
#include "app/resource_manager.h"
#include "app/time_manager.h"
#include "engine/ui/tween.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/flying.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelTop, UI, panelResource, panelProfile, panelVIP, txtPower, txtKingdomName, txtVIPLevel,
       txtLevel, txtActionPoint, txtUtcTime, imgProfile, imgActionPoint, imgUtcIcon)

void PanelTop::Start() {
  Core::ui()->top = this;
  effectResource = panelResource;
  AddClick(panelProfile, [] { Core::ui()->Open("PopupKingdomProfile"); });
  AddClick(panelVIP, [] { Core::ui()->Open("PopupVip"); });
  for (const char* reply :
       {"/kingdom/enter", "/kingdom/profile/change/name", "/kingdom/profile/change/face"})
    Listen(reply, &PanelTop::OnChange);
  Listen("s/power/update", &PanelTop::OnPowerUpdate);
  Listen("s/vip/update", &PanelTop::OnVIPUpdate);
  KingdomData::OnChanged.Add(Handler(this, &PanelTop::Render));
  EveryFixedFrame(Handler(this, &PanelTop::Refresh));
  Render();
  Refresh();
}

void PanelTop::OnDestroy() {
  KingdomData::OnChanged.Remove(Handler(this, &PanelTop::Render));
  UI::OnDestroy();
}

void PanelTop::Render() {
  auto kingdom = DataManager::instance->kingdom;
  if (!kingdom) return;
  SetText(txtPower, Common::ConvertCommaNumber(kingdom->power));
  SetText(txtKingdomName, kingdom->name);
  SetText(txtLevel, std::to_string(kingdom->level));
  SetText(txtVIPLevel, "VIP " + std::to_string(kingdom->vip ? kingdom->vip->level : 0));
  std::string face = "Image/img/profile/photo_";
  auto picture = Core::res()->Get<Sprite>(face + std::to_string(kingdom->faceCode));
  SetImage(imgProfile, picture ? picture : Core::res()->Get<Sprite>(face + "1"));
}

void PanelTop::OnChange(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) Render();
}

void PanelTop::OnPowerUpdate(const std::string&, const JSONObject&) {
  Core::time()->Invoke(Handler(this, &PanelTop::Render), 1.3f);
}

void PanelTop::Refresh() {
  UpdateActionPoint();
  UpdateUtcTime();
}

void PanelTop::UpdateActionPoint() {
  auto data = DataManager::instance;
  if (!data->kingdom || !data->kingdom->actionPoint) return;
  int most = int(data->ApplyBoost(100, 150)), points = data->GetActionPoint();
  imgActionPoint->node()->SetAnchors({0, 0}, {points < most ? float(points) / float(most) : 1, 1});
  SetText(txtActionPoint, std::to_string(points) + " / " + std::to_string(most));
}

void PanelTop::UpdateUtcTime() {
  Time now = DataManager::instance->GetServerTime();
  int hour = int(now.ms / 3600000 % 24);
  SetText(txtUtcTime, FormatValue(now, "HH:mm"));
  SetImage(imgUtcIcon, hour < 6 || hour > 17 ? "Image/Icon/icon30_night" : "Image/Icon/icon30_day");
}

// --- what flies here

void PanelTop::Restore() { effectResource = panelResource; }

Vec3 PanelTop::ResourceImgPosition(int resourceIdx) const {
  return panelResource->GetPosResources(resourceIdx);
}

void PanelTop::AddMovingResource(Vec3 startPos, int resourceCode, int count) {
  int index = resourceCode < 4 ? resourceCode : resourceCode - 10100001;
  if (index < 0 || index > 3) return;
  for (int i = 0; i < std::clamp(count, 1, 10); ++i)
    Core::res()
        ->Instant("objMovingResource", true)
        ->Get<objMovingResource>()
        ->SetInfo(startPos, resourceCode);
  if (!effectResource) effectResource = panelResource;
  effectResource->ShowMovingStart(index);
}

void PanelTop::AddMovingLightEffect(Vec3 startPos) {
  constexpr int kLights = 2, kLight = -1;
  for (int i = 0; i < kLights; ++i)
    Core::res()
        ->Instant("objMovingResource", true)
        ->Get<objMovingResource>()
        ->SetInfo(startPos, kLight);
  if (node()->ActiveInTree()) Run(PulsePower());
}

Sequence PanelTop::PulsePower() {
  int mine = ++pulse;
  co_await Seconds(1.1f);
  for (int i = 0; i < 3 && mine == pulse; ++i) {
    tween::Scale(txtPower->node(), 1.2f, 0.08325f);
    co_await Seconds(0.08325f);
    tween::Scale(txtPower->node(), 1, 0.08325f);
    co_await Seconds(0.08325f);
  }
}

}  // namespace ostravel
