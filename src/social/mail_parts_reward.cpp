#include "social/mail_parts_reward.h"

#include <algorithm>

#include "chain/wallet_manager.h"
#include "net/api_alliance.h"
#include "net/api_mail.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/link_text.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelMailResource, PanelMailPart, txtTitle, uiResources)
OPTIONAL(PanelMailResource, txtTitle)
FIELDS(PanelMailToken, PanelMailPart, txtToken)
FIELDS(PanelMailItem, PanelMailPart, lstItem)
FIELDS(PanelMailPackagePurchase, PanelMailPart, txtContent)
FIELDS(PanelMailClaimItems, PanelMailPart, lstItems, btnClaim, goClaimed, txtTitle)
OPTIONAL(PanelMailClaimItems, txtTitle)
FIELDS(PanelMailAllianceInvite, PanelMailPart, nodeFlag, txtInfo, btnAccept, btnDecline, nodeAction,
       nodeAccepted, nodeDeclined)
FIELDS(PanelMailEventReward, PanelMailPart, txtContent)
FIELDS(PanelMailMintNFT, PanelMailPart, txtContent)
FIELDS(PanelMailUseNFT, PanelMailPart, txtContent)
FIELDS(PanelMailXp, PanelMailPart, imgLevelup, txtLordLevel, txtExp, txtGetExp, slExp)
FIELDS(PanelMailDragoXp, PanelMailXp, nodeDrago)
FIELDS(PanelMailNotice, PanelMailPart, imgBackground, btnConfirm, txtContent, txtConfirm,
       isTranslated)
FIELDS(PanelMailImage, PanelMailPart, imgImage, panelAction)
FIELDS(PanelMailSearchResult, PanelMailPart, lstSearchResult)
FIELDS(PanelMailCvcResult, PanelMailPart, lstCvcResult)

// --- goods

void PanelMailResource::Render() {
  constexpr int kStores = 12, kStored = 4;
  List<int64_t> amounts(data->transport.begin(), data->transport.end());
  if (data->type == kStores) {
    amounts = data->resources;
    amounts.resize(kStored);  // a report about stores has only food, wood, stone and gold
  }
  if (data->my) SetText(txtTitle, Common::GetI2Text("mail_resources_lost"));  // for an attacker
  for (int i = 0; i < uiResources.Count(); i++) uiResources[i]->SetData(i, amounts.Get(i));
  SetActive(std::any_of(amounts.begin(), amounts.end(), [](int64_t one) { return one > 0; }));
}

void PanelMailToken::Render() { SetText(txtToken, std::to_string(data->token) + " JVT"); }

void PanelMailItem::Render() {
  lstItem->Set(data->items);
  SetActive(!data->items.empty());
}

void PanelMailPackagePurchase::Render() {
  SetText(txtContent, Common::GetI2Text("mail_content_package_purchase",
                                        Common::GetI2Text("pkg_" + std::to_string(data->package))));
}

// --- gifts

void PanelMailClaimItems::Start() { AddClick(btnClaim, &PanelMailClaimItems::OnClickClaim); }

void PanelMailClaimItems::Render() {
  SetText(txtTitle, Common::GetI2Text(data->from.empty() ? "CLAIM ITEMS" : data->from));
  // Fits the width to the number of gifts, so that they are centred.
  constexpr int kWidest = 8;
  lstItems->Set(data->items);
  lstItems->content->Get<Grid>()->columns = std::clamp(data->items.Count(), 1, kWidest);
  SetVisible(goClaimed, data->claimed);
  SetVisible(btnClaim, !data->claimed);
}

void PanelMailClaimItems::OnClickClaim() {
  Mutate(
      node(), [id = mailId] { return APIService::MailClaimItems(id); },
      &PanelMailClaimItems::RefetchLetter, &PanelMailClaimItems::RefetchLetter);
}

// --- invitations

void PanelMailAllianceInvite::Start() {
  AddClick(btnAccept, &PanelMailAllianceInvite::Accept);
  AddClick(btnDecline, &PanelMailAllianceInvite::Decline);
}

void PanelMailAllianceInvite::Render() {
  const auto alliance = data->alliance;
  SetActive(bool(alliance));
  if (!alliance) return;
  nodeFlag->Set(alliance->flag, alliance->_id);
  SetText(txtInfo, Common::GetI2Text("alliance_invite_mail", data->from,
                                     "[" + alliance->tag + "]" + alliance->name));
  if (data->status < Status::open || data->status > Status::declined) return;
  SetVisible(nodeAction, data->status == Status::open);
  SetVisible(nodeAccepted, data->status == Status::accepted);
  SetVisible(nodeDeclined, data->status == Status::declined);
}

// Shows the answer at once, and undoes that if the server refuses it.
void PanelMailAllianceInvite::Accept() {
  Mutate(
      node(),
      [id = data->alliance->_id, mail = mailId] {
        return APIService::AllianceInviteAccept(id, mail);
      },
      nullptr, &PanelMailAllianceInvite::ReopenAndRefetchInvitation);
  data->status = Status::accepted;
  Render();
}

void PanelMailAllianceInvite::Decline() {
  Mutate(
      node(),
      [id = data->alliance->_id, mail = mailId] {
        return APIService::AllianceInviteDeny(id, mail);
      },
      nullptr, &PanelMailAllianceInvite::ReopenAndRefetchInvitation);
  data->status = Status::declined;
  Render();
}

void PanelMailAllianceInvite::ReopenAndRefetchInvitation() {
  data->status = Status::open;
  Render();
  RefetchLetter();
}

// --- prizes and tokens

