'use strict';
// Counts players' actions for quests and events.
const { ResourceCode, QuestType, troopOf } = require('../content/codes');
const { payForDailyQuest } = require('../chain/invited_friends');
const { on } = require('../state/events');
const { tables, findRow, isResourcePack, resourceOf } = require('../state/tables');
const { DAY } = require('../services/durations');

const MOST_LEVEL = Math.max(...tables.field_monster.map(({ level }) => level));

// Deeds that can be counted from a request and its answer
const noticed = {
  '/kingdom/resource/harvest'(kingdom, ask, { harvested: [{ position, harvested }] }) {
    if (!harvested) return;
    kingdom.countAction('harvest', 1);
    kingdom.countAction(`harvest${resourceOf(kingdom.buildingAt(position))}`, harvested);
  },
  '/item/use': (kingdom, ask) => used(kingdom, ask),
  '/item/buyuse': (kingdom, ask) => used(kingdom, ask),
  '/alliance/join': (kingdom, ask, { alliance }) => alliance && kingdom.countAction('join', 1),
  '/alliance/create': kingdom => kingdom.countAction('join', 1),
  '/quest/claim/daily': kingdom => payForDailyQuest(kingdom),
  '/kingdom/profile/change/face': kingdom => kingdom.countAction('portrait', 1),
  '/kingdom/profile/change/name': kingdom =>
    kingdom.name !== `Lord ${kingdom.id}` && kingdom.countAction('rename', 1),
};

function used(kingdom, { code, amount }) {
  kingdom.countAction(`use${code}`, amount);
  if (findRow('item', code).duration) kingdom.countAction('bless', amount);
  if (isResourcePack(code)) kingdom.countAction('pack', amount);
}

const powerOf = (kingdom, table) =>
  (table === 'building' ? kingdom.buildings.filter(b => b.level) : kingdom.researches).reduce(
    (sum, { code, level }) => sum + (findRow(table, code, level).power || 0),
    0,
  );

// kind of quest: how far the kingdom is; `deeds` are those of the time that counts
const count = {
  [QuestType.build_target]: (kingdom, row) => kingdom.highestLevel(row.purpose_1),
  [QuestType.research_target]: (kingdom, row) => kingdom.researchLevel(row.purpose_1),
  [QuestType.harvest]: (kingdom, row, deeds) => deeds(`harvest${row.purpose_1}`),
  [QuestType.gathering_target]: (kingdom, row, deeds) => deeds(`gather${row.purpose_1}`),
  [QuestType.monster_target](kingdom, row, deeds) {
    let sum = 0;
    for (let level = row.purpose_2 || 1; level <= MOST_LEVEL; level++)
      sum += deeds(`monster${row.purpose_1}/${level}`);
    return sum;
  },
  [QuestType.monster]: (kingdom, row, deeds) => deeds('monster'),
  [QuestType.use_boost_item]: (kingdom, row, deeds) => deeds('bless'),
  [QuestType.use_resource_item]: (kingdom, row, deeds) => deeds('pack'),
  [QuestType.use_speedup_item]: (kingdom, row, deeds) => deeds('hourglass'),
  [QuestType.help]: (kingdom, row, deeds) => deeds('help'),
  [QuestType.train_target]: (kingdom, row, deeds) => deeds(`train${row.purpose_1}`),
  [QuestType.train]: (kingdom, row, deeds) => deeds('train'),
  [QuestType.alliance_join]: kingdom => Number(Boolean(kingdom.allianceId)),
  [QuestType.kill_troops]: (kingdom, row, deeds) => deeds('kill'),
  [QuestType.heal_troops]: (kingdom, row, deeds) => deeds('heal'),
  [QuestType.power_target]: kingdom => kingdom.power,
  [QuestType.build_multi_target]: (kingdom, row) =>
    kingdom.buildings.filter(b => b.code === row.purpose_1 && b.level).length,
  [QuestType.change_profile_img]: (kingdom, row, deeds) => deeds('portrait'),
  [QuestType.spy]: (kingdom, row, deeds) => deeds('spy'),
  [QuestType.buy_caravan]: (kingdom, row, deeds) => deeds('caravan'),
  [QuestType.total_troops]: kingdom => kingdom.troopList().reduce((sum, { amount }) => sum + amount, 0),
  [QuestType.equip_treasure]: (kingdom, row, deeds) => deeds('treasure'),
  [QuestType.change_profile_name]: (kingdom, row, deeds) => deeds('rename'),
  [QuestType.gathering]: (kingdom, row, deeds) => deeds('gather'),
  [QuestType.friend_kingdom_growth]: kingdom => kingdom.invitations?.grown || 0,
  [QuestType.gain_item_target]: (kingdom, row, deeds) => deeds(`find${row.purpose_1}`),
};

