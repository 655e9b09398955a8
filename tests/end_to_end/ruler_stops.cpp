// The king's windows and the war's rankings on the tour.
#include "contest/bounties.h"
#include "contest/node_shrine_skill.h"
#include "contest/popup_ruler.h"
#include "end_to_end/tour.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop titles{"PopupRuler", [] { Core::ui()->Popup<PopupRuler>(); }};
const Stop gifts{"PopupRuler", [] { Core::ui()->Popup<PopupRuler>()->OpenTabBounty(); }};
const Stop received{"PopupBountyHistory", [] { Core::ui()->Popup<PopupBountyHistory>()->Set(1); }};
const Stop words{"PopupShrineSkillCutIn",
                 [] { Core::ui()->Over<PopupShrineSkillCutIn>()->SetInfo(158); }};

}  // namespace
}  // namespace ostravel
