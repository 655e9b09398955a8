'use strict';
// The lord's skills that attack others: lightning hits troops, a falling star hits the wall.
const { troopsAtHome } = require('./armies');
const { setOnFire, weakenNeighbourTemporarily } = require('./castles');
const fights = require('./fights');
const { damageWallAndGetChange } = require('./walls');
const battleReports = require('./battle_reports');
const { personRecord } = require('../social/mail_parts');
const { removeAndBanShield } = require('./peace_shield');
const { effects } = require('../profile/skills');
const { refuse } = require('../services/refuse');
const { countTroops } = require('../state/map_codes');
const { tables } = require('../state/tables');
const { AbilityCode } = require('../content/codes');

const CURSE = 3; // kind of skill

// Hits `number` troops, in proportion to their kinds. Returns a fighter record for the report.
function strikeTroopsAndGetLosses(lord, victim, number) {
  const { world } = lord.land;
  const home = troopsAtHome(victim);
  const struck = fights.casualties(home, Math.min(1, number / Math.max(1, countTroops(home))));
  const hurt = fights.hospitalizeFallenAndGetLosses(victim, struck);
  fights.addKillsForBothSides([lord], countTroops(struck), [], 0);
  if (victim.isNeighbour) weakenNeighbourTemporarily(world, victim, struck);
  world.refreshCastle(victim);
  return { kingdom: personRecord(world, victim), troops: home, hurt };
}

function strikeVictimAndMailReports(kingdom, damage, skillRow, victimId) {
  const { land, allianceId, _id } = kingdom;
  const { marchControl, world } = land;
  const victim = world.findPersonInAnyWorld(victimId);
  if (!victim) throw refuse('no_from_kingdom');
  if (victim._id === _id || (allianceId && victim.allianceId === allianceId)) throw refuse('same_side');
  if (!land.object(`fo-${victim._id}`)) throw refuse('no_from_kingdom'); // his castle stands in another world
  if (land.hasActiveShield(victim)) throw refuse('in_shield');
  removeAndBanShield(kingdom);
  const struck =
    skillRow.ability_1 === AbilityCode.thunder && strikeTroopsAndGetLosses(kingdom, victim, damage);
  const wall = !struck && damageWallAndGetChange(kingdom.game, victim, damage);
  if (!struck) setOnFire(marchControl, victim);
  battleReports.mailSkillReports(
    [kingdom, victim],
    { code: skillRow.code, level: skillRow.level },
    { struck, wall },
  );
}
for (const { type, ability_1: power } of tables.askill)
  if (type === CURSE) effects.set(power, strikeVictimAndMailReports);
