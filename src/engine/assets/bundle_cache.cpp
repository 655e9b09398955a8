#include <chrono>
#include <filesystem>

#include "engine/assets/bundle_download.h"
#include "engine/core/loop.h"
#include "engine/net/http.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kLocal = "file://";
constexpr const char* kDamaged = "the bundle is damaged";
constexpr size_t kMostUnlisted = 256 << 20;  // limit in bytes if the size isn't known
std::string folder, shipped;

struct Running {
  Ref<BundleCache::Load> load;
  Ref<HttpTask> task;
};
std::vector<Running> running;

void CopyProgressToLoads() {
  for (Running& r : running)
    if (!r.load->done && r.task) r.load->progress = r.task->progress;
  std::erase_if(running, [](const Running& r) { return r.load->done; });
}

// "ui" for ".../ui_12345?x=1"; "" for an invalid file name.
std::string BundleNameWithoutVersion(std::string_view url) {
  url = url.substr(0, url.find_first_of("?#"));
  std::string name(url.substr(url.rfind('/') + 1));
  size_t end = name.find_last_not_of("0123456789");
  if (end != std::string::npos && end > 0 && end + 1 < name.size() && name[end] == '_')
    name.resize(end);
  return BundleCache::IsSafeName(name) ? name : "";
}

std::string BuiltInOrCachedPath(const std::string& url, uint32_t version) {
  if (!shipped.empty() && url.starts_with(std::string(kLocal) + shipped + "/"))
    return url.substr(kLocal.size());
  std::string name = BundleNameWithoutVersion(url);
  return name.empty() ? "" : folder + "/" + name + "_" + std::to_string(version);
}

void DeleteOtherVersions(const std::string& file) {
  std::string name = fs::path(file).filename().string();
  std::string family = name.substr(0, name.rfind('_') + 1);
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error)) {
    std::string other = entry.path().filename().string();
    if (other != name && other.starts_with(family) &&
        other.find_first_not_of("0123456789", family.size()) == std::string::npos)
      fs::remove(entry.path(), error);
  }
}

}  // namespace

void BundleCache::OpenAndCleanUp(const std::string& path, const std::string& built_in) {
  folder = path;
  shipped = built_in;
  std::error_code error;
  fs::create_directories(path, error);
  // Removes partial files of old downloads.
  const auto yesterday = fs::file_time_type::clock::now() - std::chrono::hours(24);
  for (const auto& entry : fs::directory_iterator(path, error))
    if (entry.path().extension() == ".part" && entry.last_write_time(error) < yesterday)
      fs::remove(entry.path(), error);
  loop::On(Phase::kArrivals, "bundle downloads", CopyProgressToLoads, 10);
}

const std::string& BundleCache::Path() { return folder; }

std::string BundleCache::BuiltInUrl(const std::string& name) {
  std::error_code error;
  std::string file = shipped + "/" + name;
  bool there = !shipped.empty() && IsSafeName(name) && fs::is_regular_file(file, error);
  return there ? std::string(kLocal) + file : "";
}

bool BundleCache::Has(const std::string& url, uint32_t version) {
  std::error_code error;
  std::string file = BuiltInOrCachedPath(url, version);
  return !file.empty() && fs::is_regular_file(file, error);
}

Ref<BundleCache::Load> BundleCache::Fetch(const std::string& url, uint32_t version_to_keep,
                                          uint32_t crc) {
  return FetchBundle(url, version_to_keep, crc, 0);
}

Ref<BundleCache::Load> FetchBundle(const std::string& url, uint32_t version_to_keep, uint32_t crc,
                                   int64_t size) {
  auto load = Make<BundleCache::Load>();
  auto finish = [load](Ref<Files> files, std::string error) {
    load->files = files;
    load->error = std::move(error);
    load->progress = files ? 1 : load->progress;
    load->done = true;
  };
  std::string file = BuiltInOrCachedPath(url, version_to_keep);
  if (file.empty()) {
    finish(nullptr, "no bundle name: " + url);
    return load;
  }
  if (BundleCache::Has(url, version_to_keep))
    if (Ref<Files> kept = Files::Bundle(file, crc)) {
      finish(kept, "");
      return load;
    }
  if (url.starts_with(kLocal)) {
    finish(nullptr, kDamaged);
    return load;
  }
  std::error_code none;
  if (fs::is_directory(file, none)) fs::remove_all(file, none);  // something else has this name
  HttpRequest request;
  request.url = url;
  request.file = file;
  request.resumes = true;  // on a bad connection, a large file needs several attempts
  request.largest = size > 0 ? size_t(size) : kMostUnlisted;
  request.timeout = 0;
  request.silence = 20;
  Ref<HttpTask> task = Http().Send(request, [finish, file, crc](const HttpReply& reply) {
    std::error_code ignored;
    if (!reply.ok()) {
      fs::remove(file, ignored);
      if (reply.error == "too large") return finish(nullptr, kDamaged);
      return finish(nullptr,
                    reply.error.empty() ? "HTTP " + std::to_string(reply.status) : reply.error);
    }
    Ref<Files> files = Files::Bundle(file, crc);
    if (files) {
      DeleteOtherVersions(file);
    } else {
      fs::remove(file, ignored);
    }
    finish(files, files ? "" : kDamaged);
  });
  running.push_back({load, task});
  return load;
}

bool BundleCache::IsSafeName(std::string_view name) {
  if (name.empty() || name.starts_with('.') || name.find("..") != std::string_view::npos)
    return false;
  return std::all_of(name.begin(), name.end(), [](unsigned char c) {
    return c < 128 && (std::isalnum(c) || c == '_' || c == '-' || c == '.');
  });
}

}  // namespace engine
