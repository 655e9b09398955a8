'use strict';
// Packs of resources on Ethereum, where one pack a day can be transferred to the wallet.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { ResourceCode, NftItemStatus, ResourceNftStatus } = require('../content/codes');
const {
  newTokenRecord,
  firstWalletPacks,
  polygonItemsOfType,
  packCostOrRefuse,
  createUsePage,
  unlockAbandonedItems,
  logAndMailArrivalInWallet,
} = require('./wallet_items');

const packsOwnedOnEthereum = kingdom =>
  chain.walletItems(kingdom, 'resources', () =>
    firstWalletPacks(kingdom).filter(({ status }) =>
      [NftItemStatus.minted, ResourceNftStatus.gift].includes(status),
    ),
  );

chain.counters.resources = kingdom =>
  (chain.networkOf(kingdom) === 'eth' ? packsOwnedOnEthereum(kingdom) : polygonItemsOfType(kingdom, 0))
    .length;

const canTransferToday = kingdom => kingdom.lastPackDay !== kingdom.game.dayNumber();

function tryTakeForDailyTransfer(kingdom, { code, amount }) {
  if (!canTransferToday(kingdom) || kingdom.resources[code - ResourceCode.food] < amount) return false;
  kingdom.give(code, -amount);
  kingdom.lastPackDay = kingdom.game.dayNumber();
  return true;
}
function addMintedPackToWalletAndMail(kingdom, { itemCode, hash }) {
  const item = newTokenRecord(kingdom, itemCode, NftItemStatus.minted);
  packsOwnedOnEthereum(kingdom).push(item);
  logAndMailArrivalInWallet(kingdom, item, hash);
}
function refundDailyTransfer(kingdom, { code, amount }) {
  kingdom.give(code, amount);
  kingdom.lastPackDay = 0;
}

// On Ethereum the pack is only created when the chain has confirmed the transfer.
chain.transactionTypes.resourceOut = {
  reserve: tryTakeForDailyTransfer,
  commit: addMintedPackToWalletAndMail,
  rollBack: refundDailyTransfer,
};

chain.addRestartCheck(kingdom => unlockAbandonedItems(kingdom, ['resources']));

const ownedEthereumPacksReply = kingdom => ({
  myResources: (chain.isLinked(kingdom) ? packsOwnedOnEthereum(kingdom) : []).map(item => ({
    ...item,
    tokenId: Number(item.tokenId),
  })),
  canMint: canTransferToday(kingdom),
});

module.exports = {
  packsOwnedOnEthereum,

  '/land/myresources': ({ kingdom }) => ownedEthereumPacksReply(kingdom),
  '/land/resource/take'({ kingdom, ask: { wallet, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (!canTransferToday(kingdom)) throw refuse('cant_mint_today');
    const [code, amount] = packCostOrRefuse(kingdom, itemCode, 1);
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
        packsOwnedOnEthereum(kingdom),
        ({ tokenId, status, mintKingdomId }) =>
          Number(tokenId) === ask.tokenId &&
          (status === NftItemStatus.minted ||
            (status === ResourceNftStatus.gift && mintKingdomId !== kingdom._id)),
      ),
      ask.wallet,
    ),
};
