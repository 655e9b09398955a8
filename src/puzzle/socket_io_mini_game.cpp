#include "puzzle/socket_io_mini_game.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "net/event_manager.h"
#include "puzzle/boost_icon.h"
#include "puzzle/gui_utils.h"
#include "puzzle/puzzle_sound.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/payload_util.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

constexpr const char* kEnter = "/puzzle/enter";
constexpr const char* kStart = "/puzzle/start";
constexpr const char* kEnd = "/puzzle/end";
constexpr float kPatience = 10, kNextTry = 60;  // seconds

std::string Key(bool global) { return Data()->cryptoXORInfo->GetXorKeyString(global); }

// --- the last victory of each kingdom that the server hasn't confirmed. It is saved like a
// purchase, so that it survives a restart.

constexpr const char* kVictories = "victories";

Json StoredVictories() {
  const Json all = Json::Parse(secrets::Get(kVictories));
  return all.IsObject() ? all : Json::Object();
}

std::string OwnKingdomId() {
  const auto data = Data();
  return data && data->kingdom ? data->kingdom->_id : "";
}

int StoredWonStage() { return StoredVictories()[OwnKingdomId()].Int(); }

void StoreUnreportedVictory(int stage) {
  secrets::Set(kVictories, StoredVictories().Set(OwnKingdomId(), stage).Serialize());
}

void DeleteStoredVictory() {
  Json others = StoredVictories();
  others.Remove(OwnKingdomId());
  secrets::Set(kVictories, others.Count() ? others.Serialize() : "");
}

const On<KingdomEntered> entered{
    [](const KingdomEntered&) { SocketIOMiniGame::instance()->ReportStoredVictory(); }};

}  // namespace

FIELDS(SocketIOMiniGame, Root)

Ptr<SocketIOMiniGame> SocketIOMiniGame::instance() { return Singleton<SocketIOMiniGame>(); }

int SocketIOMiniGame::MatchDamage() {
  return std::min(StageInfo()->damage_limit, instance()->puzzleDamage);
}

std::string SocketIOMiniGame::ErrorText(const std::string& code) {
  if (!UIManager::HasErrorText(code)) return Common::GetI2Text("error_no_match3");
  const Ref<JDStage> stage = Table::GetStageData(instance()->StageNum());
  return Common::GetI2Text("error_" + code, stage ? stage->level_limit : 0);
}

List<std::string> SocketIOMiniGame::Addresses() const { return Consts::Connect::URL->minigames; }

// --- connection

void SocketIOMiniGame::Connect() {
  if (std::exchange(delivers, false)) Disconnect();
  won = StoredWonStage();
  PuzzleSound::CopyGameSettings();
  SetExpectedReplyAndTimeout(kEnter);
  if (IsOpen()) return OnServerConnect();  // refetches, since lives grow back
  SocketChannel::Connect();
  if (!manager) FailExpectedReply();
}

void SocketIOMiniGame::Disconnect() {
  beginsNext = false;
  SetExpectedReplyAndTimeout("");
  Core::time()->ClearInvoke(Handler(this, &SocketIOMiniGame::ReportStoredVictory));
  SocketChannel::Disconnect();
  PuzzleSound::StopMusic();
}

void SocketIOMiniGame::DisconnectAndReportStoredVictory() {
  Disconnect();
  Core::time()->Invoke(Handler(this, &SocketIOMiniGame::ReportStoredVictory), 0);
}

// Reports a stored victory. During a stage its own connection does that; otherwise this one
// connects, and retries until the victory counts.
void SocketIOMiniGame::ReportStoredVictory() {
  if (HasSocket() && !delivers) return;
  won = StoredWonStage();
  if (won == 0) return;
  delivers = true;
  Disconnect();
  SocketChannel::Connect();
  Core::time()->Invoke(Handler(this, &SocketIOMiniGame::ReportStoredVictory), kNextTry);
}

void SocketIOMiniGame::AddHandlers() {
  for (const char* event : {kEnter, kStart, kEnd})
    AddCallback(event, [this, event](const Json& text) {
      const std::string question = asked;
      try {
        OnReply(event, Json::Parse(PayloadUtil::decrypt(text.Str(), Key(false))));
      } catch (const std::exception&) {  // invalid data: waiting for another reply would be useless
        if (question == event) {
          asked = event;
          FailExpectedReply();
        }
        throw;
      }
    });
  Ptr<SocketIOMiniGame> self = this;
  manager->on_error = [self](const std::string&) {
    if (self && self->asked == kEnter) self->FailExpectedReply();
  };
}

// Also called after a reconnect during a stage.
void SocketIOMiniGame::OnServerConnect() {
  puzzleDamage = Table::GetDamage();
  Emit(kEnter, Token());
}

// A player on the way into the puzzle is told at once; a running stage continues until the
// reconnect.
void SocketIOMiniGame::OnServerDisconnect() {
  if (asked == kEnter) FailExpectedReply();
}

// --- requests and replies

void SocketIOMiniGame::SetExpectedReplyAndTimeout(const std::string& event) {
  asked = event;
  sent = IsOpen();
  Handler fail(this, &SocketIOMiniGame::FailExpectedReply);
  Core::time()->ClearInvoke(fail);
  if (Waits()) Core::time()->Invoke(fail, kPatience);
}

