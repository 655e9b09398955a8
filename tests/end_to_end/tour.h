// A stop of the tour, which opens a window. Each feature adds its stops in a file of its own:
//
//   const Stop poll{"PopupCreatePoll", [] { Core::ui()->Popup<PopupCreatePoll>(); }};
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace ostravel {

struct Stop {
  std::string name;  // name of the node that opens
  std::function<void()> open;

  Stop(std::string name, std::function<void()> open)
      : name(std::move(name)), open(std::move(open)) {
    All().push_back(*this);
  }
  static std::vector<Stop>& All() {
    static std::vector<Stop> all;
    return all;
  }
};

}  // namespace ostravel
