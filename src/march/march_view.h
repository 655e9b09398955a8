// A march on the map: its figures, its sound, and the area that takes taps.
#pragma once

#include "field/emoji_control.h"
#include "march/march_troop.h"

namespace engine {
class SoundSource;
}

namespace ostravel {

class MarchView : public Component {
 public:
  static constexpr float NORMAL_SIZE = 120, RALLY_SIZE = 150;
  static float CLICK_AREA;  // of the last march

  int status = 0;  // see MarchObject::GetStatus
  Ref<MarchObject> data;
  Ptr<MarchTroop> troop;
  std::string type;  // name of `troop`'s template
  bool removed = false;

  void Set(const Ref<MarchObject>& d);
  void UpdateTroop();
  void GenerateTroop(const std::string& t);
  void PlaySound();
  void StopSound();
  bool CheckClick(Vec2 pos) const;
  void Remove();

  void Frame() override;
  void Enabled() override;
  void Disabled() override;

 private:
  void SetAttack();
  void AnimateAttackedMonster();
  void UpdatePosition();
  EmojiControl emojiControl;
  Ptr<MarchAttack> attack;  // the figures during a fight
  Ptr<SoundSource> sfx;
  std::string playing;
  bool sounds = true;  // whether sounds were on in the last frame
  int row = -1;        // the row of cells where it is now
};

}  // namespace ostravel
