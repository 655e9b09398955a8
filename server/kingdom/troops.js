'use strict';
// Training and promotion of troops, and the limits of their number.
const { findRow, costsOf, numberedColumns } = require('../state/tables');
const { troopsGift, troopsUnlock } = require('../content/abilities');
const { AbilityCode, BuildingCode, ItemCode, TaskCode, troopTypeOf, tierOf } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { taskEffects } = require('../state/kingdom');
const { countTroops, powerOf } = require('../state/map_codes');

const unlockAbility = code => troopsUnlock(troopTypeOf(code), tierOf(code));

const maxOwnedTroops = kingdom => Math.floor(kingdom.boosted([AbilityCode.troops_limit], 0));
// How many more troops the player can have. Troops in training or promotion count; the wounded don't, so that they can
// always return.
const troopsLeftUntilLimit = kingdom =>
  maxOwnedTroops(kingdom) -
  countTroops(kingdom.troopList()) -
  countTroops(kingdom.tasks.filter(({ code }) => code === TaskCode.train).map(({ param }) => param));

// The refusal's text suggests to upgrade the castle as long as that is possible.
const isCastleBelowMaxLevel = kingdom => Boolean(findRow('building', BuildingCode.castle, kingdom.level + 1));
function requireTroopSlots(kingdom, amount) {
  if (amount > troopsLeftUntilLimit(kingdom))
    throw refuse(isCastleBelowMaxLevel(kingdom) ? 'exceed_troops_limit' : 'exceed_room');
}

const LEAST_RALLY = 2; // times the size of a march
const maxMarchSize = (kingdom, isHunt) =>
  Math.floor(
    kingdom.boosted(
      isHunt ? [AbilityCode.march_size, AbilityCode.troops_size_when_monster] : [AbilityCode.march_size],
      0,
    ),
  );
// The limit of the player's rallies: that of his Hall of Alliance, but at least two marches
const maxRallySize = kingdom =>
  Math.max(
    Math.floor(kingdom.boosted([AbilityCode.rally_attack_amount], 0)),
    LEAST_RALLY * maxMarchSize(kingdom),
  );

function completeTraining(kingdom, { troopCode, amount }) {
  kingdom.changeTroopCount(troopCode, amount);
  for (const action of ['train', `train${troopCode}`]) kingdom.countAction(action, amount);
  kingdom.refreshStats();
}
taskEffects.set(TaskCode.train, completeTraining);

function trainTroops(kingdom, ask, fromCode) {
  const { troopCode, amount } = ask;
  const row = findRow('troop', troopCode);
  if (!row) throw refuse('wrong_amount');
  const type = troopTypeOf(troopCode);
  if (tierOf(troopCode) > 1 && kingdom.boosted([unlockAbility(troopCode)], 0) !== 1)
    throw refuse('locked_troops');
  if (
    amount >
    Math.floor(kingdom.boosted([AbilityCode.troops_training_amount, troopsGift(type, 'training_amount')], 0))
  )
    throw refuse('exceed_training');
  if (fromCode && kingdom.homeCount(fromCode) < amount) throw refuse('not_enough_troops');
  if (!fromCode) requireTroopSlots(kingdom, amount);
  if (!ask.instant && kingdom.findTask(TaskCode.train))
    throw refuse('full_task', { param: { code: TaskCode.train } });

  const each = fromCode ? numberedColumns(row, 'promote_code_#', 'promote_value_#') : costsOf(row);
  const cost = each.map(([code, value]) => [
    code,
    code === ItemCode.dsa
      ? value * amount
      : Math.ceil(
          Math.fround(
            kingdom.boosted([AbilityCode.troops_training_cost, troopsGift(type, 'training_cost')], value) *
              amount,
          ),
        ),
  ]);
  const time = (fromCode ? row.promote_time : row.time) || 0;
  const seconds = Math.ceil(
    Math.fround(
      Math.fround(
        time / kingdom.boosted([AbilityCode.troops_training_speed, troopsGift(type, 'training_speed')], 1),
      ) * amount,
    ),
  );
  kingdom.pay(cost, seconds, Boolean(ask.instant));
  if (fromCode) {
    kingdom.changeTroopCount(fromCode, -amount);
    kingdom.refreshStats();
  }
  if (!ask.instant)
    return {
      newTask: kingdom.startTask(TaskCode.train, seconds, { troopCode, amount, fromCode }, cost),
      resources: kingdom.resources,
    };
  completeTraining(kingdom, { troopCode, amount });
  return { resources: kingdom.resources };
}

module.exports = {
  troopsLeftUntilLimit,
  isCastleBelowMaxLevel,
  requireTroopSlots,
  maxMarchSize,
  maxRallySize,

  '/kingdom/barrack/train': ({ kingdom, ask }) => trainTroops(kingdom, ask),
  '/kingdom/barrack/promote'({ kingdom, ask }) {
    const tier = tierOf(ask.troopCode);
    if (tier < 2) throw refuse('wrong_amount');
    return trainTroops(kingdom, ask, ask.troopCode - (tier === 7 ? 2 : 1));
  },

  '/kingdom/profile/troops'({ kingdom }) {
    const total = kingdom.troopList();
    const numTroops = countTroops(total);
    const info = {
      numTroops,
      maxTroops: maxOwnedTroops(kingdom),
      marchLimit: Math.floor(kingdom.boosted([AbilityCode.march_limit], 0)),
      marchSize: maxMarchSize(kingdom),
      hospitalCapacity: Math.floor(kingdom.boosted([AbilityCode.hospital_capacity], 0)),
      troopsPower: powerOf(total),
    };
    return { troops: { total, kingdom: kingdom.troopsAtHome(), field: kingdom.marches(), info } };
  },

  '/kingdom/profile/troops/dismiss'({ kingdom, ask }) {
    if (!(ask.amount > 0) || kingdom.homeCount(ask.code) < ask.amount) throw refuse('not_enough_troops');
    kingdom.changeTroopCount(ask.code, -ask.amount);
    kingdom.refreshStats();
    return {};
  },
};
