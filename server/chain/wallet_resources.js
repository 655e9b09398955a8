'use strict';
// Packs of resources on Ethereum, where one pack a day can be transferred to the wallet.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { ResourceCode, NftItemStatus, ResourceNftStatus } = require('../content/codes');
const {
  newTokenRecord,
  firstWalletPacks,
  polygonItemsOfType,
  requirePackCost,
  createUsePage,
  unlockAbandonedItems,
  reportArrivalInWallet,
} = require('./wallet_items');

const ethereumPacks = kingdom =>
  chain.walletItems(kingdom, 'resources', () =>
    firstWalletPacks(kingdom).filter(({ status }) =>
      [NftItemStatus.minted, ResourceNftStatus.gift].includes(status),
    ),
  );

chain.counters.resources = kingdom =>
  (chain.networkOf(kingdom) === 'eth' ? ethereumPacks(kingdom) : polygonItemsOfType(kingdom, 0)).length;

const canTransferToday = kingdom => kingdom.lastPackDay !== kingdom.game.dayNumber();

function tryDeductPackResources(kingdom, { code, amount }) {
  if (!canTransferToday(kingdom) || kingdom.resources[code - ResourceCode.food] < amount) return false;
  kingdom.give(code, -amount);
  kingdom.lastPackDay = kingdom.game.dayNumber();
  return true;
}
function addPackToWallet(kingdom, { itemCode, hash }) {
  const item = newTokenRecord(kingdom, itemCode, NftItemStatus.minted);
  ethereumPacks(kingdom).push(item);
  reportArrivalInWallet(kingdom, item, hash);
}
function refundPackResources(kingdom, { code, amount }) {
  kingdom.give(code, amount);
  kingdom.lastPackDay = 0;
}

// On Ethereum the pack is only created when the chain has confirmed the transfer.
chain.transactionTypes.resourceOut = {
  reserve: tryDeductPackResources,
  commit: addPackToWallet,
  rollBack: refundPackResources,
};

chain.onRestart(kingdom => unlockAbandonedItems(kingdom, ['resources']));

const ethereumPacksReply = kingdom => ({
  myResources: (chain.isLinked(kingdom) ? ethereumPacks(kingdom) : []).map(item => ({
    ...item,
    tokenId: Number(item.tokenId),
  })),
  canMint: canTransferToday(kingdom),
});

module.exports = {
  ethereumPacks,

  '/land/myresources': ({ kingdom }) => ethereumPacksReply(kingdom),
  '/land/resource/take'({ kingdom, ask: { wallet, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (!canTransferToday(kingdom)) throw refuse('cant_mint_today');
    const [code, amount] = requirePackCost(kingdom, itemCode, 1);
    return chain.createSigningPage(kingdom, 'resourceOut', {
      text: ['sign_pack_out'],
      wallet,
      itemCode,
      code,
      amount,
    });
  },
  '/land/resource/use': ({ kingdom, ask }) =>
    createUsePage(
      kingdom,
      ['resources'],
      chain.requireFirstMatch(
        ethereumPacks(kingdom),
        ({ tokenId, status, mintKingdomId }) =>
          Number(tokenId) === ask.tokenId &&
          (status === NftItemStatus.minted ||
            (status === ResourceNftStatus.gift && mintKingdomId !== kingdom._id)),
      ),
      ask.wallet,
    ),
};
