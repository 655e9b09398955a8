// The desktop's key ring. Calls may take long or ask the player for a password, so they run on
// separate threads.
#include <libsecret/secret.h>

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/host.h"

namespace engine {
namespace {

const SecretSchema* Schema() {
  static const SecretSchema schema = [] {
    SecretSchema s{};
    s.name = "ostravel.client";
    s.attributes[0] = {"key", SECRET_SCHEMA_ATTRIBUTE_STRING};
    return s;
  }();
  return &schema;
}

struct Answer {
  std::mutex mutex;
  std::condition_variable changed;
  bool done = false;
  bool usable = false;
  Map<std::string> content;
};

// Reads all secrets of the game. True if the key ring is unlocked. Never opens a password prompt.
bool ReadRing(Map<std::string>& content) {
  auto flags = SecretServiceFlags(SECRET_SERVICE_OPEN_SESSION | SECRET_SERVICE_LOAD_COLLECTIONS);
  SecretService* service = secret_service_get_sync(flags, nullptr, nullptr);
  if (!service) return false;
  SecretCollection* ring = secret_collection_for_alias_sync(
      service, SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, nullptr, nullptr);
  bool open = ring && !secret_collection_get_locked(ring);
  if (open) {
    GHashTable* any = g_hash_table_new(g_str_hash, g_str_equal);
    auto search = SecretSearchFlags(SECRET_SEARCH_ALL | SECRET_SEARCH_LOAD_SECRETS);
    GError* error = nullptr;
    GList* items = secret_service_search_sync(service, Schema(), any, search, nullptr, &error);
    open = !error;
    g_clear_error(&error);
    for (GList* i = items; i; i = i->next) {
      auto* item = static_cast<SecretItem*>(i->data);
      GHashTable* attributes = secret_item_get_attributes(item);
      auto* key = static_cast<const char*>(g_hash_table_lookup(attributes, "key"));
      SecretValue* value = secret_item_get_secret(item);
      const char* text = value ? secret_value_get_text(value) : nullptr;
      if (key && text) content[key] = text;
      if (value) secret_value_unref(value);
      g_hash_table_unref(attributes);
    }
    g_list_free_full(items, g_object_unref);
    g_hash_table_unref(any);
  }
  if (ring) g_object_unref(ring);
  g_object_unref(service);
  return open;
}

class KeyRing : public secrets::Ring {
 public:
  KeyRing() {
    std::thread([queue = queue_] { RunWriter(*queue); }).detach();
  }
  void QueueSave(const std::string& key, const std::string& value) override {
    Enqueue({key, value, ""});
  }
  void QueueDeleteIfEqual(const std::string& key, const std::string& value) override {
    Enqueue({key, "", value});
  }

 private:
  struct Change {
    std::string key, value, old;  // `old`: delete only this value, if it is set
  };
  struct Queue {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<Change> waiting;
  };

  void Enqueue(Change change) {
    std::lock_guard lock(queue_->mutex);
    queue_->waiting.push_back(std::move(change));
    queue_->changed.notify_one();
  }

  static bool IsStored(const std::string& key, const std::string& value) {
    char* text =
        secret_password_lookup_sync(Schema(), nullptr, nullptr, "key", key.c_str(), nullptr);
    const bool same = text && text == value;
    secret_password_free(text);
    return same;
  }

  static bool StoreOrDelete(const std::string& key, const std::string& value) {
    GError* error = nullptr;
    if (value.empty())
      secret_password_clear_sync(Schema(), nullptr, &error, "key", key.c_str(), nullptr);
    else
      secret_password_store_sync(Schema(), SECRET_COLLECTION_DEFAULT, ("Ostravel " + key).c_str(),
                                 value.c_str(), nullptr, &error, "key", key.c_str(), nullptr);
    bool good = !error;
    g_clear_error(&error);
    return good;
  }

  // Runs until the game ends. Secrets that aren't written by then stay in the file.
  [[noreturn]] static void RunWriter(Queue& queue) {
    while (true) {
      std::unique_lock lock(queue.mutex);
      queue.changed.wait(lock, [&] { return !queue.waiting.empty(); });
      auto [key, value, old] = queue.waiting.front();
      queue.waiting.pop_front();
      lock.unlock();
      if ((!old.empty() && !IsStored(key, old)) || StoreOrDelete(key, value))
        loop::Post([key = key, value = value] { secrets::DeleteFileCopyIfEqual(key, value); });
      else
        loop::Post([] { log::Warning("the key ring refused a secret; it stays in the file"); });
    }
  }

  std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();
};

// Passes on the ring's content, before the first access to a secret.
void ReadRingBeforeFirstUse(
    std::function<void(const Map<std::string>& content)> at_first_use_if_usable) {
  using std::chrono::steady_clock;
  auto answer = std::make_shared<Answer>();
  std::thread([answer] {
    Map<std::string> content;
    bool usable = ReadRing(content);
    std::lock_guard lock(answer->mutex);
    answer->usable = usable;
    answer->content = std::move(content);
    answer->done = true;
    answer->changed.notify_one();
  }).detach();
  auto latest = steady_clock::now() + std::chrono::milliseconds(500);
  secrets::BeforeFirstUse([answer, latest, at_first_use_if_usable] {
    std::unique_lock lock(answer->mutex);
    answer->changed.wait_until(lock, latest, [&] { return answer->done; });
    if (answer->usable) at_first_use_if_usable(answer->content);
  });
}

}  // namespace

void UseKeyRingIfUnlocked() {
  ReadRingBeforeFirstUse(
      [](const auto& content) { secrets::UseAndFillRing(std::make_shared<KeyRing>(), content); });
}

void CopyKeyRingToFileOnce() {
  constexpr const char* kCopied = "key_ring_copied";
  if (settings::IsEmpty()) settings::SetInt(kCopied, 1);  // a new player has nothing to copy
  if (settings::Has(kCopied)) return;
  ReadRingBeforeFirstUse([](const auto& content) {
    secrets::CopyMissingToFile(content);
    settings::SetInt(kCopied, 1);
  });
}

}  // namespace engine
