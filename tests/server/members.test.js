'use strict';
// Gifts, help, invitations and applications in alliances.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const {
  MailType,
  BuildingCode,
  AllyGiftCode,
  ReddotIdx,
  MemberRank,
  AllowType,
  MarchType,
} = require('../../server/content/codes');
const { shareOrReturnHuntReward } = require('../../server/alliance/gifts');
const { lastSeen } = require('../../server/state/last_seen');
const { findRow } = require('../../server/state/tables');

function member(t) {
  const playing = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = playing.kingdom;
  const alliance = world.findOpenAlliance();
  world.joinAlliance(playing.kingdom, alliance._id);
  return { ...playing, world, alliance, gifts: () => playing.ask('/alliance/gift/list').gifts };
}

test('members send gifts, which develop the alliance, and rejoining brings no new ones', t => {
  const { kingdom, ask, advance, world, alliance, gifts } = member(t);
  const GIFTS = 9;
  assert.ok(kingdom.reddots[GIFTS], 'a newcomer sees that some wait');
  const [first] = gifts();
  const { exp, level } = alliance;
  assert.equal(ask('/alliance/gift/claim', { giftId: first._id }).gift.claimed, true);
  assert.equal(
    ask('/alliance/gift/claim', { giftId: first._id }),
    'claimed',
    'another device had it open, too',
  );
  assert.equal(alliance.exp - exp, 100);
  ask('/alliance/leave');
  ask('/alliance/join', { allianceId: alliance._id });
  assert.deepEqual(
    gifts().map(({ claimed }) => claimed),
    [true, false, false, false, false],
  );
  ask('/alliance/leave');
  const other = [...world.alliances.values()].find(
    one => one !== alliance && one.allowType === AllowType.always,
  );
  ask('/alliance/join', { allianceId: other._id });
  assert.deepEqual(gifts(), []);
  advance(3 * 3600);
  assert.equal(gifts().length, 3);
  assert.equal(kingdom.reddots[ReddotIdx.alliance_gift], 3);
  other.exp = 5499999;
  other.level = 9;
  ask('/alliance/gift/claim/all');
  assert.deepEqual([other.level, alliance.level], [10, level]);
});

test('the badge counts a gift until it expires', t => {
  const { kingdom, advance } = member(t);
  advance(1800); // other gifts expire at full hours
  shareOrReturnHuntReward(kingdom, AllyGiftCode.dragonLv2);
  advance(86399);
  const waited = kingdom.reddots[ReddotIdx.alliance_gift];
  advance(1);
  assert.equal(kingdom.reddots[ReddotIdx.alliance_gift], waited - 1);
});

test('another alliance invites a player who has left one', t => {
  const { ask, alliance } = member(t);
  ask('/alliance/leave');
  const { alliance: calls } = ask('/alliance/recommend');
  assert.ok(calls);
  assert.notEqual(calls._id, alliance._id);
});

test('gifts keep coming after claimed and expired ones', t => {
  const { game, kingdom, ask, advance, gifts, alliance } = member(t);
  const open = () =>
    gifts().filter(({ claimed, expireTime }) => !claimed && Date.parse(expireTime) > game.now());
  const kinds = new Set();
  for (let hour = 0; hour < 40; hour++) {
    ask('/alliance/gift/claim/all');
    advance(3600);
    assert.equal(open().length, 1);
    kinds.add(open()[0].item.code);
  }
  const { dragonLv1, dragonLv2, bronze } = AllyGiftCode;
  assert.deepEqual([...kinds].sort(), [bronze, dragonLv1, dragonLv2], 'friends buy something, too');
  advance(4 * 86400);
  assert.ok(open().length > 20);
  assert.equal(gifts().length, 30);
  ask('/alliance/leave');
  kingdom.world.removeEmptyAlliance(alliance);
  advance(3600);
  assert.ok(![...game.timers].some(({ args }) => args.includes(alliance)), 'nobody brings gifts from there');
});

test('changing alliances brings no more gifts than staying', t => {
  const { ask, advance, world, gifts } = member(t);
  const open = [...world.alliances.values()].filter(
    one => one.allowType === AllowType.always && !world.isFull(one),
  );
  const hour = last =>
    open.slice(0, 6).reduce((sum, { _id: allianceId }, i) => {
      ask('/alliance/leave');
      ask('/alliance/join', { allianceId });
      const before = gifts().length;
      advance(i < 5 ? 600 : last);
      return sum + gifts().length - before;
    }, 0);
  hour(300); // until the next gift is due
  assert.deepEqual([hour(600), hour(600)], [1, 1]);
});

