'use strict';
// The king, his titles, gifts and skills.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  ShrineTitleCode,
  TroopCode,
  ItemCode,
  MemberRank,
  AbilityType,
  AbilityCode,
} = require('../../server/content/codes');
const guest = require('./guest');
const { callHook } = require('../../server/testing/test_hooks');
const { strengthOf } = require('../../server/march/armies');
const { allTroops } = require('../../server/state/neighbour_troops');

function crowned(t) {
  const one = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { game, kingdom, ask, land } = one;
  callHook(game, 'alliance', { rank: MemberRank.rank_leader });
  callHook(game, 'crown', {});
  callHook(game, 'quiet', {}); // neighbours don't attack the council
  const friend = kingdom.world.allianceOf(kingdom).members.find(({ isNeighbour }) => isNeighbour);
  const other = game.addUserWithKingdom('guest', 'two').kingdom;
  const bearer = code => ask('/shrine/title').titles.find(title => title.code === code).kingdom?._id;
  const shown = person => land.object(`fo-${person._id}`).occupied.titleCode;
  const appoint = (person, code) => ask('/shrine/title/change', { code, targetKingdomId: person._id });
  return { ...one, friend, other, bearer, shown, appoint };
}

test('the leader of the alliance that holds the council is king, and titles end with his reign', t => {
  const { kingdom, ask, friend, other, bearer, shown, appoint } = crowned(t);
  assert.deepEqual(
    [bearer(ShrineTitleCode.king), shown(kingdom), kingdom.kingdomRecord().congressTitle],
    [kingdom._id, ShrineTitleCode.king, ShrineTitleCode.king],
  );
  assert.equal(
    [...kingdom.world.neighbours.values()].filter(({ look }) => look.titleCode).length,
    0,
    'the court of the king before him',
  );
  appoint(other, ShrineTitleCode.duke);
  ask('/alliance/member/rank', { memberKingdomId: friend._id, rank: MemberRank.rank_leader });
  assert.deepEqual(
    [bearer(ShrineTitleCode.king), shown(friend), shown(kingdom), shown(other)],
    [friend._id, ShrineTitleCode.king, 0, 0],
  );
  assert.ok(bearer(ShrineTitleCode.duke), 'the new king has friends of his own');
  kingdom.world.reign.updateKingAndTitles('');
  assert.deepEqual(
    [bearer(ShrineTitleCode.king), shown(friend), kingdom.world.reign.king()],
    [undefined, 0, undefined],
  );
});

test("after the king's alliance was dissolved, the next count brings a new king", t => {
  const { game, kingdom, ask, advance } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { reign } = kingdom.world;
  game.isQuiet = true;
  callHook(game, 'alliance', { rank: 99, full: false });
  callHook(game, 'crown', {});
  advance(600);
  const policy = () => {
    const { shrine } = ask('/field/shrine/info', { foId: kingdom.world.land.shrines()[0]._id });
    return [shrine.tax, ask('/shrine/getLimitPower').limitPowerCode];
  };
  const usual = policy();
  ask('/shrine/tax/change', { tax: 50 });
  ask('/shrine/setLimitPower', { limitPowerCode: 1 });
  assert.deepEqual([reign.king(), policy()], [kingdom, [50, 1]]);
  assert.equal(ask('/alliance/leave').result, true);
  assert.equal(reign.king(), undefined);
  const told = [];
  kingdom.push = event => told.push(event);
  advance(600);
  assert.ok(reign.king().isNeighbour);
  assert.ok(!told.includes('/shrine/siege/first'));
  assert.deepEqual(policy(), usual);
  assert.ok(
    kingdom.mails.some(({ param: [part] }) => part?.shrineResult?.king.length),
    'all read who it is',
  );
});

test('titles show on castles, give bonuses, and are held by one person each', t => {
  const { game, kingdom, friend, other, bearer, shown, appoint } = crowned(t);
  const wood = () =>
    other
      .computeBoostSums()
      .find(([code, type]) => code === AbilityCode.wood_production && type === AbilityType.multi)?.[2] || 0;
  const before = wood();
  for (const _ of ['given', 'given again']) appoint(other, ShrineTitleCode.minister);
  assert.deepEqual(
    [shown(other), Number((wood() - before).toFixed(3)), other.mails.length],
    [ShrineTitleCode.minister, 0.15, 1],
  );
  appoint(other, ShrineTitleCode.queen);
  assert.deepEqual(
    [bearer(ShrineTitleCode.minister), bearer(ShrineTitleCode.queen), wood()],
    [undefined, other._id, before],
  );
  for (const [person, code, refused] of [
    [kingdom, ShrineTitleCode.duke, 'king_already'],
    [friend, ShrineTitleCode.king, 'cant_find'],
    [friend, 999, 'cant_find'],
    [{ _id: 'nobody' }, ShrineTitleCode.duke, 'no_from_kingdom'],
  ])
    assert.equal(appoint(person, code), refused);

  const force = () => strengthOf(friend, allTroops(friend));
  const alone = force();
  appoint(friend, ShrineTitleCode.duke);
  assert.ok(force() > alone, 'a neighbour, too');

  const queen = (person, code) =>
    callHook(game, 'other', {
      who: 'two',
      path: '/shrine/title/change',
      ask: { code, targetKingdomId: person._id },
    });
  assert.equal(queen(friend, ShrineTitleCode.duke).result, true);
  assert.equal(queen(friend, ShrineTitleCode.queen).err.code, 'not_king');
  assert.equal(
    callHook(game, 'other', { who: 'two', path: '/shrine/setLimitPower', ask: { limitPowerCode: 0 } }).err
      .code,
    'not_king',
  );
});

