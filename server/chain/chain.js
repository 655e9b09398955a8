'use strict';
// A simulated blockchain: what a player's wallet holds, the pages on which he signs transactions, and their
// outcome.
//
// Each type of transaction has handlers by its name. A rule creates a signing page, and its reply names the
// page:
//
//   chain.transactionTypes.skinOut = {
//     reserve(kingdom, transaction) { ... },   // after the signature: locks what is transferred. Returns false
//                                              // when it is no longer there, which cancels the transaction.
//     commit(kingdom, transaction) { ... },    // some seconds later, when the chain has confirmed it
//     rollBack(kingdom, transaction) { ... },  // or has rejected it
//   };
//   '/nft/skin/take': ({ kingdom, ask }) => chain.createSigningPage(kingdom, 'skinOut', {
//     text: ['sign_skin_out'], // key of the page's text, and the values in it
//     wallet: ask.wallet,  // refused when unknown; left out where the request names none
//     skin,                // and whatever else the handlers need: plain values, or objects of this kingdom
//   }),                    // returns { url, txCode }
//
// Each handler is optional. From the signature on, the transaction has a `hash`. No handler is called when
// the page is cancelled or never signed. Pending transactions are saved with the kingdom and complete even
// after a restart. The client learns of the outcome by a push or a mail, or when it queries again.
//
//   chain.addPendingTransaction(kingdom, 'friend', seconds)  a transaction that needs no signature
//   chain.walletItems(kingdom, 'skins', createFirst)     the wallet's items of a kind, created on first
//                                                        use. They are saved, so they must be plain values.
//   chain.removeFromWallet(kingdom, 'skins', skin)       false when it wasn't there
//   chain.requireFirstMatch(list, matches)               the first match, or a refusal
//   chain.counters.skin = kingdom => 3                   number of items that the wallet shows: of `land`,
//                                                        `resources`, `skin` or `drago`
//   chain.networkOf(kingdom)                             'eth' or 'polygon'
//   chain.logActivity(kingdom, { status, itemCode, tokenId, takeTxHash, mintTxHash, useTxHash })
const { createHash, randomBytes } = require('crypto');
const { registerTimers } = require('../services/timers');
const { refuse } = require('../services/refuse');

const WALLETS = ['metamask', 'dappcom', 'samsung', 'tp', 'mykey', 'trust', 'torus', 'imtoken'];
const KLIP = 'klip';
const INTEGRATED_WALLETS = ['facewallet', KLIP]; // wallets that need no separate browser wallet
const NETWORKS = ['eth', 'polygon'];
const CONFIRMATION_SECONDS = 8; // until the chain confirms or rejects a transaction
const MAX_ACTIVITY = 50;
const MAX_PAGES = 1000; // of all players together

const counters = {};

const chainOf = kingdom => (kingdom.chain ||= { held: {}, log: [] });
const addressOf = name => `0x${createHash('sha1').update(name).digest('hex')}`;
const isLinked = ({ user }) => Boolean(user.publicKey);
const networkOf = ({ user }) => user.network || 'polygon';

function walletItems(kingdom, kind, createFirst = () => []) {
  return (chainOf(kingdom).held[kind] ||= createFirst(kingdom));
}

function removeFromWallet(kingdom, kind, thing) {
  const list = walletItems(kingdom, kind);
  const place = list.indexOf(thing);
  if (place >= 0) list.splice(place, 1);
  return place >= 0;
}
function requireFirstMatch(list, matches) {
  const found = list.find(matches);
  if (!found) throw refuse('cant_find');
  return found;
}

function logActivity(kingdom, line) {
  const lines = chainOf(kingdom).log;
  lines.unshift({
    logDate: kingdom.game.isoNow(),
    status: 0,
    itemCode: 0,
    tokenId: '',
    takeTxHash: '',
    mintTxHash: '',
    useTxHash: '',
    ...line,
  });
  lines.splice(MAX_ACTIVITY);
}

// Links a wallet. KLAY are paid to the Klip wallet, which has its own address beside that of another wallet.
// A player with only the Klip wallet uses it for everything.
function linkWallet(kingdom, wallet) {
  const { user } = kingdom;
  if (wallet === KLIP) user.klip = addressOf(`${kingdom._id} ${KLIP}`);
  if (wallet === KLIP && isLinked(kingdom)) return;
  Object.assign(user, { wallet, publicKey: addressOf(kingdom._id) });
}

function clearWalletAddressAndSigningPages(kingdom) {
  const { user, game } = kingdom;
  if (user.wallet === KLIP) user.klip = '';
  user.publicKey = '';
  game.invalidateSigningPages(kingdom);
}

// A secret that identifies the owner on the site about lands, since wallet addresses are public.
const landSiteKey = ({ user }) => (user.siteKey ||= randomBytes(12).toString('hex'));

const countWalletItems = (kingdom, kind) => counters[kind]?.(kingdom) || 0;

