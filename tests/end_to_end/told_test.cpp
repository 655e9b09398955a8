// Plays commands from a file or pipe, and prints what is on screen. The clock stands still between
// commands, so a feature can be tried without a window. `Do` has all commands, and CONTRIBUTING.md
// an example.
#include <cmath>
#include <fstream>
#include <iostream>
#include <sstream>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/ui/widgets.h"
#include "field/field_control.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "ui/ui.h"

namespace ostravel {

using harness::Play;

namespace {

bool InView(const Node* node) {
  const Vec2 at = node->WorldRect().center(), half = Screen::Units() / 2;
  return std::abs(at.x) < half.x && std::abs(at.y) < half.y;
}

std::string WindowOf(const Node* node) {
  while (node->parent() && !node->Get<UI>()) node = node->parent();
  return node->name;
}

class Told {
 public:
  Told() { Start({}); }

  // Returns false for an unknown command.
  bool Do(const std::string& word, std::istringstream& rest) {
    if (word == "start")
      Start(std::move(rest));
    else if (word == "login")
      Say(play_->ToTitle() && play_->LogIn());
    else if (word == "see")
      See(Word(rest));
    else if (word == "tap")
      Tap(Rest(rest), 0.05);
    else if (word == "hold")
      Tap(Rest(rest), 1);
    else if (word == "press")  // holds until `release`
      Tap(Rest(rest), 1, true);
    else if (word == "release")
      pointer::QueueRelease(0, held_), play_->For(0.6);
    else if (word == "type")
      Type(rest);
    else if (word == "drag")
      Drag(rest);
    else if (word == "back")
      application::Back(), play_->For(0.5);
    else if (word == "building")
      Visit("objBuilding_" + Word(rest));
    else if (word == "cell")
      GoTo(rest);
    else if (word == "wait")
      play_->For(Number(rest));
    else if (word == "later")
      play_->Later(Number(rest));
    else if (word == "picture")
      play_->Picture(Word(rest));
    else if (word == "tell")
      Tell(rest);
    else
      return false;
    return true;
  }

 private:
  static std::string Word(std::istringstream& rest) {
    std::string word;
    rest >> word;
    return word;
  }
  static std::string Rest(std::istringstream& rest) {
    std::string all;
    std::getline(rest >> std::ws, all);
    return all;
  }
  static double Number(std::istringstream& rest) {
    double number = 0;
    rest >> number;
    return number;
  }
  static void Say(bool done) { std::cout << (done ? "done" : "NOT DONE") << "\n"; }

  // Starts with an earlier player if the folder has one. "start de 1440" uses German on a tablet,
  // with a screen of 1440 by 1080.
  void Start(std::istringstream rest) {
    Play::Options options;
    if (play_) options.folder = play_->folder();
    if (const std::string language = Word(rest); !language.empty()) options.language = language;
    if (const double width = Number(rest); width > 0) options.width = int(width);
    play_.reset();
    play_ = std::make_unique<Play>(options);
    Say(play_->Until([&] { return play_->Sees("UITitle") || play_->Sees("PanelTop"); }, 60));
  }

  // Prints all texts, and a number for each node that takes taps; of the whole screen or below one
  // node.
  void See(const std::string& below) {
    targets_.clear();
    std::string window;
    std::vector<Node*> roots = Scenes::Roots();
    if (!below.empty()) roots = {play_->Find(below)};
    for (Node* root : roots) {
      if (!root || !root->ActiveInTree()) continue;
      root->WalkHereAndBelow(false, [&](Node* node) {
        auto* taker = node->Get<Touchable>();
        auto* text = node->Get<Text>();
        const bool taken = taker && taker->ActiveAndEnabled() && IsFree(node);
        if (!InView(node) || (!taken && (!text || text->text().empty() || IsCovered(node))))
          return true;
        if (const std::string in = WindowOf(node); in != window)
          std::cout << "-- " << (window = in) << "\n";
        if (taken) {
          targets_.push_back(node);
          std::cout << "#" << targets_.size() << " ";
        }
        std::cout << node->name;
        if (text) std::cout << ": " << text->text();
        if (auto* field = node->Get<Input>()) std::cout << " [" << field->text() << "]";
        if (auto* button = node->Get<Button>(); button && !button->interactable)
          std::cout << " (off)";
        std::cout << "\n";
        return true;
      });
    }
  }
  static Node* Under(const Node* node) {
    const auto under = pointer::Under(Screen::ToPixels(node->WorldRect().center()));
    return under.empty() ? nullptr : under[0].get();
  }
  static bool IsFree(const Node* node) {
    const Node* top = Under(node);
    return top && top->IsSameOrBelow(node);
  }
  static bool IsCovered(const Node* node) {  // whether a window covers it
    const Node* top = Under(node);
    const auto* window = top ? top->HereOrAbove<Popup>() : nullptr;
    return window && window != node->HereOrAbove<Popup>();
  }