test("the king's gifts come by mail up to the weekly limit", t => {
  const { kingdom, ask, other, advance } = crowned(t);
  const give = (person = other) => ask('/shrine/bounty/give', { code: 3, targetKingdomId: person._id });
  assert.equal(give(kingdom), 'gift_for_others');
  const { max, items } = ask('/shrine/bounty').bounties.find(({ bountyCode }) => bountyCode === 3);
  const free = ask('/shrine/bounty').bounties.find(({ bountyCode }) => bountyCode === 3).remain;
  assert.equal(free, max);
  for (let i = 0; i < max; i++) assert.equal(give().history.length, i + 1);
  assert.equal(give(), 'no_bounty');
  assert.deepEqual(other.mails[0].param[0].items, items);
  other.faceCode = 7;
  assert.equal(ask('/shrine/bounty/history', { code: 3 }).history[0].kingdom.faceCode, 7, 'as he looks now');
  advance(7 * 86400 + 1);
  assert.equal(give().result, true);
});

test('a neighbour who is king gives favours each week', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-05-04T12:00:00Z' });
  const { reign } = kingdom.world;
  kingdom.world.joinAlliance(kingdom, reign.allianceId);
  ask('/kingdom/enter');
  const got = () => kingdom.mails.filter(({ param: [part] }) => part?.items && !part.claimed).length;
  const had = got();
  for (let week = 0; week < 4; week++) {
    advance(7 * 86400);
    const { bounties } = ask('/shrine/bounty');
    assert.ok(bounties.every(({ remain, max }) => remain < max && remain >= 0));
    assert.ok(
      ask('/shrine/skill').skills.some(({ endTime }) => Date.parse(endTime) > kingdom.game.now() - 86400e3),
    );
  }
  assert.ok(got() > had + 2, 'his friend, the player, too');
  assert.ok(reign.given.length <= 100);
});

test('a royal skill helps all players for a while, costs medals and has a cooldown', t => {
  const { kingdom, ask, other, advance } = crowned(t);
  const skill = ask('/shrine/skill').skills.find(({ needMedal }) => needMedal);
  const use = () => ask('/shrine/skill/use', { code: skill.skillCode });
  const helped = () =>
    [kingdom, other].map(one => one.buffList().some(({ param }) => param.code === skill.skillCode));
  assert.equal(use(), 'not_enough_medal');
  kingdom.give(ItemCode.alliance_medal, 2 * skill.needMedal);
  assert.equal(use().result, true);
  assert.deepEqual([helped(), use(), kingdom.medal], [[true, true], 'not_cooltime_skill', skill.needMedal]);
  advance(skill.duration + 1);
  assert.deepEqual([helped(), use()], [[false, false], 'not_cooltime_skill']);
  advance(skill.coolTime);
  assert.equal(use().result, true);
});

test("the king's power limit keeps stronger players from moving to his world", t => {
  const { game, kingdom, ask, other } = crowned(t);
  const move = () =>
    callHook(game, 'other', { who: 'two', path: '/kingdom/world/immigration', ask: { worldId: 1 } });
  other.crystal = 1e6;
  callHook(game, 'other', { who: 'two', path: '/kingdom/world/immigration', ask: { worldId: 2 } });
  other.emigrated = 0; // long ago
  other.changeTroopCount(TroopCode.militia, 2e6);
  for (const [limitPowerCode, code] of [
    [1, 'too_powerful'],
    [0, undefined],
  ]) {
    assert.equal(ask('/shrine/setLimitPower', { limitPowerCode }).limitPowerCode, limitPowerCode);
    assert.equal(move().err?.code, code);
  }
  assert.deepEqual(
    [other.worldId, ask('/shrine/setLimitPower', { limitPowerCode: 99 })],
    [kingdom.worldId, 'invalid_amount'],
  );
});
