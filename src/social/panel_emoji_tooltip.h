// Sets of emoji to choose from. One is free; others come with castle skins and dragons.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelEmojiTooltip : public Over {
 public:
  Ptr<ListView> lstEmojiTitle, lstEmoji;
  Ptr<Node> btnHide, btnSend;  // null in the chat, which has a button of its own
  Ptr<Node> panelNone;         // shown for a set that the player doesn't have
  Ptr<Item> nodeItem;
  Ptr<Node> imgGenesis, btnGo;
  Ptr<Text> txtDesc;
  std::optional<List<std::string>> lstEnableEmoji;  // the player's sets, once they are loaded

  void Toggle() { SetActive(!node()->active()); }
  void Hide() override { SetActive(false); }
  std::string GetData() const;  // the selected emoji, or "" if the player doesn't have it
  void StoreSelection();        // selects the same emoji the next time
  void Send();                  // shows the emoji over the selected object on the map

  void Start() override;
  void Enabled() override;

 private:
  void SelectLastSetAndRefetch();
  void OnEmojiList(const JSONObject& json);
  void SelectEmojiTitle();
  void OnClickGo();
  std::string Set() const;
  bool OwnsSet(const std::string& set) const;
  bool IsSetAvailable() const;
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
  int frame = 1;      // which of its two pictures is shown
  float started = 0;  // so that they don't all blink at the same time

  void Start() override;
  void Render() override;

 private:
  void UpdateEmojiFrame();
};

}  // namespace ostravel
