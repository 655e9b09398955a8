// What stands over the city, and the questions that the client asks when it comes there.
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
  int step = 0;  // each answer counts once
};

}  // namespace ostravel
