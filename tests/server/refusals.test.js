'use strict';
// The codes of refusals. The client shows nothing for a code without a text.
const test = require('node:test');
const assert = require('node:assert/strict');
const fs = require('node:fs');
const path = require('node:path');
const { TroopCode, ItemCode, MarchType, MemberRank } = require('../../server/content/codes');
const guest = require('./guest');
const { callHook } = require('../../server/testing/test_hooks');

const ROOT = path.join(__dirname, '../..');
const read = folder =>
  fs
    .readdirSync(path.join(ROOT, folder), { recursive: true })
    .filter(file => /\.(js|txt)$/.test(file))
    .map(file => fs.readFileSync(path.join(ROOT, folder, file), 'utf8'))
    .join('\n');

test('every refusal has a text', () => {
  const rules = read('server');
  const calls = [...rules.matchAll(/refuse\(([^;]+);/g)].map(([, call]) => call);
  const codes = calls.flatMap(call => [...call.matchAll(/'(\w+)'/g)].map(([, code]) => code));
  assert.ok(codes.length > 100);
  const texts = read('assets/text/en');
  const silent = codes.filter(
    code => code !== 'not_alliance_leader' && !texts.includes(`\nerror_${code} = `),
  );
  assert.deepEqual([...new Set(silent)], []);
});

test('a refusal names the actual reason', t => {
  const { game, kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const texts = read('assets/text/en');
  callHook(game, 'alliance', { rank: MemberRank.rank_leader });
  kingdom.changeTroopCount(TroopCode.militia, 5000);
  kingdom.give(ItemCode.continent_teleport, 1);
  const { members, _id: own } = kingdom.world.allianceOf(kingdom);
  const [friend, ...others] = members.filter(one => one !== kingdom);
  others.forEach((one, i) => (one.rank = i < 8 ? 4 : 1));
  const stranger = kingdom.world
    .playersAndNeighbours()
    .find(({ allianceId }) => allianceId && allianceId !== own);
  const full = ask('/alliance/battle/list/v2').battles.find(
    ({ isRally, numTroops, maxTroops, fromAlliance }) =>
      isRally && numTroops === maxTroops && fromAlliance._id === own,
  );
  const marchTroops = [{ code: TroopCode.militia, amount: 500 }];
  friend.level = 0.1; // a limit of 200 troops
  friend.rank = MemberRank.rank_1;
  const deeds = [
    ['/alliance/invite', { kingdomId: stranger._id }, 'This lord has an alliance already.'],
    ['/kingdom/world/change', { worldId: 3 }, 'Leave your alliance first.'],
    ['/kingdom/world/immigration', { worldId: 3 }, 'Leave your alliance first.'],
    ['/alliance/member/rank', { memberKingdomId: friend._id, rank: MemberRank.rank_4 }, 'Rank 4 is full.'],
    [
      '/field/march/start',
      { marchType: MarchType.support, toLoc: friend.loc, marchTroops },
      'There is no room',
    ],
    ['/field/rally/join', { rallyMoId: full._id, marchTroops }, 'There is no room'],
  ];
  for (const [deed, json, words] of deeds) {
    const code = ask(deed, json);
    assert.ok(texts.includes(`\nerror_${code} = ${words}`), `${deed}: ${code}`);
  }
});
