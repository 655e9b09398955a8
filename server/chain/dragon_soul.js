'use strict';
// Dragon souls: an item that strengthens a dragon, and that players get by giving up another dragon.
const chain = require('./chain');
const { requireDragon } = require('./dragon_nest');
const dragons = require('./dragons');
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');
const { ItemCode, DragoLairStatus, NftItemStatus } = require('../content/codes');

// Checked again on signing: the dragon may have left the nest since the page was created.
const isRestingInNest = (kingdom, dragon) =>
  !dragon.isEgg && !dragon.leaving && dragons.statusOf(kingdom, dragon) === DragoLairStatus.joined;

function tryLockRestingDragon(kingdom, { dragon, hash }) {
  if (!isRestingInNest(kingdom, dragon)) return false;
  dragon.leaving = hash;
  return true;
}
function exchangeForSouls(kingdom, { dragon, hash }) {
  const held = chain.walletItems(kingdom, 'dragons');
  const { soul_min: least, soul_max: most } = tables.drago_soul_extract[dragon.legends.length];
  held.splice(held.indexOf(dragon), 1);
  kingdom.give(ItemCode.ds, least + kingdom.land.roll(most - least + 1));
  chain.logActivity(kingdom, {
    status: NftItemStatus.used,
    itemCode: ItemCode.ds,
    tokenId: String(dragon.tokenId),
    useTxHash: hash,
  });
}
function unlockDragonAfterFailure(kingdom, { dragon }) {
  delete dragon.leaving;
}
chain.transactionTypes.soulOut = {
  reserve: tryLockRestingDragon,
  commit: exchangeForSouls,
  rollBack: unlockDragonAfterFailure,
};

module.exports = {
  '/drago/fusion'({ kingdom, ask }) {
    const dragon = requireDragon(kingdom, ask);
    const row = tables.drago_fusion[dragon.fusion + 1];
    if (!row) throw refuse('max_level');
    if (!dragon.place) throw refuse('invalid_drago_status');
    if (dragon.isRented) throw refuse('no_drago_owner');
    kingdom.pay([
      [ItemCode.ds, row.soul],
      [ItemCode.dsa, row.need_dsa],
    ]);
    const fusionSucceeded = kingdom.land.roll(1000) < row.prob * 1000;
    if (fusionSucceeded) dragon.fusion++;
    else kingdom.give(ItemCode.dsa, row.dsa);
    return {
      fusionSucceeded,
      [fusionSucceeded ? 'newDrago' : 'beforeDrago']: dragons.dragonRecord(kingdom, dragon),
      items: fusionSucceeded ? [] : [{ code: ItemCode.dsa, amount: row.dsa }],
    };
  },

  '/nft/drago/extract'({ kingdom, ask: { wallet, tokenId } }) {
    const dragon = dragons.dragonsOf(kingdom).find(one => one.tokenId === tokenId);
    if (!dragon || !isRestingInNest(kingdom, dragon) || dragon.network !== 1)
      throw refuse('invalid_drago_extraction');
    if (dragon.isRented) throw refuse('no_drago_owner');
    return chain.createSigningPage(kingdom, 'soulOut', {
      // The token's number is a name, so it is text and isn't formatted as an amount.
      text: ['sign_soul_out', String(tokenId)],
      wallet,
      dragon,
    });
  },
};
