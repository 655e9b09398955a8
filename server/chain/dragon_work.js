'use strict';
// Dragons at work: they pack resources, which the player then transfers to the wallet.
const chain = require('./chain');
const { requireDragon, requireRestingDragon, countWithStatus, nestDragonsReply } = require('./dragon_nest');
const dragons = require('./dragons');
const { logAndMailArrivalInWallet } = require('./wallet_items');
const { packsOwnedOnEthereum } = require('./wallet_resources');
const { refuse } = require('../services/refuse');
const {
  ResourceCode,
  ItemCode,
  DragoLairStatus,
  NftTokenType,
  ResourceNftStatus,
} = require('../content/codes');

const { ROOM } = dragons;
// [amount, hours] for a pack of each size
const SIZES = [
  [1e7, 2],
  [5e7, 8],
  [1e8, 14],
];
const PACKS = new Map(
  [0, 1, 2, 3].flatMap(kind =>
    [ItemCode.food_10m + 9 * kind, ItemCode.food_50m + 2 * kind, ItemCode.food_100m + 2 * kind].map(
      (code, size) => [code, [kind, size]],
    ),
  ),
);

const workSpeed = dragon => Number((2 - dragons.levelRow(dragon).mint_time).toFixed(2));
const resourcePackAmountsAndTimes = (kingdom, dragon) =>
  SIZES.map(([amount, hours]) => ({
    amount,
    mintTimeInSecond: Math.ceil((hours * 3600) / workSpeed(dragon) / kingdom.game.fast),
  }));
// The transfer to the wallet is signed and pending.
const isResourcePackInTransfer = ({ game }, { hash }) => game.transactions.has(hash);
function currentWorkReply(kingdom) {
  const workers = dragons
    .dragonsAssignedToNest(kingdom)
    .filter(({ work }) => work)
    .sort((a, b) => Date.parse(a.work.started) - Date.parse(b.work.started));
  return {
    ...nestDragonsReply(kingdom),
    mint: workers.map(dragon => ({
      drago: dragons.dragonRecord(kingdom, dragon),
      tokenType: NftTokenType.resource,
      ...dragon.work,
      status: Number(isResourcePackInTransfer(kingdom, dragon.work)),
    })),
  };
}
function requireWorkingDragon(kingdom, ask) {
  const dragon = requireDragon(kingdom, ask);
  if (!dragon.work || isResourcePackInTransfer(kingdom, dragon.work)) throw refuse('no_task');
  return dragon;
}

function tryLockFinishedResourcePack(kingdom, { dragon, work, hash }) {
  if (dragon.work !== work || isResourcePackInTransfer(kingdom, work)) return false;
  work.hash = hash;
  return true;
}
function mintPackAndEndWork(kingdom, { dragon, work, hash }) {
  const { itemCode } = work;
  const tokenId = String(470000 + ++kingdom.game.lastId);
  delete dragon.work;
  // The client shows one network at a time, so the pack appears on the selected one.
  const there =
    chain.networkOf(kingdom) === 'eth' ? packsOwnedOnEthereum(kingdom) : chain.walletItems(kingdom, 'packed');
  there.push({
    tokenId,
    tokenType: NftTokenType.resource,
    itemCode,
    status: ResourceNftStatus.minted,
    mintKingdomId: kingdom._id,
    mintKingdomName: kingdom.name,
  });
  logAndMailArrivalInWallet(kingdom, { itemCode, tokenId }, hash);
}
function unlockResourcePackAfterFailure(kingdom, { work }) {
  delete work.hash;
}
chain.transactionTypes.workOut = {
  reserve: tryLockFinishedResourcePack,
  commit: mintPackAndEndWork,
  rollBack: unlockResourcePackAfterFailure,
};

module.exports = {
  '/nft/item/listDragoMint': ({ kingdom }) => currentWorkReply(kingdom),
  '/nft/item/getDragoMintInfo'({ kingdom, ask }) {
    const dragon = requireDragon(kingdom, ask);
    return { reducePercentage: workSpeed(dragon), requireTime: resourcePackAmountsAndTimes(kingdom, dragon) };
  },
  '/nft/item/prepareDragoMint'({ kingdom, ask, game }) {
    const dragon = requireRestingDragon(kingdom, ask);
    const [kind, size] = PACKS.get(ask.itemCode) || [];
    if (kind === undefined) throw refuse('wrong_key');
    if (countWithStatus(kingdom, DragoLairStatus.mint) >= dragons.nestCapacityFor(kingdom, ROOM.work))
      throw refuse('not_enough_drago_mint_slot');
    const { amount, mintTimeInSecond: time } = resourcePackAmountsAndTimes(kingdom, dragon)[size];
    if (kingdom.resources[kind] < amount)
      throw refuse('insufficient_resources', {
        insufficientResources: [0, 1, 2, 3].map(other => (other === kind ? amount : 0)),
      });
    kingdom.give(ResourceCode.food + kind, -amount);
    dragon.work = {
      itemCode: ask.itemCode,
      started: game.isoNow(),
      expectedEnded: new Date(game.now() + time * 1000).toISOString(),
      time,
    };
    return {};
  },
  // Cancels a dragon's work and returns the resources.
  '/nft/item/cancelDragoMint'({ kingdom, ask, game }) {
    const dragon = requireWorkingDragon(kingdom, ask);
    const [kind, size] = PACKS.get(dragon.work.itemCode);
    if (Date.parse(dragon.work.expectedEnded) <= game.now()) throw refuse('no_task');
    delete dragon.work;
    kingdom.give(ResourceCode.food + kind, SIZES[size][0]);
    return currentWorkReply(kingdom);
  },
  '/nft/item/claimDragoMint'({ kingdom, ask, game }) {
    const dragon = requireWorkingDragon(kingdom, ask);
    const { work } = dragon;
    if (Date.parse(work.expectedEnded) > game.now()) throw refuse('working_drago');
    return chain.createSigningPage(kingdom, 'workOut', {
      text: ['sign_work_out'],
      wallet: ask.wallet,
      dragon,
      work,
    });
  },
};
