// The tour's stops at castle skins.
#include "end_to_end/tour.h"
#include "profile/popup_compose_skin.h"
#include "profile/popup_skin.h"
#include "profile/popup_skin_enchant_info.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// A skin with the longest texts.
Ref<ItemData> Mythic() {
  auto skin = Make<ItemData>();
  skin->code = 10723001;
  skin->grade = 5;
  skin->skinEnchantLevel = 7;
  skin->nftId = "1024";
  skin->abilities = {{69, 2, 0.205f}, {83, 2, 0.205f}, {14, 2, 0.205f}};
  return skin;
}

void Open(int tab) {
  auto castle = Make<FieldObject>(1024, 988);
  castle->_id = "somewhere";
  castle->code = Consts::FoCode::kingdom;
  castle->occupied->name = "Mirelle";
  auto window = Core::ui()->Popup<PopupSkin>();
  window->Set(castle, tab);
  window->OnSelect(Mythic());
}

const Stop wear{"PopupSkin", [] { Open(0); }}, merge{"PopupSkin", [] { Open(1); }},
    myth{"PopupSkin", [] { Open(2); }}, enchant{"PopupSkin", [] { Open(3); }};
const Stop result{"PopupComposeSkin",
                  [] { Core::ui()->Popup<PopupComposeSkin>()->SetInfo(Mythic(), false, false); }};
const Stop levels{"PopupSkinEnchantInfo",
                  [] { Core::ui()->Popup<PopupSkinEnchantInfo>()->SetData(Mythic()); }};

}  // namespace
}  // namespace ostravel
