#include "net/socket_io_chat.h"

#include "net/api_chat.h"
#include "services/connect.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/social_state.h"

namespace ostravel {

FIELDS(SocketIOChat, Root)

Ptr<SocketIOChat> SocketIOChat::instance() { return Singleton<SocketIOChat>(); }

List<std::string> SocketIOChat::Addresses() const { return Consts::Connect::URL->chats; }

// Fetches what was said in the meantime. The server itself pushes unread private talks.
void SocketIOChat::OnReconnect() {
  auto data = Data();
  if (!data->kingdom) return;
  const std::string world = "w" + std::to_string(data->kingdom->worldId),
                    alliance = "a" + data->kingdom->allianceId;
  APIService::ChatChannels();
  for (const auto& [channel, lines] : SessionState<SocialState>()->chatLogs)
    if (!lines.empty() && (channel == world || channel == alliance))
      APIService::ChatLogs(channel, false);
}

}  // namespace ostravel
