#include "cards/node_alliance_flag.h"

#include "engine/net/http.h"
#include "services/connect.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/social_records.h"

namespace ostravel {

FIELDS(NodeAllianceFlag, Item, spineShineAni, imgBack, imgFront, imgCustom, allianceId)

std::string NodeAllianceFlag::PictureUrl(const std::string& alliance) {
  return Consts::Connect::URL->s3 + Consts::Connect::FLAG_IMG_URL + UrlEncode(alliance);
}

void NodeAllianceFlag::Set(const Ref<AllianceFlagData>& flag, const std::string& id) {
  auto kingdom = Data()->kingdom;
  data = flag;
  allianceId = id.empty() && kingdom ? kingdom->allianceId : id;
  Render();
}

void NodeAllianceFlag::Set(int backShape, int patternShape) {
  auto flag = Make<AllianceFlagData>();
  flag->backShape = backShape;
  flag->patternShape = patternShape;
  Set(flag, "");
}

void NodeAllianceFlag::Set(const Ref<AllianceInfoData>& alliance) {
  Set(alliance->flag, alliance->_id);
}
void NodeAllianceFlag::Set(const Ref<ChannelData>& alliance) { Set(alliance->flag, alliance->_id); }
void NodeAllianceFlag::Set(const Ref<AllianceData>& alliance) {
  Set(alliance->flag, alliance->_id);
}

void NodeAllianceFlag::Render() {
  bool own = data && data->patternShape == 0;
  SetVisible(imgBack, bool(data));
  SetVisible(imgFront, data && !own);
  SetVisible(imgCustom, own);
  if (!data) return;
  SetImage(imgBack, Core::res()->GetAllyFlagBack(data->backShape));
  if (!own) return SetImage(imgFront, Core::res()->GetAllyFlagPattern(data->patternShape));
  // Empty until the picture is loaded.
  SetColor(imgCustom, Color{1, 1, 1, 0});
  SetImageUrl(imgCustom, PictureUrl(allianceId), false,
              Handler(this, [this] { SetColor(imgCustom, Color{}); }));
}

}  // namespace ostravel
