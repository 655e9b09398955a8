'use strict';
// Items, shops, packages and subscriptions.
const test = require('node:test');
const assert = require('node:assert/strict');
const guest = require('./guest');
const { drawChestContents } = require('../../server/quest/chests');
const { markPaidAndDeliverIfAbandoned } = require('../../server/shop/purchases');
const { currentSeason } = require('../../server/quest/seasons');
const { tables, abilitiesOf, rewardsOf } = require('../../server/state/tables');
const {
  AbilityCode,
  ItemCode,
  MarchType,
  TroopCode,
  BuffType,
  PieceCode,
  ResourceCode,
  PkgCode,
  FoCode,
  QuestStatus,
  ReddotIdx,
  EventMastCode,
} = require('../../server/content/codes');

const DAY = 86400 * 1000;

function playing(t) {
  const { game, kingdom, ask } = guest(t);
  let ahead = 0;
  game.now = () => Date.now() + ahead;
  return {
    game,
    kingdom,
    ask,
    advance: time => {
      ahead += time;
    },
  };
}

// Everything in a kingdom that can change, without the item itself
const shown = (kingdom, code) =>
  JSON.stringify([
    kingdom.resources,
    kingdom.crystal,
    [...kingdom.items].filter(([own]) => own !== code),
    kingdom.troopList(),
    kingdom.vip,
    kingdom.lord,
    kingdom.actionPoint.value,
    kingdom.buffList(),
    kingdom.loc,
    kingdom.marches().map(({ endTime }) => endTime),
    kingdom.world.land.objects.size,
    kingdom.skins.length,
  ]);

test('every usable item has an effect and is used up', t => {
  const { game, kingdom, ask } = playing(t);
  const elsewhere = [
    ItemCode.random_teleport,
    ItemCode.target_teleport,
    ItemCode.alliance_teleport,
    ItemCode.continent_teleport,
  ]; // used up by requests of the map
  const land = tables.item
    .filter(row => abilitiesOf(row).some(([code]) => code === AbilityCode.dev_point))
    .map(({ code }) => code);
  const march = () => {
    const field = [...kingdom.world.land.objects.values()].find(
      ({ code, occupied }) => code >= FoCode.mine_food && code <= FoCode.mine_gold && !occupied,
    );
    return ask('/field/march/start', {
      toLoc: field.loc,
      marchType: MarchType.gather,
      marchTroops: [{ code: TroopCode.militia, amount: 5 }],
    });
  };
  for (const { code, name } of tables.item.filter(({ canuse }) => canuse)) {
    if (name.endsWith('Road Stone'))
      kingdom.world.land.marches.clear(); // a castle can't move during marches
    else if (!kingdom.marches().length) march();
    kingdom.buffs = [{ row: { code: 1 }, buffType: BuffType.debuff, ability: [] }];
    kingdom.actionPoint.value = 0;
    kingdom.give(code, 1);
    const [before, owned] = [shown(kingdom, code), kingdom.count(code)];
    const reply = ask('/item/use', { code, amount: 1, param: 'Hello!' });
    if (elsewhere.includes(code) || land.includes(code)) {
      assert.equal(typeof reply, 'string', name);
      assert.equal(kingdom.count(code), owned, name);
      continue;
    }
    assert.equal(reply.result, true, `${name}: ${reply}`);
    if (code !== ItemCode.messenger_scroll) assert.notEqual(shown(kingdom, code), before, name);
    assert.equal(kingdom.count(code), owned - 1, name);
  }
  assert.deepEqual(game.missingRules, []);
});

test('packs open all at once, chests in portions', t => {
  const { kingdom, ask } = guest(t);
  const [FOOD, CHEST, many] = [ItemCode.food_1k, ItemCode.silver_chest, 25000];
  for (const code of [FOOD, CHEST]) kingdom.give(code, many);
  const food = kingdom.resources[0];
  assert.equal(ask('/item/use', { code: FOOD, amount: many }).result, true);
  assert.equal(
    kingdom.resources[0],
    food + many * tables.item.find(({ code }) => code === FOOD).ability_value_1,
  );
  assert.equal(ask('/item/use', { code: CHEST, amount: many }), 'wrong_amount');
});

