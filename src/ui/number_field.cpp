#include "ui/number_field.h"

#include <algorithm>

#include "engine/data/number_signs.h"
#include "engine/ui/double_tap.h"
#include "ui/ui.h"

namespace ostravel {

// The text that a field gets when typing ends.
struct PendingText : Component {
  std::string text;
  bool waits = false;
};
FIELDS(PendingText, Root)

void BindNumberField(const Ptr<Input>& field, Callback<int64_t> choose) {
  Ptr<PendingText> correction = field->node()->GetOrAdd<PendingText>();
  field->OnChange.Add({field.get(), [correction, choose](const std::string& typed) {
                         correction->waits = false;
                         choose(ParseAmount(typed));
                       }});
  field->OnEnd.Add({field.get(), [field, correction](const std::string& typed) {
                      if (!std::exchange(correction->waits, false)) return;
                      if (ParseAmount(typed) != ParseAmount(correction->text))
                        pointer::MarkTypedTextReplaced();
                      field->SetText(correction->text);
                    }});
}

void SetNumberOrDeferWhileTyping(Input& field, std::string text) {
  auto* correction = field.node()->Get<PendingText>();
  if (correction && field.focused()) {
    correction->text = std::move(text);
    correction->waits = true;
    return;
  }
  // A push changed the amount, and with it what the buttons beside the field do.
  if (correction && !field.text().empty() && ParseAmount(text) != ParseAmount(field.text()))
    if (auto* screen = field.node()->HereOrAbove<UI>()) pointer::MarkChanged(screen->node());
  field.SetText(std::move(text));
}

bool IsTapStale() {
  const bool isNew = pointer::TargetJustChanged();
  if (isNew) log::Info("a tap does nothing: what it presses had just changed");
  return isNew;
}

int64_t ParseAmount(const std::string& text) {
  constexpr int64_t kMost = 1'000'000'000'000;
  if (text.find_first_of(".,") != std::string::npos && !HasThousandsSeparators(text)) return 0;
  int64_t amount = 0;
  bool minus = false;
  for (char c : NormalizeSeparators(text)) {
    if (c == '-' && amount == 0)
      minus = true;
    else if (c >= '0' && c <= '9')
      amount = std::min(kMost, amount * 10 + (c - '0'));
    else if (c != ' ' && c != 'X')
      return 0;
  }
  return minus ? -amount : amount;
}

}  // namespace ostravel
