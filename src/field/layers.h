// The layers of the world map, from the ground up: values for `sorting_layer`. SceneField has a
// node for each; what a feature adds to the map belongs below that of its layer, where a cell has
// 140 units and a position is Grid::GetPos.
//
// How hundreds of objects stay cheap: objects are sorted by row, with the sorting_order
// LabelTile::SortOrderOf(y). The texts, gauges and signs of a tile are its child `words`, which
// LabelTile moves to a single canvas for all texts, above trees, troops and clouds. A looping
// WorldFigure is drawn from a film while it is small (engine/draw/film.h): all of them share a
// texture, and each costs one rectangle. Tinted figures are drawn part by part. Tiles are reused,
// and only a few new ones are created in a frame.
#pragma once

namespace ostravel::layers {

enum : int {
  kTouch = -60,   // "Touch": takes taps where no object is
  kGround = -40,  // "WorldMap": the ground
  kFlat = -20,    // "Flat", a canvas for flat things on the ground: footprints, territories
  kThings = 0,    // "FieldMap", "GameMap": trees and objects
  kMarches = 10,  // "MoveMap": marches are visible in woods, too
  kSky = 20,      // "CloudMap": clouds, their shadows, the edge of the world
  kWords = 40,    // "words", a canvas
  kMenu = 60,     // "Menu", a canvas for the menu of an object or march
};

}  // namespace ostravel::layers
