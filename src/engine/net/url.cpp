#include <arpa/inet.h>
#include <curl/curl.h>
#include <ifaddrs.h>
#include <net/if.h>

#include "engine/net/http.h"

namespace engine {

std::string UrlEncode(std::string_view text) {
  std::string out;
  for (char c : text) {
    if (isalnum(uint8_t(c)) || c == '-' || c == '_' || c == '.' || c == '~') {
      out += c;
    } else {
      out += '%';
      out += "0123456789ABCDEF"[uint8_t(c) >> 4];
      out += "0123456789ABCDEF"[c & 15];
    }
  }
  return out;
}

std::optional<Url> Url::Parse(std::string_view text) {
  // Refuses backslashes: browsers read them as slashes, which would give another host than the one
  // checked here.
  bool clean = std::none_of(text.begin(), text.end(), [](char c) {
    return uint8_t(c) <= ' ' || c == 127 || c == '\\' || c == '"' || c == '<' || c == '>';
  });
  if (!clean) return std::nullopt;
  std::unique_ptr<CURLU, void (*)(CURLU*)> parsed(curl_url(), curl_url_cleanup);
  if (curl_url_set(parsed.get(), CURLUPART_URL, std::string(text).c_str(),
                   CURLU_NON_SUPPORT_SCHEME))
    return std::nullopt;
  auto part = [&](CURLUPart which, unsigned flags = 0) {
    char* value = nullptr;
    curl_url_get(parsed.get(), which, &value, flags);
    std::string copy = value ? value : "";
    curl_free(value);
    return copy;
  };
  Url url{part(CURLUPART_SCHEME), part(CURLUPART_HOST), part(CURLUPART_PATH)};
  // Refuses user names, which only serve to disguise an address.
  if (url.host.empty() || !part(CURLUPART_USER).empty()) return std::nullopt;
  for (char& c : url.host) c = char(tolower(uint8_t(c)));  // capitals make no other host
  std::string query = part(CURLUPART_QUERY), fragment = part(CURLUPART_FRAGMENT);
  if (!query.empty()) url.path += "?" + query;
  if (!fragment.empty()) url.path += "#" + fragment;
  if (url.path.empty()) url.path = std::string(1, '/');
  url.port = std::atoi(part(CURLUPART_PORT, CURLU_DEFAULT_PORT).c_str());
  return url;
}

bool Url::IsLoopback() const {
  in_addr address;
  if (inet_pton(AF_INET, host.c_str(), &address) == 1) return ntohl(address.s_addr) >> 24 == 127;
  return host == "localhost" || host == "[::1]";
}

bool Url::MayRedirectTo(std::string_view other) const {
  const auto url = Parse(other);
  return scheme != "https" || (url && url->scheme == "https");
}

namespace {
std::optional<Reach> given_reach;
}

void SimulateNetworkReach(std::optional<Reach> reach) { given_reach = reach; }

Reach NetworkReach() {
  if (given_reach) return *given_reach;
  ifaddrs* all = nullptr;
  if (getifaddrs(&all)) return Reach::kLocal;
  Reach best = Reach::kNone;
  for (ifaddrs* i = all; i; i = i->ifa_next) {
    bool up = (i->ifa_flags & IFF_UP) && (i->ifa_flags & IFF_RUNNING);
    if (!up || (i->ifa_flags & IFF_LOOPBACK) || !i->ifa_addr) continue;
    if (i->ifa_addr->sa_family != AF_INET && i->ifa_addr->sa_family != AF_INET6) continue;
    std::string_view name = i->ifa_name;
    bool mobile = name.starts_with("ww") || name.starts_with("rmnet") || name.starts_with("ppp");
    best = std::max(best, mobile ? Reach::kMobile : Reach::kLocal);
  }
  freeifaddrs(all);
  return best;
}

}  // namespace engine
