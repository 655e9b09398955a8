'use strict';
// The site about all lands: there owners collect their tokens, and players buy free lands. The site's
// address names the visitor's wallet, with the key that only his game knows.
const chain = require('./chain');
const { isLand, nameOf } = require('./land_map');
const lands = require('./lands');
const { walletBalance } = require('./tokens');

const MOST = 12; // for sale on one page
const plain = text => String(text).replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`);
// Links of the site, which all keep the visitor's wallet in their address
const linker = kingdom => {
  const visitor = `wallet=${kingdom.user.publicKey}&key=${chain.landSiteKey(kingdom)}`;
  return (id, text, act = '') =>
    `<a href="?page=land_page&${visitor}&what=${id}${act && `&act=${act}`}">${text}</a>`;
};

const PRICE = 100 * lands.PRICE; // the purse counts in hundredths
const canPay = kingdom => walletBalance(kingdom).osva >= PRICE;
// What somebody has signed for is no longer for sale, though the chain still thinks about it.
const isFree = ({ world, game }, id) =>
  lands.isForSale(world, id) && ![...game.kingdoms.values()].some(buyer => chain.isInTransaction(buyer, id));

// What the lands have earned lies in the wallet from then on, and can buy more of them.
chain.transactionTypes.landTokens = {
  done(kingdom, { land }) {
    walletBalance(kingdom).osva += 100 * lands.collectTokens(kingdom, land).osva;
  },
};
chain.transactionTypes.land = {
  signed(kingdom, { id }) {
    const canBuy = canPay(kingdom) && isFree(kingdom, id);
    if (canBuy) walletBalance(kingdom).osva -= PRICE;
    return canBuy;
  },
  done(kingdom, { id }) {
    if (lands.isForSale(kingdom.world, id)) lands.buy(kingdom, id);
    else walletBalance(kingdom).osva += PRICE; // it came to somebody with his wallet
  },
  failed(kingdom) {
    walletBalance(kingdom).osva += PRICE;
  },
};

const acts = {
  collect(kingdom, id) {
    const land = lands.plotsOf(kingdom).find(one => one.id === id);
    return land && ['landTokens', { text: ['sign_land_tokens', nameOf(id)], land }];
  },
  buy: (kingdom, id) => isFree(kingdom, id) && ['land', { text: ['sign_land', nameOf(id)], id }],
};

function one(say, kingdom, id) {
  const {
    landName,
    owner,
    attributes: { devRank, devPoint, storage, profile },
    sale,
  } = lands.record(kingdom.world, id);
  const link = linker(kingdom);
  const isMine = lands.plotsOf(kingdom).some(land => land.id === id);
  const act = isMine
    ? link(id, say('LAND_COLLECT'), 'collect')
    : isFree(kingdom, id)
      ? link(id, say('page_buy_land', sale.price), 'buy')
      : '';
  const facts = {
    devrank: devRank,
    devpoint: devPoint,
    owner: owner ? plain(owner.name) : say('no_owner'),
    comment: plain(profile.comment),
    unclaimed_osva: Number(storage.osva.toFixed(2)),
    unclaimed_token: Number(storage.token.toFixed(4)),
  };
  const lines = Object.entries(facts).map(([name, value]) => say('labeled', say(`land_attr_${name}`), value));
  const osva = `${Number((walletBalance(kingdom).osva / 100).toFixed(2))} ${say('billing_osva')}`;
  const inWallet = say('labeled', say('zod_in_wallet'), osva);
  return [
    `${landName}, #${id}`,
    [lines.join('<br>'), inWallet, act, link('', say('page_all_lands'))].join('<p>'),
  ];
}

// The title and text of a page
module.exports = (say, game, query) => {
  const title = say('Total Land');
  const [wallet, key] = [query.get('wallet'), query.get('key')];
  const kingdom = [...game.kingdoms.values()].find(
    one => wallet && one.user.publicKey === wallet && chain.landSiteKey(one) === key,
  );
  const id = Number(query.get('what'));
  const act = query.get('act');
  if (!kingdom) return [title, say('no_wallet_linked')];
  if (act && Object.hasOwn(acts, act)) {
    const [kind, move] = acts[act](kingdom, id) || [];
    if (!kind) return [title, say('page_too_late')];
    if (kind === 'land' && !canPay(kingdom)) return [title, say('error_no_osva')];
    const { url } = chain.createSigningPage(kingdom, kind, move);
    return [title, `${say(...move.text)}<p><a href="${url}">${say('page_to_wallet')}</a>`];
  }
  if (isLand(id)) return one(say, kingdom, id);
  const list = (name, ids) =>
    `${say('labeled', say(name), '')}<ul>${ids.map(land => `<li>${linker(kingdom)(land, `${nameOf(land)}, #${land}`)}`).join('')}</ul>`;
  return [
    title,
    list(
      'page_my_lands',
      lands.plotsOf(kingdom).map(land => land.id),
    ) + list('page_lands_for_sale', [...lands.forSale(kingdom.world)].slice(0, MOST)),
  ];
};
