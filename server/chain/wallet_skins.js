'use strict';
// Skins in a wallet, and their transfers between wallet and kingdom.
const { ItemGrade, NftItemStatus } = require('../content/codes');
const chain = require('./chain');
const { addSkin, skinWithAbilities } = require('../profile/skins');
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');

function walletSkins(kingdom) {
  return chain.walletItems(kingdom, 'skins', () => {
    addSkin(kingdom, tables.skin[1].code, ItemGrade.legend); // a skin that can be transferred to the wallet
    return [0, 2, 3].map(i => ({
      _id: kingdom.game.newId('skin'),
      amount: 1,
      nftStatus: 0,
      ...skinWithAbilities({ skin: tables.skin[i].code, skinGrade: ItemGrade.legend, skinEnchantLevel: i }),
    }));
  });
}
chain.counters.skin = kingdom => walletSkins(kingdom).length;

// Locks a skin for a transfer. Returns false when it is locked already or gone.
function tryLockSkin(skin, availableSkins) {
  if (skin.nftStatus || !availableSkins.includes(skin)) return false;
  skin.nftStatus = 1;
  return true;
}
function unlockSkinAfterFailure(kingdom, { skin }) {
  skin.nftStatus = 0;
}

function moveSkinToWallet(kingdom, { skin, hash }) {
  kingdom.skins = kingdom.skins.filter(other => other !== skin);
  walletSkins(kingdom).push(Object.assign(skin, { nftStatus: 0 }));
  chain.logActivity(kingdom, { status: NftItemStatus.minted, itemCode: skin.code, mintTxHash: hash });
}
const tryLockKingdomSkin = (kingdom, { skin }) => skin !== kingdom.skin && tryLockSkin(skin, kingdom.skins);
chain.transactionTypes.skinOut = {
  reserve: tryLockKingdomSkin,
  commit: moveSkinToWallet,
  rollBack: unlockSkinAfterFailure,
};

function moveSkinToKingdom(kingdom, { skin, hash }) {
  if (!chain.removeFromWallet(kingdom, 'skins', skin)) return;
  kingdom.skins.push(Object.assign(skin, { nftStatus: 0 }));
  chain.logActivity(kingdom, { status: NftItemStatus.used, itemCode: skin.code, useTxHash: hash });
}
const tryLockWalletSkin = (kingdom, { skin }) => tryLockSkin(skin, walletSkins(kingdom));
chain.transactionTypes.skinIn = {
  reserve: tryLockWalletSkin,
  commit: moveSkinToKingdom,
  rollBack: unlockSkinAfterFailure,
};

chain.addRestartCheck(kingdom => {
  for (const skin of [...kingdom.skins, ...(kingdom.chain?.held.skins || [])])
    if (!chain.isInTransaction(kingdom, skin)) skin.nftStatus = 0;
});

module.exports = {
  '/nft/skin/list': ({ kingdom }) => ({
    skins: chain.isLinked(kingdom) ? walletSkins(kingdom) : [],
    ready: false,
  }),
  '/nft/skin/take'({ kingdom, ask }) {
    const skin = chain.requireFirstMatch(
      kingdom.skins,
      ({ _id, grade }) => _id === ask.itemId && grade >= ItemGrade.legend,
    );
    if (skin === kingdom.skin || skin.nftStatus) throw refuse('locked_skin');
    return chain.createSigningPage(kingdom, 'skinOut', {
      text: ['sign_skin_out'],
      wallet: ask.wallet,
      skin,
    });
  },
  '/nft/skin/put': ({ kingdom, ask }) =>
    chain.createSigningPage(kingdom, 'skinIn', {
      text: ['sign_skin_in'],
      wallet: ask.wallet,
      skin: chain.requireFirstMatch(
        walletSkins(kingdom),
        ({ _id, nftStatus }) => _id === ask.itemId && !nftStatus,
      ),
    }),
};
