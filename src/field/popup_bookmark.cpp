#include "field/popup_bookmark.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "field/panel_area.h"
#include "field/world_change.h"
#include "net/api_worlds.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/session_state.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeBookmark, Item, txtName, txtLocation, txtDistance, imgLocation, goLikeCheck,
       goEnemyCheck, btnGo, btnRemove)
FIELDS(PopupBookmark, BackPopup, lstTab, lstBookmark)
FIELDS(PanelBookmark, BackPopup, lstBookmark, tabAll, tabLike, tabEnemy, tabAllHighlight,
       tabLikeHighlight, tabEnemyHighlight, goScrollView)
FIELDS(PopupBookmarkAdd, BackPopup, btnAdd, btnLike, btnEnemy, goLikeHighlight, goEnemyHighlight,
       txtLocationName, txtLocationPos)

namespace {

List<Ref<BookmarkData>>& Bookmarks() { return Data()->kingdom->bookmarks; }

// A name that couldn't be saved because the connection was lost. It is offered again for the same
// place.
struct Begun : Record {
  List<int> loc;
  std::string name;
};

// Length of a character in UTF-16, as the server counts it.
int Utf16Units(char32_t c) { return c > 0xFFFF ? 2 : 1; }

std::string TruncateToUtf16(const std::string& text, int units) {
  std::vector<char32_t> kept;
  for (char32_t c : Characters(text)) {
    if ((units -= Utf16Units(c)) < 0) break;
    kept.push_back(c);
  }
  return Utf8(kept);
}

}  // namespace

// --- a row

void NodeBookmark::Start() {
  AddClick(btnGo, &NodeBookmark::Go);
  AddClick(btnRemove, &NodeBookmark::Remove);
}

void NodeBookmark::Render() {
  const Vec2 place{float(data->loc.Get(1)), float(data->loc.Get(2))};
  const auto& kingdom = *Data()->kingdom;
  const int distance = int(std::ceil((kingdom.GetLoc() - place).Length()));
  SetText(txtName, data->name);
  SetText(txtLocation, "C:" + std::to_string(data->loc.Get(0)) +
                           " X:" + std::to_string(data->loc.Get(1)) +
                           " Y:" + std::to_string(data->loc.Get(2)));
  SetText(txtDistance, PanelArea::ColoredDistance(distance, "bookmark_distance"));
  SetColor(imgLocation, PanelArea::DistanceRgb(distance));
  const bool sameWorld = data->loc.Get(0) == kingdom.loc.Get(0);
  SetVisible(txtDistance, sameWorld);
  SetVisible(imgLocation, sameWorld);
  SetVisible(goLikeCheck, data->mark == PopupBookmarkAdd::LIKE);
  SetVisible(goEnemyCheck, data->mark == PopupBookmarkAdd::ENEMY);
}

bool NodeBookmark::Filter(const std::any& mark) {
  const int wanted = std::any_cast<int>(mark);
  const bool kept = std::any_of(Bookmarks().begin(), Bookmarks().end(),
                                [this](const auto& one) { return one->loc == data->loc; });
  filtered = !kept || (wanted != 0 && wanted != data->mark);
  return !filtered;
}

void NodeBookmark::Go() {
  if (WorldChange::GoToObject(data->loc)) node()->HereOrAbove<Popup>()->Close();
}

void NodeBookmark::Remove() {
  Mutate(
      node(), [this] { return APIService::BookmarkRemove(data->loc); }, &NodeBookmark::Render);
}

// --- the list

void PopupBookmark::Start() {
  ListenSuccess("/kingdom/bookmark/remove", &PopupBookmark::FilterRows);
  lstTab->Set(TabsOf({"BOOKMARK_ALL", "BOOKMARK_FAVORITE", "BOOKMARK_ENEMY"}));
  lstTab->SetHandler(Handler(this, [this] {
    Render();
    lstBookmark->ScrollToTop();
  }));
  lstTab->Select(0);
}

void PopupBookmark::Render() {
  lstBookmark->Renew(Bookmarks());
  FilterRows();
}

