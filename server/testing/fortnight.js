'use strict';
// node server/testing/fortnight.js [LEVELS] [DAYS], for example `5,10 14`: simulates average players with castles of
// these levels, who are members of an alliance and play three times a day. Prints for each activity how often it was
// tried and succeeded, its costs and gains, and the reasons of failures. Costs and gains are in crystals, at the
// prices of the shop; items that aren't sold count 0. Dead troops are a cost, wounded ones aren't. Enemies, events and
// mails have lines, too.
const { Worker, isMainThread } = require('worker_threads');
const { OrdinaryLord } = require('./ordinary_lord');
const { VISITS, playVisit } = require('./ordinary_day');

// Returns the activities of one player.
function simulatePlayer(level, days) {
  const lord = new OrdinaryLord(level);
  for (let day = 0; day < days; day++)
    for (const visit of VISITS) {
      lord.comeOnlineAt(day + visit / VISITS.length);
      playVisit(lord, visit);
    }
  return lord.lines;
}

// Each player is simulated in his own thread.
const [levels = '5,10,15,20', days = '14'] = process.argv.slice(2);
const formatCounts = list =>
  [...new Set(list)].map(one => `${one} ${list.filter(other => other === one).length}`).join(', ');
const formatRow = cells => cells.map(cell => String(cell).padEnd(22)).join('');
if (isMainThread) for (const level of levels.split(',')) new Worker(__filename, { argv: [level, days] });
else {
  const rows = [...simulatePlayer(Number(levels), Number(days))].map(([name, { outcomes, cost, gain }]) => {
    const failures = outcomes.filter(one => one !== true);
    const done = outcomes.length ? `${outcomes.length - failures.length} of ${outcomes.length}` : '';
    return [name, done, Math.round(cost), Math.round(gain), formatCounts(failures)];
  });
  const head = [`Castle ${levels}`, `${days} days`, 'cost', 'brought', 'failed'];
  console.log([head, ...rows, []].map(formatRow).join('\n'));
}
