'use strict';
// Keeps the players in a file, so that their kingdoms go on after a new start of the server. The world
// around them begins anew: troops that were outside are home, and an alliance that a player founded
// builds its land again.
const fs = require('fs');
const path = require('path');
const v8 = require('v8');
const chain = require('./chain');
const { Kingdom } = require('./kingdom');
const { resume } = require('./war');
const { LEADER } = require('./world');

const FORM = 1; // raise it when a kingdom keeps something in another form

function record({ session, kingdom, ...user }) {
  const { game, user: self, fieldTasks, supports, expecting, ...kept } = kingdom;
  return {
    user: { ...user, session: session && { ...session, user: undefined } },
    kept,
    paid: kept.tasks.map(({ _id }) => game.work.get(_id).paid),
  };
}

function save(game, file) {
  const { lastId, faces, flags } = game;
  const users = game.users.filter(({ kingdom }) => game.kingdoms.has(kingdom._id));
  const founded = [...new Set(users.map(({ kingdom }) => kingdom.world.allianceOf(kingdom)))].filter(
    alliance => alliance?.isNew,
  );
  fs.mkdirSync(path.dirname(file), { recursive: true });
  const all = {
    form: FORM,
    lastId,
    faces,
    flags,
    players: users.map(record),
    alliances: founded.map(({ members, ...alliance }) => ({ ...alliance, worldId: members[0].worldId })),
    war: game.campaign?.record,
  };
  fs.writeFileSync(`${file}.new`, v8.serialize(all), { mode: 0o600 });
  fs.renameSync(`${file}.new`, file);
}

function settle(game, { user, kept }) {
  const kingdom = Object.assign(new Kingdom(game, kept.id, kept.name), kept, {
    user,
    allianceId: '',
    rank: 0,
  });
  // A player who was at a war is home now, and can go there again.
  if (kingdom.bf.status) Object.assign(kingdom, { loc: kingdom.homeLoc, bf: { worldId: 0, status: 0 } });
  user.kingdom = kingdom;
  game.users.push(user);
  game.kingdoms.set(kingdom._id, kingdom);
  if (user.session) game.sessions.set(user.session.token, Object.assign(user.session, { user }));
}

function goOn({ user: { kingdom }, paid }) {
  const { game, tasks, buffs } = kingdom;
  tasks.forEach((task, i) => {
    game.work.set(task._id, { kingdom, task, paid: paid[i] });
    if (task.status === 1) kingdom.wait(task);
  });
  kingdom.setBuffs([]);
  for (const { row, buffType, param, expiredDate } of buffs)
    if (Date.parse(expiredDate) > game.now()) kingdom.bless(row, buffType, param, Date.parse(expiredDate));
  chain.goOn(kingdom);
  kingdom.world.arrive(kingdom);
}

function load(game, file) {
  const { form, lastId, faces, flags, players, alliances, war } = v8.deserialize(fs.readFileSync(file));
  if (form !== FORM) throw new Error('made by another version');
  Object.assign(game, { lastId, faces, flags });
  for (const alliance of alliances)
    game.world(alliance.worldId).alliances.set(alliance._id, { ...alliance, members: [] });
  for (const player of players) settle(game, player);
  for (const {
    user: { kingdom },
    kept: { allianceId, rank },
  } of [...players].sort((a, b) => b.kept.rank - a.kept.rank))
    kingdom.world.join(kingdom, allianceId, kingdom.world.lead(allianceId) ? Math.min(rank, 4) : LEADER);
  players.forEach(goOn);
  if (war) resume(game, war);
}

// What can't be read is laid aside, and all begin anew.
function open(game, file) {
  if (!fs.existsSync(file)) return;
  try {
    load(game, file);
  } catch (error) {
    game.reset();
    fs.renameSync(file, `${file}.old`);
    console.error(`New kingdoms: the old ones can't be read (${error.message}). They lie in ${file}.old`);
  }
}

module.exports = { open, save };
