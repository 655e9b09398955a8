#include "chain/popup_exchange.h"

#include "services/common.h"

namespace ostravel {

FIELDS(PopupExchange, BackPopup, txtTitle, txtReslut, txtContent, imgTarget, imgArrow, imgResult,
       btnYes, btnNo)

void PopupExchange::Start() {
  BackPopup::Start();
  AddClick(btnYes, [this] {
    std::exchange(handler, {})();
    Hide();
  });
  AddClick(btnNo, [this] { Hide(); });
}

void PopupExchange::SetData(double amount, const std::string& publicKey, Handler yes, bool osva,
                            bool wosva) {
  handler = std::move(yes);
  const char* const arrives = !osva ? "dst" : wosva ? "wosva" : "osva";
  SetText(txtTitle, osva ? Common::GetI2Text(wosva ? "wosva_poly" : "osva_eth") : "ZOD");
  SetText(txtContent,
          Common::GetI2Text(std::string("confirm_") + arrives + "_take", amount, publicKey));
  SetImage(imgTarget, osva ? "Image/icon/icon_item/icon_10104136" : "Image/icon/icon100_dsa");
  SetImage(imgArrow, osva ? "Image/img/img_arrow" : "Image/img/img_arrow_04");
  SetImage(imgResult, std::string("Image/icon/icon100_") + arrives);
  const float size = osva ? 150 : 200;
  imgResult->node()->SetSize({size, size});
  SetTextColor(txtReslut, osva ? 0x04F4F5 : 0xFFEA00);
}

}  // namespace ostravel