// The value in crystals at the shop's prices; pieces of treasures count as shards of their grade
const SHARDS = [0, PieceCode.normal, PieceCode.magic, PieceCode.epic, PieceCode.legendary, PieceCode.mythic];
const row = code => tables.item.find(one => one.code === code);
const priceOf = code => {
  if (Math.floor(code / 100000) === 106) return row(SHARDS[row(code - 100000).grade]).cost;
  return row(code).cost ?? row(code).ability_value_1 ?? 1;
};
const worth = list => list.reduce((sum, [code, amount]) => sum + priceOf(code) * amount, 0);

test('a chest is worth its price, also for small castles, which get small packs', () => {
  const sizeOf = code => (code >= ItemCode.food_1k && code < 10101049 ? row(code).ability_value_1 : 0);
  for (const code of [ItemCode.silver_chest, ItemCode.gold_chest, ItemCode.platinum_chest])
    for (const castle of [1, 30]) {
      const found = drawChestContents(code, 10000, castle);
      const each = worth(found) / 10000;
      assert.ok(each >= row(code).cost, `${row(code).name} at castle ${castle}: ${each}`);
      const most = Math.max(...found.map(([thing]) => sizeOf(thing)));
      assert.ok(castle === 1 ? most === 1000 : most >= 10000, `${row(code).name}: ${most}`);
    }
});

test('a package is worth more than crystals of the same price, as its badge says', t => {
  const { ask } = playing(t);
  const shelf = pkgType => ask('/pkg/list', { pkgType }).pkgs.map(offer => offer.package);
  const value = ({ items }) => worth(items.map(({ code, amount }) => [code, amount]));
  const plain = new Map(shelf(9).map(offer => [offer.costCode, value(offer)]));
  for (const offer of [2, 3, 4, 5, 6, 7, 10, 15].flatMap(shelf).filter(({ costCode }) => costCode)) {
    const share = (100 * value(offer)) / plain.get(offer.costCode);
    const badge = parseInt(offer.bonusRate, 10);
    assert.ok(share > 100, `${offer.code}: ${share}`);
    assert.ok(badge === 100 || Math.abs(share - badge) <= 10, `${offer.code}: ${share}, not ${badge}`);
  }
});

test('an offer for VIPs needs the VIP level', t => {
  const { kingdom, ask } = playing(t);
  const { _id: kingdomPkgId } = ask('/pkg/list', { pkgType: 6 }).pkgs.find(
    ({ package: { code } }) => code % 100 === 5,
  );
  const start = () => ask('/pkg/purchase/start', { kingdomPkgId, payment: 'card' });
  kingdom.vip.level = 4;
  assert.equal(start(), 'vip_level_low');
  kingdom.vip.level = 5;
  assert.ok(start().payCode);
});

test('a purchase at a lower price than the current one is refused', t => {
  const { kingdom, ask } = guest(t, { clock: '2026-05-01T12:00:00Z' });
  const own = () => [kingdom.crystal, kingdom.actionPoint.value];
  const before = own();
  const read = { [ResourceCode.crystal]: 1 };
  assert.equal(ask('/item/buyuse', { code: ItemCode.small_waterskin, amount: 1 }, read), 'price_changed');
  assert.deepEqual(own(), before);
});

test('discounts in the VIP shop match their labels', t => {
  const { ask } = playing(t);
  for (const { code, discount, needs } of ask('/kingdom/vipshop/list').vipShop.items)
    assert.ok(Math.abs(needs[0].amount / priceOf(code) - (1 - discount)) < 0.06, `${code}`);
});

