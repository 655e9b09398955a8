// What the VIP levels give.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupVip : public BackPopup {};

}  // namespace ostravel
