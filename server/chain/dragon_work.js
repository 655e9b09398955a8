'use strict';
// Dragons at work: they pack resources, which then go into the wallet.
const chain = require('./chain');
const { own, resting, busy, nest } = require('./dragon_nest');
const dragons = require('./dragons');
const { hasArrived } = require('./wallet_items');
const { onEthereum } = require('./wallet_resources');
const { refuse } = require('../services/refuse');
const {
  ResourceCode,
  ItemCode,
  DragoLairStatus,
  NftTokenType,
  ResourceNftStatus,
} = require('../content/codes');

const { ROOM } = dragons;
// Packs of 10, 50 and 100 million of each resource, and the hours that they take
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

const reduced = (kingdom, dragon) => Number((2 - dragons.levelOf(dragon).mint_time).toFixed(2));
const times = (kingdom, dragon) =>
  SIZES.map(([amount, hours]) => ({
    amount,
    mintTimeInSecond: Math.ceil((hours * 3600) / reduced(kingdom, dragon) / kingdom.game.fast),
  }));
const isSent = ({ game }, { hash }) => game.transactions.has(hash); // and will be in the wallet soon
function works(kingdom) {
  const workers = dragons
    .inNest(kingdom)
    .filter(({ work }) => work)
    .sort((a, b) => Date.parse(a.work.started) - Date.parse(b.work.started));
  return {
    ...nest(kingdom),
    mint: workers.map(dragon => ({
      drago: dragons.record(kingdom, dragon),
      tokenType: NftTokenType.resource,
      ...dragon.work,
      status: Number(isSent(kingdom, dragon.work)),
    })),
  };
}
function worker(kingdom, ask) {
  const dragon = own(kingdom, ask);
  if (!dragon.work || isSent(kingdom, dragon.work)) throw refuse('no_task');
  return dragon;
}

chain.transactionTypes.workOut = {
  signed(kingdom, { dragon, work, hash }) {
    if (dragon.work !== work || isSent(kingdom, work)) return false;
    work.hash = hash;
    return true;
  },
  done(kingdom, { dragon, work, hash }) {
    const { itemCode } = work;
    const tokenId = String(470000 + ++kingdom.game.lastId);
    delete dragon.work;
    // Where its owner looks: his wallet shows one network at a time
    const there =
      chain.networkOf(kingdom) === 'eth' ? onEthereum(kingdom) : chain.walletItems(kingdom, 'packed');
    there.push({
      tokenId,
      tokenType: NftTokenType.resource,
      itemCode,
      status: ResourceNftStatus.minted,
      mintKingdomId: kingdom._id,
      mintKingdomName: kingdom.name,
    });
    hasArrived(kingdom, { itemCode, tokenId }, hash);
  },
  failed(kingdom, { work }) {
    delete work.hash;
  },
};

module.exports = {
  '/nft/item/listDragoMint': ({ kingdom }) => works(kingdom),
  '/nft/item/getDragoMintInfo'({ kingdom, ask }) {
    const dragon = own(kingdom, ask);
    return { reducePercentage: reduced(kingdom, dragon), requireTime: times(kingdom, dragon) };
  },
  '/nft/item/prepareDragoMint'({ kingdom, ask, game }) {
    const dragon = resting(kingdom, ask);
    const [kind, size] = PACKS.get(ask.itemCode) || [];
    if (kind === undefined) throw refuse('wrong_key');
    if (busy(kingdom, DragoLairStatus.mint) >= dragons.room(kingdom, ROOM.work))
      throw refuse('not_enough_drago_mint_slot');
    const { amount, mintTimeInSecond: time } = times(kingdom, dragon)[size];
    if (kingdom.resources[kind] < amount)
      throw refuse('insufficient_resources', {
        insufficientResources: [0, 1, 2, 3].map(other => (other === kind ? amount : 0)),
      });
    kingdom.give(ResourceCode.food + kind, -amount);
    dragon.work = {
      itemCode: ask.itemCode,
      started: game.date(),
      expectedEnded: new Date(game.now() + time * 1000).toISOString(),
      time,
    };
    return {};
  },
  // Ends a dragon's work. The kingdom gets back the resources that the dragon was to pack.
  '/nft/item/cancelDragoMint'({ kingdom, ask, game }) {
    const dragon = worker(kingdom, ask);
    const [kind, size] = PACKS.get(dragon.work.itemCode);
    if (Date.parse(dragon.work.expectedEnded) <= game.now()) throw refuse('no_task');
    delete dragon.work;
    kingdom.give(ResourceCode.food + kind, SIZES[size][0]);
    return works(kingdom);
  },
  '/nft/item/claimDragoMint'({ kingdom, ask, game }) {
    const dragon = worker(kingdom, ask);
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
