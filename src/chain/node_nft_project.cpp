#include "chain/node_nft_project.h"

#include "services/connect.h"
#include "state/profile_records.h"

namespace ostravel {

FIELDS(NodeNFTProject, Item, imgNFTProject)

void NodeNFTProject::Start() { AddClick(node(), &Item::Select); }

void NodeNFTProject::Render() {
  SetImage(imgNFTProject, "Image/img/profile/nft_project/nft_project_none");
  if (data->index > 0)
    SetImageUrl(imgNFTProject, Consts::Connect::URL->s3 + Consts::Connect::AVATAR_IMG_URL +
                                   "nft_project_" + std::to_string(data->index) + ".png");
}

}  // namespace ostravel
