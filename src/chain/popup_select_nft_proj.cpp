#include "chain/popup_select_nft_proj.h"

#include "engine/data/mapper.h"
#include "net/api_tokens.h"
#include "state/profile_records.h"
#include "ui/asked_by.h"

namespace ostravel {

FIELDS(PopupSelectNftProj, BackPopup, lstNftProject)

namespace {

constexpr int kOwnContract = 1000;  // collections that a single player has entered aren't offered

}  // namespace

void PopupSelectNftProj::Start() {
  BackPopup::Start();
  CloseWithOwner(handler, this);
  lstNftProject->SetHandler(Handler(this, &PopupSelectNftProj::OnSelect));
  Query(
      lstNftProject->node(), [] { return APIService::NftAvatarProjectList(); },
      &PopupSelectNftProj::OnProjects);
}

void PopupSelectNftProj::OnProjects(const JSONObject& json) {
  List<Ref<NftAvatarProject>> projects{Make<NftAvatarProject>()};  // the entry for "none"
  for (auto& project : ReadList<Ref<NftAvatarProject>>(json["projects"]))
    if (project && project->index != kOwnContract) projects.Add(project);
  lstNftProject->Set(projects);
}

void PopupSelectNftProj::OnSelect() {
  if (!lstNftProject->selectedItem) return;
  handler(lstNftProject->selectedItem->GetData<NftAvatarProject>()->index);
  Hide();
}

}  // namespace ostravel
