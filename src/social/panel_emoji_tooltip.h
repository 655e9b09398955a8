// Emoji to choose from, in sets. One set is free, the others come with castle skins and dragons.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelEmojiTooltip : public Over {
 public:
  Ptr<ListView> lstEmojiTitle, lstEmoji;
  Ptr<Node> btnHide, btnSend;  // in the chat its own button sends
  Ptr<Node> panelNone;         // in place of a set that the player lacks
  Ptr<Item> nodeItem;
  Ptr<Node> imgGenesis, btnGo;
  Ptr<Text> txtDesc;
  std::optional<List<std::string>> lstEnableEmoji;  // the player's sets, once the server told

  void Toggle() { SetActive(!node()->active()); }
  void Hide() override { SetActive(false); }
  std::string GetData() const;  // the chosen one, "" for none that the player may send
  void Remember();              // it is chosen the next time, too
  void Send();                  // over what is chosen on the map

  void Start() override;
  void Enabled() override;

 private:
  void OnEmojiList(const JSONObject& json);
  void SelectEmojiTitle();
  void OnClickGo();
  std::string Set() const;
  bool Owns(const std::string& set) const;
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
  int frame = 1;      // of its two pictures
  float started = 0;  // each in its own time

  void Start() override;
  void Render() override;

 private:
  void Blink();
};

}  // namespace ostravel
