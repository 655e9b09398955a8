// The city that the player sees: its places, and the camera over them.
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
  // The picture of the city, and its border on each side.
  static constexpr int mapSize = 2048, mapSideBgSize = 512;
  static constexpr float ZOOM_MIN = 0.62092125f, ZOOM_MAX = 1.6105102f;

  Ptr<Node> panelBuilding;  // lessons name its places: "Canvas/Kingdom/panelBuilding/objBuilding_8"
  Ptr<Node> traBuildingFx, objPanelTask;
  Ptr<KingdomMenu> menu;
  List<Ptr<Node>> objLocks, btnLocks;
  Ptr<Node> ground;
  Vec2 CENTER{960, 540};  // half of what the screen shows
  float zoomScale = 1, originZoomScale = 1, focusZoomScale = 1;
  Vec2 originPos, focusPos;

  void SetBuildingInfo(int position);                // shows a slot anew
  void SetHarvestInfo(int position, int harvested);  // goods fly from the building to their counter
  void ScreenMove(const Ptr<objBuilding>& building, bool clickFlag);
  void ShowMenu(const Ptr<objBuilding>& building);
  // Turns to a building and opens its menu, also where goods wait, which a tap would fetch.
  void LeadTo(const Ptr<objBuilding>& building);
  // A window about a slot opens: the city turns so that the building stands beside the window.
  // Unfocus brings the player's view back.
  void Focus(int position);
  void Unfocus(bool showMenu);
  void MoveAndZoom(Vec2 position, float scale, float duration, bool correction);
  void SetZoom(Vec2 point, float beforeZoom, float curZoom, bool correction);
  void SetPos(Vec2 position, bool correction);
  void Correction(Vec2& position);
  void CloseMenu();
  void OnClick();  // on the ground
  void KeepGround(bool keep);
  Ptr<objBuilding> GetBuilding(int position) const;
  // The place in the city of a point of its picture, which counts from the upper left.
  static Vec2 PlaceOf(float x, float y);

  void Start() override;
  void Render() override;
  void OnFront() override;
  void OnBehind() override;
  void Frame() override;
  void OnDestroy() override;

 private:
  float Taken(const char* panel, int side) const;
  void AddSlots();
  void ShowBuildings();
  void SetCenter();
  void Fit();
  void StopMoving();
  void Arrive();
  Sequence ShowNewLand(Ptr<Node> land);
  void ShowMainScreen(bool show);
  bool focused = false;    // a window holds the camera
  int focusedAt = 0;       // the slot that the window is about
  bool returning = false;  // the camera is on its way back to the player's view
  bool mainScreen = true;  // shown around the city
  Ref<TweenAction> moving, zooming, fading;
  Ptr<CityLife> life;
  void OnDrag();
  void OnZoom();
  void OnKingdomEnter(const std::string&, const JSONObject& json);
  void OnBuildingUpdate(const std::string&, const JSONObject&) { Render(); }
};

// What the pictures of the city look like for a level.
struct CityArt {
  static const Json& Layout();  // where things are in the pictures
  // The sprite's own point lies on the place.
  static void Stand(const Ptr<Image>& image, const Ref<Sprite>& sprite);
  static int Stage(int level);            // 1 a hut, 2 a house, 3 a hall, 4 a palace
  static float Top(int code, int level);  // how high the building rises above its place
};

}  // namespace ostravel
