#include "app/loading.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstring>
#include <optional>

#include "engine/assets/bundle_download.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "engine/draw/ahead.h"
#include "engine/net/http.h"
#include "net/api_account.h"
#include "net/api_kingdom.h"
#include "net/network.h"
#include "net/web_manager.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/scene_pictures.h"
#include "services/version_info.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/app.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

std::string BundleBase() { return Consts::Connect::URL->s3 + "bundles/android/kingdom"; }

bool IsHttpsOrLocal(const std::string& address) {
  const auto url = Url::Parse(address);
  return url && url->IsHttpsOrLocal();
}

int RoundHalfToEven(double value) { return int(std::nearbyint(value)); }

std::string FileName(const BundleInfo& info) {
  return info.name + "_" + std::to_string(info.version);
}

// No value if the list is damaged or contains a path outside the folder.
std::optional<List<Ref<BundleInfo>>> ParseBundleList(const std::string& text) {
  const Json list = Json::Parse(text);
  List<Ref<BundleInfo>> infos;
  if (!list.IsArray() || !Guarded("bundle list", [&] { infos = ReadList<Ref<BundleInfo>>(list); }))
    return {};
  for (const auto& info : infos)
    if (!info || !BundleCache::IsSafeName(FileName(*info))) return {};
  return infos;
}

// Largest accepted sizes in bytes: lists, and tables, both packed and unpacked.
constexpr size_t kMostText = 1 << 20, kMostTables = 64 << 20;

constexpr const char* kDamaged = "error_damaged";

// The text for a bundle that couldn't be loaded.
const char* BundleErrorKey(const std::string& error) {
  if (error == "the bundle is damaged") return kDamaged;
  if (!error.starts_with("can't write")) return "error_network";
  const bool full =
      error.ends_with(std::strerror(ENOSPC)) || error.ends_with(std::strerror(EDQUOT));
  return full ? "error_disk_full" : "error_disk_write";
}

void SetBuiltInOrRemoteUrl(BundleInfo& info) {
  info.url = BundleCache::BuiltInUrl(FileName(info));
  if (info.url.empty()) info.url = BundleBase() + FileName(info);
}

List<Ref<BundleInfo>> BundlesToDownload(const List<Ref<BundleInfo>>& infos) {
  List<Ref<BundleInfo>> missing;
  for (const auto& info : infos)
    if (!BundleCache::Has(info->url, info->version)) missing.Add(info);
  return missing;
}

}  // namespace

FIELDS(BundleInfo, Root, url, name, hash, crc, version, size)
FIELDS(Loading, UI, txtLoading, goGauge, imgGauge)

void Loading::Start() {
  for (const char* path : {"/auth/check/version", "/auth/connect", "/kingdom/enter"})
    Listen(path, &Loading::OnReply);
  Run(RunStartup());
}

// Accepts only the reply to the current step. After the puzzle, replies to requests of the city may
// still arrive.
void Loading::OnReply(const JSONObject& json, const Ref<cRequest>& request) {
  if (request != asked) return;
  reply = json;
  answered = true;
}

// --- steps

Sequence Loading::RunStartup() {
  // After the puzzle, everything is loaded already.
  bool ready = Core::res()->bundleMap.size() > 0;
  while (!ready) {
    // Each attempt starts with the version, since there may be a new release.
    trouble.clear();
    co_await LoadTables();
    if (trouble.empty()) co_await CheckVersion();
    if (trouble.empty()) co_await Load();
    ready = trouble.empty();
    if (!ready) co_await OfferRetry(trouble);
  }
  co_await Finish();
}

void Loading::SetErrorIfNone(const std::string& key) {
  if (trouble.empty()) trouble = Common::GetI2Text(key);
}

// Stops loading at an unencrypted address: a man in the middle could redirect the login.
void Loading::SetUnsafeAddressError(const std::string& address) {
  trouble = Common::GetI2Text("error_unsafe_address", address);
}

void Loading::SetErrorIfRefusedAsUnsafe(const std::string& downloadError) {
  if (downloadError.starts_with(HttpReply::kUnsafe))
    SetUnsafeAddressError(downloadError.substr(HttpReply::kUnsafe.size()));
}

