'use strict';
// Hunts. A monster keeps its wounds; when it falls, the hunters get what it had.
const gifts = require('../alliance/gifts');
const { MailType, MailModType } = require('../content/codes');
const { addXp } = require('../profile/lord_level');
const { personRecord } = require('../social/mail_parts');
const { tableRowOf, monsterParam } = require('../state/map_codes');
const { columns } = require('../state/tables');
const battleReports = require('./battle_reports');
const { fighter, strike } = require('./fights');
const { renew } = require('./renewal');

// Who has slain a monster has learned from it, and it counts.
function slew(person, { code, level, xp = 0 }) {
  for (const deed of ['monster', `monster${code}`, `monster${code}/${level}`, `monsterLevel${level}`])
    person.countAction(deed, 1);
  return addXp(person, xp);
}

function hunt(marshal, party, beast, force) {
  const row = tableRowOf(beast);
  const {
    code,
    level,
    loc,
    param: { value },
  } = beast;
  const { isWon } = strike(marshal, party, force, value);
  const wounds = isWon ? value : Math.min(value - 1, Math.floor(force));
  const horde = {
    troops: [{ code, amount: value }],
    hurt: [{ code, wounded: 0, dead: wounds }],
    power: wounds, // its strength is its life
  };
  if (isWon) renew(marshal.land, beast);
  else marshal.land.upsert({ ...beast, param: { ...beast.param, ...monsterParam(row, value - wounds) } });
  const player = party.map(march => marshal.orders.get(march).person).find(one => !one.isNeighbour);
  const gift =
    isWon && player && row.alliance_gift_1 ? gifts.shareHuntReward(player, row.alliance_gift_1) : [];
  const hunters = party.map(march => {
    const { person, spoils } = marshal.orders.get(march);
    const found = isWon
      ? columns(row, 'item_#', 'count_#', 'prob_#')
          .filter(([, , chance]) => marshal.roll(100) < (chance || 100))
          .map(([code, amount]) => [code, amount])
      : [];
    if (person === player) found.push(...gift);
    spoils.push(...found);
    if (!isWon && !person.isNeighbour) person.countAction('defeat', 1);
    if (!isWon || person.isNeighbour) return fighter(marshal, march, found);
    return { ...fighter(marshal, march, found), lesson: slew(person, row) };
  });
  battleReports.fought({ sides: [hunters, [horde]], isWon }, (my, person) => ({
    type: MailType.report_monster,
    subject: { enemy: { code, level }, loc },
    part: {
      type: MailModType.monster,
      my,
      kingdom: personRecord(marshal.land.world, person),
      monster: { code, level, loc },
    },
  }));
}

module.exports = { hunt, slew };
