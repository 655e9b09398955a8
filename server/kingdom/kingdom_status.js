'use strict';
// The sums of a kingdom's bonuses: from research, from treasures, and from everything.
const { tables, findRow, abilitiesOf } = require('../state/tables');
const { AbilityCode, BuildingCode, AbilityType } = require('../content/codes');
const treasures = require('../profile/treasures');
const { maxRallySize } = require('./troops');

module.exports = {
  '/kingdom/building/kingdomStatus'({ kingdom }) {
    const research = kingdom.researches.flatMap(r => abilitiesOf(findRow('research', r.code, r.level)));
    // Additional troops in rallies are shown as a part of the Hall of Alliance's own limit.
    const hall = abilitiesOf(
      findRow('building', BuildingCode.hallofalliance, kingdom.highestLevel(BuildingCode.hallofalliance)) ||
        {},
    );
    const room = hall.find(([code]) => code === AbilityCode.rally_attack_amount)?.[2] || 0;
    const bonusSums = list => {
      const sums = new Map();
      for (const [code, type, value] of list) {
        const whole = type === AbilityType.multi ? 1 : code === AbilityCode.rally_attack_amount && room;
        if (whole) sums.set(code, (sums.get(code) || 0) + value / whole);
      }
      return tables.ability
        .filter(row => sums.has(row.ability))
        .map(row => [row.ability, 2, Number(sums.get(row.ability).toFixed(7))]);
    };
    return {
      boost: {
        research: bonusSums(research),
        treasure: bonusSums(treasures.wornBonusList(kingdom)),
        total: bonusSums([
          ...kingdom.totalBoosts.filter(([code]) => code !== AbilityCode.rally_attack_amount),
          [AbilityCode.rally_attack_amount, AbilityType.plus, maxRallySize(kingdom) - room],
        ]),
      },
    };
  },
};
