// The functions for requests to the game server, in a header for each subject, such as
// `net/api_city.h`. A function only queues the request and returns it, as a Query or a Mutation.
// The reply is published as an event named by the path; `Query` and `Mutate` of a window get only
// the reply to their own request.
#pragma once

#include <initializer_list>
#include <optional>

#include "engine/data/json.h"
#include "net/request.h"

namespace ostravel::APIService {

// The two kinds of requests. Each is empty when nothing was sent: the player is reading that the
// login has ended, or the same mutation is pending.

// Changes nothing, so that it may be sent again whenever its reply is lost or stale.
struct Query : Ref<cRequest> {
  Query() = default;
  explicit Query(const Ref<cRequest>& queued) : Ref(queued) {}
};

// Costs or changes something, so it is never sent again automatically.
struct Mutation : Ref<cRequest> {
  Mutation() = default;
  explicit Mutation(const Ref<cRequest>& queued) : Ref(queued) {}
  // Adds the price that the player has read. The price may change meanwhile, as when a bonus ends:
  // if the server would take more, it refuses, and the player reads the new price. `goods`: what
  // the mutation takes besides crystals.
  Mutation AddShownPrice(int64_t crystals, const List<Ref<NeedsItems>>& goods = {}) const;
};

struct Member {
  const char* name;
  Json value;
};

// Queue a request with these members. A member whose value is none is left out.
Query SendQuery(const std::string& path, std::initializer_list<Member> members = {});
Mutation SendMutation(const std::string& path, std::initializer_list<Member> members = {},
                      cRequest::RepeatRule repeatRule = cRequest::kPays);
Json OptionalText(const std::optional<std::string>& text);
Json LocationInCurrentWorld(int x, int y);
// The chosen amount of each kind of troops.
Json ConvertMarchData(const List<Ref<TroopsData>>& datas);

}  // namespace ostravel::APIService
