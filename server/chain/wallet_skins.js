'use strict';
// Skins that live in a wallet, and their way there and back.
const { ItemGrade, NftItemStatus } = require('../content/codes');
const chain = require('./chain');
const { add, info } = require('../profile/skins');
const { refuse } = require('../services/refuse');
const { tables } = require('../state/tables');

function skins(kingdom) {
  return chain.walletItems(kingdom, 'skins', () => {
    add(kingdom, tables.skin[1].code, ItemGrade.legend); // one to send
    return [0, 2, 3].map(i => ({
      _id: kingdom.game.newId('skin'),
      amount: 1,
      nftStatus: 0,
      ...info({ skin: tables.skin[i].code, skinGrade: ItemGrade.legend, skinEnchantLevel: i }),
    }));
  });
}
chain.counters.skin = kingdom => skins(kingdom).length;

// On its way, a skin goes nowhere else.
function leave(skin, list) {
  if (skin.nftStatus || !list.includes(skin)) return false;
  skin.nftStatus = 1;
  return true;
}
function stay(kingdom, { skin }) {
  skin.nftStatus = 0;
}

chain.transactionTypes.skinOut = {
  signed: (kingdom, { skin }) => skin !== kingdom.skin && leave(skin, kingdom.skins),
  done(kingdom, { skin, hash }) {
    kingdom.skins = kingdom.skins.filter(other => other !== skin);
    skins(kingdom).push(Object.assign(skin, { nftStatus: 0 }));
    chain.logActivity(kingdom, { status: NftItemStatus.minted, itemCode: skin.code, mintTxHash: hash });
  },
  failed: stay,
};

chain.transactionTypes.skinIn = {
  signed: (kingdom, { skin }) => leave(skin, skins(kingdom)),
  done(kingdom, { skin, hash }) {
    if (!chain.removeFromWallet(kingdom, 'skins', skin)) return;
    kingdom.skins.push(Object.assign(skin, { nftStatus: 0 }));
    chain.logActivity(kingdom, { status: NftItemStatus.used, itemCode: skin.code, useTxHash: hash });
  },
  failed: stay,
};

chain.onRestart(kingdom => {
  for (const skin of [...kingdom.skins, ...(kingdom.chain?.held.skins || [])])
    if (!chain.isInTransaction(kingdom, skin)) skin.nftStatus = 0;
});

module.exports = {
  '/nft/skin/list': ({ kingdom }) => ({ skins: chain.isLinked(kingdom) ? skins(kingdom) : [], ready: false }),
  '/nft/skin/take'({ kingdom, ask }) {
    const skin = chain.requireMatch(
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
      skin: chain.requireMatch(skins(kingdom), ({ _id, nftStatus }) => _id === ask.itemId && !nftStatus),
    }),
};
