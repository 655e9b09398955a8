'use strict';
// The chain on this machine: what a player's wallet holds, and the pages on which its owner signs
// whatever moves there.
//
// A rule that moves something asks for a page, and its reply names it:
//
//   '/nft/skin/take': ({ kingdom, ask }) => chain.page(kingdom, {
//     text: 'Send the skin to your wallet.',
//     wallet: ask.wallet,                  // refused when nobody knows it; leave it out where none is named
//     signed(hash) { skin.status = 1; },   // at once: now it is on its way
//     done(hash) { skin.status = 4; },     // seconds later, on the chain for good
//     undone(why) { skin.status = 0; },    // 'cancelled' at once, or 'failed' in place of `done`
//   }),                                    // gives { url, txCode }
//
// All of them may be missing. Of a page that is left open nobody hears anything. The game learns of
// the end by what `done` and `undone` push or write, or when it asks anew.
//
//   chain.held(kingdom, 'skins', () => [...])     what the wallet holds of a kind, made when first asked for,
//                                                 and kept with the kingdom: plain values
//   chain.counts.skin = kingdom => 3              how many of `land`, `resources`, `skin`, `drago` the wallet says it has
//   chain.network(kingdom)                        'eth' or 'polygon'
//   chain.log(kingdom, { status, itemCode, tokenId, takeTxHash, mintTxHash, useTxHash })   a line of the wallet's activity
const { createHash, randomBytes } = require('crypto');
const { refuse } = require('./refuse');

const WALLETS = ['metamask', 'dappcom', 'samsung', 'tp', 'mykey', 'trust', 'torus', 'imtoken'];
const KLIP = 'klip';
const OWN = ['facewallet', KLIP]; // come with an account, or with an application of their own
const NETWORKS = ['eth', 'polygon'];
const SECONDS = 8; // until the chain has made up its mind
const MOST_LINES = 50;

const counts = {};

const chainOf = kingdom => (kingdom.chain ||= { held: {}, log: [] });
const addressOf = name => `0x${createHash('sha1').update(name).digest('hex')}`;
const isLinked = ({ user }) => Boolean(user.publicKey);
const network = ({ user }) => user.network || 'polygon';

function held(kingdom, kind, first = () => []) {
  return (chainOf(kingdom).held[kind] ||= first(kingdom));
}

function log(kingdom, line) {
  const lines = chainOf(kingdom).log;
  lines.unshift({ logDate: kingdom.game.date(), status: 0, itemCode: 0, tokenId: '', takeTxHash: '', mintTxHash: '', useTxHash: '', ...line });
  lines.splice(MOST_LINES);
}

// The Klip wallet, to which KLAY are paid, has an address of its own beside another wallet's. Who has only that
// one uses it for everything.
function link(kingdom, wallet) {
  const { user } = kingdom;
  if (wallet === KLIP) user.klip = addressOf(`${kingdom._id} ${KLIP}`);
  if (wallet === KLIP && isLinked(kingdom)) return;
  Object.assign(user, { wallet, publicKey: addressOf(kingdom._id) });
}

function unlink({ user }) {
  if (user.wallet === KLIP) user.klip = '';
  user.publicKey = '';
}

function info(kingdom) {
  if (!isLinked(kingdom)) return {};
  const { publicKey, wallet } = kingdom.user,
    count = kind => counts[kind]?.(kingdom) || 0;
  return { wallet: { publicKey, wallet, network: network(kingdom) }, nft: { land: count('land'), resources: count('resources'), skin: count('skin'), drago: count('drago') } };
}

const newHash = () => `0x${randomBytes(32).toString('hex')}`;

// --- pages

function page(kingdom, { wallet, isLink = false, ...page }) {
  const { game } = kingdom;
  if (wallet !== undefined && ![...WALLETS, ...OWN].includes(wallet)) throw refuse('wrong_wallet');
  if (!isLink && !isLinked(kingdom)) throw refuse('no_wallet');
  const txCode = randomBytes(12).toString('hex');
  game.signing.set(txCode, { kingdom, ...page });
  return { url: `${game.address}/sign.html?id=${txCode}`, txCode };
}

// Its owner signs ('sign'), or doesn't ('cancel'), or signs what the chain then turns down ('fail').
// Gives what became of it, or nothing when the page is no longer good.
function decide(game, txCode, how, seconds = SECONDS / game.fast) {
  const open = game.signing.get(txCode);
  if (!open || !['sign', 'cancel', 'fail'].includes(how)) return undefined;
  game.signing.delete(txCode);
  const { kingdom, signed, done, undone } = open;
  if (how === 'cancel') {
    undone?.call(open, 'cancelled');
    return { how };
  }
  const hash = newHash(),
    end = () => (how === 'sign' ? done?.call(open, hash) : undone?.call(open, 'failed', hash));
  game.transactions.set(hash, { text: open.text, how, end: game.now() + seconds * 1000 });
  signed?.call(open, hash);
  if (!seconds) end();
  else game.at(game.now() + seconds * 1000, () => { if (game.kingdoms.has(kingdom._id)) end(); });
  return { how, hash };
}

// --- what is confirmed in an application, outside the game: it answers with the key and the device's name

function request(kingdom, purpose, more) {
  const key = randomBytes(12).toString('hex');
  kingdom.game.wallets.set(key, { kingdom, purpose, more });
  return key;
}

function confirmed(kingdom, purpose, answer) {
  const [device, key] = String(answer).split(' '),
    asked = kingdom.game.wallets.get(key || device);
  if (asked?.kingdom !== kingdom || asked.purpose !== purpose) throw refuse('wrong_key');
  if (!key) throw refuse('not_confirmed');
  return asked.more;
}

module.exports = { WALLETS, NETWORKS, counts, held, log, link, unlink, info, isLinked, addressOf, network, page, decide, request, confirmed, hash: newHash, lines: kingdom => chainOf(kingdom).log };
