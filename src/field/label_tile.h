// A tile draws an object of the map: a figure with its signs. When the object goes out of view, the
// tile is lent to another object. There is a pool of tiles for each object code.
#pragma once

#include <functional>

#include "field/emoji_control.h"
#include "ui/spine_object.h"
#include "ui/ui.h"

namespace ostravel {

class LabelTile : public UI {
 public:
  int x = 0, y = 0;        // the object's anchor cell
  int type = 0, code = 0;  // `code`: of the objects that this tile can draw
  Ref<FieldObject> obj;
  Ptr<SpineObject> spineTile;
  Ptr<Node> words;  // the tile's texts, gauges and signs: see layers.h

  // Called once, when the pool makes the tile: loads art that depends only on the code.
  virtual void SetCode(int) {}
  virtual void SetTile(const Ref<FieldObject>& fo);
  // Called when the menu of the object opens, or gets newer data.
  virtual void Select(const Ref<FieldObject>& fo);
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

  // A subclass that overrides one of these calls it, too.
  void Wake() override;
  void Enabled() override;
  void Disabled() override;
  void OnDestroy() override;

 protected:
  // Shows a name that players wrote: in one line, and cut off beyond any ordinary name's length.
  static void SetName(const Ptr<Text>& text, const std::string& name);
  // These lay a figure of "fx" over the tile's own figure: ShowState as long as `flag` holds,
  // ShowOnce for one movement.
  Ptr<SpineObject> Lay(const std::string& figure, Vec2 at);
  Ptr<SpineObject> ShowState(const Ptr<SpineObject>& current, const std::string& figure, bool flag,
                             Vec2 at);
  float ShowOnce(const std::string& figure, const std::string& movement, Vec2 at,
                 std::function<void()> then = {}, float scale = 1);  // returns the length
  // Later, if the tile still shows the same object.
  void After(float seconds, std::function<void()> action);
  void ScaleTag(const Ptr<Node>& tag, float size);  // the tag shrinks less than the map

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