test('offers of the season have pieces of the current feast, which counts them', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-01-15T12:00:00Z' });
  for (const _ of ['winter', 'the feast of hearts']) {
    const { piece } = currentSeason(kingdom);
    const [basket] = ask('/pkg/list', { pkgType: 7 }).pkgs;
    assert.equal(basket.numRemain, 3, 'each feast has its own');
    const { amount } = basket.package.items.find(({ code }) => code === piece);
    const had = kingdom.count(piece);
    const { payCode } = ask('/pkg/purchase/start', { kingdomPkgId: basket._id, payment: 'card' });
    ask('/pkg/purchase/confirm', { payCode, token: payCode, costCode: basket.package.costCode });
    assert.equal(kingdom.count(piece) - had, amount);
    const dot = kingdom.reddots[ReddotIdx.quest_event];
    const [{ reddot, _id: rootEventId }] = ask('/event/list').events;
    const [{ events }] = ask('/event/info', { rootEventId }).eventKingdoms;
    assert.deepEqual([events[0].status, dot], [QuestStatus.complete, reddot]);
    advance(30 * 86400);
  }
});

test('an offer can be bought only while its row allows it', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2026-10-15T12:00:00Z' });
  const [FOR_NEWCOMERS, NEVER_SOLD] = [80800101, 80802301];
  const buy = code =>
    ask('/pkg/purchase/start', { kingdomPkgId: `${kingdom._id}-pkg${code}`, payment: 'card' });
  assert.ok(buy(FOR_NEWCOMERS).payCode);
  assert.ok(buy(PkgCode.halloween).payCode);
  assert.equal(buy(PkgCode.christmas), 'no_package');
  assert.equal(buy(NEVER_SOLD), 'no_package');
  advance(4 * 86400);
  assert.equal(buy(FOR_NEWCOMERS), 'no_package');
});

test("the season's offer appears to online players when it begins, once", t => {
  const { game, ask, advance } = guest(t, { clock: '2026-08-31T23:50:00Z' });
  const offers = [];
  game.push = (to, channel, event, data) => event === '/pkg/new' && offers.push(data.package.code);
  for (const minutes of [5, 10, 24 * 60]) {
    advance(minutes * 60);
    ask('/quest/main');
  }
  assert.deepEqual(offers, [PkgCode.halloween]);
});

test('later rewards are never worth less than earlier ones', () => {
  const ladders = [
    ...[1, 10, 20].map(least => tables.daily_quest_reward.filter(({ min }) => min === least)),
    ...[602001, 605001, EventMastCode.growing_castle].map(event =>
      tables.events.filter(({ code }) => Math.floor(code / 100) === event),
    ),
    tables.vip,
  ];
  for (const ladder of ladders) {
    const gifts = ladder.map(one => worth(rewardsOf(one)));
    assert.ok(gifts.length > 4);
    assert.deepEqual(
      gifts,
      [...gifts].sort((a, b) => a - b),
    );
  }
});

test('no level or rank pays many times more than the one before', () => {
  const boxes = nth => tables.daily_quest_reward.filter(({ level }) => level === nth); // the boxes for rising castle levels
  const goods = ([[code, amount]]) => row(code).ability_value_1 * amount;
  for (const [ladder, measure] of [
    ...[1, 2, 3, 4, 5].map(nth => [boxes(nth), goods]),
    [tables.vip, worth],
    [tables.cvc_point_reward, worth],
    ...['', '_total'].map(when => [[...tables[`cvc_continent_ranking${when}`]].reverse(), worth]),
    [[...tables.cvc_alliance_ranking].reverse(), worth],
  ]) {
    const gifts = ladder.map(one => measure(rewardsOf(one)));
    for (const [i, gift] of gifts.slice(1).entries())
      assert.ok(gifts[i] <= gift && gift <= 3 * gifts[i], `${gifts}`);
  }
});

