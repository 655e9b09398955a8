#include "net/socket_channel.h"

#include <algorithm>

#include "engine/net/http.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/on.h"
#include "services/payload_util.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

List<Ptr<SocketChannel>>& AllChannels() {
  static List<Ptr<SocketChannel>> all;
  return all;
}

}  // namespace

void SocketChannel::Wake() {
  node()->KeepRootAcrossScenes();
  AllChannels().Add(this);
}
void SocketChannel::Start() {
  EveryFixedFrame(Handler(this, [this] { DispatchDuePushes(); }));
}

void SocketChannel::OnDestroy() {
  AllChannels().Remove(this);
  for (auto& one : managers) one->Disconnect();
  managers.clear();
  manager.reset();
}

void SocketChannel::Connect() {
  if (IsOpen()) return;
  // Closes a connection that is left over from an earlier try: each push would come twice.
  if (manager) SocketChannel::Disconnect();
  Ptr<SocketChannel> self = this;
  for (const std::string& address : Addresses()) {
    auto url = Url::Parse(address);
    if (!url || !url->IsHttpsOrLocal()) {
      log::Warning("a channel without TLS is not used");
      continue;
    }
    SocketClient::Options options;
    options.url = address;
    if (WithToken()) options.query["token"] = Data()->authToken;
    auto client = SocketClient::Make(options);
    client->on_event = [self](const std::string& event, const Json& arguments) {
      if (self && self->callbackMap.count(event))
        self->OnPacket({event, arguments[0], Network::NextSequence()});
    };
    managers.push_back(client);
  }
  if (managers.empty()) return;
  manager = managers[0];
  manager->on_connect = [self] {
    if (!self) return;
    self->OnServerConnect();
    if (std::exchange(self->tried, true)) self->OnReconnect();
  };
  // Pushes may be lost until the next try.
  manager->on_error = [self](const std::string&) {
    if (self && self->manager && !std::exchange(self->tried, true)) self->OnServerDisconnect();
  };
  manager->on_disconnect = [self](const std::string&) {
    if (self && self->manager && !self->callbackMap.empty()) self->OnServerDisconnect();
  };
  AddHandlers();
  for (auto& one : managers) one->Connect();
}

void SocketChannel::Disconnect() {
  callbackMap.clear();
  packets.clear();
  manager.reset();
  tried = false;
  for (auto& one : std::exchange(managers, {})) {
    one->on_event = nullptr;
    one->on_connect = nullptr;
    one->on_disconnect = nullptr;
    one->on_error = nullptr;
    one->Disconnect();
  }
}

void SocketChannel::AddCallback(const std::string& path, Push handler) {
  callbackMap[path].Add(std::move(handler));
}

void SocketChannel::AddPushHandlers(PushChannel channel) {
  OnPush::Each(channel,
               [this](const auto& path, const auto& action) { AddCallback(path, action); });
}

void SocketChannel::DispatchDuePushes() { DispatchUntil(Network::OldestQueuedReply()); }

bool SocketChannel::AllConnected() {
  return std::all_of(AllChannels().begin(), AllChannels().end(),
                     [](const auto& one) { return one->IsConnected(); });
}

void SocketChannel::DisconnectAll() {
  for (auto& channel : List<Ptr<SocketChannel>>(AllChannels()))
    if (channel) channel->Disconnect();
  On<ChannelsClosed>::Publish({});
}

void SocketChannel::ReconnectAllOpened() {
  for (auto& channel : List<Ptr<SocketChannel>>(AllChannels())) {
    if (!channel || !channel->HasSocket()) continue;
    channel->SocketChannel::Disconnect();
    channel->tried = true;  // pushes may be lost in between
    channel->SocketChannel::Connect();
  }
}

void SocketChannel::DispatchAllChannelsUntil(int64_t before) {
  for (auto& channel : List<Ptr<SocketChannel>>(AllChannels()))
    if (channel) channel->DispatchUntil(before);
}

void SocketChannel::DispatchUntil(int64_t before) {
  while (!packets.empty() && packets.front().sequence < before) {
    Packet packet = packets.front();
    packets.pop_front();
    auto it = callbackMap.find(packet.event);
    if (it == callbackMap.end()) continue;
    const List<Push> handlers = it->second;
    const std::string name = "push " + packet.event;
    if (!Guarded(name, [&] { packet.data = DataForHandlers(packet); })) continue;
    Network::MarkStaleBy(packet.event);
    bool fine = false;  // if one handler fails, the others still run
    for (const Push& handler : handlers) fine |= Guarded(name, [&] { handler(packet.data); });
    if (fine)
      EventManager::TriggerEvent("s" + packet.event, packet.event, DataForListeners(packet.data));
  }
}

void SocketChannel::Emit(const std::string& event, const Json& data) {
  if (manager) manager->Emit(event, data);
}

Json SocketChannel::Token() { return Json::Object().Set("token", Data()->authToken); }

Json SocketChannel::DecodePayload(const Json& data) {
  if (data.IsText()) {
    const std::string key = Data()->cryptoXORInfo->GetXorKeyString(false);
    return Json::Parse(PayloadUtil::decrypt(data.Str(), key));
  }
  if (!data.IsObject() || !data.Has("packs")) return data;
  const Json packs = data["packs"];
  if (!packs[0].IsNumber()) return DecodePayload(packs);
  std::string text = PayloadUtil::Bytes(packs);
  if (text.starts_with("\x1f\x8b")) text = PayloadUtil::Decompress(text);
  const Json plain = Json::Parse(text);
  return DecodePayload(plain ? plain : Json(text));
}

}  // namespace ostravel
