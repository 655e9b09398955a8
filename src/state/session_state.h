// The player's state in parts. Each subsystem has a part in a header of its own, and a new field in
// that header builds only those files anew that use the part:
//
//   struct SocialState : Record {
//     List<Ref<MailData>> mails;
//   };
//   for (auto& mail : SessionState<SocialState>()->mails) ...
//
// A part is made at its first use, and goes with the login. What the player has begun to write
// waits for his next one, when another device ended this one: RetainedState<Drafts>() is found
// again by the same kingdom.
#pragma once

#include <typeinfo>

#include "state/forward.h"

namespace ostravel {

Ref<Record>& PartOfState(const std::type_info& type);
Ref<Record>& PartOfKingdom(const std::type_info& type);

template <class T>
Ref<T> SessionState(Ref<Record>& part = PartOfState(typeid(T))) {
  if (!part) part = Make<T>();
  return Ref<T>(static_cast<T*>(part.get()));
}

template <class T>
Ref<T> RetainedState() {
  return SessionState<T>(PartOfKingdom(typeid(T)));
}

}  // namespace ostravel
