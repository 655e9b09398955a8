'use strict';
// What troops can do at a place of the map, and what keeps them from it.
const { refuse } = require('../services/refuse');
const { isField, isAllianceResource, isMonster, isCharm } = require('../state/map_codes');
const { MarchType, FoCode } = require('../content/codes');

function isAlly(kingdom, fo) {
  const siege = kingdom.land.siege(fo);
  return siege
    ? siege.isHeldBy(kingdom)
    : fo.occupied?.id === kingdom._id ||
        (Boolean(kingdom.allianceId) && fo.occupied?.allianceId === kingdom.allianceId);
}

// The person who holds an object: a castle, field or building
const holderOf = ({ world }, { occupied }) =>
  (occupied?.id && world.person(occupied.id)) || { allianceId: occupied?.allianceId };
// Whether those who march there find their own side
function isFriendly(marshal, march) {
  const { person, target } = marshal.order(march);
  const holder = holderOf(marshal.land, target);
  return holder === person || (Boolean(person.allianceId) && holder.allianceId === person.allianceId);
}

// At war all of a continent stand together.
const isComrade = ({ bf, worldId }, { occupied }) => Boolean(bf.status) && occupied?.worldId === worldId;

function targetOf(kingdom, ask) {
  const [world, x, y] = ask.toLoc;
  // A war may end while he chooses troops for it.
  if (world !== kingdom.loc[0]) throw refuse(kingdom.game.world(world) ? 'cant_move' : 'no_event');
  const fo = kingdom.land.at(x, y);
  if (!fo) throw refuse('not_exist_fo');
  return fo;
}

// What troops can do at an object of the map
function purpose(kingdom, fo) {
  if (isMonster(fo)) return MarchType.attack_monster;
  if (isCharm(fo)) return MarchType.gather;
  if (isField(fo)) return fo.occupied?.id && !isAlly(kingdom, fo) ? MarchType.battle : MarchType.gather;
  return isAlly(kingdom, fo) ? MarchType.support : MarchType.battle;
}

// What has changed since the player looked, so that his troops can't do there what he sends them for
function hindrance(kingdom, fo, marchType) {
  const gathers = marchType === MarchType.gather;
  if (marchType === MarchType.attack_monster || (gathers && !isField(fo))) return 'not_exist_fo';
  if (marchType === MarchType.support) return fo.code === FoCode.kingdom ? 'no_friend' : 'other_hands';
  if (isAlly(kingdom, fo) && !gathers) return 'same_side';
  if (isField(fo)) return gathers ? 'already_occupied' : 'nobody_there';
  return 'cant_attack';
}

// `waits`: friends who gather set out later, and wait there until the site opens.
function checkTarget(kingdom, fo, waits = false) {
  const siege = kingdom.land.siege(fo);
  if (siege) {
    if (!siege.isOpen && (!waits || siege.isOver)) throw refuse('protected_site');
    if (!siege.sideOf(kingdom)) throw refuse('not_in_alliance');
    return;
  }
  if (
    fo._id === `fo-${kingdom._id}` ||
    isAlly(kingdom, fo) ||
    isComrade(kingdom, fo) ||
    isAllianceResource(fo) ||
    !(fo.code === FoCode.kingdom || fo.param.building || (isField(fo) && fo.occupied?.id))
  )
    throw refuse('cant_attack');
  if (fo.occupied?.shield) throw refuse('in_shield'); // gatherers, too
}

module.exports = {
  isAlly,
  holderOf,
  isFriendly,
  targetOf,
  purpose,
  hindrance,
  checkTarget,
};
