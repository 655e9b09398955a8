'use strict';
// The lord's level, profile, rankings, settings and account.
const test = require('node:test');
const assert = require('node:assert/strict');
const { TroopCode, ItemCode, FoCode, MarchType, ResourceCode } = require('../../server/content/codes');
const guest = require('./guest');
const { startGathering } = require('../../server/march/gathering');
const chain = require('../../server/chain/chain');
const { tables } = require('../../server/state/tables');

test('each rise of power gives the lord experience once, and levels bring gifts and points', t => {
  const { kingdom } = guest(t);
  const { crystal } = kingdom;
  kingdom.changeTroopCount(TroopCode.militia, 100);
  kingdom.refreshStats();
  assert.deepEqual(kingdom.lord, { level: 2, xp: 140, point: 3 });
  assert.ok(kingdom.crystal > crystal);
  kingdom.changeTroopCount(TroopCode.militia, -100);
  kingdom.refreshStats();
  kingdom.changeTroopCount(TroopCode.militia, 100);
  kingdom.refreshStats();
  assert.equal(kingdom.lord.xp, 140, 'nothing new was won');
  const [before, { level, point }] = [kingdom.crystal, { ...kingdom.lord }];
  const shown = [];
  kingdom.push = (event, { rewards }) => event === '/lord/level/update' && shown.push(...rewards);
  kingdom.changeTroopCount(TroopCode.militia, 5000);
  kingdom.refreshStats();
  const risen = tables.lord_level.filter(row => row.level > level && row.level <= kingdom.lord.level);
  assert.ok(risen.length > 2);
  const sum = column => risen.reduce((all, row) => all + row[column], 0);
  assert.equal(kingdom.lord.point - point, sum('mastery'), 'each level counts, also of several at once');
  assert.equal(kingdom.crystal - before, sum('reward_value_1'));
  const { reward_code_1: code } = risen[0];
  const crystals = shown.filter(gift => gift.code === code);
  assert.deepEqual(crystals, [{ code, amount: kingdom.crystal - before }], 'he reads of them in one sum');
});

test('names have a price and a length, and must be free', t => {
  const { kingdom, ask } = guest(t);
  const rename = name => ask('/kingdom/profile/change/name', { name });
  const taken = kingdom.world.playersAndNeighbours()[0].name;
  for (const name of [
    'ab',
    'sixteen letters!',
    'a[b]c',
    '\u200b\u200b\u200b',
    'Al\u2060dric',
    'ㅤㅤㅤ',
    'Al\u00a0dric',
  ])
    assert.equal(rename(name), 'invalid_name', escape(name));
  assert.equal(rename(taken), 'duplicated_name');
  assert.equal(kingdom.crystal, 500);
  const { profile } = rename(' Sir  Aldric ');
  assert.equal(kingdom.crystal, 400);
  assert.ok(profile.name === 'Sir Aldric' && profile.lord && profile.actionPoint, 'a whole profile');
  kingdom.give(ItemCode.change_name, 1);
  rename('Zebulon');
  assert.deepEqual([kingdom.crystal, kingdom.count(ItemCode.change_name)], [400, 0]);
});

test('names may contain what phone keyboards and Persian spelling add', t => {
  const { kingdom, ask } = guest(t);
  kingdom.give(ItemCode.change_name, 4);
  for (const [typed, kept] of [
    ['Bob\u2694\ufe0f', 'Bob\u2694'],
    ['Bob\u{1f3f4}\u200d\u2620\ufe0f', 'Bob\u{1f3f4}\u2620'],
    ['پیاده\u200cنظام', 'پیاده\u200cنظام'],
    ['کار\u200cخانه', 'کارخانه'],
  ]) {
    assert.equal(ask('/kingdom/profile/change/name', { name: typed }).profile?.name, kept);
    assert.equal(kingdom.world.findPersonByName(typed), kingdom, 'letters find him');
  }
});

test('portraits come from the game, from a photo or from the wallet', t => {
  const { game, kingdom, ask } = guest(t);
  const wear = (faceCode, image = '') => ask('/kingdom/profile/change/face', { faceCode, image });
  for (const [face, image] of [[14], [0], [0, 'bm8gcGljdHVyZQ=='], [1000001]])
    assert.equal(wear(face, image), 'cant_find', face);
  assert.equal(kingdom.faceCode, 1);
  assert.equal(wear(7).profile.faceCode, 7);
  assert.equal(wear(0, '/9j/4A==').profile.faceCode, 0);
  assert.ok(game.faces.has(kingdom._id));
  chain.linkWallet(kingdom, 'trust');
  const [, avatar] = ask('/nft/avatar/list', { index: 1 }).avatars;
  assert.equal(wear(avatar).profile.faceCode, avatar);
});

