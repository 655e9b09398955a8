'use strict';
// node server/testing/fortnight.js [LEVELS] [DAYS], as in `5,10 14`: what becomes of ordinary lords. They have
// castles of these levels, are members of an alliance of neighbours, and visit their game three times a day. Of
// each thing that they do a line tells how often they tried and succeeded, what it cost and brought, and why it
// failed. All is counted in crystals, at the prices of the shop; what nobody sells counts nothing. The dead are a
// cost, and the wounded, who heal, aren't. Enemies, events and letters have lines of their own.
const { Worker, isMainThread } = require('worker_threads');
const { OrdinaryLord } = require('./ordinary_lord');
const { VISITS, spend } = require('./ordinary_day');

// Returns his books.
function live(level, days) {
  const lord = new OrdinaryLord(level);
  for (let day = 0; day < days; day++)
    for (const visit of VISITS) {
      lord.visitAt(day + visit / VISITS.length);
      spend(lord, visit);
    }
  return lord.lines;
}

// Each lord lives in a thread of his own.
const [levels = '5,10,15,20', days = '14'] = process.argv.slice(2);
const tally = list =>
  [...new Set(list)].map(one => `${one} ${list.filter(other => other === one).length}`).join(', ');
const say = cells => cells.map(cell => String(cell).padEnd(22)).join('');
if (isMainThread) for (const level of levels.split(',')) new Worker(__filename, { argv: [level, days] });
else {
  const rows = [...live(Number(levels), Number(days))].map(([name, { outcomes, cost, gain }]) => {
    const failures = outcomes.filter(one => one !== true);
    const done = outcomes.length ? `${outcomes.length - failures.length} of ${outcomes.length}` : '';
    return [name, done, Math.round(cost), Math.round(gain), tally(failures)];
  });
  const head = [`Castle ${levels}`, `${days} days`, 'cost', 'brought', 'failed'];
  console.log([head, ...rows, []].map(say).join('\n'));
}
