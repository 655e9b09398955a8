'use strict';
// A march is the record that clients get. Its order holds what only the server needs:
//
//   person, target     the owner of the troops, and the map object that they march to
//   foe                name of the person who held the target when the march started
//   way                seconds of the way home
//   work               seconds at the target, if that is fixed
//   nextAction, turn   the stage action that follows this stage (march_control.js), and the number of the stage
//   paid               action points and items that were spent, see failed_marches.js
//   spoils             loot that the troops bring home, as [code, amount]
//   host               the person whose castle they support
//   rally              the leader's march of the rally that they have joined
//   members, coming    of a rally: the marches that have joined, and those on their way to the leader
//   message, most      of a rally: the leader's message, and the maximal number of troops
//
// gathering.js and fights.js add members of their own.
const { FoCode } = require('../content/codes');
const { isMonster } = require('../state/map_codes');
const { distance } = require('../state/land');

// The member that names the target in a march. The client draws the march to the edge of an object of this kind.
function aimAt({ code, _id, occupied, param }) {
  if (code === FoCode.kingdom) return { targetKingdomId: occupied.id };
  if (isMonster({ code })) return { targetMonsterId: _id };
  if (param.building) return { targetBuildingId: _id };
  return param.shrineCode || param.shield ? { targetShrineId: _id } : {};
}

// `more`: the march's type, troops and other members
const marchOf = ({ game, world }, person, target, more) => ({
  _id: game.newId('march'),
  kingdomId: person._id,
  allianceId: person.allianceId,
  kingdom: world.summary(person),
  worldId: person.worldId,
  isBF: Boolean(world.continents), // in common worlds, continents fight instead of alliances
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
