'use strict';
// What troops can do: their might, load and speed; and the places on the map that they go to.
const { isMonster, isField } = require('../state/map_codes');
const { troopsGift, aloneGift } = require('../content/abilities');
const { MarchType, AbilityCode, FoCode, TroopType } = require('../content/codes');
const { allTroops, troopShare } = require('../state/neighbour_troops');
const { findRow } = require('../state/tables');
const { withBonuses } = require('../profile/combat_boosts');

const SCOUT = 100; // as fast as these ride

const boosted = (person, codes, base) =>
  person.boosted ? person.boosted(codes, base) : person.isNeighbour ? withBonuses(person, codes, base) : base;

// What the troops can do together: attack, defence and health
function might(person, troops) {
  return troops.reduce((sum, { code, amount }) => {
    const { type, attack, defense, hp } = findRow('troop', code);
    return (
      sum +
      (amount *
        (boosted(person, [AbilityCode.troops_attack, troopsGift(type, 'attack')], attack) +
          boosted(person, [AbilityCode.troops_defense, troopsGift(type, 'defense')], defense) +
          boosted(person, [AbilityCode.troops_hp, troopsGift(type, 'hp')], hp))) /
        4
    );
  }, 0);
}

// In single precision, as players' clients reckon
const load = (person, troops) =>
  Math.floor(
    troops.reduce((sum, { code, amount }) => {
      const { type, carry } = findRow('troop', code);
      const each = boosted(person, [AbilityCode.troops_storage, troopsGift(type, 'storage')], carry);
      return Math.fround(sum + Math.fround(each * amount));
    }, 0),
  );

// Seconds for a way: the slowest sets the pace.
function wayTime(person, troops, distance, marchType, target) {
  const kinds = new Set(troops.map(({ code }) => findRow('troop', code).type));
  const hostile =
    target.code === FoCode.kingdom &&
    (!person.allianceId || target.occupied?.allianceId !== person.allianceId);
  const speeds = troops.map(({ code }) => {
    const { type, speed } = findRow('troop', code);
    const codes = [AbilityCode.troops_speed, troopsGift(type, 'speed')];
    if (kinds.size === 1) codes.push(aloneGift(type));
    if (type === TroopType.cavalry && marchType === MarchType.battle && hostile)
      codes.push(AbilityCode.cav_spd_when_atkkingdom);
    if (
      type === TroopType.cavalry &&
      marchType === MarchType.battle &&
      isField(target) &&
      target.occupied?.id
    )
      codes.push(AbilityCode.cav_spd_when_atkgathering);
    if (isMonster(target)) codes.push(AbilityCode.troops_spd_when_monster);
    return boosted(person, codes, speed);
  });
  return Math.floor(
    Math.fround(distance / Math.fround(Math.min(troops.length ? 500 : SCOUT, ...speeds) / 100)),
  );
}

// Troops of a neighbour, of this strength if he has so many
const rival = (person, strength) => troopShare(person, Math.min(0.8, strength / might(person, allTroops(person))));

const atHome = person => (person.isNeighbour ? allTroops(person) : person.troopsAtHome());

module.exports = {
  boosted,
  might,
  load,
  wayTime,
  rival,
  atHome,
};