test('a new alliance has no medals, even if its founder comes from an old one', t => {
  const { ask, world, kingdom } = member(t);
  ask('/alliance/leave');
  ask('/alliance/create', { tag: 'NEWS', name: 'Newcomers' });
  world.joinAlliance(
    [...world.neighbours.values()].find(one => !one.allianceId),
    kingdom.allianceId,
  );
  assert.equal(ask('/alliance/medal/list').medal, 0);
});

test('an invitation comes by mail and can be accepted or declined', t => {
  const { game, kingdom, ask, alliance } = member(t);
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(friend.user);
  const answer = what =>
    game.handleRequest(
      `/alliance/invite/${what}`,
      { allianceId: alliance._id, mailId: friend.mails[0]?._id || '' },
      token,
    );
  kingdom.rank = MemberRank.rank_4;
  assert.throws(() => answer('accept'));
  game.handleRequest('/kingdom/block', { targetKingdomId: kingdom._id }, token);
  ask('/alliance/invite', { kingdomId: friend._id });
  assert.deepEqual(friend.mails, [], 'whom he has blocked invites in vain');
  game.handleRequest('/kingdom/block', { targetKingdomId: kingdom._id }, token);
  ask('/alliance/invite', { kingdomId: friend._id });
  assert.equal(friend.mails[0].subject.tag, alliance.tag);
  const invited = () => ask('/alliance/invite/search', { name: friend.name }).targetKingdom.invited;
  const { targetKingdom } = ask('/alliance/invite/search', { name: kingdom.name.slice(0, -1) });
  assert.equal(targetKingdom?._id, friend._id, 'and not who is in the alliance already');
  const taken = [...kingdom.world.neighbours.values()].find(({ allianceId }) => allianceId);
  assert.equal(
    ask('/alliance/invite/search', { name: taken.name }).targetKingdom,
    undefined,
    'nor in another',
  );
  kingdom.world.playersAndNeighbours()[0].name = `${friend.name} the Elder`; // a similar name must not match
  assert.equal(invited(), true);
  game.handleRequest('/mail/delete', { mailIds: [friend.mails[0]._id] }, token);
  assert.deepEqual([invited(), friend.mails], [true, []], 'he has thrown it away, and can come all the same');
  ask('/alliance/invite', { kingdomId: friend._id });
  ask('/alliance/invite', { kingdomId: friend._id });
  assert.equal(friend.mails.length, 1, 'one letter is enough');
  assert.equal(answer('deny').result, true);
  assert.throws(() => answer('accept'), 'he has said no');
  assert.equal(friend.mails[0].param[0].status, 2, 'and reads so later');
  ask('/alliance/invite', { kingdomId: friend._id });
  ask('/alliance/invite/cancel', { kingdomId: friend._id });
  assert.deepEqual(
    friend.mails.filter(({ type }) => type === MailType.alliance_invite).map(({ param }) => param[0].status),
    [2],
    'only what he has answered stays',
  );
  ask('/alliance/invite', { kingdomId: friend._id });
  assert.equal(answer('accept').alliance._id, alliance._id);
  assert.equal(friend.allianceId, alliance._id);
  assert.equal(ask('/alliance/invite/search', { name: friend.name }).targetKingdom, undefined);

  // An unused invitation doesn't let a dismissed member return.
  game.handleRequest('/alliance/leave', {}, token);
  ask('/alliance/invite', { kingdomId: friend._id });
  game.handleRequest('/alliance/join', { allianceId: alliance._id }, token);
  ask('/alliance/member/disband', { memberKingdomId: friend._id });
  assert.throws(() => answer('accept'));
  assert.equal(friend.mails[0].subject.subject, `Your alliance: ${alliance.name}`, 'he reads it later, too');
});

