// The places that the player marked on the map, and the window that marks a new one.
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
  bool Filter(const std::any& mark) override;  // 0: all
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
  void Sift();  // shows the bookmarks of the chosen kind
};

// The bookmarks in a window with tabs.
class PanelBookmark : public BackPopup {
 public:
  Ptr<ListView> lstBookmark;
  int type = 0;  // the kind of bookmarks to show
  Ptr<Node> tabAll, tabLike, tabEnemy, tabAllHighlight, tabLikeHighlight, tabEnemyHighlight,
      goScrollView;

  void Start() override;
  void Render() override;
  void OnResync() override { Render(); }

 private:
  void Sift();  // shows the bookmarks of the chosen kind
};

class PopupBookmarkAdd : public BackPopup {
 public:
  static constexpr int LIKE = 1, ENEMY = 2, LONGEST_NAME = 40;
  Ref<FieldObject> obj;
  int type = LIKE;
  Ptr<Node> btnAdd, btnLike, btnEnemy, goLikeHighlight, goEnemyHighlight;
  Ptr<Input> txtLocationName;
  Ptr<Text> txtLocationPos;
  Handler handler;         // runs once the place is marked
  Ref<BookmarkData> data;  // the new bookmark, until the reply comes

  // Keeps a bookmark, in place of an earlier bookmark of the same cell.
  static void Keep(const Ref<BookmarkData>& mark);
  static void Forget(const List<int>& loc);
  void Set(const Ref<FieldObject>& o, Handler h);
  void SetType(int mark);
  void Add();
  void Start() override;
  void Render() override;
  void NoAniHide() override;
  void OnResync() override;

 private:
  void OnBookmarkAdd(const JSONObject& json);
};

}  // namespace ostravel
