'use strict';
// Ranks, polls, medals and battles of an alliance.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  FoCode,
  MarchType,
  MailType,
  ReddotIdx,
  MemberRank,
  MarchState,
} = require('../../server/content/codes');
const guest = require('./guest');
const { callHook } = require('../../server/testing/test_hooks');
const { tables } = require('../../server/state/tables');
const { phrase } = require('../../server/services/texts');

function seated(t, seat) {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  callHook(game, 'alliance', seat);
  const rank = number =>
    kingdom.world.allianceOf(kingdom).members.find(one => one.rank === number && one !== kingdom);
  return { game, kingdom, ask, rank, advance };
}

test('each rank has the rights that the tables give it', t => {
  const { ask, rank } = seated(t, { rank: MemberRank.rank_4 });
  const appoint = (person, to) => ask('/alliance/member/rank', { memberKingdomId: person._id, rank: to });
  const dismiss = person => ask('/alliance/member/disband', { memberKingdomId: person._id });
  const leader = rank(99);
  const officer = rank(4);
  const second = rank(2);
  assert.equal(appoint(second, 3).result, true);
  assert.equal(second.rank, 3);
  for (const [person, to] of [
    [second, 4],
    [second, 99],
    [officer, 1],
    [leader, 1],
  ])
    assert.equal(appoint(person, to), 'no_auth_for_setlevel');
  assert.equal(dismiss(officer), 'no_auth_for_disband');
  assert.equal(dismiss(leader), 'cannot_disband_leader');
  assert.equal(dismiss(second).result, true);
  assert.equal(second.allianceId, '');
  assert.equal(ask('/alliance/medal/distribute', { members: [] }), 'not_alliance_leader');
});

test('handing over the leadership keeps the limit of officers', t => {
  const { kingdom, ask, rank } = seated(t, { rank: MemberRank.rank_leader });
  const crown = heir =>
    ask('/alliance/member/rank', { memberKingdomId: heir._id, rank: MemberRank.rank_leader });
  const { members } = kingdom.world.allianceOf(kingdom);
  const officers = () => members.filter(one => one.rank === MemberRank.rank_4).length;
  for (const one of members.filter(other => other.rank < MemberRank.rank_4).slice(0, 8 - officers()))
    one.rank = MemberRank.rank_4;
  assert.equal(crown(rank(1)), 'full_rank');
  const heir = rank(4);
  assert.equal(crown(heir).result, true);
  assert.deepEqual([heir.rank, kingdom.rank, officers()], [99, 4, 8]);
});

// Compares the rights that the client shows with those that the server checks.
test('requests are allowed for exactly the ranks that the client shows', t => {
  const { kingdom, ask, rank } = seated(t, { rank: MemberRank.rank_leader });
  const { world } = kingdom;
  const [heir, friend] = [rank(2), rank(1)];
  const fortress = [...world.land.objects.values()].find(({ code }) => code === FoCode.monster_fortress);
  const refusals = [
    'no_alliance_auth',
    'no_auth_for_setlevel',
    'no_auth_for_disband',
    'not_alliance_leader',
    'not_leader',
  ];
  const tries = {
    1: ['/alliance/destroy'],
    2: ['/alliance/member/rank', { memberKingdomId: heir._id, rank: MemberRank.rank_leader }],
    3: ['/alliance/change/name', { name: '' }],
    4: ['/alliance/change/desc', { desc: '' }],
    5: ['/alliance/member/rank', { memberKingdomId: heir._id, rank: MemberRank.rank_1 }],
    6: ['/alliance/member/disband', { memberKingdomId: friend._id }],
    7: ['/alliance/request/accept', { kingdomId: '' }],
    8: ['/alliance/invite', { kingdomId: '' }],
    9: ['/alliance/building/build', { code: 0, loc: kingdom.loc }],
    10: ['/alliance/research/recommend', { researchCode: 0 }],
    11: ['/alliance/medal/distribute', { members: [] }],
    13: ['/field/monsterinvade/start', { fromId: fortress._id, difficulty: 1 }],
    14: ['/alliance/shop/supply', { code: 0, amount: 1 }],
    15: ['/mail/send', { subject: 'All', content: 'Hands!', allianceId: kingdom.allianceId }],
    19: ['/alliance/building/destroy', { buildingId: '' }],
    20: ['/alliance/shrine/support/setleader', { moId: '' }],
  };
  const rights = tables.alliance_auth.filter(({ rank_1: all }) => !all);
  assert.deepEqual(
    rights.map(({ auth }) => String(auth)),
    Object.keys(tries),
  );
  for (const right of rights)
    for (const own of [99, 4, 3, 2, 1]) {
      [kingdom, heir, friend].forEach((one, i) => (one.rank = i ? 0 : own));
      const answer = ask(...tries[right.auth]);
      assert.equal(!refusals.includes(answer), Boolean(right[`rank_${own}`]), `${right.auth} at rank ${own}`);
      world.joinAlliance(friend, kingdom.allianceId);
    }
});

