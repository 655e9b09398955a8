'use strict';
// The activities of a simulated player, who plays three times a day and takes part in everything.
const { WAR } = require('./ordinary_lord');
const { tables, findRow, numberedColumns } = require('../state/tables');
const {
  AbilityCode,
  ResourceCode,
  MarchType,
  MarchState,
  TaskCode,
  FoCode,
  QuestType,
  BuildingCode,
  PkgType,
  EventMastCode,
} = require('../content/codes');
const {
  RESOURCES,
  isField,
  isMonster,
  isRareMonster,
  resourceIndex,
  countTroops,
} = require('../state/map_codes');
const { BUILDING_OF_TASK } = require('../kingdom/tasks');

const ACADEMY = BUILDING_OF_TASK[TaskCode.research];
const DONE = 2; // status of a complete quest
const [SUPPLIES, PACKS] = [EventMastCode.supplies_for_war, 20]; // an event, and the limit of each kind of pack
const MARCH = 300; // cells, the longest way to a site

const isOrdinaryMonster = fo => isMonster(fo) && !isRareMonster(fo);
const isCastle = fo => fo.code === FoCode.kingdom;
const times = (number, act) => Array.from({ length: number }, act);
const emptyListIfRefusedWith = (refusalCode, outcome) => (outcome === refusalCode ? [] : outcome); // nothing to do

// --- the city

function harvest(lord) {
  for (const { position } of lord.kingdom.buildings)
    lord.replyOrRefusal('/kingdom/resource/harvest', { position });
}
// Upgrades the buildings that are required first.
function upgradeBuildingOrRequirement(lord, code) {
  const { kingdom } = lord;
  const own = kingdom.buildings.filter(b => b.code === code).sort((a, b) => b.level - a.level)[0];
  const row = findRow('building', code, own.level + 1);
  const needed = row ? numberedColumns(row, 'building_#', 'building_level_#') : [];
  const missing = needed.find(([other, least]) => kingdom.highestLevel(other) < least);
  return missing
    ? upgradeBuildingOrRequirement(lord, missing[0])
    : lord.trueOrRefusalCode('/kingdom/building/upgrade', { position: own.position });
}
// The target of the current main quest, if the quest is of this kind
function questTargetCodeAndLevel(lord, kind) {
  const {
    questType,
    targetCode: code,
    targetCode2: level,
  } = lord.replyOrRefusal('/quest/main').mainQuest || {};
  return questType === kind ? { code, level } : {};
}
// Keeps the academy at most two levels below the castle.
function startConstruction(lord) {
  const { kingdom } = lord;
  if (kingdom.findTask(TaskCode.build)) return undefined;
  if (kingdom.highestLevel(ACADEMY) < kingdom.level - 2) return upgradeBuildingOrRequirement(lord, ACADEMY);
  return upgradeBuildingOrRequirement(
    lord,
    questTargetCodeAndLevel(lord, QuestType.build_target).code || BuildingCode.castle,
  );
}
function claimMainQuests(lord) {
  const { code, status } = lord.replyOrRefusal('/quest/main').mainQuest || {};
  return status === DONE
    ? [lord.trueOrRefusalCode('/quest/claim', { code }), claimMainQuests(lord) ?? []].flat()
    : undefined;
}
// Claims complete tasks of this kind.
function claimTasks(lord, taskCode) {
  for (const { position, code } of lord.kingdom.buildings)
    if (code === BUILDING_OF_TASK[taskCode]) lord.replyOrRefusal('/kingdom/task/claim', { position });
}
function claimAndStartResearch(lord) {
  claimTasks(lord, TaskCode.research);
  if (lord.kingdom.findTask(TaskCode.research)) return undefined;
  const codes = tables.research.filter(({ level }) => level === 1).map(({ code }) => code);
  const tried = codes.map(researchCode =>
    lord.trueOrRefusalCode('/kingdom/arcademy/research', { researchCode }),
  );
  return tried.includes(true) || tried.find(one => one === 'insufficient_resources') || 'nothing new';
}
function claimAndStartTraining(lord) {
  const { kingdom } = lord;
  claimTasks(lord, TaskCode.train);
  if (kingdom.findTask(TaskCode.train)) return undefined;
  const troopCode = Math.max(...kingdom.troops.keys());
  const amount = Math.floor(kingdom.boosted([AbilityCode.troops_training_amount], 0));
  return lord.trueOrRefusalCode('/kingdom/barrack/train', { troopCode, amount });
}
function releaseHealedTroops(lord) {
  lord.replyOrRefusal('/kingdom/hospital/wounded');
  return emptyListIfRefusedWith('no_cured_troops', lord.trueOrRefusalCode('/kingdom/hospital/recover'));
}

