// A random player on a phone with a bad connection: taps, drags and types, with several fingers,
// while the server refuses, is late or fails. After each run the game must be usable.
// OSTRAVEL_RESTLESS=seconds plays longer, with new seeds; OSTRAVEL_SEED=number repeats one.
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <deque>
#include <random>
#include <thread>

#include "app/ui_title.h"
#include "chain/popup_drago_manage.h"
#include "contest/popup_battle_field_dashboard.h"
#include "end_to_end/tour.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/screen.h"
#include "engine/host/host.h"
#include "engine/ui/widgets.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/socket_io_field.h"
#include "field/ui_field.h"
#include "harness/basic.h"
#include "harness/play.h"
#include "harness/play_in_window.h"
#include "harness/puzzler.h"
#include "harness/ready.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "kingdom/ui_kingdom.h"
#include "net/api_dragons.h"
#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "net/api_war.h"
#include "net/network.h"
#include "net/socket_io_kingdom.h"
#include "puzzle/gui_utils.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/version_info.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/shop_records.h"
#include "ui/app.h"
#include "ui/cloud_cover.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

// Provided by the sanitizer.
extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();
extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*callback)());

namespace ostravel {

using harness::Play;

namespace {

// The last twenty actions, which are printed when the program crashes, too.
std::deque<std::string> deeds;
unsigned seed = 0;

void Tell() {
  std::fprintf(stderr, "--- OSTRAVEL_SEED=%u, the last deeds:\n", seed);
  for (const std::string& deed : deeds) std::fprintf(stderr, "    %s\n", deed.c_str());
}

void Note(std::string deed) {
  if (deeds.size() == 20) deeds.pop_front();
  deeds.push_back(std::move(deed));
}

void OnHang(int) {
  std::fprintf(stderr, "a frame does not end\n");
  Tell();
  std::abort();
}

// Waits until both the game and the server had enough time, since a busy machine slows each of them
// down. Connections use real time, everything else the game's clock, which runs faster.
class Patience {
  using Clock = std::chrono::steady_clock;

 public:
  explicit Patience(int seconds)
      : wall(Clock::now() + std::chrono::seconds(seconds)), game(clock::RealNow() + 5 * seconds) {}
  bool IsOver() const { return Clock::now() > wall && clock::RealNow() > game; }

 private:
  Clock::time_point wall;
  double game;
};

int Setting(const char* name, int otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

}  // namespace

class Restless : public ::testing::Test {
 protected:
  void SetUp() override {
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(Tell);
    std::signal(SIGALRM, OnHang);
    hook = log::AddHook([this](LogLevel level, const std::string& text, const std::string& where) {
      if (level != LogLevel::kError || where.starts_with("push /") || text == "not Base64" ||
          failures++ > 5)
        return;
      std::fprintf(stderr, "%s: %s\n", where.c_str(), text.c_str());
      Tell();
    });
    if (auto* host = dynamic_cast<DesktopHost*>(&TheHost())) host->open_links = false;
  }
  void TearDown() override {
    alarm(0);
    if (play) play->Tell("calm");  // resets the server for the next test
    log::RemoveHook(hook);
    if (HasFailure()) Tell();
  }

  // Also after an error that was only logged, since the server's hooks fail from then on.
  static bool HasFailure() { return Test::HasFailure() || harness::Failed(); }

  // --- randomness
  void Begin(unsigned number) {
    seed = number;
    deeds.clear();
    chance.seed(number);
  }
  int Any(int n) { return n > 0 ? int(chance() % unsigned(n)) : 0; }
  template <class T>
  const T& Any(const std::vector<T>& all) {
    return all[size_t(Any(int(all.size())))];
  }

  // --- game time runs faster than real time
  void Pass(double seconds) {
    for (double passed = 0; passed < seconds; passed += kFrame) {
      alarm(60);
      Play::Frame(kFrame);
      std::this_thread::sleep_for(std::chrono::milliseconds(4));
    }
    alarm(0);
  }
  bool Wait(const std::function<bool()>& so, double seconds = 15) {
    for (double passed = 0; passed < seconds; passed += kFrame) {
      if (so()) return true;
      Pass(kFrame);
    }
    return false;
  }

