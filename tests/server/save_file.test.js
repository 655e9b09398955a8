'use strict';
// Saving and loading the game.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('fs');
const os = require('os');
const path = require('path');
const v8 = require('v8');
const { gunzipSync } = require('zlib');
const { spawn, spawnSync } = require('child_process');
const { once } = require('events');
const { isRareMonster } = require('../../server/state/map_codes');
const guest = require('./guest');
const chain = require('../../server/chain/chain');
const { walletBalances } = require('../../server/chain/tokens');
const { pages } = require('../../server/net/web_pages');
const { Game } = require('../../server/game');
const { loadGameOrStartNew, saveSync, queueSave, saveRegularly } = require('../../server/saving/save_file');
const { listUnserializable } = require('../../server/services/persistent');
const { phrase } = require('../../server/services/texts');
const { extractRestorableGame } = require('../../server/saving/older_files');
const {
  MailType,
  ItemCode,
  BuildingCode,
  FoCode,
  MarchType,
  TroopCode,
  AllowType,
  NftItemStatus,
  FireType,
} = require('../../server/content/codes');
const { HOUR } = require('../../server/services/durations');
const { setOnFire } = require('../../server/march/castles');
const { addPointsDuringWar } = require('../../server/contest/war_points');
const { updatedResearchStoreAndShop } = require('../../server/alliance/alliance_research');
const { getWarOrAnnounceNext, PHASES } = require('../../server/contest/continent_war');
const rallies = require('../../server/march/rallies');

function place(t) {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'kept-'));
  t.after(() => fs.rmSync(folder, { recursive: true }));
  return path.join(folder, 'kingdoms');
}
function reopened(t, file, now = Date.now()) {
  const game = new Game({ quiet: true });
  t.after(() => game.reset());
  game.clock = now;
  loadGameOrStartNew(game, file);
  return game;
}
// Saves in the first format, which had no worlds.
function age(game, file) {
  fs.writeFileSync(file, v8.serialize(structuredClone({ form: 1, ...extractRestorableGame(game) })));
}

test("a kingdom continues in a new world if the saved one can't be used", async t => {
  const { game, kingdom, ask, token } = guest(t);
  const file = place(t);
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  for (const [code, amount] of [
    [ItemCode.kingdom_shield_8h, 1],
    [ItemCode.harbor_keep, 1],
    [ItemCode.horn_of_plenty, 1],
  ])
    kingdom.give(code, amount);
  ask('/alliance/create', { tag: 'KEPT', name: 'Keepers' });
  kingdom.world.joinAlliance(friend, kingdom.allianceId);
  ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 });
  ask('/kingdom/skin/equip', { itemId: kingdom.skins[0]._id });
  ask('/kingdom/treasure/equip', { itemId: `${kingdom._id}-${ItemCode.horn_of_plenty}`, equip: true });
  const { newTask } = ask('/kingdom/building/build', { position: 101, buildingCode: BuildingCode.farm });
  const beast = [...kingdom.world.land.objects.values()].find(
    ({ code, level }) => code === FoCode.monster_1 && level === 1,
  );
  const order = {
    toLoc: beast.loc,
    marchType: MarchType.attack_monster,
    marchTroops: [{ code: TroopCode.militia, amount: 100 }],
  };
  assert.ok(ask('/field/march/start', order).mo);
  const shown = one =>
    JSON.stringify([
      { ...one.kingdomRecord(), alliance: '' },
      one.itemList(),
      one.buffList().map(({ time, ...buff }) => buff),
      one.look,
      one.rank,
      one.mails,
    ]);
  age(game, file);

  const later = reopened(t, file);
  const again = later.findUser('guest', 'one').kingdom;
  assert.equal(shown(again), shown(kingdom));
  assert.deepEqual(
    [again.troopsAtHome(), again.fieldTasks],
    [[{ code: TroopCode.militia, amount: 100 }], []],
    'his troops are home',
  );
  assert.deepEqual(
    again.world.allianceOf(again).members.map(({ name, rank }) => [name, rank]),
    [
      [kingdom.name, 99],
      [friend.name, 1],
    ],
  );
  assert.ok(later.handleRequest('/auth/connect', {}, token).token);
  assert.equal(again.buildingAt(101).state, 2);

  const built = reopened(t, file, Date.parse(newTask.expectedEnded) + 1).findUser('guest', 'one').kingdom;
  built.game.runUntil(built.game.clock + 1);
  assert.deepEqual([built.buildingAt(101).state, built.buildingAt(101).level, built.tasks], [1, 1, []]);
});

