'use strict';
// Dragons in the nest, on guard and on marches, and their fusion.
const test = require('node:test');
const assert = require('node:assert/strict');
const {
  AbilityCode,
  BuildingCode,
  FoCode,
  DragoLairStatus,
  ItemCode,
  MailModType,
  MarchType,
  ResourceCode,
  TroopCode,
} = require('../../server/content/codes');
const { defenceStrength } = require('../../server/march/castles');
const guest = require('./guest');
const chain = require('../../server/chain/chain');
const { pages: sites } = require('../../server/net/web_pages');
const { distance } = require('../../server/state/land');
const { rows: pictures } = require('../../assets/art/treasures/lair');
const { COLOURS, PARTS, LEGEND, designOf, drawSlot } = require('../../assets/art/figures/dragon');

function keeper(t, level = 30) {
  const play = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const { kingdom, ask } = play;
  kingdom.buildings.push(kingdom.newBuildingRecord(10, BuildingCode.dragonest, level));
  kingdom.refreshStats();
  assert.deepEqual(ask('/nft/drago/list').dragos, [], 'they come with a wallet');
  chain.linkWallet(kingdom, 'trust');
  const [egg, ...list] = ask('/nft/drago/list').dragos.sort((a, b) => a.status - b.status);
  return {
    ...play,
    egg,
    list,
    state: _id => ask('/drago/info', { dragoId: _id }).drago,
    to: (path, { _id }) => ask(`/drago/lair/${path}`, { dragoId: _id }),
  };
}

test('dragon cards have the same parts as the windows', t => {
  for (const { tokenId, parts } of keeper(t).list) {
    const card = pictures.find(([name]) => name === `view/drago_${tokenId % 10}`)[1]();
    for (const [i, { code, attr, grade }] of parts.entries()) {
      const part = drawSlot(PARTS[i], designOf(grade === 2 ? LEGEND : code), Object.values(COLOURS)[attr]);
      assert.ok(card.includes(part), `${PARTS[i]} of #${tokenId}`);
    }
  }
});

test('the nest has a limit, and only resting dragons can leave it', t => {
  const { ask, egg, list, to, kingdom } = keeper(t, 1);
  assert.deepEqual([list.length, new Set(list.map(({ network }) => network)).size], [10, 2]);
  assert.ok(list.every(({ grade, parts }) => parts.some(({ legendsBonus }) => legendsBonus) === grade > 0));
  assert.equal(to('join', egg), 'cant_find');
  assert.equal(to('defense/in', list[0]), 'invalid_drago_status', 'it is in the wallet');
  assert.equal(to('join', list[0]).dragos.length, 1);
  assert.equal(to('join', list[0]), 'invalid_drago_status');
  to('join', list[1]);
  assert.equal(to('join', list[2]), 'not_enough_drago_slot');
  to('defense/in', list[0]);
  assert.equal(to('defense/in', list[1]), 'not_enough_drago_slot');
  assert.equal(to('leave', list[0]), 'invalid_drago_status');
  to('defense/out', list[0]);
  ask('/auth/wallet/unlink');
  assert.equal(to('leave', list[0]), 'no_wallet');
  assert.equal(ask('/drago/lair/list').dragos.length, 2, 'they stay where they are');
  chain.linkWallet(kingdom, 'trust');
  assert.equal(to('leave', list[0]).dragos.length, 1);
});

test('a dragon strengthens its march and gains experience, which the report shows', t => {
  const {
    ask,
    land,
    kingdom,
    advance,
    list: [drago],
    to,
    state,
  } = keeper(t);
  const far = ({ loc }) => distance(loc, kingdom.loc);
  const [orc] = [...land.objects.values()]
    .filter(fo => fo.code === FoCode.monster_1 && fo.level === 1 && far(fo) > 10) // far enough to measure the speed
    .sort((a, b) => far(a) - far(b));
  const { marchType, troops, distance: cells } = ask('/field/march/info', { toLoc: orc.loc });
  const order = { toLoc: orc.loc, marchType, marchTroops: troops, dragoId: drago._id };
  assert.equal(ask('/field/march/start', order), 'invalid_drago_status', 'it is in the wallet');
  to('join', drago);
  const { mo } = ask('/field/march/start', order);
  assert.ok(mo.time < Math.floor(cells / 0.22));
  assert.equal(state(drago._id).lair.status, DragoLairStatus.march);
  assert.equal(to('leave', drago), 'invalid_drago_status');
  advance(3 * mo.time);
  const { lair, xp } = state(drago._id);
  assert.deepEqual([lair.status, xp - drago.xp], [1, 120]);
  assert.ok(JSON.stringify(kingdom.mails).includes('"incXP":120'));

  const [field] = [...land.objects.values()]
    .filter(({ code, occupied }) => code === FoCode.mine_food && !occupied?.id)
    .sort((a, b) => far(a) - far(b));
  const gather = ask('/field/march/start', {
    toLoc: field.loc,
    marchType: MarchType.gather,
    marchTroops: kingdom.troopsAtHome(),
    dragoId: drago._id,
  });
  advance(gather.mo.time + 600);
  ask('/field/march/return', { moId: gather.mo._id });
  assert.equal(kingdom.mails[0].param.at(-1).dragoInfo.incXP, 60);
});

