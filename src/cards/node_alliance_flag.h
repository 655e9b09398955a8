// The flag of an alliance, used everywhere: a cloth with a crest, or with a picture of the
// alliance's own.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag : public ItemOf<AllianceFlagData> {
 public:
  Ptr<Node> spineShineAni;
  Ptr<Image> imgBack, imgFront, imgCustom;
  std::string allianceId;  // alliance whose own picture is shown

  // "" for the player's alliance
  void Set(const Ref<AllianceFlagData>& flag, const std::string& id);
  void Set(int backShape, int patternShape);
  void Set(const Ref<AllianceInfoData>& alliance);
  void Set(const Ref<ChannelData>& alliance);
  void Set(const Ref<AllianceData>& alliance);
  void VisibleShineAni(bool visible) { SetVisible(spineShineAni, visible); }
  void Render() override;

  static std::string PictureUrl(const std::string& alliance);
};

}  // namespace ostravel
