// A collection of pictures on the chain.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeNFTProject : public ItemOf<NftAvatarProject> {
 public:
  Ptr<Image> imgNFTProject;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
