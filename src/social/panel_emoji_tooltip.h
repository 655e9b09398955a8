// Emoji to choose from, in sets. One set is free; the other sets come with castle skins and
// dragons.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelEmojiTooltip : public Over {
 public:
  Ptr<ListView> lstEmojiTitle, lstEmoji;
  Ptr<Node> btnHide, btnSend;  // none in the chat, which has its own button to send
  Ptr<Node> panelNone;         // in place of a set that the player lacks
  Ptr<Item> nodeItem;
  Ptr<Node> imgGenesis, btnGo;
  Ptr<Text> txtDesc;
  std::optional<List<std::string>> lstEnableEmoji;  // the player's sets, once the server told

  void Toggle() { SetActive(!node()->active()); }
  void Hide() override { SetActive(false); }
  std::string GetData() const;  // the chosen emoji; "" when the player may not send it
  void Remember();              // the same emoji will be chosen next time
  void Send();                  // shows the emoji over the object that is chosen on the map

  void Start() override;
  void Enabled() override;

 private:
  void Open();
  void OnEmojiList(const JSONObject& json);
  void SelectEmojiTitle();
  void OnClickGo();
  std::string Set() const;
  bool Owns(const std::string& set) const;
  bool Offers() const;
};

// The button of a set.
class NodeEmojiTitle : public ItemOf<Value> {
 public:
  Ptr<Image> imgEmojiTitle;
  void Start() override;
  void Render() override;
};

class NodeEmoji : public ItemOf<Value> {
 public:
  Ptr<Image> imgFrame, imgEmoji;
  Ptr<Text> txtLabel;
  int frame = 1;      // which of the emoji's two pictures shows
  float started = 0;  // emoji don't all blink at the same time

  void Start() override;
  void Render() override;

 private:
  void Blink();
};

}  // namespace ostravel
