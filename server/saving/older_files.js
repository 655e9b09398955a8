'use strict';
// Moves players to new worlds when the saved worlds have an older format. They keep everything that their kingdoms own.
// Marches end at home, and alliances that players founded must rebuild their buildings.
const { MemberRank, BFStatus, TaskStatus } = require('../content/codes');
const chain = require('../chain/chain');
const idOf = require('../services/ids');
const { emit } = require('../state/events');
const { Kingdom } = require('../state/kingdom');
const { resumeWar } = require('../contest/continent_war');

// Reduces a saved game to the first format: { lastId, faces, flags, players, alliances, war }.
function extractRestorableGame({ lastId, faces, flags, users, kingdoms, taskRecords, worlds, continentWar }) {
  const here = users.filter(({ kingdom: { id } }) => kingdoms.has(idOf('kingdom', id)));
  const founded = [...worlds.values()]
    .flatMap(({ alliances = new Map() }) => [...alliances.values()])
    .filter(({ isNew }) => isNew);
  return {
    lastId,
    faces,
    flags,
    players: here.map(user => extractRestorablePlayer(user, taskRecords)),
    alliances: founded.map(extractRestorableAlliance),
    war: continentWar && extractRestorableWar(continentWar),
  };
}
function extractRestorablePlayer({ session, renewed, kingdom, ...user }, work) {
  const {
    game,
    user: self,
    fieldTasks,
    supports,
    hasVisitorTimer,
    hasBattleTimer,
    fellowship,
    ...kept
  } = kingdom;
  return {
    user: { ...user, session: session && { ...session, user: undefined } },
    kept,
    paid: kept.tasks.map(({ _id }) => work.get(_id)?.paid || []),
  };
}
const extractRestorableAlliance = ({ _id, worldId, tag, name, description, welcome, flag, ...more }) => {
  const { langCode, allowType, nftIndex, level, exp, medals } = more;
  const shown = { _id, worldId, tag, name, description, welcome, flag, langCode, allowType, nftIndex };
  return { ...shown, level, exp, medals, isNew: true };
};
const extractRestorableWar = ({ _id, called, fast, earned, paid, unwanted }) => ({
  _id,
  called,
  fast,
  earned,
  paid,
  unwanted,
});

function restorePlayer(game, { user, kept, paid }) {
  const kingdom = Object.assign(new Kingdom(game, kept.id, kept.name), kept, {
    user,
    allianceId: '',
    rank: 0,
  });
  // Players who were at a war return home, and can enter it again.
  if (kingdom.bf.status)
    Object.assign(kingdom, { loc: kingdom.homeLoc, bf: { worldId: 0, status: BFStatus.offline } });
  user.kingdom = kingdom;
  game.users.push(user);
  game.kingdoms.set(kingdom._id, kingdom);
  kingdom.tasks.forEach((task, i) => game.taskRecords.set(task._id, { kingdom, task, paid: paid[i] }));
  if (user.session) game.sessions.set(user.session.token, Object.assign(user.session, { user }));
}

function resumeTasksBuffsAndTransactions(kingdom) {
  const { game, tasks, buffs } = kingdom;
  for (const task of tasks) if (task.status === TaskStatus.run) kingdom.scheduleEnd(task);
  kingdom.setBuffs([]);
  for (const { row, buffType, param, expiredDate } of buffs)
    if (Date.parse(expiredDate) > game.now()) kingdom.addBuff(row, buffType, param, Date.parse(expiredDate));
  chain.resumeTransactions(kingdom);
}

function settleInWorld(kingdom) {
  kingdom.world.relocateIfPlaceTaken(kingdom);
  emit('playerArrived', kingdom, kingdom.world);
}

function restorePlayers(game, { lastId, faces, flags, players, alliances, war }) {
  Object.assign(game, { lastId, faces, flags });
  for (const alliance of alliances)
    game.world(alliance.worldId).alliances.set(alliance._id, { ...alliance, members: [] });
  for (const player of players) restorePlayer(game, player);
  for (const {
    user: { kingdom },
    kept: { allianceId, rank },
  } of [...players].sort((a, b) => b.kept.rank - a.kept.rank))
    kingdom.world.joinAlliance(
      kingdom,
      allianceId,
      kingdom.world.leaderOf(allianceId) ? Math.min(rank, MemberRank.rank_4) : MemberRank.rank_leader,
    );
  for (const {
    user: { kingdom },
  } of players) {
    resumeTasksBuffsAndTransactions(kingdom);
    settleInWorld(kingdom);
  }
  if (war) resumeWar(game, war);
}

module.exports = { extractRestorableGame, restorePlayers };
