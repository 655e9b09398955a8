// The kingdoms of a continent by their points in the war.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupCVCRankingDetail : public BackPopup {
 public:
  std::string eventId;
  int worldId = 0, rank = 0;  // the continent, and its place

  void SetInfo(const std::string& event, int world, int place) {
    eventId = event;
    worldId = world;
    rank = place;
  }
};

}  // namespace ostravel