  // --- touches
  static bool InReach(const Node* node) {
    Vec2 at = node->WorldRect().center(), half = Screen::Units() / 2;
    return std::abs(at.x) < half.x && std::abs(at.y) < half.y;
  }
  // A point that takes touches, mostly of the topmost node.
  Vec2 Target(std::string& name) {
    std::vector<Touchable*> all, buttons;
    for (Component* one : InstancesOf(ClassOf<Touchable>())) {
      auto* taker = static_cast<Touchable*>(one);
      if (!taker->ActiveAndEnabled() || !taker->node()->ActiveInTree() || !InReach(taker->node()))
        continue;
      Vec2 at = Screen::ToPixels(taker->node()->WorldRect().center());
      auto under = pointer::Under(at);
      bool free = !under.empty() && under[0]->IsSameOrBelow(taker->node());
      if (free || Any(20) == 0) all.push_back(taker);
      if (free && dynamic_cast<Button*>(taker)) buttons.push_back(taker);
    }
    if (all.empty() || Any(8) == 0) {
      name = "somewhere";
      Vec2 size = Screen::Size();
      return {float(Any(int(size.x))), float(Any(int(size.y)))};
    }
    Touchable* taker = buttons.empty() || Any(5) == 0 ? Any(all) : Any(buttons);
    const Node* window = taker->node();
    while (window->parent() && !window->Get<UI>()) window = window->parent();
    name = window->name + "/" + taker->node()->name;
    Rect box = taker->node()->WorldRect();
    Vec2 off{box.w * float(Any(60) - 30) / 100, box.h * float(Any(60) - 30) / 100};
    return Screen::ToPixels(box.center() + off);
  }
  void Tap(double hold = 0.05) {
    std::string name;
    Vec2 at = Target(name);
    Note((hold > 0.5 ? "hold " : "tap ") + name);
    pointer::QueuePress(0, at);
    Pass(hold);
    pointer::QueueRelease(0, at);
  }
  void TapMany() {
    int count = 2 + Any(3);
    std::vector<Vec2> places;
    std::string all;
    for (int i = 0; i < count; i++) {
      std::string name;
      places.push_back(Target(name));
      all += " " + name;
    }
    Note("tap at once" + all);
    for (int i = 0; i < count; i++) pointer::QueuePress(i, places[size_t(i)]);
    Pass(0.05 * Any(3));
    for (int i = 0; i < count; i++) pointer::QueueRelease(i, places[size_t(i)]);
  }
  void TapTwice() {
    std::string name;
    Vec2 at = Target(name);
    Note("tap fast " + name);
    for (int i = 0; i < 4; i++) {
      pointer::QueuePress(0, at);
      pointer::QueueRelease(0, at);
      if (Any(2)) Pass(kFrame);
    }
  }
  void Drag(bool pinch) {
    std::string name;
    Vec2 at = Target(name), way{float(Any(1200) - 600), float(Any(800) - 400)};
    Note((pinch ? "pinch " : "drag ") + name);
    pointer::QueuePress(0, at, pinch);
    for (int i = 1; i <= 5; i++) {
      Pass(kFrame);
      pointer::QueueMove(0, at + way * (float(i) / 5));
    }
    Any(6) == 0 ? pointer::QueueCancel() : pointer::QueueRelease(0, at + way);
  }
  void Type() {
    static const std::vector<std::string> words = {"a",        "12345678",
                                                   "-1",       "99999999999999999999",
                                                   "",         "\xED\x95\x9C\xEA\xB8\x80",
                                                   "%s",       "{0}{9}",
                                                   "<b>x</b>", "../../x",
                                                   "a\nb\tc",  ";|^,\"'\\"};
    std::vector<Input*> fields;
    for (Component* one : InstancesOf(ClassOf<Input>()))
      if (one->ActiveAndEnabled() && one->node()->ActiveInTree())
        fields.push_back(static_cast<Input*>(one));
    if (fields.empty()) return Tap();
    Input* field = Any(fields);
    const std::string& text = Any(words);
    Note("type " + text + " into " + field->node()->name);
    field->Focus();
    field->Type(text);
    if (Any(3) == 0) field->Backspace();
    if (Any(3) == 0) field->FinishEditing();
  }
  void Back() {
    Note("back");
    application::Back();
  }
  // Opens a building's menu and one of its entries.
  void Visit() {
    std::vector<objBuilding*> places;
    for (auto& place : FindAllActive<objBuilding>())
      if (place->IsBuilding()) places.push_back(place.get());
    if (places.empty()) return Tap();
    objBuilding* place = Any(places);
    const std::string name = place->node()->name;
    KingdomControl::instance->ScreenMove(place, false);
    Press(name + "/imgBuilding");
    Pass(0.1 * Any(8));
    std::vector<std::string> entries;
    if (Node* menu = play->Find("Kingdom/menu"))
      for (Node* entry : menu->children())
        if (entry->ActiveInTree() && entry->name.starts_with("buttons"))
          entries.push_back(entry->name);
    if (!entries.empty()) Press("menu/" + Any(entries));
  }
  void Act() {
    int what = Any(100);
    if (what < 30 && KingdomControl::instance && FindAllActive<Popup>().empty())
      Visit();
    else if (what < 55)
      Tap();
    else if (what < 60)
      Tap(0.8);
    else if (what < 68)
      TapMany();
    else if (what < 74)
      TapTwice();
    else if (what < 80)
      Drag(false);
    else if (what < 83)
      Drag(true);
    else if (what < 86)
      pointer::ScrollOrZoom(Screen::Size() / 2, float(Any(9) - 4));
    else if (what < 91)
      Type();
    else if (what < 98)
      Back();
    else if (what < 99)
      Turn();
    else
      Leave();
    if (Any(3)) Pass(0.04 * Any(12));
  }
  void Turn() {  // turns the phone, or resizes the window
    static const std::vector<Vec2> sizes = {{1920, 1080}, {2400, 1080}, {1600, 1200}, {1280, 720}};
    Vec2 size = Any(sizes);
    Note("resize");
    Screen::ResizeWindow(int(size.x), int(size.y));
  }

  void Leave() {  // switches to another application and back
    Note("away");
    for (bool away : {true, false}) {
      application::OnFocus(!away);
      application::OnPause(away);
      loop::Frame(away ? 1 : 600 * Any(2));
    }
  }

