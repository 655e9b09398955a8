'use strict';
// The lord's skills that harm others: lightning strikes troops, a star falls on a wall.
const { atHome } = require('./armies');
const { burn, weaken } = require('./castles');
const fights = require('./fights');
const { breach } = require('./walls');
const battleReports = require('./battle_reports');
const { personRecord } = require('../social/mail_parts');
const { makeEnemies } = require('./peace_shield');
const { effects } = require('../profile/skills');
const { refuse } = require('../services/refuse');
const { countTroops } = require('../state/map_codes');
const { tables } = require('../state/tables');
const { AbilityCode } = require('../content/codes');

const CURSE = 3; // kind of skill

// Lightning strikes so many troops, in proportion from each kind. Returns the troops that were hit.
function strike(lord, victim, number) {
  const { world } = lord.land;
  const home = atHome(victim);
  const struck = fights.casualties(home, Math.min(1, number / Math.max(1, countTroops(home))));
  const hurt = fights.lose(victim, struck);
  fights.credit([lord], countTroops(struck), [], 0);
  if (victim.isNeighbour) weaken(world, victim, struck);
  world.refreshCastle(victim);
  return { kingdom: personRecord(world, victim), troops: home, hurt };
}

// A star falls on somebody's wall, or a storm comes over his troops.
function curse(kingdom, value, row, targetId) {
  const { land, allianceId, _id } = kingdom;
  const { marshal, world } = land;
  const victim = world.person(targetId);
  if (!victim) throw refuse('no_from_kingdom');
  if (victim._id === _id || (allianceId && victim.allianceId === allianceId)) throw refuse('same_side');
  if (land.isAtPeace(victim)) throw refuse('in_shield');
  makeEnemies(kingdom);
  const struck = row.ability_1 === AbilityCode.thunder && strike(kingdom, victim, value);
  const wall = !struck && breach(kingdom.game, victim, value);
  if (!struck) burn(marshal, victim);
  battleReports.cursed([kingdom, victim], { code: row.code, level: row.level }, { struck, wall });
}
for (const { type, ability_1: power } of tables.askill) if (type === CURSE) effects.set(power, curse);
