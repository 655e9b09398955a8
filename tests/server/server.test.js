'use strict';
// The running server with a real socket.io client and HTTP requests.
const test = require('node:test');
const assert = require('node:assert/strict');
const http = require('http');
const zlib = require('zlib');
const { execFile, execFileSync } = require('child_process');
const { promisify } = require('util');
const { io } = require('socket.io-client');
const {
  BuildingCode,
  TroopCode,
  ItemCode,
  MailCategory,
  ChatChannel,
  ChatType,
  A_SkillCode,
  QuestStatus,
  AbilityType,
} = require('../../server/content/codes');
const { startServer } = require('../../server/main');
const { scramble, unscramble } = require('../../server/net/coding');
const { phrase } = require('../../server/services/texts');

let server, address;
test.before(async () => {
  server = await startServer({ quiet: true, fast: 20 });
  address = `http://127.0.0.1:${server.port}`;
});
test.after(async () => {
  assert.deepEqual(await hook('faults'), []);
  server.resetGameAndCloseServer();
});

const JSON_TYPE = { 'content-type': 'application/json' };
const hook = async (name, ask = {}) =>
  (
    await fetch(`${address}/test/${name}`, { method: 'POST', headers: JSON_TYPE, body: JSON.stringify(ask) })
  ).json();
const gunzip = bytes => zlib.gunzipSync(Buffer.from(bytes)).toString();

class Player {
  constructor() {
    Object.assign(this, { hidden: [], pushes: [], sockets: [] });
  }

  async post(path, ask = {}) {
    const isHidden = this.hidden.includes(`/api${path}`);
    const json = isHidden ? scramble(ask, this.key) : JSON.stringify(ask);
    const response = await fetch(address + path, {
      method: 'POST',
      headers: { 'x-access-token': this.token || '', 'accept-language': this.language || '*' },
      body: new URLSearchParams({ json }),
    });
    const text = await response.text();
    const reply = isHidden ? unscramble(text, this.key) : JSON.parse(text);
    assert.ok(Date.parse(reply.dbTime));
    if (!('isPacked' in reply)) return reply;
    return reply.isPacked ? JSON.parse(gunzip(reply.payload)) : reply.payload;
  }

  async login(userKey) {
    const reply = await this.post('/auth/login', { authType: 'guest', userKey, version: 2 });
    const [, globalKey, key] = unscramble(reply.regionHash).split('-');
    Object.assign(this, { token: reply.token, hidden: unscramble(reply.lstProtect), key, globalKey });
    return reply;
  }

  connect(query = { token: this.token }) {
    const socket = io(address, { transports: ['websocket'], query, forceNew: true, reconnectionDelay: 50 });
    socket.onAny((event, data) => this.pushes.push([event, data]));
    this.sockets.push(socket);
    return socket;
  }

  async enter() {
    const { kingdom } = await this.post('/kingdom/enter');
    const socket = this.connect();
    socket.on('connect', () => socket.emit('/kingdom/enter', { token: this.token }));
    await this.pushed('/reddot/list');
    return kingdom;
  }

  async pushed(event, fits = () => true) {
    for (let i = 0; i < 3000; i++) {
      const found = this.pushes.find(([name, data]) => name === event && fits(data));
      if (found) return found[1];
      await new Promise(done => setTimeout(done, 20));
    }
    throw new Error(`no push ${event}`);
  }

  leave() {
    for (const socket of this.sockets) socket.close();
  }
}

async function playing(t, name) {
  const player = new Player();
  t.after(() => player.leave());
  await player.login(name);
  player.kingdom = await player.enter();
  return player;
}

test('an idle connection stays open', async () => {
  const { headers } = await fetch(`${address}/json/version.json`);
  assert.equal(headers.get('keep-alive'), null, 'no time after which the next request gets lost');
});

test('the first letter is in the language of the client, not of the device', async () => {
  const player = Object.assign(new Player(), { language: 'ar' });
  await player.login('reader');
  await player.post('/kingdom/enter');
  const { mails } = await player.post('/mail/list', { category: MailCategory.personal });
  assert.equal(mails[0].subject.subject, phrase('ar', 'welcome', 0));
});

