// The game server's requests: a function for each, in the header of its subject, such as
// `net/api_city.h`. It only queues the request, and returns it; the reply comes as an event named
// by the path, and `Ask` and `Act` of a screen hear the answer to just this one.
#pragma once

#include <initializer_list>
#include <optional>

#include "engine/data/json.h"
#include "state/forward.h"

namespace ostravel {
struct cRequest;
}

namespace ostravel::APIService {

using Sent = Ref<cRequest>;

struct Member {
  const char* name;
  Json value;
};

// A request with these members; those that are none are left out.
Sent Post(const std::string& path, std::initializer_list<Member> members = {});
// For what must not be done twice: see Network::Order.
Sent Order(const std::string& path, std::initializer_list<Member> members = {});
Json Given(const std::optional<std::string>& text);
Json Location(int x, int y);  // on the map that the player sees
// What a march takes along: the chosen amount of each troop.
Json ConvertMarchData(const List<Ref<TroopsData>>& datas);

}  // namespace ostravel::APIService
