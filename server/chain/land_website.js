'use strict';
// The web site about plots of land, where owners collect tokens and players buy free plots. Its links
// identify the visitor by his wallet's address and his secret key.
const chain = require('./chain');
const { isPlotId, nameOf } = require('./land_map');
const lands = require('./lands');
const { walletBalances } = require('./tokens');

const MAX_FOR_SALE = 12;
const escapeHtml = text => String(text).replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`);
// Creates links that keep the visitor's wallet and key.
const createLinkFormatter = kingdom => {
  const visitor = `wallet=${kingdom.user.publicKey}&key=${chain.landSiteKey(kingdom)}`;
  return (id, text, act = '') =>
    `<a href="?page=land_page&${visitor}&what=${id}${act && `&act=${act}`}">${text}</a>`;
};

const PRICE = 100 * lands.PRICE; // balances are in hundredths
const canPay = kingdom => walletBalances(kingdom).osva >= PRICE;
// A plot is taken as soon as a buyer has signed, before the chain has confirmed it.
const isAvailable = ({ world, game }, id) =>
  lands.isForSale(world, id) && ![...game.kingdoms.values()].some(buyer => chain.isInTransaction(buyer, id));

function movePlotTokensToWallet(kingdom, { land }) {
  walletBalances(kingdom).osva += 100 * lands.removeStoredOsva(land, kingdom.game.now());
}

// Moves a plot's tokens to the wallet, where they can pay for more plots.
chain.transactionTypes.landTokens = { commit: movePlotTokensToWallet };

function tryPayForAvailablePlot(kingdom, { id }) {
  const canBuy = canPay(kingdom) && isAvailable(kingdom, id);
  if (canBuy) walletBalances(kingdom).osva -= PRICE;
  return canBuy;
}
function deliverPlotOrRefund(kingdom, { id }) {
  if (lands.isForSale(kingdom.world, id)) lands.completePlotPurchase(kingdom, id);
  else walletBalances(kingdom).osva += PRICE; // A new player has received the plot meanwhile.
}
function refundPlot(kingdom) {
  walletBalances(kingdom).osva += PRICE;
}
chain.transactionTypes.land = {
  reserve: tryPayForAvailablePlot,
  commit: deliverPlotOrRefund,
  rollBack: refundPlot,
};

// Each returns the type and data of the transaction to sign, or a false value when it isn't possible.
function tokenCollectionToSign(kingdom, id) {
  const land = lands.plotsInCurrentWorld(kingdom).find(one => one.id === id);
  return land && ['landTokens', { text: ['sign_land_tokens', nameOf(id)], land }];
}

const purchaseToSign = (kingdom, id) =>
  isAvailable(kingdom, id) && ['land', { text: ['sign_land', nameOf(id)], id }];

const actions = {
  collect: tokenCollectionToSign,
  buy: purchaseToSign,
};

function plotPage(say, kingdom, id) {
  const {
    landName,
    owner,
    attributes: { devRank, devPoint, storage, profile },
    sale,
  } = lands.plotRecord(kingdom.world, id);
  const link = createLinkFormatter(kingdom);
  const isOwn = lands.plotsInCurrentWorld(kingdom).some(plot => plot.id === id);
  const act = isOwn
    ? link(id, say('LAND_COLLECT'), 'collect')
    : isAvailable(kingdom, id)
      ? link(id, say('page_buy_land', sale.price), 'buy')
      : '';
  const facts = {
    devrank: devRank,
    devpoint: devPoint,
    owner: owner ? escapeHtml(owner.name) : say('no_owner'),
    comment: escapeHtml(profile.comment),
    unclaimed_osva: Number(storage.osva.toFixed(2)),
    unclaimed_token: Number(storage.token.toFixed(4)),
  };
  const lines = Object.entries(facts).map(([name, value]) => say('labeled', say(`land_attr_${name}`), value));
  const osva = `${Number((walletBalances(kingdom).osva / 100).toFixed(2))} ${say('billing_osva')}`;
  const inWallet = say('labeled', say('zod_in_wallet'), osva);
  return [
    `${landName}, #${id}`,
    [lines.join('<br>'), inWallet, act, link('', say('page_all_lands'))].join('<p>'),
  ];
}

// Returns the title and HTML of the requested page, after the action in its address.
module.exports = (say, game, query) => {
  const title = say('Total Land');
  const [wallet, key] = [query.get('wallet'), query.get('key')];
  const kingdom = [...game.kingdoms.values()].find(
    one => wallet && one.user.publicKey === wallet && chain.landSiteKey(one) === key,
  );
  const id = Number(query.get('what'));
  const act = query.get('act');
  if (!kingdom) return [title, say('no_wallet_linked')];
  if (act && Object.hasOwn(actions, act)) {
    const [kind, move] = actions[act](kingdom, id) || [];
    if (!kind) return [title, say('page_too_late')];
    if (kind === 'land' && !canPay(kingdom)) return [title, say('error_no_osva')];
    const { url } = chain.createSigningPage(kingdom, kind, move);
    return [title, `${say(...move.text)}<p><a href="${url}">${say('page_to_wallet')}</a>`];
  }
  if (isPlotId(id)) return plotPage(say, kingdom, id);
  const plotListHtml = (titleKey, ids) =>
    `${say('labeled', say(titleKey), '')}<ul>${ids.map(land => `<li>${createLinkFormatter(kingdom)(land, `${nameOf(land)}, #${land}`)}`).join('')}</ul>`;
  return [
    title,
    plotListHtml(
      'page_my_lands',
      lands.plotsInCurrentWorld(kingdom).map(land => land.id),
    ) +
      plotListHtml(
        'page_lands_for_sale',
        [...lands.unownedPlotIdsForSale(kingdom.world)].slice(0, MAX_FOR_SALE),
      ),
  ];
};
