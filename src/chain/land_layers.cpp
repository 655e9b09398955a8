#include "chain/land_layers.h"

#include <cmath>

#include "chain/panel_land_info.h"
#include "engine/data/mapper.h"
#include "engine/draw/picture.h"
#include "net/api.h"
#include "services/utilities.h"

namespace ostravel {

FIELDS(LandLayer, MapLayer)
FIELDS(LandGrid, Graphic)
FIELDS(OverlayLand, LandLayer, ownmap, panelLandInfo)
FIELDS(OverlayDevelop, LandLayer, fullmap)
FIELDS(OverlaySale, LandLayer, fullmap)

// --- dots

LandLayer::Dots::Dots(Color ground) : pixels(size_t(Lands::COUNT) * 4) {
  for (int i = 0; i < Lands::COUNT; ++i) Set(i, ground);
}

void LandLayer::Dots::Set(int index, Color color) {
  if (index < 0 || index >= Lands::COUNT) return;
  const int x = index % Lands::SIDE, y = index / Lands::SIDE;  // pictures begin with the top row
  uint8_t* at = &pixels[size_t((Lands::SIDE - 1 - y) * Lands::SIDE + x) * 4];
  for (float part : {color.r, color.g, color.b, color.a}) *at++ = uint8_t(std::lround(part * 255));
}

// Keeps the dots sharp at any zoom.
void LandLayer::Dots::Show(const Ptr<Image>& image) const {
  auto texture = Texture::FromPixels(Lands::SIDE, Lands::SIDE, pixels.data());
  texture->smooth = false;
  SetImage(image, Sprite::Whole(texture));
}

// --- lines

void LandGrid::Paint(Painter& painter) {
  constexpr float kWidth = 1.3f, kNearest = 12;  // pixels
  const Color ink = Color::Rgb(0x5A3A20, 0.42f);
  const Rect all = LocalRect();
  const float pixel = 1 / painter.PixelsPerUnit(), width = kWidth * pixel;
  float step = Lands::ON_MAP;
  while (step < kNearest * pixel) step *= 2;
  painter.SetTint(ink);
  for (float x = all.x; x <= all.right(); x += step)
    if (painter.IsVisible({x - width, all.y, 2 * width, all.h}))
      painter.Stroke({x, all.y}, {x, all.top()}, width);
  for (float y = all.y; y <= all.top(); y += step)
    if (painter.IsVisible({all.x, y - width, all.w, 2 * width}))
      painter.Stroke({all.x, y}, {all.right(), y}, width);
}

// --- owners

void OverlayLand::Start() {
  SetVisible(ownmap, false);
  Dots().Show(minimap);
  WatchQuery(nullptr, [] { return APIService::SendQuery("/field/worldmap/lands"); },
             &OverlayLand::OnLands, {"s/land/buy/complete", "s/wallet/link"});
}

void OverlayLand::Disabled() { SetVisible(panelLandInfo, false); }

void OverlayLand::OnLands(const JSONObject& json) {
  Dots owners, profiles({0, 0, 0, 0.5f});
  // may have tens of thousands of entries, so it isn't read into records
  const Json lands = json["lands"];
  for (int i = 0; i < lands.Count(); ++i) {
    const Json land = lands[i];
    if (land.Count() < 3) continue;
    const int index = Lands::IndexOf(land[1].Long());
    profiles.Set(index, ColorUtil::GetColor(land[2].Int()));
    owners.Set(index, ColorUtil::GetColor32(STATE_COLORS[land[0].Long() == 0]));
  }
  profiles.Show(minimap);
  owners.Show(ownmap);
  SetVisible(ownmap, true);
}

bool OverlayLand::HandleTap(Vec2 place) {
  panelLandInfo->Show(int(std::floor(place.x / Lands::ON_MAP)),
                      int(std::floor(place.y / Lands::ON_MAP)));
  return true;
}

// --- levels

void OverlayDevelop::Start() {
  Dots().Show(minimap);
  Dots().Show(fullmap);
  Query(
      nullptr, [] { return APIService::SendQuery("/field/worldmap/devrank"); },
      &OverlayDevelop::OnRanks);
}

void OverlayDevelop::OnRanks(const JSONObject& json) {
  const std::string ranks = json["lands"].Str();
  Dots dots;
  for (int i = 0; i < Lands::COUNT && i < int(ranks.size()); ++i)
    if (const char digit = ranks[size_t(i)]; digit >= '0' && digit <= '9')
      dots.Set(i, ColorUtil::GetColor(RANK_COLORS[digit - '0']));
  dots.Show(minimap);
  dots.Show(fullmap);
}

// --- offers

void OverlaySale::Start() {
  SetVisible(fullmap, false);
  Dots().Show(minimap);
  WatchQuery(nullptr, [] { return APIService::SendQuery("/field/worldmap/sale"); },
             &OverlaySale::ShowSoldAndOnSale, {"s/land/buy/complete", "s/wallet/link"});
}

void OverlaySale::ShowSoldAndOnSale(const JSONObject& json) {
  Dots dots;
  int state = 0;
  for (const char* list : {"soldOuts", "onSales"}) {
    const Color color = ColorUtil::GetColor(STATE_COLORS[state++]);
    for (int64_t id : ReadList<int64_t>(json[list])) dots.Set(Lands::IndexOf(id), color);
  }
  dots.Show(minimap);
  dots.Show(fullmap);
  SetVisible(fullmap, true);
}

}  // namespace ostravel
