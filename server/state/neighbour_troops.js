'use strict';
// The troops of neighbours, who have as many as their level and army say.
const { countTroops } = require('./map_codes');
const { findRow } = require('./tables');
const { troopOf } = require('../content/codes');

// What a neighbour keeps at home
function allTroops({ level, army }) {
  const tier = Math.min(7, 1 + Math.floor(level / 5));
  return [1, 2, 3]
    .map(kind => troopOf(kind, tier))
    .map(code => ({ code, amount: Math.max(1, Math.round(army / 3 / findRow('troop', code).power)) }));
}
// What he takes along: a share of that, or so many soldiers if he can spare them
const troopShare = (person, share) =>
  allTroops(person).map(({ code, amount }) => ({ code, amount: Math.max(1, Math.floor(amount * share)) }));
const troopsOfSize = (person, soldiers) =>
  troopShare(person, Math.min(0.3, soldiers / countTroops(allTroops(person))));
// What troops can do together, without what strengthens them
const baseStrength = troops =>
  troops.reduce((sum, { code, amount }) => {
    const { attack, defense, hp } = findRow('troop', code);
    return sum + (amount * (attack + defense + hp)) / 4;
  }, 0);

module.exports = { allTroops, troopShare, troopsOfSize, baseStrength };
