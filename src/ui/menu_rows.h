// Small rows and signs that several screens use.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

// An ability as the head of a column; the current one is marked.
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

// An address: a tap opens it, the button copies it.
class NodeLinkMenu : public ItemOf<Value> {
 public:
  Ptr<Text> txtLink;
  Ptr<Node> btnCopy;
  void Render() override;
  void Start() override;
  void Link();
  void Copy();
};

// Points at what to tap next. The tutorial has an arrow of its own.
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

}  // namespace ostravel
