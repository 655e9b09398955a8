// The tour's stops on the map.
#include "end_to_end/tour.h"
#include "field/popup_bookmark.h"
#include "field/popup_field_info.h"
#include "field/popup_find_kingdom.h"
#include "field/popup_migration.h"
#include "field/popup_monster_invasion.h"
#include "field/popup_search.h"
#include "field/popup_server_list.h"
#include "field/popup_world_map.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

Ref<FieldObject> At(int code) {
  auto fo = Make<FieldObject>(1024, 988);
  fo->_id = "somewhere";
  fo->code = code;
  fo->level = 9;
  fo->param.Set("value", 123456);
  fo->occupied->name = "Mirelle of the Seven Lakes";
  return fo;
}

const Stop info{"PopupFieldInfo",
                [] { Core::ui()->Popup<PopupFieldInfo>()->Set(At(Consts::FoCode::mine_crystal)); }};
const Stop invasion{
    "PopupMonsterInvasion",
    [] { Core::ui()->Popup<PopupMonsterInvasion>()->Set(At(Consts::FoCode::monster_fortress)); }};
const Stop bookmarks{"PopupBookmark", [] {
                       auto& all = Data()->kingdom->bookmarks;
                       for (int mark = 0; mark < 3; mark++) {
                         all.Add(Make<BookmarkData>());
                         all.back()->name = "The fields of Mirelle, behind the bridge";
                         all.back()->loc = {1, 900 + 80 * mark, 2000 - 500 * mark};
                         all.back()->mark = mark;
                       }
                       Core::ui()->Popup<PopupBookmark>();
                     }};
const Stop bookmark{"PopupBookmarkAdd", [] {
                      Core::ui()->Popup<PopupBookmarkAdd>()->Set(At(Consts::FoCode::kingdom), {});
                    }};
const Stop place{"PopupFindKingdom", [] { Core::ui()->Popup<PopupFindKingdom>(); }};
const Stop world{"PopupWorldMap", [] { Core::ui()->Popup<PopupWorldMap>(); }};
const Stop worlds{"PopupServerList", [] { Core::ui()->Popup<PopupServerList>(); }};
const Stop change{"PopupServerChange", [] { Core::ui()->Popup<PopupServerChange>()->Set(2); }};
const Stop migration{"PopupMigration", [] { Core::ui()->Popup<PopupMigration>()->Set(2); }};
const Stop search{"PopupSearch", [] { Core::ui()->Popup<PopupSearch>()->SetInfo(3); }};

}  // namespace
}  // namespace ostravel