function walletRecord(kingdom) {
  if (!isLinked(kingdom)) return {};
  const { publicKey, wallet } = kingdom.user;
  return {
    wallet: { publicKey, wallet, network: networkOf(kingdom), key: landSiteKey(kingdom) },
    nft: {
      land: countWalletItems(kingdom, 'land'),
      resources: countWalletItems(kingdom, 'resources'),
      skin: countWalletItems(kingdom, 'skin'),
      drago: countWalletItems(kingdom, 'drago'),
    },
  };
}

// Drops the oldest page when there are too many: unsigned pages would pile up in the saved game.
function addCapped(pages, id, page) {
  pages.set(id, page);
  if (pages.size > MAX_PAGES) pages.delete(pages.keys().next().value);
}

const randomHash = () => `0x${randomBytes(32).toString('hex')}`;

// --- pending transactions

const transactionTypes = {};
const pendingTransactions = kingdom => (chainOf(kingdom).underway ||= []);
const isInTransaction = (kingdom, thing) =>
  pendingTransactions(kingdom).some(transaction => Object.values(transaction).includes(thing));

function commitOrRollBack(kingdom, transaction) {
  const list = pendingTransactions(kingdom);
  if (!list.includes(transaction)) return;
  list.splice(list.indexOf(transaction), 1);
  transactionTypes[transaction.kind]?.[transaction.how === 'fail' ? 'rollBack' : 'commit']?.(
    kingdom,
    transaction,
  );
}

registerTimers({ chainTransactionDone: commitOrRollBack });
function scheduleCompletion(kingdom, transaction) {
  const { game } = kingdom;
  if (transaction.hash) addCapped(game.transactions, transaction.hash, transaction);
  game.schedule(transaction.end, 'chainTransactionDone', kingdom, transaction);
}

function addPendingTransaction(kingdom, kind, seconds, transaction = {}) {
  Object.assign(transaction, { kind, end: kingdom.game.now() + seconds * 1000 });
  pendingTransactions(kingdom).push(transaction);
  scheduleCompletion(kingdom, transaction);
}

// Checks that run after a restart. They unlock items whose transaction is no longer pending.
const checks = [];
const addRestartCheck = checkKingdom => {
  checks.push(checkKingdom);
};
function resumeTransactions(kingdom) {
  for (const transaction of pendingTransactions(kingdom)) scheduleCompletion(kingdom, transaction);
  for (const check of checks) check(kingdom);
}

// --- pages

function createSigningPage(kingdom, kind, { wallet, ...transaction }) {
  const { game } = kingdom;
  if (wallet !== undefined && ![...WALLETS, ...INTEGRATED_WALLETS].includes(wallet))
    throw refuse('wrong_wallet');
  if (kind !== 'link' && !isLinked(kingdom)) throw refuse('no_wallet');
  const txCode = randomBytes(12).toString('hex');
  addCapped(game.signingPages, txCode, { kingdom, kind, move: transaction });
  return { url: `${game.address}/sign.html?id=${txCode}`, txCode };
}

// Handles the player's choice on a signing page: 'sign', 'cancel', or 'fail', a signed transaction that the
// chain rejects. Returns the result, or undefined when the page is no longer valid.
function handleSigningChoice(game, txCode, how, confirmationSeconds = CONFIRMATION_SECONDS / game.fast) {
  const page = game.signingPages.get(txCode);
  if (!page || !['sign', 'cancel', 'fail'].includes(how)) return undefined;
  game.signingPages.delete(txCode);
  if (how === 'cancel') return { how };
  const { kingdom, kind, move: transaction } = page;
  const hash = randomHash();
  Object.assign(transaction, { hash, how });
  game.delayReplyUntilSaved();
  if (transactionTypes[kind].reserve?.(kingdom, transaction) === false) return { how: 'late' };
  addPendingTransaction(kingdom, kind, confirmationSeconds, transaction);
  if (!confirmationSeconds) commitOrRollBack(kingdom, transaction);
  return { how, hash };
}

// --- confirmations in the Klip application, which answers with the key and the device's name

const confirmationRequests = kingdom => (chainOf(kingdom).requests ||= new Map());

function createConfirmationKey(kingdom, purpose, more) {
  const key = randomBytes(12).toString('hex');
  addCapped(confirmationRequests(kingdom), key, { purpose, more });
  return key;
}

function requireConfirmation(kingdom, purpose, answer) {
  const [device, key] = String(answer).split(' ');
  const request = confirmationRequests(kingdom).get(key || device);
  if (request?.purpose !== purpose) throw refuse('wrong_key');
  if (!key) throw refuse('not_confirmed');
  return request.more;
}

module.exports = {
  WALLETS,
  NETWORKS,
  counters,
  walletItems,
  removeFromWallet,
  requireFirstMatch,
  logActivity,
  linkWallet,
  clearWalletAddressAndSigningPages,
  walletRecord,
  landSiteKey,
  isLinked,
  addressOf,
  networkOf,
  transactionTypes,
  isInTransaction,
  addPendingTransaction,
  resumeTransactions,
  addRestartCheck,
  createSigningPage,
  handleSigningChoice,
  createConfirmationKey,
  requireConfirmation,
  randomHash,
  activity: kingdom => chainOf(kingdom).log,
};
