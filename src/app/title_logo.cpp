#include "app/title_logo.h"

#include "app/version_info.h"
#include "net/connect.h"

namespace ostravel {

FIELDS(TitleLogo, UI, imgLogo)

std::string TitleLogo::Path() {
  if (Config::IsTurkey()) return "img/img_logo_turkish.png";
  if (Config::IsArab()) return "img/img_logo_arabic.png";
  return "img/img_logo.png";
}

void TitleLogo::Start() { SetImageUrl(imgLogo, Consts::Connect::URL->s3 + Path(), true); }

}  // namespace ostravel
