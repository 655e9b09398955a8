#include "net/socket_io_chat.h"

#include "engine/data/mapper.h"
#include "net/connect.h"
#include "state/data_manager.h"
#include "state/social_records.h"

namespace ostravel {

FIELDS(SocketIOChat, Root)

Ptr<SocketIOChat> SocketIOChat::instance() {
  static Ptr<SocketIOChat> one;
  if (!one) one = Node::Create("_SocketIOChat")->Add<SocketIOChat>();
  return one;
}

List<std::string> SocketIOChat::Addresses() const { return Consts::Connect::URL->chats; }

void SocketIOChat::Listen() {
  AddCallback("/chat/new", [](const Json& data) {
    DataManager::instance->AddChatLogData(Read<ChatLogData>(data));
  });
}

}  // namespace ostravel
