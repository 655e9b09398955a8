#include "kingdom/kingdom_control.h"

#include "engine/core/loop.h"
#include "engine/data/json.h"
#include "engine/draw/pace.h"
#include "kingdom/city_life.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/obj_building.h"
#include "kingdom/panel_alarm.h"
#include "kingdom/panel_fire.h"
#include "kingdom/panel_kingdom_task.h"
#include "kingdom/ui_kingdom.h"
#include "net/socket_io_kingdom.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/session_state.h"
#include "state/table.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/tween_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(KingdomControl, Page, panelBuilding, traBuildingFx, objPanelTask, menu, objLocks, btnLocks,
       ground)

Ptr<KingdomControl> KingdomControl::instance;

// --- geometry

Vec2 KingdomControl::PlaceOf(float x, float y) { return {x - mapSize / 2, mapSize / 2 - y}; }

// The zoom at which the city fills the screen. In portrait format that is more than usual.
static float ZoomToFill(Vec2 center) {
  constexpr float kHalf = KingdomControl::mapSize / 2 + KingdomControl::mapSideBgSize;
  return std::max(center.x, center.y) / kHalf;
}

void KingdomControl::Start() {
  instance = this;
  Listen("s/building/update", &KingdomControl::OnBuildingUpdate);
  ListenSuccess("/kingdom/enter", &KingdomControl::OnKingdomEnter);
  Data()->OnBuilding.Add(Callback<int>(this, &KingdomControl::SetBuildingInfo));
  for (int i = 0; i < btnLocks.Count(); ++i) {
    Json mist = CityArt::LoadLayout()["locks"][i];
    objLocks[i]->SetPosition(PlaceOf(mist["x"].Float(), mist["y"].Float()));
    Ptr<Image> picture = btnLocks[i]->Get<Image>();
    CityArt::SetSpriteWithSize(picture, picture->sprite());
    AddClick(btnLocks[i], [i] {
      if (Core::input()->IsDisable()) return;
      TellPlayer("", Common::GetI2Text("info_lock_level_" + std::to_string(i + 1)));
    });
  }
  AddClick(ground, Handler(this, &KingdomControl::OnClick), false, false);
  KeepGroundDecoded(true);
  application::OnResize.Add(Handler(this, &KingdomControl::FitToScreen));
  FitToScreen();
  AddSlotsAndDecorations();
  life = node()->Add<CityLife>();
  life->Init(panelBuilding, traBuildingFx);
  if (auto* fire = ostravel::Find<PanelFire>())
    for (auto* figures : {&fire->fireAni, &fire->smokeAni})
      for (auto& figure : *figures) life->MoveToLayer(figure->node());
  ShowBuildings();
  Render();
  if (Core::ui()->fronted) OnFront();
}

void KingdomControl::AddSlotsAndDecorations() {
  for (auto& row : Table::lstPosition()) {
    Vec2 place = PlaceOf(float(row->x), float(row->y));
    if (row->position_code >= 1000) {  // decoration
      auto figure = Core::res()->Instant<objSpineAni>(traBuildingFx);
      figure->node()->name = row->position_code == 1001 ? "object_crystal" : "";
      figure->node()->SetPosition(place);
      figure->SetSpine("building", figure->node()->name);
      figure->PlayAnimation("action", true);
      continue;
    }
    auto slot = Core::res()->Instant<objBuilding>(panelBuilding);
    slot->node()->name = "objBuilding_" + std::to_string(row->position_code);
    slot->node()->SetPosition(place);
    slot->SetPosition(row->position_code);
    slot->SetBuildingCB(
        Callback<Ptr<objBuilding>>(this, [this](Ptr<objBuilding> b) { ShowMenu(b); }));
  }
}

Ptr<objBuilding> KingdomControl::FindSlot(int position) const {
  if (!panelBuilding) return nullptr;
  Node* slot = panelBuilding->Child("objBuilding_" + std::to_string(position));
  return slot ? slot->Get<objBuilding>() : nullptr;
}

void KingdomControl::ShowBuildings() {
  auto kingdom = Data()->kingdom;
  if (!kingdom) return;
  for (Node* place : panelBuilding->children()) {
    auto* slot = place->Get<objBuilding>();
    if (!slot) continue;
    auto building = Data()->GetBuildingInfo(slot->positionCode);
    // After lost pushes, a building may also have disappeared.
    if (building || slot->IsBuilding()) slot->SetBuildingInfo(building, false);
  }
}

