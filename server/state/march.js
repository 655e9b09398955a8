'use strict';
const { FoCode } = require('../content/codes');
const { isMonster } = require('./map_codes');
const { distance } = require('./land');

/**
 * An army on the map, as clients get it. march/orders.js has what only the server knows of it.
 * @typedef {object} March
 * @property {string} _id - state
 * @property {string} kingdomId - state: id of the owner; for monsters that of their fortress
 * @property {string} allianceId - state: the owner's alliance, or ''
 * @property {object} kingdom - state: summary of the owner
 * @property {number} worldId - state: the owner's home world
 * @property {boolean} isBF - contest: the march is in a common world
 * @property {number[]} fromLoc - state: [world, x, y] of the owner's castle
 * @property {number[]} toLoc - state: [world, x, y] of the target
 * @property {number} distance - state: cells
 * @property {string} targetKingdomId - state: owner of the castle that is the target; only one of these four is set
 * @property {string} targetMonsterId - state
 * @property {string} targetBuildingId - alliance: a building of an alliance
 * @property {string} targetShrineId - contest: a shrine or another site of a siege
 * @property {object} param - field: `emoji` above the troops; march: `wave` of an invasion
 * @property {number} marchType - march: MarchType
 * @property {number} state - march: MarchState, the current stage
 * @property {number} time - march: seconds of the current stage
 * @property {string} startTime - march: start of the current stage
 * @property {string} endTime - march: its end
 * @property {number} attackTime - march: seconds of a fight at the start of the way home
 * @property {{code: number, amount: number}[]} troops - march
 * @property {boolean} isRally - march: the leader's march of a rally
 * @property {boolean} useBoost - march: its speed was doubled
 * @property {object} drago - chain: the dragon that accompanies it
 */

// The member that names the target. The client draws the march to the edge of an object of this kind.
function targetIdMember({ code, _id, occupied, param }) {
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
  kingdom: world.personSummary(person),
  worldId: person.worldId,
  isBF: Boolean(world.continents),
  fromLoc: person.loc,
  toLoc: target.loc,
  distance: distance(person.loc, target.loc),
  param: {},
  isRally: false,
  attackTime: 0,
  ...targetIdMember(target),
  ...more,
});

module.exports = { newMarch };
