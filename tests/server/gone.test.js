'use strict';
// Players who delete their account or move to another world.
const test = require('node:test');
const assert = require('node:assert/strict');
const { ItemCode, BuildingCode, MarchType, TroopCode, AllowType } = require('../../server/content/codes');
const { sendVisitor } = require('../../server/march/visitors');
const guest = require('./guest');
const { handleSigningChoice } = require('../../server/chain/chain');
const { resetPasswordAndLogOut } = require('../../server/profile/accounts');

const DAY = 24 * 3600;
const CLOCK = { clock: '2026-05-01T12:00:00Z' };

function other(game, name) {
  const user = game.addUserWithKingdom('guest', name);
  const { token } = game.replaceSession(user);
  return { kingdom: user.kingdom, ask: (path, json = {}) => game.handleRequest(path, json, token) };
}

test('deleting an account cancels everything that still refers to the player', t => {
  const { game, kingdom, land, ask, advance } = guest(t, CLOCK);
  const friend = other(game, 'friend');
  ask('/kingdom/enter');
  friend.ask('/kingdom/enter');
  kingdom.give(ItemCode.kingdom_shield_8h, 1);
  ask('/item/use', { code: ItemCode.kingdom_shield_8h, amount: 1 });
  ask('/kingdom/building/build', { position: 103, buildingCode: BuildingCode.farm });
  ask('/alliance/create', { tag: 'GONE', name: 'Travellers' });
  kingdom.world.joinAlliance(friend.kingdom, kingdom.allianceId);
  const { mo } = friend.ask('/field/march/start', {
    toLoc: kingdom.loc,
    marchType: MarchType.support,
    marchTroops: [{ code: TroopCode.militia, amount: 50 }],
  });
  land.marchControl.endStage(mo);
  assert.equal(kingdom.supports.length, 1);
  assert.ok(sendVisitor(kingdom, MarchType.battle));
  kingdom.world.reign.giveTitle(105, kingdom);
  const { verifyId } = ask('/auth/wallet/verify', { wallet: 'metamask' });
  assert.equal(ask('/auth/delete').result, true);
  assert.equal(handleSigningChoice(game, verifyId, 'sign'), undefined, 'his wallet can sign nothing more');
  advance(2 * DAY);
  assert.equal(friend.kingdom.homeCount(TroopCode.militia), friend.kingdom.troops.get(TroopCode.militia));
  assert.equal(friend.ask('/alliance/info/my').alliance.numMembers, 1);
  assert.ok(!friend.ask('/shrine/title').titles.some(({ kingdom: one }) => one?._id === kingdom._id));
});

test('no login opens a deleted account', t => {
  const { game, ask } = guest(t);
  const own = { authType: 'email', email: 'a@b.c', password: 'secret12' };
  assert.ok(ask('/auth/join', own).user);
  assert.equal(ask('/auth/delete').result, true);
  for (const email of [own.email, 'null', 'undefined', ''])
    assert.equal(ask('/auth/login', { ...own, email }), 'password_not_correct', email);
  assert.throws(() => resetPasswordAndLogOut(game, 'null', 'another1'), { message: 'no_account' });
});

test('an interrupted change of the login leaves the current kingdom accessible', t => {
  const { game, kingdom, ask } = guest(t);
  const google = { authType: 'google', token: 'anna' };
  const mail = { authType: 'email', email: 'a@b.c', password: 'secret12' };
  const login = json => game.handleRequest('/auth/login', json);
  ask('/kingdom/enter');
  login(google); // without accepting the terms
  game.handleRequest('/auth/join', mail);
  assert.equal(ask('/auth/join', { ...mail, password: 'guessed12' }), 'duplicated_userKey');
  assert.equal(ask('/auth/link', google).user.authType, 'google');
  assert.equal(game.findUser('google', 'anna').kingdom, kingdom);

  const other = game.addUserWithKingdom('guest', 'other');
  const { token } = game.replaceSession(other);
  game.handleRequest('/kingdom/enter', {}, token);
  assert.throws(() => game.handleRequest('/auth/link', google, token), { message: 'duplicated_userKey' });
  assert.equal(game.handleRequest('/auth/join', mail, token).user.userKey, 'a@b.c');
  assert.equal(game.users.filter(({ userKey }) => userKey).length, 2);
});

test('applications in a former world are refused', t => {
  for (const leader of ['player', 'neighbour']) {
    const { game, kingdom, ask, advance } = guest(t, CLOCK);
    const founder = other(game, 'founder');
    const { alliance } = founder.ask('/alliance/create', { tag: 'SLOW', name: 'Thinkers' });
    const careful = leader === 'player' ? alliance : [...kingdom.world.alliances.values()][0];
    kingdom.world.alliances.get(careful._id).allowType = AllowType.request;
    assert.equal(ask('/alliance/join', { allianceId: careful._id }).result, true);
    kingdom.give(ItemCode.continent_teleport, 1);
    assert.ok(ask('/kingdom/world/change', { worldId: 2 }).fo);
    if (leader === 'player') {
      assert.deepEqual(
        founder.ask('/alliance/request/list').requestList.filter(({ _id }) => _id === kingdom._id),
        [],
      );
      assert.throws(() => founder.ask('/alliance/invite', { kingdomId: kingdom._id }), {
        message: 'lives_elsewhere',
      });
    }
    advance(DAY / 24);
    assert.ok(!kingdom.allianceId, leader);
    assert.ok(ask('/kingdom/enter').kingdom, leader);
  }
});
