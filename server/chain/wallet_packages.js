'use strict';
// Packages in a wallet, which the player can open in his kingdom.
const chain = require('./chain');
const { NftItemStatus } = require('../content/codes');
const { packageMailArgs } = require('../social/mail_parts');
const { numberedColumns, tables } = require('../state/tables');

const FIRST_PACKAGE = 80200102; // small packages in a new wallet

const packageIdsInWallet = kingdom =>
  chain.walletItems(kingdom, 'packages', () => [`1${FIRST_PACKAGE}01`, `2${FIRST_PACKAGE}03`]);
// Packages that can be opened: those without a pending transaction
const openablePackageIds = kingdom =>
  packageIdsInWallet(kingdom).filter(id => !chain.isInTransaction(kingdom, id));

function openPackageAndMail(kingdom, { id, hash }) {
  if (!chain.removeFromWallet(kingdom, 'packages', id)) return;
  chain.logActivity(kingdom, { status: NftItemStatus.used, tokenId: id, useTxHash: hash });
  const row = tables.pkg.find(({ code }) => code === Number(id.slice(-10, -2)));
  const gains = numberedColumns(row, 'item_code_#', 'item_amount_#').map(([code, amount]) => [
    code,
    amount * Number(id.slice(-2)),
  ]);
  for (const [code, amount] of gains) kingdom.give(code, amount);
  kingdom.sendMail(...packageMailArgs(row.code, gains));
}
const isOpenable = (kingdom, { id }) => openablePackageIds(kingdom).includes(id);
chain.transactionTypes.packageIn = {
  reserve: isOpenable,
  commit: openPackageAndMail,
};

module.exports = {
  '/nft/pkg/list': ({ kingdom }) => ({ pkgs: chain.isLinked(kingdom) ? openablePackageIds(kingdom) : [] }),
  '/nft/pkg/use': ({ kingdom, ask }) =>
    chain.createSigningPage(kingdom, 'packageIn', {
      text: ['sign_package_in'],
      wallet: ask.wallet,
      id: chain.requireFirstMatch(openablePackageIds(kingdom), id => id === ask.tokenId),
    }),
};
