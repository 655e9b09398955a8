#include "hud/panel_top.h"

#include "cards/node_profile_img.h"
#include "cards/treasures.h"
#include "engine/core/loop.h"
#include "engine/ui/layout.h"
#include "engine/ui/tween.h"
#include "hud/moving_resource.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/time_manager.h"
#include "shop/popup_vip.h"
#include "state/ability_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelTop, UI, panelResource, profileBackSpineAni, nodeProfileImg, panelProfile, panelVIP,
       panelBuffDebuffbtn, btnBuff, btnDebuff, goBuff, goDebuff, goUtc, lstBuffs, lstDebuffs,
       txtPower, txtKingdomName, txtVIPLevel, txtLevel, txtActionPoint, txtUtcTime, imgActionPoint,
       imgUtcIcon, goLordReddot)

namespace {

bool IsHarmful(const Ref<KingdomBuffData>& buff) {
  constexpr int kCurse = 3, kGiantsCurse = 252;
  using Type = Consts::BuffType;
  if (buff->buffType == Type::evt) return buff->param["code"].Int() == kGiantsCurse;
  if (buff->buffType != Type::skill) return buff->buffType == Type::debuff;
  auto skill = Table::GetASkillInfo(buff->param["skillCode"].Int(), 1);
  return skill && skill->type == kCurse;
}

const On<GoodsWon> goods{[](const GoodsWon& won) {
  if (auto top = PanelTop::instance) top->AddMovingResource(won.from, won.code, won.pieces);
}};
const On<PowerWon> power{[](const PowerWon& won) {
  if (auto top = PanelTop::instance) top->AddMovingLightEffect(won.from);
}};
const On<FullWindowClosing> leaves{[](const FullWindowClosing&) {
  if (auto top = PanelTop::instance) top->Restore();
}};

}  // namespace

Ptr<PanelTop> PanelTop::instance;

void PanelTop::Start() {
  instance = this;
  effectResource = panelResource;
  SetVisible(profileBackSpineAni, false);
  AddClick(panelProfile, [] {
    if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetMyProfile(0);
  });
  AddPopup<PopupVip>(panelVIP);
  for (const char* reply :
       {"/kingdom/enter", "/kingdom/profile/change/name", "/kingdom/profile/change/face"})
    ListenSuccess(reply, &PanelTop::Render);
  for (const char* news : {"s/lord/level/update", "/lord/mastery/train", "/lord/mastery/reset",
                           "s/item/update", "/kingdom/treasure/list"})
    Listen(news, &PanelTop::UpdateLordDot);
  Listen("s/power/update", &PanelTop::OnPowerUpdate);
  Listen("s/vip/update", &PanelTop::OnVIPUpdate);
  Listen("s/buff/list", &PanelTop::OnBuffList);
  AddClick(btnBuff, [this] { Toggle(goBuff, lstBuffs); });
  AddClick(btnDebuff, [this] { Toggle(goDebuff, lstDebuffs); });
  CloseBuffLists();
  KingdomData::OnChanged.Add(Handler(this, &PanelTop::Render));
  EveryFrame(Handler(this, &PanelTop::CloseOnTapOutside));
  EveryFixedFrame(Handler(this, &PanelTop::Refresh));
  Render();
  Refresh();
}

void PanelTop::OnDestroy() {
  KingdomData::OnChanged.Remove(Handler(this, &PanelTop::Render));
  UI::OnDestroy();
}

void PanelTop::Render() {
  auto kingdom = Data()->kingdom;
  if (!kingdom) return;
  SetText(txtPower, Common::ConvertCommaNumber(kingdom->power));
  SetText(txtKingdomName, kingdom->name);
  SetText(txtLevel, std::to_string(kingdom->level));
  SetText(txtVIPLevel, "VIP " + std::to_string(kingdom->vip ? kingdom->vip->level : 0));
  nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  UpdateLordDot();
  RenderBuffList();
}

// Shows a red dot for points to spend or a treasure to make.
void PanelTop::UpdateLordDot() {
  auto kingdom = Data()->kingdom;
  const bool learns = kingdom && kingdom->lord && kingdom->lord->point > 0;
  SetVisible(goLordReddot, learns || Treasures::CanUpgradeAny());
}

