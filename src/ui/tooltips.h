// Explanations beside what was tapped. Any new touch closes them.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class TooltipBase : public Over {
 public:
  Ptr<Node> arrow, bg;
  void Start() override;

 protected:
  // Beside the target, on the side with room, and on the screen.
  void PlaceBeside(const Ptr<Node>& target);

 private:
  void Watch();
};

class PanelTooltip : public TooltipBase {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle;
  Ptr<ListView> lstAttributes;
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& icon,
               const List<std::string>& texts);
};

class NodeTooltipLine : public Item {
 public:
  Ptr<Text> txtLine;
  Ref<Value> data;
  void SetData(const Ref<Record>& d) override;
};

class PanelDescTooltip : public TooltipBase {
 public:
  Ptr<Text> txtTitle, txtDesc;
  void SetInfo(const Ptr<Node>& go, const std::string& title, const std::string& desc);
};

class PanelDescTooltip2 : public TooltipBase {
 public:
  Ptr<Text> txtDesc;
  void SetInfo(const Ptr<Node>& go, const std::string& desc);
};

// A text whose links open, and which can be copied whole.
class PanelTextTooltip : public TooltipBase {
 public:
  Ptr<ListView> lstLinks;
  Ptr<Node> btnCopyAll;
  void SetInfo(const Ptr<Node>& go, const std::string& text);
  List<std::string> GetLinks() const;
  void Copy();

 private:
  std::string text;
};

class NodeTooltipLink : public Item {
 public:
  Ptr<Text> txtLink;
  Ref<Value> data;
  void SetData(const Ref<Record>& d) override;
  void Start() override;
};

}  // namespace ostravel
