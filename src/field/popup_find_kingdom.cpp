#include "field/popup_find_kingdom.h"

#include <charconv>

#include "engine/data/number_signs.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "services/core.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupFindKingdom, Popup, btnBack, btnGo, txtPosX, txtPosY, focuced)

void PopupFindKingdom::Start() {
  AddClick(btnBack, [this] { Hide(); });
  AddClick(btnGo, &PopupFindKingdom::Go);
  auto show = [this](const std::string&) {
    SetButtonInteractive(btnGo, !txtPosX->text().empty() && !txtPosY->text().empty());
  };
  show("");
  for (auto& field : {txtPosX, txtPosY}) {
    field->OnChange.Add(Callback<std::string>(this, show));
    field->content = Input::Content::kWholeNumber;
    field->OnEnd.Add(Callback<std::string>(this, [this](const std::string&) { Go(); }));
  }
  node()->GetOrAdd<InputFocus>()->Init({txtPosX, txtPosY});
}

std::optional<Vec2> PopupFindKingdom::CellIn(const Ptr<Input>& x, const Ptr<Input>& y) {
  auto whole = [](const std::string& typed) {
    const std::string text =
        HasThousandsSeparators(typed) ? NormalizeSeparators(typed) : typed;  // accepts 1,036
    int number = -1;
    const char* end = text.data() + text.size();
    return std::from_chars(text.data(), end, number).ptr == end ? number : -1;
  };
  const int column = whole(x->text()), row = whole(y->text());
  if (!Grid::IsOnMap(column, row)) return {};
  return Vec2{float(column), float(row)};
}

void PopupFindKingdom::Go() {
  // Typing also ends when the window closes.
  if (node()->destroyed() || txtPosX->text().empty() || txtPosY->text().empty()) return;
  auto cell = CellIn(txtPosX, txtPosY);
  if (!cell) return Core::ui()->AddErrorToast("cant_move");
  if (auto map = FieldControl::instance) map->SetGrid(*cell);
  Hide();
}

}  // namespace ostravel