namespace {
struct SeenCity : Record {
  int level = 0;  // castle level when the city was shown last
};
}  // namespace

// New land beyond the walls is cleared with the castle's level.
void KingdomControl::Render() {
  auto kingdom = Data()->kingdom;
  if (!kingdom) return;
  constexpr int kFamilies = 14, kMost = 40;
  life->AddPeopleUpTo(std::min(kFamilies + kingdom->level, kMost));
  const int before = std::exchange(SessionState<SeenCity>()->level, kingdom->level);
  for (int lock = 1; lock <= objLocks.Count(); ++lock) {
    bool open = kingdom->level >= 5 * lock;
    SetVisible(objLocks[lock - 1], !open);
    if (open && before > 0 && before < 5 * lock)
      Run(ScrollToUnlockedLandWhenIdle(objLocks[lock - 1]));
    for (int position : Table::getLockPositionByLevel(lock))
      if (auto slot = FindSlot(position)) SetVisible(slot, open);
  }
}

// Shows new land, which is outside the view, as soon as no window is open.
Sequence KingdomControl::ScrollToUnlockedLandWhenIdle(Ptr<Node> land) {
  constexpr float kCheer = 1.5f;  // for the castle
  co_await Seconds(kCheer);
  std::function<bool()> idle = [this] {
    return Core::ui()->fronted && !focused && !returning && !(menu && menu->node()->active());
  };
  co_await Until(idle);
  Vec2 target = -land->position().xy() * zoomScale;
  Correction(target);
  StopCamera();
  moving = Core::tween()->MoveLocal(node(), target, 0.8f);
}

void KingdomControl::OnKingdomEnter() {
  ShowBuildings();
  Render();
}

void KingdomControl::SetBuildingInfo(int position) {
  if (auto slot = FindSlot(position))
    slot->SetBuildingInfo(Data()->GetBuildingInfo(position), true);
}

void KingdomControl::SetHarvestInfo(int position, int harvested) {
  if (auto slot = FindSlot(position)) slot->HarvestResource(harvested);
}

// How far a panel of the main screen covers the view from the left (-1) or right edge (1).
float KingdomControl::WidthCoveredBy(const char* name, int side) const {
  constexpr float kGap = 16;
  float inner = CENTER.x;
  const Node* panel = FindNode(name);
  if (!panel) return 0;
  for (auto& picture : panel->AllHereOrBelow<Image>()) {
    if (!picture->node()->ActiveInTree()) continue;
    Rect place = picture->node()->WorldRect();
    inner = std::min(inner, side < 0 ? -place.right() : place.x);
  }
  return CENTER.x - inner + kGap;
}

void KingdomControl::ShowMenu(const Ptr<objBuilding>& building) {
  if (!menu) return;
  if (focused) Unfocus(false);  // a window is still closing
  StopOrFinishReturnFromBuilding();
  menu->node()->SetWorldPosition(building->node()->WorldPosition());
  menu->Set(building, zoomScale);
  if (!menu->node()->active()) return;
  // Moves the view until no edge of the main screen covers the building.
  constexpr float kTop = 200, kBottom = 220;
  const float left = WidthCoveredBy("PanelKingdomTask", -1),
              right = WidthCoveredBy("PanelRight", 1);
  Vec2 page = node()->position().xy();
  Vec2 place = page + building->node()->position().xy() * zoomScale;
  Rect taken = menu->ButtonBounds();
  taken = {taken.x * zoomScale, taken.y * zoomScale, taken.w * zoomScale, taken.h * zoomScale};
  Vec2 shift;
  shift.x = std::max(0.f, left - CENTER.x - place.x - taken.x) +
            std::min(0.f, CENTER.x - right - place.x - taken.right());
  // An enemy's alarm is lower than the bar, and may cover the name.
  const float middle = place.x + shift.x,
              alarm = PanelAlarm::TopEdgeBelowAlarm(middle + taken.x, middle - taken.x);
  const float above = std::min(CENTER.y - kTop, alarm) - place.y - taken.top();
  shift.y = std::max(std::min(0.f, above), kBottom - CENTER.y - place.y - taken.y);
  Vec2 target = page + shift;
  Correction(target);
  menu->MoveMenuBy((page + shift - target) / zoomScale, std::max(0.f, shift.y - above) / zoomScale);
  if (target != page) moving = Core::tween()->MoveLocal(node(), target, 0.15f);
}

void KingdomControl::FocusWithMenu(const Ptr<objBuilding>& building) {
  ScreenMove(building, false);
  ShowMenu(building);
}

