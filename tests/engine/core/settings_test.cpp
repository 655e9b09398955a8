#include "engine/core/settings.h"

#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "engine/core/loop.h"
#include "harness/basic.h"

namespace engine {

TEST(Settings, AreSaved) {
  std::string folder = harness::Scratch() + "/new";
  settings::Open(folder);
  std::string odd = "two\nlines = \\n and \\";
  settings::SetText("a=b\\", odd);
  settings::SetInt("level", -12);
  settings::SetFloat("volume", 0.1f);
  settings::SetText("empty", "");
  settings::SetText("gone", "x");
  settings::Delete("gone");
  std::ofstream(folder + "/settings.new") << "half a fi";  // as after a crash while writing

  settings::Open(folder);
  EXPECT_EQ(settings::GetText("a=b\\"), odd);
  EXPECT_EQ(settings::GetInt("level"), -12);
  EXPECT_EQ(settings::GetFloat("volume"), 0.1f);
  EXPECT_TRUE(settings::Has("empty"));
  EXPECT_EQ(settings::GetText("empty", "otherwise"), "");
  EXPECT_FALSE(settings::Has("gone"));
  EXPECT_EQ(settings::GetInt("a=b\\", 7), 7) << "no number";
  for (const char* none : {"nan", "-inf", "1e99", "0.5x", ""}) {
    settings::SetText("volume", none);
    EXPECT_EQ(settings::GetFloat("volume", 7), 7) << none;
  }
  settings::DeleteAll();
  settings::Open(folder);
  EXPECT_FALSE(settings::Has("level"));
}

TEST(Settings, AreWrittenOnceForQuickChanges) {
  std::string folder = harness::Scratch(), file = folder + "/settings";
  chmod(folder.c_str(), 0755);
  settings::Open(folder);
  auto written = [&] { return std::filesystem::exists(file); };
  for (int i = 0; i < 20; i++) {  // as when the volume is dragged
    settings::SetInt("volume", i);
    loop::Frame(0.1);
  }
  EXPECT_FALSE(written());
  for (int i = 0; i < 6; i++) loop::Frame(0.1);
  EXPECT_TRUE(written());
  for (auto leave : {+[] { application::OnPause(true); }, +[] { application::OnQuit(); }}) {
    std::filesystem::remove(file);
    settings::SetInt("volume", settings::GetInt("volume") + 1);
    leave();
    EXPECT_TRUE(written());
  }
  struct stat mode;
  ASSERT_EQ(stat(folder.c_str(), &mode), 0);
  EXPECT_EQ(mode.st_mode & 0777, 0700u) << "the folder is the player's alone";
  settings::Open("");
}

// Another process of the game adds a line to the same file.
TEST(Settings, OfTwoProcessesAreMerged) {
  std::string folder = harness::Scratch();
  settings::Open(folder);
  settings::SetInt("volume", 1);
  settings::SetInt("effects", 1);
  settings::Save();
  std::ofstream(folder + "/settings") << "guest=theirs\nvolume=2\neffects=2\n";
  EXPECT_EQ(settings::TrySaveOnce("guest", "mine"), "theirs");
  EXPECT_EQ(settings::TrySaveOnce("other", "mine"), "mine");
  settings::SetInt("volume", 3);
  std::ofstream(folder + "/settings", std::ios::app) << "late=1\n";
  settings::Open(folder);
  EXPECT_EQ(settings::GetText("guest"), "theirs");
  EXPECT_EQ(settings::GetText("other"), "mine");
  EXPECT_EQ(settings::GetInt("volume"), 3);
  EXPECT_EQ(settings::GetInt("effects"), 2);
  EXPECT_EQ(settings::GetInt("late"), 1);
  settings::Open("");
}

// Another process has just logged in to the same account, which ended this session.
TEST(Secrets, DontDeleteNewerOnes) {
  std::string folder = harness::Scratch();
  settings::Open(folder);
  for (const char* key : {"old", "newer"}) secrets::Set(key, "mine");
  std::ofstream(folder + "/secrets") << "old=mine\nnewer=theirs\n";
  for (const char* key : {"old", "newer"}) secrets::DeleteIfEqual(key, "mine");
  settings::Open(folder);
  EXPECT_EQ(secrets::Get("old"), "");
  EXPECT_EQ(secrets::Get("newer"), "theirs");
  settings::Open("");
}

TEST(Secrets, OfAnotherFolderAddOnlyMissingOnes) {
  settings::Open(harness::Scratch());
  secrets::Set("token", "mine");
  secrets::CopyMissingToFile({{"token", "theirs"}, {"purchase", "theirs"}});
  EXPECT_EQ(secrets::Get("token"), "mine");
  EXPECT_EQ(secrets::Get("purchase"), "theirs");
  settings::Open("");
}

TEST(Settings, AreSavedWhenTheDiskHasSpaceAgain) {
  std::string folder = harness::Scratch();
  settings::Open(folder);
  const std::string blocked = folder + "/settings.new/x";  // simulates a full disk
  std::filesystem::create_directories(blocked);
  settings::SetInt("level", 3);
  for (int i = 0; i < 10; i++) loop::Frame(0.1);
  EXPECT_EQ(settings::GetInt("level"), 3);
  EXPECT_EQ(settings::TrySaveOnce("guest", "lost"), "") << "nobody builds on it";
  std::filesystem::remove_all(folder + "/settings.new");
  for (int i = 0; i < 70; i++) loop::Frame(0.1);
  EXPECT_TRUE(std::filesystem::exists(folder + "/settings"));
  settings::Open(folder);
  EXPECT_EQ(settings::GetInt("level"), 3);
  settings::Open("");
}

TEST(Settings, ThatCantBeReadAreBackedUp) {
  const std::string folder = harness::Scratch(), file = folder + "/settings";
  auto spoil = [&] {
    std::filesystem::remove(file);
    std::filesystem::create_directory(file);  // can be opened, but not read
  };
  spoil();
  settings::Open(folder);
  EXPECT_EQ(settings::TrySaveOnce("guest", "mine"), "mine");
  EXPECT_TRUE(std::filesystem::is_directory(file + ".old"));
  spoil();
  settings::SetInt("volume", 2);
  settings::Open(folder);
  EXPECT_EQ(settings::GetInt("volume"), 2);
  EXPECT_EQ(settings::GetText("guest"), "mine") << "the game still knew it";
  settings::Open("");
}

TEST(Secrets, AreInAPrivateFileWithoutAKeyRing) {
  struct Ring : secrets::Ring {
    Map<std::string> saved;
    void QueueSave(const std::string& key, const std::string& value) override {
      saved[key] = value;
    }
    void QueueDeleteIfEqual(const std::string& key, const std::string& value) override {
      if (saved[key] == value) saved[key] = "";
    }
  };
  std::string folder = harness::Scratch();
  settings::Open(folder);
  secrets::Set("token", "t1");
  struct stat file;
  ASSERT_EQ(stat((folder + "/secrets").c_str(), &file), 0);
  EXPECT_EQ(file.st_mode & 0777, 0600u);
  settings::Open(folder);
  EXPECT_EQ(secrets::Get("token"), "t1");

  auto ring = std::make_shared<Ring>();
  ring->saved = {{"key", "k"}};
  secrets::UseAndFillRing(ring, {{"token", "old"}, {"key", "k"}});
  EXPECT_EQ(secrets::Get("token"), "t1") << "the file was written later";
  EXPECT_EQ(secrets::Get("key"), "k");
  secrets::DeleteIfEqual("key", "k");
  EXPECT_EQ(ring->saved, (Map<std::string>{{"key", ""}, {"token", "t1"}}));
  settings::Open(folder);
  EXPECT_EQ(secrets::Get("token"), "t1") << "the ring failed before it was done";

  secrets::UseAndFillRing(ring, {{"key", "k"}});
  EXPECT_EQ(secrets::Get("key"), "") << "still to be deleted";
  for (auto& [key, value] : ring->saved) secrets::DeleteFileCopyIfEqual(key, value);
  EXPECT_EQ(secrets::Get("token"), "t1");
  settings::Open(folder);
  EXPECT_EQ(secrets::Get("token"), "") << "nothing stays behind in the file";
  settings::Open("");
}

}  // namespace engine