test('an invitation stays valid after its mail was deleted, until it is withdrawn', t => {
  const { game, kingdom, ask } = guest(t);
  ask('/alliance/create', { tag: 'TWO!', name: 'Players', option: { allowType: AllowType.request } });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(friend.user);
  const theirs = (path, json) => game.handleRequest(path, json, token);
  const { allianceId } = kingdom;
  const first = () => theirs('/alliance/search', { keyword: '' }).alliances[0]._id;
  for (const isTakenBack of [true, false]) {
    ask('/alliance/invite', { kingdomId: friend._id });
    theirs('/mail/delete', { mailIds: friend.mails.map(({ _id }) => _id) });
    assert.equal(first(), allianceId, 'he finds it at once');
    if (isTakenBack) {
      ask('/alliance/invite', { kingdomId: friend._id });
      ask('/alliance/invite/cancel', { kingdomId: friend._id });
    }
    const { alliance } = theirs('/alliance/join', { allianceId });
    assert.equal(alliance?._id, isTakenBack ? undefined : allianceId);
  }
});

test('a neighbour who writes, chats or returns home counts as online', t => {
  const { game, kingdom, ask, advance, alliance, world } = member(t);
  const seen = () => {
    const [{ logined, lastLogined }] = ask('/alliance/members/list')
      .members.flatMap(({ members }) => members)
      .filter(({ kingdomId }) => kingdomId === leader._id);
    return [logined, Math.round((game.now() - Date.parse(lastLogined)) / 900000)];
  };
  const leader = world.leaderOf(alliance._id);
  const { marchControl } = kingdom.land;
  leader.lastActive = 0; // a gift has set it before
  const [, quarters] = seen();
  assert.ok(quarters > 96);
  for (const deed of [
    () => game.chat.addLine(leader, `a${alliance._id}`, 'Good evening!'),
    () => ask('/mail/send', { toIds: leader._id, subject: 'Hello' }),
    () =>
      marchControl.returnHome(
        marchControl.sendMarch(leader, {
          marchType: MarchType.support,
          target: [...kingdom.land.objects.values()][0],
        }),
      ),
  ]) {
    deed();
    advance(60);
    assert.deepEqual(seen(), [true, 0], `${deed}`);
    advance(900);
    assert.deepEqual(seen(), [false, 1]);
  }
});

test('a neighbour who votes, sends gifts or joins counts as online', t => {
  const { kingdom, world, ask, advance, gifts, game } = member(t);
  const loner = [...world.neighbours.values()].find(
    one => !one.allianceId && game.now() - lastSeen(game, one) > 86400000,
  );
  kingdom.rank = MemberRank.rank_4;
  ask('/alliance/invite', { kingdomId: loner._id });
  advance(90);
  assert.ok(game.now() - lastSeen(game, loner) < 60000);
  advance(3600);
  const [{ fromName }] = gifts();
  const { polls } = ask('/alliance/poll/list');
  const friends = ask('/alliance/members/list').members.flatMap(({ members }) => members);
  const seen = new Map(friends.map(({ name, lastLogined }) => [name, Date.parse(lastLogined)]));
  assert.ok(game.now() - seen.get(fromName) < 3600000);
  for (const { registered, options } of polls)
    for (const { name } of options.flatMap(({ members }) => members))
      assert.ok(seen.get(name) >= Date.parse(registered), name);
});

test('the number of helpers never exceeds the number of members', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = kingdom;
  ask('/alliance/create', { tag: 'FOUR', name: 'Friends' });
  for (const one of [...world.neighbours.values()].filter(({ allianceId }) => !allianceId).slice(0, 3))
    world.joinAlliance(one, kingdom.allianceId);
  kingdom.startTask(1, 90000, { position: 1 });
  const calls = [];
  for (let quarter = 0; quarter < 20; quarter++) {
    const { myTasks, otherTasks } = ask('/alliance/help/list');
    calls.push(...myTasks, ...otherTasks);
    advance(900);
  }
  assert.ok(calls.length > 30);
  for (const { numHelp, maxHelp, kingdomId } of calls) {
    assert.equal(maxHelp, 3);
    assert.ok(numHelp <= (kingdomId === kingdom._id ? 3 : 2), `${numHelp}`);
  }
});

