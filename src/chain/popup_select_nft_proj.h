// The collections that an alliance can gather under.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupSelectNftProj : public BackPopup {
 public:
  Callback<int> handler;  // gets the chosen number, 0 for none

  void Set(Callback<int> action) { handler = std::move(action); }
};

}  // namespace ostravel
