// The buttons that fan out below a tapped building.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class AppearanceEffect;
class objBuilding;

class KingdomMenu : public UI {
 public:
  static const List<std::string> buttonNames;

  List<Ptr<Node>> buttons;  // in the order of their names
  Ptr<Text> txtName, txtLevel;
  Ptr<Node> goName;
  Ptr<AppearanceEffect> menuNameAppearanceEffect, menuBgAppearanceEffect;
  List<std::string> menus;  // shown for this building, in their order
  Ptr<objBuilding> mBuilding;

  void Set(const Ptr<objBuilding>& building, float zoom);
  void SetMenuScale(float zoom);
  Rect Extent() const;  // of the plate and all buttons, around the building's place
  void KeepInView(Vec2 aside, float lower);  // the menu, and the name above it
  void Select(int button);
  void Hide() override { SetActive(false); }
  static List<std::string> MenusOf(const Buildings& building);

  void Wake() override;
  void Start() override;
  void Render() override;
  void OnResync() override { FollowNews(); }  // it fans out only when there is something new

 private:
  void FollowNews();
  Sequence Fan();
  static void PlaceLabel(const Ptr<Node>& button, Vec2 way);
  int shown = 0;  // counts openings: a newer one ends the movement of the last
};

}  // namespace ostravel