// Downloads a file into `fetched`, which stays empty if that fails.
Sequence Loading::Download(std::string url, size_t limit) {
  answered = false;
  Ptr<Loading> self = this;
  auto take = [self](const HttpReply& answer) {
    if (!self) return;
    self->SetErrorIfRefusedAsUnsafe(answer.error);
    self->fetched = answer.ok() ? answer.body : "";
    self->answered = true;
  };
  Core::web()->Bytes(url, take, limit);
  co_await Until(&answered);
}

Sequence Loading::LoadTables() {
  if (Consts::Connect::URL->s3.empty()) Network::instance->LoadServerAddresses();
  if (Consts::Connect::URL->s3.empty()) {
    trouble = Common::GetI2Text("error_no_server", Network::instance->ServerProfilePath());
    co_return;
  }
  if (!IsHttpsOrLocal(Consts::Connect::URL->s3)) {
    SetUnsafeAddressError(Consts::Connect::URL->s3);
    co_return;
  }
  const std::string base = Consts::Connect::URL->s3 + "json/";
  const std::string versions = base + Consts::Connect::URL->versionFile;
  co_await Download(versions, kMostText);
  const int number = Json::Parse(fetched)["table"].Int();
  if (number <= 0) SetErrorIfNone("error_network");
  if (number <= 0 || number == tables) co_return;
  Data()->version->table = number;
  const std::string name = Consts::Connect::URL->tablePrefix + std::to_string(number) + ".qlm";
  const std::string file = base + name;
  co_await Download(file, kMostTables);
  if (ReadTablesAndApiAddress(fetched))
    tables = number;
  else
    SetErrorIfNone("error_network");
  fetched.clear();
}

Sequence Loading::CheckVersion() {
  const Request check = [] { return APIService::CheckVersion("android"); };
  co_await SendAndAwaitReply(check);
  const std::string url = reply["url"].Str();
  if (!reply["result"].Bool() && !url.empty()) {
    Core::native()->OfferUpdate(url);
    co_await Until(&never);
  }
  // The game server may have moved: the next attempt reads its address again.
  if (!reply["result"].Bool()) {
    SetErrorIfNone("error_network");
    co_return;
  }
  Data()->review = reply["review"].Bool();
  Data()->reviewType = reply["reviewType"].Int();
}

bool Loading::ReadTablesAndApiAddress(const std::string& bytes) {
  const auto text = Gunzip(bytes, kMostTables);
  if (!text) return false;
  std::string api;
  Guarded("table file", [&] {
    auto table = Make<Table>();
    ReadInto(*text, ClassOf<Table>(), table.get());
    Table::Init(table);
    api = Table::GetServerDomain("api");
  });
  if (api.empty()) return false;
  if (!IsHttpsOrLocal(api)) {
    SetUnsafeAddressError(api);
    return false;
  }
  Consts::Connect::URL->api = api;
  return true;
}

Sequence Loading::Load() {
  if (Core::res()->mode != ResourceManager::BUNDLE) {
    Core::res()->mode = ResourceManager::BUNDLE;
    Core::res()->InitMap();
  }
  if (NetworkReach() == Reach::kNone) {
    std::string ask = NativeManager::Join(
        {Common::GetI2Text("internet_title"), Common::GetI2Text("internet_message"),
         Common::GetI2Text("Continue"), Common::GetI2Text("Close"), "0"});
    co_await CallHost("system.prompt", ask);
  }
  const std::string list = BundleBase() + "info_" + Json(Data()->version->client).Str();
  co_await Download(list, kMostText);
  const auto read = ParseBundleList(fetched);
  if (!read) {
    SetErrorIfNone("error_network");
    co_return;
  }
  const List<Ref<BundleInfo>> infos = *read;
  Data()->version->bundle = GetMaxVersion(infos);

  for (const auto& info : infos) SetBuiltInOrRemoteUrl(*info);
  const List<Ref<BundleInfo>> missing = BundlesToDownload(infos);
  int64_t size = 0;
  for (const auto& info : missing) size += info->size;
  if (size > agreed) co_await CheckSpaceAndConfirmMobileDownload(size);
  agreed = std::max(agreed, size);
  co_await DownloadOrOpenBundles(DOWNLOADING, missing);
  if (trouble.empty()) co_await DownloadOrOpenBundles(LOADING, infos);
  SetState(IDLE);
  if (!trouble.empty()) {
    // Discards all bundles: the next attempt may find another release, and the two must not be
    // mixed.
    Core::res()->bundleMap.clear();
    Core::res()->InitMap();
    co_return;
  }
  SetVisible(goGauge, false);
  Core::res()->InitPools();
}