void KingdomControl::OnClick() {
  if (!Core::input()->IsDisable()) CloseMenu();
}

void KingdomControl::CloseMenu() {
  if (menu && menu->node()->active()) menu->Hide();
}

// --- the camera

void KingdomControl::OnFront() {
  OnBehind();
  if (focused) Unfocus(false);  // the building's window closed without calling Unfocus
  Core::input()->OnZoom.Add(Handler(this, &KingdomControl::OnZoom));
  Core::input()->OnDrag.Add(Handler(this, &KingdomControl::OnDrag));
}

void KingdomControl::Frame() {
  if (Core::ui()->fronted) Core::input()->UpdateFrameRate(false);
  const bool isAlone = FindAllActive<Popup>().empty() && !Data()->IsTutorial();
  if (application::BackPressed() && isAlone) CloseMenu();
}

void KingdomControl::OnBehind() {
  pace::Set(pace::kSmooth);
  auto input = Core::input();
  if (!input) return;
  input->OnZoom.Remove(Handler(this, &KingdomControl::OnZoom));
  input->OnDrag.Remove(Handler(this, &KingdomControl::OnDrag));
}

// Keeps the pictures of the whole ground decoded, so that drags never show gaps.
void KingdomControl::KeepGroundDecoded(bool keep) {
  for (Node* piece : ground->children()) {
    const Ref<Texture>& picture = piece->Get<Image>()->sprite()->texture;
    picture->stays = keep;
    if (keep) picture->Prefetch();
  }
}

void KingdomControl::OnDestroy() {
  if (ground) KeepGroundDecoded(false);
  Page::OnDestroy();
  OnBehind();
  if (auto ui = Core::ui(); ui && ui->page == Ptr<Page>(this)) ui->SetPage(nullptr);
}

void KingdomControl::SetCenter() {
  if (Node* screen = node()->parent()) CENTER = screen->size() / 2;
}

// The size of the screen may change at any time, also while a window is beside the city.
void KingdomControl::FitToScreen() {
  SetCenter();
  const float before = std::exchange(zoomScale, std::max(chosenZoom, ZoomToFill(CENTER)));
  originZoomScale = zoomScale;
  if (focused) return Focus(focusedAt);
  if (std::exchange(returning, false)) StopCamera();
  SetZoom({}, before, zoomScale, true);
}

void KingdomControl::OnDrag() {
  if (!returning) StopCamera();
  SetPos(node()->position().xy() + Core::input()->GetDrag().xy(), true);
}

void KingdomControl::OnZoom() {
  float change = Core::input()->GetZoom();
  float zoom = std::clamp(change * zoomScale, ZOOM_MIN, ZOOM_MAX);
  if (change == 0 || zoom == zoomScale) return;
  StopOrFinishReturnFromBuilding();
  SetZoom(Core::input()->GetZoomPosition().xy(), zoomScale, zoom, true);
  if (zoomScale == zoom) chosenZoom = zoom;
}

void KingdomControl::SetZoom(Vec2 point, float beforeZoom, float curZoom, bool correction) {
  SetCenter();
  if (curZoom < ZoomToFill(CENTER)) return;  // the view would reach beyond the city
  zoomScale = curZoom;
  if (menu) menu->SetMenuScale(curZoom);
  node()->SetScale(curZoom);
  // Keeps the point between the fingers in place.
  SetPos((node()->position().xy() - point) * (curZoom / beforeZoom) + point, correction);
}

void KingdomControl::SetPos(Vec2 position, bool correction) {
  if (correction) Correction(position);
  node()->SetPosition(position);
}

void KingdomControl::Correction(Vec2& position) {
  SetCenter();
  float half = (mapSize / 2 + mapSideBgSize) * zoomScale;
  auto within = [half](float value, float center) {
    return std::min(std::max(value, center - half), half - center);
  };
  position = {within(position.x, CENTER.x), within(position.y, CENTER.y)};
}

void KingdomControl::ScreenMove(const Ptr<objBuilding>& building, bool clickFlag) {
  CloseMenu();  // of another building
  StopOrFinishReturnFromBuilding();
  SetPos(-building->node()->position().xy(), true);
  if (clickFlag) building->OnClickBuilding();
}

