// The game server's requests: a function for each, in the header of its subject, such as
// `net/api_city.h`. The function only queues the request, and returns it. The reply comes as an
// event named by the path; a screen's `Query` and `Mutate` hear only the answer to their own
// request.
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

// A request with these members. A member whose value is none is left out.
Sent Post(const std::string& path, std::initializer_list<Member> members = {});
// A request that must not be carried out twice: see Network::Order.
Sent Order(const std::string& path, std::initializer_list<Member> members = {});
Json Given(const std::optional<std::string>& text);
Json Location(int x, int y);  // in the world where the castle stands
// What a march takes along: the chosen amount of each troop.
Json ConvertMarchData(const List<Ref<TroopsData>>& datas);

}  // namespace ostravel::APIService