Sequence Loading::CheckSpaceAndConfirmMobileDownload(int64_t bytes) {
  const std::string size = Json(RoundHalfToEven(double(float(bytes) / 1000000))).Str();
  const std::string go = Common::GetI2Text("Continue"), close = Common::GetI2Text("Close");
  std::string space = NativeManager::Join({Common::GetI2Text("storage_title"),
                                           Common::GetI2Text("storage_message", size), go, close,
                                           Json(bytes).Str(), BundleCache::Path()});
  co_await CallHost("system.space", space);
  if (NetworkReach() == Reach::kLocal) co_return;
  std::string wifi =
      NativeManager::Join({Common::GetI2Text("wifi_title"), Common::GetI2Text("wifi_message", size),
                           go, close, Json(bytes).Str()});
  co_await CallHost("system.prompt", wifi);
}

Sequence Loading::DownloadOrOpenBundles(int phase, List<Ref<BundleInfo>> infos) {
  SetState(phase);
  totalCount = infos.Count();
  for (int i = 0; i < infos.Count(); i++) {
    currentInfo = infos[i];
    rate = phase == LOADING ? std::max(rate, float(i) / float(totalCount)) : 0;
    currentCount++;
    if (phase == LOADING && Core::res()->bundleMap.Has(currentInfo->name)) continue;
    co_await LoadBundle();
    if (!trouble.empty()) co_return;
    if (phase == LOADING) Core::res()->LoadResource(operation->files);
    co_await NextFrame();
  }
}

// Loads the current bundle into `operation`, or sets `trouble`.
Sequence Loading::LoadBundle() {
  const std::string url = BundleBase() + FileName(*currentInfo);
  Damage& damage = damaged[{FileName(*currentInfo), currentInfo->crc}];
  bool once_more = true;
  while (once_more) {
    // A bundle that had a wrong checksum twice isn't downloaded again for a while.
    constexpr double kRest = 60;  // seconds
    if (damage.times > 1 && clock::RealNow() - damage.last < kRest) {
      SetErrorIfNone(kDamaged);
      co_return;
    }
    operation = FetchBundle(currentInfo->url, currentInfo->version, currentInfo->crc,
                            int64_t(currentInfo->size));
    auto running = operation;
    std::function<bool()> done = [running] { return running->done; };
    co_await Until(done);
    if (operation->files) co_return;
    once_more = currentInfo->url != url;  // the built-in copy is damaged
    currentInfo->url = url;
  }
  SetErrorIfRefusedAsUnsafe(operation->error);
  const char* reason = BundleErrorKey(operation->error);
  if (reason == kDamaged) damage = {damage.times + 1, clock::RealNow()};
  SetErrorIfNone(reason);
}

Sequence Loading::CallHost(std::string command, std::string param) {
  checking = true;
  Core::native()->Call(command, param,
                       ResponseHandler(this, [this](std::string) { checking = false; }));
  std::function<bool()> over = [this] { return !checking; };
  co_await Until(over);
}

// Sends a request until the server replies. If it keeps failing with this login, opens the title,
// where the player can choose another one.
Sequence Loading::SendOfferingLimitedRetries(Request post) {
  constexpr int kMost = 3;
  co_await SendAndAwaitReply(post);
  for (int useless = 0; reply["noAnswer"].Bool();) {
    useless += reply["status"].Int() != 0;
    if (useless == kMost) co_return;
    const std::string lost = Common::GetI2Text("error_network");
    co_await OfferRetry(lost);
    co_await SendAndAwaitReply(post);
  }
}

