// Rows for chat lines. Each kind has two templates: other players on the left, the player himself
// on the right.
#pragma once

#include "cards/node_profile_img.h"
#include "social/chat_lines.h"

namespace ostravel {

class LinkText;

// A line with its speaker.
class SpokenRow : public ChatRow {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName;
  void Start() override;
  void Render() override;

 protected:
  virtual void ShowFace();  // the speaker's current portrait, even for old lines
  void OnClickProfileImg();
};

// A text, with its translation on demand. A tap opens the whole text.
class NodeChatLog : public SpokenRow {
 public:
  static constexpr Vec2 FIT_SIZE{1120, 100};
  static constexpr float PDW = 30, PDH = 0;

  Ptr<Text> txtChat;
  Ptr<Node> imgChat, btnTranslate;

  void Start() override;
  void Fit() override;
  void Render() override;
  void OnClickTranslate();

 private:
  void OnTranslateChat(const JSONObject& json);
  Ptr<ChatLines> ParentList() const { return dynamic_cast<ChatLines*>(listView.get()); }
  Ptr<LinkText> link;
};

// A place on the map. A tap shows it.
class NodeChatLocation : public SpokenRow {
 public:
  Ptr<Text> txtTitle, txtLocation;
  Ptr<Image> imgObject, imgResource;

  void Start() override;
  void Render() override;
  void Move();
};

// A shared report. A tap opens it.
class NodeChatMail : public SpokenRow {
 public:
  Ptr<Text> txtInfo;
  Ptr<Node> boxChat;

  void Start() override;
  void Fit() override;
  void Render() override;
  void OnClickSelect();

 protected:
  void ShowFace() override;
};

class NodeChatEmoji : public SpokenRow {
 public:
  Ptr<Image> imgEmoji;
  int frame = 1;  // which of the emoji's two pictures is shown

  void Start() override;
  void Render() override;

 private:
  void UpdateEmojiFrame();
  float restX = 0;
};

// Messages about players who come and go, and the day and time between the lines.
class ChatInfoItem : public ChatRow {
 public:
  Ptr<Image> imgBg;
  Ptr<Text> txtInfo;
  void Render() override;
};

// Name and picture of a shared place.
struct SharedPlace {
  std::string level, name, icon;
  bool isField = false;  // a resource field: shows its own picture
  int code = 0;          // of the map's object; 0 for a kingdom or a charm

  explicit SharedPlace(const std::string& label);
  std::string Title() const { return level.empty() ? name : level + " " + name; }
};

// A line of the preview on the main screen.
class NodeChatLogMain : public ItemOf<ChatLogData> {
 public:
  Ptr<Text> txtContent;
  void Render() override;
};

}  // namespace ostravel
