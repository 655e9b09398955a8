'use strict';
// Events of the kingdom and of the war between continents. An event has stages, and a stage has steps, whose codes
// consist of the event's code, the stage and the number of the step.
const { QuestType } = require('../codes');
const { read } = require('../table');
const { rewards } = require('../rows');

const lists = read('events');

const stepCode = (event, stage, step) =>
  event < 1000 ? event * 100000 + stage * 100 + step : event * 100 + stage * 10 + step;

// Rows of { event, stage, kind, target, amount, limit, pays }
const eventStepRows = rows =>
  rows.map((row, i) => {
    const { event, stage = 1, kind, target = 0, amount, limit = 0, picture = event, pays } = row;
    const before = rows.slice(0, i).filter(one => one.event === event && (one.stage ?? 1) === stage);
    return {
      code: stepCode(event, stage, before.length + 1),
      type: kind,
      purpose_1: target,
      purpose_2: 0,
      value: amount,
      limit,
      asset: `${picture}`,
      ...rewards(pays),
    };
  });

const pointRows = actions => {
  const rows = lists.points.filter(({ what }) => actions.includes(what));
  const missing = actions.find(one => !rows.some(({ what }) => what === one));
  if (missing) throw new Error(`tables/events.js, points: there is no row for "${missing}"`);
  return rows.map(({ code, tier, points }) => ({ code, tier, point: points }));
};

const contests = lists.contests.flatMap(({ event, stage, what }) => {
  const [{ code: target }] = pointRows([what]);
  return lists.contestSteps.map(step => ({ ...step, event, stage, kind: QuestType.event_point, target }));
});

const feasts = lists.feasts.flatMap(({ event, market, thing, skin, skin_price }) => {
  const exchange = [...lists.exchange, { amount: skin_price, limit: 1, pays: [[skin, 1]] }];
  return [
    ...lists.gathering.map(step => ({
      ...step,
      event,
      kind: QuestType.gain_item_target,
      target: thing,
      picture: market,
    })),
    ...lists.findings.map(({ kind, amount, finds }) => ({
      event: market,
      kind,
      amount,
      pays: [[thing, finds]],
    })),
    ...exchange.map(step => ({ ...step, event: market, kind: QuestType.recycle, target: thing })),
  ];
});

const warPointRows = part =>
  pointRows(lists.warPoints.filter(one => one.part === part).map(({ what }) => what));

exports.tables = {
  events: eventStepRows([
    ...lists.growth.map(row => ({ ...row })),
    ...contests,
    ...feasts,
    ...lists.others.map(row => ({ ...row })),
  ]),
  event_point: pointRows(lists.points.map(({ what }) => what)),
  cvc_point_1: warPointRows(1),
  cvc_point_2: warPointRows(2),
  cvc_point_3: warPointRows(3),
  cvc_point_4: warPointRows(4),
};
