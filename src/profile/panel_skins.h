// The wardrobe: pages of the window about skins, each with a list of which the castle tries one on.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class SkinPage : public UI {
 public:
  Ptr<ListView> lstSkins;
  List<Ref<ItemData>> skins;   // the best first
  Ref<ItemData> selectedItem;  // see the pages
  Callback<Ref<ItemData>> selectCallback;

  void SetSelectedCallback(Callback<Ref<ItemData>> callback) {
    selectCallback = std::move(callback);
  }
  void Refetch();  // for the list, whenever the page comes up
  Ref<ItemData> Picked() const;
  void Wake() override;

 protected:
  virtual void OnSkins(const JSONObject&) {}
  virtual void OnPick() {}
  void FetchList(const Ptr<Node>& area);  // which waits meanwhile; without one, nothing shows it
  // Lists what fits the page and tries one on: nothing, when there is none. News of the same skins
  // leave the list where the player has moved it.
  void Show(const List<Ref<ItemData>>& fitting, int at, bool news = false);

 private:
  void OnList(const std::string&, const JSONObject& json);
};

// The page on which the player chooses the skin that the castle wears, or none.
class PanelSkins : public SkinPage {
 public:
  Ptr<Node> btnChange;
  void Wake() override;

 protected:
  void OnSkins(const JSONObject& json) override;
  void OnPick() override;

 private:
  void Change();
};

}  // namespace ostravel