// --- the alliance

const helpMembers = lord =>
  lord.replyOrRefusal('/alliance/help/list').otherTasks.length
    ? lord.trueOrRefusalCode('/alliance/help/all')
    : 'nobody asks';
function donate(lord) {
  const { recommendResearch: code } = lord.replyOrRefusal('/alliance/research/list');
  return lord.trueOrRefusalCode('/alliance/research/donateAll', { code });
}
function joinRallyAndAwaitOutcome(lord) {
  waitUntilInvasionEnds(lord);
  const { allianceId } = lord.kingdom;
  const { battles } = lord.replyOrRefusal('/alliance/battle/list/v2');
  const rally = battles.find(
    ({ state, fromAlliance, numTroops, maxTroops }) =>
      state === MarchState.rally && fromAlliance?._id === allianceId && numTroops < maxTroops,
  );
  if (!rally) return 'nobody calls';
  const marchTroops = lord.troopsForMarch(rally.maxTroops - rally.numTroops);
  return lord.requestMarchAndAwaitOutcome('/field/rally/join', { rallyMoId: rally._id, marchTroops });
}
function startRallyAndAwaitOutcome(lord, target, marchType) {
  waitUntilInvasionEnds(lord);
  const order = { toLoc: target?.loc, marchType, marchTroops: lord.troopsForMarch(), rallyTime: 5 };
  return target ? lord.requestMarchAndAwaitOutcome('/field/rally/start', order) : 'no target';
}
const startRallyAgainstBoss = lord =>
  startRallyAndAwaitOutcome(lord, lord.findWeakest(isRareMonster), MarchType.attack_monster);

// --- the map

// Keeps the troops at home while monsters attack the alliance.
function waitUntilInvasionEnds(lord) {
  const isInvasionFortress = ({ code, param }) =>
    code === FoCode.monster_fortress && param.status && param.alliance === lord.kingdom.allianceId;
  lord.waitWhile(() => lord.findObjects(isInvasionFortress, Infinity).length);
}
function huntMonster(lord) {
  waitUntilInvasionEnds(lord);
  const { code, level } = questTargetCodeAndLevel(lord, QuestType.monster_target);
  const isQuestMonster = fo => fo.code === code && fo.level >= level;
  const target =
    lord.findHighestBeatableObject(isQuestMonster) || lord.findHighestBeatableObject(isOrdinaryMonster);
  return lord.marchAndAwaitOutcome(target, MarchType.attack_monster);
}
const scoutCastle = lord =>
  lord.marchAndAwaitOutcome(lord.findHighestBeatableObject(isCastle), MarchType.spy, []);
const attackCastle = lord =>
  lord.marchAndAwaitOutcome(lord.findHighestBeatableObject(isCastle), MarchType.battle);