  // --- the server
  // Something changes on the server.
  void Happen() {
    static const std::vector<std::pair<const char*, const char*>> others = {
        {"mails", R"({"kinds": ["attack", "stage", "invitation"]})"},
        {"talk", R"({"lines": 20})"},
        {"friend", "{}"},
        {"visit", R"({"marchType": 2})"},
        {"visit", R"({"marchType": 6})"},
        {"visit", R"({"marchType": 7})"},
        {"sign", R"({"how": "sign", "idle": true})"},
        {"sign", R"({"how": "cancel", "idle": true})"},
        {"sign", R"({"how": "fail", "idle": true})"},
        {"state", R"({"packed": true})"}};
    if (Any(2)) {
      const auto& [hook, how] = Any(others);
      Note(std::string(hook) + " " + how);
      play->Tell(hook, Json::Parse(how));
      return;
    }
    static const std::vector<const char*> news = {
        R"({"resources": [0, 0, 0, 0]})",
        R"({"resources": [90000000, 9000000, 9000000, 9000000], "crystal": 90000})",
        R"({"crystal": 3})",
        R"({"items": {"10101013": 0, "10103001": 0}})",
        R"({"items": {"10101013": 12, "10103001": 30, "10103002": 9}})",
        R"({"wounded": [[{"code": 50100101, "amount": 900}], [{"code": 50100201, "amount": 70}]]})",
        R"({"wounded": []})",
        R"({"troops": {"50100101": 0}})",
        R"({"troops": {"50100101": 5000, "50100201": 800}})",
        R"({"wall": {"durability": 300, "fireType": 3}})",
        R"({"supports": [{"_id": "m1", "state": 2, "kingdom": {"name": "Ada"},
                          "troops": [{"code": 50100101, "amount": 1200}]}]})",
        R"({"buildings": {"101": [40100201, 9], "103": [40100202, 7], "105": [40100204, 3]}})",
        R"({"buildings": {"1": 20, "2": 19, "5": 19, "6": 18, "8": 9}})",
        R"({"researches": {"30101001": 3, "30102001": 2}})"};
    const char* what = Any(news);
    Note(std::string("news ") + what);
    play->Tell("state", Json::Parse(what));
  }

  void Trouble() {
    static const std::vector<const char*> answers = {
        R"({"refuse":{"code":"insufficient_crystal"}})",
        R"({"refuse":{"code":"insufficient_resources","insufficientResources":[9000,0,0,8]}})",
        R"({"refuse":{"code":"insufficient_items","insufficientItems":[{"code":10101013,"amount":3}]}})",
        R"({"refuse":{"code":"insufficient_items"}})",
        R"({"refuse":{"code":"full_task"}})",
        R"({"refuse":{"code":"cooltime"}})",
        R"({"refuse":{"code":"ban_user_1"}})",
        R"({"refuse":{"code":"what_is_this"}})",
        R"({"refuse":{}})",
        R"({"late":300})",
        R"({"late":900,"times":3})",
        R"({"broken":true})",
        R"({"broken":true,"times":4})",
        R"({"lost":true})",
        R"({"lost":true,"times":6})",
        R"({"status":500})",
        R"({"status":404})",
        R"({"members":{"result":false}})",
    };
    static const std::vector<const char*> channels = {"kingdom", "chat", "field", "minigame"};
    static const std::vector<const char*> pushes = {
        "/building/update", "/task/update",     "/troop/update",  "/wall/update",
        "/resource/update", "/crystal/update",  "/item/update",   "/quest/main/update",
        "/buff/list",       "/research/update", "/reddot/update", "/no/such/thing"};
    static const std::vector<const char*> garbage = {
        "null",
        "7",
        "[]",
        "\"{\"",
        "[null,[]]",
        R"({"item":{"code":-1,"amount":-5},"delta":9e99,"code":"x","position":999,"level":-3})",
        R"({"resourceIdx":77,"value":-1,"status":8,"param":{"position":[]},"task":{"code":{}}})",
        R"({"item":null,"troopCode":"","buildings":7,"param":null,"position":1,"state":2,"_id":5})"};
    const bool known = DataManager::instance && Data()->kingdom;
    int what = Any(known ? 12 : 10);  // no pushes before the login
    if (what > 9) {
      const char* event = Any(pushes);
      const char* data = Any(garbage);
      Note(std::string("push ") + event + " " + data);
      misled |= data[0] == '{';
      play->Tell("push", Json::Object().Set("event", event).Set("data", Json::Parse(data)));
    } else if (what < 7) {
      // Requests are only sent with a session. Coming from the puzzle requires one.
      const bool pays = Scenes::Active() == "Kingdom" || Scenes::Active() == "Field";
      const int ordinary = buys && pays ? 0 : 5;
      const char* how = patience > 0 && Any(40) == 0
                            ? R"({"never":true})"
                            : answers[size_t(ordinary + Any(int(answers.size()) - ordinary))];
      silent |= how[2] == 'n';
      late |= how[3] == 'a';
      Note(std::string("the server: ") + how);
      play->Tell("answer", Json::Parse(how).Set("path", "*"));
    } else {
      const char* channel = Any(channels);
      const char* deed = what == 7 ? "start" : "stop";
      Note(std::string(deed) + " " + channel);
      play->Tell(deed, Json::Object().Set("channel", channel));
    }
  }

  // --- checks after a run
  static std::string Open() {
    std::string names;
    for (auto& popup : FindAllActive<Popup>()) {
      names += " " + popup->node()->name;
      if (auto* dialog = dynamic_cast<PopupMessage*>(popup.get()))
        names += " \"" + UI::GetText(dialog->txtContent) + "\"";
    }
    return names;
  }
  // Loading indicators and pending requests
  static std::string Waiting() {
    std::string names;
    for (auto& over : FindAllActive<Over>())
      if (dynamic_cast<OverLoading*>(over.get()) || dynamic_cast<OverBlocker*>(over.get()))
        names += over->node()->name + " ";
    for (auto& screen : FindAllActive<UI>())
      if (screen->IsLoading()) names += "for " + screen->node()->name + " ";
    for (auto& request : Network::instance->lstRequest) names += "asked " + request->cmd + " ";
    if (Core::ui()->isServerReconnecting) names += "reconnecting ";
    return names;
  }
  // Checks that nothing shows a loading indicator after the server has replied.
  void ExpectRest() {
    play->Tell("calm");
    Note("calm");
    if (std::exchange(misled, false)) {  // a new connection loads the correct state
      play->Tell("stop", Json::Object().Set("channel", "kingdom"));
      Wait([] { return Core::ui()->isServerReconnecting; }, 5);
      play->Tell("calm");
    }
    for (int id = 0; id < 5; id++) pointer::QueueRelease(id, {});
    // Connections return within seconds, on a busy machine within half a minute. A missing reply
    // times out after twenty seconds.
    if (std::exchange(late, false)) std::this_thread::sleep_for(std::chrono::seconds(1));
    const Patience last(std::exchange(silent, false) ? 50 : 30);
    while (!Waiting().empty() && !last.IsOver()) Pass(0.2);
    EXPECT_EQ(Waiting(), "") << "the player waits without end in " << Scenes::Active() << Open();
  }

  // Logs what covers a node.
  void Explain(const std::string& path) {
    play->Picture("restless_" + std::to_string(seed));
    Node* target = play->Find(path);
    if (!target) return;
    auto input = Core::input();
    std::fprintf(stderr, "moving %d, zooming %d, blocked %d; over %s:\n", input->moving,
                 input->zooming, input->blocked, path.c_str());
    for (auto& touch : pointer::Touches()) std::fprintf(stderr, "    finger %d\n", touch.id);
    for (auto& node : pointer::Under(Screen::ToPixels(target->WorldRect().center()))) {
      std::string way;
      for (Node* at = node.get(); at; at = at->parent()) way = "/" + at->name + way;
      std::fprintf(stderr, "    %s\n", way.c_str());
    }
  }

  // Gets from the title to the city, and closes every dialog on the way.
  void Arrive() {
    Note("to the city");
    auto there = [&] { return Scenes::Active() == "Kingdom" && play->Sees("PanelTop"); };
    const Patience last(40);
    while (!there() && !last.IsOver()) {
      if (play->Sees("PopupMessage/btnYes")) {
        Any(2) ? Press("PopupMessage/btnYes") : Back();  // the message may be below another window
      } else if (play->Sees("PopupTerms")) {
        for (int check : {0, 1}) {
          const std::string box = "PopupTerms/btnCheck[" + std::to_string(check) + "]";
          if (!play->Sees("PopupTerms/imgChecked[" + std::to_string(check) + "]")) Press(box);
        }
        Press("PopupTerms/btnGameStart");
      } else if (!FindAllActive<Popup>().empty()) {
        Back();
      } else if (play->Sees("UITitle/goGuest")) {
        Press("UITitle/goGuest");
      } else if (Scenes::Active() == "Field") {
        Press("btnKingdom");
      } else if (Scenes::Active() == "gameStatic") {
        GUIUtils::THIS->EndPuzzleGame();
      }
      Pass(1);
    }
    if (!there()) Explain("PopupTerms/btnGameStart");
    ASSERT_TRUE(there()) << "no way into the city from " << Scenes::Active() << "; open:" << Open()
                         << "; awaited: " << Waiting();
    Pass(3);  // the clouds open
  }
  void Press(const std::string& path) {
    Node* node = play->Find(path);
    if (!node) return;
    Note("press " + path);
    Vec2 at = Screen::ToPixels(node->WorldRect().center());
    pointer::QueuePress(0, at);
    Pass(kFrame);
    pointer::QueueRelease(0, at);
    Pass(0.2);
  }

  // Compares the player's items on the server with those in the client.
  std::string Differences() {
    Json truth = play->Tell("state");
    auto data = Data();
    auto mine = data->kingdom;
    std::string all;
    auto check = [&](const std::string& what, int64_t server, int64_t here) {
      if (server != here)
        all += what + ": " + std::to_string(server) + " here " + std::to_string(here) + "\n";
    };
    for (int i = 0; i < 4; i++)
      check("resource " + std::to_string(i), truth["resources"][i].Long(), mine->resources.Get(i));
    check("crystal", truth["crystal"].Long(), mine->crystal);
    for (int i = 0; i < truth["buildings"].Count(); i++) {
      const Json b = truth["buildings"][i];
      auto here = data->GetBuildingInfo(b["position"].Int());
      const std::string at = " at " + b["position"].Str();
      check("level" + at, b["level"].Int(), here ? here->level : -1);
      check("state" + at, b["state"].Int(), here ? here->state : -1);
    }
    check("buildings", truth["buildings"].Count(), int64_t(mine->buildings.size()));
    for (int i = 0; i < truth["troops"].Count(); i++)
      check("troop " + truth["troops"][i]["code"].Str(), truth["troops"][i]["amount"].Long(),
            data->GetTroopAmount(truth["troops"][i]["code"].Int()));
    for (int i = 0; i < truth["researches"].Count(); i++) {
      auto here = data->GetKingdomResearchInfo(truth["researches"][i]["code"].Int());
      check("research " + truth["researches"][i]["code"].Str(),
            truth["researches"][i]["level"].Int(), here ? here->level : 0);
    }
    for (int i = 0; i < truth["items"].Count(); i++)
      check("item " + truth["items"][i]["code"].Str(), truth["items"][i]["amount"].Long(),
            data->GetNumItem(truth["items"][i]["code"].Int()));
    check("items", truth["items"].Count(), int64_t(data->items.size()));
    check("marches", truth["fieldTasks"].Count(), int64_t(data->fieldTasks.size()));
    for (auto& task : data->fieldTasks) {
      int code = 0;
      truth["fieldTasks"].Each([&](const std::string&, const Json& one) {
        if (one["_id"].Str() == task->_id) code = one["code"].Int();
      });
      check("march " + task->_id, code, task->code);
    }
    return all;
  }
  void ExpectAllThere() {
    if (HasFailure()) return;
    std::string missing;
    auto same = [&] {
      missing = "what can't be compared";  // invalid replies leave lists incomplete
      Guarded("comparison", [&] { missing = Differences(); });
      return missing.empty();
    };
    if (Wait(same, 5)) return;
    // A lost reply is refetched when the player returns.
    APIService::EnterKingdom();
    APIService::ItemList();
    APIService::TaskAll();
    EXPECT_TRUE(Wait(same, 60)) << "the server has\n" << missing;
  }

  std::unique_ptr<Play> play = std::make_unique<Play>();
  std::mt19937 chance;
  int hook = 0, failures = 0;
  bool buys = false;    // whether the player may buy something, which is only so in the city
  int patience = 0;     // seconds to wait for replies that never come
  bool misled = false;  // by invalid pushes
  bool late = false;    // a reply is late
  bool silent = false;  // a reply never comes
  static constexpr double kFrame = 0.04;
};

