// The keys of guest accounts: they can't be guessed, are sent only to their server, and aren't
// lost.
#include "services/login_keys.h"

#include <regex>
#include <set>

#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "harness/basic.h"
#include "services/common.h"

namespace ostravel {
namespace {

// The guest's key and the token's name for a server with this address.
std::string For(const std::string& files) {
  LoginKeys::ChooseServer(files);
  return LoginKeys::GuestKey() + " " + LoginKeys::TokenSecretName();
}

}  // namespace

TEST(Keys, CantBeGuessed) {
  std::set<std::string> keys;
  for (int i = 0; i < 100; i++) {
    random::Seed(1);
    keys.insert(Common::GetUUID());
  }
  EXPECT_EQ(keys.size(), 100u);
  const std::regex form("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}");
  for (const auto& key : keys) EXPECT_TRUE(std::regex_match(key, form)) << key;
}

TEST(Keys, BelongToTheirServer) {
  const std::string folder = harness::Scratch();
  settings::Open(folder);
  const std::string home = For("");
  EXPECT_EQ(For("http://127.0.0.1:8080/"), home);
  settings::Open(folder);  // restarts the game
  std::set<std::string> guests;
  for (const char* files : {"", "https://a.org/", "https://b.org/"})
    guests.insert(For(files).substr(0, 36));
  EXPECT_EQ(guests.size(), 3u);
  EXPECT_EQ(For("https://A.org:8443/x/"), For("https://a.org/"));
  EXPECT_TRUE(For("https://a.org/").ends_with(" auth_token_a.org"));
  EXPECT_EQ(For(""), home);
  settings::Open("");
}

// Earlier versions used one key for all servers, and the player may have a kingdom on each.
TEST(Keys, OfEarlierVersionsStillWork) {
  const std::string folder = harness::Scratch();
  settings::Open(folder);
  settings::SetText("ck_guest_uid", "old");
  for (int start = 0; start < 2; start++) {
    EXPECT_EQ(For("https://a.org/"), "old auth_token_a.org");
    EXPECT_EQ(For(""), "old auth_token");
    settings::Open(folder);
  }
  settings::Open("");
}

}  // namespace ostravel
