#include "engine/core/settings.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <set>

#include "engine/core/log.h"
#include "engine/core/loop.h"

namespace engine {
namespace {

std::string EscapeText(std::string_view text, bool key) {
  std::string out;
  for (char c : text) {
    if (c == '\n')
      out += "\\n";
    else if (c == '\\' || (key && c == '='))
      out += std::string("\\") + c;
    else
      out += c;
  }
  return out;
}

// Locks the folder against other running games while a file is read and written.
class Lock {
 public:
  explicit Lock(const std::string& folder) : folder_(open(folder.c_str(), O_RDONLY | O_CLOEXEC)) {
    // Gives up after half a second: another process may hang while it holds the lock.
    for (int i = 0; i < 50 && folder_ >= 0 && flock(folder_, LOCK_EX | LOCK_NB) != 0; i++)
      usleep(10000);
  }
  ~Lock() {
    if (folder_ >= 0) close(folder_);
  }
  Lock(const Lock&) = delete;
  Lock& operator=(const Lock&) = delete;

 private:
  int folder_;
};

// A file with a line "key=value" for each entry. A new version replaces the old one atomically, so
// that a crash never leaves a partial file.
class File {
 public:
  void Open(const std::string& path) {
    path_ = path;
    entries.clear();
    changed_.clear();
    MergeFromFile();
  }

  // True if the value has changed.
  bool Set(std::string_view key, std::string_view value) {
    auto it = entries.find(key);
    if (it != entries.end() && it->second == value) return false;
    entries.insert_or_assign(std::string(key), std::string(value));
    changed_.emplace(key);
    return true;
  }

  void Delete(std::string_view key) {
    auto it = entries.find(key);
    if (it == entries.end()) return;
    entries.erase(it);
    changed_.emplace(key);
  }

  void Clear() {
    for (auto& [key, value] : entries) changed_.insert(key);
    entries.clear();
  }

  // Merges the file into `entries`. Keys that changed here since the last save keep their value in
  // memory.
  void MergeFromFile() {
    std::ifstream in(path_, std::ios::binary);
    std::error_code ignored;
    unreadable_ = !in && std::filesystem::exists(path_, ignored);
    if (path_.empty() || !in) return;
    auto mine = std::exchange(entries, {});
    for (std::string line; std::getline(in, line);) Read(line);
    unreadable_ = in.bad();
    if (unreadable_) entries.insert(mine.begin(), mine.end());
    for (const std::string& key : changed_) {
      entries.erase(key);
      if (auto it = mine.find(key); it != mine.end()) entries.insert(*it);
    }
  }

  // False if something couldn't be written.
  bool Save() {
    if (path_.empty() || changed_.empty()) return true;
    Lock lock(Folder());
    MergeFromFile();
    return Flush();
  }

  // False if it couldn't be written.
  bool DeleteIfEqualThenTrySave(std::string_view key, std::string_view value) {
    Lock lock(Folder());
    MergeFromFile();
    if (entries.Get(key) == value) Delete(key);
    return changed_.empty() || Flush();
  }

  std::string TrySaveOnce(std::string_view key, std::string_view value) {
    Lock lock(Folder());
    MergeFromFile();
    if (entries.Get(key).empty()) Set(key, value);
    return changed_.count(std::string(key)) == 0 || Flush() ? entries.Get(key) : "";
  }

  Map<std::string> entries;

 private:
  std::string Folder() const { return std::filesystem::path(path_).parent_path().string(); }

  bool Flush() {
    const bool good = path_.empty() || Write();
    if (good) changed_.clear();
    if (!good && written_) log::Warning("settings could not be written to " + path_);
    return written_ = good;
  }

  void Read(const std::string& line) {
    std::string parts[2];
    int part = 0;
    for (size_t i = 0; i < line.size(); i++) {
      if (line[i] == '\\' && i + 1 < line.size())
        parts[part] += line[++i] == 'n' ? '\n' : line[i];
      else if (line[i] == '=' && part == 0)
        part = 1;
      else
        parts[part] += line[i];
    }
    if (part == 1) entries[parts[0]] = parts[1];
  }

  bool Write() const {
    std::string text;
    for (auto& [key, value] : entries)
      text += EscapeText(key, true) + "=" + EscapeText(value, false) + "\n";
    std::string fresh = path_ + ".new";
    int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    bool good = file >= 0 && fchmod(file, 0600) == 0;
    for (size_t done = 0; good && done < text.size();) {
      ssize_t n = write(file, text.data() + done, text.size() - done);
      good = n > 0;
      done += size_t(std::max<ssize_t>(n, 0));
    }
    good = good && fsync(file) == 0;
    if (file >= 0) good = close(file) == 0 && good;
    // Keeps an unreadable file for repair, since it contains the player's login.
    if (good && unreadable_) rename(path_.c_str(), (path_ + ".old").c_str());
    if (!good || rename(fresh.c_str(), path_.c_str()) != 0) return false;
    const int folder = open(Folder().c_str(), O_RDONLY | O_CLOEXEC);
    if (folder >= 0) fsync(folder);  // otherwise the new name may be lost in a power cut
    if (folder >= 0) close(folder);
    return true;
  }