test('a player accepts an applicant and helps with his construction', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  const { token } = game.replaceSession(friend.user);
  const theirs = (path, json) => game.handleRequest(path, json, token);
  const { alliance } = ask('/alliance/create', {
    tag: 'TWO!',
    name: 'Players',
    option: { allowType: AllowType.request },
  });
  const requests = () => ask('/alliance/request/list').requestList.length;
  const before = requests();
  ask('/alliance/welcome/edit', { welcome: 'Bring bread!' });
  ask('/alliance/change/nft', { nftIndex: 1 });
  theirs('/alliance/join', { allianceId: alliance._id });
  assert.deepEqual(
    [requests(), kingdom.reddots[ReddotIdx.alliance_request], friend.allianceId],
    [before + 1, before + 1, ''],
  );
  const { push } = friend;
  const heard = [];
  friend.push = event => heard.push(event);
  ask('/alliance/request/accept', { kingdomId: friend._id });
  friend.push = push;
  assert.ok(heard.includes('/alliance/member/new'));
  assert.equal(friend.allianceId, alliance._id);
  assert.equal(friend.mails[0].content, 'Bring bread!');

  // Portraits of the chosen collection give all members a bonus.
  const might = friend.boosted([67], 100);
  kingdom.user.publicKey = '0x1';
  ask('/kingdom/profile/change/face', { faceCode: 1000002 });
  assert.deepEqual(ask('/alliance/info/my').alliance.nft, { index: 1, num: 1 });
  assert.equal(friend.boosted([67], 100), might + 1);

  const { newTask } = theirs('/kingdom/building/build', { position: 101, buildingCode: BuildingCode.farm });
  const end = Date.parse(newTask.expectedEnded);
  assert.equal(kingdom.reddots[ReddotIdx.alliance_help], 1);
  assert.deepEqual(ask('/alliance/help/all').otherTasks, []);
  assert.ok(Date.parse(newTask.expectedEnded) < end);
  assert.equal(theirs('/alliance/help/list').myTasks[0].numHelp, 1);

  advance(3600);
  const more = theirs('/kingdom/building/build', { position: 102, buildingCode: BuildingCode.farm }).newTask;
  assert.equal(kingdom.reddots[ReddotIdx.alliance_help], 1);
  advance(more.time);
  assert.equal(kingdom.reddots[ReddotIdx.alliance_help], 0, 'he needs no help any more');

  theirs('/kingdom/building/build', { position: 103, buildingCode: BuildingCode.farm });
  theirs('/alliance/leave');
  assert.equal(kingdom.reddots[ReddotIdx.alliance_help], 0, 'he asks others now');
  kingdom.world.joinAlliance(friend, alliance._id);
  assert.equal(kingdom.reddots[ReddotIdx.alliance_help], 1, 'he is back, and still builds');
});

test('joining an alliance withdraws all other applications', t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = kingdom;
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  ask('/alliance/create', { tag: 'TWO!', name: 'Players', option: { allowType: AllowType.request } });
  const { token } = game.replaceSession(friend.user);
  const theirs = (path, json) => game.handleRequest(path, json, token);
  const isWaiting = () => ask('/alliance/request/list').requestList.some(({ _id }) => _id === friend._id);
  const choosy = [...world.alliances.values()].find(
    one => one.allowType === AllowType.request && one._id !== kingdom.allianceId && !world.isFull(one),
  );
  theirs('/alliance/join', { allianceId: kingdom.allianceId });
  theirs('/alliance/join', { allianceId: choosy._id });
  assert.equal(isWaiting(), true);
  theirs('/alliance/join', { allianceId: world.findOpenAlliance()._id });
  theirs('/alliance/leave');
  advance(120);
  assert.deepEqual([isWaiting(), friend.allianceId], [false, '']);
  theirs('/alliance/join', { allianceId: choosy._id });
  advance(120);
  assert.equal(friend.allianceId, choosy._id);
});

