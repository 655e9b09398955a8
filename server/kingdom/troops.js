'use strict';
// Troops: training, promotion, and how many there are.
const { findRow, costsOf, columns } = require('../state/tables');
const { troopsGift, troopsUnlock } = require('../content/abilities');
const { AbilityCode, BuildingCode, ItemCode, TaskCode, troopTypeOf, tierOf } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { taskEffects } = require('../state/kingdom');
const { countTroops, powerOf } = require('../state/map_codes');

const unlock = code => troopsUnlock(troopTypeOf(code), tierOf(code));

const limit = kingdom => Math.floor(kingdom.boosted([AbilityCode.troops_limit], 0));
// How many more troops the player can have. Troops in training count, also who is promoted there; the
// wounded don't, so that they can always come back.
const roomFor = kingdom =>
  limit(kingdom) -
  countTroops(kingdom.troopList()) -
  countTroops(kingdom.tasks.filter(({ code }) => code === TaskCode.train).map(({ param }) => param));

// Whoever wants more troops is told to enlarge his castle, as long as that can be done.
const canEnlarge = kingdom => Boolean(findRow('building', BuildingCode.castle, kingdom.level + 1));
function checkRoom(kingdom, amount) {
  if (amount > roomFor(kingdom)) throw refuse(canEnlarge(kingdom) ? 'exceed_troops_limit' : 'exceed_room');
}

const LEAST_RALLY = 2; // times a march
const marchSize = (kingdom, hunts) =>
  Math.floor(
    kingdom.boosted(
      hunts ? [AbilityCode.march_size, AbilityCode.troops_size_when_monster] : [AbilityCode.march_size],
      0,
    ),
  );
// How many he can lead in a rally: as his Hall of Alliance says, unless it is far behind his castle
const rallyRoom = kingdom =>
  Math.max(
    Math.floor(kingdom.boosted([AbilityCode.rally_attack_amount], 0)),
    LEAST_RALLY * marchSize(kingdom),
  );

function finish(kingdom, { troopCode, amount }) {
  kingdom.addTroops(troopCode, amount);
  for (const deed of ['train', `train${troopCode}`]) kingdom.countAction(deed, amount);
  kingdom.refreshStats();
}
taskEffects.set(TaskCode.train, finish);

function drill(kingdom, ask, fromCode) {
  const { troopCode, amount } = ask;
  const row = findRow('troop', troopCode);
  if (!row) throw refuse('wrong_amount');
  const type = troopTypeOf(troopCode);
  if (tierOf(troopCode) > 1 && kingdom.boosted([unlock(troopCode)], 0) !== 1) throw refuse('locked_troops');
  if (
    amount >
    Math.floor(kingdom.boosted([AbilityCode.troops_training_amount, troopsGift(type, 'training_amount')], 0))
  )
    throw refuse('exceed_training');
  if (fromCode && kingdom.homeCount(fromCode) < amount) throw refuse('not_enough_troops');
  if (!fromCode) checkRoom(kingdom, amount);
  if (!ask.instant && kingdom.runningTask(TaskCode.train))
    throw refuse('full_task', { param: { code: TaskCode.train } });

  const each = fromCode ? columns(row, 'promote_code_#', 'promote_value_#') : costsOf(row);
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
    kingdom.addTroops(fromCode, -amount);
    kingdom.refreshStats();
  }
  if (!ask.instant)
    return {
      newTask: kingdom.startTask(TaskCode.train, seconds, { troopCode, amount, fromCode }, cost),
      resources: kingdom.resources,
    };
  finish(kingdom, { troopCode, amount });
  return { resources: kingdom.resources };
}

module.exports = {
  roomFor,
  canEnlarge,
  checkRoom,
  marchSize,
  rallyRoom,

  '/kingdom/barrack/train': ({ kingdom, ask }) => drill(kingdom, ask),
  '/kingdom/barrack/promote'({ kingdom, ask }) {
    const tier = tierOf(ask.troopCode);
    if (tier < 2) throw refuse('wrong_amount');
    return drill(kingdom, ask, ask.troopCode - (tier === 7 ? 2 : 1));
  },

  '/kingdom/profile/troops'({ kingdom }) {
    const total = kingdom.troopList();
    const numTroops = countTroops(total);
    const info = {
      numTroops,
      maxTroops: limit(kingdom),
      marchLimit: Math.floor(kingdom.boosted([AbilityCode.march_limit], 0)),
      marchSize: marchSize(kingdom),
      hospitalCapacity: Math.floor(kingdom.boosted([AbilityCode.hospital_capacity], 0)),
      troopsPower: powerOf(total),
    };
    return { troops: { total, kingdom: kingdom.troopsAtHome(), field: kingdom.marches(), info } };
  },

  '/kingdom/profile/troops/dismiss'({ kingdom, ask }) {
    if (!(ask.amount > 0) || kingdom.homeCount(ask.code) < ask.amount) throw refuse('not_enough_troops');
    kingdom.addTroops(ask.code, -ask.amount);
    kingdom.refreshStats();
    return {};
  },
};
