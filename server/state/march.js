'use strict';
const { FoCode } = require('../content/codes');
const { isMonster } = require('./map_codes');
const { distance } = require('./land');

// The member that names the target. The client draws the march to the edge of an object of this kind.
function targetMember({ code, _id, occupied, param }) {
  if (code === FoCode.kingdom) return { targetKingdomId: occupied.id };
  if (isMonster({ code })) return { targetMonsterId: _id };
  if (param.building) return { targetBuildingId: _id };
  return param.shrineCode || param.shield ? { targetShrineId: _id } : {};
}

// `more`: the march's type, troops and other members
const newMarch = ({ game, world }, person, target, more) => ({
  _id: game.newId('march'),
  kingdomId: person._id,
  allianceId: person.allianceId,
  kingdom: world.summary(person),
  worldId: person.worldId,
  isBF: Boolean(world.continents),
  fromLoc: person.loc,
  toLoc: target.loc,
  distance: distance(person.loc, target.loc),
  param: {},
  isRally: false,
  attackTime: 0,
  ...targetMember(target),
  ...more,
});

module.exports = { newMarch };