// Points for deeds since a time. The table has a row for each kind of deed and tier.
const valuesOf = kind => tables.event_point.filter(({ code }) => code === kind).map(({ point }) => point);
const [TRAINED, HUNTED, GATHERED, [BUILT], [RESEARCHED], [SAVED], [KILLED]] = [
  101, 102, 103, 104, 105, 106, 107,
].map(valuesOf);
const total = (list, valueOf) => list.reduce((sum, one, i) => sum + valueOf(one, i), 0);
const points = {
  101: (kingdom, deeds) =>
    total(TRAINED, (point, i) => point * total([1, 2, 3], type => deeds(`train${troopOf(type, i + 1)}`))),
  102: (kingdom, deeds) =>
    total(Array(MOST_LEVEL).fill(), (_, i) => deeds(`monsterLevel${i + 1}`) * (HUNTED[i] ?? HUNTED.at(-1))),
  // A thousand of each resource, and a single crystal
  103: (kingdom, deeds) =>
    total(GATHERED, (point, i) => {
      const code = ResourceCode.food + i;
      return Math.floor(deeds(`gather${code}`) / (code === ResourceCode.crystal ? 1 : 1000)) * point;
    }),
  104: (kingdom, deeds) => Math.floor(deeds('buildingPower') / 100) * BUILT,
  105: (kingdom, deeds) => Math.floor(deeds('researchPower') / 100) * RESEARCHED,
  106: (kingdom, deeds) => deeds('minutes') * SAVED,
  107: (kingdom, deeds) => deeds('kill') * KILLED,
};

// Power counts as a deed, too: the most that there ever was. So a house that is torn down takes no points away,
// and brings none when it is built once more.
function measure(kingdom) {
  const { actionCounts } = kingdom;
  actionCounts.buildingPower = Math.max(actionCounts.buildingPower || 0, powerOf(kingdom, 'building'));
  actionCounts.researchPower = powerOf(kingdom, 'research');
}

const ever = kingdom => name => kingdom.actionCounts[name] || 0;

// Of each kind of period one runs at a time: its name ends with numbers of its own.
const kindOf = period => period.replace(/\d+(?=\/|$)/g, '');

// Deeds of the kingdom since the begin of a period: a day, a week, a stage of an event. Power gained just
// now belongs to the new period, so power is measured only if it never was before.
function since(kingdom, period) {
  if (!kingdom.periods.has(period)) {
    for (const old of kingdom.periods.keys()) if (kindOf(old) === kindOf(period)) kingdom.periods.delete(old);
    if (kingdom.actionCounts.buildingPower === undefined) measure(kingdom);
    kingdom.periods.set(period, { ...kingdom.actionCounts });
  }
  const before = kingdom.periods.get(period);
  return name => (kingdom.actionCounts[name] || 0) - (before[name] || 0);
}

// The day, or the week from Monday on: its number and its end, and the name under which its deeds are counted
function periodOf(kind, now) {
  const [length, first] = { daily: [DAY, 0], weekly: [7 * DAY, 4 * DAY] }[kind];
  const turn = Math.floor((now - first) / length);
  return { turn, name: `${kind}${turn}`, begin: turn * length + first, end: (turn + 1) * length + first };
}
const weekOf = game => periodOf('weekly', game.now()).turn;

on({
  kingdomCreated(kingdom) {
    kingdom.periods = new Map(); // what had been done when a day or an event began
  },
});

const countRequest = (kingdom, path, ask, reply) => noticed[path]?.(kingdom, ask, reply);

module.exports = { count, points, ever, since, periodOf, weekOf, measure, countRequest };
