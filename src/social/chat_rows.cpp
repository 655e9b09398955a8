#include "social/chat_rows.h"

#include <cmath>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "net/api_chat.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/punctuation.h"
#include "services/utilities.h"
#include "social/panel_mail_part.h"
#include "social/popup_chat.h"
#include "social/popup_mail_content.h"
#include "state/chat_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/resource_manager.h"
#include "ui/link_text.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(SpokenRow, ChatRow, nodeProfileImg, txtName)
FIELDS(NodeChatLog, SpokenRow, txtChat, imgChat, btnTranslate)
FIELDS(NodeChatLocation, SpokenRow, txtTitle, txtLocation, imgObject, imgResource)
FIELDS(NodeChatMail, SpokenRow, txtInfo, boxChat)
FIELDS(NodeChatEmoji, SpokenRow, imgEmoji)
FIELDS(ChatInfoItem, ChatRow, imgBg, txtInfo)
FIELDS(NodeChatLogMain, Item, txtContent)

namespace {

using Fo = Consts::FoCode;
using Type = Consts::ChatType;

// Shows text of players literally: no tags for line breaks or colours.
void SetRawText(const Ptr<Text>& text, const std::string& words) { text->SetText(words); }

}  // namespace

// --- speaker

void SpokenRow::Start() { AddClick(nodeProfileImg->node(), &SpokenRow::OnClickProfileImg); }

void SpokenRow::Render() {
  SetRawText(txtName, StringUtil::OneLine(data->GetName()));
  ShowFace();
}

void SpokenRow::ShowFace() {
  auto kingdom = Data()->kingdom;
  if (data->fromId == kingdom->_id)
    return nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  auto chat = Core::ui()->Get<PopupChat>();
  auto partner = chat ? chat->currentChannel : nullptr;
  const bool known = partner && !partner->kingdomId.empty() && partner->kingdomId == data->fromId;
  nodeProfileImg->SetData(known ? partner->faceCode : data->faceCode, data->fromId, false);
}

void SpokenRow::OnClickProfileImg() {
  const std::string speaker = data->fromId;
  if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetOtherProfile(speaker);
}

// --- text

void NodeChatLog::Start() {
  SpokenRow::Start();
  AddClick(btnTranslate, &NodeChatLog::OnClickTranslate);
  link = txtChat->node()->GetOrAdd<LinkText>();
  link->SetInfo(data->fromId, "chat");
}

// Fits the bubble to the text, up to its largest width.
void NodeChatLog::Fit() {
  const bool other =
      !data->translatedText.empty() && ParentList() && ParentList()->translated.count(data->_id);
  SetRawText(txtChat, other ? data->translatedText : data->text);
  const float wide = std::min(std::ceil(txtChat->PreferredWidth()), FIT_SIZE.x);
  const Vec2 bubble{wide + PDW, std::ceil(txtChat->Measure(wide).y) + PDH};
  txtChat->node()->parent()->SetSize(bubble);
  imgChat->SetSize(bubble);
  node()->SetSize({WIDTH, bubble.y + 50});
}

void NodeChatLog::Render() {
  Fit();
  SetTextColor(txtChat, int(data->GetChatColor()));
  if (link) link->SetInfo(data->fromId, "chat");
  SpokenRow::Render();
}

void NodeChatLog::OnClickTranslate() {
  auto lines = ParentList();
  if (data->translatedText.empty())
    return Query(
        nullptr,
        [this] { return APIService::TranslateChat(data->_id, settings::GetText("ck_lang")); },
        &NodeChatLog::OnTranslateChat);
  if (!lines->translated.erase(data->_id)) lines->translated.insert(data->_id);
  lines->Replace(data);
}

// The row may show another line by now.
void NodeChatLog::OnTranslateChat(const JSONObject& json) {
  auto line = Read<ChatLogData>(json["chatLog"]);
  if (!line) return;
  ParentList()->translated.insert(line->_id);
  ParentList()->Replace(line);
}

// --- shared places

// "kingdom?Bob", "Lv.5?fo_20100101" or "Lv.2?charm_201"
SharedPlace::SharedPlace(const std::string& label) : name(label) {
  const size_t mark = label.find('?');
  if (mark == std::string::npos) return;
  const std::string first = label.substr(0, mark), second = label.substr(mark + 1);
  if (first == "kingdom") {
    name = second;
    icon = "icon100_alliance_buillding";
    return;
  }
  level = first;
  name = Common::GetI2Text(second);
  const auto parts = Split(second, '_');
  if (second.starts_with("fo_") && parts.Count() == 2) {
    code = std::atoi(parts[1].c_str());
    const std::string number = std::to_string(code);
    isField = Fo::IsResource(code);
    if (Fo::IsAllianceBuilding(code)) {
      level.clear();
      icon = "icon_" + number + "_2";
    } else if (Fo::IsParliament(code) || Fo::IsShrine(code) || Fo::IsCvCGate(code) ||
               Fo::IsCvCFortress(code) || Fo::IsCVCAncientTemple(code) ||
               Fo::IsMonsterFortress(code)) {
      icon = "icon_" + number;
    } else if (code) {
      icon = "icon100_march_" + number;
    }
  } else if (second.starts_with("charm_")) {
    icon = "icon_2050010" + first.substr(first.find('.') + 1);
  }
}

