'use strict';
// Attacks on monsters. Their health stays reduced after a lost fight; when they die, the attackers get their loot.
const gifts = require('../alliance/gifts');
const { MailType, MailModType } = require('../content/codes');
const { addXpAndLevelRewards } = require('../profile/lord_level');
const { personRecord } = require('../social/mail_parts');
const { tableRowOf, monsterParam } = require('../state/map_codes');
const { numberedColumns } = require('../state/tables');
const battleReports = require('./battle_reports');
const { fighterRecord, decideFightAndHurtAttackers } = require('./fights');
const { removeAndRespawn } = require('./renewal');

// Counts the kill for quests, and gives the lord experience.
function countMonsterKill(person, { code, level, xp = 0 }) {
  for (const action of ['monster', `monster${code}`, `monster${code}/${level}`, `monsterLevel${level}`])
    person.countAction(action, 1);
  return addXpAndLevelRewards(person, xp);
}

function huntMonsterAndReport(marchControl, party, beast, force) {
  const row = tableRowOf(beast);
  const {
    code,
    level,
    loc,
    param: { value },
  } = beast;
  const { isWon } = decideFightAndHurtAttackers(marchControl, party, force, value);
  const wounds = isWon ? value : Math.min(value - 1, Math.floor(force));
  const horde = {
    troops: [{ code, amount: value }],
    hurt: [{ code, wounded: 0, dead: wounds }],
    power: wounds, // a monster's strength is its health
  };
  if (isWon) removeAndRespawn(marchControl.land, beast);
  else
    marchControl.land.upsert({ ...beast, param: { ...beast.param, ...monsterParam(row, value - wounds) } });
  const player = party.map(march => marchControl.orders.get(march).person).find(one => !one.isNeighbour);
  const gift =
    isWon && player && row.alliance_gift_1 ? gifts.shareOrReturnHuntReward(player, row.alliance_gift_1) : [];
  const hunters = party.map(march => {
    const { person, spoils } = marchControl.orders.get(march);
    const found = isWon
      ? numberedColumns(row, 'item_#', 'count_#', 'prob_#')
          .filter(([, , chance]) => marchControl.roll(100) < (chance || 100))
          .map(([code, amount]) => [code, amount])
      : [];
    if (person === player) found.push(...gift);
    spoils.push(...found);
    if (!isWon && !person.isNeighbour) person.countAction('defeat', 1);
    if (!isWon || person.isNeighbour) return fighterRecord(marchControl, march, found);
    return { ...fighterRecord(marchControl, march, found), lesson: countMonsterKill(person, row) };
  });
  battleReports.mailBattleReports({ sides: [hunters, [horde]], isWon }, (my, person) => ({
    type: MailType.report_monster,
    subject: { enemy: { code, level }, loc },
    part: {
      type: MailModType.monster,
      my,
      kingdom: personRecord(marchControl.land.world, person),
      monster: { code, level, loc },
    },
  }));
}

module.exports = { huntMonsterAndReport, countMonsterKill };
