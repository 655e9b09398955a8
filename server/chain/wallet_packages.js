'use strict';
// Packages that live in a wallet, until the player opens them in his kingdom.
const chain = require('./chain');
const { NftItemStatus } = require('../content/codes');
const { delivery } = require('../social/mail_parts');
const { columns, tables } = require('../state/tables');

const BASKET = 80200102; // a small one, for the beginning

const packages = kingdom => chain.walletItems(kingdom, 'packages', () => [`1${BASKET}01`, `2${BASKET}03`]);
// One on its way into the game can't be opened once more.
const closed = kingdom => packages(kingdom).filter(id => !chain.isInTransaction(kingdom, id));

chain.transactionTypes.packageIn = {
  signed: (kingdom, { id }) => closed(kingdom).includes(id),
  done(kingdom, { id, hash }) {
    if (!chain.removeFromWallet(kingdom, 'packages', id)) return;
    chain.logActivity(kingdom, { status: NftItemStatus.used, tokenId: id, useTxHash: hash });
    const row = tables.pkg.find(({ code }) => code === Number(id.slice(-10, -2)));
    const gains = columns(row, 'item_code_#', 'item_amount_#').map(([code, amount]) => [
      code,
      amount * Number(id.slice(-2)),
    ]);
    for (const [code, amount] of gains) kingdom.give(code, amount);
    kingdom.mail(...delivery(row.code, gains));
  },
};

module.exports = {
  '/nft/pkg/list': ({ kingdom }) => ({ pkgs: chain.isLinked(kingdom) ? closed(kingdom) : [] }),
  '/nft/pkg/use': ({ kingdom, ask }) =>
    chain.createSigningPage(kingdom, 'packageIn', {
      text: ['sign_package_in'],
      wallet: ask.wallet,
      id: chain.requireMatch(closed(kingdom), id => id === ask.tokenId),
    }),
};