class RestlessCity : public Restless {
 protected:
  void Enrich() {
    play->Tell("state", Json::Parse(R"({"resources": [9000000, 9000000, 9000000, 9000000],
        "crystal": 90000, "buildings": {"1": 16, "2": 12, "5": 12, "6": 10, "8": 9, "10": [40100110, 16],
            "101": [40100201, 9], "102": [40100202, 7], "104": [40100205, 3]},
        "items": {"10101013": 77, "10103001": 30, "10104140": 5000, "10104137": 5000000},
        "wounded": [[{"code": 50100101, "amount": 900}]]})"));
    play->Tell("wallet");
    HouseDragons();
  }
  // Random taps would hardly move dragons into the nest.
  void HouseDragons() {
    APIService::GetNftDragoList();
    Pass(0.5);
    auto nest = Core::ui()->Open<PopupDragoManage>();
    nest->SetInfo(10);
    Wait([&] { return nest->walletDragos.Count() > 3; });
    for (int i = 0; i < 3 && i < nest->walletDragos.Count(); i++) {
      APIService::JoinDragoLair(nest->walletDragos[i]->_id);
      Wait([&] { return nest->dragos.Count() > i; }, 5);
    }
    Core::ui()->ClearPopups();
    Pass(0.7);
  }

  void AwaitClouds() {
    auto covered = [] {
      return CloudCover::IsShown() || (UIApp::instance && UIApp::instance->goInter->active());
    };
    const Patience last(20);
    while (covered() && !last.IsOver()) {
      Press("PopupMessage/btnYes");  // a failed start asks before it retries
      Pass(0.2);
    }
    EXPECT_FALSE(covered()) << "clouds stay in " << Scenes::Active();
  }

