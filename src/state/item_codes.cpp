#include "state/item_codes.h"

namespace ostravel::Consts {

bool ItemCode::IsSeasonEventItem(int code) {
  switch (code) {
    case halloween_candy:
    case christmas_decoration:
    case anniversary_decoration:
    case anniversary_decoration3:
    case valentines_chocolate:
      return true;
  }
  return false;
}

bool ItemCode::CheckEventSkin(int code) {
  switch (code) {
    case merry_christmas:
    case roaming_spirits:
    case happy_anniversary:
    case sweet_anniversary:
    case roaming_spirits_2:
    case valentine_skin:
      return true;
  }
  return false;
}

}  // namespace ostravel::Consts