test('applications and invitations can be answered after a restart', t => {
  const { game, kingdom, ask } = guest(t);
  const file = place(t);
  const [friend, stranger] = ['two', 'three'].map(name => game.addUserWithKingdom('guest', name));
  const {
    alliance: { _id: allianceId },
  } = ask('/alliance/create', { tag: 'KEPT', name: 'Keepers', option: { allowType: AllowType.request } });
  ask('/alliance/welcome/edit', { welcome: 'Bring bread!' });
  ask('/alliance/invite', { kingdomId: friend.kingdom._id });
  game.handleRequest('/alliance/join', { allianceId }, game.replaceSession(stranger).token);
  saveSync(game, file);

  const later = reopened(t, file);
  const play =
    name =>
    (path, json = {}) =>
      later.handleRequest(path, json, later.replaceSession(later.findUser('guest', name)).token);
  const {
    mails: [{ _id: mailId }],
  } = later.findUser('guest', 'two').kingdom;
  assert.ok(
    later
      .world(1)
      .land.shrines()
      .every(({ occupied }) => occupied?.allianceId !== allianceId),
    'it has won nothing meanwhile',
  );
  assert.equal(play('two')('/alliance/invite/accept', { allianceId, mailId }).alliance._id, allianceId);
  assert.equal(later.findUser('guest', 'two').kingdom.mails[0].content, 'Bring bread!');
  assert.ok(
    play('one')('/alliance/request/list').requestList.some(({ _id }) => _id === stranger.kingdom._id),
  );
  play('one')('/alliance/request/accept', { kingdomId: stranger.kingdom._id });
  assert.equal(later.findUser('guest', 'three').kingdom.allianceId, allianceId);
});