  // Closes everything that is open, until only the city is visible.
  void GoHome() {
    auto home = [] { return Scenes::Active() == "Kingdom" && KingdomControl::instance; };
    AwaitClouds();
    for (int tries = 0; tries < 4 && !home(); tries++) {
      const std::string scene = Scenes::Active();
      if (scene == "gameStatic")
        GUIUtils::THIS->EndPuzzleGame();
      else if (scene == "Title" || scene == "App")
        Arrive();
      else
        GameSceneManager::GoKingdom();
      Wait(home);
      AwaitClouds();  // a button may have opened the puzzle
    }
    ASSERT_TRUE(home()) << Scenes::Active();
    for (int i = 0; i < 40 && !Open().empty(); i++) {
      application::Back();
      Pass(0.6);
    }
    EXPECT_EQ(Open(), "") << "does not close";
  }

  // Taps the castle and expects its menu. A late push may open a window in between.
  void ExpectCityAnswers() {
    const std::string castle = "objBuilding_1/imgBuilding";
    auto open = [&] { return play->Sees("Kingdom/menu"); };
    for (int tries = 0; tries < 3 && !open(); tries++) {
      GoHome();  // may lead through the title, as after a ban
      auto city = KingdomControl::instance;
      ASSERT_TRUE(bool(city));
      city->ScreenMove(city->FindSlot(1), false);
      Pass(0.2);
      Press(castle);
      Wait(open, 2);
    }
    if (!open()) Explain(castle);
    EXPECT_TRUE(open()) << "the castle does not answer";
  }