void KingdomControl::Focus(int position) {
  using Code = Consts::BuildingCode;
  bool away = std::exchange(focused, true) || std::exchange(returning, false);
  if (!away) {
    originZoomScale = zoomScale;
    originPos = node()->position().xy();
  }
  focusedAt = position;
  CloseMenu();  // a tap on a bubble may have opened the window
  ShowMainScreenAndSigns(false);
  auto slot = FindSlot(position);
  if (!slot) return;
  int code = slot->buildingInfo ? slot->buildingInfo->code : 0;
  // The building is shown in the left part, beside the window.
  focusPos = {-660, -120};
  focusZoomScale = 1.8f;
  if (code == Code::castle || code == Code::wall) {
    focusPos.y = -140;
    focusZoomScale = 1;
  } else if (code > Code::castle && code <= Code::tradingpost) {
    focusPos.y = -90;
    focusZoomScale = 1.4f;
  }
  focusZoomScale = std::max(focusZoomScale, ZoomToFill(CENTER));
  Vec2 target = focusPos - slot->node()->position().xy() * focusZoomScale;
  // Keeps the edge of the city's picture out of view.
  const float half = (mapSize / 2 + mapSideBgSize) * focusZoomScale;
  const Vec2 most{std::max(0.f, half - CENTER.x), std::max(0.f, half - CENTER.y)};
  target = {std::clamp(target.x, -most.x, most.x), std::clamp(target.y, -most.y, most.y)};
  MoveAndZoom(target, focusZoomScale, 0.2f, false);
}

void KingdomControl::Unfocus(bool showMenu) {
  if (!std::exchange(focused, false) && !showMenu) return;  // the view is back already
  ShowMainScreenAndSigns(true);
  if (showMenu) {
    StopCamera();
    return SetZoom(focusPos, focusZoomScale, originZoomScale, true);
  }
  returning = true;
  MoveAndZoom(originPos, originZoomScale, 0.2f, true);
}

// Hides the main screen while a window shows a building.
void KingdomControl::ShowMainScreenAndSigns(bool show) {
  SetVisible(objPanelTask, show);
  for (auto& building : panelBuilding->AllHereOrBelow<objBuilding>())
    for (Node* sign : {building->objState.get(), building->imgHarvestBg->node()})
      sign->GetOrAdd<Group>()->SetAlpha(show ? 1 : 0);
  auto* screen = ostravel::Find<UIKingdom>();
  if (!screen || show == mainScreen) return;
  mainScreen = show;
  if (fading) Core::tween()->Remove(fading);  // another window follows
  Node* page = screen->page->node();
  fading = Core::tween()->Alpha(page, page->GetOrAdd<Group>()->alpha(), show ? 1 : 0, 0.15f);
}

void KingdomControl::StopCamera() {
  for (auto* action : {&moving, &zooming})
    if (*action) Core::tween()->Remove(std::exchange(*action, nullptr));
}

// Finishes the camera's movement at once if the player goes on tapping.
void KingdomControl::StopOrFinishReturnFromBuilding() {
  StopCamera();
  if (!std::exchange(returning, false)) return;
  node()->SetPosition(originPos);
  SetZoom({}, originZoomScale, originZoomScale, true);
}

void KingdomControl::MoveAndZoom(Vec2 position, float scale, float duration, bool correction) {
  StopCamera();
  moving = Core::tween()->MoveLocal(node(), position, duration,
                                    Handler(this, [this, position, correction] {
                                      returning = false;
                                      SetPos(position, correction);
                                    }));
  zooming = Core::tween()->Scale(node(), {scale, scale, 1}, duration, Handler(this, [this, scale] {
                                   zoomScale = originZoomScale;
                                   if (menu) menu->SetMenuScale(scale);
                                 }));
}

// --- pictures for each level

int CityArt::StyleOf(int buildingLevel) {
  return buildingLevel <= 5 ? 1 : buildingLevel <= 14 ? 2 : buildingLevel <= 24 ? 3 : 4;
}

const Json& CityArt::LoadLayout() {
  static Json layout;
  if (!layout)
    for (auto& [name, files] : Core::res()->bundleMap)
      if (!layout) layout = Json::Parse(files->Bytes("data/city.json"));
  return layout;
}

void CityArt::SetSpriteWithSize(const Ptr<Image>& image, const Ref<Sprite>& sprite) {
  image->SetSprite(sprite);
  if (!sprite) return;
  Placement placement;
  placement.pivot = sprite->pivot;
  placement.size = sprite->size;
  image->node()->SetPlacement(placement);
}

float CityArt::HeightOf(int code, int level) {
  return LoadLayout()["top"][std::to_string(code) + "_" + std::to_string(StyleOf(level))].Float();
}

}  // namespace ostravel
