#include "engine/core/settings.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <filesystem>
#include <fstream>

#include "engine/core/log.h"

namespace engine {
namespace {

std::string Escaped(std::string_view text, bool key) {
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

// A line "key=value" for each entry. A new version replaces the old one in one step, so that a
// crash at any moment leaves a whole file.
class File {
 public:
  void Open(const std::string& path) {
    path_ = path;
    entries.clear();
    std::ifstream in(path, std::ios::binary);
    for (std::string line; !path.empty() && std::getline(in, line);) Read(line);
  }

  void Set(std::string_view key, std::string_view value) {
    auto it = entries.find(key);
    if (it != entries.end() && it->second == value) return;
    entries.insert_or_assign(std::string(key), std::string(value));
    Write();
  }

  void Delete(std::string_view key) {
    auto it = entries.find(key);
    if (it == entries.end()) return;
    entries.erase(it);
    Write();
  }

  void Clear() {
    if (entries.empty()) return;
    entries.clear();
    Write();
  }

  Map<std::string> entries;

 private:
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

  void Write() {
    if (path_.empty()) return;
    std::string text;
    for (auto& [key, value] : entries)
      text += Escaped(key, true) + "=" + Escaped(value, false) + "\n";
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
    if (!good || rename(fresh.c_str(), path_.c_str()) != 0)
      log::Warning("settings could not be written to " + path_);
  }

  std::string path_;
};

File stored, hidden;
std::string home;
std::shared_ptr<secrets::Ring> ring;
Map<std::string> in_ring;
std::function<void()> decide;

void Decide() {
  if (auto now = std::exchange(decide, nullptr)) now();
}

template <class T>
T Number(std::string_view key, T otherwise) {
  auto it = stored.entries.find(key);
  if (it == stored.entries.end()) return otherwise;
  const std::string& text = it->second;
  T value{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

template <class T>
void SetNumber(std::string_view key, T value) {
  char text[64];
  stored.Set(key, {text, size_t(std::to_chars(text, text + sizeof text, value).ptr - text)});
}

}  // namespace

namespace settings {

void Open(const std::string& folder) {
  home = folder;
  ring = nullptr;
  in_ring.clear();
  std::error_code error;
  if (!folder.empty() && std::filesystem::create_directories(folder, error))
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, error);
  stored.Open(folder.empty() ? "" : folder + "/settings");
  hidden.Open(folder.empty() ? "" : folder + "/secrets");
}

const std::string& Folder() { return home; }
std::string GetText(std::string_view key, std::string_view otherwise) {
  return Has(key) ? stored.entries.Get(key) : std::string(otherwise);
}
int GetInt(std::string_view key, int otherwise) { return Number(key, otherwise); }
float GetFloat(std::string_view key, float otherwise) { return Number(key, otherwise); }
bool Has(std::string_view key) { return stored.entries.Has(key); }
void SetText(std::string_view key, std::string_view value) { stored.Set(key, value); }
void SetInt(std::string_view key, int value) { SetNumber(key, value); }
void SetFloat(std::string_view key, float value) { SetNumber(key, value); }
void Delete(std::string_view key) { stored.Delete(key); }
void DeleteAll() { stored.Clear(); }

}  // namespace settings

namespace secrets {

std::string Get(std::string_view key) {
  Decide();
  return (ring ? in_ring : hidden.entries).Get(key);
}

void Set(std::string_view key, std::string_view value) {
  Decide();
  if (!ring) return value.empty() ? hidden.Delete(key) : hidden.Set(key, value);
  if (in_ring.Get(key) == value) return;
  in_ring.insert_or_assign(std::string(key), std::string(value));
  hidden.Set(key, value);
  ring->Save(std::string(key), std::string(value));
}

void Delete(std::string_view key) { Set(key, ""); }

void BeforeFirstUse(std::function<void()> now) { decide = std::move(now); }

void Use(std::shared_ptr<Ring> now, Map<std::string> content) {
  ring = std::move(now);
  in_ring = std::move(content);
  for (auto& [key, value] : Map<std::string>(hidden.entries)) {
    in_ring[key] = value;
    ring->Save(key, value);
  }
}

void Kept(const std::string& key, const std::string& value) {
  if (hidden.entries.Get(key) == value) hidden.Delete(key);
}

}  // namespace secrets

}  // namespace engine
