#include "march/panel_garrison.h"

#include <algorithm>

#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "engine/ui/template.h"
#include "march/node_ally_troop.h"
#include "net/api_field.h"
#include "net/api_shrines.h"
#include "services/common.h"
#include "services/core.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/onlookers.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelGarrison, UI, lstTroops, txtTroops, barTroops, imgLeader, btnTooltip)
OPTIONAL(PanelGarrison, imgLeader, btnTooltip)

namespace {

constexpr int kHolds = 1, kWaits = 3, kHoldsToo = 4;

bool IsHolding(int status) { return status == kHolds; }
bool IsInReserve(int status) { return status == kWaits; }
bool IsHoldingOrComing(int status) { return !IsInReserve(status); }
bool IsHoldingOrHelping(int status) { return status == kHolds || status == kHoldsToo; }
bool Any(int) { return true; }

}  // namespace

const PanelGarrison::Kind PanelGarrison::kSite{APIService::ShrineSupportList, IsHoldingOrComing,
                                               IsHolding, "maxTroops", true};
const PanelGarrison::Kind PanelGarrison::kReserve{APIService::ShrineSupportList, IsInReserve,
                                                  IsInReserve, "maxReserved", false};
const PanelGarrison::Kind PanelGarrison::kBuilding{APIService::FieldBuildingSupports, Any,
                                                   IsHoldingOrHelping, "maxTroops", true};

void PanelGarrison::Start() {
  // Refetches the list even if the request was refused or its reply was lost.
  for (const char* path : {"/alliance/shrine/support/setleader", "/alliance/shrine/support/return"})
    Listen(path, &PanelGarrison::Refetch);
  PollForChanges(this, &PanelGarrison::Refetch);
  AddClick(btnTooltip,
           [this] { Core::ui()->TooltipDesc(btnTooltip, Common::GetI2Text("Reservist Desc")); });
  WatchQuery(
      node(),
      [this] { return shown && node()->ActiveInTree() ? shown->ask(id) : APIService::Query(); },
      &PanelGarrison::OnTroops);
}

void PanelGarrison::Open(const std::string& foId, const Kind& kind) {
  id = foId;
  shown = &kind;
  FetchArea(node());
}

void PanelGarrison::OnTroops(const JSONObject& json) {
  memberLevel = json["memberLevel"].Int();
  maxTroops = json[shown->most].Int();
  troopsData = ReadList<Ref<RallyTroopsData>>(json["troops"]);
  std::erase_if(troopsData, [this](const auto& one) { return !shown->lists(one->status); });
  Render();
}

void PanelGarrison::Render() {
  if (!shown) return;
  // The leader's mark is a child of his row, and would be destroyed with it.
  if (imgLeader) imgLeader->node()->SetParent(node());
  SetVisible(imgLeader, false);
  lstTroops->Renew(troopsData);
  const bool leads = memberLevel >= Consts::MemberRank::rank_4;
  int64_t total = 0;
  for (int i = 0; i < troopsData.Count(); i++) {
    auto& one = troopsData[i];
    auto row = lstTroops->Get<NodeAllyTroop>(i);
    row->SetFoId(id);
    row->SetWithdraw(leads || Data()->IsMyKingdom(one->kingdomId));
    row->SetLeader(shown->isLed && i > 0 && leads && one->status == kHolds);
    if (!shown->counts(one->status)) continue;
    for (auto& troop : one->troops) total += troop->amount;
  }
  MarkLeader();
  SetText(txtTroops, "<color=#60E3FF>" + Common::ConvertCommaNumber(total) + "</color> / " +
                         Common::ConvertCommaNumber(maxTroops));
  barTroops->SetValue(maxTroops > 0 ? std::clamp(float(total) / float(maxTroops), 0.f, 1.f) : 0);
}

void PanelGarrison::MarkLeader() {
  if (!shown->isLed || !imgLeader || troopsData.empty()) return;
  imgLeader->node()->SetParent(lstTroops->Get<NodeAllyTroop>(0)->nodeProfileImg->node());
  imgLeader->node()->SetPosition(Vec2{18.5f, 36});
  SetVisible(imgLeader, true);
}

}  // namespace ostravel
