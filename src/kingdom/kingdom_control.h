// The city: its positions, and the camera over them.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class CityLife;
class KingdomMenu;
class objBuilding;
struct TweenAction;

class KingdomControl : public Page {
 public:
  static Ptr<KingdomControl> instance;
  // Size of the city's picture, and of the border on each side.
  static constexpr int mapSize = 2048, mapSideBgSize = 512;
  static constexpr float ZOOM_MIN = 0.62092125f, ZOOM_MAX = 1.6105102f;

  // lessons name its children: "Canvas/Kingdom/panelBuilding/objBuilding_8"
  Ptr<Node> panelBuilding;
  Ptr<Node> traBuildingFx, objPanelTask;
  Ptr<KingdomMenu> menu;
  List<Ptr<Node>> objLocks, btnLocks;
  Ptr<Node> ground;
  Vec2 CENTER{960, 540};  // half of the visible area
  float zoomScale = 1, originZoomScale = 1, focusZoomScale = 1;
  float chosenZoom = 1;  // by the player; a tall window may need more
  Vec2 originPos, focusPos;

  void SetBuildingInfo(int position);                // updates a position
  void SetHarvestInfo(int position, int harvested);  // goods fly from the building to their counter
  void ScreenMove(const Ptr<objBuilding>& building, bool clickFlag);
  void ShowMenu(const Ptr<objBuilding>& building);
  // Moves to a building and opens its menu, even if a tap on it would collect goods.
  void FocusWithMenu(const Ptr<objBuilding>& building);
  // Shows a position beside a window that opens. Unfocus restores the player's view.
  void Focus(int position);
  void Unfocus(bool showMenu);
  void MoveAndZoom(Vec2 position, float scale, float duration, bool correction);
  void SetZoom(Vec2 point, float beforeZoom, float curZoom, bool correction);
  void SetPos(Vec2 position, bool correction);
  void Correction(Vec2& position);
  void CloseMenu();
  void OnClick();  // on the ground
  void KeepGroundDecoded(bool keep);
  Ptr<objBuilding> FindSlot(int position) const;
  // City coordinates for a point of its picture, which is counted from the upper left.
  static Vec2 PlaceOf(float x, float y);

  void Start() override;
  void Render() override;
  void OnFront() override;
  void OnBehind() override;
  void Frame() override;
  void OnDestroy() override;

 private:
  float WidthCoveredBy(const char* panel, int side) const;
  void AddSlotsAndDecorations();
  void ShowBuildings();
  void SetCenter();
  void FitToScreen();
  void StopCamera();
  void StopOrFinishReturnFromBuilding();
  Sequence ScrollToUnlockedLandWhenIdle(Ptr<Node> land);
  void ShowMainScreenAndSigns(bool show);
  bool focused = false;    // a window controls the camera
  int focusedAt = 0;       // the position that the window is about
  bool returning = false;  // the camera is moving back to the player's view
  bool mainScreen = true;  // shown around the city
  Ref<TweenAction> moving, zooming, fading;
  Ptr<CityLife> life;
  void OnDrag();
  void OnZoom();
  void OnKingdomEnter();
  void OnBuildingUpdate(const std::string&, const JSONObject&) { Render(); }
};

// Chooses the city's pictures for a level.
struct CityArt {
  static const Json& LoadLayout();  // positions of things in the pictures
  // Places the sprite with its pivot on the position.
  static void SetSpriteWithSize(const Ptr<Image>& image, const Ref<Sprite>& sprite);
  static int StyleOf(int buildingLevel);       // 1 a hut, 2 a house, 3 a hall, 4 a palace
  static float HeightOf(int code, int level);  // height of the building above its position
};

}  // namespace ostravel