test('a second buff of the same kind extends the first one without strengthening it', t => {
  const { game, kingdom, ask } = playing(t);
  const use = code => assert.ok(ask('/item/buyuse', { code, amount: 1 }).result);
  kingdom.crystal = 10000;
  for (const [short, long, hours, ability] of [
    [ItemCode.kingdom_shield_8h, ItemCode.kingdom_shield_7d, 176, AbilityCode.kingdom_shield],
    [ItemCode.harvest_song_1d, ItemCode.harvest_song_8h, 32, AbilityCode.food_production],
  ]) {
    use(short);
    const before = kingdom.boosted([ability], 1000);
    use(long);
    assert.equal(kingdom.boosted([ability], 1000), before);
    const [{ expiredDate }, ...others] = kingdom.buffs.filter(one => one.ability[0][0] === ability);
    assert.equal(Math.round((Date.parse(expiredDate) - game.now()) / 3600000), hours);
    assert.deepEqual(others, []);
  }
  kingdom.setBuffs([]);
  assert.ok(ask('/item/buyuse', { code: ItemCode.harvest_song_1d, amount: 3 }).result);
  assert.equal(Math.round((Date.parse(kingdom.buffs[0].expiredDate) - game.now()) / 3600000), 72);
});

test('points are accepted up to the last level', t => {
  const { kingdom, ask } = playing(t);
  kingdom.crystal = 1e6;
  for (const [ability, who, levels] of [
    [AbilityCode.vip_point, 'vip', tables.vip],
    [AbilityCode.xp_point_gain, 'lord', tables.lord_level],
  ]) {
    const { code } = tables.item.find(row => abilitiesOf(row).some(([one]) => one === ability) && row.cost);
    kingdom.give(code, 4);
    const points = who === 'vip' ? 'point' : 'xp';
    const value = abilitiesOf(tables.item.find(row => row.code === code))[0][2];
    kingdom[who] = {
      ...kingdom[who],
      level: levels.length - 1,
      [points]: levels.at(-1)[points] - 2 * value - 1,
    };
    assert.equal(ask('/item/use', { code, amount: 4 }).used, 3, who);
    assert.deepEqual([kingdom.count(code), kingdom[who].level], [1, levels.length], 'no more than it takes');
    const { crystal } = kingdom;
    assert.equal(ask('/item/use', { code, amount: 1 }), 'max_level', who);
    assert.equal(ask('/item/buyuse', { code, amount: 1 }), 'max_level', who);
    assert.deepEqual([kingdom.count(code), kingdom.crystal], [1, crystal], who);
  }
});

test('a purchase is delivered once, to its buyer', t => {
  const { game, kingdom, ask } = playing(t);
  const heap = ask('/pkg/list', { pkgType: 9 }).pkgs[0];
  const start = () =>
    ask('/pkg/purchase/start', { kingdomPkgId: heap._id, payment: 'card', wallet: '' }).payCode;
  const confirm = (payCode, token, costCode = 1) =>
    ask('/pkg/purchase/confirm', { payCode, token, costCode });
  const [first, second] = [start(), start()];
  const before = kingdom.crystal;
  const other = game.addUserWithKingdom('guest', 'two');
  const { token } = game.replaceSession(other);
  assert.throws(
    () => game.handleRequest('/pkg/purchase/confirm', { payCode: first, token: 'a', costCode: 1 }, token),
    ({ reply }) => reply.err.code === 'fail_verify',
  );
  for (const [payCode, receipt, costCode, answer] of [
    [first, 'a', 2, 'fail_verify'],
    [first, '', 1, 'fail_verify'],
    [first, 'a', 1, true],
    [first, 'a', 1, 'duplicated_receipt'],
    [first, 'b', 1, 'duplicated_receipt'],
    [second, 'a', 1, 'duplicated_receipt'],
  ]) {
    const reply = confirm(payCode, receipt, costCode);
    assert.equal(reply.result ?? reply, answer);
  }
  assert.equal(kingdom.crystal, before + 500);
  const consume = token => ask('/pkg/purchase/consume', { sku: heap.package.sku, token, costCode: 1 });
  assert.equal(consume('a'), 'duplicated_receipt');
  const { sku } = heap.package;
  assert.throws(
    () => game.handleRequest('/pkg/purchase/consume', { sku, token: 'a', costCode: 1 }, token),
    { message: 'duplicated_receipt' },
    'nor does a friend get it again',
  );
  assert.equal(consume('c').result, true);
  assert.equal(kingdom.crystal, before + 1000);
  assert.equal(kingdom.count(ResourceCode.crystal), 0);
  assert.deepEqual(
    kingdom.mails.map(({ subject }) => subject.package),
    [heap.package.code, heap.package.code],
    'a thank-you for each',
  );
});