test('buying a package sends one gift to each other member', t => {
  const { game, kingdom, ask, alliance, gifts } = member(t);
  const [friend, stranger] = ['two', 'three'].map(name => game.addUserWithKingdom('guest', name));
  const chests = user => game.handleRequest('/alliance/gift/list', {}, game.replaceSession(user).token).gifts;
  kingdom.world.joinAlliance(friend.kingdom, alliance._id);
  kingdom.world.joinAlliance(
    stranger.kingdom,
    [...kingdom.world.alliances.keys()].find(id => id !== alliance._id),
  );
  const own = gifts().length;
  const { sku, costCode } = ask('/pkg/list', { pkgType: 9 }).pkgs[0].package;
  ask('/pkg/purchase/consume', { sku, costCode, token: 'paid' });
  ask('/kingdom/profile/change/name', { name: 'Roland' });
  assert.equal(chests(friend)[0].fromName, 'Roland', 'as he is called now');
  assert.notEqual(chests(stranger)[0].fromName, kingdom.name);
  assert.equal(gifts().length, own);
  const dear = ask('/pkg/list', { pkgType: 9 }).pkgs.find(
    ({ package: { costCode } }) => costCode > 3,
  ).package;
  ask('/pkg/purchase/consume', { sku: dear.sku, costCode: dear.costCode, token: 'more' });
  assert.deepEqual(
    chests(friend)
      .slice(0, 2)
      .map(({ item }) => item.code),
    [AllyGiftCode.gold, AllyGiftCode.bronze],
    'a better one for a dearer package',
  );
  const { token } = game.replaceSession(friend);
  const [great, large] = game.handleRequest('/alliance/gift/list', {}, token).gifts;
  const worth = ({ _id: giftId }) => {
    const before = alliance.exp;
    game.handleRequest('/alliance/gift/claim', { giftId }, token);
    return alliance.exp - before;
  };
  assert.deepEqual([worth(great), worth(large)], [900, 300]);
});

test('help shortens a task up to ten times, and earns limited points a day', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = kingdom;
  ask('/alliance/create', { tag: 'HELP', name: 'Helpers' });
  const loners = [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
  for (const one of loners.slice(0, 15)) world.joinAlliance(one, kingdom.allianceId);
  const { _id, time } = kingdom.startTask(1, 90000, { position: 1 });
  advance(3600);
  const { numHelp, totalReductTime } = ask('/alliance/help/list').myTasks.find(one => one._id === _id);
  assert.deepEqual([numHelp, totalReductTime], [10, time / 10], 'by a hundredth each time');
  const points = [1, 2].map(() => {
    const { length } = ask('/alliance/help/list').otherTasks;
    const { todayHP } = ask('/alliance/help/all');
    advance(900);
    return todayHP / length;
  });
  assert.equal(points[0], 10);
  for (let i = 0; i < 30; i++, advance(900)) ask('/alliance/help/all');
  assert.equal(ask('/alliance/help/list').todayHP, 2000);
  assert.equal(kingdom.alliancePoint, 2000, 'for the shop');
});

test('the best member of the week changes', t => {
  const { kingdom, ask, advance } = member(t); // a Friday
  const points = () =>
    ask('/alliance/ranking/list', { type: 'help' }).ranking.map(({ _id, point }) => [_id, point]);
  const own = () => new Map(points()).get(kingdom._id);
  kingdom.countAction('help', 1e6);
  assert.deepEqual(points()[0], [kingdom._id, 1e6]);
  advance((Date.parse(ask('/alliance/ranking/dashboard').expired) - kingdom.game.now()) / 1000 + 3600);
  assert.equal(own(), 0);
  assert.ok(points()[0][1] < 50, 'nor have the others done much yet');
  kingdom.countAction('help', 3);
  assert.equal(own(), 3);
  kingdom.world.joinAlliance(kingdom, [...kingdom.world.alliances.keys()].at(-1));
  assert.equal(own(), 0, 'what he did for others');
  kingdom.countAction('help', 2);
  assert.equal(own(), 2);
  const { world } = kingdom;
  const loner = [...world.neighbours.values()].find(({ allianceId }) => !allianceId);
  world.joinAlliance(loner, kingdom.allianceId);
  const his = () => new Map(points()).get(loner._id);
  assert.equal(his(), 0, 'a neighbour begins with nothing, too');
  advance(3 * 86400);
  assert.ok(his() > 0);
});