test('all dragons of a rally gain the same experience', t => {
  const { ask, land, kingdom, advance, list, to, state } = keeper(t);
  const [drago] = list;
  to('join', drago);
  kingdom.changeTroopCount(TroopCode.knight, 100);
  kingdom.world.joinAlliance(kingdom, kingdom.world.findOpenAlliance()._id);
  const { _id: rallyMoId } = ask('/alliance/battle/list/v2').battles.find(
    one => one.isRally && one.marchType === MarchType.attack_monster,
  );
  const { level } = land.marchControl.targetOf(land.marchControl.findMarch(rallyMoId));
  ask('/field/rally/join', {
    rallyMoId,
    marchTroops: [{ code: TroopCode.knight, amount: 10 }],
    dragoId: drago._id,
  });
  advance(5000);
  assert.equal(state(drago._id).xp - drago.xp, 60 * (1 + level));
});

test('guarding dragons strengthen the castle, and reports show them', t => {
  const {
    land,
    kingdom,
    list: [drago],
    to,
    advance,
  } = keeper(t);
  const strength = () => defenceStrength(land.marchControl, kingdom, kingdom.troopsAtHome());
  const before = strength();
  to('join', drago);
  assert.equal(strength(), before);
  to('defense/in', drago);
  assert.ok(strength() > before);
  land.marchControl.sendMarch([...kingdom.world.neighbours.values()][0], {
    marchType: MarchType.battle,
    target: land.object(`fo-${kingdom._id}`),
    troops: [{ code: TroopCode.militia, amount: 1 }],
    done: 0.999,
  });
  advance(20);
  const part = kind => kingdom.mails[0].param.find(({ type }) => type === kind);
  assert.deepEqual(
    part(MailModType.battle_troops_info).troops[1][0].dragos.map(({ _id }) => _id),
    [drago._id],
  );
  const [, , told] = part(MailModType.boosts).boosts[1].find(([code]) => code === AbilityCode.troops_attack);
  assert.ok(told > kingdom.boosted([AbilityCode.troops_attack], 1) - 1, 'and what they give to the troops');
});

test('fusing dragons costs soul and vigor, and a failure refunds some vigor', t => {
  const { ask, kingdom, list, to, state } = keeper(t);
  const drago = list.find(({ fusion, rent }) => fusion === 4 && !rent.status);
  kingdom.give(ResourceCode.crystal, 50000);
  ask('/kingdom/shop/items/buy', { code: ItemCode.ds, amount: 1000 }); // more than the first ones
  kingdom.give(ItemCode.dsa, 1e7);
  to('join', drago);
  const outcomes = new Set();
  for (let i = 0; i < 40 && outcomes.size < 2; i++) {
    const { fusion, parts } = state(drago._id);
    const strength = parts[0].ability.value;
    const [soul, dov] = [ItemCode.ds, ItemCode.dsa].map(code => kingdom.count(code));
    const { fusionSucceeded, newDrago, beforeDrago, items } = ask('/drago/fusion', { dragoId: drago._id });
    outcomes.add(fusionSucceeded);
    assert.equal((newDrago || beforeDrago).fusion, fusion + Number(fusionSucceeded));
    const [was, is] = [strength, (newDrago || beforeDrago).parts[0].ability.value];
    assert.ok(fusionSucceeded ? is > was : is === was, 'only success makes it stronger');
    assert.equal(soul - kingdom.count(ItemCode.ds), 5 * (fusion + 1));
    assert.equal(dov - kingdom.count(ItemCode.dsa), 20000 * (fusion + 1) - (items[0]?.amount || 0));
  }
  assert.equal(outcomes.size, 2);
  const rented = list.find(({ rent }) => rent.status);
  to('join', rented);
  assert.equal(ask('/drago/fusion', { dragoId: rented._id }), 'no_drago_owner');
  assert.equal(ask('/nft/drago/extract', { wallet: 'trust', tokenId: rented.tokenId }), 'no_drago_owner');
});

