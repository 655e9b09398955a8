'use strict';
// Troops: training, promotion, and the hospital.
const { find, needs, columns, price, A, troopsGift, troopsUnlock } = require('../state/tables');
const { refuse } = require('../services/refuse');
const { TASK, HOSPITAL, ends } = require('../state/kingdom');
const { powerOf } = require('../state/map_codes');

const [SAVED, SAVED_AT_HOME] = [0.8, 0.98];
const typeOf = code => Math.floor(code / 100) % 10;
const tierOf = code => code % 10;
const unlock = code => troopsUnlock(typeOf(code), tierOf(code));

const count = troops => troops.reduce((sum, { amount }) => sum + amount, 0);
const limit = kingdom => Math.floor(kingdom.boost([A.troops_limit], 0));
// How many more troops the player can have. Troops in training count; the wounded don't, so that they can
// always come back.
const roomFor = kingdom =>
  limit(kingdom) -
  count(kingdom.troopList()) -
  count(
    kingdom.tasks
      .filter(({ code, param }) => code === TASK.train && !param.fromCode)
      .map(({ param }) => param),
  );

function finish(kingdom, { troopCode, amount }) {
  kingdom.addTroops(troopCode, amount);
  for (const deed of ['train', `train${troopCode}`]) kingdom.did(deed, amount);
  kingdom.grown();
}
ends.set(TASK.train, finish);

function drill(kingdom, ask, fromCode) {
  const { troopCode, amount } = ask;
  const row = find('troop', troopCode);
  if (!row) throw refuse('wrong_amount');
  const type = typeOf(troopCode);
  if (tierOf(troopCode) > 1 && kingdom.boost([unlock(troopCode)], 0) !== 1) throw refuse('locked_troops');
  if (amount > Math.floor(kingdom.boost([A.training_amount, troopsGift(type, 'training_amount')], 0)))
    throw refuse('exceed_training');
  if (fromCode && kingdom.homeCount(fromCode) < amount) throw refuse('not_enough_troops');
  if (!fromCode && amount > roomFor(kingdom)) throw refuse('exceed_troops_limit');
  if (!ask.instant && kingdom.busy(TASK.train)) throw refuse('full_task', { param: { code: TASK.train } });

  const each = fromCode ? columns(row, 'promote_code_#', 'promote_value_#') : needs(row);
  const cost = each.map(([code, value]) => [
    code,
    code === 10104137
      ? value * amount
      : Math.ceil(
          Math.fround(kingdom.boost([A.training_cost, troopsGift(type, 'training_cost')], value) * amount),
        ),
  ]);
  const time = (fromCode ? row.promote_time : row.time) || 0;
  const seconds = Math.ceil(
    Math.fround(
      Math.fround(time / kingdom.boost([A.training_speed, troopsGift(type, 'training_speed')], 1)) * amount,
    ),
  );
  kingdom.pay(cost, seconds, Boolean(ask.instant));
  if (fromCode) {
    kingdom.addTroops(fromCode, -amount);
    kingdom.grown();
  }
  if (!ask.instant)
    return {
      newTask: kingdom.start(TASK.train, seconds, { troopCode, amount, fromCode }, cost),
      resources: kingdom.resources,
    };
  finish(kingdom, { troopCode, amount });
  return { resources: kingdom.resources };
}

// The wounded heal batch after batch; who is well waits to be called.
function heal(kingdom, game) {
  const b = kingdom.buildings.find(b => b.code === HOSPITAL);
  const speed = kingdom.boost([A.healing_speed], 1) || 1;
  const batches = () =>
    b.param.wounded.map(batch =>
      batch.map(({ code, amount }) => ({
        code,
        amount,
        time: (find('troop', code).heal_time * amount) / speed / game.fast,
      })),
    );
  const length = batch => batch.reduce((sum, { time }) => sum + time * 1000, 0);
  let begin = Date.parse(b.lastHarvested);
  while (b.param.wounded.length && begin + length(batches()[0]) <= game.now()) {
    begin += length(batches()[0]);
    b.param.cured.push(b.param.wounded.shift());
  }
  b.lastHarvested = new Date(begin).toISOString();
  let start = begin;
  const wounded = batches().map(batch => {
    const startTime = new Date(start).toISOString();
    start += length(batch);
    return batch.map(entry => ({ ...entry, startTime }));
  });
  return { b, wounded, left: Math.max(0, (start - game.now()) / 1000) };
}

