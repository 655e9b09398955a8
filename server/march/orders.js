'use strict';
// A march is what everybody sees of an army on the map. Its order is what only the server knows:
//
//   person, target     whose troops these are, and the object that they go to
//   foe                the name of who held that when they set out
//   way                seconds of their way home
//   work               seconds at the target, where that is set
//   then, turn         what they do after this leg of their way, see `deeds` of marshal.js, and which leg it is
//   paid               what their lord gave for the way, see in_vain.js
//   spoils             what they bring home, as [code, amount]
//   host               the friend behind whose wall they stand
//   rally              the march of the friend whom they have joined
//   members, coming    of a rally: the marches that have joined it, and those on their way to its leader
//   message, most      of a rally: what its leader says, and how many soldiers have room in it
//
// What gatherers and fighters do adds members of its own.
const { FoCode } = require('../content/codes');
const { isMonster } = require('../state/map_codes');
const { distance } = require('../state/land');

// The target as a march names it: from this the map knows at which edge of the object the march ends.
function aimAt({ code, _id, occupied, param }) {
  if (code === FoCode.kingdom) return { targetKingdomId: occupied.id };
  if (isMonster({ code })) return { targetMonsterId: _id };
  if (param.building) return { targetBuildingId: _id };
  return param.shrineCode || param.shield ? { targetShrineId: _id } : {};
}

// `more`: the type of the march, its troops and whatever else belongs to it
const marchOf = ({ game, world }, person, target, more) => ({
  _id: game.newId('march'),
  kingdomId: person._id,
  allianceId: person.allianceId,
  kingdom: world.summary(person),
  worldId: person.worldId,
  isBF: Boolean(world.continents), // there a whole continent is on one side
  fromLoc: person.loc,
  toLoc: target.loc,
  distance: distance(person.loc, target.loc),
  param: {},
  isRally: false,
  attackTime: 0,
  ...aimAt(target),
  ...more,
});

const orderOf = order => ({ ...order, foe: order.target.occupied?.name, spoils: [], turn: 0 });

module.exports = { marchOf, orderOf };
