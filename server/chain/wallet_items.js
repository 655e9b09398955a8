'use strict';
// Packs of resources and other items in a wallet, and their transfers between wallet and kingdom.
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
const { abilitiesOf, findRow } = require('../state/tables');

const SMALLEST_PACK = ItemCode.food_10m - 2; // the smallest pack that can be transferred
const HOURGLASS = ItemCode.hourglass_1h;

// --- first contents of the wallet

const newTokenRecord = (kingdom, itemCode, status, more) => ({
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
const neighbourMinterFields = ({ world }) => {
  const { _id, name } = world.playersAndNeighbours().find(({ isNeighbour }) => isNeighbour);
  return { mintKingdomId: _id, mintKingdomName: name };
};
const firstWalletPacks = kingdom => [
  newTokenRecord(kingdom, SMALLEST_PACK, NftItemStatus.minted),
  newTokenRecord(kingdom, SMALLEST_PACK + 9, NftItemStatus.minted),
  newTokenRecord(kingdom, SMALLEST_PACK + 18, NftItemStatus.created),
  newTokenRecord(kingdom, SMALLEST_PACK, ResourceNftStatus.gift),
  newTokenRecord(kingdom, SMALLEST_PACK + 9, ResourceNftStatus.gift, neighbourMinterFields(kingdom)),
];
const firstWalletItems = kingdom =>
  [NftItemStatus.minted, NftItemStatus.created].map(status =>
    newTokenRecord(kingdom, HOURGLASS, status, { tokenType: NftTokenType.item }),
  );
const POLYGON_KINDS = ['items', 'packed', 'things'];
// Items on Polygon, without gifts: those can only be used on Ethereum.
const polygonItems = kingdom =>
  [
    ...chain.walletItems(kingdom, 'items', firstWalletPacks),
    ...chain.walletItems(kingdom, 'packed'),
    ...chain.walletItems(kingdom, 'things', firstWalletItems),
  ].filter(({ status }) => status !== ResourceNftStatus.gift);
const polygonItemsOfType = (kingdom, type) =>
  polygonItems(kingdom).filter(({ tokenType }) => tokenType === type);

// --- transfers

const resourceAmountIn = itemCode => abilitiesOf(findRow('item', itemCode))[0][2];
// Only packs of one to ten million of a resource can be transferred.
const isTransferable = code =>
  [0, 1, 2, 3].some(kind => code <= ItemCode.food_10m + 9 * kind && code > ItemCode.food_10m - 3 + 9 * kind);

// Resources that a pack costs, refused when there aren't enough
function packCostOrRefuse(kingdom, itemCode, priceFactor) {
  if (!isTransferable(itemCode)) throw refuse('wrong_amount');
  const kind = Math.ceil((itemCode - ItemCode.food_10m) / 9);
  const amount = Math.floor(Math.fround(resourceAmountIn(itemCode) * Math.fround(priceFactor)));
  if (kingdom.resources[kind] < amount) throw refuse('not_enough_resources');
  return [ResourceCode.food + kind, amount];
}

// Cancelling returns the resources.
function turnResourcesIntoWalletPack(kingdom, itemCode) {
  const [code, amount] = packCostOrRefuse(kingdom, itemCode, 1.4);
  kingdom.give(code, -amount);
  const item = newTokenRecord(kingdom, itemCode, NftItemStatus.created, { paid: [code, amount] });
  chain.walletItems(kingdom, 'items', firstWalletPacks).push(item);
  return item;
}

// Logs and mails that an item has arrived in the wallet.
function logAndMailArrivalInWallet(kingdom, { itemCode, tokenId }, mintTxHash) {
  chain.logActivity(kingdom, { status: NftItemStatus.minted, itemCode, tokenId, mintTxHash });
  kingdom.sendMail(MailType.system_nft, { type: 'mint' }, [
    { type: MailModType.mint_nft, itemCode, tokenId },
  ]);
}

function tryMarkMintRequested(kingdom, { item, hash }) {
  if (item.status !== NftItemStatus.created) return false;
  Object.assign(item, { status: NftItemStatus.mint_requested, mintTxHash: hash });
  return true;
}
function markMintedAndMail(kingdom, { item, hash }) {
  Object.assign(item, { status: NftItemStatus.minted, tokenId: String(470000 + ++kingdom.game.lastId) });
  logAndMailArrivalInWallet(kingdom, item, hash);
}
function unlockItemAfterFailure(kingdom, { item }) {
  item.status = NftItemStatus.created;
}
chain.transactionTypes.packOut = {
  reserve: tryMarkMintRequested,
  commit: markMintedAndMail,
  rollBack: unlockItemAfterFailure,
};
const createPageForTransferToWallet = (kingdom, item, wallet) =>
  chain.createSigningPage(kingdom, 'packOut', { text: ['sign_pack_out'], wallet, item });

function tryMarkUseRequested(kingdom, { item, before: formerStatus, hash }) {
  if (item.status !== formerStatus) return false;
  Object.assign(item, { status: NftItemStatus.use_requested, useTxHash: hash });
  return true;
}
function moveItemToKingdomAndMail(kingdom, { kinds, item, hash }) {
  kinds.forEach(kind => chain.removeFromWallet(kingdom, kind, item));
  kingdom.give(item.itemCode, 1);
  chain.logActivity(kingdom, {
    status: NftItemStatus.used,
    itemCode: item.itemCode,
    tokenId: item.tokenId,
    useTxHash: hash,
  });
  kingdom.sendMail(MailType.system_nft, { type: 'use' }, [
    { type: MailModType.use_nft, itemCode: item.itemCode, tokenId: item.tokenId, txHash: hash },
  ]);
}
function restoreFormerStatus(kingdom, { item, before: formerStatus }) {
  item.status = formerStatus;
}
chain.transactionTypes.packIn = {
  reserve: tryMarkUseRequested,
  commit: moveItemToKingdomAndMail,
  rollBack: restoreFormerStatus,
};
const createUsePage = (kingdom, kinds, item, wallet) =>
  chain.createSigningPage(kingdom, 'packIn', {
    text: ['sign_pack_in'],
    wallet,
    kinds,
    item,
    before: item.status,
  });

// Unlocks items whose transaction is no longer pending.
const unlockAbandonedItems = (kingdom, kinds) => {
  for (const item of kinds.flatMap(kind => kingdom.chain?.held[kind] || []))
    if (
      [NftItemStatus.mint_requested, NftItemStatus.use_requested].includes(item.status) &&
      !chain.isInTransaction(kingdom, item)
    )
      item.status = item.tokenId ? NftItemStatus.minted : NftItemStatus.created;
};
chain.addRestartCheck(kingdom => unlockAbandonedItems(kingdom, POLYGON_KINDS));

const walletItemsReply = (kingdom, type = NftTokenType.resource) => ({
  items: chain.isLinked(kingdom) ? polygonItemsOfType(kingdom, type) : [],
});

module.exports = {
  newTokenRecord,
  firstWalletPacks,
  polygonItemsOfType,
  packCostOrRefuse,
  createUsePage,
  unlockAbandonedItems,
  logAndMailArrivalInWallet,

  '/nft/item/list': ({ kingdom, ask }) => walletItemsReply(kingdom, ask.tokenType),
  '/nft/item/mint'({ kingdom, ask: { wallet, nftItemId, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (nftItemId)
      return createPageForTransferToWallet(
        kingdom,
        chain.requireFirstMatch(
          polygonItems(kingdom),
          ({ _id, status }) => _id === nftItemId && status === NftItemStatus.created,
        ),
        wallet,
      );
    return createPageForTransferToWallet(kingdom, turnResourcesIntoWalletPack(kingdom, itemCode), wallet);
  },
  '/nft/item/mint/check': ({ kingdom, ask }) =>
    walletItemsReply(
      kingdom,
      chain.requireFirstMatch(polygonItems(kingdom), ({ _id }) => _id === ask.nftItemId).tokenType,
    ),
  '/nft/item/mint/cancel'({ kingdom, ask }) {
    const item = chain.requireFirstMatch(
      polygonItems(kingdom),
      ({ _id, status }) => _id === ask.nftItemId && status === NftItemStatus.created,
    );
    POLYGON_KINDS.forEach(kind => chain.removeFromWallet(kingdom, kind, item));
    // The signing page of this item may still be open, but signing is refused from now on.
    item.status = NftItemStatus.cancelled;
    kingdom.give(...(item.paid || [item.itemCode, 1]));
    return walletItemsReply(kingdom, item.tokenType);
  },
  '/nft/item/use': ({ kingdom, ask }) =>
    createUsePage(
      kingdom,
      POLYGON_KINDS,
      chain.requireFirstMatch(
        polygonItems(kingdom),
        ({ tokenId, status }) => tokenId === ask.tokenId && status === NftItemStatus.minted,
      ),
      ask.wallet,
    ),
};