Sequence Loading::SendAndAwaitReply(Request post) {
  // Waits until the player has closed an alert. After the end of a session, the title follows.
  std::function<bool()> read = [] { return FindAllActive<Popup>().empty(); };
  while (true) {
    answered = false;
    asked = post();
    if (!asked) {  // nothing was sent, since a fatal alert is open
      co_await Until(read);
      continue;
    }
    co_await Until(&answered);
    const int status = reply["status"].Int();
    const bool told =
        status == Network::ResponseCode::CryptFail || status == Network::ResponseCode::OldClient;
    if (!reply["noAnswer"].Bool() || !told) co_return;
    co_await Until(read);
    if (status == Network::ResponseCode::CryptFail && UIApp::instance) {
      node()->Destroy();
      co_await Until(&never);
    }
  }
}

// After a failure, lets the player retry from the same step.
Sequence Loading::OfferRetry(std::string text) {
  auto popup = Core::ui()->Popup<PopupMessage>();
  if (!popup) {
    co_await RealSeconds(3);
    co_return;
  }
  checking = true;
  Handler again(this, [this] { checking = false; });
  popup->Alert("", text, again, again);
  SetText(popup->txtYes, Common::GetI2Text("retry"));
  std::function<bool()> over = [this, popup] { return !checking || !popup; };
  co_await Until(over);
}

Sequence Loading::Finish() {
  Core::res()->Instant("UIApp", App::instance->node());
  App::Init();
  Scenes::Load("Title");
  ahead::HoldLastFrameUntilDecoded();  // shows the title only with all its pictures
  co_await Seconds(0.1f);
  App::InitCanvas();
  const auto before = Data()->kingdom;
  co_await SendOfferingLimitedRetries(&APIService::Connect);
  if (reply["result"].Bool()) co_await SendOfferingLimitedRetries(&APIService::EnterKingdom);
  // After a successful login, the city is loading by now, unless the kingdom couldn't be read.
  const bool entered = reply["result"].Bool() && Data()->kingdom != before;
  const bool waits =
      GameSceneManager::GetLoadingOrCurrentScene() == GameSceneManager::SCENE_IDX::title;
  if (!entered && waits) {
    // seconds for a slow machine to decode the title's large pictures
    constexpr double kSlowest = 20;
    std::function<bool()> whole = scene_pictures::DecodedOrTimeout(kSlowest);
    co_await Until(whole);
    Core::res()->Instant("UITitle", Ptr<Node>(FindNode("View")));
  } else if (!entered) {
    GameSceneManager::GoTitle();  // a late reply has started the change to another scene
  }
  node()->Destroy();
}

// --- progress on screen

void Loading::SetState(int s) {
  state = s;
  rate = 0;
  currentCount = 0;
  SetText(txtLoading, "");
}

void Loading::Frame() {
  constexpr double kQuiet = 1.5;  // seconds after which an unchanged picture looks stuck
  waited = state == IDLE && !checking ? waited + clock::RealDelta() : 0;
  if (waited > kQuiet && GetText(txtLoading).empty())
    SetText(txtLoading, Common::GetI2Text("loading_waits"));
  if (state == IDLE) return;
  SetVisible(goGauge, true);
  int percent;
  if (state == LOADING) {
    rate = std::min(1.f, rate + 0.001f);
    percent = RoundHalfToEven(double(rate * 100));
    SetText(txtLoading, Common::GetI2Text("LOADING", percent));
  } else {
    if (operation) rate = std::max(operation->progress, rate);
    percent = RoundHalfToEven(double(rate * 100));
    std::string what = currentInfo ? Common::GetI2Text("assetbundle_" + currentInfo->name) : "";
    SetText(txtLoading,
            what + " " + Common::GetI2Text("DOWNLOADING", currentCount, totalCount, percent));
  }
  SetGauge(imgGauge, rate);
}

int Loading::GetMaxVersion(const List<Ref<BundleInfo>>& infos) {
  uint32_t most = 1;
  for (const auto& info : infos) most = std::max(most, info->version);
  return int(most);
}

}  // namespace ostravel
