// What is said in a channel, line by line. Each kind has a template for either side: others speak
// from the left, the player from the right.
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
  virtual void ShowFace();  // the speaker's face of today, also beside old lines
  void OnClickProfileImg();
};

// A text, and on demand its translation. A tap opens the whole text.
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
  Ptr<ChatLines> Lines() const { return dynamic_cast<ChatLines*>(listView.get()); }
  Ptr<LinkText> link;
};

// A place on the map. A tap goes there.
class NodeChatLocation : public SpokenRow {
 public:
  Ptr<Text> txtTitle, txtLocation;
  Ptr<Image> imgObject, imgResource;

  void Start() override;
  void Render() override;
  void Move();
};

// A report that the speaker shows around. A tap opens it.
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
  int frame = 1;  // which of the emoji's two pictures shows

  void Start() override;
  void Render() override;

 private:
  void Blink();
  float restX = 0;
};

// Who comes and goes, and between the lines the day and the minute.
class ChatInfoItem : public ChatRow {
 public:
  Ptr<Image> imgBg;
  Ptr<Text> txtInfo;
  void Render() override;
};

// What a shared place is called, and its picture.
struct SharedPlace {
  std::string level, name, icon;
  bool isField = false;  // a field of resources: the picture shows the field itself
  int code = 0;          // of the map's object; none for a kingdom or a charm

  explicit SharedPlace(const std::string& label);
  std::string Title() const { return level.empty() ? name : level + " " + name; }
};

// A line of the preview below the main screen.
class NodeChatLogMain : public ItemOf<ChatLogData> {
 public:
  Ptr<Text> txtContent;
  void Render() override;
};

}  // namespace ostravel
