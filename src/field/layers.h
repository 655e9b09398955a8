// The layers of the world map, from the ground up: the `sorting_layer` of whatever is drawn there.
// SceneField has an object for each; what a feature adds to the map belongs below that of its
// layer, where 140 units are a cell and a place is Grid::GetPos.
//
// Cheap to draw, with hundreds of things in view:
// - Things sort among each other by row: sorting_order = LabelTile::OrderOf(y).
// - Words, levels, gauges and signs of a tile are its child `words`. LabelTile hangs it into the
// one
//   canvas of all words, where it follows the tile and comes and goes with it: so the letters of
//   all tiles make a few batches and lie above trees, troops and clouds.
#pragma once

namespace ostravel::layers {

enum : int {
  kTouch = -60,   // "Touch": what a finger finds where nothing else is
  kGround = -40,  // "WorldMap": the ground
  kFlat = -20,    // "Flat", a canvas for what lies on the ground: footprints, territories
  kThings = 0,    // "FieldMap", "GameMap", "MoveMap": trees, objects, marches
  kSky = 20,      // "CloudMap": drifting clouds, their shadows, the edge of the world
  kWords = 40,    // "words", a canvas
  kMenu = 60,     // "Menu", a canvas for the menu of an object or march
};

}  // namespace ostravel::layers
