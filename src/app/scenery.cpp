#include "app/scenery.h"

#include <cmath>

#include "engine/core/loop.h"
#include "engine/core/redraw_later.h"
#include "services/connect.h"
#include "services/version_info.h"

namespace ostravel {

FIELDS(Scenery, UI, goStage, edge)
FIELDS(TitleScenery, Scenery, clouds, birds, flags, sails)
FIELDS(TitleLogo, UI, imgLogo)

void Scenery::Fit() {
  Vec2 screen = node()->size(), art = goStage ? goStage->size() : Vec2{};
  if (art.x <= 0 || art.y <= 0) return;
  float scale = std::max({1.f, screen.x / art.x, screen.y / art.y});
  goStage->SetScale(scale);
  goStage->SetPosition(Vec2{std::min(0.f, screen.x / 2 - edge * scale), 0});
}

void TitleScenery::Start() {
  Scenery::Start();
  for (auto& cloud : clouds) clouds_at.Add(cloud->position().xy());
  for (auto& bird : birds) birds_at.Add(bird->position().xy());
}

void TitleScenery::Frame() {
  float now = float(clock::Now());
  if (now - moved < 0.03f) return;  // thirty frames a second are enough
  moved = now;
  const RedrawLater pace;
  // Clouds are large, so without a graphics card they are only redrawn after about a pixel.
  const float step = RedrawLater::DeferredInterval() > 0 ? 0.15f : 0;
  const bool drift = now - drifted >= step;
  if (drift) drifted = now;
  constexpr float kWay = 3000;  // from beyond one edge to beyond the other
  for (int i = 0; drift && i < clouds.Count(); i++) {
    float x = clouds_at[i].x + now * (5 + 2 * float(i % 3)) + kWay / 2;
    clouds[i]->SetPosition(Vec2{x - std::floor(x / kWay) * kWay - kWay / 2, clouds_at[i].y});
  }
  for (int i = 0; i < birds.Count(); i++) {
    float phase = now * 0.25f + float(i) * 0.4f;
    birds[i]->SetPosition(birds_at[i] + Vec2{90 * std::sin(phase), 22 * std::sin(phase * 2.3f)});
    birds[i]->SetScale({1, 0.75f + 0.25f * std::sin(now * 5 + float(i) * 2), 1});
  }
  for (int i = 0; i < flags.Count(); i++) {
    float phase = now * 4 + float(i) * 1.3f;
    flags[i]->SetScale({0.9f + 0.1f * std::sin(phase), 1, 1});
    flags[i]->SetRotation(5 * std::sin(phase * 0.7f));
  }
  sails->SetRotation(-25 * now);
}

std::string TitleLogo::Path() {
  if (Config::IsTurkey()) return "img/img_logo_turkish.png";
  if (Config::IsArab()) return "img/img_logo_arabic.png";
  return "img/img_logo.png";
}

void TitleLogo::Start() { SetImageUrl(imgLogo, Consts::Connect::URL->s3 + Path(), true); }

}  // namespace ostravel
