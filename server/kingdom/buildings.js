'use strict';
// Constructing, upgrading and demolishing buildings.
const { findRow, costsOf, resourceProducedBy } = require('../state/tables');
const { AbilityCode, TaskCode, BuildingState } = require('../content/codes');
const { harvestableAmount } = require('./harvest');
const { refuse } = require('../services/refuse');
const { taskEffects } = require('../state/kingdom');
const { BUILDING_OF_TASK } = require('./tasks');

const OUTER = 101; // positions of the fields outside the inner city
const LAST = 116;

function completeBuilding(kingdom, { position, level }) {
  const b = kingdom.buildingAt(position);
  Object.assign(b, { level, state: BuildingState.normal, lastUpgraded: kingdom.game.isoNow() });
  if (level === 1) b.lastHarvested = kingdom.game.isoNow();
  kingdom.refreshStats();
  kingdom.push('/building/update', b, 3);
}
for (const code of [TaskCode.build, TaskCode.adv_build]) taskEffects.set(code, completeBuilding);

function startConstruction(kingdom, b, instant, isNew) {
  const level = b.level + 1;
  const row = findRow('building', b.code, level);
  if (!row) throw refuse('max_level');
  for (const n of [1, 2])
    if (row[`building_${n}`] && kingdom.highestLevel(row[`building_${n}`]) < row[`building_level_${n}`])
      throw refuse('not_enough_building');
  const seconds = Math.ceil(Math.fround(row.time / kingdom.boosted([AbilityCode.construction_speed], 1)));
  const cost = costsOf(row);
  // Checked before `requireFreeBuilderCode`, which may offer a second builder for crystals
  if (!instant) kingdom.requireAffordable(cost);
  const code = instant ? 0 : kingdom.requireFreeBuilderCode();
  const work = { position: b.position, buildingCode: b.code, level };
  kingdom.pay(cost, seconds, instant);
  if (isNew) kingdom.buildings.push(b);

  if (instant) {
    completeBuilding(kingdom, work);
    return { [isNew ? 'newBuilding' : 'updateBuilding']: b, resources: kingdom.resources };
  }
  const newTask = kingdom.startTask(code, seconds, work, cost);
  Object.assign(b, { state: BuildingState.in_construct, builded: newTask.expectedEnded });
  return { newTask, [isNew ? 'newBuilding' : 'updateBuilding']: b, resources: kingdom.resources };
}

function requireIdleBuilding(kingdom, position) {
  const b = kingdom.buildingAt(position);
  if (!b) throw refuse('no_building');
  if (b.state !== BuildingState.normal) throw refuse('already_in_construct');
  return b;
}

module.exports = {
  '/kingdom/building/upgrade'({ kingdom, ask }) {
    const b = requireIdleBuilding(kingdom, ask.position);
    if (ask.level !== undefined && ask.level !== b.level) throw refuse('wrong_level');
    return startConstruction(kingdom, b, Boolean(ask.instant), false);
  },

  '/kingdom/building/build'({ kingdom, ask }) {
    const { position, buildingCode } = ask;
    if (kingdom.buildingAt(position)) throw refuse('already_built');
    if (
      position < OUTER ||
      position > LAST ||
      !(buildingCode > 40100200 && findRow('building', buildingCode, 1))
    )
      throw refuse('wrong_position');
    return startConstruction(
      kingdom,
      kingdom.newBuildingRecord(position, buildingCode, 0),
      Boolean(ask.instant),
      true,
    );
  },

  '/kingdom/building/demolish'({ kingdom, ask }) {
    const b = requireIdleBuilding(kingdom, ask.position);
    if (b.position < OUTER) throw refuse('cannot_demolish');
    if (
      kingdom.tasks.some(task => BUILDING_OF_TASK[task.code] === b.code) &&
      kingdom.buildings.filter(other => other.code === b.code).length === 1
    )
      throw refuse('building_is_busy');
    if (b.param?.prod) kingdom.give(resourceProducedBy(b), harvestableAmount(kingdom, b));
    kingdom.buildings = kingdom.buildings.filter(other => other !== b);
    kingdom.refreshStats();
    return { position: b.position };
  },
};