  // Opens a stop of the tour, since random taps reach few of them.
  void Look() {
    const Stop& stop = Any(Stop::All());
    if (stop.name.starts_with("PanelAlly")) return Act();  // for members only
    Note("look at " + stop.name);
    Guarded("look", stop.open);
    Pass(0.1 * Any(12));
  }
  void Solve() {
    const Move move =
        LevelManager::GetGameStatus() == GameState::Playing ? harness::BestMove() : Move();
    if (!move.piece) return Act();
    Note("move a piece");
    const Vec2 at = Screen::ToPixels(move.piece->node()->WorldPosition().xy());
    pointer::QueuePress(0, at);
    Pass(kFrame);
    pointer::QueueMove(0, at + move.direction * 70);
    Pass(kFrame);
    pointer::QueueRelease(0, at + move.direction * 70);
  }

  virtual void GoOut() {}
  virtual void Busy() {
    const std::string scene = Scenes::Active();
    const bool free = (scene == "Kingdom" || scene == "Field") && FindAllActive<Popup>().empty();
    if (scene == "gameStatic" && Any(2)) return Solve();
    if (free && Any(30) == 0) return Press("btnPuzzle");
    free&& Any(3) == 0 ? Look() : Act();
  }

  void PlayStretch() {
    GoOut();
    for (int i = 0; i < 40 && !HasFailure(); i++) {
      if (seed % 3 && Any(8) == 0) Trouble();
      if (Any(12) == 0) Happen();
      Busy();
    }
    ExpectRest();
    GoHome();
    if (HasFatalFailure()) return;
    KingdomControl::instance->OnClick();  // closes an open menu
    Pass(1);
    ExpectCityAnswers();
    ExpectAllThere();
  }
  void PlayOn();
};

void RestlessCity::PlayOn() {
  using Clock = std::chrono::steady_clock;
  const int length = Setting("OSTRAVEL_RESTLESS", 8);
  const auto end = Clock::now() + std::chrono::seconds(length);
  harness::AllowFailure("not Base64");  // an invalid reply
  harness::AllowFailure("push /");
  patience = length > 20;
  buys = true;
  Begin(unsigned(Setting("OSTRAVEL_SEED", 1)));
  Arrive();
  if (seed % 5) Enrich();  // the others are new kingdoms
  size_t first = 0, objects = 0;
  for (int i = 0; Clock::now() < end && !HasFailure(); i++) {
    if (i > 0) {
      Begin(seed + 1);
      Turn();
    }
    PlayStretch();
    if (!__sanitizer_get_current_allocated_bytes) continue;
    size_t used = __sanitizer_get_current_allocated_bytes();
    size_t living = 0;
    for (Node* root : Scenes::Roots())
      root->WalkHereAndBelow(true, [&](Node*) { return ++living > 0; });
    if (length > 20) std::fprintf(stderr, "seed %u: %zu MB, %zu parts\n", seed, used >> 20, living);
    if (i == 3) first = used, objects = living;
    if (i > 3) {
      // Only a window draws, and its pictures need memory as long as they are on screen.
      if (!harness::PlaysInWindow()) {
        EXPECT_LT(used, first + (100u << 20));
      }
      EXPECT_LT(living, objects + 3000);
    }
  }
}

TEST_F(RestlessCity, StaysUsable) { PlayOn(); }

// Random input as in RestlessCity, but on the map and with troops.
class RestlessMap : public RestlessCity {
 protected:
  void GoOut() override {
    GoHome();
    play->Tell("state", Json::Parse(R"({"troops": {"50100101": 900, "50100203": 400}})"));
    GameSceneManager::GoField();
    Wait([] { return FieldControl::instance && Grid::foIdMap.size() > 50; });
    Pass(2);  // the clouds open
  }
  void Busy() override {
    const bool free = FieldControl::instance && FindAllActive<Popup>().empty();
    free&& Any(3) == 0 ? Choose() : RestlessCity::Busy();
  }
  // Taps an object and an entry of its menu.
  void Choose() {
    std::vector<Ref<FieldObject>> near;
    for (auto& [id, fo] : Grid::foIdMap)
      if ((Vec2{float(fo->x()), float(fo->y())} - Grid::center).Length() < 12) near.push_back(fo);
    if (near.empty()) return Act();
    const Ref<FieldObject> one = Any(near);
    Note("choose " + std::to_string(one->code));
    FieldControl::instance->ShowGridMenu({float(one->x()), float(one->y())});
    Pass(0.1 * Any(12));
    if (play->Sees("btnMarch")) Press(Any(2) ? "btnMarch" : "btnRally");
  }
};

TEST_F(RestlessMap, StaysUsable) { PlayOn(); }

// On a battlefield, with windows that no button opens yet.
class RestlessBattle : public RestlessMap {
 protected:
  void GoOut() override {
    RestlessMap::GoOut();
    if (HasFatalFailure() || Data()->IsInBF()) return;
    if (auto board = Core::ui()->Popup<PopupBattleFieldDashboard>()) board->EnterBF(10101);
    Pass(1);
    Press("PopupMessage_Img/btnYes");
    Wait([] { return Data()->IsInBF(); }, 5);
    Pass(4);
  }
  void Busy() override {
    const bool known = bool(Data()->kingdom);  // the title has no battles
    if (!known || !FindAllActive<Popup>().empty() || Any(6)) return RestlessMap::Busy();
    Note("look at the battles");
    Core::ui()->Popup<PopupBattleFieldDashboard>();
  }
};

