#include "puzzle/hit_light.h"

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "puzzle/gui_utils.h"
#include "puzzle/level_manager.h"
#include "puzzle/pv_panel_ui.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(objHitLight, UI, imgLight)
FIELDS(ComboWord, UI, imgNum)

// --- a light

void objHitLight::Launch(Vec3 from, int color) {
  const Ptr<PVPanelUI> panel = LevelManager::THIS->panelUI;
  if (!panel) return;
  const Ptr<objHitLight> light = Core::res()->Instant<objHitLight>(GUIUtils::THIS->lights);
  light->from = from.xy();
  light->bend = {0, random::Range(-160.f, 60.f)};
  light->begun = clock::Now();
  const std::string picture =
      "Puzzle/Effects/light_0" + std::to_string(std::clamp(color, 0, 5) + 1);
  for (const auto& image : light->imgLight) SetImage(image, picture);
  light->node()->SetScale(random::Range(0.8f, 1.2f));
  light->Frame();
}

// The light flies in an arc with growing speed; its tail follows its path.
void objHitLight::Frame() {
  const Ptr<PVPanelUI> panel = LevelManager::THIS->panelUI;
  const float gone = float(clock::Now() - begun) / LevelManager::HitTime;
  if (gone >= 1) {
    panel->StartHitEffect();
    return node()->Destroy();
  }
  const Vec2 to = panel->Target();
  const float way = Eased(Easing::kInCirc, gone);
  for (int i = 0; i < imgLight.Count(); i++) {
    const float at = std::max(0.f, way - float(i) * 0.035f);
    imgLight[i]->node()->SetWorldPosition(from + (to - from) * at + bend * (4 * at * (1 - at)));
  }
}

// --- number of waves

void ComboWord::Show() {
  const int waves = LevelManager::THIS->comboCount - 1;
  auto digit = [](int value) { return "Puzzle/UI/ComboNum/hit_num_" + std::to_string(value % 10); };
  SetVisible(imgNum[0], waves >= 10);
  SetImage(imgNum[0], digit(waves / 10));
  SetImage(imgNum[1], digit(waves));
  SetActive(false);  // restarts the animation
  SetActive(true);
  Run(FloatAndHide());
}

Sequence ComboWord::FloatAndHide() {
  constexpr float kLength = 1;
  PlayAnimation(node(), "floating_word", "Animation/");
  co_await Seconds(kLength);
  SetActive(false);
}

}  // namespace ostravel