  std::string path_;
  std::set<std::string> changed_;
  bool written_ = true;  // result of the last attempt
  bool unreadable_ = false;
};

File stored, hidden;
std::string home;

// Saves settings after a short time without changes, so that no file is written while a finger
// moves a slider.
constexpr double kMoment = 0.5, kLongest = 5;
double first_change = 0, last_change = 0;
bool waiting = false;

void ScheduleSave() {
  last_change = clock::RealNow();
  if (!std::exchange(waiting, true)) first_change = last_change;
  loop::KeepAwake(kMoment + 0.1);
}

// Retries after the longest delay if saving failed, as on a full disk.
void SaveIfDue() {
  const double now = clock::RealNow();
  if (waiting && (now - last_change >= kMoment || now - first_change >= kLongest)) settings::Save();
}

// Restricts the folder to its owner, since it contains the player's keys. Doesn't change a shared
// folder such as /tmp.
void CreatePrivateFolder(const std::string& folder) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  struct stat now;
  if (stat(folder.c_str(), &now) == 0 && !(now.st_mode & S_ISVTX) && (now.st_mode & 077))
    chmod(folder.c_str(), now.st_mode & 0700);
}

std::shared_ptr<secrets::Ring> ring;
Map<std::string> in_ring;
std::function<void()> decide;

void ChooseRingOnce() {
  if (auto now = std::exchange(decide, nullptr)) now();
}

template <class T>
T GetNumber(std::string_view key, T otherwise) {
  auto it = stored.entries.find(key);
  if (it == stored.entries.end()) return otherwise;
  const std::string& text = it->second;
  T value{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  const bool whole = error == std::errc() && end == text.data() + text.size();
  return whole && std::isfinite(value) ? value : otherwise;  // "nan" can be parsed, too
}

template <class T>
void SetNumber(std::string_view key, T value) {
  char text[64];
  settings::SetText(key, {text, size_t(std::to_chars(text, text + sizeof text, value).ptr - text)});
}

bool SaveSecretsOrScheduleRetry() {
  const bool good = hidden.Save();
  if (!good) ScheduleSave();
  return good;
}

bool Hide(std::string_view key, std::string_view value) {
  if (value.empty())
    hidden.Delete(key);
  else
    hidden.Set(key, value);
  return SaveSecretsOrScheduleRetry();
}

}  // namespace

namespace settings {

void Open(const std::string& folder) {
  Save();
  home = folder;
  ring = nullptr;
  in_ring.clear();
  if (!folder.empty()) CreatePrivateFolder(folder);
  loop::On(Phase::kEnd, "settings", SaveIfDue);
  [[maybe_unused]] static const bool leaving = [] {
    application::OnQuit.Add(Handler::Detached(Save));
    application::OnPause.Add(Callback<bool>::Detached([](bool) { Save(); }));
    return true;
  }();
  stored.Open(folder.empty() ? "" : folder + "/settings");
  hidden.Open(folder.empty() ? "" : folder + "/secrets");
}

const std::string& Folder() { return home; }
bool IsEmpty() { return stored.entries.empty(); }
std::string GetText(std::string_view key, std::string_view otherwise) {
  return Has(key) ? stored.entries.Get(key) : std::string(otherwise);
}
int GetInt(std::string_view key, int otherwise) { return GetNumber(key, otherwise); }
float GetFloat(std::string_view key, float otherwise) { return GetNumber(key, otherwise); }
bool Has(std::string_view key) { return stored.entries.Has(key); }
void SetText(std::string_view key, std::string_view value) {
  if (stored.Set(key, value)) ScheduleSave();
}
void SetInt(std::string_view key, int value) { SetNumber(key, value); }
void SetFloat(std::string_view key, float value) { SetNumber(key, value); }
void Delete(std::string_view key) {
  stored.Delete(key);
  ScheduleSave();
}
void DeleteAll() {
  stored.Clear();
  ScheduleSave();
}
std::string TrySaveOnce(std::string_view key, std::string_view value) {
  return stored.TrySaveOnce(key, value);
}
void Save() {
  const bool good = stored.Save();
  waiting = !hidden.Save() || !good;
  if (waiting) first_change = last_change = clock::RealNow() + kLongest;
}

}  // namespace settings

namespace secrets {

std::string Get(std::string_view key) {
  ChooseRingOnce();
  return (ring ? in_ring : hidden.entries).Get(key);
}

bool Set(std::string_view key, std::string_view value) {
  ChooseRingOnce();
  if (!ring) return Hide(key, value);
  if (in_ring.Get(key) == value) return true;
  in_ring.insert_or_assign(std::string(key), std::string(value));
  hidden.Set(key, value);  // an empty value is stored as a pending deletion
  const bool good = SaveSecretsOrScheduleRetry();
  ring->QueueSave(std::string(key), std::string(value));
  return good;
}

void Delete(std::string_view key) { Set(key, ""); }

void DeleteIfEqual(std::string_view key, std::string_view value) {
  ChooseRingOnce();
  if (value.empty()) return;
  bool done = hidden.DeleteIfEqualThenTrySave(key, value);
  if (ring) {
    if (in_ring.Get(key) == value) in_ring.erase(std::string(key));
    if (!hidden.entries.Has(key)) hidden.Set(key, "");  // until it is deleted from the key ring
    done = hidden.Save();
    ring->QueueDeleteIfEqual(std::string(key), std::string(value));
  }
  if (!done) ScheduleSave();
}

void BeforeFirstUse(std::function<void()> now) { decide = std::move(now); }

void UseAndFillRing(std::shared_ptr<Ring> new_ring, Map<std::string> ring_content) {
  ring = std::move(new_ring);
  in_ring = std::move(ring_content);
  for (auto& [key, value] : Map<std::string>(hidden.entries)) {
    in_ring[key] = value;
    ring->QueueSave(key, value);
  }
}

void DeleteFileCopyIfEqual(const std::string& key, const std::string& value) {
  if (hidden.entries.Get(key) == value) Hide(key, "");
}

void CopyMissingToFile(const Map<std::string>& ring_content) {
  for (auto& [key, value] : ring_content)
    if (!hidden.entries.Has(key)) hidden.Set(key, value);
  SaveSecretsOrScheduleRetry();
}

}  // namespace secrets

}  // namespace engine