test('the version file names the table that is served', async () => {
  const { table } = await (await fetch(`${address}/json/version.json`)).json();
  const packed = await (await fetch(`${address}/json/table_${table}.qlm`)).arrayBuffer();
  const content = JSON.parse(gunzip(packed));
  assert.deepEqual(content.server, [{ code: 'api', domain: address }]);
  assert.equal((await fetch(`${address}/bundles/android/kingdom..%2f..%2fpackage.json`)).status, 404);
});

test('an unknown path ends the request, not the server', async () => {
  for (const path of ['//', '/%'])
    assert.ok((await fetch(address + path, { signal: AbortSignal.timeout(30000) })).status >= 400, path);
});

test('a login leads into the city', async t => {
  const player = await playing(t, 'a');
  assert.equal(player.kingdom.buildings.length, 10);
  for (const path of [
    '/auth/setDeviceInfo',
    '/kingdom/wall/info',
    '/quest/main',
    '/item/list',
    '/kingdom/treasure/list',
    '/event/list',
    '/event/cvc/open',
    '/event/roulette/open',
    '/kingdom/task/all',
  ])
    assert.equal((await player.post(path)).result, true, path);
  assert.equal((await player.post('/chat/logs', { chatChannel: 'w1' })).result, true);
  const again = await player.login('a');
  assert.equal(again.joined, false);
  assert.equal(again.user.agree, true);
});

test('an upgrade costs resources, takes its time, and is pushed when complete', async t => {
  const player = await playing(t, 'b');
  assert.equal(
    (await player.post('/kingdom/building/upgrade', { position: 1, instant: 0, level: 1 })).err.code,
    'not_enough_building',
  );
  const { resources: before } = await player.post('/kingdom/building/build', {
    position: 101,
    buildingCode: BuildingCode.farm,
    instant: 1,
  });
  const upgrade = await player.post('/kingdom/building/upgrade', { position: 1, instant: 0, level: 1 });
  assert.equal(upgrade.err, undefined);
  assert.ok(upgrade.resources[1] < before[1]);
  assert.equal(upgrade.updateBuilding.state, 2);
  const full = await player.post('/kingdom/building/build', {
    position: 102,
    buildingCode: BuildingCode.lumbercamp,
    instant: 0,
  });
  assert.deepEqual(full.err, { code: 'full_task', param: { code: 1 } });

  const done = await player.pushed('/task/update', task => task._id === upgrade.newTask._id);
  assert.equal(done.status, 3);
  const buildings = player.pushes
    .filter(([name]) => name === '/building/update')
    .map(([, frame]) => unscramble(gunzip(frame.packs), player.key));
  assert.deepEqual(
    buildings.map(b => [b.position, b.level, b.state]),
    [
      [101, 1, 1],
      [1, 2, 1],
    ],
  );
  const names = player.pushes.map(([name]) => name);
  assert.ok(names.lastIndexOf('/building/update') < names.indexOf('/task/update'));
  assert.deepEqual((await player.post('/kingdom/task/all')).kingdomTasks, []);
});

test('a request without enough resources is refused and takes nothing', async t => {
  const player = await playing(t, 'c');
  await hook('state', { resources: [0, 5000, 5000, 5000], crystal: 0 });
  const refused = await player.post('/kingdom/building/build', {
    position: 101,
    buildingCode: BuildingCode.farm,
    instant: 0,
  });
  assert.equal(refused.err.code, 'insufficient_resources');
  const [food, ...others] = refused.err.insufficientResources;
  assert.ok(food > 0);
  assert.deepEqual(others, [0, 0, 0], 'the wood that a farm costs is there');
  assert.equal(
    (
      await player.post('/kingdom/building/build', {
        position: 101,
        buildingCode: BuildingCode.farm,
        instant: 1,
      })
    ).err.code,
    'insufficient_crystal',
  );
  const { kingdom } = await player.post('/kingdom/enter');
  assert.deepEqual([kingdom.resources, kingdom.buildings.length], [[0, 5000, 5000, 5000], 10]);
});

