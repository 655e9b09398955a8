// Brings the game from nothing to a player who is signed in: version, tables, bundles, login.
#pragma once

#include "engine/assets/bundle.h"
#include "ui/ui.h"

namespace ostravel {

struct BundleInfo : Record {
  std::string url, name, hash;
  uint32_t crc = 0, version = 0, size = 0;
};

class Loading : public UI {
 public:
  static constexpr int IDLE = 0, DOWNLOADING = 1, LOADING = 2;
  Ptr<Text> txtLoading;
  Ptr<Node> goGauge;
  Ptr<Image> imgGauge;

  void Start() override;
  void Frame() override;
  static int GetMaxVersion(const List<Ref<BundleInfo>>& infos);

 private:
  Sequence Begin();
  Sequence Fetch(std::string url, size_t most);
  void Fail(const std::string& key);  // says why this try leads no further; the first word counts
  void Distrust(const std::string& address);
  void Hear(const std::string& error);  // of a download
  Sequence LoadTables();
  Sequence CheckVersion();
  Sequence Load();
  Sequence LoadBundles(int newState, List<Ref<BundleInfo>> infos);
  Sequence LoadBundle();
  Sequence AskToDownload(int64_t bytes);
  Sequence AskHost(std::string command, std::string param);
  using Request = Ref<cRequest> (*)();
  Sequence Fetch(Request post);    // asks until the server answers; the answer is in `reply`
  Sequence AskOnce(Request post);  // asks once; `reply` is none when the answer got lost
  Sequence AskRetry(std::string text);
  Sequence Finish();
  bool ReadTable(const std::string& bytes);
  void SetState(int s);
  void OnReply(const std::string& cmd, const JSONObject& json);

  bool checking = false;  // a question waits for the player
  float rate = 0;
  double waited = 0;  // seconds, without anything that moves
  int state = IDLE, totalCount = 0, currentCount = 0;
  Ref<BundleInfo> currentInfo;
  Ref<BundleCache::Load> operation;
  // What the running step waits for.
  bool answered = false, never = false;
  std::string fetched, trouble;
  int tables = 0;           // the number of tables that have been read
  int64_t agreed = 100000;  // bytes that may come unasked
  // How often a file came with another checksum than the list names, and when it did last.
  struct Damage {
    int times = 0;
    double last = 0;
  };
  std::map<std::pair<std::string, uint32_t>, Damage> damaged;
  Ref<cRequest> asked;
  JSONObject reply;
};

}  // namespace ostravel
