'use strict';
// The site about all lands: there owners collect their tokens, and players buy free lands. The site's
// address names the visitor's wallet, with the key that only his game knows.
const chain = require('./chain');
const lands = require('./lands');

const MOST = 12; // for sale on one page
const plain = text => String(text).replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`);
// Links of the site, which all keep the visitor's wallet in their address
const linker = kingdom => {
  const visitor = `wallet=${kingdom.user.publicKey}&key=${chain.siteKey(kingdom)}`;
  return (id, text, act = '') =>
    `<a href="?page=land_page&${visitor}&what=${id}${act && `&act=${act}`}">${text}</a>`;
};

chain.moves.landTokens = { done: (kingdom, { land }) => lands.collectTokens(kingdom, land) };
chain.moves.land = {
  done(kingdom, { id }) {
    if (lands.isForSale(kingdom.world, id)) lands.buy(kingdom, id);
  },
};

const acts = {
  collect(kingdom, id) {
    const land = lands.plotsOf(kingdom).find(one => one.id === id);
    return land && ['landTokens', { text: `Collect the tokens of ${lands.nameOf(id)}.`, land }];
  },
  buy: (kingdom, id) =>
    lands.isForSale(kingdom.world, id) && ['land', { text: `Buy ${lands.nameOf(id)}.`, id }],
};

function one(kingdom, id) {
  const {
    landName,
    owner,
    attributes: { devRank, devPoint, storage, profile },
    sale,
  } = lands.record(kingdom.world, id);
  const link = linker(kingdom);
  const isMine = lands.plotsOf(kingdom).some(land => land.id === id);
  const act = isMine
    ? link(id, 'Collect the tokens', 'collect')
    : sale.status
      ? link(id, `Buy it for ${sale.price} OSVA`, 'buy')
      : '';
  return [
    `${landName}, #${id}`,
    `Rank ${devRank}, development ${devPoint}<br>Owner: ${owner ? plain(owner.name) : 'nobody'}<br>“${plain(
      profile.comment,
    )}”<br>In store: ${storage.osva.toFixed(2)} OSVA, ${storage.token.toFixed(4)} DAI<p>${
      act
    }<p>${link('', 'All lands')}`,
  ];
}

// The title and text of a page
module.exports = (game, query) => {
  const [wallet, key] = [query.get('wallet'), query.get('key')];
  const kingdom = [...game.kingdoms.values()].find(
    one => wallet && one.user.publicKey === wallet && chain.siteKey(one) === key,
  );
  const id = Number(query.get('what'));
  const act = query.get('act');
  if (!kingdom) return ['Lands', 'Link a wallet in the game first.'];
  if (act && Object.hasOwn(acts, act)) {
    const [kind, move] = acts[act](kingdom, id) || [];
    return kind
      ? ['Lands', `${move.text}<p><a href="${chain.page(kingdom, kind, move).url}">To your wallet</a>`]
      : ['Lands', 'This is no longer possible.'];
  }
  if (lands.isLand(id)) return one(kingdom, id);
  const list = ids =>
    `<ul>${ids.map(land => `<li>${linker(kingdom)(land, `${lands.nameOf(land)}, #${land}`)}`).join('')}</ul>`;
  return [
    'Lands',
    `Yours:${list(lands.plotsOf(kingdom).map(land => land.id))}For sale:${list(
      [...lands.forSale(kingdom.world)].slice(0, MOST),
    )}`,
  ];
};
