#include "puzzle/socket_io_mini_game.h"

#include "engine/data/mapper.h"
#include "net/connect.h"
#include "net/event_manager.h"
#include "net/payload_util.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr const char* kEnter = "/puzzle/enter";
constexpr float kPatience = 10;  // seconds

std::string Key(bool global) {
  return DataManager::instance->cryptoXORInfo->GetXorKeyString(global);
}

}  // namespace

FIELDS(SocketIOMiniGame, Root)

Ptr<SocketIOMiniGame> SocketIOMiniGame::instance() { return TheOne<SocketIOMiniGame>(); }

int SocketIOMiniGame::MatchDamage() {
  return std::min(StageInfo()->damage_limit, instance()->puzzleDamage);
}

List<std::string> SocketIOMiniGame::Addresses() const { return Consts::Connect::URL->minigames; }

void SocketIOMiniGame::Connect() {
  Await(true);
  if (IsOpen()) return OnServerConnect();  // asks anew: lives come back
  SocketChannel::Connect();
  if (!manager) GiveUp();
}

void SocketIOMiniGame::Disconnect() {
  Await(false);
  SocketChannel::Disconnect();
}

void SocketIOMiniGame::Await(bool answer) {
  waiting = answer;
  Handler giveUp(this, &SocketIOMiniGame::GiveUp);
  Core::time()->ClearInvoke(giveUp);
  if (answer) Core::time()->Invoke(giveUp, kPatience);
}

// Whoever waits for the puzzle hears that there is none.
void SocketIOMiniGame::GiveUp() {
  if (!waiting) return;
  Disconnect();
  statusInfo = nullptr;
  EventManager::TriggerEvent(std::string("s") + kEnter, kEnter);
}

void SocketIOMiniGame::Listen() {
  for (const char* event : {kEnter, "/puzzle/start", "/puzzle/end"})
    AddCallback(event, [this](const Json& text) {
      SetPuzzleInfo(Json::Parse(PayloadUtil::decrypt(text.Str(), Key(false))));
      Await(false);
    });
  Ptr<SocketIOMiniGame> self = this;
  manager->on_error = [self](const std::string&) {
    if (self) self->GiveUp();
  };
}

void SocketIOMiniGame::OnServerConnect() {
  puzzleDamage = Table::GetDamage();
  Emit(kEnter, Token());
}

void SocketIOMiniGame::SetPuzzleInfo(const Json& data) {
  if (data.Has("code"))
    return Core::ui()->AddToast(Common::GetI2Text("error_" + data["code"].Str()));
  statusInfo = Read<PuzzleStatusInfo>(data["status"]);
  stageInfo = Read<JDStage>(data["stageInfo"]);
}

void SocketIOMiniGame::PuzzleStageStart() {
  if (!statusInfo) return;
  Emit("/puzzle/start", Json::Object().Set("stageNum", std::to_string(statusInfo->stageNum)));
}

void SocketIOMiniGame::PuzzleStageEnd(bool clear) {
  if (!statusInfo) return;
  Json result = Json::Object().Set("isClear", clear ? statusInfo->stageNum : 0);
  Emit("/puzzle/end", PayloadUtil::encrypt(result, Key(true)));
}

}  // namespace ostravel
