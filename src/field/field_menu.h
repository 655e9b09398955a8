// The ring of buttons around a tapped object or march.
#pragma once

#include "engine/core/sequence.h"
#include "field/label_tile.h"
#include "ui/appearance_effect.h"

namespace ostravel {

class PanelLocationInfo;
class PanelSkillList;
class PopupMessage;

class FieldMenu : public UI {
 public:
  static Ptr<FieldMenu> instance;
  static Ptr<Node> march;  // the figures that the open menu follows

  List<Ptr<Node>> buttons;
  const List<std::string> buttonNames;  // of each button, by its index
  List<std::string> menus;              // names of the visible buttons in order
  Ref<FieldObject> fo;                  // the menu is about `fo` or `mo`; both null if it is closed
  Ref<MarchObject> mo;
  Ptr<Node> goName;
  Ptr<AppearanceEffect> menuInfoAppearanceEffect, menuBgAppearanceEffect;
  Ptr<PanelLocationInfo> panelInfo;
  Ptr<Image> imgPanelName;
  Ptr<LabelTile> selectedTile;  // the tile of `fo`, which shows more while the menu is open
  Ptr<PanelSkillList> panelSkillList;
  Ptr<UI> panelEmojiTooltip, panelSkinTooltip;  // beside their buttons

  FieldMenu();

  void Set(Vec2 grid);
  void Set(const Ref<MarchObject>& m);
  void Show();
  void Hide() override;
  void HideFor(const std::string& id);  // unless the menu has been opened for another object
  void Render() override;
  void SetMenuScale();
  void UnselectTileAndHideTerritory();
  Ref<FieldObject> GetFieldObject() const { return fo; }

  // Runs a button's action for the object that was tapped.
  void Select(int button);
  void SendEmoji(const std::string& code);
  void OnClickSpeedUp();

  void Start() override;
  void OnDestroy() override;

 private:
  static constexpr float kSide = 300;  // half of the menu's width

  Sequence SetMenus();
  void SeparateNames(const List<Ptr<Node>>& arc);
  static float ScreenEventButtonsLeft();
  static float TaskListBottom();
  static float LeftLimit(float top);
  static float UpperLimit(float left, float right);
  static float LowerLimit();
  void BringIntoView();
  void BringIntoViewNextFrame();
  void PlaceHeader();
  void ShowRulerButtons();
  void HideShownTerritory();
  void KeepMarchCenteredOrHide();
  void UpdateButtonsOrHideIfVacated();
  void OnFieldObjectInfo(const JSONObject& json);
  void OnSkillCheck(const JSONObject& json);

  void AskToSendScouts();
  void AskToReturn();
  void AskToSpeedUpBySkillOrCrystals();
  void AskToKickCastleFromWar();
  void ShowObjectInfo();
  void ShowAlliedMarchOrOwnerProfile();
  void CloseWhenMarchMovesOn(const Ptr<PopupMessage>& question, const std::string& march);
  void AskToSpeedUp(const std::string& question, int crystals, bool closeMenu);
  void PlacePanelAndMoveMap(const Ptr<UI>& panel);
  void Toggle(const Ptr<UI>& panel, const Ptr<Node>& button, float above);
  void ClampPanelToScreen(const Ptr<Node>& panel);

  Ptr<LabelTile> territory;
  bool following = false;  // the menu follows a march
  std::string boosted;     // the march to speed up
};

}  // namespace ostravel
