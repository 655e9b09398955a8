// The two fields with the cell in the middle of the view, in windows that send a mutation for it.
// When the player types another place, the view moves there; the tap that ended the typing sends
// nothing, since the player hasn't seen the place yet. The back key closes such a window.
#pragma once

#include "engine/ui/widgets.h"
#include "state/forward.h"

namespace ostravel {

class TypedPlace : public Component {
 public:
  Ptr<Input> x, y;

  void Init(const Ptr<Input>& column, const Ptr<Input>& row);
  void Go();

 private:
  void Show();
  void CloseTopOnBackKey();
  bool typed = false;
};

}  // namespace ostravel
