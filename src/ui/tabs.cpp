#include "ui/tabs.h"

#include "engine/ui/layout.h"
#include "engine/ui/template.h"
#include "services/common.h"

namespace ostravel {
namespace {

constexpr int kWhite = 0xFFFFFF, kSoft = 0xC9BCD6;

// The tabs are children of the object itself, or of a row in it.
List<Ptr<Node>> TabsOf(Node* bar) {
  if (bar->ChildCount() == 1 && bar->Child(0)->Get<Layout>()) bar = bar->Child(0);
  return {bar->children().begin(), bar->children().end()};
}

}  // namespace

FIELDS(PopupBase, UI, objPanelTab, objTab, objSelectTab, txtTab, txtSelectTab, mSelectTabIdx)
FIELDS(FullTabPopup, UI, txtTitle, lstTab)
FIELDS(TabControl, UI)
FIELDS(TabView, UI, selectionPath)
FIELDS(NodeTab, Item, txtLabel, imgSelected, imgLine, wgReddot)
FIELDS(NodeIconTab, Item, imgIcon, imgSelectedIcon, imgSelected, imgLine)
OPTIONAL(PopupBase, objPanelTab, objTab, objSelectTab, txtTab, txtSelectTab)
OPTIONAL(NodeTab, imgLine)
OPTIONAL(NodeIconTab, imgLine)

// --- a window's tabs

void PopupBase::Start() {
  if (!objPanelTab || !objPanelTab->ActiveInTree()) return;
  for (auto& tab : objTab) AddClick(tab, [this, tab] { OnClickTab(tab); });
  for (int i = 0; i < objSelectTab.Count(); i++) SetVisible(objSelectTab[i], i == mSelectTabIdx);
}

void PopupBase::OnClickTab(const Ptr<Node>& tab) {
  int index = objTab.IndexOf(tab);
  if (index == mSelectTabIdx) return;
  SetVisible(objSelectTab[mSelectTabIdx], false);
  mSelectTabPreIdx = mSelectTabIdx;
  mSelectTabIdx = index;
  SetVisible(objSelectTab[index], true);
  mChangeTabCB();
}

void FullTabPopup::Init(const std::string& title, const List<std::string>& tabs) {
  SetText(txtTitle, title);
  if (tabs.empty()) return;
  lstTab->Set(TabsOf(tabs));
  lstTab->Select(0);
}

// --- tab bars outside windows

void TabControl::Start() {
  for (auto& tab : TabsOf(node())) {
    int index = goCheckBtns.Count();
    goCheckBtns.Add(tab->Child("imgTab")->Get<Image>());
    txtCheckBtns.Add(tab->Child("txtTab")->Get<Text>());
    AddClick(tab, [this, index] { OnTab(index); });
  }
  OnTab(0);
}

void TabControl::OnTab(int index) {
  selectedTab = index;
  for (int i = 0; i < goCheckBtns.Count(); i++) {
    SetVisible(goCheckBtns[i], i == index);
    SetTextColor(txtCheckBtns[i], i == index ? kWhite : kSoft);
  }
  handler();
}

void TabView::Start() {
  items = TabsOf(node());
  for (int i = 0; i < items.Count(); i++) {
    if (!selectionPath.empty()) selections.Add(items[i]->Child(selectionPath));
    AddClick(items[i], [this, i] { Select(i); });
  }
  Select(0);
}

void TabView::Select(int index) {
  Clear();
  selected = index;
  SetVisible(selections.Get(index), true);
  if (!selectionImage.empty()) SetImage(items[index], selectionImage[0]);
  SetVisible(views.Get(index), true);
  handler(index);
}

void TabView::Clear() {
  for (auto& highlight : selections) SetVisible(highlight, false);
  for (auto& view : views) SetVisible(view, false);
  if (selectionImage.empty()) return;
  for (auto& tab : items) SetImage(tab, selectionImage[1]);
}

// --- tabs as rows

void NodeTab::Start() { AddClick(node(), &Item::Select); }

Tab::Tab(const std::string& key) : Value(Common::GetI2Text(key)), key(key) {}

List<Ref<Value>> TabsOf(const List<std::string>& keys) {
  List<Ref<Value>> tabs;
  for (const auto& key : keys) tabs.Add(Ref<Value>(new Tab(key)));
  return tabs;
}

void NodeTab::SetData(const Ref<Record>& d) {
  data = d.As<Value>();
  auto tab = d.As<Tab>();
  if (const auto id = DotCount::IdForTab(tab ? tab->key : ""); !id.empty()) wgReddot->id = id;
  Render();
}

void NodeTab::Render() {
  SetText(txtLabel, data->value);
  SetVisible(imgLine, index > 0);
  SetVisible(imgSelected, selected());
  SetTextColor(txtLabel, selected() ? kWhite : kSoft);
  auto style = txtLabel->style();
  style.outline = selected() ? 3.5f : 0;
  txtLabel->SetStyle(style);
}

void NodeIconTab::Start() { AddClick(node(), &Item::Select); }

void NodeIconTab::Render() {
  const std::string icon = data->value.Str();
  SetVisible(imgLine, index > 0);
  SetVisible(imgSelected, selected());
  SetImage(imgIcon, icon);
  SetImage(imgSelectedIcon, icon + "_on");
}

}  // namespace ostravel
