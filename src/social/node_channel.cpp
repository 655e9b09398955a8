#include "social/node_channel.h"

#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "state/chat_codes.h"
#include "state/social_state.h"

namespace ostravel {

FIELDS(NodeChannel, Item, txtTitle, txtTime, imgSelected, imgIcon, nodeFlag, nodeProfileImg,
       goReddot)

void NodeChannel::Start() {
  Listen("s/chat/new", &NodeChannel::checkTime);
  AddClick(node(), &Item::Select);
  constexpr float kAge = 10;  // seconds
  Core::time()->Interval(Handler(this, &NodeChannel::checkTime), kAge);
}

void NodeChannel::Render() {
  using Kind = Consts::ChatChannel;
  constexpr int kInk = 0x121C2A, kPale = 0x9699A3, kChosen = 0x00FFFF, kWhite = 0xFFFFFF;
  const bool chosen = selected(), personal = data->chatChannel == Kind::user,
             alliance = data->chatChannel == Kind::guild;
  txtTitle->SetText(data->title.empty() && !personal && !alliance
                        ? Common::GetI2Text("CHAT_WORLD")
                        : StringUtil::OneLine(data->title));
  SetTextColor(txtTitle, chosen ? kWhite : kInk);
  SetTextColor(txtTime, chosen ? kChosen : kPale);
  SetVisible(imgSelected, chosen);
  SetVisible(nodeProfileImg, personal);
  SetVisible(nodeFlag, alliance);
  SetVisible(imgIcon, !personal && !alliance);
  if (personal) nodeProfileImg->SetData(data->faceCode, data->kingdomId, false);
  if (alliance) nodeFlag->Set(data);
  checkTime();
}

void NodeChannel::checkTime() {
  constexpr int64_t kYear = 365 * 24 * 3600;
  const int64_t age = data->flow();
  SetText(txtTime, Common::ConvertSecToAgoString(age));
  SetVisible(Ptr<Node>(txtTime->node()->parent()), age <= kYear);
  SetVisible(goReddot, SessionState<SocialState>()->privateMsgList.Has(data->channel));
}

}  // namespace ostravel