test('troops, research and items can be used', async t => {
  const player = await playing(t, 'd');
  await hook('state', { resources: [1e6, 1e6, 1e6, 1e6], crystal: 1e5 });
  assert.equal(
    (
      await player.post('/kingdom/building/build', {
        position: 101,
        buildingCode: BuildingCode.barrack,
        instant: 1,
      })
    ).newBuilding.level,
    1,
  );
  const { newTask } = await player.post('/kingdom/barrack/train', {
    troopCode: TroopCode.militia,
    amount: 20,
    instant: 0,
  });
  const speed = { taskId: newTask._id, code: ItemCode.hourglass_1m, amount: 1, isBuy: 0 };
  const { task } = await player.post('/kingdom/task/speedup', speed);
  assert.deepEqual([task.status, task.time], [3, newTask.time]); // the total time stays
  assert.equal(
    (await player.pushed('/item/update', push => push.item.code === ItemCode.hourglass_1m)).delta,
    -1,
  );
  assert.equal(
    (await player.post('/kingdom/task/claim', { position: 101 })).buildingCode,
    BuildingCode.barrack,
  );
  assert.equal((await player.pushed('/troop/update')).value, 120);

  const learnt = await player.post('/kingdom/arcademy/research', { researchCode: 30101001, instant: 1 });
  assert.equal(learnt.result, true);
  assert.equal((await player.pushed('/research/update')).level, 1);

  await hook('state', { items: { [ItemCode.food_1k]: 1 } });
  assert.equal((await player.post('/item/use', { code: ItemCode.food_1k, amount: 1 })).result, true);
  assert.equal(
    (await player.post('/item/use', { code: ItemCode.food_1k, amount: 1 })).err.code,
    'insufficient_items',
  );
});

test('the main quests lead from construction to research and training', async t => {
  const player = await playing(t, 'story');
  await hook('state', {
    resources: [1e6, 1e6, 1e6, 1e6],
    crystal: 1e5,
    buildings: {
      1: 2,
      101: [BuildingCode.farm, 1],
      102: [BuildingCode.barrack, 2],
      103: [BuildingCode.lumbercamp, 1],
      104: [BuildingCode.quarry, 1],
      105: [BuildingCode.goldmine, 1],
    },
  });
  const main = async () => (await player.post('/quest/main')).mainQuest;
  const claim = async () => player.post('/quest/claim', { code: (await main()).code });
  for (const _ of ['farm', 'barracks']) assert.equal((await claim()).result, true);
  assert.equal((await claim()).err.code, 'not_complete');
  await player.post('/kingdom/arcademy/research', { researchCode: (await main()).targetCode, instant: 1 });
  while ((await main()).status === QuestStatus.complete) await claim();
  assert.equal((await main()).targetValue, 30);
  await player.post('/kingdom/barrack/train', { troopCode: TroopCode.militia, amount: 20, instant: 1 });
  assert.equal((await main()).value, 20);
});

test("the sums of bonuses match the city's values", async t => {
  const player = await playing(t, 'grown');
  const unlocks = [4, 5, 6, 10, 11, 12, 19, 20, 21, 25, 26, 27].map(n => [30101000 + n, 1]);
  await hook('state', {
    buildings: { 101: [BuildingCode.barrack, 3] },
    researches: Object.fromEntries(unlocks),
  });
  const { kingdom } = await player.post('/kingdom/enter');
  const held = kingdom.boost.total
    .filter(([, , value]) => value > 0)
    .map(([code, type]) => (type === AbilityType.unlock ? -code : code));
  const troops = Array.from({ length: 12 }, (_, i) => -(70 + i)); // abilities that unlock troops
  assert.deepEqual(
    [82, 29, 20, 27, 28, 118, ...troops].filter(code => !held.includes(code)),
    [],
  );
});

