'use strict';
// Hooks for tests, listed in README.md.
const { MemberRank, FoCode, BuildingCode, FireType } = require('../content/codes');
const { sendVisitor } = require('../march/visitors');
const invitedFriends = require('../chain/invited_friends');
const chain = require('../chain/chain');
const dragons = require('../chain/dragons');
const { findRow } = require('../state/tables');
const allianceResearch = require('../alliance/alliance_research');
const lands = require('../chain/lands');
const puzzle = require('../puzzle/puzzle');
const sites = require('../alliance/alliance_buildings');
const { corruptReply } = require('./false_answers');
const { addSampleLines } = require('./sample_chat');
const { addSampleMails } = require('./sample_mails');
const { categoryOf } = require('../social/mail_box');
const { getWarOrAnnounceNextEarly, PHASES } = require('../contest/continent_war');
const { MOST_MEMBERS } = require('../state/world');

const CHANNELS = ['kingdom', 'field', 'chat', 'minigame'];

function kingdomOrLastPlayer(game, { kingdom }) {
  const found = kingdom ? game.kingdoms.get(kingdom) : game.lastPlayer;
  if (!found) throw new Error('nobody has logged in');
  return found;
}

function requireChannelName({ channel }) {
  if (!CHANNELS.includes(channel)) throw new Error(`no channel ${channel}`);
  return channel;
}

