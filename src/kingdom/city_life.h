// What lives in the city: people in the streets, boats on the river, doves, the shadows of clouds.
// The more the castle has grown, the more people come.
#pragma once

#include "engine/draw/figure.h"
#include "state/forward.h"

namespace ostravel {

class CityLife : public Component {
 public:
  // Begins the life of the city. The buildings on `ground` hide people who walk behind them; `sky`
  // lies over everything.
  void Settle(const Ptr<Node>& ground, const Ptr<Node>& sky);
  // Draws a thing before all that stands further back, and behind all that stands further in front.
  void Place(const Ptr<Node>& thing);
  void Welcome(int people);

  void Frame() override;

 private:
  struct Walker {
    Ptr<Node> node;
    Ptr<Figure> figure;
    int from = 0, to = 0;  // spots
    float at = 0, length = 1, speed = 1, rest = 0;
    Vec2 aside;  // nobody walks in the middle of the road
  };
  struct Traveller {
    Ptr<Node> node;
    List<Vec2> way;
    int next = 1;
    float speed = 1, rest = 0;
    bool returns = false;  // a boat turns, a cloud comes anew
  };

  Ptr<Figure> Add(const std::string& name, const Ptr<Node>& parent, Vec2 place, float size);
  Node* BandAt(float y) const;
  void Walk(Walker& walker, float seconds);
  void Turn(Walker& walker);
  void Travel(Traveller& traveller, float seconds);

  List<float> rows;       // the places' heights, from back to front
  List<Ptr<Node>> bands;  // the layers between the rows: one more than rows
  List<Vec2> spots;
  List<List<int>> roads;  // from each spot
  List<Walker> walkers;
  List<Traveller> travellers;
  float drifted = 0;  // seconds since clouds moved
};

}  // namespace ostravel
