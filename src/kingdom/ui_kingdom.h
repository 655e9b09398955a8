// The main screen over the city, and the requests that are sent when the city opens.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class UIKingdom : public UI {
 public:
  Ptr<UIPage> page;
  void Start() override;

 private:
  void OnTaskAll(const std::string&, const JSONObject&);
  void OnPkgRecommend(const std::string&, const JSONObject&);
  void OnPkgList(const std::string&, const JSONObject&);
  int step = 0;  // each reply triggers the next request once
};

}  // namespace ostravel