// Players of one alliance, and the pushes that each gets
function circle(t, ...names) {
  const { game, kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { alliance } = ask('/alliance/create', {
    tag: 'RING',
    name: 'Circle',
    option: { allowType: AllowType.request },
  });
  const heard = new Map();
  game.push = (to, channel, event) => heard.set(to, [...(heard.get(to) || []), event]);
  const others = names.map(name => {
    const { user, ...one } = game.addUserWithKingdom('guest', name).kingdom;
    const { token } = game.replaceSession(user);
    return { person: user.kingdom, ask: (path, json) => game.handleRequest(path, json, token) };
  });
  const news = (person, part) => {
    const list = (heard.get(person) || []).filter(event => event.includes(part));
    heard.delete(person);
    return list;
  };
  const join = ({ person }, rank) => kingdom.world.joinAlliance(person, alliance._id, rank);
  return { game, kingdom, ask, alliance: kingdom.world.allianceOf(kingdom), others, news, join };
}

test('members get pushes about a new name, portrait and recommended research', t => {
  const { kingdom, ask, others, join, news } = circle(t, 'two');
  const [{ person: friend }] = others;
  join(others[0], 1);
  kingdom.setCrystal(1000);
  for (const [path, change, event] of [
    ['/kingdom/profile/change/name', { name: 'Midas' }, '/alliance/change'],
    ['/kingdom/profile/change/face', { faceCode: 3 }, '/alliance/change'],
    ['/alliance/research/recommend', { researchCode: 30201001 }, '/alliance/level/update'],
  ]) {
    news(friend, '');
    assert.ok(ask(path, change).result);
    assert.deepEqual(news(friend, '/alliance'), [event], path);
  }
});

test("portraits of the alliance's collection give a bonus while their owners are members", t => {
  const { kingdom, ask, others, join } = circle(t, 'two');
  const [{ person: friend }] = others;
  ask('/alliance/change/nft', { nftIndex: 1 });
  friend.faceCode = 1000002;
  const might = () => kingdom.boosted([67], 100);
  const alone = might();
  join(others[0], 1);
  assert.equal(might(), alone + 1);
  kingdom.world.leaveAlliance(friend);
  assert.equal(might(), alone);
});

test('only ranks that can accept applicants see their number', t => {
  const { kingdom, ask, others, join } = circle(t, 'two', 'three', 'four', 'five');
  const [officer, member, ...applicants] = others;
  join(officer, 4);
  join(member, 3);
  const dots = () =>
    [kingdom, officer.person, member.person].map(({ reddots }) => reddots[ReddotIdx.alliance_request]);
  ask('/alliance/request/list');
  const [before] = dots();
  for (const one of applicants) one.ask('/alliance/join', { allianceId: kingdom.allianceId });
  assert.deepEqual(dots(), [before + 2, before + 2, 0]);
  officer.ask('/alliance/request/deny', { kingdomId: applicants[0].person._id });
  assert.deepEqual(dots(), [before + 1, before + 1, 0]);
  const rank = ({ person }, to) => ask('/alliance/member/rank', { memberKingdomId: person._id, rank: to });
  rank(officer, 3);
  rank(member, 4);
  assert.deepEqual(dots(), [before + 1, 0, before + 1]);
  applicants[1].ask('/alliance/create', { tag: 'ELSE', name: 'Elsewhere' });
  assert.deepEqual(dots(), [before, 0, before], 'he has found another one');
});

test('a refused applicant gets a mail, also from full alliances of neighbours', t => {
  const { game, kingdom, ask, others } = circle(t, 'two');
  const [{ person, ask: his }] = others;
  his('/alliance/join', { allianceId: kingdom.allianceId });
  ask('/alliance/request/deny', { kingdomId: person._id });
  assert.deepEqual([person.mails.length, person.mails[0].subject.subject], [1, 'Your application: Circle']);
  const strict = [...kingdom.world.alliances.values()].find(
    ({ allowType }) => allowType === AllowType.request,
  );
  his('/alliance/join', { allianceId: strict._id });
  t.mock.method(kingdom.world, 'isFull', () => true);
  game.runUntil(game.clock + 61000);
  assert.deepEqual([person.mails.length, person.mails[0].subject.subject.includes(strict.name)], [2, true]);
  his('/alliance/join', { allianceId: kingdom.allianceId });
  ask('/alliance/leave');
  assert.match(person.mails[0].content, /^Circle has ended/);
});

test('members get pushes when somebody leaves for good, and about the new leader', t => {
  const { ask, others, news, join } = circle(t, 'two', 'three');
  const [heir, friend] = others;
  join(heir, 4);
  join(friend, 1);
  for (const { person } of others) news(person, '');
  ask('/auth/delete');
  assert.equal(heir.person.rank, 99);
  for (const { person } of others)
    assert.deepEqual(news(person, '/alliance/'), ['/alliance/member/leave', '/alliance/rank/leader']);
});

test("a new alliance is announced in the world's chat", t => {
  const { others, news } = circle(t, 'two', 'three', 'four');
  const [founder, neighbour, stranger] = others;
  stranger.person.worldId = 3;
  founder.ask('/alliance/create', { tag: 'BORN', name: 'Newborn' });
  assert.deepEqual(
    [founder, neighbour, stranger].map(({ person }) => news(person, '/alliance/new')),
    [[], ['/alliance/new'], []],
  );
});

test('dissolving an alliance ends its polls and applications', t => {
  const { kingdom, ask, others } = circle(t, 'two', 'three');
  const [invited, applicant] = others;
  ask('/alliance/invite', { kingdomId: invited.person._id });
  applicant.ask('/alliance/join', { allianceId: kingdom.allianceId });
  assert.equal(invited.person.mails.length, 1);
  ask('/alliance/leave');
  assert.deepEqual([invited.person.mails, invited.person.invitedBy], [[], []]);
  assert.deepEqual([applicant.person.mails.length, applicant.person.applications], [1, []]);
});

test('founding and renaming an alliance have the same rules for tags and names', t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const [other] = kingdom.world.alliances.values();
  const wrong = [
    [{ tag: 'A_B1' }, 'invalid_tag'],
    [{ tag: 'ABCDE' }, 'invalid_tag'],
    [{ tag: other.tag }, 'duplicated_tag'],
    [{ tag: other.tag.toLowerCase() }, 'duplicated_tag'],
    [{ name: 'Under_score' }, 'invalid_name'],
    [{ name: 'Four' }, 'invalid_name'],
    [{ name: other.name }, 'duplicated_name'],
    [{ name: other.name.toLowerCase() }, 'duplicated_name'],
  ];
  const right = { tag: 'A!B1', name: 'Right&Proper' };
  const found = part => ask('/alliance/create', { ...right, ...part });
  const change = part => ask(`/alliance/change/${Object.keys(part)[0]}`, part);
  for (const answer of [found, change]) {
    assert.deepEqual(
      wrong.map(([part]) => answer(part)),
      wrong.map(([, refusal]) => refusal),
    );
    if (answer === found) assert.ok(found({}).alliance);
  }
});