void PanelMailEventReward::Render() {
  const auto event = data->eventInfo;
  SetActive(bool(event));
  if (!event) return;
  const std::string name = Common::GetI2Text("event_" + std::to_string(event->mastCode)),
                    point = Common::ConvertCommaNumber(data->point);
  if (event->isRoot)
    return SetText(txtContent, Common::GetI2Text(data->rankType == 1
                                                     ? "mail_content_event_final_alliance_reward"
                                                     : "mail_content_event_final_reward",
                                                 name, point, data->rank));
  if (data->rankType != 0 && data->rankType != 1) return;
  SetText(txtContent, Common::GetI2Text(data->rankType == 0 ? "mail_content_event_reward"
                                                            : "mail_content_event_alliance_reward",
                                        name, event->idx + 1, point, data->rank));
}

namespace {

std::string ItemName(int code) {
  const auto row = Table::GetItemByCode(code);
  return row ? Core::res()->GetItemName(row) : "";
}

}  // namespace

void PanelMailMintNFT::Render() {
  SetText(txtContent,
          Common::GetI2Text("mail_content_mint_nft", ItemName(data->itemCode), data->tokenId));
}

void PanelMailUseNFT::Render() {
  SetText(txtContent, Common::GetI2Text("mail_content_use_nft", ItemName(data->itemCode),
                                        data->tokenId, data->txHash));
}

// --- experience

void PanelMailXp::ShowProgress(int xp, int levelStart, int levelEnd) {
  const int done = xp - levelStart, needed = levelEnd - levelStart;
  slExp->SetRange(0, 1);
  slExp->SetValue(needed > 0 ? float(done) / float(needed) : 0);
  SetText(txtExp, std::to_string(done) + " / " + std::to_string(needed));
}

void PanelMailXp::ShowMaxLevel() {
  slExp->SetRange(0, 1);
  slExp->SetValue(1);
  SetText(txtExp, Common::GetI2Text("MAX"));
}

void PanelMailXp::Render() {
  const auto own = std::find_if(data->xp.begin(), data->xp.end(), [](const Ref<LordExp>& one) {
    return one && one->kingdomId == Data()->kingdom->_id;
  });
  const auto exp = own == data->xp.end() ? nullptr : *own;
  SetActive(exp && exp->oldLevel != 0);
  if (!exp || exp->oldLevel == 0) return;
  SetVisible(imgLevelup, exp->oldLevel != exp->newLevel);
  SetText(txtLordLevel, Common::GetI2Text("lordLevel", exp->newLevel));
  SetText(txtGetExp, "+" + std::to_string(exp->incXP));
  const auto now = Table::GetLordLevelData(exp->newLevel),
             next = Table::GetLordLevelData(exp->newLevel + 1);
  next ? ShowProgress(exp->xp, now ? now->xp : 0, next->xp) : ShowMaxLevel();
}

void PanelMailDragoXp::Render() {
  const auto info = data->dragoInfo;
  const bool known = info && info->drago && info->oldLevel != 0;
  SetActive(known);
  if (!known) return;
  SetVisible(imgLevelup, info->oldLevel != info->newLevel);
  nodeDrago->SetData(info->drago);
  SetText(txtLordLevel, punctuation::Labeled(Common::GetI2Text("drago"),
                                             Common::GetI2Text("lordLevel", info->newLevel)));
  SetText(txtGetExp, "+" + std::to_string(info->incXP));
  const auto now = Table::GetDragoLevelData(info->newLevel),
             next = Table::GetDragoLevelData(info->newLevel + 1);
  next ? ShowProgress(info->drago->xp, now ? now->xp : 0, next->xp) : ShowMaxLevel();
}

// --- notices

void PanelMailNotice::Start() { AddClick(btnConfirm, &PanelMailNotice::RunNoticeCommand); }

void PanelMailNotice::Render() {
  const bool pictured = !data->background.empty();
  SetVisible(imgBackground, pictured);
  if (pictured) SetImage(imgBackground, data->background);
  SetText(txtContent, isTranslated ? data->translatedContent : data->content);
  SetText(txtConfirm, data->confirm);
  const bool asks = !data->confirm.empty();
  SetVisible(btnConfirm, asks);
  SetVisible(Ptr<Node>(btnConfirm->parent()), asks);
  // Fits the height to the text. A picture needs more room, and a button still more.
  constexpr float kAround = 86, kLeast = 270, kButton = 130, kLeastWithButton = 560;
  LayOutAllNow();
  const float words = txtContent->Measure(txtContent->node()->size().x).y + kAround;
  node()->SetSize({node()->size().x, asks       ? std::max(kLeastWithButton, words + kButton)
                                     : pictured ? std::max(kLeast, words)
                                                : words});
}

void PanelMailNotice::RunNoticeCommand() {
  if (data->command == "use_invite") Core::ui()->Open("PopupUseInvite");
  if (data->command == "klip_link") Core::wallet()->LinkKlip();
}

// --- pictures

void PanelMailImage::Start() {
  AddClick(panelAction, [this] { WebLink::Open(data->strLinkUrl); });
}

void PanelMailImage::Render() {
  SetVisible(panelAction, !data->strLinkUrl.empty());
  SetActive(!data->strImageUrl.empty());
  SetImageUrl(imgImage, data->strImageUrl, true,
              Handler(this, &PanelMailImage::ShrinkImageIfTooWide));
}

// Shows the picture in its own size, but no wider than the letter.
void PanelMailImage::ShrinkImageIfTooWide() {
  const float width = node()->size().x;
  Vec2 size = imgImage->ContentSize();
  if (size.x > width && width > 0) size = size * (width / size.x);
  imgImage->node()->SetSize(size);
  node()->SetSize({width, size.y});
}

// --- lists

void PanelMailSearchResult::Render() { lstSearchResult->Set(data->objects); }

void PanelMailCvcResult::Render() { lstCvcResult->Set(data->cvcResults); }

}  // namespace ostravel
