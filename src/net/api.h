// The functions for requests to the game server, in a header for each subject, such as
// `net/api_city.h`. A function only queues the request and returns it. The reply is published as an
// event named by the path; `Query` and `Mutate` of a window get only the reply to their own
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

// Queues a request with these members. Members without a value are left out.
Sent Post(const std::string& path, std::initializer_list<Member> members = {});
// Queues a mutation: see Network::Order.
Sent Order(const std::string& path, std::initializer_list<Member> members = {});
Json Given(const std::optional<std::string>& text);
Json Location(int x, int y);  // in the castle's current world
// The chosen amount of each kind of troops.
Json ConvertMarchData(const List<Ref<TroopsData>>& datas);

}  // namespace ostravel::APIService
