'use strict';
// Counters of players' actions, and the progress of quests and events that follows from them.
const { ResourceCode, QuestType, troopOf } = require('../content/codes');
const { addQuestKlayOncePerDay } = require('../chain/invited_friends');
const { on } = require('../state/events');
const { tables, findRow, isResourcePack, resourceProducedBy } = require('../state/tables');
const { DAY } = require('../services/durations');

const MOST_LEVEL = Math.max(...tables.field_monster.map(({ level }) => level));

// Actions that are counted from a request and its reply
const COUNTED_REQUESTS = {
  '/kingdom/resource/harvest'(kingdom, ask, { harvested: [{ position, harvested }] }) {
    if (!harvested) return;
    kingdom.countAction('harvest', 1);
    kingdom.countAction(`harvest${resourceProducedBy(kingdom.buildingAt(position))}`, harvested);
  },
  '/item/use': (kingdom, ask) => countUsedItem(kingdom, ask),
  '/item/buyuse': (kingdom, ask) => countUsedItem(kingdom, ask),
  '/alliance/join': (kingdom, ask, { alliance }) => alliance && kingdom.countAction('join', 1),
  '/alliance/create': kingdom => kingdom.countAction('join', 1),
  '/quest/claim/daily': kingdom => addQuestKlayOncePerDay(kingdom),
  '/kingdom/profile/change/face': kingdom => kingdom.countAction('portrait', 1),
  '/kingdom/profile/change/name': kingdom =>
    kingdom.name !== `Lord ${kingdom.id}` && kingdom.countAction('rename', 1),
};

function countUsedItem(kingdom, { code, amount }) {
  kingdom.countAction(`use${code}`, amount);
  if (findRow('item', code).duration) kingdom.countAction('bless', amount);
  if (isResourcePack(code)) kingdom.countAction('pack', amount);
}

const powerOf = (kingdom, table) =>
  (table === 'building' ? kingdom.buildings.filter(b => b.level) : kingdom.researches).reduce(
    (sum, { code, level }) => sum + (findRow(table, code, level).power || 0),
    0,
  );

// The progress of each kind of quest. `countOf(name)` returns how often an action was done in the period that counts.
const questProgress = {
  [QuestType.build_target]: (kingdom, row) => kingdom.highestLevel(row.purpose_1),
  [QuestType.research_target]: (kingdom, row) => kingdom.researchLevel(row.purpose_1),
  [QuestType.harvest]: (kingdom, row, countOf) => countOf(`harvest${row.purpose_1}`),
  [QuestType.gathering_target]: (kingdom, row, countOf) => countOf(`gather${row.purpose_1}`),
  [QuestType.monster_target](kingdom, row, countOf) {
    let sum = 0;
    for (let level = row.purpose_2 || 1; level <= MOST_LEVEL; level++)
      sum += countOf(`monster${row.purpose_1}/${level}`);
    return sum;
  },
  [QuestType.monster]: (kingdom, row, countOf) => countOf('monster'),
  [QuestType.use_boost_item]: (kingdom, row, countOf) => countOf('bless'),
  [QuestType.use_resource_item]: (kingdom, row, countOf) => countOf('pack'),
  [QuestType.use_speedup_item]: (kingdom, row, countOf) => countOf('hourglass'),
  [QuestType.help]: (kingdom, row, countOf) => countOf('help'),
  [QuestType.train_target]: (kingdom, row, countOf) => countOf(`train${row.purpose_1}`),
  [QuestType.train]: (kingdom, row, countOf) => countOf('train'),
  [QuestType.alliance_join]: kingdom => Number(Boolean(kingdom.allianceId)),
  [QuestType.kill_troops]: (kingdom, row, countOf) => countOf('kill'),
  [QuestType.heal_troops]: (kingdom, row, countOf) => countOf('heal'),
  [QuestType.power_target]: kingdom => kingdom.power,
  [QuestType.build_multi_target]: (kingdom, row) =>
    kingdom.buildings.filter(b => b.code === row.purpose_1 && b.level).length,
  [QuestType.change_profile_img]: (kingdom, row, countOf) => countOf('portrait'),
  [QuestType.spy]: (kingdom, row, countOf) => countOf('spy'),
  [QuestType.buy_caravan]: (kingdom, row, countOf) => countOf('caravan'),
  [QuestType.total_troops]: kingdom => kingdom.troopList().reduce((sum, { amount }) => sum + amount, 0),
  [QuestType.equip_treasure]: (kingdom, row, countOf) => countOf('treasure'),
  [QuestType.change_profile_name]: (kingdom, row, countOf) => countOf('rename'),
  [QuestType.gathering]: (kingdom, row, countOf) => countOf('gather'),
  [QuestType.friend_kingdom_growth]: kingdom => kingdom.invitations?.grown || 0,
  [QuestType.gain_item_target]: (kingdom, row, countOf) => countOf(`find${row.purpose_1}`),
};

