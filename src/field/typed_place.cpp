#include "field/typed_place.h"

#include "engine/core/loop.h"
#include "engine/ui/double_tap.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/popup_find_kingdom.h"
#include "services/core.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(TypedPlace, Root, x, y)

void TypedPlace::Init(const Ptr<Input>& column, const Ptr<Input>& row) {
  x = column;
  y = row;
  for (auto& field : {x, y}) {
    field->content = Input::Content::kWholeNumber;
    field->OnChange.Add({this, [this](const std::string&) { typed = true; }});
    field->OnEnd.Add({this, [this](const std::string&) { Go(); }});
  }
  node()->GetOrAdd<InputFocus>()->inputs = {x, y};
  Grid::OnCenterChanged.Add(Handler(this, &TypedPlace::Show));
  EveryFrame(Handler(this, &TypedPlace::CloseTopOnBackKey));
  Show();
}

// The back key first closes a dialog above the window.
void TypedPlace::CloseTopOnBackKey() {
  if (!application::BackPressed()) return;
  const auto questions = FindAllActive<Popup>();
  questions.empty() ? node()->Get<Over>()->Close() : questions.back()->Close();
}

void TypedPlace::Show() {
  if (x->focused() || y->focused()) return;
  x->SetText(std::to_string(int(Grid::center.x)));
  y->SetText(std::to_string(int(Grid::center.y)));
}

void TypedPlace::Go() {
  if (!std::exchange(typed, false)) return Show();
  const auto cell = PopupFindKingdom::CellIn(x, y);
  if (cell != Grid::center) pointer::MarkTypedTextReplaced();
  if (!cell) Core::ui()->AddErrorToast("cant_move");
  if (auto map = FieldControl::instance; map && cell) map->SetGrid(*cell);
  Show();
}

}  // namespace ostravel
