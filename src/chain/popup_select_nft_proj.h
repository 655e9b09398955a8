// Chooses the collection for an alliance's members.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupSelectNftProj : public BackPopup {
 public:
  Ptr<ListView> lstNftProject;
  Callback<int> handler;  // called with the selected number, 0 for none

  void Set(Callback<int> action) { handler = std::move(action); }
  void Start() override;

 private:
  void OnProjects(const JSONObject& json);
  void OnSelect();
};

}  // namespace ostravel
