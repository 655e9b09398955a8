'use strict';
// Packs of resources and other items that live in a wallet, and their way there and back.
const chain = require('./chain');
const { MailType, MailModType, ResourceCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { abilities, find } = require('../state/tables');

const [CREATED, ASKED, MINTED, USING, GIFT, CANCELLED] = [0, 1, 4, 5, 7, 99];
const THING = 1; // the type of a token that holds no resources
const PACK = 10101021; // the largest of food; wood, stone and gold follow in steps of nine
const SMALL = PACK - 2; // the smallest that can travel
const HOUR = 10103004; // saved

// --- what the wallet holds at first: something of everything

const token = (kingdom, itemCode, status, more) => ({
  _id: kingdom.game.newId('token'),
  tokenId: status === CREATED ? '' : String(470000 + ++kingdom.game.lastId),
  tokenType: 0,
  itemCode,
  status,
  mintKingdomId: kingdom._id,
  mintKingdomName: kingdom.name,
  mintTxHash: '',
  ...more,
});
const stranger = ({ world }) => {
  const { _id, name } = world.people().find(({ isNeighbour }) => isNeighbour);
  return { mintKingdomId: _id, mintKingdomName: name };
};
const every = kingdom => [
  token(kingdom, SMALL, MINTED),
  token(kingdom, SMALL + 9, MINTED),
  token(kingdom, SMALL + 18, CREATED),
  token(kingdom, SMALL, GIFT),
  token(kingdom, SMALL + 9, GIFT, stranger(kingdom)),
];
const things = kingdom => [MINTED, CREATED].map(status => token(kingdom, HOUR, status, { tokenType: THING }));
const KINDS = ['items', 'packed', 'things'];
const onPolygon = kingdom => [
  ...chain.held(kingdom, 'items', every),
  ...chain.held(kingdom, 'packed'),
  ...chain.held(kingdom, 'things', things),
];
const ofType = (kingdom, type) => onPolygon(kingdom).filter(({ tokenType }) => tokenType === type);

// --- moving

const worth = itemCode => abilities(find('item', itemCode))[0][2];
// Of each kind, the packs of one million to ten can travel.
const fitsWallet = code => [0, 1, 2, 3].some(kind => code <= PACK + 9 * kind && code > PACK - 3 + 9 * kind);

// What a pack takes from the kingdom's resources; refused when there isn't enough
function price(kingdom, itemCode, share) {
  if (!fitsWallet(itemCode)) throw refuse('wrong_amount');
  const kind = Math.ceil((itemCode - PACK) / 9);
  const amount = Math.floor(Math.fround(worth(itemCode) * Math.fround(share)));
  if (kingdom.resources[kind] < amount) throw refuse('not_enough_resources');
  return [ResourceCode.food + kind, amount];
}

// Packs resources. They wait in the pack until the player signs; if he cancels, he gets them back.
function pack(kingdom, itemCode) {
  const [code, amount] = price(kingdom, itemCode, 1.4);
  kingdom.give(code, -amount);
  return token(kingdom, itemCode, CREATED, { paid: [code, amount] });
}

chain.moves.packOut = {
  signed(kingdom, { item, hash }) {
    if (item.status === CREATED) Object.assign(item, { status: ASKED, mintTxHash: hash });
  },
  done(kingdom, { item, hash }) {
    if (item.mintTxHash !== hash) return;
    Object.assign(item, { status: MINTED, tokenId: String(470000 + ++kingdom.game.lastId) });
    chain.log(kingdom, { status: MINTED, itemCode: item.itemCode, tokenId: item.tokenId, mintTxHash: hash });
    kingdom.mail(MailType.system_nft, { type: 'mint' }, [
      { type: MailModType.mint_nft, itemCode: item.itemCode, tokenId: item.tokenId },
    ]);
  },
  failed(kingdom, { item, hash }) {
    if (item.mintTxHash === hash) item.status = CREATED;
  },
};
const mint = (kingdom, item, wallet) =>
  chain.page(kingdom, 'packOut', { text: ['sign_pack_out'], wallet, item });

chain.moves.packIn = {
  signed(kingdom, { item, before, hash }) {
    if (item.status === before) Object.assign(item, { status: USING, useTxHash: hash });
  },
  done(kingdom, { kinds, item, hash }) {
    if (item.useTxHash !== hash || !kinds.some(name => chain.drop(kingdom, name, item))) return;
    kingdom.give(item.itemCode, 1);
    chain.log(kingdom, { status: 6, itemCode: item.itemCode, tokenId: item.tokenId, useTxHash: hash });
    kingdom.mail(MailType.system_nft, { type: 'use' }, [
      { type: MailModType.use_nft, itemCode: item.itemCode, tokenId: item.tokenId, txHash: hash },
    ]);
  },
  failed(kingdom, { item, before, hash }) {
    if (item.useTxHash === hash) item.status = before;
  },
};
const use = (kingdom, kinds, item, wallet) =>
  chain.page(kingdom, 'packIn', {
    text: ['sign_pack_in'],
    wallet,
    kinds,
    item,
    before: item.status,
  });

// What was locked for a move that never came to its end is free again.
const unlock = (kingdom, kinds) => {
  for (const item of kinds.flatMap(kind => kingdom.chain?.held[kind] || []))
    if ([ASKED, USING].includes(item.status) && !chain.isMoving(kingdom, item))
      item.status = item.tokenId ? MINTED : CREATED;
};
chain.onStart(kingdom => unlock(kingdom, KINDS));

const list = (kingdom, type = 0) => ({ items: chain.isLinked(kingdom) ? ofType(kingdom, type) : [] });

module.exports = {
  MINTED,
  GIFT,
  token,
  every,
  ofType,
  price,
  use,
  unlock,

  '/nft/item/list': ({ kingdom, ask }) => list(kingdom, ask.tokenType),
  '/nft/item/mint'({ kingdom, ask: { wallet, nftItemId, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (nftItemId)
      return mint(
        kingdom,
        chain.pick(onPolygon(kingdom), ({ _id, status }) => _id === nftItemId && status === CREATED),
        wallet,
      );
    const item = pack(kingdom, itemCode);
    chain.held(kingdom, 'items', every).push(item);
    return mint(kingdom, item, wallet);
  },
  '/nft/item/mint/check': ({ kingdom, ask }) =>
    list(kingdom, chain.pick(onPolygon(kingdom), ({ _id }) => _id === ask.nftItemId).tokenType),
  '/nft/item/mint/cancel'({ kingdom, ask }) {
    const item = chain.pick(
      onPolygon(kingdom),
      ({ _id, status }) => _id === ask.nftItemId && status === CREATED,
    );
    KINDS.forEach(kind => chain.drop(kingdom, kind, item));
    item.status = CANCELLED; // its page may still be open
    kingdom.give(...(item.paid || [item.itemCode, 1]));
    return list(kingdom, item.tokenType);
  },
  '/nft/item/use': ({ kingdom, ask }) =>
    use(
      kingdom,
      KINDS,
      chain.pick(onPolygon(kingdom), ({ tokenId, status }) => tokenId === ask.tokenId && status === MINTED),
      ask.wallet,
    ),
};
