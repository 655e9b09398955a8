#include "net/socket_io_chat.h"

#include "engine/data/mapper.h"
#include "net/connect.h"
#include "state/data_manager.h"
#include "state/social_records.h"

namespace ostravel {

FIELDS(SocketIOChat, Root)

Ptr<SocketIOChat> SocketIOChat::instance() { return TheOne<SocketIOChat>(); }

List<std::string> SocketIOChat::Addresses() const { return Consts::Connect::URL->chats; }

void SocketIOChat::Listen() {
  AddCallback("/chat/new", [](const Json& data) {
    DataManager::instance->AddChatLogData(Read<ChatLogData>(data));
  });
}

}  // namespace ostravel
