#include "kingdom/city_life.h"

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/redraw_later.h"
#include "engine/data/json.h"
#include "kingdom/kingdom_control.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(CityLife, Root)

namespace {

constexpr float kTall = 1.15f;
constexpr const char* kLooks[] = {"smith", "maid", "farmer", "trader",
                                  "lady",  "monk", "baker",  "guard"};

Vec2 PlaceOf(const Json& x, const Json& y) { return KingdomControl::PlaceOf(x.Float(), y.Float()); }

}  // namespace

void CityLife::Init(const Ptr<Node>& ground, const Ptr<Node>& sky) {
  const std::vector<Node*> slots = ground->children();
  for (size_t i = 0; i <= slots.size(); ++i) {
    bands.Add(Node::Create("street", ground.get()));
    bands.back()->SetSiblingIndex(int(2 * i));
    if (i < slots.size()) rows.Add(slots[i]->position().y);
  }
  const Json& layout = CityArt::LoadLayout();
  Json points = layout["spots"], ways = layout["ways"], things = layout["things"];
  for (int i = 0; i < points.Count(); ++i) spots.Add(PlaceOf(points[i][0], points[i][1]));
  roads.resize(spots.size());
  for (int i = 0; i < ways.Count(); ++i) {
    int a = ways[i][0].Int(), b = ways[i][1].Int();
    roads[a].Add(b);
    roads[b].Add(a);
  }
  for (int i = 0; i < things.Count(); ++i) {
    Json thing = things[i];
    Vec2 place = PlaceOf(thing[1], thing[2]);
    Add(thing[0].Str(), LayerAt(place.y), place, thing[3].Float());
  }
  Json lines = layout["travellers"];
  for (int i = 0; i < lines.Count(); ++i) {
    Traveller one;
    std::string name = lines[i][0].Str();
    one.speed = lines[i][1].Float();
    for (int k = 2; k < lines[i].Count(); ++k) one.way.Add(PlaceOf(lines[i][k][0], lines[i][k][1]));
    one.returns = name.starts_with("boat");
    one.soft = name == "cloud_shade";
    one.node = Add(name, one.returns ? bands[0] : sky, one.way[0], 1)->node();
    // Boats and clouds start somewhere on their way.
    MoveTraveller(one, random::Range(0.f, 90.f));
    travellers.Add(one);
  }
}

Ptr<Figure> CityLife::Add(const std::string& name, const Ptr<Node>& parent, Vec2 place,
                          float size) {
  Node* node = Node::Create(name, parent.get());
  node->SetPosition(place);
  node->SetScale({size, std::abs(size), 1});
  auto* figure = node->Add<Figure>();
  figure->player.SetData(Core::res()->Get<FigureData>(name));
  figure->player.time_scale = random::Range(0.9f, 1.1f);
  return figure;
}

void CityLife::AddPeopleUpTo(int people) {
  if (spots.empty()) return;
  while (walkers.Count() < people) {
    Walker one;
    one.to = random::Range(0, spots.Count());
    one.figure = Add("folk", bands[0], spots[one.to], kTall);
    one.node = one.figure->node();
    one.figure->player.SetSkin(kLooks[size_t(walkers.Count()) % std::size(kLooks)]);
    one.speed = random::Range(13.f, 20.f);
    one.figure->player.time_scale = one.speed / 16;
    one.aside = {random::Range(-9.f, 9.f), random::Range(-5.f, 5.f)};
    ChooseNextSpot(one);
    one.at = random::Range(0.f, one.length);
    MoveWalker(one, 0);
    walkers.Add(one);
  }
}

void CityLife::Frame() {
  if (behind::Has(node())) return;
  const RedrawLater pace;
  float seconds = float(clock::Delta());
  for (auto& walker : walkers) MoveWalker(walker, seconds);
  // The shadows of clouds are soft and slow, so without a graphics card they may move in steps.
  const float step = RedrawLater::DeferredInterval() > 0 ? 0.2f : 0;
  drifted += seconds;
  const bool drift = drifted >= step;
  for (auto& traveller : travellers) {
    if (!traveller.soft) MoveTraveller(traveller, seconds);
    if (traveller.soft && drift) MoveTraveller(traveller, drifted);
  }
  if (drift) drifted = 0;
}

void CityLife::MoveToLayer(const Ptr<Node>& thing) {
  thing->SetParent(LayerAt(thing->position().y), true);
}

// The layer for a figure at this height.
Node* CityLife::LayerAt(float y) const {
  int band = 0;
  while (band < rows.Count() && rows[band] > y) ++band;
  return bands[band].get();
}

// Chooses the next spot, and turns back only at the end of a road.
void CityLife::ChooseNextSpot(Walker& walker) {
  List<int> next = roads[walker.to];
  if (next.Count() > 1) next.Remove(walker.from);
  walker.from = std::exchange(walker.to, next[random::Range(0, next.Count())]);
  Vec2 way = spots[walker.to] - spots[walker.from];
  walker.at = 0;
  walker.length = std::max(1.f, way.Length());
  walker.figure->player.Set(way.y > 0 ? "walk_away" : "walk", true);
  walker.node->SetScale({way.x < 0 ? -kTall : kTall, kTall, 1});
}

void CityLife::MoveWalker(Walker& walker, float seconds) {
  if (walker.rest > 0) {
    walker.rest -= seconds;
    if (walker.rest <= 0) ChooseNextSpot(walker);
    return;
  }
  walker.at += walker.speed * seconds;
  float share = std::min(1.f, walker.at / walker.length);
  Vec2 place = spots[walker.from] + (spots[walker.to] - spots[walker.from]) * share + walker.aside;
  Node* band = LayerAt(place.y);
  if (walker.node->parent() != band) walker.node->SetParent(band);
  walker.node->SetPosition(place);
  if (share < 1) return;
  constexpr float kChats = 0.3f;
  if (random::Range(0.f, 1.f) > kChats) return ChooseNextSpot(walker);
  walker.rest = random::Range(2.f, 9.f);
  walker.figure->player.Set("stand", true);
}

void CityLife::MoveTraveller(Traveller& traveller, float seconds) {
  auto& [node, way, next, speed, rest, returns, soft] = traveller;
  rest -= seconds;
  if (rest > 0) return;
  Vec2 place = node->position().xy();
  for (float far = speed * seconds; far > 0;) {
    Vec2 left = way[next] - place;
    float step = std::min(far, left.Length());
    if (left.Length() > 0) place = place + left * (step / left.Length());
    far -= step;
    if (step < left.Length()) break;
    if (++next < way.Count()) continue;
    if (returns) std::reverse(way.begin(), way.end());
    place = way[0];
    next = 1;
    rest = random::Range(2.f, 12.f);
    break;
  }
  node->SetPosition(place);
  if (float x = way[next].x - place.x; x != 0) node->SetScale({x < 0 ? -1.f : 1.f, 1, 1});
}

}  // namespace ostravel
