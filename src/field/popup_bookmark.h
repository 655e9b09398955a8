// The player's bookmarks on the map, and the window to add one.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeBookmark : public ItemOf<BookmarkData> {
 public:
  Ptr<Text> txtName, txtLocation, txtDistance;
  Ptr<Image> imgLocation;
  Ptr<Node> goLikeCheck, goEnemyCheck, btnGo, btnRemove;

  void Go();
  void Remove();
  bool Filter(const std::any& mark) override;  // 0 for all
  void Start() override;
  void Render() override;
};

class PopupBookmark : public BackPopup {
 public:
  Ptr<ListView> lstTab, lstBookmark;

  void Start() override;
  void Render() override;
  void OnResync() override { Render(); }

 private:
  void FilterRows();  // shows the bookmarks of the chosen kind
};

// The bookmarks in a window with tabs.
class PanelBookmark : public BackPopup {
 public:
  Ptr<ListView> lstBookmark;
  int type = 0;  // the selected kind
  Ptr<Node> tabAll, tabLike, tabEnemy, tabAllHighlight, tabLikeHighlight, tabEnemyHighlight,
      goScrollView;

  void Start() override;
  void Render() override;
  void OnResync() override { Render(); }

 private:
  void FilterRows();  // shows the bookmarks of the chosen kind
};

class PopupBookmarkAdd : public BackPopup {
 public:
  static constexpr int LIKE = 1, ENEMY = 2, LONGEST_NAME = 40;
  Ref<FieldObject> obj;
  int type = LIKE;
  Ptr<Node> btnAdd, btnLike, btnEnemy, goLikeHighlight, goEnemyHighlight;
  Ptr<Input> txtLocationName;
  Ptr<Text> txtLocationPos;
  Handler handler;         // called when the bookmark is saved
  Ref<BookmarkData> data;  // the new bookmark, until its reply comes

  // Saves a bookmark, replacing an earlier one for the same cell.
  static void AddBookmarkToState(const Ref<BookmarkData>& mark);
  static void RemoveBookmarkFromState(const List<int>& loc);
  void Set(const Ref<FieldObject>& o, Handler h);
  void SetType(int mark);
  void Add();
  void Start() override;
  void Render() override;
  void NoAniHide() override;
  void OnResync() override;

 private:
  void OnBookmarkAdd();
};

}  // namespace ostravel
