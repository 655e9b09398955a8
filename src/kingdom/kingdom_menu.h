// The buttons around a tapped building.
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
  List<std::string> menus;  // shown for this building
  Ptr<objBuilding> mBuilding;

  void Set(const Ptr<objBuilding>& building, float zoom);
  void SetMenuScale(float zoom);
  Rect ButtonBounds() const;                 // bounds of all buttons, relative to the building
  void MoveMenuBy(Vec2 offset, float nameDrop);
  void Select(int button);
  void Hide() override { SetActive(false); }
  static List<std::string> MenusOf(const Buildings& building);

  void Wake() override;
  void Start() override;
  void Render() override;
  void OnResync() override { UpdateButtons(); }  // animates only if the buttons have changed

 private:
  void UpdateButtons();
  Sequence FanOutButtons();
  static void PlaceLabel(const Ptr<Node>& button, Vec2 way);
  int shown = 0;  // counts openings, so that the end of an earlier animation has no effect
};

}  // namespace ostravel
