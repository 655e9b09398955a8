#include "net/socket_io_chat.h"

#include "net/connect.h"

namespace ostravel {

FIELDS(SocketIOChat, Root)

Ptr<SocketIOChat> SocketIOChat::instance() { return TheOne<SocketIOChat>(); }

List<std::string> SocketIOChat::Addresses() const { return Consts::Connect::URL->chats; }

}  // namespace ostravel