// Points per action of this kind, one for each tier
const listPointsByTier = kind =>
  tables.event_point.filter(({ code }) => code === kind).map(({ point }) => point);
const [TRAINED, HUNTED, GATHERED, [BUILT], [RESEARCHED], [SAVED], [KILLED]] = [
  101, 102, 103, 104, 105, 106, 107,
].map(listPointsByTier);
const sumOf = (list, valueOf) => list.reduce((sum, one, i) => sum + valueOf(one, i), 0);
const eventPoints = {
  101: (kingdom, countOf) =>
    sumOf(TRAINED, (point, i) => point * sumOf([1, 2, 3], type => countOf(`train${troopOf(type, i + 1)}`))),
  102: (kingdom, countOf) =>
    sumOf(Array(MOST_LEVEL).fill(), (_, i) => countOf(`monsterLevel${i + 1}`) * (HUNTED[i] ?? HUNTED.at(-1))),
  // A thousand of each resource, and a single crystal
  103: (kingdom, countOf) =>
    sumOf(GATHERED, (point, i) => {
      const code = ResourceCode.food + i;
      return Math.floor(countOf(`gather${code}`) / (code === ResourceCode.crystal ? 1 : 1000)) * point;
    }),
  104: (kingdom, countOf) => Math.floor(countOf('buildingPower') / 100) * BUILT,
  105: (kingdom, countOf) => Math.floor(countOf('researchPower') / 100) * RESEARCHED,
  106: (kingdom, countOf) => countOf('minutes') * SAVED,
  107: (kingdom, countOf) => countOf('kill') * KILLED,
};

// The highest power so far is a counter, too: demolishing a building takes no points away, and building it again brings
// none.
function updateHighestPowerCounts(kingdom) {
  const { actionCounts } = kingdom;
  actionCounts.buildingPower = Math.max(actionCounts.buildingPower || 0, powerOf(kingdom, 'building'));
  actionCounts.researchPower = powerOf(kingdom, 'research');
}

const allTimeCountGetter = kingdom => name => kingdom.actionCounts[name] || 0;

// The kind of a period is its name without numbers. Only one period of each kind is current.
const stripNumbers = periodName => periodName.replace(/\d+(?=\/|$)/g, '');

// The counts since the first call for this period: a day, a week or a stage of an event. Power that was gained just
// before belongs to the new period, so its counter isn't updated here.
function findOrReplaceCounter(kingdom, period) {
  if (!kingdom.periods.has(period)) {
    for (const old of kingdom.periods.keys())
      if (stripNumbers(old) === stripNumbers(period)) kingdom.periods.delete(old);
    if (kingdom.actionCounts.buildingPower === undefined) updateHighestPowerCounts(kingdom);
    kingdom.periods.set(period, { ...kingdom.actionCounts });
  }
  const before = kingdom.periods.get(period);
  return name => (kingdom.actionCounts[name] || 0) - (before[name] || 0);
}

// The current day or week (from Monday): its number, its name for `findOrReplaceCounter`, its start and its end
function periodWithBounds(kind, now) {
  const [length, first] = { daily: [DAY, 0], weekly: [7 * DAY, 4 * DAY] }[kind];
  const turn = Math.floor((now - first) / length);
  return { turn, name: `${kind}${turn}`, begin: turn * length + first, end: (turn + 1) * length + first };
}
const currentWeekNumber = game => periodWithBounds('weekly', game.now()).turn;

on({
  initKingdom(kingdom) {
    kingdom.periods = new Map(); // copies of actionCounts from the start of each period
  },
});

const countRequest = (kingdom, path, ask, reply) => COUNTED_REQUESTS[path]?.(kingdom, ask, reply);

module.exports = {
  questProgress,
  eventPoints,
  allTimeCountGetter,
  findOrReplaceCounter,
  periodWithBounds,
  currentWeekNumber,
  updateHighestPowerCounts,
  countRequest,
};
