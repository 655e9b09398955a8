// Explanations beside what was tapped, always whole on the screen. A new touch closes them.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class TooltipBase : public Over {
 public:
  Ptr<Node> arrow, bg;
  void Start() override;

 protected:
  virtual bool Closes() const;  // asked every frame
  // Puts the tooltip beside the target, on the right (or with `right` false on the left) where
  // there is room. `from` 1: the upper edges stand level; 0.5: the middles do.
  void PlaceBeside(const Ptr<Node>& target, float from, bool right = true);
  void PlaceAbove(const Ptr<Node>& target);
  // Makes the tooltip as high as its rows need. Its template has the height without any row.
  void FitRows(const Ptr<ListView>& list, float wide);

 private:
  Ptr<Node> beside;
  Ptr<Popup> window;  // that `beside` stands in
  bool inWindow = false;
  void Explain(const Ptr<Node>& target);
  bool IsAlone() const;
  void Watch();
};

// A title with a line for each text. The tooltip is as wide as its lines need.
class PanelTooltip : public TooltipBase {
 public:
  float width = 280;
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle;
  Ptr<ListView> lstAttributes;
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& icon,
               const List<std::string>& texts);
  void UpdateTransform(const Ptr<Node>& target) { PlaceBeside(target, 1); }
};

class NodeTooltipLine : public ItemOf<Value> {
 public:
  Ptr<Text> txtLine;
  void Render() override;
};

// Stands above the finger, and stays while the finger is held.
class PanelDescTooltip : public TooltipBase {
 public:
  Ptr<Text> txtTitle, txtDesc;
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& desc);
  void UpdateTransform(const Ptr<Node>& target) { PlaceAbove(target); }

 protected:
  bool Closes() const override;
};

class PanelDescTooltip2 : public TooltipBase {
 public:
  Ptr<Text> txtDesc;
  void SetInfo(const Ptr<Node>& go, const std::string& desc);
  void UpdateTransform(const Ptr<Node>& target) { PlaceBeside(target, 1, false); }
};

// The links of a text, which open and can be copied; so can the whole text.
class PanelTextTooltip : public TooltipBase {
 public:
  std::string text;
  Ptr<ListView> lstLinks;
  Ptr<Node> btnCopyAll;
  void SetInfo(const Ptr<Node>& go, const std::string& text);
  void UpdateTransform(const Ptr<Node>& target) { PlaceBeside(target, 0.5f); }
  List<std::string> GetLinks() const;
  void Copy();
  void Start() override;

 protected:
  bool Closes() const override;
};

// What a building, research or treasure will bring, alone or beside what it brings now.
class PanelAbilityInfo : public UI {
 public:
  Ptr<ListView> lstView;
  void SetInfo(const List<Ref<Abilities>>& abilities);
  void SetCurInfo(const List<Ref<Abilities>>& abilities);
};

// A row that can show what is now beside what will be.
class ComparedRow {
 public:
  virtual ~ComparedRow() = default;
  virtual void SetCurData(const Ref<Abilities>& now) = 0;
};

}  // namespace ostravel