  static Node* ButtonOf(Node* text) {
    auto* button = text->HereOrAbove<Button>();
    return button ? button->node() : text;
  }
  // Finds "#12" of the last `see`, a node by its name, or a text.
  Node* Find(const std::string& what) {
    if (what.starts_with('#')) {
      const size_t number = size_t(std::atoi(what.c_str() + 1));
      return number > 0 && number <= targets_.size() ? targets_[number - 1].get() : nullptr;
    }
    if (Node* named = play_->Find(what)) return named;
    for (auto& text : FindAllActive<Text>())
      if (text->text() == what && InView(text->node()) && !IsCovered(text->node()))
        return ButtonOf(text->node());
    return nullptr;
  }
  void Tap(const std::string& what, double seconds, bool hold = false) {
    Node* node = Find(what);
    if (node) Press(Screen::ToPixels(node->WorldRect().center()), seconds, hold);
    Say(node);
  }
  void Press(Vec2 at, double seconds, bool hold = false) {
    pointer::QueuePress(0, held_ = at);
    play_->For(seconds);
    if (hold) return;
    pointer::QueueRelease(0, at);
    play_->For(0.6);
  }
  void Type(std::istringstream& rest) {
    Node* node = Find(Word(rest));
    auto* field = node ? node->HereOrBelow<Input>() : nullptr;
    if (field) {
      field->Focus();
      field->Select(0, field->text().size());
      field->Type(Rest(rest));
      field->FinishEditing();
      play_->For(0.3);
    }
    Say(field);
  }
  // from x, y by x, y, where 0, 0 is the middle of the screen
  void Drag(std::istringstream& rest) {
    const double x = Number(rest), y = Number(rest), right = Number(rest), up = Number(rest);
    constexpr int kSteps = 8;
    const auto on = [&](int step) {
      const double part = double(step) / kSteps;
      return Screen::ToPixels({float(x + right * part), float(y + up * part)});
    };
    pointer::QueuePress(0, on(0));
    for (int step = 1; step <= kSteps; step++) {
      play_->For(0.04);
      pointer::QueueMove(0, on(step));
    }
    play_->For(0.2);
    pointer::QueueRelease(0, on(kSteps));
    play_->For(0.6);
  }

  void Visit(const std::string& name) {
    Node* place = play_->Find(name);
    auto* building = place ? place->Get<objBuilding>() : nullptr;
    if (building) {
      KingdomControl::instance->ScreenMove(building, false);
      play_->For(1);
      Tap(name + "/imgBuilding", 0.05);
    } else {
      Say(false);
    }
  }
  void GoTo(std::istringstream& rest) {
    const float x = float(Number(rest)), y = float(Number(rest));
    if (!FieldControl::instance) return Say(false);
    FieldControl::instance->SetGrid({x, y});
    play_->For(1);
    Press(Screen::ToPixels({}), 0.05);
    Say(true);
  }
  void Tell(std::istringstream& rest) {
    const std::string hook = Word(rest), members = Rest(rest);
    const Json answer = play_->Tell(hook, members.empty() ? Json::Object() : Json::Parse(members));
    std::cout << answer.Serialize() << "\n";
  }

  std::unique_ptr<Play> play_;
  std::vector<Ptr<Node>> targets_;
  Vec2 held_;
};

}  // namespace

TEST(Told, RunsCommands) {
  const char* file = std::getenv("OSTRAVEL_TOLD");
  if (!file) GTEST_SKIP() << "OSTRAVEL_TOLD names the file with the deeds";
  harness::AllowFailure("");
  std::ifstream deeds(file);
  Told told;
  for (std::string line; std::getline(deeds, line) && line != "end";) {
    std::istringstream rest(line);
    std::string word;
    if (!(rest >> word) || word[0] == '/') continue;
    std::cout << "> " << line << "\n";
    if (!told.Do(word, rest)) std::cout << "unknown word\n";
    std::cout << "." << std::endl;
  }
}

}  // namespace ostravel
