#include "alliance/node_ally_history.h"

#include "alliance/pages.h"
#include "alliance/popup_alliance.h"
#include "cards/node_alliance_flag.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeAllyHistory, Item, txtOrder, nodeAllyFlag, txtAllyName, txtDate)

void NodeAllyHistory::Start() {
  AddClick(node(), [this] {
    if (!data->alliance) return;
    if (auto window = Core::ui()->Open<PopupAlliance>()) window->SetAllianceId(data->alliance->_id);
  });
}

void NodeAllyHistory::Render() {
  SetText(txtOrder, std::to_string(data->round));
  SetText(txtDate, Format("{0:yyyy-MM-dd}", data->logDate));
  if (!data->alliance) return;
  nodeAllyFlag->Set(data->alliance);
  SetText(txtAllyName, AlliancePage::NameOf(data->alliance->tag, data->alliance->name));
}

}  // namespace ostravel
