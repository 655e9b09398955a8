#include "harness/basic.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/core/log.h"
#include "harness/ready.h"
#include "harness/source.h"

// Fontconfig's thread may still run when a short test ends, and newer drivers leak a few bytes of
// their cache.
extern "C" __attribute__((weak)) const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libgallium";
}

namespace harness {
namespace {

std::vector<std::string> expected, allowed;
std::vector<std::string> surprises;
std::filesystem::path scratch;
int folders = 0;

void OnLog(engine::LogLevel level, const std::string& text, const std::string& where) {
  if (level != engine::LogLevel::kError) return;
  std::string line = where.empty() ? text : where + ": " + text;
  for (size_t i = 0; i < expected.size(); i++)
    if (line.find(expected[i]) != std::string::npos) {
      expected.erase(expected.begin() + long(i));
      return;
    }
  for (const std::string& part : allowed)
    if (line.find(part) != std::string::npos) return;
  surprises.push_back(line);
}

class Watch : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    expected.clear();
    allowed.clear();
    surprises.clear();
  }
  void OnTestEnd(const testing::TestInfo&) override {
    for (const std::string& line : surprises) ADD_FAILURE() << "logged failure: " << line;
    for (const std::string& part : expected) ADD_FAILURE() << "no logged failure with: " << part;
  }
};

}  // namespace

void ExpectFailure(std::string part) { expected.push_back(std::move(part)); }

void AllowFailure(std::string part) { allowed.push_back(std::move(part)); }

bool Failed() { return !surprises.empty(); }

std::string Scratch() {
  if (scratch.empty())
    scratch =
        std::filesystem::temp_directory_path() / ("ostravel_test_" + std::to_string(getpid()));
  auto folder = scratch / std::to_string(folders++);
  std::filesystem::create_directories(folder);
  return folder.string();
}

std::string ReadSource(const std::string& path) {
  std::ifstream file(Source(path), std::ios::binary);
  EXPECT_TRUE(file.good()) << path;
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

}  // namespace harness

int main(int argc, char** argv) {
  // SDL must not catch signals, so that Ctrl+C ends the test.
  setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
  testing::InitGoogleTest(&argc, argv);
  engine::log::AddHook(harness::OnLog);
  testing::UnitTest::GetInstance()->listeners().Append(new harness::Watch);
  int result = RUN_ALL_TESTS();
  if (!harness::scratch.empty()) std::filesystem::remove_all(harness::scratch);
  return result;
}
