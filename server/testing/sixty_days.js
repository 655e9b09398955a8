'use strict';
// node server/testing/sixty_days.js [DAYS]: simulates two players for two months, one who plays three times a day and
// one who stays online for hours. Checks each week that fields, monsters, chats, rankings and events don't run out or
// stop, and that no list in the saved game grows without limit; otherwise ends with an error. Run it after changing
// how fast something respawns or grows.
const { Worker, isMainThread, workerData: name } = require('worker_threads');
const { OrdinaryLord } = require('./ordinary_lord');
const { VISITS, playVisit } = require('./ordinary_day');
const { MailType, ChatType, EventMastCode } = require('../content/codes');
const { directValuesWithPathStep } = require('../services/persistent');
const { HOUR } = require('../services/durations');
const { isField, isMonster, isRareMonster, tableRowOf } = require('../state/map_codes');
const { emit } = require('../state/events');

const LORDS = { 'comes three times a day': 0, 'stays for hours': 60 }; // `minutesOnlineAfterVisit`
const NEAR = 12; // cells around the castle that count
const BEST = 10; // places of a ranking that count
const EVENING = 3 * HOUR; // period in which phrases of the chat shouldn't repeat
const WEEK = 7;
const days = Number(process.argv[2] || 60);

const sum = list => list.reduce((all, one) => all + one, 0);

// --- objects at the start of a visit

const freeFieldsNear = lord => lord.findObjects(fo => isField(fo) && !fo.occupied?.id, NEAR);
const sumFreeFieldFillLevels = lord =>
  sum(freeFieldsNear(lord).map(fo => fo.param.value / tableRowOf(fo).production));
const countBeatableMonsters = lord =>
  lord.findObjects(fo => isMonster(fo) && !isRareMonster(fo) && lord.canBeat(fo), NEAR).length;
const countHelpRequests = lord => lord.replyOrRefusal('/alliance/help/list').otherTasks.length;

// --- events since the last visit

const entriesSince = (time, list, timeKey) => list.filter(one => Date.parse(one[timeKey]) > time);
const chatLineCountGetter = channelOf => (lord, since) =>
  entriesSince(since, lord.game.chat.lines(channelOf(lord.kingdom)), 'registered').length;
const countPersonalLetters = ({ kingdom }, since) =>
  entriesSince(since, kingdom.mails, 'receiveDate').filter(({ type }) => type === MailType.normal).length;
const countKingsGiftsInWorld = ({ kingdom: { world } }, since) =>
  entriesSince(since, world.reign.given, 'awarded').length;
const pushCountGetter = event => lord => lord.news.filter(one => one === event).length;
// The percentage of phrases in the last hours that are different
function percentDistinctPhrases({ game, kingdom }) {
  const lines = game.chat.lines(`w${kingdom.worldId}`).filter(({ type }) => type === ChatType.text);
  const read = entriesSince(game.now() - EVENING, lines, 'registered').map(({ text }) => String(text));
  return read.length ? (100 * new Set(read).size) / read.length : 100;
}

// --- leaders

const leaderIdsGetter = type => lord =>
  lord
    .replyOrRefusal('/kingdom/profile/ranking', { type })
    .rankings.slice(0, BEST)
    .map(({ _id }) => _id);
// The leaders of the running contest
function contestLeaderIds(lord) {
  const { _id: rootEventId } = lord
    .replyOrRefusal('/event/list')
    .events.find(({ mastCode }) => mastCode === EventMastCode.best_of_kingdom);
  const { idx } = lord.replyOrRefusal('/event/info', { rootEventId });
  return lord
    .replyOrRefusal('/event/ranking', { rootEventId, idx, type: 0 })
    .ranking.slice(0, BEST)
    .map(({ kingdom }) => kingdom._id);
}
const currentWarId = ({ game }) => game.continentWar?._id;
const allianceResearchLevels = lord =>
  lord.replyOrRefusal('/alliance/research/list').researches.map(({ code, level }) => `${code} ${level}`);
const currentKingId = ({ kingdom }) => kingdom.world.reign.king()?._id;
const shrineHolders = ({ kingdom }) =>
  kingdom.world.land.shrines().map(({ param }) => `${param.shrineCode} ${param.siege?._id}`);

// Three kinds of values for a week: the minimum of all visits, the sum of all visits, or the number of changes since
// the week before.
const DRY = ['ran dry', visits => Math.min(...visits)];
const SILENT = ['fell silent', sum];
const STILL = [
  'stood still',
  (visits, last) => visits.at(-1).filter((one, i) => one !== last?.at(-1)[i]).length,
];

// [title, kind of value, function, minimum for a week, number of weeks of which one must reach the minimum]
const LIVES = [
  ['Free fields near his castle', DRY, lord => freeFieldsNear(lord).length, 8],
  ['Crop in them, in full fields', DRY, sumFreeFieldFillLevels, 5],
  ['Monsters there that he can beat', DRY, countBeatableMonsters, 5],
  ['Friends who ask for help', SILENT, countHelpRequests, 7],
  ['Friends who help him', SILENT, pushCountGetter('/help/new'), 3], // fewer later, since tasks take longer
  ['Gifts of friends', SILENT, pushCountGetter('/alliance/gift/new'), 7],
  ['Rallies of friends', SILENT, pushCountGetter('/alliance/rally/new'), 7],
  ['Lines in the chat of the world', SILENT, chatLineCountGetter(({ worldId }) => `w${worldId}`), 70],
  [
    'Lines in the chat of his alliance',
    SILENT,
    chatLineCountGetter(({ allianceId }) => `a${allianceId}`),
    14,
  ],
  ['New phrases in an evening, of a hundred', DRY, percentDistinctPhrases, 90],
  ['Letters of neighbours', SILENT, countPersonalLetters, 1],
  ['Favours of the king', SILENT, countKingsGiftsInWorld, 1],
  ['What his alliance has learned', STILL, allianceResearchLevels, 1, 2],
  ['Wars of the continents', STILL, lord => [currentWarId(lord)], 1],
  ['Best in the contest of the day', STILL, contestLeaderIds, 5],
  ['Kings', STILL, lord => [currentKingId(lord)], 1, 8],
  ['Holders of shrines', STILL, shrineHolders, 1],
  ['Best lords: power', STILL, leaderIdsGetter(3), 1, 2],
  ['Best lords: fights', STILL, leaderIdsGetter(4), 1, 4],
  ['Best lords: castles', STILL, leaderIdsGetter(5), 1, 4],
  ['Best lords: goods', STILL, leaderIdsGetter(6), 1, 4],
  ['Best alliances: power', STILL, leaderIdsGetter(1), 1, 4],
  ['Best alliances: fights', STILL, leaderIdsGetter(2), 1, 4],
];