// Attacks a site alone if he is strong enough, otherwise with a rally.
function attackSiteAloneOrInRally(lord) {
  const weakestOpenSite = () => lord.findWeakest(fo => lord.kingdom.land.siegeOf(fo), MARCH);
  lord.waitWhile(() => !weakestOpenSite(), 10);
  const site = weakestOpenSite();
  if (!site) return 'all are protected';
  return lord.canBeat(site)
    ? lord.marchAndAwaitOutcome(site, MarchType.battle)
    : startRallyAndAwaitOutcome(lord, site, MarchType.battle);
}
// Enters the war, which begins at the same hour each day, and buys supplies to donate.
function enterWarAndDonateBoughtSupplies(lord) {
  lord.replyOrRefusal('/event/cvc/open');
  lord.waitWhile(() => lord.replyOrRefusal('/event/cvc/enter').refused, 10);
  if (!lord.kingdom.bf.status) return 'too late';
  const event = lord.replyOrRefusal('/event/list/cvc').events.find(({ mastCode }) => mastCode === SUPPLIES);
  const { eventId, events } = lord.replyOrRefusal('/event/info', { rootEventId: event._id }).eventKingdom;
  return events.map(({ code, targetCode }) => {
    const bought = lord.trueOrRefusalCode('/kingdom/shop/items/buy', { code: targetCode, amount: PACKS });
    return bought === true
      ? lord.trueOrRefusalCode('/event/claim', { eventId, code, amount: PACKS })
      : bought;
  });
}
function fightUntilWarEnds(lord) {
  const outcomes = [];
  if (!lord.kingdom.bf.status) return 'too late';
  for (; lord.kingdom.bf.status; lord.waitWhile(() => true, 1))
    if (lord.hasMostTroopsAtHome())
      outcomes.push(
        lord.findHighestBeatableObject(isCastle) ? attackCastle(lord) : attackSiteAloneOrInRally(lord),
      );
  return outcomes;
}
// Recalls gatherers at the start of a visit; `sendGatherers` sends them out at its end.
const recallAllAndWait = lord => lord.recallAllAndWait();
function sendGatherers(lord) {
  const { kingdom } = lord;
  const armies = Math.floor(kingdom.boosted([AbilityCode.march_limit], 0)) - kingdom.marches().length;
  const share = Math.ceil(countTroops(kingdom.troopsAtHome()) / armies);
  const goods = questTargetCodeAndLevel(lord, QuestType.gathering_target).code;
  const isFreeFieldForQuest = fo =>
    isField(fo) && !fo.occupied?.id && [undefined, RESOURCES[resourceIndex(fo)]].includes(goods);
  const fields = lord.findObjects(isFreeFieldForQuest).slice(0, armies);
  return fields.map(({ loc: toLoc }) =>
    lord.trueOrRefusalCode('/field/march/start', {
      toLoc,
      marchType: MarchType.gather,
      marchTroops: lord.troopsForMarch(share),
    }),
  );
}

// --- shops, quests and games

// The most expensive item that he can afford
const mostExpensive = (wares, priceColumn, purse) =>
  wares.filter(ware => ware[priceColumn] <= purse).sort((a, b) => b[priceColumn] - a[priceColumn])[0];
function buyFromAllianceShop(lord) {
  const { allianceShopItems: shelf, alliancePoint } = lord.replyOrRefusal('/alliance/shop/list');
  const ware = mostExpensive(shelf, 'ap_2', alliancePoint);
  return ware
    ? lord.trueOrRefusalCode('/alliance/shop/buy', { code: ware.code, amount: 1 })
    : 'too few points';
}
function buyFromMedalShop(lord) {
  const [shrine] = lord.findObjects(fo => lord.kingdom.land.siegeOf(fo)?.isHeldBy(lord.kingdom), Infinity);
  if (!shrine) return 'no shrine';
  const { _id: foId } = shrine;
  const { shopItems, medal } = lord.replyOrRefusal('/field/shrine/medalshop/list', { foId });
  const left = shopItems.filter(({ remain }) => remain);
  const ware = mostExpensive(left, 'cost', medal);
  return ware
    ? lord.trueOrRefusalCode('/field/shrine/medalshop/buy', { foId, code: ware.code })
    : 'too few medals';
}
// Buys everything from the caravan that costs no crystals.
function buyFromCaravan(lord) {
  const wares = lord.replyOrRefusal('/kingdom/caravan/list').caravan.items;
  return wares
    .filter(({ costItemCode, amount }) => costItemCode !== ResourceCode.crystal && amount)
    .map(({ _id }) => lord.trueOrRefusalCode('/kingdom/caravan/buy', { caravanItemId: _id }));
}
// Opens all chests of the day's first board, which is the cheapest, and claims boxes and gifts.
function playTreasureHunt(lord) {
  const { pkgCode } = lord.replyOrRefusal('/event/treasureHunt/dashboard').dashboard;
  const opened = lord.trueOrRefusalCode('/event/treasureHunt/spinAll', { pkgCode });
  for (const bonusIdx of [0, 1, 2, 3, 4]) {
    lord.replyOrRefusal('/event/treasureHunt/key', { pkgCode });
    lord.replyOrRefusal('/event/treasureHunt/bonus', { pkgCode, bonusIdx });
  }
  return opened;
}
function claimFreePackages(lord) {
  const { pkgs } = lord.replyOrRefusal('/pkg/list', { pkgType: PkgType.limited });
  const free = pkgs.filter(({ package: { costCode }, numRemain }) => !costCode && numRemain);
  return free.map(({ _id: pkgId }) => lord.trueOrRefusalCode('/pkg/dailyFree/claim', { pkgId }));
}
function openFreeChests(lord) {
  return [0, 1, 2].flatMap(type =>
    emptyListIfRefusedWith('no_free_chest', lord.trueOrRefusalCode('/item/freechest', { type })),
  );
}
function playFeast(lord) {
  lord.replyOrRefusal('/event/gathering/use', { amount: 0 });
  for (const level of [1, 2, 3, 4]) lord.replyOrRefusal('/event/gathering/bonusRewards/claim', { level });
  return emptyListIfRefusedWith('not_complete', lord.trueOrRefusalCode('/event/gathering/claim/all'));
}
function playPuzzle(lord) {
  const { status, code } = lord.replyOrRefusal('/puzzle/start', { stageNum: '1' });
  if (code) return code;
  lord.replyOrRefusal('/puzzle/end', { isClear: status.stageNum });
  return true;
}

