// The layers of the world map, from the ground up: the `sorting_layer` of whatever is drawn there.
// SceneField has an object for each; what a feature adds to the map belongs below that of its
// layer, where 140 units are a cell and a place is Grid::GetPos.
//
// How hundreds of things stay cheap. Things sort among each other by row, with the sorting_order
// LabelTile::OrderOf(y). What is written on a tile, its gauges and its signs, are its child
// `words`: LabelTile hangs it into the one canvas of all words, where it follows the tile and comes
// and goes with it, above trees, troops and clouds. A WorldFigure that plays in a loop is drawn
// from a film while it is small (engine/draw/film.h): all of them share a texture and cost a
// rectangle each. One that is tinted, or wears something, is drawn part by part. Tiles are
// lent, not destroyed, and only a few new ones are made in a frame: the others come with the next.
#pragma once

namespace ostravel::layers {

enum : int {
  kTouch = -60,   // "Touch": what a finger finds where nothing else is
  kGround = -40,  // "WorldMap": the ground
  kFlat = -20,    // "Flat", a canvas for what lies on the ground: footprints, territories
  kThings = 0,    // "FieldMap", "GameMap": trees and objects
  kMarches = 10,  // "MoveMap": who marches is seen in the woods, too
  kSky = 20,      // "CloudMap": drifting clouds, their shadows, the edge of the world
  kWords = 40,    // "words", a canvas
  kMenu = 60,     // "Menu", a canvas for the menu of an object or march
};

}  // namespace ostravel::layers