test('a purchase on a web page reaches the device that has taken over the session', t => {
  const { game, kingdom, ask } = playing(t);
  const heap = ask('/pkg/list', { pkgType: 9 }).pkgs[0];
  const before = kingdom.crystal;
  const { payCode } = ask('/pkg/purchase/start', {
    kingdomPkgId: heap._id,
    payment: 'ethereum',
    wallet: '',
  });
  markPaidAndDeliverIfAbandoned(game, payCode);
  assert.equal(kingdom.crystal, before, 'who opened the page asks for it');
  const { token } = game.replaceSession(kingdom.user);
  game.handleRequest('/pkg/list', { pkgType: 9 }, token);
  assert.equal(kingdom.crystal, before + 500);
  assert.throws(
    () => game.handleRequest('/pkg/purchase/confirm', { payCode, token: payCode, costCode: 1 }, token),
    {
      message: 'duplicated_receipt',
    },
  );
});

test('sold out offers are restocked in time', t => {
  const { kingdom, ask, advance } = playing(t);
  const free = () => ask('/pkg/list', { pkgType: 15 }).pkgs.find(({ package: { costCode } }) => !costCode);
  kingdom.crystal = 1e6;
  const claim = () => ask('/pkg/dailyFree/claim', { pkgId: free()._id });
  assert.equal(claim().result, true);
  assert.equal(free().numRemain, 0);
  assert.equal(claim(), 'sold_out');

  const [ware] = ask('/kingdom/vipshop/list').vipShop.items;
  const buy = amount => ask('/kingdom/vipshop/buy', { code: ware.code, amount });
  assert.equal(buy(1).vipShopItem.numRemain, ware.numRemain - 1);
  assert.equal(buy(ware.numRemain - 1).vipShopItem.numRemain, 0);
  assert.equal(buy(1), 'sold_out');
  const dear = ask('/kingdom/vipshop/list').vipShop.items.at(-1);
  assert.equal(ask('/kingdom/vipshop/buy', { code: dear.code, amount: 1 }), 'vip_level_low');
  const dots = () => [11, 17].map(place => kingdom.reddots[place]); // the dots of the VIP gift and the free basket
  assert.deepEqual(dots(), [1, 0]);
  assert.equal(ask('/kingdom/vip/claim').vip.isClaimed, true);
  assert.deepEqual(dots(), [0, 0]);
  assert.equal(ask('/kingdom/vip/claim'), 'claimed');

  const [wagon] = ask('/kingdom/caravan/list').caravan.items;
  for (let left = wagon.amount; left > 0; left--)
    assert.equal(ask('/kingdom/caravan/buy', { caravanItemId: wagon._id }).caravan.items[0].amount, left - 1);
  assert.equal(ask('/kingdom/caravan/buy', { caravanItemId: wagon._id }), 'sold_out');

  advance(DAY);
  ask('/quest/main');
  assert.deepEqual(dots(), [1, 1], 'a new day');
  assert.equal(free().numRemain, 1);
  assert.equal(buy(1).vipShopItem.numRemain, ware.numRemain - 1);
  assert.equal(ask('/kingdom/vip/claim').result, true);
  assert.notEqual(ask('/kingdom/caravan/list').caravan._id, undefined);
  assert.equal(ask('/kingdom/caravan/buy', { caravanItemId: wagon._id }), 'no_package', 'it has left');
});

test('a purchase for resources pushes the remaining amounts', t => {
  const { game, kingdom, ask, advance } = playing(t);
  const sold = () =>
    ask('/kingdom/caravan/list').caravan.items.find(one => one.costItemCode < ResourceCode.crystal);
  while (!sold()) advance(DAY / 6); // until a caravan sells for resources
  const ware = sold();
  kingdom.resources[ware.costItemCode - ResourceCode.food] = ware.cost + 300;
  const seen = [];
  game.push = (to, channel, event, { value }) => event === '/resource/update' && seen.push(value);
  assert.ok(ask('/kingdom/caravan/buy', { caravanItemId: ware._id }).caravan);
  assert.deepEqual(seen, [300]);
});

