// Stored settings: the changes of a moment are written together and safely, and two games that run
// at the same time take in what the other wrote. Secrets go to the protected store.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/ref.h"

namespace engine {

namespace settings {
// Tests give a fresh folder; with "" settings stay in memory only.
void Open(const std::string& folder);
const std::string& Folder();
bool IsEmpty();  // nobody has played in this folder
std::string GetText(std::string_view key, std::string_view otherwise = "");
int GetInt(std::string_view key, int otherwise = 0);
float GetFloat(std::string_view key, float otherwise = 0);
bool Has(std::string_view key);
void SetText(std::string_view key, std::string_view value);
void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void Delete(std::string_view key);
void DeleteAll();
// Stores the value at once, unless this game or another that runs has set one already. Returns the
// value that holds now; "" when it can't be stored.
std::string SetOnce(std::string_view key, std::string_view value);
void Save();  // now: before the program ends
}  // namespace settings

// Tokens and keys: the system's key ring, or an owner-only file beside the settings where there is
// none.
namespace secrets {
std::string Get(std::string_view key);
// False when it isn't stored yet, as on a full disk. That is tried again.
bool Set(std::string_view key, std::string_view value);
void Delete(std::string_view key);
// Deletes the secret only if it still has this value: a login that ends leaves alone what another
// game has stored since.
void DeleteIfEqual(std::string_view key, std::string_view value);

// A key ring. The game reads the whole ring once, so that no look-up waits for it later.
class Ring {
 public:
  virtual ~Ring() = default;
  // Never blocks. An empty value deletes. Once the ring has saved the secret, it calls Kept on the
  // main loop; until then the file keeps the secret, so that a ring that fails loses none.
  virtual void Save(const std::string& key, const std::string& value) = 0;
  virtual void DeleteIfEqual(const std::string& key, const std::string& value) = 0;
};
// Called once, before the first use of a secret: the moment to call Use.
void BeforeFirstUse(std::function<void()> decide);
// From now on secrets go into this ring, also those that only the file holds.
void SetRing(std::shared_ptr<Ring> ring, Map<std::string> content);
void OnSaved(const std::string& key, const std::string& value);
// Takes over those secrets that the file lacks.
void ImportMissing(const Map<std::string>& others);
}  // namespace secrets

}  // namespace engine
