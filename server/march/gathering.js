'use strict';
// Troops in a field: what they gather, who robs them of it, and the charms that they find.
const { estateOf } = require('../alliance/alliance_research');
const { randomPieceLike } = require('../profile/treasures');
const { registerTimers } = require('../services/timers');
const { goodsGift } = require('../content/abilities');
const { MailType, MailModType, MarchState, AbilityCode } = require('../content/codes');
const { RESOURCES, isAllianceResource, resourceIndex, tableRowOf } = require('../state/map_codes');
const { tables } = require('../state/tables');
const { warn } = require('./alarms');
const { boosted, load } = require('./armies');
const battleReports = require('./battle_reports');
const { deeds } = require('./marshal');
const { renew, renewCharm } = require('./renewal');
const { MINUTE } = require('../services/durations');

const PLAIN_PIECE = 10601001; // of a treasure, which gatherers find now and then
const CRUMBS = 4; // a part of a full field that is worth nobody's way

// What a neighbour takes of a field: half, so that others find something there, too. But he leaves no crumbs,
// for only an empty field grows anew.
function shareFor(field) {
  const { value } = field.param;
  return value > tableRowOf(field).production / CRUMBS ? Math.ceil(value / 2) : value;
}

function gather(marshal, march) {
  const order = marshal.orders.get(march);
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
  order.load = Math.min(load(marshal.led(march), march.troops), work ? shareFor(field) : field.param.value);
  order.counted = 0;
  marshal.leg(march, MarchState.working, work || order.load / speed, 'leaveField');
  if (!person.isNeighbour) countLater(marshal, march);
  marshal.land.upsert({
    ...field,
    occupied: {
      ...marshal.land.ownerRecord(person),
      moId: march._id,
      started: march.startTime,
      ended: march.endTime,
      targetValue: order.load,
    },
  });
  warn(person);
}

// How much of their time on the field is over
function shareOf(marshal, { startTime, endTime }) {
  const [start, end] = [startTime, endTime].map(time => Date.parse(time));
  return Math.min(1, (marshal.game.now() - start) / Math.max(1, end - start));
}

// What a player's troops gather counts while it comes in, for he watches his quests. It is counted each
// minute, and later each tenth of the time that they have been there.
function countGathered(marshal, march) {
  const order = marshal.orders.get(march);
  const { person, target } = order;
  const got = Math.floor(order.load * shareOf(marshal, march) + 0.001);
  const more = got - (order.counted || 0);
  order.counted = got;
  if (!person.isNeighbour && more)
    for (const deed of ['gather', `gather${RESOURCES[resourceIndex(target)]}`])
      person.countAction(deed, more);
  return got;
}

function countLater(marshal, march) {
  const now = marshal.game.now();
  const pause = Math.max(MINUTE / marshal.game.fast, (now - Date.parse(march.startTime)) / 10);
  marshal.game.schedule(now + pause, 'gatherersCount', marshal, march, marshal.orders.get(march).turn);
}

// Troops leave a field with everything that they have gathered, but for what robbers take of so much. What
// is left waits for others; an empty field grows anew somewhere near.
function leaveField(marshal, march, rob = () => 0) {
  const order = marshal.orders.get(march);
  const { person, target: field } = order;
  const share = shareOf(marshal, march);
  const got = countGathered(marshal, march);
  const left = field.param.value - got;
  const alliance = isAllianceResource(field) && marshal.land.world.alliances.get(order.holder.allianceId);
  order.load = 0;
  if (alliance) estateOf(alliance, marshal.game).storeResource(resourceIndex(field), got);
  if (marshal.land.object(field._id) === field) {
    const occupied = alliance ? marshal.land.allianceOwnerRecord(alliance) : order.holder; // it may have another flag by now
    if (left > 0) marshal.land.upsert({ ...field, occupied, param: { ...field.param, value: left } });
    else renew(marshal.land, field);
  }
  warn(person);
  const found = share === 1 && !marshal.roll(2) ? [[randomPieceLike(PLAIN_PIECE, marshal.roll), 2]] : [];
  const kept = got - rob(got);
  order.spoils.push(...found, [RESOURCES[resourceIndex(field)], kept]);
  if (!person.isNeighbour) {
    const home = battleReports.won([[RESOURCES[resourceIndex(field)], kept], ...found]);
    if (!home.length && !got) home.push({ type: MailModType.fail_dsa_mine });
    if (home.length)
      person.mail(MailType.report_gather, { fo: { code: field.code, level: field.level, loc: field.loc } }, [
        ...home,
        ...battleReports.learnt(order),
      ]);
  }
  marshal.goHome(march);
}

function takeCharm(marshal, march) {
  const { person, target } = marshal.orders.get(march);
  const row = tables.monster_buff.find(({ code }) => code === target.param.charmCode);
  marshal.land.remove(target._id);
  renewCharm(marshal.land, target);
  if (!person.isNeighbour && row)
    person.addBuff(
      row,
      3,
      { charmCode: row.code, foCode: target.code },
      marshal.game.now() + (row.duration * 1000) / marshal.game.fast,
    );
  marshal.goHome(march);
}

deeds.leaveField = (marshal, march) => leaveField(marshal, march);

registerTimers({
  gatherersCount(marshal, march, turn) {
    if (marshal.order(march)?.turn !== turn) return;
    countGathered(marshal, march);
    countLater(marshal, march);
  },
});

module.exports = { gather, leaveField, takeCharm };