test('any member can create a poll, which takes one vote each until it ends', t => {
  const { kingdom, ask, advance } = seated(t, { rank: MemberRank.rank_1 });
  const poll = { subject: 'Where to?', options: ['North', 'South'], processTime: 28800 };
  const wrong = [
    [{ subject: 'So' }, 'invalid_poll_subject_length'],
    [{ options: ['North'] }, 'invalid_poll_option_num'],
    [{ options: ['North', 'x'] }, 'invalid_poll_content_length'],
    [{ processTime: 5 }, 'invalid_amount'],
  ];
  for (const [change, code] of wrong)
    assert.equal(ask('/alliance/poll/create', { ...poll, ...change }), code);
  ask('/alliance/poll/create', poll);
  const [{ _id, selectedOption }, ...others] = ask('/alliance/poll/list').polls;
  assert.equal(selectedOption, -1);
  assert.deepEqual(
    others.map(({ status }) => status),
    [1, 1, 2],
  );
  const voted = ask('/alliance/poll/vote', { pollId: _id, optionIdx: 1 }).poll;
  assert.deepEqual(
    [voted.selectedOption, voted.options[1].members.some(({ kingdomId }) => kingdomId === kingdom._id)],
    [1, true],
  );
  assert.equal(ask('/alliance/poll/vote', { pollId: _id, optionIdx: 0 }).poll.selectedOption, 1);
  ask('/alliance/poll/create', poll);
  const [late] = ask('/alliance/poll/list').polls;
  const waiting = kingdom.reddots[ReddotIdx.alliance_poll];
  advance(9 * 3600);
  assert.equal(
    kingdom.reddots[ReddotIdx.alliance_poll],
    waiting - 1,
    'nobody is called to a vote that is over',
  );
  assert.equal(ask('/alliance/poll/vote', { pollId: late._id, optionIdx: 0 }), 'poll_over');
  const { poll: over, numMembers } = ask('/alliance/poll', { pollId: _id });
  const votes = over.options.reduce((sum, { numVote }) => sum + numVote, 0);
  assert.ok(over.status === 2 && votes > 3 && votes < numMembers, `${votes} of ${numMembers}`);
});

test('neighbours create a new poll when the last one has ended', t => {
  const { kingdom, ask, advance } = seated(t, { rank: MemberRank.rank_2 });
  const polls = () => ask('/alliance/poll/list').polls.map(one => [one.status, one.selectedOption]);
  assert.equal(polls().length, 3);
  advance(5 * 86400);
  assert.deepEqual(polls(), Array(3).fill([1, -1]));
  assert.equal(kingdom.reddots[ReddotIdx.alliance_poll], 3);
});

test("polls of neighbours are translated, those of players aren't", t => {
  const { game, kingdom, ask } = seated(t, { rank: MemberRank.rank_4 });
  ask('/alliance/poll/create', { subject: 'Where to?', options: ['North', 'South'], processTime: 28800 });
  const friend = game.addUserWithKingdom('guest', 'two').kingdom;
  kingdom.world.joinAlliance(friend, kingdom.allianceId, 1);
  const polls = reader =>
    game
      .handleRequest('/alliance/poll/list', {}, game.replaceSession(reader.user).token)
      .polls.map(({ subject, options: [{ content }] }) => [subject, content]);
  for (const [one, language] of [
    [kingdom, 'de'],
    [friend, 'ja'],
  ]) {
    one.user.language = language;
    assert.deepEqual(polls(one), [
      ['Where to?', 'North'],
      ...['voteOnPlace', 'voteOnHelp', 'voteOnDay'].map(topic =>
        [0, 1].map(number => phrase(language, topic, number)),
      ),
    ]);
  }
});

test('medals are given to members up to the available number', t => {
  const { kingdom, ask, rank } = seated(t, { rank: MemberRank.rank_leader });
  const friend = rank(1);
  const before = friend.medal;
  const { medal } = ask('/alliance/medal/list');
  const give = (...lines) =>
    ask('/alliance/medal/distribute', {
      members: lines.map(([{ _id }, delta]) => ({ kingdomId: _id, delta })),
    });
  assert.equal(give([kingdom, medal], [friend, 1]), 'not_enough_medal');
  assert.equal(give([friend, -5]), 'invalid_amount');
  assert.equal(give([kingdom, 2], [friend, 3]).result, true);
  assert.deepEqual(
    [ask('/kingdom/profile/my').profile.medal, friend.medal, ask('/alliance/medal/list').medal],
    [2, before + 3, medal - 5],
  );
  const [last] = ask('/alliance/medal/history').history;
  assert.deepEqual([last.kingdom.name, last.delta, last.after], [friend.name, 3, before + 3]);
});

