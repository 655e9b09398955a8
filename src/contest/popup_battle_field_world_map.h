// The map of a whole battlefield, with the sites and points of both sides.
#pragma once

#include "field/map_popup.h"

namespace ostravel {

// The sites and points of one side.
class PanelBFWorldmapObjectList : public UI {
 public:
  Ptr<Text> txtTitle, txtPoint;
  Ptr<Node> panelAlly, imgMedal;
  List<Ptr<Image>> imgObject;
  List<Ptr<Text>> txtValue;
  int worldId = 0;
  List<int> value;  // numbers of councils, shrines, citadels and towers

  void SetData(int world, const List<Ref<WorldObjectData>>& objects);
  void SetRanking(int64_t point);
  void Start() override;
  void Render() override;
};

// The marks on the map, and the land around citadels.
class BFOverlayObject : public UI {
 public:
  List<Ptr<Node>> tiles;  // marks by object type
  Ptr<Node> imgAllyArea, container;

  void Draw(List<Ref<WorldObjectData>> objects);
  std::vector<Node*> TappableMarks() const;

 private:
  int areas = 0;  // number of land pictures, which are below the marks
  void AddMark(const Ptr<Node>& mark, const WorldObjectData& object, const std::string& picture,
               float scale);
};

class PopupBattleFieldWorldMap : public MapPopup {
 public:
  List<Ptr<PanelBFWorldmapObjectList>> lstObjectList;  // by side
  Ptr<BFOverlayObject> overlay;
  Ptr<Slider> slShrineTime, slCongressTime;
  Ptr<Text> txtShrineTime, txtCongressTime;
  List<Ref<WorldObjectData>> objects;
  List<Ref<BFRankingData>> rankingData;

  PopupBattleFieldWorldMap();
  void Start() override;

 protected:
  std::vector<Node*> TappableMarks() const override { return overlay->TappableMarks(); }

 private:
  void FetchObjects();
  void FetchContinentPoints();
  void OnContinentPoints(const JSONObject& json);
  void OnObjects(const JSONObject& json);
  void RenderShrineAndCouncilTimes();
  void ShowTimeToOpenOrClose(int siteType, const Ptr<Text>& text, const Ptr<Slider>& bar);
};

}  // namespace ostravel
