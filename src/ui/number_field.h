// Fields for typing an amount or a place. Price and buttons follow each key, but the field itself
// is corrected only when typing ends: otherwise, an erased 1 would come back at once, and 20 would
// become 120.
#pragma once

#include "engine/ui/widgets.h"
#include "state/forward.h"

namespace ostravel {

// Call this once, in Start:
//
//   BindNumberField(inputField, {this, &PopupInventory::SetAmount});
//
// SetAmount is called with the number after each key. It limits the number, and renders
// everything that depends on it, including the field: while somebody types, UI::SetText keeps the
// new text until typing ends. If the number changes then, the tap that ended the typing sends no
// mutation, since the player hasn't seen what it would do.
void BindNumberField(const Ptr<Input>& field, Callback<int64_t> choose);

// Whether what was tapped had changed too shortly before for anybody to see it. For taps that send
// no mutation themselves, but open a dialog that doesn't name the number.
bool IsTapStale();

// Parses a typed number. Ignores the X of "X5" and thousands separators; anything that isn't a
// whole number, such as 1.5, gives 0.
int64_t ParseAmount(const std::string& text);

// Sets the field's text, or delays that while somebody types.
void SetNumberOrDeferWhileTyping(Input& field, std::string text);

}  // namespace ostravel
