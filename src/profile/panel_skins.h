// The pages of the window for skins. Each has a list, whose selected skin is previewed on the
// castle.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class SkinPage : public UI {
 public:
  Ptr<ListView> lstSkins;
  List<Ref<ItemData>> skins;   // best first
  Ref<ItemData> selectedItem;  // its meaning depends on the page
  Callback<Ref<ItemData>> selectCallback;

  void SetSelectedCallback(Callback<Ref<ItemData>> callback) {
    selectCallback = std::move(callback);
  }
  void UnselectAndRefetch();  // called when the page is opened
  Ref<ItemData> SelectedSkin() const;
  void Wake() override;

 protected:
  virtual void OnSkins(const JSONObject&) {}
  virtual void OnSkinSelected() {}
  void FetchList(const Ptr<Node>& area);  // null for no spinner
  // Lists skins and selects one, or none if the list is empty. `news`: the same skins with new
  // data; keeps the scroll position.
  void Show(const List<Ref<ItemData>>& fitting, int at, bool news = false);

 private:
  void ShowSkinsIfPageIsVisible(const JSONObject& json);
};

// The page to choose the castle's skin, or none.
class PanelSkins : public SkinPage {
 public:
  Ptr<Node> btnChange;
  void Wake() override;

 protected:
  void OnSkins(const JSONObject& json) override;
  void OnSkinSelected() override;

 private:
  void Change();
};

}  // namespace ostravel
