// A small number on a button, tab or row: how many things wait there.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class WGReddot : public Item {
 public:
  Ptr<Node> goVisible;
  std::string id;  // which of the server's counts, or "custom"
  Ptr<Text> txtCount;
  int customCount = 0;
  bool isForceInput = false;  // shows nothing until its owner gives a count

  void SetCount(int count);
  void ForceRender(int count) { SetCount(count); }
  void Render() override;
  void Start() override;

 private:
  int Count() const;
  void OnUpdate(const std::string&, const JSONObject&) { Render(); }
};

}  // namespace ostravel
