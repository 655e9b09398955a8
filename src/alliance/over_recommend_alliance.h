// Invites a player without an alliance into one.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class OverRecommendAlliance : public Popup {
 public:
  Ref<AllianceData> data;

  void SetInfo(const Ref<AllianceData>& alliance) { data = alliance; }
};

}  // namespace ostravel