test('a rally fights together if the server was down for days', t => {
  const { game, kingdom, land, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const file = place(t);
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const troops = [{ code: TroopCode.militia, amount: 100 }];
  const target = [...land.objects.values()].find(isRareMonster);
  const { _id } = kingdom.world.createAlliance(kingdom, { tag: 'KEPT', name: 'Keepers' });
  kingdom.world.joinAlliance(friend, _id);
  const rally = rallies.startRally(land.marchControl, kingdom, {
    marchType: MarchType.attack_monster,
    target,
    troops,
    minutes: 5,
    most: 1000,
  });
  rallies.sendToRally(land.marchControl, friend, rally, { troops });
  advance(290);
  saveSync(game, file);
  const later = reopened(t, file, game.clock + 5 * 86400 * 1000);
  for (const name of ['one', 'two'])
    assert.ok(
      later.findUser('guest', name).kingdom.mails.some(({ type }) => type === MailType.report_monster),
      name,
    );
});

test("gatherers leave the alliance's field when it is empty, also after a restart", t => {
  const { game, kingdom, land, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const file = place(t);
  const crops = ({ objects }) =>
    [...objects.values()].filter(
      ({ code, occupied }) =>
        code >= FoCode.alliance_food &&
        code <= FoCode.alliance_gold &&
        occupied?.allianceId === kingdom.allianceId,
    );
  const site = [...land.objects.values()].find(
    ({ code, param }) => code === FoCode.alliance_building_3 && param.building,
  );
  kingdom.world.joinAlliance(kingdom, site.occupied.allianceId, 1);
  const [target] = crops(land);
  const troops = [{ code: TroopCode.militia, amount: 10000 }]; // a load that takes longer
  kingdom.changeTroopCount(TroopCode.militia, 10000);
  advance(22 * 3600);
  land.marchControl.sendMarch(kingdom, { marchType: MarchType.gather, target, troops });
  advance(3600);
  saveSync(game, file);
  const later = reopened(t, file, game.clock + 30 * 3600000);
  const again = later.findUser('guest', 'one').kingdom;
  const letter = again.mails.find(({ type }) => type === MailType.report_gather);
  assert.deepEqual([letter?.receiveDate, again.marches()], [target.expired, []]);
  const [crop, ...others] = crops(again.world.land);
  assert.ok(Date.parse(crop.expired) > later.now() && !others.length);
});

// Compares a game that continues with one that is restarted at this point.
test('marches and tasks finish after a restart', async t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-01-01T00:00:00Z' });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const file = place(t);
  const wallet = 'trust';
  kingdom.buildings.push(kingdom.newBuildingRecord(110, BuildingCode.dragonest, 9));
  kingdom.refreshStats();
  for (const kind of [0, 1]) kingdom.setResource(kind, 2e8);
  chain.linkWallet(kingdom, wallet);
  const [worker, leaver] = ask('/nft/drago/list').dragos.filter(
    ({ status, network, rent }) => status && network === 1 && !rent.status,
  );
  const [skin] = ask('/nft/skin/list').skins;
  const packs = ask('/nft/item/list').items;
  const [land] = ask('/land/mylands').myLands;
  walletBalances(kingdom).osva = 1000; // for another plot
  const site = act => ({
    txCode: pages['/outside.html'](
      game,
      new URLSearchParams({
        page: 'land_page',
        wallet: kingdom.user.publicKey,
        key: chain.landSiteKey(kingdom),
        ...act,
      }),
    ).match(/id=(\w+)/)[1],
  });
  for (const { _id } of [worker, leaver]) ask('/drago/lair/join', { dragoId: _id });
  ask('/nft/item/prepareDragoMint', { dragoId: worker._id, itemCode: ItemCode.wood_10m });
  advance(86400);
  const ways = [
    () => ask('/nft/dst/exchange', { amount: 5 }),
    () => ask('/nft/dst/take', { itemId: kingdom.itemRecord(ItemCode.dsa)._id, amount: 300 }),
    () => ask('/nft/item/mint', { wallet, nftItemId: packs.find(({ status }) => !status)._id }),
    () =>
      ask('/nft/item/use', {
        wallet,
        tokenId: packs.find(({ status }) => status === NftItemStatus.minted).tokenId,
      }),
    () => ask('/land/resource/take', { wallet, itemCode: ItemCode.food_1m }),
    () => ask('/land/resource/use', { wallet, tokenId: ask('/land/myresources').myResources[0].tokenId }),
    () => ask('/nft/skin/take', { wallet, itemId: kingdom.skins[0]._id }),
    () => ask('/nft/skin/put', { wallet, itemId: skin._id }),
    () => ask('/nft/pkg/use', { wallet, tokenId: ask('/nft/pkg/list').pkgs[0] }),
    () => ask('/nft/item/claimDragoMint', { wallet, dragoId: worker._id }),
    () => ask('/nft/drago/extract', { wallet, tokenId: leaver.tokenId }),
    () => site({ what: land.landId, act: 'collect' }),
    () => site({ what: ask('/field/worldmap/sale').onSales[0], act: 'buy' }),
    () => game.handleRequest('/auth/wallet/verify', { wallet }, game.replaceSession(friend.user).token),
  ];
  const { requestKey } = ask('/auth/klip/link/prepare');
  const own = ({ skins, resources, items, chain: { held, log } }) =>
    JSON.parse(
      JSON.stringify({
        skins,
        resources,
        held,
        log,
        items: [...items].filter(([code]) => code !== ItemCode.ds),
      }),
    );
  for (const how of ['fail', 'sign']) {
    for (const open of ways)
      assert.ok(
        chain.handleSigningChoice(game, open().txCode || [...game.signingPages.keys()].at(-1), how),
        open,
      );
    saveSync(game, file);
    const before = own(kingdom);
    advance(8);
    assert.notDeepEqual(own(kingdom), before);
    const later = reopened(t, file, game.now());
    await new Promise(done => {
      setTimeout(done, 20);
    });
    assert.deepEqual(own(later.findUser('guest', 'one').kingdom), own(kingdom), how);
    assert.equal(later.findUser('guest', 'two').wallet, friend.user.wallet);
    const lord = later.replaceSession(later.findUser('guest', 'one'));
    assert.ok(
      later.handleRequest('/auth/klip/link', { requestKey: `phone ${requestKey}` }, lord.token).result,
      'confirmed meanwhile',
    );
  }
});

test('a war continues with its points after a restart, and pays once', t => {
  const { game, kingdom } = guest(t);
  const file = place(t);
  const { ended } = getWarOrAnnounceNext(game);
  getWarOrAnnounceNext(game).restartScheduleAt(PHASES.week2);
  addPointsDuringWar(getWarOrAnnounceNext(game), kingdom, 5000);
  saveSync(game, file);

  const later = reopened(t, file, game.now() + 1000);
  assert.deepEqual(
    [getWarOrAnnounceNext(later)._id, getWarOrAnnounceNext(later).isOn],
    [getWarOrAnnounceNext(game)._id, true],
  );
  for (let starts = 0; starts < 2; starts++) {
    const over = reopened(t, file, ended + 3600000);
    const paid = over
      .findUser('guest', 'one')
      .kingdom.mails.filter(({ type }) =>
        [MailType.system_event, MailType.system_cvc_reward].includes(type),
      ).length;
    assert.equal(paid, 2);
    saveSync(over, file);
  }
});

test('a treasure hunt continues with the remaining prizes', t => {
  const { game, kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const file = place(t);
  const hunt = '/event/treasureHunt';
  kingdom.crystal = 1000;
  const { pkgCode, allItems } = ask(`${hunt}/dashboard`).dashboard;
  const first = [0, 3, 5].map(idx => ask(`${hunt}/spin`, { pkgCode, idx }).item);
  saveSync(game, file);
  const later = reopened(t, file, game.now());
  const { token } = later.replaceSession(later.findUser('guest', 'one'));
  const { items } = later.handleRequest(`${hunt}/spinAll`, { pkgCode }, token);
  const codes = list => list.map(({ code }) => code).sort();
  assert.deepEqual(codes([...first, ...items]), codes(allItems));
});

test("claims under a former id aren't paid again", t => {
  const { game, kingdom } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const file = place(t);
  kingdom.buildingAt(1).level = 4;
  kingdom.claims.set('klaytn601001/0/60100111', 1);
  saveSync(game, file);
  const later = reopened(t, file, game.now());
  const { token } = later.replaceSession(later.findUser('guest', 'one'));
  const growth = { eventId: 'event601001-0/0', code: 60100111 };
  assert.throws(() => later.handleRequest('/event/claim', growth, token), /claimed/);
});

test('the alliance whose tag was FREE has its new tag everywhere', t => {
  const { kingdom } = guest(t);
  const file = place(t);
  const { world } = kingdom;
  const one = [...world.alliances.values()].find(({ name }) => name === 'Crownless');
  Object.assign(one, { tag: 'FREE', description: ['speak', 'motto', 'FREE'] });
  kingdom.sendMail(MailType.alliance_invite, world.allianceSummary(one));
  for (const member of one.members) world.refreshCastle(member); // shows the tag on castles
  saveSync(kingdom.game, file);
  const { world: later, mails } = reopened(t, file).findUser('guest', 'one').kingdom;
  const { tag, description } = later.allianceRecord(later.alliances.get(one._id));
  const letter = mails.find(({ type }) => type === MailType.alliance_invite);
  const onMap = [...later.land.objects.values()].flatMap(({ occupied }) =>
    occupied?.allianceId === one._id ? occupied.allianceTag : [],
  );
  assert.deepEqual(new Set([tag, letter.subject.tag, ...onMap]), new Set(['PEER']));
  assert.equal(description, phrase('en', 'motto', 'PEER'));
});

test('fires that an earlier version has started end', t => {
  const { game, kingdom, land } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const file = place(t);
  const [neighbour] = kingdom.world.neighbours.values();
  for (const victim of [neighbour, kingdom]) setOnFire(land.marchControl, victim);
  const old = { neighbourFireDies: 'fireDies', pushWallAndCastle: 'showWall' };
  for (const timer of game.timers) timer.name = old[timer.name] ?? timer.name;
  saveSync(game, file);
  const later = reopened(t, file, game.clock);
  const { world, wall } = later.findUser('guest', 'one').kingdom;
  const fires = () => [world.findPersonInAnyWorld(neighbour._id).fireType, wall.fireType];
  assert.deepEqual(fires(), [FireType.small_fire, FireType.small_fire]);
  later.runUntil(game.clock + HOUR);
  assert.deepEqual(fires(), [FireType.none, FireType.none]);
});

test('castles that burn in a new world stop burning', t => {
  const { game, land, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const burning = ({ world }) =>
    [...world.neighbours.values()].filter(one => world.land.object(`fo-${one._id}`).fireType);
  const [first] = burning(land);
  advance(HOUR / 1000);
  assert.deepEqual(burning(land), []);
  Object.assign(first, { fireType: FireType.small_fire, burnsUntil: undefined }); // as in earlier versions
  land.world.refreshCastle(first);
  const file = place(t);
  saveSync(game, file);
  const later = reopened(t, file, game.clock);
  later.runUntil(game.clock + HOUR);
  assert.deepEqual(burning(later.findUser('guest', 'one').kingdom), []);
});

test('alliances gain levels also if an earlier version has lost their points', t => {
  const { game, kingdom } = guest(t);
  const file = place(t);
  const [lost] = [...kingdom.world.alliances.values()].filter(({ level }) => level === 1);
  lost.exp = NaN;
  saveSync(game, file);
  for (const { world } of [guest(t).kingdom, reopened(t, file).findUser('guest', 'one').kingdom])
    for (const alliance of world.alliances.values()) {
      const { level, exp } = alliance;
      updatedResearchStoreAndShop(alliance, world.game).addExpAndPushLevel(6e6);
      assert.deepEqual([alliance.level, alliance.exp], [10, exp + 6e6], `${alliance.name}, level ${level}`);
    }
});

test('no troops stay locked for a march that has ended', t => {
  const { game, kingdom, ask } = guest(t);
  const file = place(t);
  chain.linkWallet(kingdom, 'trust');
  const [{ tokenId }] = ask('/nft/item/list').items;
  const { txCode } = ask('/nft/item/use', { wallet: 'trust', tokenId });
  chain.handleSigningChoice(game, txCode, 'sign');
  kingdom.chain.underway = [];
  age(game, file);
  const later = reopened(t, file);
  const play = (path, json) =>
    later.handleRequest(path, json, later.replaceSession(later.findUser('guest', 'one')).token);
  assert.ok(play('/nft/item/use', { wallet: 'trust', tokenId }).url);
});

test('a purchase is delivered after a restart, and only once', t => {
  const { game, ask } = guest(t);
  const file = place(t);
  const [
    {
      _id: kingdomPkgId,
      package: { costCode, sku },
    },
  ] = ask('/pkg/list', { pkgType: 9 }).pkgs;
  const { payCode } = ask('/pkg/purchase/start', { kingdomPkgId, payment: 'ethereum', wallet: 'trust' });
  assert.ok(ask('/pkg/purchase/consume', { sku, costCode, token: 'seen' }).result);
  pages['/pay.html'](game, new URLSearchParams({ code: payCode }));
  saveSync(game, file);

  const later = reopened(t, file);
  const { token } = later.replaceSession(later.findUser('guest', 'one'));
  const again = (path, json) => later.handleRequest(path, json, token);
  assert.ok(again('/pkg/purchase/confirm', { payCode, costCode, token: 'paid' }).result);
  for (const receipt of ['seen', 'paid'])
    assert.throws(() => again('/pkg/purchase/consume', { sku, costCode, token: receipt }), {
      message: 'duplicated_receipt',
    });
});

test("a kingdom's records of past days don't grow", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-03-01T00:00:00Z' });
  kingdom.buildingAt(1).level = 10;
  const play = days => {
    for (let day = 0; day < days; day++) {
      advance(86400);
      for (const path of ['/kingdom/enter', '/quest/list/daily', '/event/list'])
        assert.ok(ask(path).result, path);
      for (const deed of ['monster', 'gather', 'minutes', 'kill']) kingdom.countAction(deed, 1e6);
    }
    return ['periods', 'eventPoints', 'claims'].map(book => kingdom[book].size);
  };
  const sizes = play(60);
  assert.ok(
    sizes.every(size => size && size < 40),
    sizes.join(', '),
  );
});

test('unseen wilderness is generated again after a day, everything else stays', t => {
  const { game, kingdom, land } = guest(t, { clock: '2026-05-04T12:00:00Z' });
  const file = place(t);
  const [, x, y] = kingdom.loc;
  const [home, far, hunted] = [
    [x, y],
    [140, 100],
    [1900, 100],
  ].map(loc => land.zoneOf([1, ...loc]));
  const [known, , [target]] = [home, far, hunted].map(zone => land.spawnOnceAndListObjects(zone).objects);
  land.marchControl.sendMarch(kingdom, {
    marchType: MarchType.attack_monster,
    target,
    troops: [{ code: TroopCode.militia, amount: 10 }],
  });
  saveSync(game, file);
  const there = hours => reopened(t, file, game.clock + hours * 3600000).world(1).land;
  assert.deepEqual([...there(1).zonesSeen.keys()], [home, far, hunted]);
  const later = there(25);
  assert.ok(!later.zonesSeen.has(far) && !later.zones.has(far));
  assert.equal(later.object(target._id).code, target.code);
  assert.ok(later.spawnOnceAndListObjects(home).objects.length >= known.length - 5);
  assert.ok(later.spawnOnceAndListObjects(far).objects.length > 20);
});

test("the path to a value that can't be saved is reported", t => {
  const { game, kingdom } = guest(t);
  class Pet {}
  const alliance = [...kingdom.world.alliances.values()][0];
  for (const [odd, what] of [
    [() => 1, 'function'],
    [new Pet(), 'Pet'],
    [new WeakMap(), 'WeakMap'],
    [Object.assign(new Set(), { seen: true }), 'seen'],
  ]) {
    alliance.archive = { polls: [odd] };
    const [found, ...more] = listUnserializable(game);
    assert.match(found, new RegExp(`${alliance._id}.*archive.*polls.*${what}`));
    assert.deepEqual(more, []);
  }
  alliance.archive = { polls: [() => 1] };
  assert.throws(() => saveSync(game, place(t)), /archive/);
});

test("a full disk doesn't prevent loading into a new world", t => {
  const { game, kingdom } = guest(t);
  const file = place(t);
  t.mock.method(console, 'error', () => {});
  t.mock.method(fs, 'copyFileSync', () => {
    throw new Error('no space left on device');
  });
  fs.writeFileSync(file, v8.serialize({ form: 0, time: game.now(), game }));
  const old = fs.readFileSync(file);
  assert.equal(reopened(t, file).findUser('guest', 'one')?.kingdom.name, kingdom.name);
  saveSync(game, file);
  assert.deepEqual(fs.readFileSync(`${file}.old`), old, 'the old world is still there after the next save');
});

test("an unreadable file doesn't prevent a start", t => {
  const file = place(t);
  const errors = t.mock.method(console, 'error', () => {});
  for (const text of ['', 'nonsense', JSON.stringify({ form: 1 })]) {
    fs.writeFileSync(file, text);
    assert.ok(reopened(t, file).addUserWithKingdom('guest', 'one').kingdom);
    assert.equal(fs.readFileSync(`${file}.old`, 'utf8'), text);
  }
  assert.equal(errors.mock.callCount(), 3);
  const earlier = ['.old2', '.old3'].map(end => fs.readFileSync(file + end, 'utf8'));
  assert.deepEqual(earlier, ['', 'nonsense'], 'nothing is lost that may be mended one day');
});

// After a power cut, a renamed file could be empty if its content wasn't synced.
test('a save is synced to disk before it replaces the last one', async t => {
  const { game } = guest(t);
  const file = place(t);
  const steps = [];
  const note = (object, name) => {
    const act = object[name];
    t.mock.method(object, name, function (...args) {
      steps.push(name);
      return act.apply(this, args);
    });
  };
  const probe = await fs.promises.open(__filename);
  await probe.close();
  note(Object.getPrototypeOf(probe), 'sync');
  note(fs.promises, 'rename');
  for (const name of ['fsyncSync', 'renameSync']) note(fs, name);
  await queueSave(game, file);
  saveSync(game, file);
  assert.deepEqual(steps, ['sync', 'rename', 'sync', 'fsyncSync', 'renameSync', 'fsyncSync']);
});

test('players get a notice when saving fails', async t => {
  t.mock.method(console, 'error', () => {});
  const { game } = guest(t);
  const file = place(t);
  const told = [];
  game.push = (kingdom, channel, event, data) => told.push([event, data.i2Key]);
  const full = path.join(file, 'full');
  const notice = ['/notice/display', 'kingdom_not_kept'];
  fs.writeFileSync(file, '');
  for (const to of [full, full]) await saveRegularly(game, to);
  assert.deepEqual(told, [notice], 'not every few seconds');
  for (const to of [file, full]) await saveRegularly(game, to);
  assert.deepEqual(told, [notice, notice], 'and again when it happens again');
});

test("an invalid language doesn't prevent saving", t => {
  const { game, ask } = guest(t);
  for (const language of ['constructor', '__proto__', 'x'])
    ask('/auth/login', { authType: 'guest', userKey: language, deviceInfo: { language } });
  saveSync(game, place(t));
  assert.deepEqual([...new Set(game.users.slice(1).map(({ language }) => language))], ['en']);
});

// Starts a server process. `play` sends a request and returns the reply.
async function serve(t, file) {
  const main = path.join(__dirname, '../../server/main.js');
  const server = spawn(process.execPath, [main, '--port', '0', '--quiet', '--keep', file]);
  const end = async () => {
    if (server.kill('SIGKILL')) await once(server, 'exit');
  };
  t.after(end);
  const [line] = await once(server.stdout, 'data');
  const address = `http://127.0.0.1:${/listening on (\d+)/.exec(line)[1]}/test/other`;
  const headers = { 'content-type': 'application/json' };
  const play = async (what, ask) => {
    const body = JSON.stringify({ who: 'one', path: what, ask });
    return (await fetch(address, { method: 'POST', headers, body })).json();
  };
  return { end, play };
}

test('a killed server loses seconds at most', async t => {
  const file = place(t);
  const { end, play } = await serve(t, file);
  await play('/alliance/create', { tag: 'KEPT', name: 'Keepers' });
  const { fo } = await play('/field/march/info', { toLoc: (await play('/kingdom/enter')).kingdom.loc });
  assert.equal(fo.occupied.allianceTag, 'KEPT');
  const since = Date.now();
  const isKept = () => fs.existsSync(file) && gunzipSync(fs.readFileSync(file)).includes('Keepers');
  while (!isKept() && Date.now() < since + 30000)
    await new Promise(done => {
      setTimeout(done, 50);
    });
  await end();
  assert.equal(fs.statSync(file).mode & 0o77, 0, 'nobody else can read it');

  const later = await serve(t, file);
  const { kingdom } = await later.play('/kingdom/enter');
  await later.end(); // before its folder is deleted
  assert.deepEqual([kingdom.alliance.name, kingdom.alliance.numMembers], ['Keepers', 1]);
});

test("two servers can't use the same file, also through a link", async t => {
  const file = place(t);
  const link = `${file}.link`;
  saveSync(guest(t).game, file);
  fs.symlinkSync(file, link);
  const { end } = await serve(t, file);
  for (const name of [file, link]) {
    const again = [path.join(__dirname, '../../server/main.js'), '--port', '0', '--quiet', '--keep', name];
    const { status, stderr } = spawnSync(process.execPath, again, { encoding: 'utf8', timeout: 30000 });
    assert.equal(status, 1, name);
    assert.ok(stderr.includes(file), stderr);
  }
  await end(); // a killed server releases the lock
  await (await serve(t, file)).end();
});

test('a purchase survives a server that is killed at once, and is delivered once', async t => {
  const file = place(t);
  const { end, play } = await serve(t, file);
  const { pkgs } = await play('/pkg/list', { pkgType: 9 });
  const { _id: kingdomPkgId, package: sold } = pkgs.find(({ package: { costCode } }) => costCode);
  const begin = async token => {
    const { payCode } = await play('/pkg/purchase/start', { kingdomPkgId, payment: 'card' });
    return { payCode, token, costCode: sold.costCode };
  };
  const { crystal: before } = (await play('/kingdom/enter')).kingdom;
  const [thanked, late] = [await begin('one'), await begin('two')];
  assert.equal((await play('/pkg/purchase/confirm', thanked)).result, true);
  play('/pkg/purchase/confirm', late).catch(() => {}); // this reply is lost
  await end();

  const later = await serve(t, file);
  const again = receipt => later.play('/pkg/purchase/confirm', receipt);
  const { err } = await again(thanked);
  await again(late);
  const twice = await again(late);
  const { kingdom } = await later.play('/kingdom/enter');
  await later.end(); // before its folder goes
  assert.deepEqual([err?.code, twice.err?.code], ['duplicated_receipt', 'duplicated_receipt']);
  assert.equal(kingdom.crystal - before, 2 * sold.crystal2);
});

test("actions that can't be repeated are saved before the reply", async t => {
  const { game, kingdom, ask } = guest(t);
  let isFull = false;
  const isKept = t.mock.fn(async () => {
    if (isFull) throw new Error('no space left on device');
  });
  game.setTransient({ save: isKept });
  const [{ _id: kingdomPkgId, package: sold }] = ask('/pkg/list', { pkgType: 9 }).pkgs;
  const { payCode } = ask('/pkg/purchase/start', { kingdomPkgId, payment: 'ethereum', wallet: 'trust' });
  const receipt = { payCode, token: 'receipt', costCode: sold.costCode };
  const sign = () =>
    pages['/sign.html'](game, new URLSearchParams({ id: [...game.signingPages.keys()].at(-1), how: 'sign' }));
  chain.linkWallet(kingdom, 'trust');
  const deeds = [
    () => payCode,
    () => pages['/pay.html'](game, new URLSearchParams({ code: payCode })),
    () => ask('/pkg/purchase/confirm', receipt),
    () => ask('/pkg/purchase/confirm', receipt) === 'duplicated_receipt',
    () => ask('/nft/dst/exchange', { amount: 5 }) && sign(),
    () => ask('/auth/join', { authType: 'email', email: 'one@example.org', password: 'password' }).user,
    () => ask('/auth/delete').result,
  ];
  for (const [i, act] of deeds.entries()) {
    assert.ok(act(), act);
    isFull = i % 2 > 0;
    assert.equal(await game.trySaveIfReplyWaits(), !isFull, act);
    assert.equal(isKept.mock.callCount(), i + 1, act);
  }
  assert.ok(await game.trySaveIfReplyWaits());
  assert.equal(isKept.mock.callCount(), deeds.length, 'all else is told at once');
});

test('a server that crashes has saved the game', t => {
  const file = place(t);
  const fault = path.join(path.dirname(file), 'fault.js');
  fs.writeFileSync(
    fault,
    "const { log } = console; console.log = text => { log(text); setTimeout(() => { throw new Error('a fault'); }); };",
  );
  const { status, stderr } = spawnSync(
    process.execPath,
    [
      '--require',
      fault,
      path.join(__dirname, '../../server/main.js'),
      '--port',
      '0',
      '--quiet',
      '--keep',
      file,
    ],
    { encoding: 'utf8', timeout: 60000 },
  );
  assert.match(stderr, /a fault/);
  assert.notEqual(status, 0);
  assert.ok(fs.existsSync(file));
});
