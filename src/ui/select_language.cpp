#include "ui/select_language.h"

#include "services/common.h"
#include "ui/asked_by.h"

namespace ostravel {

FIELDS(PopupSelectLanguage, BackPopup, lstLanguage, btnConfirm)
FIELDS(NodeLanguage, Item, txtValue, imgSelected)

std::string LanguageName(const std::string& code) {
  if (code == "all") return Common::GetI2Text("all_languages");
  return Common::LANG_NAMES_WITH_ALL.Get(Common::LANG_CODES_WITH_ALL.IndexOf(code));
}

const List<std::string>& PopupSelectLanguage::Codes() const {
  return includeAll ? Common::LANG_CODES_WITH_ALL : Common::LANG_CODES;
}

void PopupSelectLanguage::Set(Callback<std::string> h, const std::string& code, bool withAll) {
  handler = std::move(h);
  defaultLangCode = code;
  includeAll = withAll;
  CloseWithOwner(handler, this);
}

void PopupSelectLanguage::Start() {
  lstLanguage->SetHandler({});
  List<std::string> names;
  for (const auto& code : Codes()) names.Add(LanguageName(code));
  lstLanguage->Set(Values(names));
  if (int index = Codes().IndexOf(defaultLangCode); index >= 0) {
    lstLanguage->Select(index);
    lstLanguage->ScrollToTop();
    if (auto scroll = lstLanguage->GetScrollRect())
      scroll->SetVertical(1 - float(index) / float(Codes().Count() - 1));
  }
  AddClick(btnConfirm, &PopupSelectLanguage::Confirm);
}

void PopupSelectLanguage::Confirm() {
  if (const int row = lstLanguage->selectedIndex; row >= 0) handler(Codes()[row]);
  Hide();
}

void NodeLanguage::Start() { AddClick(node(), &Item::Select); }

void NodeLanguage::Render() {
  SetText(txtValue, data->value);
  SetTextColor(txtValue, selected() ? 0x121C2A : 0xFFFFFF);
  SetVisible(imgSelected, selected());
}

}  // namespace ostravel
