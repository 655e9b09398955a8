// The game's name on the title, as this edition writes it: the server's, and until it comes the
// one of the program.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class TitleLogo : public UI {
 public:
  Ptr<Image> imgLogo;
  static std::string Path();  // on the static file server
  void Start() override;
};

}  // namespace ostravel
