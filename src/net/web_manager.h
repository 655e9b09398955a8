// Plain HTTP outside the game's protocol: version and table files, pictures, downloads.
#pragma once

#include "engine/assets/bundle.h"
#include "engine/draw/picture.h"
#include "state/forward.h"

namespace engine {
struct HttpReply;
}

namespace ostravel {

// Each function returns at once and calls `done` later, once. Cookies are sent only to the host
// that set them.
class WebManager : public Component {
 public:
  // Texts that begin with "ERROR:" name the reason for a failure.
  using TextHandler = std::function<void(const std::string& text)>;
  void Get(const std::string& url, TextHandler done);
  void Post(const std::string& url, const std::string& param, TextHandler done = {});
  // Asks the developers' server, if the setting "developer_server" names it.
  void Call(const std::string& action, TextHandler done, const std::string& json);
  // Passes "SUCCESS" once the file is in the client's download folder.
  void Download(const std::string& url, const std::string& path, TextHandler done);
  static std::string DownloadFolder();

  // `most`: the largest size in bytes.
  void Bytes(const std::string& url, std::function<void(const HttpReply&)> done,
             size_t most = 64 << 20);
  // Accepts PNG and JPEG of a moderate size, and scales them down if a side is longer than
  // `longest`. The token is sent only to the game server.
  void LoadTexture(const std::string& url, std::function<void(const Ref<Texture>&)> done,
                   bool auth = false, int longest = 0);
  // Downloads each version of a bundle once. Passes null if the download failed or the CRC was
  // wrong.
  using BundleHandler = std::function<void(const std::string& name, const Ref<Files>& bundle)>;
  void LoadBundle(const std::string& url, uint32_t version, uint32_t crc, BundleHandler done);

 private:
  Sequence CallWhenLoadedOrFailed(std::string name, Ref<BundleCache::Load> load,
                                  BundleHandler done);
};

}  // namespace ostravel
