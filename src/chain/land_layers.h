// Layers for the map of the whole world: owners of plots, their levels, and those for sale.
#pragma once

#include "engine/draw/canvas.h"
#include "field/lands.h"
#include "field/popup_world_map.h"

namespace ostravel {

class PanelLandInfo;

class LandLayer : public MapLayer {
 protected:
  // A dot for each plot, beginning at the lower left corner.
  class Dots {
   public:
    explicit Dots(Color ground = {0, 0, 0, 0});
    void Set(int index, Color color);  // ignores an invalid index
    void Show(const Ptr<Image>& image) const;

   private:
    std::vector<uint8_t> pixels;
  };
};

// The lines between plots, with the same width at every zoom. When the map is small, only every
// second line or fewer are drawn.
class LandGrid : public Graphic {
 public:
  void Paint(Painter& painter) override;
};

class OverlayLand : public LandLayer {
 public:
  // owned by others, owned by the player
  static constexpr uint32_t STATE_COLORS[] = {0xB2E8352B, 0xB21E78FF};
  Ptr<Image> ownmap;
  Ptr<PanelLandInfo> panelLandInfo;

  void Start() override;
  void Disabled() override;
  bool HandleTap(Vec2 place) override;

 private:
  void OnLands(const JSONObject& json);
};

class OverlayDevelop : public LandLayer {
 public:
  static constexpr int RANK_COLORS[] = {0xD9E99F, 0x9CA96C, 0x6BA762, 0x409050, 0x207F43,
                                        0x0D672E, 0x035229, 0x014321, 0x002713, 0x011200};
  Ptr<Image> fullmap;

  void Start() override;

 private:
  void OnRanks(const JSONObject& json);
};

class OverlaySale : public LandLayer {
 public:
  static constexpr int STATE_COLORS[] = {0x8E62D8, 0xFFC820};  // sold, for sale
  Ptr<Image> fullmap;

  void Start() override;

 private:
  void ShowSoldAndOnSale(const JSONObject& json);
};

}  // namespace ostravel
