// The puzzle's channel: the server tells how far the player is, and hears how each stage ended.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOMiniGame : public SocketChannel {
 public:
  Ref<PuzzleStatusInfo> statusInfo;  // none when the server let nobody in
  Ref<JDStage> stageInfo;            // none when the server began no stage
  int puzzleDamage = 0;              // of one piece, by the kingdom's power
  bool refused = false;              // by the last answer: players were told why

  static Ptr<SocketIOMiniGame> instance();  // made on first use, and kept
  static Ref<PuzzleStatusInfo> StatusInfo() { return instance()->statusInfo; }
  static Ref<JDStage> StageInfo() { return instance()->stageInfo; }
  static int MatchDamage();
  static std::string Reason(const std::string& code);  // of a refusal, in words

  void Connect();   // the player goes in
  void TurnBack();  // he doesn't get in, and what he has won goes on its way again
  void Disconnect() override;
  bool IsVisited() const { return !delivers; }  // false: only a victory is on its way
  void Deliver();                               // a victory that the server hasn't heard of
  void PuzzleStageStart();
  void KeepVictory();  // the monster has fallen
  void PuzzleStageEnd(bool clear);
  bool Waits() const { return !asked.empty(); }   // for an answer
  bool WinIsCounted() const { return won == 0; }  // also true when there is no victory to count
  bool StartIsOpen() const { return startOpen; }  // nobody has said whether the stage begins

 protected:
  List<std::string> Addresses() const override;
  void Listen() override;
  void OnServerConnect() override;
  void OnServerDisconnect() override;

 private:
  void Hear(const std::string& event, const Json& data);
  void HearDelivered(const std::string& event, const Json& data);
  void SetPuzzleInfo(const Json& data);
  void CatchUp();
  void Report(int stage);
  int StageNum() const;  // 0 while nobody has said
  void Await(const std::string& event);
  void GiveUp();
  int lifeMax = 0;          // the most lives, as last told: an answer may leave the number out
  float regenInterval = 0;  // milliseconds
  std::string asked;        // the event whose answer is awaited
  bool sent = false;        // the question found the line open
  int lives = 0;            // when a stage was asked for
  bool startOpen = false;
  bool beginsNext = false;  // the next stage is asked for again once the victory is counted
  int won = 0;              // the stage won, while the server hasn't said that it counts; else 0
  bool delivers = false;
};

}  // namespace ostravel
