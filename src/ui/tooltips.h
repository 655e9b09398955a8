// Tooltips, which are always completely on the screen. A new touch closes them.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class TooltipBase : public Over {
 public:
  Ptr<Node> arrow, bg;
  void Start() override;

 protected:
  virtual bool HasClosingTap() const;  // checked in every frame
  // Places the tooltip beside the target, on the preferred side if there is room. Aligns the upper
  // edges, or the middles with `alignTops` false.
  void PlaceBeside(const Ptr<Node>& target, bool alignTops, bool preferRight = true);
  void PlaceAboveOrBelow(const Ptr<Node>& target);
  // Fits the height to the number of rows. The template has the height without rows.
  void AddHeightOfRows(const Ptr<ListView>& list, float wide);
  void CloseWithTarget(const Ptr<Node>& target);

 private:
  Ptr<Node> beside;
  Ptr<Popup> window;  // the window that contains `beside`
  bool inWindow = false;
  bool HasLostTarget() const;
  void HideIfTappedOrTargetLost();
};

// A title with a line for each text, as wide as its longest line.
class PanelTooltip : public TooltipBase {
 public:
  float width = 280;
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle;
  Ptr<ListView> lstAttributes;
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& icon,
               const List<std::string>& texts);
  void UpdateTransform(const Ptr<Node>& target) { PlaceBeside(target, true); }
};

class NodeTooltipLine : public ItemOf<Value> {
 public:
  Ptr<Text> txtLine;
  void Render() override;
};

// Shown above the finger while it is held down.
class PanelDescTooltip : public TooltipBase {
 public:
  Ptr<Text> txtTitle, txtDesc;
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& desc);
  void UpdateTransform(const Ptr<Node>& target) { PlaceAboveOrBelow(target); }

 protected:
  bool HasClosingTap() const override;
};

class PanelDescTooltip2 : public TooltipBase {
 public:
  Ptr<Text> txtDesc;
  void SetInfo(const Ptr<Node>& go, const std::string& desc);
  void UpdateTransform(const Ptr<Node>& target) { PlaceBeside(target, true, false); }
};

// Shows the links of a text, which can be opened and copied, and copies the whole text.
class PanelTextTooltip : public TooltipBase {
 public:
  std::string text;
  Ptr<ListView> lstLinks;
  Ptr<Node> btnCopyAll;
  void SetInfo(const Ptr<Node>& go, const std::string& text);
  void UpdateTransform(const Ptr<Node>& target) { PlaceBeside(target, false); }
  List<std::string> GetLinks() const;
  void Copy();
  void Start() override;

 protected:
  bool HasClosingTap() const override;
};

// The gains of a building, research or treasure, alone or compared with the current values.
class PanelAbilityInfo : public UI {
 public:
  Ptr<ListView> lstView;
  void SetInfo(const List<Ref<Abilities>>& abilities);
  void SetCurInfo(const List<Ref<Abilities>>& abilities);
};

// A row that can compare a new value with the current one.
class ComparedRow {
 public:
  virtual ~ComparedRow() = default;
  virtual void SetCurData(const Ref<Abilities>& now) = 0;
};

}  // namespace ostravel