// Filters the list without moving the other rows: the player may want to delete several.
void PopupBookmark::FilterRows() { lstBookmark->Filter(lstTab->selectedIndex); }

void PanelBookmark::Start() {
  ListenSuccess("/kingdom/bookmark/remove", &PanelBookmark::FilterRows);
  const Ptr<Node> tabs[] = {tabAll, tabLike, tabEnemy};
  for (int mark = 0; mark < 3; mark++)
    AddClick(tabs[mark], [this, mark] {
      type = mark;
      Render();
      lstBookmark->ScrollToTop();
    });
  lstBookmark->SetHandler({});
  Render();
}

void PanelBookmark::Render() {
  SetVisible(tabAllHighlight, type == 0);
  SetVisible(tabLikeHighlight, type == PopupBookmarkAdd::LIKE);
  SetVisible(tabEnemyHighlight, type == PopupBookmarkAdd::ENEMY);
  lstBookmark->Renew(Bookmarks());
  FilterRows();
}

void PanelBookmark::FilterRows() { lstBookmark->Filter(type); }

// --- a new bookmark

void PopupBookmarkAdd::AddBookmarkToState(const Ref<BookmarkData>& mark) {
  RemoveBookmarkFromState(mark->loc);
  Bookmarks().Add(mark);
}

void PopupBookmarkAdd::RemoveBookmarkFromState(const List<int>& loc) {
  std::erase_if(Bookmarks(), [&](const auto& mark) { return mark->loc == loc; });
}

void PopupBookmarkAdd::Set(const Ref<FieldObject>& o, Handler h) {
  handler = std::move(h);
  obj = o->FromMap();
  const auto begun = RetainedState<Begun>();
  const bool isSame = std::exchange(begun->loc, {}) == obj->loc;
  SetText(txtLocationName, isSame ? begun->name : obj->name());
  Render();
}

void PopupBookmarkAdd::NoAniHide() {
  if (obj && GetText(txtLocationName) != obj->name()) {
    const auto begun = RetainedState<Begun>();
    begun->loc = obj->loc;
    begun->name = GetText(txtLocationName);
  }
  BackPopup::NoAniHide();
}

void PopupBookmarkAdd::Start() {
  AddClick(btnAdd, &PopupBookmarkAdd::Add);
  txtLocationName->OnReturn.Add(Callback<std::string>(this, [this](const std::string&) { Add(); }));
  AddClick(btnLike, [this] { SetType(LIKE); });
  AddClick(btnEnemy, [this] { SetType(ENEMY); });
  SetType(LIKE);
}

void PopupBookmarkAdd::SetType(int mark) {
  type = mark;
  Render();
}

void PopupBookmarkAdd::Render() {
  if (!obj) return;
  SetText(txtLocationPos, obj->pos());
  SetVisible(goLikeHighlight, type == LIKE);
  SetVisible(goEnemyHighlight, type == ENEMY);
}

void PopupBookmarkAdd::Add() {
  if (!obj) return;
  std::string name = GetText(txtLocationName);
  if (name.find_first_not_of(' ') == std::string::npos) name = obj->name();  // the suggested name
  const std::string fits = TruncateToUtf16(name, LONGEST_NAME);
  if (fits != name) {
    Core::ui()->AddError(Common::GetI2Text("INPUT_LIMIT", LONGEST_NAME));
    return SetText(txtLocationName, fits);
  }
  data = Make<BookmarkData>();
  data->name = name;
  data->loc = obj->loc;
  data->mark = type;
  Mutate([&] { return APIService::BookmarkAdd(name, obj->loc, type); },
         &PopupBookmarkAdd::OnBookmarkAdd);
}

void PopupBookmarkAdd::OnBookmarkAdd() {
  AddBookmarkToState(data);
  handler();
  Hide();
}

// Keeps the typed name for another try, unless the bookmark was saved.
void PopupBookmarkAdd::OnResync() {
  const bool kept = data && std::ranges::any_of(Bookmarks(), [this](const auto& mark) {
                      return mark->loc == data->loc;
                    });
  if (kept) Close();
}

}  // namespace ostravel