void PanelTop::OnPowerUpdate(const std::string&, const JSONObject&) {
  Core::time()->Invoke(Handler(this, &PanelTop::Render), 1.3f);
}

// --- buffs

void PanelTop::RenderBuffList() {
  List<Ref<KingdomBuffData>> buffs, debuffs;
  for (auto& buff : Data()->kingdomBuffs) (IsHarmful(buff) ? debuffs : buffs).Add(buff);
  lstBuffs->Set(buffs);
  lstDebuffs->Set(debuffs);
  FitBoxToRowsOrClose(goBuff, lstBuffs);
  FitBoxToRowsOrClose(goDebuff, lstDebuffs);
  SetVisible(btnBuff, !buffs.empty());
  SetVisible(btnDebuff, !debuffs.empty());
  SetVisible(panelBuffDebuffbtn, !buffs.empty() || !debuffs.empty());
}

// Fits the box to its rows, and hides it without any.
void PanelTop::FitBoxToRowsOrClose(const Ptr<Node>& box, const Ptr<ListView>& list) {
  constexpr int kShown = 4;
  constexpr float kRow = 100, kRim = 20;
  const int rows = list->items.Count();
  box->SetSize({box->size().x, kRow * float(std::min(rows, kShown)) + kRim});
  if (rows == 0 && box->active()) CloseBuffLists();
}

void PanelTop::Toggle(const Ptr<Node>& box, const Ptr<ListView>& list) {
  bool open = !box->active();
  CloseBuffLists();
  if (!open) return;
  SetVisible(box, true);
  SetVisible(goUtc, false);
  list->ScrollToTop();
}

void PanelTop::CloseBuffLists() {
  SetVisible(goBuff, false);
  SetVisible(goDebuff, false);
  SetVisible(goUtc, true);
}

// Closes the open list when the player touches anything else.
void PanelTop::CloseOnTapOutside() {
  if ((goBuff->active() || goDebuff->active()) &&
      (Core::input()->IsTouchStart() || application::BackPressed()))
    CloseBuffLists();
}

// --- updated regularly

void PanelTop::Refresh() {
  UpdateActionPoint();
  UpdateUtcTime();
}

void PanelTop::UpdateActionPoint() {
  auto data = Data();
  if (!data->kingdom || !data->kingdom->actionPoint) return;
  const int most = data->GetMaxActionPoint(), points = data->GetActionPoint();
  SetGauge(imgActionPoint, float(points) / float(most));
  SetText(txtActionPoint, std::to_string(points) + " / " + std::to_string(most));
}

void PanelTop::UpdateUtcTime() {
  Time now = Data()->GetServerTime();
  int hour = int(now.ms / 3600000 % 24);
  SetText(txtUtcTime, FormatValue(now, "HH : mm : ss") + "(UTC)");
  SetImage(imgUtcIcon, hour < 6 || hour > 17 ? "Image/Icon/icon30_night" : "Image/Icon/icon30_day");
}

// --- flying resources

void PanelTop::Restore() { effectResource = panelResource; }

Vec3 PanelTop::ResourceImgPosition(int resourceIdx) const {
  return panelResource->GetPosResources(resourceIdx);
}

void PanelTop::AddMovingResource(Vec3 startPos, int resourceCode, int count) {
  int index = resourceCode < 4 ? resourceCode : resourceCode - Consts::ResourceCode::food;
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
  if (node()->ActiveInTree()) Run(PulsePowerAfterDelay());
}

Sequence PanelTop::PulsePowerAfterDelay() {
  int mine = ++pulse;
  co_await Seconds(1.1f);
  SetVisible(profileBackSpineAni, true);
  profileBackSpineAni->PlayAnimation("animation", true);
  for (int i = 0; i < 3 && mine == pulse; ++i) {
    tween::Scale(txtPower->node(), 1.2f, 0.08325f);
    co_await Seconds(0.08325f);
    tween::Scale(txtPower->node(), 1, 0.08325f);
    co_await Seconds(0.08325f);
  }
  if (mine == pulse) SetVisible(profileBackSpineAni, false);
}

}  // namespace ostravel