function claimDailyQuests(lord) {
  const fetchDailyQuests = () => lord.replyOrRefusal('/quest/list/daily').dailyQuest;
  for (const { code } of fetchDailyQuests().quests) lord.replyOrRefusal('/quest/claim/daily', { code });
  return fetchDailyQuests().rewards.map(({ level }) =>
    lord.trueOrRefusalCode('/quest/claim/daily/level', { level }),
  );
}

// The activities in order, with the visits of the day in which he does them. See `doActivity` of ordinary_lord.js for
// the results.
const [ALWAYS, MORNING, EVENING] = [[0, 1, 2], [0], [2]];
const CITY = [
  ['Harvest', ALWAYS, harvest],
  ['Story', ALWAYS, claimMainQuests],
  ['Building', ALWAYS, startConstruction],
  ['Research', ALWAYS, claimAndStartResearch],
  ['Training', ALWAYS, claimAndStartTraining],
];
const LOOPS = [
  ['Gathering', ALWAYS, recallAllAndWait],
  ['Supplies for the War', MORNING, enterWarAndDonateBoughtSupplies],
  [WAR, MORNING, fightUntilWarEnds],
  ...CITY,
  ['Rallies of friends', ALWAYS, joinRallyAndAwaitOutcome],
  ['Help', ALWAYS, helpMembers],
  ['Gifts of friends', ALWAYS, lord => lord.trueOrRefusalCode('/alliance/gift/claim/all')],
  ['Donations', ALWAYS, donate],
  ['Alliance shop', ALWAYS, buyFromAllianceShop],
  ['Shrine market', MORNING, buyFromMedalShop],
  ['Caravan', ALWAYS, buyFromCaravan],
  ['Free chests', ALWAYS, openFreeChests],
  ['VIP gift', MORNING, lord => lord.trueOrRefusalCode('/kingdom/vip/claim')],
  ['Wheel', MORNING, lord => lord.trueOrRefusalCode('/event/roulette/spin')],
  ['Treasure Hunt', MORNING, playTreasureHunt],
  ['Free Basket', MORNING, claimFreePackages],
  ['Feast', MORNING, playFeast],
  ['Puzzle', ALWAYS, lord => times(3, () => playPuzzle(lord))],
  ['Hunts', ALWAYS, lord => times(3, () => huntMonster(lord))],
  ...CITY,
  ['Rallies he calls', MORNING, startRallyAgainstBoss],
  ['Scouting', MORNING, scoutCastle],
  ['Attacks', MORNING, attackCastle],
  ['Shrines', MORNING, attackSiteAloneOrInRally],
  ['Quests of the Day', EVENING, claimDailyQuests],
  ['Healing', ALWAYS, releaseHealedTroops],
  ...CITY,
  ['Gathering', ALWAYS, sendGatherers],
];

// All activities of one visit
function playVisit(lord, visit) {
  for (const [name, visits, act] of LOOPS) if (visits.includes(visit)) lord.doActivity(name, act);
  lord.claimMails();
}

module.exports = { VISITS: ALWAYS, playVisit };