test('neighbours help and request help while a player is in another window', t => {
  const { game, kingdom, ask, advance } = member(t);
  game.isQuiet = true;
  game.isConnected = () => true;
  ask('/kingdom/enter');
  kingdom.buildingAt(1).level = 10;
  kingdom.buildings.push(kingdom.newBuildingRecord(101, BuildingCode.farm, 8));
  kingdom.resources = Array(4).fill(1e6);
  const { newTask } = ask('/kingdom/building/upgrade', { position: 101 });
  const end = Date.parse(newTask.expectedEnded);
  advance(60);
  assert.ok(end - Date.parse(newTask.expectedEnded) >= 3 * 60000, 'a minute each');
  ask('/alliance/help/all');
  assert.equal(kingdom.reddots[ReddotIdx.alliance_help], 0);
  for (let i = 0; i < 4; i++, advance(240)) ask('/quest/list'); // neighbours request help every quarter of an hour
  assert.ok(kingdom.reddots[ReddotIdx.alliance_help]);
});

test("a neighbour who leads builds missing buildings from the alliance's resources", t => {
  const { game, ask, advance } = member(t);
  game.isConnected = () => true;
  ask('/kingdom/enter');
  const look = () => ask('/alliance/building/list');
  const rich = look();
  assert.ok(rich.buildings.some(({ building }) => !building));
  for (let i = 0; i < 90; i++, advance(240)) ask('/quest/list'); // the neighbour builds at random times
  assert.ok(look().buildings.every(({ building }) => building));
  assert.ok(look().alliance_resources[0] < rich.alliance_resources[0]);
});

test('neighbours request help only for existing levels', t => {
  const { ask, alliance, advance } = member(t);
  for (const one of alliance.members) if (one.isNeighbour) one.level = 25;
  const wishes = new Set();
  for (let i = 0; i < 12; i++) {
    for (const { param } of ask('/alliance/help/list').otherTasks)
      if (param.researchCode) wishes.add(`${param.researchCode}/${param.level}`);
    advance(900);
  }
  assert.ok(wishes.size);
  for (const wish of wishes) assert.ok(findRow('research', ...wish.split('/').map(Number)), wish);
});