// Stops waiting for a reply, and notifies the windows.
void SocketIOMiniGame::FailExpectedReply() {
  const std::string event = std::exchange(asked, "");
  if (event.empty()) return;
  if (event == kEnter) {
    Disconnect();
    statusInfo = nullptr;
  }
  const bool begins = std::exchange(beginsNext, false) || event == kStart;
  if (begins) stageInfo = nullptr;
  refused = false;
  EventManager::TriggerEvent("s" + event, event);
  if (begins && event != kStart) EventManager::TriggerEvent(std::string("s") + kStart, kStart);
}

void SocketIOMiniGame::OnReply(const std::string& event, const Json& data) {
  if (delivers) return ReportVictoryOrDeleteAndDisconnect(event, data);
  // After a reconnect, the running stage continues, whatever the server replies about it.
  const bool plays = event == kEnter && asked.empty() && stageInfo;
  const Ref<JDStage> stage = stageInfo;
  const Ref<PuzzleStatusInfo> status = statusInfo;
  const bool answers = event == asked;
  if (event == kStart) startOpen = false;
  if (answers) SetExpectedReplyAndTimeout("");
  refused = data.Has("code");
  if (!refused) SetPuzzleInfo(data);
  const bool begins = answers && std::exchange(beginsNext, false);
  if (event == kEnd && std::exchange(won, 0) && !refused) DeleteStoredVictory();
  if (!refused) {
    if (plays) stageInfo = stage;
    if (plays && !statusInfo) statusInfo = status;
    if (event == kEnter) RepeatLostRequests();
    if (begins) PuzzleStageStart();
    return;
  }
  if (plays) return;
  // Clears the old state, so that nothing is started with it.
  if (event == kEnter) statusInfo = nullptr;
  stageInfo = nullptr;
  const std::string why = ErrorText(data["code"].Str());
  if (Scenes::Active() == "gameStatic" && GUIUtils::THIS)
    GUIUtils::THIS->ShowMessage(why);
  else
    Core::ui()->AddToast(why);
}

// The reply names the next stage: while that is the same one, the victory doesn't count yet. A
// reply without a stage is ignored.
void SocketIOMiniGame::ReportVictoryOrDeleteAndDisconnect(const std::string& event,
                                                          const Json& data) {
  const int next = data["status"]["stageNum"].Int();
  if (event == kEnter && next == won) return SendStageResult(won);
  if (next == 0) return;
  DeleteStoredVictory();
  Disconnect();
}

void SocketIOMiniGame::SetPuzzleInfo(const Json& data) {
  BoostIcon::SetStocksNotYetSaved(data["boosts"]);
  const auto status = Read<PuzzleStatusInfo>(data["status"]);
  stageInfo = Read<JDStage>(data["stageInfo"]);
  statusInfo = status;
  if (!statusInfo) return;
  if (statusInfo->lifeMax < 1) statusInfo->lifeMax = lifeMax;
  if (statusInfo->regenInterval <= 0) statusInfo->regenInterval = regenInterval;
  lifeMax = statusInfo->lifeMax;
  regenInterval = statusInfo->regenInterval;
}

// After a reconnect, repeats what may have been lost: a victory, unless it was counted, or the
// start of a stage.
void SocketIOMiniGame::RepeatLostRequests() {
  const bool counts = statusInfo && statusInfo->stageNum == won;
  const bool begins = std::exchange(beginsNext, false) || asked == kStart;
  if (counts) {
    PuzzleStageEnd(true);
    beginsNext = begins;
    return;
  }
  if (std::exchange(won, 0) && statusInfo) DeleteStoredVictory();
  if (!begins) return;
  // A stage costs a life. If there is one less, the stage has started, and only the reply was lost.
  if (!sent || !statusInfo || statusInfo->life >= lives) return PuzzleStageStart();
  SetExpectedReplyAndTimeout("");
  EventManager::TriggerEvent(std::string("s") + kStart, kStart);
}

int SocketIOMiniGame::StageNum() const {
  return statusInfo ? statusInfo->stageNum : stageInfo ? stageInfo->stage : 0;
}

void SocketIOMiniGame::PuzzleStageStart() {
  if (!manager) return;
  SetExpectedReplyAndTimeout(kStart);
  const int stage = StageNum();
  if (stage == 0) return loop::Post(Handler(this, &SocketIOMiniGame::FailExpectedReply));
  lives = statusInfo ? statusInfo->life : 0;
  startOpen = true;
  Emit(kStart, Json::Object().Set("stageNum", std::to_string(stage)));
}

void SocketIOMiniGame::PuzzleStageEnd(bool clear) {
  if (!manager || StageNum() == 0) return;
  if (clear) {
    StoreVictory();
    won = StageNum();
    SetExpectedReplyAndTimeout(kEnd);
  }
  SendStageResult(clear ? won : 0);
}

void SocketIOMiniGame::StoreVictory() {
  if (StageNum() != 0) StoreUnreportedVictory(StageNum());
}

void SocketIOMiniGame::SendStageResult(int wonStageOrZero) {
  const Json result = Json::Object().Set("isClear", wonStageOrZero);
  Emit(kEnd, PayloadUtil::encrypt(result, Key(true)));
}

}  // namespace ostravel
