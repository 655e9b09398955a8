'use strict';
// Sends every request before and after a restart and compares the replies. New rules are included automatically.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('fs');
const os = require('os');
const path = require('path');
const v8 = require('v8');
const { brotliCompressSync, brotliDecompressSync, gunzipSync } = require('zlib');
const { isRareMonster } = require('../../server/state/map_codes');
const {
  TroopCode,
  FoCode,
  BuildingCode,
  MarchType,
  ResourceCode,
  EventMastCode,
  MemberRank,
} = require('../../server/content/codes');
const { sendVisitor } = require('../../server/march/visitors');
const { Game } = require('../../server/game');
const { forms } = require('../../server/net/forms');
const { callHook: hook } = require('../../server/testing/test_hooks');
const { loadGameOrStartNew, saveSync } = require('../../server/saving/save_file');
const { listUnserializable } = require('../../server/services/persistent');
const { unknown } = require('./kept_names');
const { undescribed } = require('./described_members');
const puzzle = require('../../server/puzzle/puzzle');
const rallies = require('../../server/march/rallies');
const { distance } = require('../../server/state/land');

const HOUR = 3600 * 1000;
// Requests that only read are sent first, before others change the state.
const LOOKS =
  /(list|info|dashboard|ranking|history|logs|channels|detail|objects|shrines|my|other|title|read|poll)$/;

const asking = (game, token) => (what, ask) => {
  try {
    return game.handleRequest(what, structuredClone(ask), token);
  } catch (refused) {
    return refused.message;
  }
};

