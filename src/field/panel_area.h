// Shows the position of the view and the distance to the castle, with buttons to other places.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelArea : public UI {
 public:
  Ptr<Node> btnFind, btnWorldMap, btnField, btnLand, btnReturn, btnBookmark;
  Ptr<Node> direct;  // an arrow towards the castle
  Ptr<Text> txtLocation, txtDistance, txtServer;
  Ptr<Node> objServer;

  void VisitMode();
  void NormalMode();
  void Find();
  void Return();  // moves the view to the castle
  void OnClickWorldMap();
  void OnClickLandMode();
  void OnClickFieldMode();
  void Start() override;
  void Render() override;

  // From white for near to red for far. Also used for bookmarks.
  static int DistanceRgb(int cells);
  static std::string ColoredDistance(int cells, const char* textKey = nullptr);
};

// The name of an object or march, with its position and buttons to bookmark and share it.
class PanelLocationInfo : public UI {
 public:
  Ref<FieldObject> fo;
  Ref<MarchObject> mo;
  Ptr<Text> txtName, txtLocation;
  Ptr<Image> imgRibbon;
  Ptr<Node> goBookmark, btnBookmark, btnShare, panelLocation;

  void Set(const Ref<FieldObject>& o);
  void Set(const Ref<MarchObject>& o);
  void Bookmark();
  void Share();
  bool IsBookmark() const { return bool(GetBookmark()); }
  Ref<BookmarkData> GetBookmark() const;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