test('a neighbour who leads gives some medals each day', t => {
  const { kingdom, ask, advance } = seated(t, { rank: MemberRank.rank_1 });
  assert.equal(kingdom.medal, 0);
  advance(86400);
  ask('/kingdom/enter');
  const { medal } = kingdom;
  assert.ok(medal >= 15);
  const [last] = ask('/alliance/medal/history').history;
  assert.deepEqual([last.kingdom.name, last.delta, last.after], [kingdom.name, medal, medal]);
  ask('/kingdom/enter');
  assert.equal(kingdom.medal, medal, 'once');
  kingdom.world.allianceOf(kingdom).medals = 400000; // possible in older games
  advance(86400);
  ask('/kingdom/enter');
  assert.equal(kingdom.medal, medal + 100, 'few, however many there are');
});

test('the list of battles has one of each kind, and none in a new alliance', t => {
  const { game, ask } = seated(t, { rank: MemberRank.rank_1 });
  const { battles } = ask('/alliance/battle/list/v2');
  const [joinable] = battles;
  for (const aim of ['targetKingdom', 'targetMonster', 'targetShrine', 'targetBuilding'])
    assert.ok(
      battles.some(battle => battle[aim]),
      aim,
    );
  assert.deepEqual(new Set(battles.map(({ marchType }) => marchType)), new Set([2, 5, 6, 9]));
  const { targetBuilding } = battles.find(battle => battle.targetBuilding);
  assert.ok(targetBuilding.building.power > 0, 'as its leader has');
  const { targetShrine } = battles.find(battle => battle.targetShrine);
  assert.equal(targetShrine.fo.code, FoCode.shrine_3, 'a small one, which they can win');
  assert.ok(!targetShrine.siege && targetShrine.power > 0, 'as the guardians of a free one have');
  assert.ok(
    joinable.state === MarchState.rally && joinable.numTroops < joinable.maxTroops && joinable.message,
  );
  const [{ subject, options }] = ask('/alliance/poll/list').polls;
  for (const text of [joinable.message, subject, options[0].content])
    assert.notEqual(ask('/translate/text', { text, target: 'ko' }), 'no_translator', text);
  assert.ok(battles.some(({ numTroops, maxTroops }) => numTroops === maxTroops));
  assert.equal(ask('/alliance/battle/list/v2').battles.length, battles.length);
  const alone = battles.find(
    ({ isRally, marchType, fromAlliance }) =>
      !isRally && marchType === MarchType.battle && fromAlliance._id === joinable.fromAlliance._id,
  );
  assert.equal(
    ask('/alliance/battle/info', { rallyMoId: alone._id }).battle.rallyTroops[0].kingdomId,
    alone.leaderKingdom._id,
  );
  callHook(game, 'alliance', { rank: MemberRank.rank_1, full: false });
  assert.deepEqual(ask('/alliance/battle/list/v2').battles, []);
});

test('rallies of strong neighbours have room for players', t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = kingdom;
  const { _id, members } = world.findOpenAlliance();
  for (const friend of members) friend.army = 1e8;
  world.joinAlliance(kingdom, _id);
  const rallies = ask('/alliance/battle/list/v2').battles.filter(({ message }) => message);
  assert.ok(rallies.length);
  for (const { numTroops, maxTroops } of rallies) assert.ok(maxTroops - numTroops > maxTroops / 10);
});

test('a day of battles destroys no building of an alliance', t => {
  const { game, kingdom, ask, advance } = seated(t, { rank: MemberRank.rank_1 });
  game.isConnected = () => true;
  ask('/kingdom/enter');
  const standing = [...kingdom.land.objects.values()].filter(
    ({ param, occupied }) => param?.building && occupied.allianceId === kingdom.allianceId,
  );
  for (let hours = 0; hours < 12; hours += 1 / 15) {
    kingdom.lastActive = game.now();
    advance(240);
  }
  assert.ok(standing.length);
  for (const { _id } of standing) assert.ok(kingdom.land.object(_id));
});

test("enemies attack a founder's buildings once neighbours guard them, and he gets the report", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { world } = kingdom;
  ask('/alliance/create', { tag: 'RING', name: 'Circle' });
  const loc = world.land.findPlace(...kingdom.loc.slice(1), FoCode.alliance_building_1);
  ask('/alliance/building/build', { code: FoCode.alliance_building_1, loc });
  const assault = () => ask('/alliance/battle/list/v2').battles.find(({ targetBuilding }) => targetBuilding);
  assert.ok(!assault());
  const loners = [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
  for (const friend of loners.slice(0, 6)) world.joinAlliance(friend, kingdom.allianceId);
  assert.ok(assault());
  advance(3600);
  assert.ok(kingdom.mails.some(({ type }) => type === MailType.report_building_battle));
  assert.ok(world.land.objectAt(...loc.slice(1)));
});
