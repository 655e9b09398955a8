// A tile renders an object of the map: a figure with its signs. When the object leaves the view,
// the tile is reused. There is a pool of tiles for each object code.
#pragma once

#include <functional>

#include "field/emoji_control.h"
#include "ui/spine_object.h"
#include "ui/ui.h"

namespace ostravel {

class LabelTile : public UI {
 public:
  int x = 0, y = 0;        // the object's anchor cell
  int type = 0, code = 0;  // `code`: of the objects that this tile can show
  Ref<FieldObject> obj;
  Ptr<SpineObject> spineTile;
  Ptr<Node> words;  // texts, gauges and signs: see layers.h

  // Called once, when the tile is created: loads pictures that depend only on the code.
  virtual void SetCode(int) {}
  virtual void SetTile(const Ref<FieldObject>& fo);
  // Called when the object's menu opens, and when the object changes meanwhile.
  virtual void Select(const Ref<FieldObject>& fo);
  virtual void Unselect() {}
  virtual void SetTile(int t, const Ref<Sprite>& s);
  virtual void UpdateOrder();  // objects further down on the map are drawn in front
  virtual void RenderTag() {}  // the zoom changed
  virtual void ShowTerritory() {}
  virtual void HideTerritory() {}
  // Effects that are shown once. Tiles without such an effect ignore the call.
  virtual void RemoveTeleport();  // the object is gone: plays an animation, then releases the tile
  virtual void ShowTeleport() {}
  virtual void ShowSummon() {}
  virtual void ShowDebuff(int) {}
  virtual void ShowActiveSkill(int /*code*/, int /*level*/) {}
  // Animates an attacked monster.
  virtual void PlayMonster(const std::string& /*movement*/, int /*direction*/) {}
  virtual void PlayMonsterIdle() {}

  void SetGrid(int gx, int gy);
  void SetFO(const Ref<FieldObject>& fo);
  void SetFieldObject(const Ref<FieldObject>& fo) { obj = fo; }

  static int SortOrderOf(int y);  // the sorting order for a row of cells

  // Overrides must call the base class.
  void Wake() override;
  void Enabled() override;
  void Disabled() override;
  void OnDestroy() override;

 protected:
  // Shows a player's name in a single line, cut off at an unusual length.
  static void SetName(const Ptr<Text>& text, const std::string& name);
  // Add a figure of "fx" on top of the tile: ShowState while `flag` is true, ShowOnce for one
  // animation.
  Ptr<SpineObject> AddFigure(const std::string& figure, Vec2 at);
  Ptr<SpineObject> ShowState(const Ptr<SpineObject>& current, const std::string& figure, bool flag,
                             Vec2 at);
  float ShowOnce(const std::string& figure, const std::string& movement, Vec2 at,
                 std::function<void()> then = {}, float scale = 1);  // returns the length
  // Delayed action. Runs only if the tile still shows the same object.
  void RunLaterIfStillShown(float seconds, std::function<void()> action);
  void ScaleTag(const Ptr<Node>& tag, float size);  // shrinks the tag less than the map

  EmojiControl emojiControl;

 private:
  Vec2 words_at;            // offset from the anchor
  List<Ptr<Node>> passing;  // effects that are shown once
};

class CharmTile : public LabelTile {
 public:
  void SetCode(int code) override;
};

}  // namespace ostravel
