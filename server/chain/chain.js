'use strict';
// The chain on this machine: what a player's wallet holds, and the pages on which the player signs
// whatever moves into the wallet or out of it.
//
// Each kind of move has a name, and functions that say what happens then. A rule asks for a page, and its
// reply names the page:
//
//   chain.moves.skinOut = {
//     signed(kingdom, move) { move.skin.status = 1; },  // at once: now it is on its way; false when
//                                                       // it has gone since, and then nothing happens
//     done(kingdom, move) { move.skin.status = 4; },    // seconds later, on the chain for good
//     failed(kingdom, move) { move.skin.status = 0; },  // or the chain turned it down
//   };
//   '/nft/skin/take': ({ kingdom, ask }) => chain.page(kingdom, 'skinOut', {
//     text: ['sign_skin_out'], // and what its places hold
//     wallet: ask.wallet,  // refused when nobody knows it; leave it out where none is named
//     skin,                // and whatever else these need: plain values, and things of this kingdom
//   }),                    // gives { url, txCode }
//
// Any of the three functions may be missing; from the signature on the move has its `hash`. When a page
// is left open or cancelled, none of them is called. Moves under way are kept with the kingdom, and come
// to their end also when the server began anew meanwhile. The game learns of a move by pushes or letters,
// or when it asks anew.
//
//   chain.start(kingdom, 'friend', seconds)       the same for what needs no signature
//   chain.held(kingdom, 'skins', () => [...])     what the wallet holds of a kind, made when first asked for,
//                                                 and kept with the kingdom: plain values
//   chain.drop(kingdom, 'skins', skin)            takes one out of there; false when it has gone before
//   chain.pick(list, fits)                        what a request means, refused when nothing fits
//   chain.counts.skin = kingdom => 3              what the wallet says it has of a kind: `land`, `resources`,
//                                                 `skin` or `drago`
//   chain.network(kingdom)                        'eth' or 'polygon'
//   chain.log(kingdom, { status, itemCode, tokenId, takeTxHash, mintTxHash, useTxHash })
//                                                 a line of the wallet's activity
const { createHash, randomBytes } = require('crypto');
const { registerTimers } = require('../services/timers');
const { refuse } = require('../services/refuse');

const WALLETS = ['metamask', 'dappcom', 'samsung', 'tp', 'mykey', 'trust', 'torus', 'imtoken'];
const KLIP = 'klip';
const OWN = ['facewallet', KLIP]; // come with an account, or with an application of their own
const NETWORKS = ['eth', 'polygon'];
const SECONDS = 8; // until the chain has made up its mind
const MOST_LINES = 50;
const MOST_PAGES = 1000; // of all players; whoever opens one that is older begins again

const counts = {};

const chainOf = kingdom => (kingdom.chain ||= { held: {}, log: [] });
const addressOf = name => `0x${createHash('sha1').update(name).digest('hex')}`;
const isLinked = ({ user }) => Boolean(user.publicKey);
const network = ({ user }) => user.network || 'polygon';

function held(kingdom, kind, first = () => []) {
  return (chainOf(kingdom).held[kind] ||= first(kingdom));
}

function drop(kingdom, kind, thing) {
  const list = held(kingdom, kind);
  const place = list.indexOf(thing);
  if (place >= 0) list.splice(place, 1);
  return place >= 0;
}
function pick(list, fits) {
  const found = list.find(fits);
  if (!found) throw refuse('cant_find');
  return found;
}

function log(kingdom, line) {
  const lines = chainOf(kingdom).log;
  lines.unshift({
    logDate: kingdom.game.date(),
    status: 0,
    itemCode: 0,
    tokenId: '',
    takeTxHash: '',
    mintTxHash: '',
    useTxHash: '',
    ...line,
  });
  lines.splice(MOST_LINES);
}

// The Klip wallet, to which KLAY are paid, has an address of its own beside another wallet's. A player
// who has only the Klip wallet uses it for everything.
function link(kingdom, wallet) {
  const { user } = kingdom;
  if (wallet === KLIP) user.klip = addressOf(`${kingdom._id} ${KLIP}`);
  if (wallet === KLIP && isLinked(kingdom)) return;
  Object.assign(user, { wallet, publicKey: addressOf(kingdom._id) });
}

function unlink(kingdom) {
  const { user, game } = kingdom;
  if (user.wallet === KLIP) user.klip = '';
  user.publicKey = '';
  game.closePages(kingdom);
}

