'use strict';
// Which kinds of marches are possible to an object on the map.
const { refuse } = require('../services/refuse');
const { isField, isAllianceResource, isMonster, isCharm } = require('../state/map_codes');
const { MarchType, FoCode } = require('../content/codes');

function isOwnOrAllied(kingdom, fo) {
  const siege = kingdom.land.siegeOf(fo);
  return siege
    ? siege.isHeldBy(kingdom)
    : fo.occupied?.id === kingdom._id ||
        (Boolean(kingdom.allianceId) && fo.occupied?.allianceId === kingdom.allianceId);
}

// The owner of a castle, a field or a building; if an alliance owns it, an object with its id
const ownerOrAllianceOf = ({ world }, { occupied }) =>
  (occupied?.id && world.findPersonInAnyWorld(occupied.id)) || { allianceId: occupied?.allianceId };
// Whether the target belongs to the march's own side
function isTargetFriendly(marchControl, march) {
  const { person, target } = marchControl.orderOf(march);
  const holder = ownerOrAllianceOf(marchControl.land, target);
  return holder === person || (Boolean(person.allianceId) && holder.allianceId === person.allianceId);
}

// In common worlds, all people of a continent are allies.
const isComrade = ({ bf, worldId }, { occupied }) => Boolean(bf.status) && occupied?.worldId === worldId;

function requireTarget(kingdom, ask) {
  const [world, x, y] = ask.toLoc;
  // The world of a war may have closed meanwhile.
  if (world !== kingdom.loc[0]) throw refuse(kingdom.game.world(world) ? 'cant_move' : 'no_event');
  const fo = kingdom.land.objectAt(x, y);
  if (!fo) throw refuse('not_exist_fo');
  return fo;
}

// The type of march that suits an object: attack, gather or support
function marchTypeFor(kingdom, fo) {
  if (isMonster(fo)) return MarchType.attack_monster;
  if (isCharm(fo)) return MarchType.gather;
  if (isField(fo))
    return fo.occupied?.id && !isOwnOrAllied(kingdom, fo) ? MarchType.battle : MarchType.gather;
  return isOwnOrAllied(kingdom, fo) ? MarchType.support : MarchType.battle;
}

// The refusal's code for a march type that isn't possible at this target any more
function codeForWrongMarchType(kingdom, fo, wrongMarchType) {
  const gathers = wrongMarchType === MarchType.gather;
  if (wrongMarchType === MarchType.attack_monster || (gathers && !isField(fo))) return 'not_exist_fo';
  if (wrongMarchType === MarchType.support) return fo.code === FoCode.kingdom ? 'no_friend' : 'other_hands';
  if (isOwnOrAllied(kingdom, fo) && !gathers) return 'same_side';
  if (isField(fo)) return gathers ? 'already_occupied' : 'nobody_there';
  return 'cant_attack';
}

// `waits`: a rally may start before the site opens
function requireAttackable(kingdom, fo, waits = false) {
  const siege = kingdom.land.siegeOf(fo);
  if (siege) {
    if (!siege.isOpen && (!waits || siege.isOver)) throw refuse('protected_site');
    if (!siege.sideIdOf(kingdom)) throw refuse('not_in_alliance');
    return;
  }
  if (
    fo._id === `fo-${kingdom._id}` ||
    isOwnOrAllied(kingdom, fo) ||
    isComrade(kingdom, fo) ||
    isAllianceResource(fo) ||
    !(fo.code === FoCode.kingdom || fo.param.building || (isField(fo) && fo.occupied?.id))
  )
    throw refuse('cant_attack');
  if (fo.occupied?.shield) throw refuse('in_shield'); // of a castle, or of the troops in a field
}

module.exports = {
  isOwnOrAllied,
  ownerOrAllianceOf,
  isTargetFriendly,
  requireTarget,
  marchTypeFor,
  codeForWrongMarchType,
  requireAttackable,
};
