// Who leads the war between continents, week by week.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupCVCRanking : public BackPopup {
 public:
  std::string eventId;
  int selectedWeek = 0, eventType = 0, mastCode = 0;

  void SetInfo(const std::string& event, int week, int type, int code) {
    eventId = event;
    selectedWeek = week;
    eventType = type;
    mastCode = code;
  }
};

}  // namespace ostravel
