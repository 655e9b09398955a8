// The puzzle's channel: it tells where the player stands there, and hears how each stage went.
#pragma once

#include "net/socket_channel.h"

namespace ostravel {

class SocketIOMiniGame : public SocketChannel {
 public:
  Ref<PuzzleStatusInfo> statusInfo;
  Ref<JDStage> stageInfo;
  int puzzleDamage = 0;  // of one piece, by the kingdom's power

  static Ptr<SocketIOMiniGame> instance();  // made on first use, and kept
  static Ref<PuzzleStatusInfo> StatusInfo() { return instance()->statusInfo; }
  static Ref<JDStage> StageInfo() { return instance()->stageInfo; }
  static int MatchDamage();

  void Connect();
  void Disconnect() override;
  void PuzzleStageStart();
  void PuzzleStageEnd(bool clear);

 protected:
  List<std::string> Addresses() const override;
  void Listen() override;
  void OnServerConnect() override;

 private:
  void SetPuzzleInfo(const Json& data);
  void Await(bool answer);
  void GiveUp();
  bool waiting = false;  // for the first answer
};

}  // namespace ostravel
