// Animated life in the city: people in the streets, boats, doves, shadows of clouds. A higher
// castle level brings more people.
#pragma once

#include "engine/draw/figure.h"
#include "state/forward.h"

namespace ostravel {

class CityLife : public Component {
 public:
  // Creates all figures. The buildings on `ground` hide people behind them; `sky` is above
  // everything.
  void Init(const Ptr<Node>& ground, const Ptr<Node>& sky);
  // Puts a node into the layer that fits its height, so that nearer things are drawn in front.
  void MoveToLayer(const Ptr<Node>& thing);
  void AddPeopleUpTo(int people);

  void Frame() override;

 private:
  struct Walker {
    Ptr<Node> node;
    Ptr<Figure> figure;
    int from = 0, to = 0;  // spots
    float at = 0, length = 1, speed = 1, rest = 0;
    Vec2 aside;  // offset from the middle of the road
  };
  struct Traveller {
    Ptr<Node> node;
    List<Vec2> way;
    int next = 1;
    float speed = 1, rest = 0;
    bool returns = false;  // a boat turns around, a cloud starts again
    bool soft = false;     // a cloud's shadow
  };

  Ptr<Figure> Add(const std::string& name, const Ptr<Node>& parent, Vec2 place, float size);
  Node* LayerAt(float y) const;
  void MoveWalker(Walker& walker, float seconds);
  void ChooseNextSpot(Walker& walker);
  void MoveTraveller(Traveller& traveller, float seconds);

  List<float> rows;       // heights of the building positions, from back to front
  List<Ptr<Node>> bands;  // layers between the rows: one more than rows
  List<Vec2> spots;
  List<List<int>> roads;  // spots that can be reached from each spot
  List<Walker> walkers;
  List<Traveller> travellers;
  float drifted = 0;  // seconds since the clouds moved last
};

}  // namespace ostravel
