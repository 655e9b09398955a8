'use strict';
// The troops of neighbours, computed from their level and army.
const { countTroops } = require('./map_codes');
const { findRow } = require('./tables');
const { troopOf } = require('../content/codes');

// All troops of a neighbour: a third of his army's power for each kind
function allTroops({ level, army }) {
  const tier = Math.min(7, 1 + Math.floor(level / 5));
  return [1, 2, 3]
    .map(kind => troopOf(kind, tier))
    .map(code => ({ code, amount: Math.max(1, Math.round(army / 3 / findRow('troop', code).power)) }));
}
// The given share of his troops, or a number of soldiers, but at most 30% of them
const troopShare = (person, share) =>
  allTroops(person).map(({ code, amount }) => ({ code, amount: Math.max(1, Math.floor(amount * share)) }));
const troopsOfSize = (person, soldiers) =>
  troopShare(person, Math.min(0.3, soldiers / countTroops(allTroops(person))));
// The strength of troops without any bonuses
const baseStrength = troops =>
  troops.reduce((sum, { code, amount }) => {
    const { attack, defense, hp } = findRow('troop', code);
    return sum + (amount * (attack + defense + hp)) / 4;
  }, 0);

module.exports = { allTroops, troopShare, troopsOfSize, baseStrength };
