'use strict';
// Packs of resources on Ethereum, where one a day can go into the wallet.
const chain = require('./chain');
const { refuse } = require('../services/refuse');
const { ResourceCode, NftItemStatus, ResourceNftStatus } = require('../content/codes');
const { token, every, ofType, price, use, unlock, hasArrived } = require('./wallet_items');

const onEthereum = kingdom =>
  chain.walletItems(kingdom, 'resources', () =>
    every(kingdom).filter(({ status }) => [NftItemStatus.minted, ResourceNftStatus.gift].includes(status)),
  );

chain.counters.resources = kingdom =>
  (chain.networkOf(kingdom) === 'eth' ? onEthereum(kingdom) : ofType(kingdom, 0)).length;

const canMint = kingdom => kingdom.packedOn !== kingdom.game.today();

// A pack for Ethereum is made on the way.
chain.transactionTypes.resourceOut = {
  signed(kingdom, { code, amount }) {
    if (!canMint(kingdom) || kingdom.resources[code - ResourceCode.food] < amount) return false;
    kingdom.give(code, -amount);
    kingdom.packedOn = kingdom.game.today();
    return true;
  },
  done(kingdom, { itemCode, hash }) {
    const item = token(kingdom, itemCode, NftItemStatus.minted);
    onEthereum(kingdom).push(item);
    hasArrived(kingdom, item, hash);
  },
  failed(kingdom, { code, amount }) {
    kingdom.give(code, amount);
    kingdom.packedOn = 0;
  },
};

chain.onRestart(kingdom => unlock(kingdom, ['resources']));

const resourceList = kingdom => ({
  myResources: (chain.isLinked(kingdom) ? onEthereum(kingdom) : []).map(item => ({
    ...item,
    tokenId: Number(item.tokenId),
  })),
  canMint: canMint(kingdom),
});

module.exports = {
  onEthereum,

  '/land/myresources': ({ kingdom }) => resourceList(kingdom),
  '/land/resource/take'({ kingdom, ask: { wallet, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (!canMint(kingdom)) throw refuse('cant_mint_today');
    const [code, amount] = price(kingdom, itemCode, 1);
    return chain.createSigningPage(kingdom, 'resourceOut', {
      text: ['sign_pack_out'],
      wallet,
      itemCode,
      code,
      amount,
    });
  },
  '/land/resource/use': ({ kingdom, ask }) =>
    use(
      kingdom,
      ['resources'],
      chain.requireMatch(
        onEthereum(kingdom),
        ({ tokenId, status, mintKingdomId }) =>
          Number(tokenId) === ask.tokenId &&
          (status === NftItemStatus.minted ||
            (status === ResourceNftStatus.gift && mintKingdomId !== kingdom._id)),
      ),
      ask.wallet,
    ),
};