test('everybody has a profile, with the same rank as in the rankings', t => {
  const { kingdom, ask } = guest(t);
  for (const {
    type,
    data: [leader],
  } of ask('/kingdom/profile/ranking/dashboard').rankings) {
    const { rankings, my } = ask('/kingdom/profile/ranking', { type });
    assert.deepEqual([rankings[0]._id, rankings[0].value], [leader._id, leader.value]);
    assert.ok(rankings.every(({ value }, i) => !i || value <= rankings[i - 1].value));
    assert.equal(my?._id, type <= 2 ? undefined : kingdom._id, 'he is in no alliance');
    if (type !== 3) continue;
    const { profile, isBlock } = ask('/kingdom/profile/other', { kingdomId: leader._id });
    assert.deepEqual([profile.power, profile.name, isBlock], [leader.value, leader.name, false]);
    assert.equal(profile.actionPoint, undefined);
    const { history } = ask('/kingdom/profile/other/history', { kingdomId: leader._id });
    assert.deepEqual(history.power, { total: leader.value });
  }
  assert.equal(ask('/kingdom/profile/other', { kingdomId: 'nobody' }), 'no_from_kingdom');
  const { power } = ask('/kingdom/profile/my/history').history;
  assert.ok(power.troops > 0 && power.building + power.research + power.troops === power.total);
});

test('a coupon pays once', t => {
  const { kingdom, ask } = guest(t);
  const claim = coupon => ask('/kingdom/coupon/claim', { coupon });
  assert.equal(claim('constructor'), 'invalid_coupon');
  assert.deepEqual(claim('welcome ').gainItems[0], { code: ResourceCode.crystal, amount: 100 });
  assert.equal(kingdom.crystal, 600);
  assert.equal(claim('WELCOME'), 'used_coupon');
});

test('a guest account can be linked to another login, or deleted', t => {
  const { game, kingdom, ask } = guest(t);
  game.addUserWithKingdom('google', 'taken').agree = true; // has accepted the terms, so the kingdom is in use
  assert.equal(ask('/auth/link', { authType: 'google', token: 'taken' }), 'duplicated_userKey');
  for (const turn of ['first', 'again'])
    assert.equal(ask('/auth/link', { authType: 'google', token: 'mine' }).user?.userKey, 'mine', turn);
  assert.equal(game.findUser('google', 'mine').kingdom, kingdom);
  const { land } = kingdom.world;
  assert.ok(land.object(`fo-${kingdom._id}`));
  const field = [...land.objects.values()].find(
    ({ code, occupied }) => code === FoCode.mine_food && !occupied?.id,
  );
  const { mo } = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: [{ code: TroopCode.militia, amount: 50 }],
  });
  startGathering(land.marchControl, mo);
  assert.equal(field.occupied.id, kingdom._id);
  assert.equal(ask('/auth/delete').result, true);
  assert.equal(game.findUser('google', 'mine'), undefined);
  assert.equal(field.occupied?.id, undefined, 'others may gather there');
  kingdom.world.refreshCastle(kingdom); // a construction was still running
  assert.equal(kingdom.world.land.object(`fo-${kingdom._id}`), undefined);
  const open = ['/auth/check/version', '/auth/login', '/auth/join', '/auth/connect'];
  for (const path of game.rules.keys()) if (!open.includes(path)) assert.equal(ask(path), 'no_auth', path);
  assert.equal(ask('/auth/connect'), 'not_connected');
});

test('the old session stays valid while replies with the new token are lost', t => {
  const { game, kingdom, token, ask } = guest(t);
  const [lost, heard] = [1, 2].map(() => ask('/auth/connect').token);
  const play = (...tokens) =>
    tokens.map(one => {
      try {
        return game.handleRequest('/kingdom/profile/my', {}, one).result;
      } catch ({ reply }) {
        return reply.err.code;
      }
    });
  assert.deepEqual(play(lost, token, heard, token), ['no_auth', true, true, 'no_auth']);
  const next = game.handleRequest('/auth/connect', {}, heard).token;
  game.replaceSession(kingdom.user); // on another device
  assert.deepEqual(play(heard, next), ['no_auth', 'no_auth']);
});

test('a guest login tells that its kingdom was linked to another one', t => {
  const { game, ask } = guest(t);
  const come = () => {
    try {
      return game.handleRequest('/auth/login', { authType: 'guest', userKey: 'one' });
    } catch ({ reply }) {
      return reply.err;
    }
  };
  assert.equal(ask('/auth/link', { authType: 'google', token: 'mine' }).result, true);
  assert.deepEqual(come(), { code: 'other_login', authType: 'google' });
  const address = { authType: 'email', email: 'a@b.c', password: 'secret12' };
  assert.equal(ask('/auth/join', address), 'other_login', 'and no kingdom is made for the address');
  assert.equal(ask('/auth/link', { authType: 'facebook', token: 'mine' }), 'other_login');
  assert.equal(game.users.length, 1);
  assert.equal(ask('/auth/delete').result, true);
  assert.equal(come().joined, true);
});

test('linking a guest account to an email address can be repeated', t => {
  const { game, kingdom, ask } = guest(t);
  game.addUserWithKingdom('email', 'taken@b.c');
  assert.equal(
    ask('/auth/join', { authType: 'email', email: 'taken@b.c', password: 'secret12' }),
    'duplicated_userKey',
  );
  const own = { authType: 'email', email: 'a@b.c', password: 'secret12' };
  for (const turn of ['first', 'again']) {
    const { user, joined } = ask('/auth/join', own);
    assert.deepEqual([user.authType, user.userKey, joined], ['email', 'a@b.c', false], turn);
  }
  assert.equal(ask('/auth/join', { ...own, password: 'another1' }), 'duplicated_userKey');
  assert.equal(game.findUser('email', 'a@b.c').kingdom, kingdom);
  for (const email of ['a@b.c', 'A@b.c ']) assert.ok(ask('/auth/login', { ...own, email }).token, email);
});
