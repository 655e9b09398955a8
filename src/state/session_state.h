// The player's state in parts, one for each feature, in a header of its own: a new field there only
// recompiles the files that use this part.
//
//   struct SocialState : Record {
//     List<Ref<MailData>> mails;
//   };
//   for (auto& mail : SessionState<SocialState>()->mails) ...
//
// A part is created on first use and cleared at logout. RetainedState<Drafts>() survives that: it
// is for what the player has begun to write, and is found again by the same kingdom's next login.
#pragma once

#include <typeinfo>

#include "state/forward.h"

namespace ostravel {

Ref<Record>& SessionStateSlot(const std::type_info& type);
Ref<Record>& RetainedStateSlot(const std::type_info& type);

template <class T>
Ref<T> SessionState(Ref<Record>& part = SessionStateSlot(typeid(T))) {
  if (!part) part = Make<T>();
  return Ref<T>(static_cast<T*>(part.get()));
}

template <class T>
Ref<T> RetainedState() {
  return SessionState<T>(RetainedStateSlot(typeid(T)));
}

}  // namespace ostravel