test('the map returns every zone, and the chat reaches the world', async t => {
  const player = await playing(t, 'e');
  const chat = player.connect({});
  chat.on('connect', () => chat.emit('/chat/enter', { token: player.token }));
  const field = player.connect();
  field.on('connect', () =>
    field.emit('/field/enter/v3', scramble({ token: player.token }, player.globalKey)),
  );
  const entered = unscramble(await player.pushed('/field/enter/v3'), player.key);
  assert.deepEqual(entered.loc, player.kingdom.loc);
  field.emit('/zone/enter/list/v4', scramble({ world: 1, zones: '[4,5]', compType: 3 }, player.key));
  const zones = [4, 5].map(zone =>
    player.pushed('/field/objects/v4', data => unscramble(gunzip(data.packs), player.key).zone === zone),
  );
  const [full, empty] = (await Promise.all(zones)).map(data => unscramble(gunzip(data.packs), player.key));
  assert.ok(full.objects.length > 0);
  assert.deepEqual(empty.objects, []);

  // Changes are pushed only to viewers of the zone.
  const [, x, y] = entered.loc;
  const home = Math.floor(x / 32) + 64 * Math.floor(y / 32);
  field.emit('/zone/enter/list/v4', scramble({ world: 1, zones: `[${home}]`, compType: 3 }, player.key));
  await player.pushed(
    '/march/objects',
    frame => unscramble(gunzip(frame.packs), player.key).objects.length > 0,
  );
  await hook('state', { alliance: true });
  assert.ok(
    (await player.pushed('/field/object/update', ({ fo }) => fo._id === entered.kingdom._id)).fo.occupied
      .allianceTag,
  );
  field.emit('/zone/leave/list/v2', { world: 1, zones: `[${home}]` });
  const answered = async () => {
    player.pushes = player.pushes.filter(([name]) => name !== '/field/objects/v4');
    field.emit('/zone/enter/list/v4', scramble({ world: 1, zones: '[5]', compType: 3 }, player.key));
    await player.pushed('/field/objects/v4');
  };
  await answered();
  player.pushes.length = 0;
  await hook('state', { alliance: '' });
  await answered();
  assert.deepEqual(
    player.pushes.filter(([name]) => name.startsWith('/field/object/')),
    [],
  );
  await player.post('/chat/new', { chatChannel: ChatChannel.world, chatType: ChatType.text, text: 'hello' });
  assert.equal((await player.pushed('/chat/new')).channel, 'w1');
});

test('a skill gives its bonus once and has a cooldown, and a won puzzle stage counts', async t => {
  const player = await playing(t, 'skilled');
  await hook('state', { skills: { 10033: 2 } });
  assert.equal((await player.post('/skill/use', { code: A_SkillCode.battleCry_Attack })).result, true);
  const [buff] = await player.pushed('/buff/list', list => list.length);
  assert.deepEqual([buff.buffType, buff.param.skillCode], [2, 10033]);
  assert.equal(
    (await player.post('/skill/use', { code: A_SkillCode.battleCry_Attack })).err.code,
    'not_cooltime_skill',
  );

  const socket = player.connect();
  const ask = async (event, data) => {
    player.pushes = player.pushes.filter(([name]) => name !== event);
    socket.emit(event, data);
    return unscramble(await player.pushed(event), player.key);
  };
  await new Promise(done => socket.on('connect', done));
  const entered = await ask('/puzzle/enter', { token: player.token });
  assert.deepEqual([entered.status.life, entered.boosts.Bomb], [5, 3]);
  const stage = async isClear => {
    for (const answer of ['late', 'heard'])
      assert.ok((await ask('/puzzle/start', { stageNum: '1' })).stageInfo, answer);
    return (await ask('/puzzle/end', scramble({ isClear }, player.globalKey))).status;
  };
  const left = await stage(0);
  const won = await stage(1);
  const again = await ask('/puzzle/end', scramble({ isClear: 2 }, player.globalKey));
  assert.deepEqual([left.stageNum, won.stageNum, again.status.stageNum], [1, 2, 2]);
  assert.equal(won.life, left.life, 'the life comes back with the victory');
  await hook('state', { puzzle: { stageNum: 5 } });
  assert.equal((await ask('/puzzle/start', { stageNum: '5' })).code, 'level_limit');
});

test('the hook `answer` changes replies as tests ask for', async t => {
  const player = await playing(t, 'f');
  const path = '/quest/main';
  await hook('answer', { path, refuse: { code: 'cooltime', time: 5 }, members: { reddots: [] } });
  assert.deepEqual((await player.post(path)).err, { code: 'cooltime', time: 5 });
  await hook('answer', { path, packed: true });
  assert.equal((await player.post(path)).result, true);
  await hook('answer', { path, status: 440 });
  assert.equal((await fetch(address + path, { method: 'POST' })).status, 440);
  assert.equal((await player.post('/no/such/path')).err.code, 'no_rule');
  assert.ok((await hook('no_rule')).includes('/no/such/path'));

  player.pushes.length = 0;
  await hook('stop', { channel: 'kingdom' });
  await hook('start', { channel: 'kingdom' });
  await player.pushed('/reddot/list');
  await hook('push', { event: '/power/update', data: { delta: 1, power: 7 } });
  assert.equal((await player.pushed('/power/update')).power, 7);
});