test('vouchers pay exactly, and the weekly basket returns on Monday', t => {
  const { ask, advance } = guest(t, { clock: '2026-05-03T23:00:00Z' }); // a Sunday
  const [WEEKLY, WOOD] = [80400201, 80200103];
  const find = (pkgType, code) => ask('/pkg/list', { pkgType }).pkgs.find(one => one.package.code === code);
  const buy = ({ _id: kingdomPkgId, package: { code, costCode } }) => {
    const { payCode } = ask('/pkg/purchase/start', { kingdomPkgId, payment: 'osvavoucher', wallet: '' });
    return ask('/pkg/purchase/confirm', { payCode, token: `paid for ${code}`, costCode }).result;
  };
  assert.deepEqual([buy(find(15, WEEKLY)), buy(find(2, WOOD))], [true, true]);
  assert.equal(ask('/item/osvavoucher').unclaimed, 2500 - 99 - 498);
  assert.equal(find(15, WEEKLY).numRemain, 0);
  advance(3600);
  assert.equal(find(15, WEEKLY).numRemain, 1);
});

test('VIP points grow with each day in a row, and the level never falls', t => {
  const { kingdom, ask, advance } = playing(t);
  kingdom.vip = { ...kingdom.vip, level: 3 };
  const inRow = [];
  const days = Array.from({ length: 8 }, () => {
    const before = kingdom.vip.point;
    inRow.push(ask('/kingdom/vip/claim').vip.numSeriesLogin);
    advance(DAY);
    return kingdom.vip.point - before;
  });
  assert.deepEqual(inRow, [1, 2, 3, 4, 5, 6, 7, 8]);
  assert.deepEqual(days, [10, 15, 20, 30, 40, 60, 100, 100]);
  assert.equal(kingdom.vip.level, 3);
});

test('treasure pieces are sold in the shops that their card names', t => {
  const { ask, advance } = playing(t);
  const pieces = route =>
    tables.gain_route
      .filter(row => row[route])
      .map(({ code }) => code)
      .sort();
  const isPiece = ({ code }) => Math.floor(code / 100000) === 106;
  const found = new Set();
  const packed = ask('/pkg/list', { pkgType: 6 })
    .pkgs.flatMap(({ package: { items } }) => items)
    .filter(isPiece);
  assert.deepEqual(packed.map(({ code }) => code).sort(), pieces('vippackage'));
  for (let day = 0; day < 100; day++, advance(DAY))
    for (const { code } of ask('/kingdom/vipshop/list').vipShop.items.filter(isPiece)) found.add(code);
  assert.deepEqual([...found].sort(), pieces('vipshop'));
});

test('a subscription pays daily until it ends, and a second one is appended', t => {
  const { kingdom, ask, advance } = playing(t);
  const code = ItemCode.sealed_time_7d; // an item that is worth a week of time
  const offer = () =>
    ask('/pkg/list', { pkgType: 3 }).pkgs.find(
      ({ package: { packageItemCode } }) => packageItemCode === code,
    );
  kingdom.give(code, 2);
  const claim = () => ask('/pkg/subscription/claim', { pkgId: offer()._id });
  assert.equal(claim(), 'not_complete');
  for (const _ of [1, 2]) assert.equal(ask('/item/use', { code, amount: 1 }).result, true);
  const before = kingdom.count(ItemCode.hourglass_1h);
  for (let day = 0; day < 14; day++) {
    assert.equal(claim().result, true, `day ${day}`);
    assert.equal(claim(), 'claimed');
    assert.equal(offer().todayClaimed, true);
    assert.equal(offer().nextUpdate > '2000', day < 13, 'no part is announced after the last one');
    advance(DAY);
  }
  assert.equal(claim(), 'no_package');
  assert.equal(kingdom.count(ItemCode.hourglass_1h) - before, 70);
});

