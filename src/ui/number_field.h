// Fields in which players type how many, or where. A button does what stands on it: price and
// buttons follow each key, and the field itself is corrected when typing ends. Earlier an erased 1
// would come back at once, and 20 become 120.
#pragma once

#include "engine/ui/widgets.h"
#include "state/forward.h"

namespace ostravel {

// A window calls this once, in Start:
//
//   BindNumberField(inputField, {this, &PopupInventory::SetAmount});
//
// and hears after each key what number stands there. SetAmount takes over as much of it as there
// is, and draws all that depends on it, the field too: what UI::SetText writes into a field in use,
// also after news, waits until typing ends. If another number stands there then, the tap that ended
// the typing orders nothing, since nobody has seen what it would order.
void BindNumberField(const Ptr<Input>& field, Callback<int64_t> choose);

// For taps that do something else than order, such as asking a question that doesn't name the
// number: whether this is such a tap.
bool IsTapStale();

// What was typed as a number: the X of "X5" and separators between thousands don't count, and what
// is no whole number, such as 1.5, is 0.
int64_t ParseAmount(const std::string& text);

// What UI::SetText does.
void SetNumberText(Input& field, std::string text);

}  // namespace ostravel
