'use strict';
// Gathering in fields, and fetching charms.
const { updatedResearchStoreAndShop } = require('../alliance/alliance_research');
const { replacePieceByRandomOne } = require('../profile/treasures');
const { registerTimers } = require('../services/timers');
const { goodsGift } = require('../content/abilities');
const { MailType, MailModType, MarchState, AbilityCode } = require('../content/codes');
const { RESOURCES, isAllianceResource, resourceIndex, tableRowOf } = require('../state/map_codes');
const { tables } = require('../state/tables');
const { pushAlarmCounts } = require('./alarms');
const { boosted, carryCapacity } = require('./armies');
const battleReports = require('./battle_reports');
const { stageActions } = require('./march_control');
const { removeAndRespawn, scheduleNextCharm } = require('./renewal');
const { MINUTE } = require('../services/durations');

const PLAIN_PIECE = 10601001; // gatherers sometimes find a treasure piece of this grade
const CRUMBS = 4; // a neighbour empties a field of which less than a fourth is left

// A neighbour takes half of a field, so that something is left for others, or a small rest, since only an empty field
// respawns.
function amountNeighbourTakes(field) {
  const { value } = field.param;
  return value > tableRowOf(field).production / CRUMBS ? Math.ceil(value / 2) : value;
}

function startGathering(marchControl, march) {
  const order = marchControl.orders.get(march);
  const { person, target: field, work } = order;
  const row = tableRowOf(field);
  const speed =
    boosted(
      person,
      [AbilityCode.gathering_speed, goodsGift(resourceIndex(field), 'gathering_speed')],
      row.gathering,
    ) / 3600;
  order.paid = undefined;
  order.holder = field.occupied;
  order.load = Math.min(
    carryCapacity(marchControl.ownerWithDragon(march), march.troops),
    work ? amountNeighbourTakes(field) : field.param.value,
  );
  order.counted = 0;
  marchControl.startStage(march, MarchState.working, work || order.load / speed, 'leaveField');
  if (!person.isNeighbour) scheduleNextCount(marchControl, march);
  marchControl.land.upsert({
    ...field,
    occupied: {
      ...marchControl.land.ownerRecord(person),
      moId: march._id,
      started: march.startTime,
      ended: march.endTime,
      targetValue: order.load,
    },
  });
  pushAlarmCounts(person);
}

// The elapsed part of the gathering time, 0 to 1
function gatheredShare(marchControl, { startTime, endTime }) {
  const [start, end] = [startTime, endTime].map(time => Date.parse(time));
  return Math.min(1, (marchControl.game.now() - start) / Math.max(1, end - start));
}

// Counts gathered resources for quests while the troops are still gathering. Returns the total.
function countForQuestsAndGetTotal(marchControl, gatheringMarch) {
  const order = marchControl.orders.get(gatheringMarch);
  const { person, target } = order;
  const got = Math.floor(order.load * gatheredShare(marchControl, gatheringMarch) + 0.001);
  const more = got - (order.counted || 0);
  order.counted = got;
  if (!person.isNeighbour && more)
    for (const action of ['gather', `gather${RESOURCES[resourceIndex(target)]}`])
      person.countAction(action, more);
  return got;
}

// The next count comes after a tenth of the elapsed time, but not before a minute has passed.
function scheduleNextCount(marchControl, march) {
  const now = marchControl.game.now();
  const pause = Math.max(MINUTE / marchControl.game.fast, (now - Date.parse(march.startTime)) / 10);
  marchControl.game.schedule(
    now + pause,
    'countGatheredRepeatedly',
    marchControl,
    march,
    marchControl.orders.get(march).turn,
  );
}

// Ends gathering and sends the troops home. `rob(amount)` returns how much of the load attackers take. An empty field
// respawns nearby.
function finishGatheringAndMailReport(marchControl, march, rob = () => 0) {
  const order = marchControl.orders.get(march);
  const { person, target: field } = order;
  const share = gatheredShare(marchControl, march);
  const got = countForQuestsAndGetTotal(marchControl, march);
  const left = field.param.value - got;
  const alliance =
    isAllianceResource(field) && marchControl.land.world.alliances.get(order.holder.allianceId);
  order.load = 0;
  if (alliance)
    updatedResearchStoreAndShop(alliance, marchControl.game).storeResource(resourceIndex(field), got);
  if (marchControl.land.object(field._id) === field) {
    const occupied = alliance ? marchControl.land.allianceOwnerRecord(alliance) : order.holder; // with the alliance's current flag
    if (left > 0) marchControl.land.upsert({ ...field, occupied, param: { ...field.param, value: left } });
    else removeAndRespawn(marchControl.land, field);
  }
  pushAlarmCounts(person);
  const found =
    share === 1 && !marchControl.roll(2)
      ? [[replacePieceByRandomOne(PLAIN_PIECE, marchControl.roll), 2]]
      : [];
  const kept = got - rob(got);
  order.spoils.push(...found, [RESOURCES[resourceIndex(field)], kept]);
  if (!person.isNeighbour) {
    const home = battleReports.lootSections([[RESOURCES[resourceIndex(field)], kept], ...found]);
    if (!home.length && !got) home.push({ type: MailModType.fail_dsa_mine });
    if (home.length)
      person.sendMail(
        MailType.report_gather,
        { fo: { code: field.code, level: field.level, loc: field.loc } },
        [...home, ...battleReports.dragonXpSections(order)],
      );
  }
  marchControl.returnHome(march);
}

function takeCharmAndReturnHome(marchControl, march) {
  const { person, target } = marchControl.orders.get(march);
  const row = tables.monster_buff.find(({ code }) => code === target.param.charmCode);
  marchControl.land.remove(target._id);
  scheduleNextCharm(marchControl.land, target);
  if (!person.isNeighbour && row)
    person.addBuff(
      row,
      3,
      { charmCode: row.code, foCode: target.code },
      marchControl.game.now() + (row.duration * 1000) / marchControl.game.fast,
    );
  marchControl.returnHome(march);
}

stageActions.leaveField = (marchControl, march) => finishGatheringAndMailReport(marchControl, march);

registerTimers({
  countGatheredRepeatedly(marchControl, march, stageNumber) {
    if (marchControl.orderOf(march)?.turn !== stageNumber) return; // no longer gathering
    countForQuestsAndGetTotal(marchControl, march);
    scheduleNextCount(marchControl, march);
  },
});

module.exports = { startGathering, finishGatheringAndMailReport, takeCharmAndReturnHome };