test('missed days of a subscription are paid later, also after its end', t => {
  const { kingdom, ask, advance } = playing(t);
  const [offer] = ask('/pkg/list', { pkgType: 3 }).pkgs.filter(({ package: { costCode } }) => costCode);
  const { duration, items, costCode } = offer.package;
  const [first, second] = items.map(({ code }) => code);
  const each = items[1].amount / duration;
  const buy = token => {
    const { payCode } = ask('/pkg/purchase/start', { kingdomPkgId: offer._id, payment: 'card', wallet: '' });
    return ask('/pkg/purchase/confirm', { payCode, token, costCode }).result;
  };
  const owned = () => (second === ResourceCode.crystal ? kingdom.crystal : kingdom.count(second));
  const claim = () => {
    const before = owned();
    const reply = ask('/pkg/subscription/claim', { pkgId: offer._id });
    return reply.result ? (owned() - before) / each : reply;
  };
  assert.ok(first && Number.isInteger(each) && buy('one'));
  assert.equal(claim(), 1);
  advance(3 * DAY);
  assert.deepEqual([claim(), claim()], [3, 'claimed']);
  advance(2 * duration * DAY);
  assert.ok(buy('two'));
  assert.deepEqual([claim(), claim()], [duration - 4 + 1, 'claimed'], 'what was left, and the first new day');
  advance(duration * DAY);
  assert.deepEqual([claim(), claim()], [duration - 1, 'no_package']);
});

test('the next payment of a subscription is pushed to online players', t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2027-01-31T15:00:00Z' });
  const dot = () => kingdom.reddots[ReddotIdx.pkg_subscription];
  kingdom.give(ItemCode.sealed_time_7d, 1);
  ask('/item/use', { code: ItemCode.sealed_time_7d, amount: 1 });
  const { _id } = ask('/pkg/list', { pkgType: 3 }).pkgs.find(one => one.nextUpdate > '2027');
  assert.equal(dot(), 1);
  ask('/pkg/subscription/claim', { pkgId: _id });
  advance(23 * 3600);
  ask('/item/list');
  assert.equal(dot(), 0);
  advance(3600);
  assert.equal(dot(), 1);

  advance(5 * 86400); // renewed on the last day, when nothing more was to come
  ask('/pkg/subscription/claim', { pkgId: _id });
  kingdom.give(ItemCode.sealed_time_7d, 1);
  ask('/item/use', { code: ItemCode.sealed_time_7d, amount: 1 });
  assert.equal(dot(), 0);
  advance(86400);
  assert.equal(dot(), 1);
});

test('everything that gives action points is offered when they are missing', t => {
  const { kingdom, ask } = playing(t);
  kingdom.crystal = 1e6;
  for (const { code, name } of tables.item.filter(({ ability_1 }) => ability_1 === 101))
    assert.ok(ask('/item/buyuse', { code, amount: 1 }).result, name);
});

test("offers of a feast can't be bought after its end", t => {
  const { kingdom, ask, advance } = guest(t, { clock: '2027-01-31T23:59:50Z' });
  const basket = ask('/pkg/list', { pkgType: 8 }).pkgs.find(
    ({ package: { code } }) => code === PkgCode.christmas,
  );
  const buy = () => ask('/pkg/purchase/start', { kingdomPkgId: basket._id, payment: 'card', wallet: '' });
  const { payCode } = buy();
  advance(20);
  assert.equal(buy(), 'no_package');
  const { costCode } = basket.package;
  const [old, now] = [basket.package.items[0].code, currentSeason(kingdom).piece];
  ask('/pkg/purchase/confirm', { payCode, token: 'late', costCode });
  assert.deepEqual([kingdom.count(old), kingdom.count(now)], [0, 200], 'who paid late has the next one');
  const { reward, total_reward } = ask('/event/klaytn/list').dashboard;
  assert.equal(reward.unclaimed, basket.package.klay);
  assert.equal(total_reward.klayPackage.item, basket.package.klay, 'no basket earns more');
});