// Creates the leader of an active alliance with marches of all kinds, and two members: one in a war, one on a
// battlefield. Returns their tokens and valid values for the members of requests.
function fill(game) {
  const [leader, soldier, champion] = ['leader', 'soldier', 'champion'].map(name => {
    const { kingdom } = game.addUserWithKingdom('guest', name);
    const { token } = game.replaceSession(kingdom.user);
    return { kingdom, token, ask: asking(game, token) };
  });
  const { kingdom } = leader;
  const { world, worldId } = kingdom;
  const { land } = world;
  const { marchControl } = land;
  const troops = [{ code: TroopCode.militia, amount: 500 }];
  const far = ({ loc }) => distance(loc, kingdom.loc);
  const near = fits => [...land.objects.values()].filter(fits).reduce((a, b) => (far(b) < far(a) ? b : a));
  const castle = ours =>
    near(
      ({ code, occupied }) =>
        code === FoCode.kingdom &&
        occupied.id !== kingdom._id &&
        (occupied.allianceId === kingdom.allianceId) === ours,
    );
  const ask = (what, json = {}) => {
    const reply = leader.ask(what, json);
    assert.equal(typeof reply, 'object', `${what}: ${reply}`);
    return reply;
  };

  game.lastPlayer = kingdom;
  hook(game, 'state', {
    troops: { [TroopCode.militia]: 50000 },
    resources: [1e8, 1e8, 1e8, 1e8],
    crystal: 1e6,
    buildings: { 1: 12, 101: [BuildingCode.farm, 5], 110: [BuildingCode.dragonest, 9] },
  });
  hook(game, 'wallet', {});
  hook(game, 'mails', {});
  hook(game, 'alliance', { rank: MemberRank.rank_leader });
  hook(game, 'crown', {});
  for (const { kingdom: friend } of [soldier, champion]) world.joinAlliance(friend, kingdom.allianceId);

  ask('/kingdom/enter');
  ask('/alliance/poll/create', { subject: 'Where to?', options: ['North', 'South'], processTime: 86400 });
  ask('/alliance/research/donate', { code: ask('/alliance/research/list').researches[2].code });
  const loc = land.findPlace(kingdom.loc[1] + 9, kingdom.loc[2], FoCode.alliance_building_3);
  ask('/alliance/building/build', { code: FoCode.alliance_building_3, loc });
  ask('/kingdom/building/upgrade', { position: 2 });
  for (const chatChannel of [1, 2]) ask('/chat/new', { chatChannel, text: 'Bring bread!' });

  const [shrine] = land.shrines();
  const field = near(({ code, occupied }) => code === FoCode.mine_food && !occupied);
  const boss = near(isRareMonster);
  for (const [marchType, target] of [
    [MarchType.gather, field],
    [MarchType.attack_monster, near(({ code }) => code === FoCode.monster_1)],
    [MarchType.battle, castle(false)],
    [MarchType.spy, castle(false)],
    [MarchType.support, castle(true)],
    [MarchType.support, shrine],
  ])
    marchControl.sendMarch(kingdom, { marchType, target, troops: marchType === MarchType.spy ? [] : troops });
  const rally = rallies.startRally(marchControl, kingdom, {
    marchType: MarchType.attack_monster,
    target: boss,
    troops,
    minutes: 30,
    most: 50000,
  });
  rallies.sendNeighboursToRally(marchControl, rally);
  for (const marchType of [MarchType.battle, MarchType.spy, MarchType.support])
    sendVisitor(kingdom, marchType);
  hook(game, 'war', { phase: 'week2' });
  assert.ok(soldier.ask('/event/cvc/enter', {}).fo);
  hook(game, 'battlefield', { day: 1 });
  assert.ok(champion.ask('/event/bf/enter', { worldId: 10101 }).fo);
  game.runUntil(game.clock + HOUR / 12);
  assert.ok(new Set([...land.marches.values()].map(({ state }) => state)).size > 3, 'on all kinds of ways');

  const friend = world.allianceOf(kingdom).members.find(({ isNeighbour }) => isNeighbour);
  const tower = near(({ param }) => param.building);
  const kingdomId = [friend._id, soldier.kingdom._id];
  // Values by the name of the member; several where they lead to different results
  const known = {
    kingdomId,
    targetKingdomId: kingdomId,
    memberKingdomId: kingdomId,
    targetId: kingdomId,
    worldId: [worldId],
    bfWorldId: [10101],
    allianceId: [kingdom.allianceId],
    moId: [rally._id],
    rallyMoId: [rally._id],
    foId: [shrine._id, tower._id, near(({ occupied }) => occupied?.skin)._id],
    loc: [field.loc],
    toLoc: [boss.loc, field.loc],
    marchTroops: [troops],
    pollId: [ask('/alliance/poll/list').polls[0]._id],
    mailId: [kingdom.mails[0]._id],
    chatId: [game.chat.lines(`a${kingdom.allianceId}`)[0]._id],
    chatChannel: [`a${kingdom.allianceId}`, 'w1', 2],
    rootEventId: [ask('/event/list').events[0]._id],
    eventId: [`${game.continentWar._id}-${EventMastCode.cvc_personal_ranking}`],
    idx: [0],
    type: ['power', 'donation', 2],
    category: [1, 2],
    code: [ResourceCode.crystal],
    pkgType: [9],
    researchCode: [ask('/alliance/research/list').researches[0].code],
    dragoId: [ask('/nft/drago/list').dragos[0]._id],
    landId: [ask('/land/mylands').myLands[0].landId],
    target: ['de'],
  };
  return { tokens: [leader, soldier, champion].map(({ token }) => token), known };
}

const PLAIN = { text: 'text', yes: true };
// A request that fits its form
function request(what, known, turn) {
  const members = (forms[what] || '').split(' ').filter(Boolean);
  return Object.fromEntries(
    members.flatMap(member => {
      const [, name, kind, optional] = /^(\w+):(\w+)[^?]*(\??)$/.exec(member);
      const isText = kind === 'text';
      const fits = (known[name] || []).filter(value => (typeof value === 'string') === isText);
      if (!fits.length && optional) return [];
      return [[name, fits.length ? fits[turn % fits.length] : (PLAIN[kind] ?? 1)]];
    }),
  );
}