TEST_F(RestlessBattle, StaysUsable) { PlayOn(); }

// The server sends invalid values. The client leaves out records that it can't show, and everything
// else works.
TEST_F(RestlessCity, SurvivesInvalidReplies) {
  using Clock = std::chrono::steady_clock;
  const int length = Setting("OSTRAVEL_RESTLESS", 5);
  const auto end = Clock::now() + std::chrono::seconds(length);
  harness::AllowFailure("");
  Begin(unsigned(Setting("OSTRAVEL_SEED", 1)));
  Arrive();
  Enrich();
  while (Clock::now() < end && !HasFailure()) {
    for (int i = 0; i < 40 && !HasFailure(); i++) {
      const int seed = 1 + Any(1 << 20);
      Note("lie " + std::to_string(seed));
      play->Tell("answer", Json::Object().Set("path", "*").Set("lie", seed));
      Act();
    }
    ExpectRest();
    APIService::EnterKingdom();  // loads the correct state
    GoHome();
    if (HasFatalFailure()) return;
    KingdomControl::instance->OnClick();
    Pass(1);
    ExpectCityAnswers();
    ExpectAllThere();
    if (length > 20) std::fprintf(stderr, "seed %u\n", seed);
    Begin(seed + 1);
  }
}

// Opens random scenes, often before the previous one has finished loading.
class RestlessTraveller : public RestlessCity {
 protected:
  void Hinder() {
    static const std::vector<const char*> channels = {"kingdom", "field", "chat"};
    static const std::vector<const char*> answers = {R"({"path":"/kingdom/enter","lost":true})",
                                                     R"({"path":"/kingdom/enter","late":700})",
                                                     R"({"path":"/kingdom/task/all","lost":true})",
                                                     R"({"path":"/auth/login","lost":true})",
                                                     R"({"path":"*","broken":true})",
                                                     R"({"path":"*","status":440})"};
    const int what = Any(12);
    const char* how = what < 5 ? "stop" : what < 9 ? "start" : what < 10 ? "silence" : "answer";
    Json told = Json::Object().Set("channel", Any(channels));
    if (what >= 10) told = Json::Parse(Any(answers));
    Note(std::string(how) + " " + told.Serialize());
    play->Tell(how, told);
  }

  static void LeavePuzzle() {
    if (Scenes::Active() == "gameStatic") GUIUtils::THIS->EndPuzzleGame();
  }

  void Travel() {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"to the city", [] { GameSceneManager::GoKingdom(); }},
        {"to the map", [] { GameSceneManager::GoField(); }},
        {"to a place",
         [] {
           GameSceneManager::Move({100, 100});
         }},
        {"button", [this] { Press(Any(2) ? "btnField" : "btnKingdom"); }},
        {"home from a visit", [this] { Press("btnReturn"); }},
        {"yes", [this] { Press("PopupMessage/btnYes"); }},
        {"back", [] { application::Back(); }},
        {"guest", [this] { Press("UITitle/goGuest"); }},
        {"to another world",
         [] {
           auto* map = Find<UIField>();
           if (!map) return;
           UIApp::instance->FadeInCloud();
           SocketIOField::instance()->VisitWorld(2);
           map->VisitMode(2);
         }},
        {"to a battle", [] { APIService::EnterBF(10101); }},
        {"to his own world", [] { APIService::LeaveBF(); }},
        {"to the puzzle", [this] { Press("btnPuzzle"); }},
        {"home from the puzzle", [] { LeavePuzzle(); }},
        {"to see what is true", [] { APIService::EnterKingdom(); }},
        {"to the title", [this] {
           if (Any(3) == 0) GameSceneManager::GoTitle();
         }}};
    const auto& [name, go] = ways[Any(int(std::size(ways)))];
    const bool known = Scenes::Active() == "Kingdom" || Scenes::Active() == "Field";
    if (!known && name[0] == 't') return Press("UITitle/goGuest");  // no other button leads there
    if (play->Sees("PopupMessage") && name[0] == 't') return Press("PopupMessage/btnYes");
    Note(name);
    Guarded("travel", go);
  }

  void ExpectOneScene() {
    auto wrong = [] {
      const std::string& scene = Scenes::Active();
      auto app = UIApp::instance;
      std::string all;
      if (!app) return scene + " leads on";
      if (app->clouding || app->changing || app->goInter->active()) all += "clouds ";
      const std::pair<const char*, int> screens[] = {
          {"Title", FindAllActive<UITitle>().Count()},
          {"Kingdom", FindAllActive<UIKingdom>().Count()},
          {"Field", FindAllActive<UIField>().Count()}};
      for (auto [name, count] : screens)
        if (count != int(scene == name)) all += std::to_string(count) + " of " + name + " ";
      if (scene == "Field" && Grid::foIdMap.empty()) all += "an empty map ";
      return all.empty() ? all : "in " + scene + ": " + all;
    };
    const Patience last(10);
    while (!wrong().empty() && !last.IsOver()) {
      LeavePuzzle();  // the puzzle may open late
      if (!UIApp::instance || !play->Sees("UITitle")) Press("PopupMessage/btnYes");
      Pass(0.2);
    }
    EXPECT_EQ(wrong(), "");
  }
};

