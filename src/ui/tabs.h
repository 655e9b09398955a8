// Tab bars: as part of a window, on their own, and as rows of a list.
#pragma once

#include "ui/list_view.h"
#include "ui/reddot.h"

namespace ostravel {

// A window's tabs, each with its highlight.
class PopupBase : public UI {
 public:
  Ptr<Node> objPanelTab;
  List<Ptr<Node>> objTab, objSelectTab;
  List<Ptr<Text>> txtTab, txtSelectTab;
  int mSelectTabPreIdx = 0, mSelectTabIdx = 0;

  void OnClickTab(const Ptr<Node>& tab);
  void SetSelectTabIdx(int idx) { OnClickTab(objTab[idx]); }
  int GetSelectTabIdx() const { return mSelectTabIdx; }
  int GetSelectTabPreIdx() const { return mSelectTabPreIdx; }
  void SetChangeTabIdxCB(Handler cb) { mChangeTabCB = std::move(cb); }
  void Start() override;

 private:
  Handler mChangeTabCB;
};

// A tab in a list. The key of its text, which is the same in every language, also selects its red
// dot.
struct Tab : Value {
  std::string key;
  explicit Tab(const std::string& key);
};
List<Ref<Value>> TabsOf(const List<std::string>& keys);

// The title and the tabs of a full window, by the keys of their texts.
class FullTabPopup : public UI {
 public:
  Ptr<Text> txtTitle;
  Ptr<ListView> lstTab;
  void Init(const std::string& title, const List<std::string>& tabs = {});
};

// A tab bar whose children are the tabs. Each has a "txtTab", and an "imgTab" that shows while the
// tab is chosen.
class TabControl : public UI {
 public:
  List<Ptr<Image>> goCheckBtns;
  List<Ptr<Text>> txtCheckBtns;
  int selectedTab = 0;
  void OnTab(int index);
  void SetHandler(Handler h) { handler = std::move(h); }
  void Start() override;

 private:
  Handler handler;
};

// A tab bar with a page for each tab.
class TabView : public UI {
 public:
  List<Ptr<Node>> items, selections, views;
  int selected = -1;
  std::string selectionPath = "highlight";
  List<std::string> selectionImage;  // pictures of the selected tab and of the others
  void Select(int index);
  void Clear();
  void SetHandler(Callback<int> h) { handler = std::move(h); }
  void Start() override;

 private:
  Callback<int> handler;
};

// A tab with a text and a red dot.
class NodeTab : public ItemOf<Value> {
 public:
  Ptr<Text> txtLabel;
  Ptr<Image> imgSelected, imgLine;
  Ptr<WGReddot> wgReddot;
  void SetData(const Ref<Record>& d) override;
  void Render() override;
  void Start() override;
};

// A tab with an icon. The picture of the selected one has the suffix "_on".
class NodeIconTab : public ItemOf<Value> {
 public:
  Ptr<Image> imgIcon, imgSelectedIcon, imgSelected, imgLine;
  void Render() override;
  void Start() override;
};

}  // namespace ostravel
