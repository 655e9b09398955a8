#include "engine/host/host.h"

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/host/program.h"
#include "harness/basic.h"

namespace engine {

class DesktopHostTest : public testing::Test {
 protected:
  void SetUp() override {
    loop::Reset();
    host->open_links = false;
    host->on_call = [this](const std::string& operation, const std::string& text) {
      heard += operation + " " + text + "\n";
    };
    SetHost(host);
  }
  void TearDown() override { SetHost(nullptr); }
  std::string Ask(const std::string& command, const std::string& parameter = "") {
    heard.clear();
    TheHost().Call(command, parameter);
    EXPECT_EQ(heard, "") << "answers come later";
    loop::Frame(0.1);
    return heard;
  }
  std::shared_ptr<DesktopHost> host = std::make_shared<DesktopHost>();
  std::string heard;
};

TEST_F(DesktopHostTest, RepliesLikeAPhone) {
  EXPECT_EQ(Ask("system.init"), "InitApp desktop^^\n");
  EXPECT_EQ(Ask("system.prompt", "No network^Go on?^Yes^No^0"), "Response ok\n");
  EXPECT_EQ(Ask("playstore.check"), "Response \n");
  EXPECT_EQ(Ask("google.buy", "code^pack^gold"), "Response cancel\n") << "nobody was asked";
  EXPECT_EQ(Ask("google.login"), "Response desktop-" + Device::This().id + "\n");
  EXPECT_EQ(Ask("tracker.event", "x:{}"), "");
  EXPECT_EQ(Ask("system.copy", "kingdom 12"), "");
  EXPECT_EQ(Clipboard(), "kingdom 12");
  EXPECT_EQ(host->calls.back().command, "system.copy");
}

TEST_F(DesktopHostTest, ShowsDialogs) {
  std::string asked;
  std::function<void(int)> press;
  host->prompt = [&](std::string title, std::string text, List<std::string> buttons, auto done) {
    asked = title + "|" + text + "|" + buttons[0] + "|" + buttons[1];
    press = done;
  };
  EXPECT_EQ(Ask("system.space", "Room^Download?^Yes^No^500^/cache"), "");
  EXPECT_EQ(asked, "Room|Download?|Yes|No");
  press(0);
  loop::Frame(0.1);
  EXPECT_EQ(heard, "Response ok\n");
  Ask("system.space", "Room^Download?^Yes^No^500^/cache");
  press(1);
  EXPECT_TRUE(application::Quitting());

  EXPECT_EQ(Ask("klip.request", "key7"), "");
  SetHost(nullptr);
  host.reset();
  press(0);  // after the host was destroyed
}

TEST_F(DesktopHostTest, CopiesSharedTexts) {
  std::string said;
  host->prompt = [&](std::string title, std::string text, auto, auto) {
    said = title + "|" + text;
  };
  Ask("facebook.share", "page^Come^#game");
  EXPECT_EQ(said, "SHARE|copied");
  EXPECT_EQ(Clipboard(), "Come page #game");
}

TEST_F(DesktopHostTest, RepliesFromAScript) {
  host->Script("google.buy", "token1", 0.25);
  host->Script("google.buy", "FAIL^no_auth");
  EXPECT_EQ(Ask("google.buy"), "");
  EXPECT_EQ(Ask("google.buy"), "Response FAIL^no_auth\n");
  loop::Frame(0.1);
  EXPECT_EQ(heard, "Response FAIL^no_auth\nResponse token1\n");
}

TEST(Devices, ReportLanguageAndCountry) {
  const char* cases[][2] = {{"de_AT.UTF-8", "de AT German AUT"},
                            {"zh_TW", "zh TW Chinese TWN"},
                            {"C.UTF-8", "en US English USA"},
                            {"", "en US English USA"},
                            {"xx_QQ", "xx QQ xx QQ"}};
  Device d;
  for (auto [locale, expected] : cases) {
    d.SetLanguageAndCountry(locale);
    EXPECT_EQ(d.language + " " + d.country + " " + d.language_name + " " + d.country_name,
              expected);
  }
}

TEST(Links, OpenOnlyWebPages) {
  for (const char* bad : {"file:///etc/passwd", "javascript:alert(1)", "--help", "", "http://a b/",
                          "ftp://host/x", "https://"})
    EXPECT_FALSE(OpenLink(bad)) << bad;
}

// The installation's settings allow further schemes for wallet applications.
TEST(Links, ReachTheBrowserUnchanged) {
  const std::string folder = harness::Scratch(), path = std::getenv("PATH");
  std::ofstream(folder + "/xdg-open") << "#!/bin/sh\nprintf '%s|' \"$@\" > " << folder
                                      << "/new; mv " << folder << "/new " << folder << "/opened";
  std::filesystem::permissions(folder + "/xdg-open", std::filesystem::perms::owner_all);
  setenv("PATH", (folder + ":" + path).c_str(), 1);
  settings::Open("");
  auto opened = [&](const std::string& address) {
    if (!OpenLink(address)) return std::string("refused");
    for (int i = 0; i < 10000 && !std::filesystem::exists(folder + "/opened"); i++)
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    std::ifstream file(folder + "/opened");
    std::string text(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove(folder + "/opened");
    return text;
  };
  EXPECT_EQ(opened("https://example.org/?a=$(id)&b=';id"), "https://example.org/?a=$(id)&b=';id|");
  EXPECT_EQ(opened("wallet://sign?id=7"), "refused");
  settings::SetText("wallet_schemes", "klip wallet");
  EXPECT_EQ(opened("wallet://sign?id=7"), "wallet://sign?id=7|");
  EXPECT_EQ(opened("let://sign"), "refused");
  setenv("PATH", path.c_str(), 1);
}

TEST(Programs, GetTheirArgumentsUnchanged) {
  std::string printed;
  ASSERT_TRUE(StartProgram({"printf", "%s", "$HOME; `id` \"x\""},
                           [&](const std::string& output) { printed = output; }));
  for (int i = 0; i < 10000 && printed.empty(); i++) {
    loop::Frame(0.01);
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  EXPECT_EQ(printed, "$HOME; `id` \"x\"");
  EXPECT_FALSE(StartProgram({"no-such-program"}));
}

}  // namespace engine
