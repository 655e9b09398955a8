'use strict';
// What makes a kingdom better, added up: by its research, by its treasures, and by everything.
const { tables, find, abilities } = require('../state/tables');
const treasures = require('../profile/treasures');

module.exports = {
  '/kingdom/building/kingdomStatus'({ kingdom }) {
    const research = kingdom.researches.flatMap(r => abilities(find('research', r.code, r.level)));
    const shares = list => {
      const sums = new Map();
      for (const [code, type, value] of list) if (type === 2) sums.set(code, (sums.get(code) || 0) + value);
      return tables.ability
        .filter(row => sums.has(row.ability))
        .map(row => [row.ability, 2, Number(sums.get(row.ability).toFixed(4))]);
    };
    return {
      boost: {
        research: shares(research),
        treasure: shares(treasures.boosts(kingdom)),
        total: shares(kingdom.total),
      },
    };
  },
};