const neighboursWithoutAlliance = world =>
  [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
function createAllianceOfOneNeighbour(world) {
  const [founder] = neighboursWithoutAlliance(world);
  const name = `Newcomers${founder._id.slice(-4)}`;
  return Object.assign(world.createAlliance(founder, { tag: 'CALM', name }), { calm: true });
}
// Members of all ranks join. There is room for the player and two more.
function fillOpenAllianceLeavingRoom(world) {
  const joining = neighboursWithoutAlliance(world);
  const busy = world.findOpenAlliance();
  for (const one of joining.slice(0, Math.max(0, MOST_MEMBERS - 3 - busy.members.length)))
    world.joinAlliance(one, busy._id, 1 + (busy.members.length % 4));
  return busy;
}

function joinAllianceWithRank(game, { rank = MemberRank.rank_1, full = true, ...ask }) {
  const kingdom = kingdomOrLastPlayer(game, ask);
  const { world } = kingdom;
  if (![0, 1, 2, 3, 4, MemberRank.rank_leader].includes(rank)) throw new Error(`no rank ${rank}`);
  world.leaveAlliance(kingdom);
  if (!rank) return {};
  const alliance = full ? fillOpenAllianceLeavingRoom(world) : createAllianceOfOneNeighbour(world);
  const leader = alliance.members.find(member => member.rank === MemberRank.rank_leader);
  allianceResearch.resetResearchStoreAndShop(alliance);
  if (full) sites.resetToBurningAndUnfinishedBuilding(world.land, alliance);
  world.joinAlliance(kingdom, alliance._id, rank);
  if (rank === MemberRank.rank_leader && full) leader.rank = MemberRank.rank_4;
  if (rank === MemberRank.rank_leader && !full) world.leaveAlliance(leader);
  world.reign.updateKingAndTitles();
  return world.allianceRecord(alliance);
}

function stubReplies(game, { path, times = 1, lie: seed, ...told }) {
  if (!path) throw new Error('no path');
  if (seed) told.twist = honest => corruptReply(honest, seed);
  game.stubs.push({ path, times, told });
}

// Gives the council to the player's alliance, whose leader becomes king.
function makeLeaderKing(game, ask) {
  const kingdom = kingdomOrLastPlayer(game, ask);
  const { world, allianceId } = kingdom;
  [...world.land.sieges.values()].find(({ site }) => site.code === FoCode.parliament).setHolder(allianceId);
  world.reign.updateKingAndTitles(allianceId);
  return kingdom.kingdomRecord();
}

function restoreNormalReplies(game) {
  game.stubs = [];
  for (const go of game.heldReplies.splice(0)) go();
  game.channels.reopenAllChannels();
}

function pushEvent(game, ask) {
  const { channel = 'kingdom', event, data, coding } = ask;
  if (!event) throw new Error('no event');
  game.push(kingdomOrLastPlayer(game, ask), requireChannelName({ channel }), event, data, coding);
}

// Hooks without `kingdom` still mean the client's player afterwards.
function requestAsNewOrExistingPlayer(game, { who, path, ask = {} }) {
  const { lastPlayer } = game;
  const user = game.users.find(({ userKey }) => userKey === who) || game.addUserWithKingdom('guest', who);
  const { kingdom } = user;
  if (!user.session) {
    game.replaceSession(user);
    kingdom.name = who;
    kingdom.world.refreshCastle(kingdom);
    game.lastPlayer = lastPlayer;
  }
  try {
    const reply = path && game.handleRequest(path, ask, user.session.token);
    return { kingdom: kingdom.kingdomRecord(), ...reply };
  } catch (refused) {
    if (!refused.reply) throw refused;
    return refused.reply;
  }
}

// Moves the war of the continents to a phase, or to this number of seconds after its announcement.
function moveWarToPhase(game, { phase = 'begun', fast = game.fast }) {
  const seconds = typeof phase === 'number' ? phase : PHASES[phase];
  if (seconds === undefined) throw new Error(`no phase ${phase}`);
  const war = getWarOrAnnounceNextEarly(game);
  war.fast = fast;
  war.restartScheduleAt(seconds);
}

// Links a wallet; an empty `app` unlinks it.
function linkOrUnlinkWallet(game, { app = 'metamask', network, token: daiOnFirstLand, ...ask }) {
  const kingdom = kingdomOrLastPlayer(game, ask);
  if (network) kingdom.user.network = network;
  if (app) chain.linkWallet(kingdom, app);
  else chain.clearWalletAddressAndSigningPages(kingdom);
  if (daiOnFirstLand) lands.plotsInCurrentWorld(kingdom)[0].store.token = daiOnFirstLand;
  return chain.walletRecord(kingdom);
}

// Signs, cancels or fails the transaction of the page that was opened last.
function resolveLastSigning(game, { how = 'sign', seconds = 0, idle = false, ...ask }) {
  const kingdom = kingdomOrLastPlayer(game, ask);
  const last = [...game.signingPages].filter(([, open]) => open.kingdom === kingdom).at(-1);
  const decided = last && chain.handleSigningChoice(game, last[0], how, seconds);
  if (!decided && !idle) throw new Error('nothing to sign');
  return decided && { ...decided, text: last[1].move.text };
}

// Sets the phase of a siege for `seconds`, and its holder.
function setSiegeState(game, { foId, code, phase, seconds = 60, side, ...ask }) {
  const { land } = kingdomOrLastPlayer(game, ask);
  const siege = [...land.sieges.values()].find(
    ({ site }) => site._id === foId || (code && (site.param.shrineCode === code || site.code === code)),
  );
  if (!siege) throw new Error('no such site');
  const plans = {
    rest: { rest: seconds, open: 60, count: 10 },
    open: { open: seconds, count: 10 },
    count: { open: 0, count: seconds },
  };
  if (side !== undefined) siege.setHolder(side);
  if (phase) siege.startRound(plans[phase]);
  if (phase === 'open') siege.shield.started = new Date(game.now() - 2000).toISOString(); // protection ends with the current second
  siege.updateMap();
  return siege.record();
}

function resetServer(game) {
  game.channels.closeAllSockets();
  game.channels.reopenAllChannels();
  game.reset();
}

function changeKingdom(game, ask) {
  const kingdom = kingdomOrLastPlayer(game, ask);
  kingdom.highestPower = Infinity; // power that is set here gives no experience
  for (const [code, amount] of Object.entries(ask.items || {})) {
    if (!findRow('item', Number(code))) throw new Error(`no item ${code}`);
    kingdom.give(Number(code), amount - kingdom.count(Number(code)));
  }
  (ask.resources || []).forEach((amount, i) => kingdom.setResource(i, amount));
  if (ask.crystal !== undefined) kingdom.setCrystal(ask.crystal);
  for (const [code, amount] of Object.entries(ask.troops || {}))
    kingdom.changeTroopCount(Number(code), amount - (kingdom.troops.get(Number(code)) || 0));
  for (const [code, level] of Object.entries(ask.skills || {}))
    kingdom.skills.set(Number(code), { level, next: 0, end: 0 });
  // `true`: any alliance that everybody may join
  if (ask.alliance === '') kingdom.world.leaveAlliance(kingdom);
  else if (ask.alliance)
    kingdom.world.joinAlliance(
      kingdom,
      ask.alliance === true ? kingdom.world.findOpenAlliance()._id : ask.alliance,
    );
  if (ask.tutorials) kingdom.tutorials = ask.tutorials;
  for (const [code, level] of Object.entries(ask.researches || {})) kingdom.setResearch(Number(code), level);
  const changed = Object.entries(ask.buildings || {}).map(([position, level]) => {
    const [code, height] = Array.isArray(level) ? level : [0, level];
    if (code && !kingdom.buildingAt(Number(position))) {
      const b = kingdom.newBuildingRecord(Number(position), code, height);
      kingdom.buildings.push(b);
      kingdom.push('/building/new', b);
    }
    const b = kingdom.buildingAt(Number(position));
    if (!b || !findRow('building', b.code, height))
      throw new Error(`no building of level ${height} at ${position}`);
    return Object.assign(b, { level: height });
  });
  if (ask.wounded) {
    const hospital = kingdom.buildings.find(b => b.code === BuildingCode.hospital);
    Object.assign(hospital, { param: { wounded: ask.wounded, cured: [] }, lastHarvested: game.isoNow() });
    changed.push(hospital);
  }
  // `lastCheckDate` is now, so that no fire damage is added to these values.
  if (ask.wall)
    kingdom.wall = {
      lastRepairDate: new Date(0).toISOString(),
      lastFireDate: game.isoNow(),
      lastCheckDate: game.isoNow(),
      fireType: FireType.none,
      durability: 0,
      ...ask.wall,
    };
  if (ask.supports) kingdom.supports = ask.supports;
  if (ask.packed)
    for (const { work } of dragons.dragonsOf(kingdom)) if (work) work.expectedEnded = game.isoNow(); // completes the dragons' work
  if (ask.puzzle) Object.assign(puzzle.restoreLivesAndGetPuzzle(kingdom), ask.puzzle);
  if (changed.length) kingdom.refreshStats();
  for (const [position, harvested] of Object.entries(ask.harvested || {}))
    changed.push(Object.assign(kingdom.buildingAt(Number(position)), { harvested }));
  for (const b of changed) kingdom.push('/building/update', b, 3);
  kingdom.highestPower = kingdom.power;
  if (ask.lord) {
    const { level, xp, point } = Object.assign(kingdom.lord, ask.lord);
    kingdom.push('/lord/exp/update', {
      kingdomId: kingdom._id,
      oldLevel: level,
      newLevel: level,
      xp,
      incXP: 0,
    });
    kingdom.push('/lord/level/update', {
      oldLevel: level,
      newLevel: level,
      incPoint: 0,
      point,
      rewards: [],
    });
  }
  return { ...kingdom.kingdomRecord(), items: kingdom.itemList(), fieldTasks: kingdom.fieldTasks };
}

const advanceClock = (game, { now }) => game.advanceTo(now);
const addSampleChatLines = (game, ask) =>
  addSampleLines(kingdomOrLastPlayer(game, ask), ask.channel, ask.lines || 100);
const addMailSamples = (game, ask) =>
  addSampleMails(kingdomOrLastPlayer(game, ask), ask.kinds).map(mail => ({
    ...mail,
    category: categoryOf(mail),
  }));
const sendNeighbourMarchToPlayer = (game, { marchType, ...ask }) =>
  sendVisitor(kingdomOrLastPlayer(game, ask), marchType);
const rewardPlayerForJoinedFriend = (game, ask) =>
  invitedFriends.rewardInviterIfCardLeft(kingdomOrLastPlayer(game, ask));

const startChannelOutage = (game, ask) => game.channels.closeChannelForAll(requireChannelName(ask));
const endChannelOutage = (game, ask) => game.channels.reopenChannel(requireChannelName(ask));
const ignoreMapRequests = game => game.channels.stopAnsweringMapRequests();
// Applies from the next login on.
function setScrambledAndCompressedPaths(
  game,
  { protected: protectedPaths = game.protected, packed: packedPaths = game.packed },
) {
  Object.assign(game, { protected: protectedPaths, packed: packedPaths });
}

const takeRequestsWithoutRule = game => game.missingRules.splice(0);
const takeFaults = game => game.faults.splice(0);

const hooks = {
  alliance: joinAllianceWithRank,
  battlefield: ({ tournament }, { day = 1, left = 3600 }) => tournament.moveToEndOfRound(day, left),
  answer: stubReplies,
  crown: makeLeaderKing,
  time: advanceClock,
  calm: restoreNormalReplies,
  quiet(game) {
    game.isQuiet = true;
  },
  mails: addMailSamples,
  talk: addSampleChatLines,
  traffic: setScrambledAndCompressedPaths,
  push: pushEvent,
  other: requestAsNewOrExistingPlayer,
  war: moveWarToPhase,
  wallet: linkOrUnlinkWallet,
  friend: rewardPlayerForJoinedFriend,
  sign: resolveLastSigning,
  visit: sendNeighbourMarchToPlayer,
  siege: setSiegeState,
  stop: startChannelOutage,
  start: endChannelOutage,
  silence: ignoreMapRequests,
  requests: (game, { path }) => game.requests.filter(request => !path || request.path === path),
  messages: (game, { event }) => game.messages.filter(message => !event || message.event === event),
  no_rule: takeRequestsWithoutRule,
  faults: takeFaults,
  reset: resetServer,
  state: changeKingdom,
};

function callHook(game, name, ask) {
  if (!Object.hasOwn(hooks, name)) throw new Error(`no hook ${name}`);
  return hooks[name](game, ask) ?? {};
}

module.exports = { callHook };
