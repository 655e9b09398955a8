'use strict';
// Packs of resources and other items that live in a wallet, and their way there and back.
const chain = require('./chain');
const {
  MailType,
  MailModType,
  ResourceCode,
  ItemCode,
  NftItemStatus,
  ResourceNftStatus,
  NftTokenType,
} = require('../content/codes');
const { refuse } = require('../services/refuse');
const { abilities, find } = require('../state/tables');

const SMALL = ItemCode.food_10m - 2; // the smallest that can travel
const HOUR = ItemCode.hourglass_1h; // saved

// --- what the wallet holds at first: something of everything

const token = (kingdom, itemCode, status, more) => ({
  _id: kingdom.game.newId('token'),
  tokenId: status === NftItemStatus.created ? '' : String(470000 + ++kingdom.game.lastId),
  tokenType: NftTokenType.resource,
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
  token(kingdom, SMALL, NftItemStatus.minted),
  token(kingdom, SMALL + 9, NftItemStatus.minted),
  token(kingdom, SMALL + 18, NftItemStatus.created),
  token(kingdom, SMALL, ResourceNftStatus.gift),
  token(kingdom, SMALL + 9, ResourceNftStatus.gift, stranger(kingdom)),
];
const things = kingdom =>
  [NftItemStatus.minted, NftItemStatus.created].map(status =>
    token(kingdom, HOUR, status, { tokenType: NftTokenType.item }),
  );
const KINDS = ['items', 'packed', 'things'];
// Friends' gifts are for Ethereum: here nobody could ever use them.
const onPolygon = kingdom =>
  [
    ...chain.walletItems(kingdom, 'items', every),
    ...chain.walletItems(kingdom, 'packed'),
    ...chain.walletItems(kingdom, 'things', things),
  ].filter(({ status }) => status !== ResourceNftStatus.gift);
const ofType = (kingdom, type) => onPolygon(kingdom).filter(({ tokenType }) => tokenType === type);

// --- moving

const worth = itemCode => abilities(find('item', itemCode))[0][2];
// Of each kind, the packs of one million to ten can travel.
const fitsWallet = code =>
  [0, 1, 2, 3].some(kind => code <= ItemCode.food_10m + 9 * kind && code > ItemCode.food_10m - 3 + 9 * kind);

// What a pack takes from the kingdom's resources; refused when there isn't enough
function price(kingdom, itemCode, share) {
  if (!fitsWallet(itemCode)) throw refuse('wrong_amount');
  const kind = Math.ceil((itemCode - ItemCode.food_10m) / 9);
  const amount = Math.floor(Math.fround(worth(itemCode) * Math.fround(share)));
  if (kingdom.resources[kind] < amount) throw refuse('not_enough_resources');
  return [ResourceCode.food + kind, amount];
}

// Packs resources. They wait in the pack until the player signs; if he cancels, he gets them back.
function pack(kingdom, itemCode) {
  const [code, amount] = price(kingdom, itemCode, 1.4);
  kingdom.give(code, -amount);
  return token(kingdom, itemCode, NftItemStatus.created, { paid: [code, amount] });
}

// The pack lies in the wallet by now, and its lord reads so.
function hasArrived(kingdom, { itemCode, tokenId }, mintTxHash) {
  chain.logActivity(kingdom, { status: NftItemStatus.minted, itemCode, tokenId, mintTxHash });
  kingdom.mail(MailType.system_nft, { type: 'mint' }, [{ type: MailModType.mint_nft, itemCode, tokenId }]);
}

chain.transactionTypes.packOut = {
  signed(kingdom, { item, hash }) {
    if (item.status !== NftItemStatus.created) return false;
    Object.assign(item, { status: NftItemStatus.mint_requested, mintTxHash: hash });
    return true;
  },
  done(kingdom, { item, hash }) {
    Object.assign(item, { status: NftItemStatus.minted, tokenId: String(470000 + ++kingdom.game.lastId) });
    hasArrived(kingdom, item, hash);
  },
  failed(kingdom, { item }) {
    item.status = NftItemStatus.created;
  },
};
const mint = (kingdom, item, wallet) =>
  chain.createSigningPage(kingdom, 'packOut', { text: ['sign_pack_out'], wallet, item });

chain.transactionTypes.packIn = {
  signed(kingdom, { item, before, hash }) {
    if (item.status !== before) return false;
    Object.assign(item, { status: NftItemStatus.use_requested, useTxHash: hash });
    return true;
  },
  done(kingdom, { kinds, item, hash }) {
    kinds.forEach(kind => chain.removeFromWallet(kingdom, kind, item));
    kingdom.give(item.itemCode, 1);
    chain.logActivity(kingdom, {
      status: NftItemStatus.used,
      itemCode: item.itemCode,
      tokenId: item.tokenId,
      useTxHash: hash,
    });
    kingdom.mail(MailType.system_nft, { type: 'use' }, [
      { type: MailModType.use_nft, itemCode: item.itemCode, tokenId: item.tokenId, txHash: hash },
    ]);
  },
  failed(kingdom, { item, before }) {
    item.status = before;
  },
};
const use = (kingdom, kinds, item, wallet) =>
  chain.createSigningPage(kingdom, 'packIn', {
    text: ['sign_pack_in'],
    wallet,
    kinds,
    item,
    before: item.status,
  });

// What was locked for a move that never came to its end is free again.
const unlock = (kingdom, kinds) => {
  for (const item of kinds.flatMap(kind => kingdom.chain?.held[kind] || []))
    if (
      [NftItemStatus.mint_requested, NftItemStatus.use_requested].includes(item.status) &&
      !chain.isInTransaction(kingdom, item)
    )
      item.status = item.tokenId ? NftItemStatus.minted : NftItemStatus.created;
};
chain.onRestart(kingdom => unlock(kingdom, KINDS));

const list = (kingdom, type = 0) => ({ items: chain.isLinked(kingdom) ? ofType(kingdom, type) : [] });

module.exports = {
  token,
  every,
  ofType,
  price,
  use,
  unlock,
  hasArrived,

  '/nft/item/list': ({ kingdom, ask }) => list(kingdom, ask.tokenType),
  '/nft/item/mint'({ kingdom, ask: { wallet, nftItemId, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (nftItemId)
      return mint(
        kingdom,
        chain.requireMatch(
          onPolygon(kingdom),
          ({ _id, status }) => _id === nftItemId && status === NftItemStatus.created,
        ),
        wallet,
      );
    const item = pack(kingdom, itemCode);
    chain.walletItems(kingdom, 'items', every).push(item);
    return mint(kingdom, item, wallet);
  },
  '/nft/item/mint/check': ({ kingdom, ask }) =>
    list(kingdom, chain.requireMatch(onPolygon(kingdom), ({ _id }) => _id === ask.nftItemId).tokenType),
  '/nft/item/mint/cancel'({ kingdom, ask }) {
    const item = chain.requireMatch(
      onPolygon(kingdom),
      ({ _id, status }) => _id === ask.nftItemId && status === NftItemStatus.created,
    );
    KINDS.forEach(kind => chain.removeFromWallet(kingdom, kind, item));
    item.status = NftItemStatus.cancelled; // its page may still be open
    kingdom.give(...(item.paid || [item.itemCode, 1]));
    return list(kingdom, item.tokenType);
  },
  '/nft/item/use': ({ kingdom, ask }) =>
    use(
      kingdom,
      KINDS,
      chain.requireMatch(
        onPolygon(kingdom),
        ({ tokenId, status }) => tokenId === ask.tokenId && status === NftItemStatus.minted,
      ),
      ask.wallet,
    ),
};