test('an error in a timer is recorded and stops nothing else', async () => {
  const { game } = server;
  game.schedule(game.now(), 'repeatWorldUpdateAndVisit', null);
  await new Promise(done => setTimeout(done, 50));
  const faults = await hook('faults');
  assert.equal(faults.length, 1);
  assert.match(faults[0], /repeatWorldUpdateAndVisit/);
});

const status = (path, headers, method = 'POST', more = {}) =>
  new Promise((done, fail) => {
    const options = { host: '127.0.0.1', port: server.port, path, method, headers, ...more };
    const request = http.request(options, response => {
      response.resume();
      done(response.statusCode);
    });
    request.on('error', fail);
    request.end(method === 'POST' ? '{}' : undefined);
  });

// Otherwise any web page in the user's browser could control the game.
test('hooks refuse requests of web pages', async () => {
  const { port } = server;
  const page = { 'content-type': 'application/json', origin: 'https://example.org' };
  const ask = (...how) => status('/test/no_rule', ...how);
  assert.equal(await ask(JSON_TYPE), 200);
  for (const headers of [
    page,
    { ...page, origin: 'null' },
    { 'content-type': 'text/plain' },
    {},
    { ...JSON_TYPE, host: `example.org:${port}` },
    { ...JSON_TYPE, 'sec-fetch-site': 'cross-site' },
  ])
    assert.equal(await ask(headers), 403, JSON.stringify(headers));
  assert.equal(await ask(JSON_TYPE, 'GET'), 403);
});

test("web pages can't play, and only the player's own pages open", async t => {
  const [own, file, rule] = [`127.0.0.1:${server.port}`, '/terms/terms.html', '/auth/check/version'];
  for (const [expected, method, path, headers] of [
    [200, 'POST', rule, {}],
    [403, 'POST', rule, { origin: 'https://example.org' }],
    [403, 'POST', rule, { origin: `http://${own}`, 'sec-fetch-site': 'same-origin' }],
    [403, 'POST', rule, { host: `example.org:${server.port}` }],
    [200, 'GET', file, {}],
    [200, 'GET', file, { 'sec-fetch-site': 'none' }],
    [200, 'GET', file, { 'sec-fetch-site': 'same-origin' }],
    [403, 'GET', file, { 'sec-fetch-site': 'same-site' }], // another port of this machine
    [403, 'GET', file, { 'sec-fetch-site': 'cross-site' }],
    [403, 'GET', file, { host: `example.org:${server.port}` }],
  ])
    assert.equal(await status(path, headers, method), expected, JSON.stringify([method, headers]));
  const extraHeaders = { origin: `http://${own}` };
  const socket = io(address, {
    transports: ['websocket'],
    extraHeaders,
    reconnection: false,
    forceNew: true,
  });
  t.after(() => socket.close());
  await new Promise((done, fail) => socket.on('connect_error', done).on('connect', fail));
});

test('other users of this machine are refused', async t => {
  await assert.rejects(status('/auth/check/version', {}, 'POST', { localAddress: '127.0.0.2' }));
  if (process.getuid()) return t.diagnostic('only root can be somebody else');
  const body = 'json=%7B%22authType%22:%22guest%22,%22userKey%22:%22stranger%22%7D';
  const request = `POST /auth/login HTTP/1.1\r\nHost: localhost\r\nContent-Length: ${body.length}\r\n\r\n${body}`;
  const call = `const line = net.connect(${server.port}, '127.0.0.1', () => line.write(${JSON.stringify(request)}`;
  const [stays, leaves] = [
    `${call})); line.on('error', () => {}).pipe(process.stdout)`,
    `${call}, process.exit))`,
  ];
  const nobody = { uid: 65534, gid: 65534, cwd: '/' };
  const { stdout } = await promisify(execFile)(process.execPath, ['-e', stays], nobody);
  assert.equal(stdout, '');
  // The connection is closed before the server, which is blocked here, checks its user.
  execFileSync(process.execPath, ['-e', leaves], nobody);
  execFileSync('sleep', ['0.2']);
  await status('/auth/check/version', {});
  assert.ok(!JSON.stringify(await hook('requests')).includes('stranger'));
});

