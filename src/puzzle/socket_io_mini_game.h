// The puzzle's connection: the server sends the player's progress, and gets the result of each
// stage.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOMiniGame : public SocketChannel {
 public:
  Ref<PuzzleStatusInfo> statusInfo;  // null if the server refused to let the player in
  Ref<JDStage> stageInfo;            // null if the server hasn't started a stage
  int puzzleDamage = 0;              // of a piece, depending on the kingdom's power
  bool refused = false;              // the last reply was a refusal, which was shown

  static Ptr<SocketIOMiniGame> instance();  // created on first use
  static Ref<PuzzleStatusInfo> StatusInfo() { return instance()->statusInfo; }
  static Ref<JDStage> StageInfo() { return instance()->stageInfo; }
  static int MatchDamage();
  static std::string ErrorText(const std::string& code);  // text for a refusal

  void Connect();  // for a visit of the puzzle
  void DisconnectAndReportStoredVictory();
  void Disconnect() override;
  bool IsReportingStoredVictory() const { return delivers; }
  // reports a victory that the server hasn't confirmed
  void ReportStoredVictory();
  void PuzzleStageStart();
  void StoreVictory();  // saves the victory
  void PuzzleStageEnd(bool clear);
  bool Waits() const { return !asked.empty(); }  // for a reply
  bool HasUnconfirmedVictory() const { return won != 0; }
  bool IsStartPending() const { return startOpen; }  // the start of the stage isn't confirmed

 protected:
  List<std::string> Addresses() const override;
  void AddHandlers() override;
  void OnServerConnect() override;
  void OnServerDisconnect() override;

 private:
  void OnReply(const std::string& event, const Json& data);
  void ReportVictoryOrDeleteAndDisconnect(const std::string& event, const Json& data);
  void SetPuzzleInfo(const Json& data);
  void RepeatLostRequests();
  void SendStageResult(int wonStageOrZero);
  int StageNum() const;  // 0 if unknown
  void SetExpectedReplyAndTimeout(const std::string& event);
  void FailExpectedReply();
  int lifeMax = 0;          // largest number of lives; replies may leave it out
  float regenInterval = 0;  // milliseconds
  std::string asked;        // the event whose reply is expected
  bool sent = false;        // the request was sent while connected
  int lives = 0;            // when a stage was requested
  bool startOpen = false;
  bool beginsNext = false;  // requests the next stage after the victory is counted
  int won = 0;              // number of a stage whose victory isn't confirmed, or 0
  bool delivers = false;
};

}  // namespace ostravel
