// What stands on the map: a figure with its signs, which draws one object after another. There is a
// pool of them for each object code.
#pragma once

#include <functional>

#include "social/emoji_control.h"
#include "ui/spine_object.h"
#include "ui/ui.h"

namespace ostravel {

class LabelTile : public UI {
 public:
  int x = 0, y = 0;        // the object's anchor cell
  int type = 0, code = 0;  // `code`: of the objects that it can draw
  Ref<FieldObject> obj;
  Ptr<SpineObject> spineTile;
  Ptr<Node> words;  // what is written on it, and its gauges and signs: see layers.h

  virtual void SetCode(int) {}  // once, when the pool makes it: art that depends on the code alone
  virtual void SetTile(const Ref<FieldObject>& fo);
  virtual void Select(const Ref<FieldObject>& fo);  // the menu has fresh news of it
  virtual void Unselect() {}
  virtual void SetTile(int t, const Ref<Sprite>& s);
  virtual void UpdateOrder();  // what stands further down the map is drawn in front
  virtual void RenderTag() {}  // the zoom changed
  virtual void ShowTerritory() {}
  virtual void HideTerritory() {}
  // Effects that show once; a tile of another kind has none.
  virtual void RemoveTeleport();  // the object left: the tile goes, too, in its own time
  virtual void ShowTeleport() {}
  virtual void ShowSummon() {}
  virtual void ShowDebuff(int) {}
  virtual void ShowActiveSkill(int /*code*/, int /*level*/) {}
  // A monster that is attacked fights back.
  virtual void PlayMonster(const std::string& /*movement*/, int /*direction*/) {}
  virtual void PlayMonsterIdle() {}

  void SetGrid(int gx, int gy);
  void SetFO(const Ref<FieldObject>& fo);
  void SetFieldObject(const Ref<FieldObject>& fo) { obj = fo; }

  static int OrderOf(int y);  // of everything that stands on a row of cells

  // A subclass that has its own calls these, too.
  void Wake() override;
  void Enabled() override;
  void Disabled() override;
  void OnDestroy() override;

 protected:
  // Whatever players wrote stands in one line, and ends where no honest name does.
  static void SetName(const Ptr<Text>& text, const std::string& name);
  // A figure of "fx" that lies over the tile's own: while something holds, or for one movement.
  Ptr<SpineObject> Lay(const std::string& figure, Vec2 at);
  Ptr<SpineObject> ShowState(const Ptr<SpineObject>& current, const std::string& figure, bool flag,
                             Vec2 at);
  float ShowOnce(const std::string& figure, const std::string& movement, Vec2 at,
                 std::function<void()> then = {}, float scale = 1);  // answers with its length
  // Later, if the tile still shows the same object.
  void After(float seconds, std::function<void()> action);
  void ScaleTag(const Ptr<Node>& tag, float size);  // it shrinks less than the map

  EmojiControl emojiControl;

 private:
  Vec2 words_at;            // from the anchor
  List<Ptr<Node>> passing;  // what shows once
};

class CharmTile : public LabelTile {
 public:
  void SetCode(int code) override;
};

}  // namespace ostravel
