#include "social/node_mail.h"

#include "profile/popup_kingdom_profile.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "state/field_codes.h"
#include "state/mail_codes.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMail, Item, txtTitle, txtContent, txtTime, imgSelected, imgDot, imgIcon, imgLine,
       nodeProfileImg, nodeAllyFlag)

namespace {

using Type = Consts::MailType;
using Fo = Consts::FoCode;

constexpr int kInk = 0x121C2A, kPale = 0x9699A3, kChosen = 0x00FFFF, kWhite = 0xFFFFFF;

bool IsBetween(int code, int first, int last) { return code >= first && code <= last; }

// The picture of a cart with the gathered resource; "" for other objects.
std::string CartPicture(int fieldCode) {
  static constexpr const char* kGoods[] = {"food", "tree", "stone", "gold", "crystal", "dsa"};
  const int first = IsBetween(fieldCode, Fo::mine_food, Fo::mine_dsa) ? Fo::mine_food
                    : IsBetween(fieldCode, Fo::cvc_mine_food, Fo::cvc_mine_crystal)
                        ? Fo::cvc_mine_food
                    : IsBetween(fieldCode, Fo::bf_mine_food, Fo::bf_mine_crystal) ? Fo::bf_mine_food
                                                                                  : 0;
  return first ? std::string("Image/Icon/icon100_march_transport_") + kGoods[fieldCode - first]
               : "";
}

std::string MonsterPicture(int code) {
  auto row = code ? Table::GetMonsterByCode(code, 1) : nullptr;
  if (!row) return "";
  return "Image/Icon/icon100_march_" + std::to_string(row->asset ? row->asset : code);
}

// "" keeps the template's picture.
std::string IconOf(const MailData& mail) {
  switch (mail.type) {
    case Type::alliance:
    case Type::alliance_invite:
      return "Image/Icon/icon140_alliance";
    case Type::alliance_monster_invade_start:
    case Type::system_monster_invade_result:
      return "Image/Icon/icon100_monster";
    case Type::system:
    case Type::system_nft:
    case Type::system_welcome:
      return "Image/Icon/icon100_coupon";
    case Type::system_package_purchase:
      return "Image/Icon/icon140_gift";
    case Type::system_event:
    case Type::system_cvc_reward:
      return "Image/Icon/icon140_ranking";
    case Type::system_notice:
    case Type::system_shrine_event_result:
      return "Image/Icon/icon100_notice";
    case Type::report_battle:
    case Type::report_shrine_battle:
    case Type::report_building_battle:
      return mail.IsWon() ? "Image/Icon/icon100_win" : "Image/Icon/icon100_lose";
    case Type::report_gather:
      return CartPicture(mail.subject["fo"]["code"].Int());
    case Type::report_monster:
      return MonsterPicture(mail.subject["enemy"]["code"].Int());
    case Type::report_spy:
    case Type::report_spy_resource:
    case Type::report_spied:
    case Type::report_spied_resource:
    case Type::report_search:
      return "Image/Icon/icon100_march_spy";
    case Type::report_debuff:
    case Type::report_buff:
    case Type::report_atk_skill:
      return "Image/Icon/icon100_march_debuff";
    case Type::report_monster_invade_battle:
      return mail.IsWon() ? "Image/Icon/icon120_mon_win" : "Image/Icon/icon120_mon_lose";
    case Type::system_cvc_king_kick:
      return "Image/btn/btn80_warning";
  }
  return "";
}

}  // namespace

void NodeMail::Start() {
  constexpr float kAge = 10;
  Core::time()->Interval(Handler(this, [this] { SetText(txtTime, data->GetTime()); }), kAge);
  AddClick(nodeProfileImg->node(), &NodeMail::OnClickProfile);
  AddClick(node(), &Item::Select);
}

void NodeMail::Select() {
  data->status = Consts::MailStatus::read;
  Item::Select();
}

void NodeMail::OnClickProfile() {
  const std::string sender = data->subject["from"]["_id"].Str();
  if (sender.empty()) return;
  if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetOtherProfile(sender);
}

void NodeMail::Render() {
  if (!data) return;
  const bool chosen = selected();
  SetText(txtTitle, StringUtil::OneLine(data->GetTitle(false)));
  SetText(txtContent, StringUtil::OneLine(data->GetSubtitle(false)));
  SetText(txtTime, data->GetTime());
  SetVisible(imgSelected, chosen);
  SetVisible(imgDot, data->status == Consts::MailStatus::unread);
  for (const auto& text : {txtTitle, txtContent}) SetTextColor(text, chosen ? kWhite : kInk);
  SetTextColor(txtTime, chosen ? kChosen : kPale);
  SetColor(imgLine, chosen ? kWhite : kPale);
  RenderPicture();
}

void NodeMail::RenderPicture() {
  const bool letter = data->type == Type::normal;
  const bool toAlliance = letter && bool(data->subject["allianceId"]);
  SetVisible(nodeAllyFlag, toAlliance);
  SetVisible(nodeProfileImg, letter && !toAlliance);
  SetVisible(imgIcon, !letter);
  SetScale(imgIcon->node(), data->type == Type::system_cvc_king_kick ? 0.8f : 1);
  if (toAlliance) {
    const Json flag = data->from["alliance"]["flag"];
    nodeAllyFlag->Set(flag["backShape"].Int(), flag["patternShape"].Int());
    nodeAllyFlag->VisibleShineAni(false);
  } else if (letter) {
    const Json sender = data->subject["from"];
    nodeProfileImg->SetData(sender["faceCode"].Int(), sender["_id"].Str(), false);
  } else {
    const std::string icon = IconOf(*data);
    SetImage(imgIcon, icon.empty() ? "Image/Icon/icon100_notice" : icon);
  }
}

bool NodeMail::Filter(const std::any& category) {
  using Category = Consts::MailCategory;
  const int type = data->type;
  switch (std::any_cast<int>(category)) {
    case Category::personal:
      return type == Type::normal;
    case Category::report:
      return IsBetween(type, Type::report_battle, Type::report_monster_invade_battle);
    case Category::alliance:
      return IsBetween(type, Type::alliance, Type::alliance_monster_invade_start);
    case Category::system:
      return IsBetween(type, Type::system, Type::system_monster_invade_result);
    case Category::like:
      return data->bookmarked;
  }
  return false;
}

}  // namespace ostravel
