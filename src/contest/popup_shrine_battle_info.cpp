#include "contest/popup_shrine_battle_info.h"

namespace ostravel {

FIELDS(PopupShrineBattleInfo, BackPopup, txtDesc)

void PopupShrineBattleInfo::Start() {
  Node* content = txtDesc->node()->parent();
  content->SetSize({content->size().x, txtDesc->Measure(content->size().x).y});
}

}  // namespace ostravel
