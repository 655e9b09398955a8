// The puzzle's channel: it tells where the player stands there, and hears how each stage went.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOMiniGame : public SocketChannel {
 public:
  Ref<PuzzleStatusInfo> statusInfo;  // none when the server let nobody in
  Ref<JDStage> stageInfo;            // none when it began no stage
  int puzzleDamage = 0;              // of one piece, by the kingdom's power
  bool refused = false;              // by the last answer: players were told why

  static Ptr<SocketIOMiniGame> instance();  // made on first use, and kept
  static Ref<PuzzleStatusInfo> StatusInfo() { return instance()->statusInfo; }
  static Ref<JDStage> StageInfo() { return instance()->stageInfo; }
  static int MatchDamage();
  static std::string Reason(const std::string& code);  // of a refusal, in words

  void Connect();
  void Disconnect() override;
  void PuzzleStageStart();
  void PuzzleStageEnd(bool clear);
  bool Waits() const { return !asked.empty(); }   // for an answer
  bool WinIsCounted() const { return won == 0; }  // or there is none
  bool StartIsOpen() const { return startOpen; }  // nobody has said whether the stage begins

 protected:
  List<std::string> Addresses() const override;
  void Listen() override;
  void OnServerConnect() override;
  void OnServerDisconnect() override;

 private:
  void Hear(const std::string& event, const Json& data);
  void SetPuzzleInfo(const Json& data);
  void CatchUp();
  int StageNum() const;  // 0 while nobody has said
  void Await(const std::string& event);
  void GiveUp();
  int lifeMax = 0;          // as last told: an answer may leave them out
  float regenInterval = 0;  // milliseconds
  std::string asked;        // the event whose answer is awaited
  bool sent = false;        // the question found the line open
  int lives = 0;            // when a stage was asked for
  bool startOpen = false;
  bool beginsNext = false;  // it is asked for anew when a victory is counted
  int won = 0;              // this stage; the server hasn't said yet that it counts
  std::string kingdomId;    // whose victory it is
};

}  // namespace ostravel
