// Closes a dialog when the window that waits for its result is gone.
#pragma once

#include "ui/popup.h"

namespace ostravel {

template <class... A>
void CloseWithOwner(const Callback<A...>& asker, Popup* question) {
  if (!asker) return;
  question->EveryFrame(Handler(question, [asker, question] {
    if (!asker) question->Hide();
  }));
}

}  // namespace ostravel
