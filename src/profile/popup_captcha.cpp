#include "profile/popup_captcha.h"

#include "engine/net/http.h"
#include "net/api_account.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupVerisoul, BackPopup, btnLink, btnConfirm)
FIELDS(PopupRecaptcha, BackPopup, lstDigit, imgCaptcha, txtInput, txtTime, btnConfirm)
FIELDS(ItemCaptchaKey, Item, txtKey)

void PopupVerisoul::Start() {
  Listen("/auth/verisoul", &PopupVerisoul::OpenIdentityPage);
  // Neither a mutation nor a query to retry: a page that opens much later would be useless.
  AddClick(btnLink, [] { APIService::SendQuery("/auth/verisoul"); });
  AddClick(btnConfirm, [this] {
    Mutate([] { return APIService::SendMutation("/auth/verisoul/confirm"); },
           &PopupVerisoul::OnConfirm);
  });
}

void PopupVerisoul::OpenIdentityPage(const std::string&, const JSONObject& json) {
  if (json["noAnswer"].Bool()) return;
  const auto& url = Consts::Connect::URL;
  std::string page = url->identityPage.empty() ? url->s3 + "identity.html" : url->identityPage;
  Core::native()->Call("system.link", page + "?session=" + UrlEncode(json["session"].Str()));
}

void PopupVerisoul::OnConfirm(const JSONObject& json) {
  if (!json["valid"].Bool()) return Core::ui()->AddError(Common::GetI2Text("identity_desc"));
  Data()->captcha = nullptr;
  Close();
}

void PopupRecaptcha::Start() {
  AddClick(btnConfirm, &PopupRecaptcha::Confirm);
  lstDigit->Set(
      Values(List<std::string>{"0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "Reset", "←"}));
  Load();
}

void PopupRecaptcha::Load() {
  value.clear();
  SetText(txtInput, value);
  SetImageApi(imgCaptcha, "/auth/captcha");
}

void PopupRecaptcha::FixedFrame() {
  auto captcha = Data()->captcha;
  if (!captcha) return Close();
  int64_t left = Data()->GetRemainSec(captcha->next);
  SetText(txtTime, Common::ConvertSecToTimeString(std::max<int64_t>(left, 0)));
  SetTextColor(txtTime, left < 0 ? 0xFF5400 : 0x54FF00);
}

void PopupRecaptcha::OnClickKey(int index) {
  if (index == 10) return Load();
  if (index == 11 && !value.empty()) value.pop_back();
  if (index < 10) value += char('0' + index);
  SetText(txtInput, value);
  if (int(value.size()) == LENGTH) Confirm();
}

void PopupRecaptcha::Confirm() {
  Mutate([this] { return APIService::CaptchaConfirm(value); }, &PopupRecaptcha::OnConfirm);
}

void PopupRecaptcha::OnConfirm(const JSONObject& json) {
  if (json["valid"].Bool()) return Close();
  Load();
  Core::ui()->AddToast(Common::GetI2Text("captcha_invalid"));
}

void ItemCaptchaKey::Render() { SetText(txtKey, data->value.Str()); }

void ItemCaptchaKey::Select() {
  if (auto popup = Core::ui()->Get<PopupRecaptcha>()) popup->OnClickKey(index);
}

}  // namespace ostravel
