#include "kingdom/ui_kingdom.h"

#include "engine/core/settings.h"
#include "net/api_dragons.h"
#include "net/api_kingdom.h"
#include "net/api_packages.h"
#include "state/data_manager.h"
#include "ui/app.h"

namespace ostravel {

FIELDS(UIKingdom, UI, page)

void UIKingdom::Start() {
  Listen("/kingdom/task/all", &UIKingdom::OnTaskAll);
  Listen("/pkg/recommend", &UIKingdom::OnPkgRecommend);
  Listen("/pkg/list", &UIKingdom::OnPkgList);
  App::ShowTitle(false);
  App::InitCanvas();
  auto data = Data();
  if (!std::exchange(data->enterKingdom, true)) {
    data->deviceInfo.Set("pushId", data->pushId);
    if (settings::GetInt("ck_referrer") == 0 && data->referrer) {
      data->deviceInfo.Set("referrer", data->referrer);
      settings::SetInt("ck_referrer", 1);
    }
  }
  APIService::TaskAll();
  page->SetVisible(true, 1);  // when the clouds open
}

void UIKingdom::OnTaskAll(const std::string&, const JSONObject&) {
  if (step == 0) step = 1, APIService::PkgRecommend();
}

void UIKingdom::OnPkgRecommend(const std::string&, const JSONObject&) {
  constexpr int kOffers = 8;
  if (step == 1) step = 2, APIService::PkgList(kOffers);
}

void UIKingdom::OnPkgList(const std::string&, const JSONObject&) {
  if (step == 2) step = 3, APIService::GetDragoLairList();
}

}  // namespace ostravel