test("a dragon's soul is taken once, after the signature", t => {
  const { game, ask, kingdom, list, to, advance } = keeper(t);
  const drago = list.find(({ network, rent }) => network === 1 && !rent.status);
  const extract = () => ask('/nft/drago/extract', { wallet: 'trust', tokenId: drago.tokenId });
  const there = () => ask('/nft/drago/list').dragos.some(({ _id }) => _id === drago._id);
  assert.equal(extract(), 'invalid_drago_extraction', 'it is in the wallet');
  to('join', drago);
  const soul = kingdom.count(ItemCode.ds);
  const pages = [0, 1, 2, 3, 4].map(() => extract().txCode);
  const page = sites['/sign.html'](game, new URLSearchParams({ id: pages[0] }));
  assert.ok(page.includes(`#${drago.tokenId} `), `he reads which one: ${page}`);
  chain.handleSigningChoice(game, pages[0], 'cancel');
  assert.ok(there());
  chain.handleSigningChoice(game, pages[1], 'fail');
  assert.ok(!there());
  advance(60);
  assert.ok(there());
  to('defense/in', drago);
  chain.handleSigningChoice(game, pages[2], 'sign');
  advance(60);
  assert.deepEqual([there(), kingdom.count(ItemCode.ds)], [true, soul], 'it stood guard by then');
  to('defense/out', drago);
  for (const page of pages.slice(3)) chain.handleSigningChoice(game, page, 'sign');
  advance(60);
  assert.equal(there(), false);
  const { soul_min: least, soul_max: most } =
    require('../../server/state/tables').tables.drago_soul_extract[drago.grade];
  assert.ok(kingdom.count(ItemCode.ds) - soul >= least && kingdom.count(ItemCode.ds) - soul <= most);
});

test('a dragon packs resources, which reach the wallet once', t => {
  const {
    game,
    ask,
    kingdom,
    list: [drago, other],
    to,
    advance,
  } = keeper(t, 1);
  const order = { dragoId: drago._id, itemCode: ItemCode.wood_10m };
  const large = { ...order, itemCode: ItemCode.wood_50m };
  const claim = () => ask('/nft/item/claimDragoMint', { dragoId: drago._id, wallet: 'trust' });
  const task = () => ask('/nft/item/listDragoMint').mint[0];
  for (const one of [drago, other]) to('join', one);
  kingdom.setResource(1, 9999999);
  assert.equal(ask('/nft/item/prepareDragoMint', order), 'insufficient_resources');
  kingdom.setResource(1, 12000000);
  ask('/nft/item/prepareDragoMint', order);
  assert.equal(kingdom.resources[1], 2000000);
  assert.equal(
    ask('/nft/item/prepareDragoMint', { ...order, dragoId: other._id }),
    'not_enough_drago_mint_slot',
  );
  assert.equal(to('defense/in', drago), 'invalid_drago_status');
  assert.equal(ask('/nft/item/cancelDragoMint', { dragoId: drago._id }).mint.length, 0);
  assert.equal(kingdom.resources[1], 12000000);
  kingdom.setResource(1, 60000000);
  ask('/nft/item/prepareDragoMint', large);
  ask('/nft/item/cancelDragoMint', { dragoId: drago._id });
  assert.equal(kingdom.resources[1], 60000000, 'all of the large pack, too');
  const hours = one =>
    ask('/nft/item/getDragoMintInfo', { dragoId: one._id }).requireTime[0].mintTimeInSecond;
  assert.ok(hours(drago) < hours(other), 'who has learned more is quicker');

  ask('/nft/item/prepareDragoMint', order);
  assert.equal(claim(), 'working_drago');
  advance(task().time);
  assert.equal(ask('/nft/item/cancelDragoMint', { dragoId: drago._id }), 'no_task');
  const pages = [0, 1, 2].map(() => claim().txCode);
  chain.handleSigningChoice(game, pages[0], 'fail');
  assert.equal(task().status, 1);
  assert.equal(claim(), 'no_task');
  advance(60);
  assert.equal(task().status, 0);
  for (const page of pages.slice(1)) chain.handleSigningChoice(game, page, 'sign');
  advance(60);
  assert.equal(task(), undefined);
  assert.deepEqual(
    chain.walletItems(kingdom, 'packed').map(({ itemCode }) => itemCode),
    [ItemCode.wood_10m],
  );

  ask('/auth/wallet/network/change', { network: 'eth' });
  ask('/nft/item/prepareDragoMint', order);
  advance(task().time);
  chain.handleSigningChoice(game, claim().txCode, 'sign');
  advance(60);
  const { itemCode, tokenId } = ask('/land/myresources').myResources.at(-1);
  assert.equal(itemCode, ItemCode.wood_10m, 'where he looks');
  chain.handleSigningChoice(game, ask('/land/resource/use', { tokenId, wallet: 'trust' }).txCode, 'sign');
  advance(60);
  assert.equal(kingdom.count(ItemCode.wood_10m), 1);
});

test('the daily chests have DOV only for owners of dragons', t => {
  for (const linked of [false, true]) {
    const { kingdom, ask } = guest(t);
    if (linked) chain.linkWallet(kingdom, 'trust');
    assert.equal(ask('/quest/list/daily').dailyQuest.dragoCountSnap > 0, linked);
    kingdom.boards.daily.point = 100;
    const before = kingdom.count(ItemCode.dsa);
    assert.deepEqual(ask('/quest/claim/daily/level', { level: 5 }), { level: 5, result: true });
    assert.equal(kingdom.count(ItemCode.dsa) - before, linked ? 2000 : 0);
  }
});