// Of troops that were hurt outside, eight in ten, and more with good surgeons, reach the hospital while it
// has beds. The others are lost. At home everybody finds a bed, and one in fifty is lost. Returns how many
// of each kind are hurt and lost.
function suffer(kingdom, hurt, isHome) {
  const { b } = heal(kingdom, kingdom.game);
  const share = Math.min(
    1,
    (isHome ? SAVED_AT_HOME + kingdom.boost([A.kingdom_first_aid], 0) : SAVED) +
      kingdom.boost([A.first_aid], 0),
  );
  const batch = [];
  const lost = [];
  const taken = count(b.param.wounded.flat()); // who is well needs no bed
  let beds = isHome ? Infinity : Math.floor(kingdom.boost([A.hospital_capacity], 0)) - taken;
  for (const { code, amount } of hurt) {
    const saved = Math.max(0, Math.min(beds, Math.round(amount * share)));
    beds -= saved;
    if (saved) batch.push({ code, amount: saved });
    lost.push({ code, wounded: saved, dead: amount - saved });
    kingdom.did('death', amount - saved);
    kingdom.addTroops(code, -amount);
  }
  if (batch.length) {
    if (!b.param.wounded.length) b.lastHarvested = kingdom.game.date();
    b.param.wounded.push(batch);
    kingdom.push('/building/update', b, 3);
  }
  kingdom.grown();
  return lost;
}

module.exports = {
  suffer,
  roomFor,

  '/kingdom/barrack/train': ({ kingdom, ask }) => drill(kingdom, ask),
  '/kingdom/barrack/promote'({ kingdom, ask }) {
    const tier = tierOf(ask.troopCode);
    if (tier < 2) throw refuse('wrong_amount');
    return drill(kingdom, ask, ask.troopCode - (tier === 7 ? 2 : 1));
  },

  '/kingdom/profile/troops'({ kingdom }) {
    const total = kingdom.troopList();
    const numTroops = count(total);
    const info = {
      numTroops,
      maxTroops: limit(kingdom),
      marchLimit: Math.floor(kingdom.boost([A.march_limit], 0)),
      marchSize: Math.floor(kingdom.boost([A.march_size], 0)),
      hospitalCapacity: Math.floor(kingdom.boost([A.hospital_capacity], 0)),
      troopsPower: powerOf(total),
    };
    return { troops: { total, kingdom: kingdom.atHome(), field: kingdom.marches(), info } };
  },

  '/kingdom/profile/troops/dismiss'({ kingdom, ask }) {
    if (!(ask.amount > 0) || kingdom.homeCount(ask.code) < ask.amount) throw refuse('not_enough_troops');
    kingdom.addTroops(ask.code, -ask.amount);
    kingdom.grown();
    return {};
  },

  '/kingdom/hospital/wounded': ({ kingdom, game }) => ({ wounded: heal(kingdom, game).wounded }),

  '/kingdom/hospital/recover'({ kingdom, game }) {
    const { b } = heal(kingdom, game);
    if (!b.param.cured.length) throw refuse('no_cured_troops');
    for (const { code, amount } of b.param.cured.flat()) kingdom.addTroops(code, amount);
    kingdom.did('heal', count(b.param.cured.flat()));
    b.param.cured = [];
    kingdom.grown();
    return { updateBuilding: b };
  },

  '/kingdom/heal/instant'({ kingdom, game }) {
    const { b, left } = heal(kingdom, game);
    if (!b.param.wounded.length) throw refuse('no_wounded_troops');
    kingdom.spend(price(49, left));
    b.param.cured.push(...b.param.wounded.splice(0));
    b.lastHarvested = game.date();
    return { wounded: [], updateBuilding: b };
  },

  '/kingdom/heal/speedup'({ kingdom, ask, game }) {
    const { b } = heal(kingdom, game);
    if (!b.param.wounded.length) throw refuse('no_wounded_troops');
    b.lastHarvested = new Date(
      Date.parse(b.lastHarvested) - (game.hourglass(kingdom, ask, A.healing_speedup) * 1000) / game.fast,
    ).toISOString();
    const { wounded } = heal(kingdom, game);
    if (!wounded.length) b.lastHarvested = game.date();
    return { wounded, healStartTime: b.lastHarvested, updateBuilding: b };
  },
};
