// Stored settings. Changes are written together after a moment, and merged with those of another
// running game. Secrets are in a protected store.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/ref.h"

namespace engine {

namespace settings {
// Opens the folder with the settings. With "", they are only kept in memory.
void Open(const std::string& folder);
const std::string& Folder();
bool IsEmpty();  // nobody has played with this folder
std::string GetText(std::string_view key, std::string_view otherwise = "");
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
bool Has(std::string_view key);
void SetText(std::string_view key, std::string_view value);
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void Delete(std::string_view key);
void DeleteAll();
// Stores the value, unless there is one already, maybe from another running game. Returns the valid
// value, or "" if it couldn't be stored.
std::string TrySaveOnce(std::string_view key, std::string_view value);
void Save();  // at once, before the program ends
}  // namespace settings

// Tokens and keys, in the system's key ring or, without one, in a file beside the settings that
// only its owner can read.
namespace secrets {
std::string Get(std::string_view key);
// False if it couldn't be stored yet, as on a full disk. Saving is retried.
bool Set(std::string_view key, std::string_view value);
void Delete(std::string_view key);
// Deletes the secret only if it still has this value: another running game may have stored a new
// one.
void DeleteIfEqual(std::string_view key, std::string_view value);

// A key ring. The game reads all of it once, so that later look-ups never block.
class Ring {
 public:
  virtual ~Ring() = default;
  // Must not block. An empty value deletes the entry. Once it is saved, the ring calls
  // DeleteFileCopyIfEqual on the main loop; until then the secret is also kept in the file, in case
  // the ring fails.
  virtual void QueueSave(const std::string& key, const std::string& value) = 0;
  virtual void QueueDeleteIfEqual(const std::string& key, const std::string& value) = 0;
};
// Called once, before the first access to a secret, to choose a key ring with UseAndFillRing.
void BeforeFirstUse(std::function<void()> decide);
// Stores secrets in this ring from now on, including those that are only in the file.
void UseAndFillRing(std::shared_ptr<Ring> new_ring, Map<std::string> ring_content);
void DeleteFileCopyIfEqual(const std::string& key, const std::string& value);
// Adds those secrets of a key ring that the file lacks.
void CopyMissingToFile(const Map<std::string>& ring_content);
}  // namespace secrets

}  // namespace engine
