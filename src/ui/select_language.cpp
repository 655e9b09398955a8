#include "ui/select_language.h"

#include "services/common.h"
#include "ui/asked_by.h"

namespace ostravel {

FIELDS(PopupSelectLanguage, BackPopup, lstLanguage, btnConfirm)
FIELDS(NodeLanguage, Item, txtValue, imgSelected)

const List<std::string>& PopupSelectLanguage::Names() const {
  return includeAll ? Common::LANG_NAMES_WITH_ALL : Common::LANG_NAMES;
}
const List<std::string>& PopupSelectLanguage::Codes() const {
  return includeAll ? Common::LANG_CODES_WITH_ALL : Common::LANG_CODES;
}

void PopupSelectLanguage::Set(Callback<std::string> h, const std::string& code, bool withAll) {
  handler = std::move(h);
  defaultLangCode = code;
  includeAll = withAll;
  GoWith(handler, this);
}

void PopupSelectLanguage::Start() {
  lstLanguage->SetHandler({});
  lstLanguage->Set(Values(Names()));
  if (int index = Codes().IndexOf(defaultLangCode); index >= 0) {
    lstLanguage->Select(index);
    lstLanguage->ScrollToTop();
    if (auto scroll = lstLanguage->GetScrollRect())
      scroll->SetVertical(1 - float(index) / float(Codes().Count() - 1));
  }
  AddClick(btnConfirm, &PopupSelectLanguage::Confirm);
}

void PopupSelectLanguage::Confirm() {
  if (auto row = lstLanguage->selectedItem)
    handler(Codes()[Names().IndexOf(row->GetData<Value>()->value.Str())]);
  Hide();
}

void NodeLanguage::Start() { AddClick(node(), &Item::Select); }

void NodeLanguage::Render() {
  SetText(txtValue, data->value);
  SetTextColor(txtValue, selected() ? 0x121C2A : 0xFFFFFF);
  SetVisible(imgSelected, selected());
}

}  // namespace ostravel