// --- the saved game

// The number of entries of all objects and lists, summed up by the path to them
function savedListSizes({ game, kingdom }) {
  const all = new Map();
  const ways = new Map([
    [kingdom, 'kingdom'],
    [game, 'game'],
  ]);
  for (const [thing, way] of ways) {
    const isList = thing instanceof Map || thing instanceof Set || Array.isArray(thing);
    const inside = directValuesWithPathStep(thing);
    all.set(way, (all.get(way) || 0) + inside.length);
    for (const [key, value] of inside)
      if (typeof value === 'object' && value && !Buffer.isBuffer(value) && !ways.has(value))
        ways.set(value, way + (isList ? '.*' : key));
  }
  return all;
}
// Paths that may grow: lists with a limit, members that each alliance gets once, and timers
const LIMITED =
  /^(kingdom\.mails|game\.chat\.(channels|reports)|game\.timers\.|.*\.(estate|archive\.history))/;
const YOUNG = 40; // days after which growing lists are a fault
// Paths that have grown by more than a fourth, without those inside another one
function growingSavedLists(before, now) {
  const more = [...now.keys()].filter(
    way => !LIMITED.test(way) && now.get(way) > 1.25 * (before.get(way) || 0) + 50,
  );
  return more.filter(way => !more.some(other => other !== way && way.startsWith(other)));
}

// --- the simulation

// Returns the values of each visit by week, and the sizes of the saved game at half time and at the end.
function simulatePlayer(minutesOnlineAfterVisit) {
  const lord = new OrdinaryLord(10);
  const { game, kingdom } = lord;
  const { push } = game;
  const files = [];
  const weeks = [];
  let zones = [];
  let time = game.now();
  lord.news = [];
  game.push = (person, channel, event, data) => {
    lord.news.push(event);
    push.call(game, person, channel, event, data);
  };
  game.isZoneWatched = (world, zone) =>
    game.isConnected() && world === kingdom.loc[0] && zones.includes(zone);
  for (let day = 0; day < days; day++) {
    for (const visit of VISITS) {
      if (!visit || !minutesOnlineAfterVisit) lord.comeOnlineAt(day + visit / VISITS.length);
      lord.recallAllAndWait(); // `canBeat` needs all troops
      const { land, loc } = kingdom;
      zones = [...new Set(land.cellsOf({ loc }, NEAR).map(([x, y]) => land.zoneOf([0, x, y])))];
      for (const zone of zones) land.spawnOnceAndListObjects(zone);
      land.startAndListMarches(zones);
      emit('chatOpened', kingdom);
      (weeks[Math.floor(day / WEEK)] ||= []).push(LIVES.map(([, , look]) => look(lord, time)));
      time = game.now();
      lord.news = [];
      playVisit(lord, visit);
      if (minutesOnlineAfterVisit) lord.waitWhile(() => true, minutesOnlineAfterVisit);
    }
    if (days > YOUNG && [days >> 1, days - 1].includes(day)) files.push(savedListSizes(lord));
  }
  return { weeks, files };
}

// A line of the report
function reportRow([title, [fault, worth], , least, rest = 1], i, weeks) {
  const figures = weeks.map((visits, w) =>
    worth(
      visits.map(seen => seen[i]),
      weeks[w - 1]?.map(seen => seen[i]),
    ),
  );
  const canWeekBeJudged = w => weeks[w].length === WEEK * VISITS.length || worth === DRY[1]; // values of an unfinished week may still rise
  const bad = figures.flatMap((_, w) =>
    canWeekBeJudged(w) && w + 1 >= rest && figures.slice(w + 1 - rest, w + 1).every(figure => figure < least)
      ? w + 1
      : [],
  );
  const verdict = bad.length ? `${fault} in week ${bad.join(', ')}` : '';
  return [
    title.padEnd(42),
    ...figures.map(figure => String(Math.round(figure)).padStart(6)),
    `  ${verdict}`,
  ].join('');
}

if (isMainThread)
  for (const workerData of Object.keys(LORDS))
    new Worker(__filename, { workerData, argv: [days] }).on('exit', code => (process.exitCode ||= code));
else {
  const { weeks, files } = simulatePlayer(LORDS[name]);
  const lines = LIVES.map((line, i) => reportRow(line, i, weeks));
  const grows = (files.length ? growingSavedLists(...files) : []).map(
    way => `${way} grows without end: ${files.map(file => file.get(way) || 0).join(', ')}`,
  );
  console.log([`A lord who ${name}, week by week`, ...lines, ...grows, ''].join('\n'));
  process.exitCode = Number(grows.length || lines.some(line => / in week /.test(line)));
}
