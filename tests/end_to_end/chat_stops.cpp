// The tour's stops in the chat, with a line of every kind.
#include "end_to_end/tour.h"
#include "engine/data/mapper.h"
#include "services/time_manager.h"
#include "social/panel_emoji_tooltip.h"
#include "social/popup_chat.h"
#include "social/popup_location_share.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/social_state.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Said {
  int type;
  bool own;
  const char *text, *param = "{}";
};
const Said kTalk[] = {
    {3, false, "join"},
    {1, false, "Wer kommt mit? من يأتي معنا؟ 같이 갈 사람? 😀👍🐉"},
    {1, true,
     "Whoever needs crystals should go to the lake before the night: the monsters there are weak "
     "today, there are many of them, and nobody else has noticed yet. Bring your archers!"},
    {2, false, "Lv.3?fo_20200101", R"({"loc": [1, 640, 988]})"},
    {2, true, "Lv.6?fo_20100101", R"({"loc": [1, 641, 988]})"},
    {2, false, "kingdom?[OAK]Hedwig", R"({"loc": [1, 642, 988]})"},
    {2, false, "Lv.1?fo_20400201", R"({"loc": [1, 643, 988]})"},
    {2, true, "Lv.2?charm_201", R"({"loc": [1, 644, 988]})"},
    {4, false, "Orc Lv.4 was beaten, and nobody got hurt", R"({"mailId": "m"})"},
    {4, true, "You attacked [IRN]Bob", R"({"mailId": "m"})"},
    {7, false, "[soldier_hi]"},
    {7, true, "[drago_hi]"}};

Ptr<PopupChat> OpenChat(int lines) {
  auto data = Data();
  auto talk = SessionState<SocialState>();
  talk->SetChannelToWorld();
  auto& all = talk->GetChatLogs(talk->channel);
  all.clear();
  for (int i = 0; i < lines; i++) {
    auto line = Make<ChatLogData>();
    line->_id = std::string(23, 'l') + char('a' + i);
    line->type = kTalk[i].type;
    line->text = kTalk[i].text;
    line->param = Read<ChatParamData>(Json::Parse(kTalk[i].param));
    line->channel = talk->channel;
    line->from = kTalk[i].own ? data->kingdom->name : "Hedwig";
    line->fromId = kTalk[i].own ? data->kingdom->_id : "neighbour000000000001001";
    line->faceCode = 4;
    line->registered = data->GetServerTime() + (i / 3);
    all.Add(line);
  }
  auto chat = Core::ui()->Popup<PopupChat>();
  chat->SetDefaultChannel(talk->channel);
  return chat;
}

const Stop words{"PopupChat", [] { OpenChat(6); }};
const Stop places{"PopupChat", [] { OpenChat(8); }};
const Stop emoji{"PopupChat", [] { OpenChat(12); }};
const Stop choice{"PopupChat", [] {
                    auto chat = OpenChat(12);
                    Core::time()->Invoke(
                        Handler(chat.get(), [chat] { chat->panelEmojiTooltip->Toggle(); }), 0.2f);
                  }};
const Stop share{"PopupLocationShare", [] {
                   auto place = Make<FieldObject>();
                   place->code = 20100101;
                   place->level = 4;
                   place->loc = {1, 800, 900};
                   Core::ui()->Popup<PopupLocationShare>()->SetInfo(place);
                 }};
const Stop scroll{"PopupMessengerScroll", [] { Core::ui()->Popup("PopupMessengerScroll"); }};

}  // namespace
}  // namespace ostravel
