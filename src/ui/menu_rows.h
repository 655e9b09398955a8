// Small rows and signs that several windows use.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

// A column heading for an ability; the selected one is marked.
class NodeHead : public Item {
 public:
  Ref<Abilities> ability;
  Ptr<Text> txtTitle, txtTitleSelect;
  Ptr<Node> objSelect;
  void SetData(const Ref<Record>& d) override;
  void Render() override;
  using Item::SetSelect;
  void SetSelect();
};

// A menu entry, by the key of its text.
class NodeMyTeamMenu : public ItemOf<Value> {
 public:
  Ptr<Text> txtTitle;
  Ptr<Image> imgSelected, imgIcon;
  void Render() override;
  void Start() override;
};

// A web address: a tap opens it, the button copies it.
class NodeLinkMenu : public ItemOf<Value> {
 public:
  Ptr<Text> txtLink;
  Ptr<Node> btnCopy;
  void Render() override;
  void Start() override;
  void Link();
  void Copy();
};

class NodeDigit : public ItemOf<Value> {
 public:
  Ptr<Text> txtDigit;
  void Render() override;
  void Start() override;
};

// An arrow that points at what to tap next. The tutorial uses a different arrow.
class NodeArrowIndicator : public UI {
 public:
  Ptr<Image> imgArrow;
  void Show(bool show);
  void Start() override;
};

class NodeCondition : public UI {
 public:
  Ptr<Image> imgBack, imgCheck;
  Ptr<Text> txtDesc;
  bool check = false;
  void Check();
  bool IsCheck() const { return check; }
  void Select(bool select) { SetVisible(imgCheck, select); }
  void SetDisable(bool b);
  void NoCondition(bool b);
  void Start() override;
};

class NodeCollection : public UI {
 public:
  Ptr<Node> panelItems, panelRewards, btnClaim;
};

}  // namespace ostravel