// The data that clients get by pushes
const told = game =>
  [...game.kingdoms.values()].map(kingdom => [
    kingdom.reddots,
    kingdom.fieldTasks,
    kingdom.buffList(),
    puzzle['/puzzle/enter']({ kingdom }),
    kingdom.land.spawnOnceAndListObjects(kingdom.land.zoneOf(kingdom.loc)),
    [...kingdom.land.marches.values()],
  ]);
// Replaces random keys.
const read = reply => JSON.parse(JSON.stringify(reply).replace(/[0-9a-f]{24,}/g, 'key'));

// Saves only one of the worlds without players, to keep the file small.
function keep(game, file) {
  const { worlds } = game;
  game.worlds = new Map([...worlds].filter(([id]) => id < 3 || id > 8));
  saveSync(game, `${file}.gz`);
  game.worlds = worlds;
  fs.writeFileSync(file, brotliCompressSync(gunzipSync(fs.readFileSync(`${file}.gz`))));
  fs.rmSync(`${file}.gz`);
}

test('every request has the same reply after a restart as without one', t => {
  const file = path.join(fs.mkdtempSync(path.join(os.tmpdir(), 'whole-')), 'kingdoms');
  t.after(() => fs.rmSync(path.dirname(file), { recursive: true }));
  t.mock.method(Math, 'random', () => 0.42);
  const play = () => {
    const game = new Game({ quiet: true, taught: true });
    t.after(() => game.reset());
    return game;
  };
  const game = play();
  game.clock = Date.parse('2026-05-04T12:00:00Z');
  const { tokens, known } = fill(game);
  assert.deepEqual(listUnserializable(game), []);

  const rest = time => {
    const later = play();
    saveSync(game, file);
    later.clock = game.clock + time;
    loadGameOrStartNew(later, file);
    game.runUntil(later.clock);
    return later;
  };
  const answered = new Set();
  const compare = (later, rules) => {
    const same = tell => assert.deepEqual(read(tell(later)), read(tell(game)));
    same(told);
    for (const what of rules)
      for (const token of tokens)
        for (const turn of [0, 1, 2])
          same(one => {
            const reply = asking(one, token)(what, request(what, known, turn));
            if (typeof reply === 'object') answered.add(what);
            return { what, reply };
          });
    same(told);
  };
  const rules = [...game.rules.keys()].sort().filter(what => !what.startsWith('/auth/'));
  const looks = rules.filter(what => LOOKS.test(what));
  compare(rest(0), looks);
  const silent = looks.filter(what => !answered.has(what));
  assert.ok(silent.length < 5, `\`known\` lacks what these ask for: ${silent}`);
  compare(rest(HOUR), [...looks, ...rules.filter(what => !LOOKS.test(what))]);
  assert.deepEqual(listUnserializable(game), []);

  // Games that earlier versions have saved. `OSTRAVEL_KEEP=kept_2.br` saves one of the current version.
  if (process.env.OSTRAVEL_KEEP) keep(game, path.join(__dirname, process.env.OSTRAVEL_KEEP));
  for (const name of fs.readdirSync(__dirname).filter(one => one.endsWith('.br'))) {
    const [old, later] = [0, 30 * HOUR].map(time => {
      fs.writeFileSync(file, brotliDecompressSync(fs.readFileSync(path.join(__dirname, name))));
      const one = play();
      one.clock = v8.deserialize(fs.readFileSync(file)).time + time;
      loadGameOrStartNew(one, file);
      return one;
    });
    assert.deepEqual(fs.readdirSync(path.dirname(file)), ['kingdoms'], `${name} can't go on`);
    assert.deepEqual(unknown(old, game), [], `${name}: saving/old_names.js says what these are called now`);
    assert.deepEqual(later.faults, []);
    assert.deepEqual(undescribed(later), [], 'the JSDoc in server/state lacks these');
  }
});
