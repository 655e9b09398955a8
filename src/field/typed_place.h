// The two fields that tell which cell stands in the middle of the view, in windows that order
// something there. When a player types another place, the view goes there; the tap that ended the
// typing orders nothing, since nobody has seen the place yet. The back key leaves such a window.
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
  void HearBackKey();
  bool typed = false;
};

}  // namespace ostravel
