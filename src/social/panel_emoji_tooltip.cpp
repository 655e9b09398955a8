#include "social/panel_emoji_tooltip.h"

#include <cmath>

#include "cards/node_item.h"
#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "net/api_chat.h"
#include "profile/popup_skin.h"
#include "services/common.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/social_state.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelEmojiTooltip, Over, lstEmojiTitle, lstEmoji, btnHide, btnSend, panelNone, nodeItem,
       imgGenesis, btnGo, txtDesc)
FIELDS(NodeEmojiTitle, Item, imgEmojiTitle)
FIELDS(NodeEmoji, Item, imgFrame, imgEmoji, txtLabel)

namespace {

struct EmojiSet {
  const char *name, *emoji;
  int button;
  int skin = 0;  // the castle skin that includes this set
};
constexpr EmojiSet kSets[] = {
    {"soldier", "hi,good,laugh,surprise,cry,curious,serious,angry,taunt", 1},
    {"drago", "hi,heart,haha,okay,want,sorry,fail,v,attack", 3},
    {"monkey", "salut,taunt,surrender,brag,rage,sleepy,congrats,love,surprise", 2, 10714001},
    {"viking", "mouthful,roar,resurrect,lol,muscle,provocate,shock,admit,aha", 4, 10720001},
    {"monk", "hi,ignore,focus,sad,surprise,satisfied,angry,lol,sharp", 5, 10721001},
    {"arab", "hi,sad,angry,teasing,fear,sorry,surprise,happy,good", 6, 10723001}};

const EmojiSet& FindEmojiSetOrDefault(std::string_view name) {
  for (const EmojiSet& one : kSets)
    if (one.name == name) return one;
  return kSets[0];
}

// The selected index, to restore it the next time.
int SelectedIndexOrZero(const Ptr<ListView>& list) { return std::max(list->selectedIndex, 0); }

Ref<ItemData> MakeRequiredSkinItem(const EmojiSet& set) {
  auto item = Make<ItemData>();
  item->code = set.skin;
  item->amount = 1;
  return item;
}

// Opens the window for castle skins. It needs the castle's record, which the map may still be
// loading: gives up after some seconds.
void OpenSkinsWhenMapLoaded(const Ptr<ostravel::Over>& blocker, int tries) {
  constexpr int kCompose = 2;
  constexpr float kPause = 0.4f;
  auto castle = Grid::GetMap(Data()->kingdom->fieldObjectId);
  if (!castle && tries > 0)
    return Core::time()->Invoke(
        Handler::Detached([blocker, tries] { OpenSkinsWhenMapLoaded(blocker, tries - 1); }),
        kPause);
  if (blocker) blocker->Close();
  if (!castle) return;
  if (auto skins = Core::ui()->Open<PopupSkin>()) skins->Set(castle, kCompose);
}

void MoveMapHomeAndOpenSkins() {
  constexpr int kTries = 10;
  if (!FieldControl::instance) return;
  const auto& loc = Data()->kingdom->loc;
  FieldMenu::march = nullptr;
  if (FieldMenu::instance) FieldMenu::instance->Hide();
  FieldControl::instance->SetGrid({float(loc.Get(1)), float(loc.Get(2))});
  OpenSkinsWhenMapLoaded(Core::ui()->Over<OverBlocker>(), kTries);
}

}  // namespace

void PanelEmojiTooltip::Start() {
  AddClick(btnHide, &PanelEmojiTooltip::Hide);
  // The back key closes the emoji first, and then the window behind them.
  EveryFrame(Handler(this, [this] {
    if (application::BackPressed() && node()->ActiveInTree())
      Core::time()->Invoke(Handler(this, &PanelEmojiTooltip::Hide), 0);
  }));
  AddClick(btnSend, &PanelEmojiTooltip::Send);
  AddClick(btnGo, &PanelEmojiTooltip::OnClickGo);
  lstEmojiTitle->SetHandler(Handler(this, &PanelEmojiTooltip::SelectEmojiTitle));
  lstEmoji->SetHandler({});
  List<std::string> names;
  for (const EmojiSet& one : kSets) names.Add(one.name);
  lstEmojiTitle->Set(Values(names));
  SelectLastSetAndRefetch();
}

void PanelEmojiTooltip::Enabled() {
  if (lstEmojiTitle && !lstEmojiTitle->items.empty()) SelectLastSetAndRefetch();
}

// Refetches the sets, since the player may have a new skin or dragon.
void PanelEmojiTooltip::SelectLastSetAndRefetch() {
  lstEmojiTitle->Select(SessionState<SocialState>()->emojiTitleIdx);
  Query(
      nullptr, [] { return APIService::GetEmojiList(); }, &PanelEmojiTooltip::OnEmojiList);
}