void NodeChatLocation::Start() {
  SpokenRow::Start();
  AddClick(node(), &NodeChatLocation::Move);
}

void NodeChatLocation::Render() {
  const SharedPlace place(data->text);
  const List<int> loc = data->param ? data->param->loc : List<int>();
  SetRawText(txtTitle, StringUtil::OneLine(place.Title()));
  SetRawText(txtLocation, loc.empty() ? ""
                                      : "(X: " + std::to_string(loc.Get(1)) +
                                            " Y: " + std::to_string(loc.Get(2)) + ")");
  auto picture = Core::res()->Get<Sprite>(place.icon);
  if (!picture && place.code) picture = Core::res()->GetUITroopSpr(place.code);
  if (!picture && place.code) picture = Core::res()->GetFieldObjectSpr(place.code);
  SetVisible(imgResource, place.isField);
  SetVisible(imgObject, !place.isField && picture);
  if (place.isField)
    SetImage(imgResource, Core::res()->GetFieldObjectSpr(place.code));
  else if (picture)
    SetImage(imgObject, picture);
  SpokenRow::Render();
}

void NodeChatLocation::Move() {
  if (data->param) GoToLocation(data->param->loc);
}

// --- reports

void NodeChatMail::Start() {
  SpokenRow::Start();
  AddClick(node(), &NodeChatMail::OnClickSelect);
}

void NodeChatMail::Fit() {
  constexpr float kWide = 400, kAround = 40, kName = 80;
  SetRawText(txtInfo, data->text);
  const float high = std::ceil(txtInfo->Measure(kWide).y) + kAround;
  boxChat->SetSize({kWide, high});
  node()->SetSize({WIDTH, high + kName});
}

void NodeChatMail::Render() {
  Fit();
  SpokenRow::Render();
}

void NodeChatMail::ShowFace() { nodeProfileImg->SetData(data->faceCode, data->fromId, false); }

void NodeChatMail::OnClickSelect() {
  if (!data->param) return;
  const std::string mail = data->param->mailId;
  const std::string teller = data->GetName();
  if (auto popup = Core::ui()->Open<PopupMailContent>()) {
    popup->SetMailId(mail);
    popup->SetTeller(teller);
  }
}

// --- emoji

void NodeChatEmoji::Start() {
  SpokenRow::Start();
  EveryFrame(Handler(this, &NodeChatEmoji::UpdateEmojiFrame));
}

// All emoji of the chat change their picture at the same time.
void NodeChatEmoji::UpdateEmojiFrame() {
  const int now = int(std::floor(2 * clock::RealNow())) % 2 + 1;
  if (!node()->ActiveInTree() || behind::IsInIdleFrontWindow(node())) return;
  if (std::exchange(frame, now) == now) return;
  SetImage(imgEmoji, Core::res()->GetEmojiImage(data->emoji(), frame));
}

void NodeChatEmoji::Render() {
  constexpr float kGreetingDragon = -16;  // the dragon in this picture leans to the right
  if (restX == 0) restX = imgEmoji->node()->position().x;
  const std::string id = data->emoji();
  SetPositionX(imgEmoji->node(), restX + (id == "drago_hi" ? kGreetingDragon : 0));
  SetImage(imgEmoji, Core::res()->GetEmojiImage(id, frame));
  SpokenRow::Render();
}

// --- information between the lines

void ChatInfoItem::Render() {
  constexpr float kAround = 40;
  if (data->type == Type::date)
    SetRawText(txtInfo, FormatValue(data->registered, "MM/dd"));
  else if (data->type == Type::time)
    SetRawText(txtInfo, StringUtil::HourMin(data->registered));
  else
    SetRawText(txtInfo, Common::GetI2Text(data->text == "join" ? "chat join" : "chat leave",
                                          StringUtil::OneLine(data->from)));
  SetImage(imgBg, data->type == Type::info ? "Image/bg/bg_chat_join" : "Image/bg/bg_chat_time");
  imgBg->node()->SetSize({txtInfo->PreferredWidth() + kAround, imgBg->node()->size().y});
}

// --- preview on the main screen

// Without line breaks: a message could imitate another speaker.
void NodeChatLogMain::Render() {
  std::string words = data->text;
  if (data->type == Type::location) {
    const SharedPlace place(words);
    words = place.isField || Fo::IsMonster(place.code) ? place.Title() : place.name;
  } else if (data->type == Type::emoji) {
    const std::string name = Common::GetI2Text("emoji_" + data->emoji());
    if (!name.empty()) words = "[" + name + "]";
  }
  const std::string line =
      EscapeMarks(StringUtil::OneLine(punctuation::Labeled(data->GetName(), words)));
  txtContent->SetText(data->channel.starts_with("w") ? line
                                                     : "<color=#00FEFE>" + line + "</color>");
}

}  // namespace ostravel
