'use strict';
// Castle skins, merging and enchanting.
const test = require('node:test');
const assert = require('node:assert/strict');
const { ItemCode, ItemGrade } = require('../../server/content/codes');
const guest = require('./guest');
const { addSkin } = require('../../server/profile/skins');

const [KEEP, MILL] = [ItemCode.harbor_keep, ItemCode.mill_castle];

test('a new player gets a skin, can wear it visibly and take it off', t => {
  const { kingdom, ask } = guest(t);
  assert.equal(ask('/item/use', { code: ItemCode.skin_chest, amount: 1 }).gainItems.length, 1);
  const {
    skins: [skin],
    equipped,
  } = ask('/kingdom/skin/list', { type: 0 });
  assert.equal(equipped, undefined);
  const [[code, type, value]] = skin.abilities;
  const power = () =>
    kingdom.computeBoostSums().find(([other, kind]) => other === code && kind === type)?.[2] || 0;
  const before = power();
  assert.equal(ask('/kingdom/skin/equip', { itemId: skin._id }).equipped._id, skin._id);
  assert.ok(Math.abs(power() - before - value) < 1e-6);
  const { info } = ask('/field/skin/info', { foId: `fo-${kingdom._id}` });
  assert.deepEqual([info.code, info.grade, info.abilities], [skin.code, 3, skin.abilities]);
  assert.equal(ask('/kingdom/skin/equip').equipped, undefined);
  assert.equal(power(), before);
  assert.equal(ask('/field/skin/info', { foId: `fo-${kingdom._id}` }), 'no_skin');
});

test('three unused skins of a grade merge into one of the next grade', t => {
  const { kingdom, ask } = guest(t);
  const [a, b, c, d] = [KEEP, KEEP, MILL, MILL].map(code => addSkin(kingdom, code)._id);
  const legend = addSkin(kingdom, KEEP, ItemGrade.legend)._id;
  ask('/kingdom/skin/equip', { itemId: d });
  const merge = (...skinIds) => ask('/item/combine/skin/legends', { skinIds });
  for (const [ids, code] of [
    [[a, b], 'wrong_skins'],
    [[a, a, b], 'wrong_skins'],
    [[a, b, legend], 'wrong_skins'],
    [[a, b, 'skin0'], 'no_skin'],
    [[a, b, d], 'locked_skin'],
  ])
    assert.equal(merge(...ids), code);
  assert.equal(kingdom.skins.length, 5);
  const { skin } = merge(a, b, c);
  assert.deepEqual([skin.grade, skin.abilities.length], [4, 2]);
  assert.deepEqual(
    kingdom.skins.map(({ _id }) => _id),
    [d, legend, skin._id],
  );
  const third = addSkin(kingdom, MILL, ItemGrade.legend)._id;
  assert.equal(ask('/item/combine/skin/mythic', { skinIds: [legend, skin._id, third] }).skin.grade, 5);
});

test('a merge sometimes gives two mythic skins, which the reply both has', t => {
  const { kingdom, ask } = guest(t);
  const merge = () => {
    const three = [1, 2, 3].map(() => addSkin(kingdom, MILL, ItemGrade.legend)._id);
    return ask('/item/combine/skin/mythic', { skinIds: three });
  };
  const made = Array.from({ length: 200 }, merge).flatMap(({ skin, second }) => [skin, second || []].flat());
  assert.ok(made.length > 200);
  assert.deepEqual(made, kingdom.skins);
});

test('DOV improves a skin, also the worn one', t => {
  const { kingdom, ask } = guest(t);
  const skin = addSkin(kingdom, KEEP);
  const {
    _id: itemId,
    abilities: [[, , weak]],
  } = skin;
  kingdom.give(ItemCode.dsa, 9999 - kingdom.count(ItemCode.dsa));
  assert.equal(ask('/item/enchant/skin', { itemId }), 'not_enough_dsa');
  kingdom.give(ItemCode.dsa, 1e7 - 9999);
  assert.equal(
    ask('/item/enchant/skin', { itemId: addSkin(kingdom, ItemCode.merry_christmas)._id }),
    'max_level',
  );
  ask('/kingdom/skin/equip', { itemId });
  const reply = ask('/item/enchant/skin', { itemId }); // the first enchantment never fails
  assert.deepEqual(
    [
      reply.enchant.result,
      reply.equipped.skinEnchantLevel,
      kingdom.look.skinEnchantLevel,
      kingdom.count(ItemCode.dsa),
    ],
    [true, 1, 1, 1e7 - 10000],
  );
  assert.ok(skin.abilities[0][2] > weak);
  const luck = t.mock.method(Math, 'random', () => 0.95);
  assert.equal(ask('/item/enchant/skin', { itemId }).enchant.result, false);
  assert.deepEqual([skin.skinEnchantLevel, kingdom.count(ItemCode.dsa)], [1, 1e7 - 50000]);
  luck.mock.mockImplementation(() => 0);
  while (skin.skinEnchantLevel < 10) ask('/item/enchant/skin', { itemId });
  assert.equal(ask('/item/enchant/skin', { itemId }), 'max_level');
});