void PanelEmojiTooltip::OnEmojiList(const JSONObject& json) {
  const bool offered = IsSetAvailable();
  lstEnableEmoji = ReadList<std::string>(json["emoji"]);
  if (IsSetAvailable() != offered) SelectEmojiTitle();  // otherwise keeps the current selection
}

std::string PanelEmojiTooltip::Set() const {
  const int at = lstEmojiTitle->selectedIndex;
  return at < 0 ? "" : lstEmojiTitle->GetData<Value>(at)->value.Str();
}

bool PanelEmojiTooltip::OwnsSet(const std::string& set) const {
  return lstEnableEmoji && lstEnableEmoji->Contains(set);
}

// Whether the player has the selected set. The first one is free for everybody.
bool PanelEmojiTooltip::IsSetAvailable() const { return OwnsSet(Set()) || Set() == kSets[0].name; }

void PanelEmojiTooltip::SelectEmojiTitle() {
  const EmojiSet& set = FindEmojiSetOrDefault(Set());
  const bool shown = IsSetAvailable();
  SetVisible(lstEmoji, shown);
  SetVisible(btnSend, shown);
  SetVisible(panelNone, !shown);
  if (!shown) {
    SetVisible(nodeItem, set.skin != 0);
    SetVisible(btnGo, set.skin != 0);
    SetVisible(imgGenesis, set.skin == 0);
    SetText(txtDesc, Common::GetI2Text(set.skin ? "no_have_skin_emoji" : "no_have_drago_emoji"));
    if (set.skin) nodeItem->SetData(MakeRequiredSkinItem(set));
    return;
  }
  List<std::string> emoji;
  for (const auto& one : Split(set.emoji, ',')) emoji.Add(std::string(set.name) + "_" + one);
  lstEmoji->Set(Values(emoji));
  lstEmoji->Select(SessionState<SocialState>()->emojiIdx);
}

std::string PanelEmojiTooltip::GetData() const {
  const int at = lstEmoji->selectedIndex;
  return at < 0 || !IsSetAvailable() ? "" : lstEmoji->GetData<Value>(at)->value.Str();
}

void PanelEmojiTooltip::StoreSelection() {
  SessionState<SocialState>()->emojiTitleIdx = SelectedIndexOrZero(lstEmojiTitle);
  SessionState<SocialState>()->emojiIdx = SelectedIndexOrZero(lstEmoji);
}

void PanelEmojiTooltip::Send() {
  StoreSelection();
  if (FieldMenu::instance) FieldMenu::instance->SendEmoji(GetData());
}

void PanelEmojiTooltip::OnClickGo() {
  constexpr float kArrival = 0.5f;
  Hide();
  Core::ui()->ClearPopups();
  GameSceneManager::Go("Field", {}, Handler::Detached([] {
                         Core::time()->Invoke(Handler::Detached(MoveMapHomeAndOpenSkins), kArrival);
                       }));
}

// --- rows

void NodeEmojiTitle::Start() { AddClick(imgEmojiTitle->node(), &Item::Select); }

void NodeEmojiTitle::Render() {
  const EmojiSet& set = FindEmojiSetOrDefault(data->value.Str());
  SetImage(imgEmojiTitle, "Image/btn/btn_emo" + std::to_string(set.button));
  SetColor(imgEmojiTitle, selected() ? Color() : Color{0.5f, 0.5f, 0.5f, 1});
}

void NodeEmoji::Start() {
  started = Rand::Get();
  AddClick(node(), &Item::Select);
  EveryFrame(Handler(this, &NodeEmoji::UpdateEmojiFrame));
}

void NodeEmoji::Render() {
  const std::string id = data->value.Str();
  SetImage(imgEmoji, Core::res()->GetEmojiImage(id, frame));
  SetText(txtLabel, Common::GetI2Text("emoji_" + id));
  SetImage(imgFrame, selected() ? "Image/bg/bg_emo_chat_on" : "Image/bg/bg_emo_chat");
}

void NodeEmoji::UpdateEmojiFrame() {
  const int now = int(std::floor(2 * (clock::RealNow() + started))) % 2 + 1;
  if (!node()->ActiveInTree() || behind::IsInIdleFrontWindow(node())) return;
  if (std::exchange(frame, now) == now) return;
  SetImage(imgEmoji, Core::res()->GetEmojiImage(data->value.Str(), frame));
}

}  // namespace ostravel