// Everybody knows a wallet's address. By the key the site about lands knows its owner.
const siteKey = ({ user }) => (user.siteKey ||= randomBytes(12).toString('hex'));

function info(kingdom) {
  if (!isLinked(kingdom)) return {};
  const { publicKey, wallet } = kingdom.user;
  const count = kind => counts[kind]?.(kingdom) || 0;
  return {
    wallet: { publicKey, wallet, network: network(kingdom), key: siteKey(kingdom) },
    nft: { land: count('land'), resources: count('resources'), skin: count('skin'), drago: count('drago') },
  };
}

// Else pages that nobody signs would fill the kept game for ever.
function keep(pages, id, page) {
  pages.set(id, page);
  if (pages.size > MOST_PAGES) pages.delete(pages.keys().next().value);
}

const newHash = () => `0x${randomBytes(32).toString('hex')}`;

// --- what is under way

const moves = {};
const underway = kingdom => (chainOf(kingdom).underway ||= []);
const isMoving = (kingdom, thing) => underway(kingdom).some(move => Object.values(move).includes(thing));

function finish(kingdom, move) {
  const list = underway(kingdom);
  if (!list.includes(move)) return;
  list.splice(list.indexOf(move), 1);
  moves[move.kind]?.[move.how === 'fail' ? 'failed' : 'done']?.(kingdom, move);
}

registerTimers({ chainDecides: finish });
function follow(kingdom, move) {
  const { game } = kingdom;
  if (move.hash) keep(game.transactions, move.hash, move);
  game.schedule(move.end, 'chainDecides', kingdom, move);
}

function start(kingdom, kind, seconds, move = {}) {
  Object.assign(move, { kind, end: kingdom.game.now() + seconds * 1000 });
  underway(kingdom).push(move);
  follow(kingdom, move);
}

// Checks after the server's start: things that were locked for a move that is no longer under way are
// free again.
const checks = [];
const onStart = check => {
  checks.push(check);
};
function goOn(kingdom) {
  for (const move of underway(kingdom)) follow(kingdom, move);
  for (const check of checks) check(kingdom);
}

// --- pages

function page(kingdom, kind, { wallet, ...move }) {
  const { game } = kingdom;
  if (wallet !== undefined && ![...WALLETS, ...OWN].includes(wallet)) throw refuse('wrong_wallet');
  if (kind !== 'link' && !isLinked(kingdom)) throw refuse('no_wallet');
  const txCode = randomBytes(12).toString('hex');
  keep(game.signing, txCode, { kingdom, kind, move });
  return { url: `${game.address}/sign.html?id=${txCode}`, txCode };
}

// The player signs a page ('sign'), or doesn't ('cancel'), or signs what the chain then turns down
// ('fail'). Returns what came of it, or nothing when the page is no longer good.
function decide(game, txCode, how, seconds = SECONDS / game.fast) {
  const open = game.signing.get(txCode);
  if (!open || !['sign', 'cancel', 'fail'].includes(how)) return undefined;
  game.signing.delete(txCode);
  if (how === 'cancel') return { how };
  const { kingdom, kind, move } = open;
  const hash = newHash();
  Object.assign(move, { hash, how });
  game.secure();
  if (moves[kind].signed?.(kingdom, move) === false) return { how: 'late' };
  start(kingdom, kind, seconds, move);
  if (!seconds) finish(kingdom, move);
  return { how, hash };
}

// --- what players confirm in the wallet's application: it answers with the key and the device's name

const requests = kingdom => (chainOf(kingdom).requests ||= new Map());

function request(kingdom, purpose, more) {
  const key = randomBytes(12).toString('hex');
  keep(requests(kingdom), key, { purpose, more });
  return key;
}

function confirmed(kingdom, purpose, answer) {
  const [device, key] = String(answer).split(' ');
  const asked = requests(kingdom).get(key || device);
  if (asked?.purpose !== purpose) throw refuse('wrong_key');
  if (!key) throw refuse('not_confirmed');
  return asked.more;
}

module.exports = {
  WALLETS,
  NETWORKS,
  counts,
  held,
  drop,
  pick,
  log,
  link,
  unlink,
  info,
  siteKey,
  isLinked,
  addressOf,
  network,
  moves,
  isMoving,
  start,
  goOn,
  onStart,
  page,
  decide,
  request,
  confirmed,
  hash: newHash,
  lines: kingdom => chainOf(kingdom).log,
};