// Changes between city, map, puzzle and title while connections are lost and return. In the end,
// exactly one scene is open.
TEST_F(RestlessTraveller, EndsInOneScene) {
  using Clock = std::chrono::steady_clock;
  const int length = Setting("OSTRAVEL_RESTLESS", 5);
  const auto end = Clock::now() + std::chrono::seconds(length);
  harness::AllowFailure("not Base64");
  harness::AllowFailure("push /");
  Begin(unsigned(Setting("OSTRAVEL_SEED", 1)));
  Arrive();
  while (Clock::now() < end && !HasFailure()) {
    play->Tell("state", Json::Parse(R"({"puzzle": {"stageNum": 1, "life": 5}})"));
    for (int i = 5 + Any(10); i > 0 && !HasFailure(); i--) {
      if (Any(2)) Hinder();
      Travel();
      Pass(0.04 * Any(60));
    }
    ExpectRest();
    ExpectOneScene();
    if (HasFailure()) break;
    GoHome();
    ExpectCityAnswers();
    if (length > 20) std::fprintf(stderr, "seed %u\n", seed);
    Begin(seed + 1);
  }
}

// Starts with a connection that fails at every step. Then another player logs in.
TEST_F(Restless, ReachesTheCityDespiteFailures) {
  using Clock = std::chrono::steady_clock;
  const int length = Setting("OSTRAVEL_RESTLESS", 4);
  const auto end = Clock::now() + std::chrono::seconds(length);
  harness::AllowFailure("not Base64");
  harness::AllowFailure("push /");
  Begin(unsigned(Setting("OSTRAVEL_SEED", 1)));
  std::string last;
  while (Clock::now() < end && !HasFailure()) {
    int acts = 10 + Any(30);
    for (int i = 0; i < acts && !HasFailure(); i++) {
      if (Any(3) == 0) Trouble();
      Act();
    }
    ExpectRest();
    Arrive();
    if (HasFailure()) break;
    ExpectAllThere();
    const std::string now = Data()->kingdom->_id;
    if (length > 20) std::fprintf(stderr, "seed %u: %s\n", seed, now.c_str());
    Begin(seed + 1);
    const int leaving = Any(4);
    const char* const ways[] = {"log out", "another player", "close the game", "somebody else"};
    Note(ways[leaving]);
    if (leaving == 3) {
      play->Tell("answer", Json::Parse(R"({"path": "*", "status": 440})"));
      continue;
    }
    if (leaving == 1) settings::Delete("ck_guest_uid");
    if (leaving < 2) {
      secrets::Delete("auth_token");
      GameSceneManager::GoTitle();
      continue;
    }
    Play::Options options;
    options.folder = play->folder();
    play.reset();
    play = std::make_unique<Play>(options);
  }
  play->Tell("calm");  // resets the server for the next test
}

// Each request of the start fails once, and the player retries.
TEST_F(Restless, ResumesAnInterruptedStart) {
  harness::AllowFailure("not Base64");
  const bool all = Setting("OSTRAVEL_RESTLESS", 0) > 0;
  Arrive();
  const int version = int(Data()->version->table);
  const std::string table = "/json/table_" + std::to_string(version) + ".qlm";
  for (const std::string& path :
       {std::string("/json/version.json"), table, std::string("/bundles/android/kingdominfo_1758"),
        std::string("/auth/check/version"), std::string("/auth/connect"),
        std::string("/kingdom/enter")})
    for (const char* how : {R"({"lost":true})", R"({"broken":true})", R"({"status":500})",
                            R"({"refuse":{"code":"server_error"}})", R"({"never":true})"}) {
      if (!all && how[2] != 'l') continue;
      Note(path + how);
      play->Tell("answer", Json::Parse(how).Set("path", path));
      Play::Options options;
      options.folder = play->folder();
      play.reset();
      play = std::make_unique<Play>(options);
      Arrive();
      ASSERT_FALSE(HasFailure()) << path << how;
      play->Tell("calm");
    }
}

// Each start gets one invalid reply, as from a newer server.
TEST_F(Restless, StartsDespiteAnInvalidReply) {
  using Clock = std::chrono::steady_clock;
  const int length = Setting("OSTRAVEL_RESTLESS", 4);
  const auto end = Clock::now() + std::chrono::seconds(length);
  harness::AllowFailure("");
  Begin(unsigned(Setting("OSTRAVEL_SEED", 1)));
  const std::vector<std::string> paths = {"/auth/check/version", "/auth/connect", "/kingdom/enter",
                                          "/auth/login"};
  while (Clock::now() < end && !HasFailure()) {
    Json lie = Json::Object().Set("path", Any(paths)).Set("lie", 1 + Any(1 << 20));
    if (Any(4) == 0) settings::Delete("ck_guest_uid");
    if (Any(3) == 0) secrets::Delete("auth_token");
    Play::Options options;
    options.folder = play->folder();
    play->Tell("answer", lie);
    play.reset();
    Begin(seed + 1);
    Note(lie.Serialize());
    play = std::make_unique<Play>(options);
    Arrive();
    play->Tell("calm");
  }
}

}  // namespace ostravel