test("large requests aren't kept in memory", async () => {
  const name = 'x'.repeat(3e6);
  for (let i = 0; i < 3; i++) await new Player().post('/auth/login', { authType: 'guest', userKey: name });
  assert.ok(JSON.stringify(await hook('requests')).length < 1e6);
});

test("pages are in the client's language, under any of its names", async () => {
  for (const [called, language] of [
    ['ko', 'ko'],
    ['German', 'de'],
    ['de-AT,en;q=0.5', 'de'],
    ['xx, ar;q=0.8', 'ar'],
    ['Chinese', 'zh-CN'],
    ['zh-SG', 'zh-CN'],
    ['zh-TW', 'zh-TW'],
    ['zh_HK', 'zh-TW'],
    ['zh-Hant', 'zh-TW'],
    ['pt-BR', 'pt'],
    ['../de', 'en'],
  ]) {
    const player = Object.assign(new Player(), { language: called });
    await player.post('/auth/check/version');
    const page = await (await fetch(`${address}/terms/terms.html`)).text();
    assert.match(page, new RegExp(`lang="${language}"`), called);
  }
  const [, title] = (await (await fetch(`${address}/pay.html`)).text()).match(/<h1>(.*)<\/h1>/);
  assert.equal(title, 'Payment');
});

test("only the player himself can change an account's password", async () => {
  const { port } = server;
  const page = (headers, fields) =>
    new Promise((done, fail) => {
      const method = fields ? 'POST' : 'GET';
      const options = { host: '127.0.0.1', port, path: '/forgotpassword.html', method, headers };
      const request = http.request(options, async response =>
        done((await response.setEncoding('utf8').toArray()).join('')),
      );
      request.on('error', fail);
      request.end(fields && new URLSearchParams(fields).toString());
    });
  const token = async headers => (await page(headers)).match(/name="token" type="hidden" value="(\w+)"/)?.[1];
  const [ann, bob] = ['ann@b.c', 'bob@b.c'];
  const ask = async (path, email, password) =>
    (await new Player().post(path, { authType: 'email', email, password })).result;
  for (const email of [ann, bob]) assert.ok(await ask('/auth/join', email, 'forgotten'));

  const own = { origin: `http://127.0.0.1:${port}` };
  const fields = { email: ann, password: 'new secret', again: 'new secret' };
  const used = await token(own);
  await page(own, { ...fields, email: bob, password: 'bob knows', again: 'bob knows', token: used });
  const attempts = [
    [own, {}],
    [own, { token: used }],
    [own, { again: 'other secret' }, true],
    [own, { password: 'short', again: 'short' }, true],
    [own, { email: 'nobody@b.c' }, true],
    [{ origin: 'https://example.org' }, {}, true],
    [{ origin: 'null' }, {}, true],
    [{ host: `example.org:${port}` }, {}, true],
  ];
  for (const [headers, wrong, hasToken] of attempts) {
    const good = hasToken ? { token: await token(own) } : {};
    await page(headers, { ...fields, ...good, ...wrong });
    assert.ok(await ask('/auth/login', ann, 'forgotten'), JSON.stringify([headers, wrong]));
  }
  assert.equal(await token({ host: `example.org:${port}` }), undefined);

  await page(own, { ...fields, token: await token(own) });
  const logins = [
    [ann, 'forgotten'],
    [ann, 'new secret'],
    [bob, 'new secret'],
    [bob, 'bob knows'],
  ].map(login => ask('/auth/login', ...login));
  assert.deepEqual(await Promise.all(logins), [false, true, false, true]);
  assert.ok(!JSON.stringify(await hook('requests')).includes('forgotten'), 'nobody writes them down');
});

test('the content check passes', () => {
  execFileSync('node', [require.resolve('../../server/content/check.js')], { stdio: 'pipe' });
});

test("rude words are banned, and harmless words that contain them aren't", () => {
  const banned = new RegExp(require('../../server/content/content').tables().banwords, 'i');
  for (const text of ['Çok naziksin!', 'Nazir', 'Scunthorpe']) assert.doesNotMatch(text, banned);
  for (const text of ['You Nazis!', 'neonazi', 'CUNTS']) assert.match(text, banned);
});
