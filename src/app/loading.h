// Start-up until the player is logged in: version, tables, bundles, login.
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
  Sequence RunStartup();
  Sequence Download(std::string url, size_t limit);
  // sets the reason why this attempt fails; the first one counts
  void SetErrorIfNone(const std::string& key);
  void SetUnsafeAddressError(const std::string& address);
  void SetErrorIfRefusedAsUnsafe(const std::string& downloadError);
  Sequence LoadTables();
  Sequence CheckVersion();
  Sequence Load();
  Sequence DownloadOrOpenBundles(int phase, List<Ref<BundleInfo>> infos);
  Sequence LoadBundle();
  Sequence CheckSpaceAndConfirmMobileDownload(int64_t bytes);
  Sequence CallHost(std::string command, std::string param);
  using Request = APIService::Query (*)();
  Sequence SendOfferingLimitedRetries(Request post);  // sets `reply`
  Sequence SendAndAwaitReply(Request post);           // `reply` says if it was lost
  Sequence OfferRetry(std::string text);
  Sequence Finish();
  bool ReadTablesAndApiAddress(const std::string& bytes);
  void SetState(int s);
  void OnReply(const JSONObject& json, const Ref<cRequest>& request);

  bool checking = false;  // a dialog waits for the player
  float rate = 0;
  double waited = 0;  // seconds without progress
  int state = IDLE, totalCount = 0, currentCount = 0;
  Ref<BundleInfo> currentInfo;
  Ref<BundleCache::Load> operation;
  // Results that the current step waits for.
  bool answered = false, never = false;
  std::string fetched, trouble;
  int tables = 0;           // tables read so far
  int64_t agreed = 100000;  // bytes that may be downloaded without asking
  // Wrong checksums of a file: how many, and when the last one came.
  struct Damage {
    int times = 0;
    double last = 0;
  };
  std::map<std::pair<std::string, uint32_t>, Damage> damaged;
  Ref<cRequest> asked;
  JSONObject reply;
};

}  // namespace ostravel
