'use strict';
// What dragons do for their lord, and how they move between his wallet and the nest.
const chain = require('./chain');
const dragons = require('./dragons');
const { refuse } = require('../services/refuse');
const { MAIL, PART } = require('../social/mail_parts');
const { tables, R } = require('../state/tables');

const { PLACE, ROOM, SOUL } = dragons;
const DOV = 10104137;
// Packs of 10, 50 and 100 million of each resource, and the hours that they take
const SIZES = [
  [1e7, 2],
  [5e7, 8],
  [1e8, 14],
];
const PACKS = new Map(
  [0, 1, 2, 3].flatMap(kind =>
    [10101021 + 9 * kind, 10101058 + 2 * kind, 10101059 + 2 * kind].map((code, size) => [code, [kind, size]]),
  ),
);

function own(kingdom, { dragoId }) {
  const dragon = dragons.byId(kingdom, dragoId);
  if (!dragon || dragon.isEgg) throw refuse('cant_find');
  return dragon;
}
// The dragon of a request. Only a dragon that rests can begin something new.
function resting(kingdom, ask) {
  const dragon = own(kingdom, ask);
  if (dragons.placeOf(kingdom, dragon) !== PLACE.nest) throw refuse('invalid_drago_status');
  return dragon;
}
const busy = (kingdom, place) =>
  dragons.inNest(kingdom).filter(dragon => dragons.placeOf(kingdom, dragon) === place).length;
const nest = kingdom => ({ dragos: dragons.records(kingdom, dragons.inNest(kingdom)) });
const needWallet = kingdom => {
  if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
};

// --- at work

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
      tokenType: 0,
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

chain.moves.workOut = {
  signed(kingdom, { dragon, work, hash }) {
    if (dragon.work === work && !isSent(kingdom, work)) work.hash = hash;
  },
  done(kingdom, { dragon, work, hash }) {
    if (work.hash !== hash) return;
    const { itemCode } = work;
    const tokenId = String(470000 + ++kingdom.game.lastId);
    delete dragon.work;
    chain.held(kingdom, 'packed').push({
      tokenId,
      tokenType: 0,
      itemCode,
      status: 4,
      mintKingdomId: kingdom._id,
      mintKingdomName: kingdom.name,
    });
    chain.log(kingdom, { status: 4, itemCode, tokenId, mintTxHash: hash });
    kingdom.mail(MAIL.token, { type: 'mint' }, [{ type: PART.minted, itemCode, tokenId }]);
  },
  failed(kingdom, { work, hash }) {
    if (work.hash === hash) delete work.hash;
  },
};

// --- letting a dragon go for its soul. It may have left the nest since the page was opened.

const rests = (kingdom, dragon) =>
  !dragon.isEgg && !dragon.leaving && dragons.placeOf(kingdom, dragon) === PLACE.nest;

chain.moves.soulOut = {
  signed(kingdom, { dragon, hash }) {
    if (rests(kingdom, dragon)) dragon.leaving = hash;
  },
  done(kingdom, { dragon, hash }) {
    if (dragon.leaving !== hash) return;
    const held = chain.held(kingdom, 'dragons');
    const { soul_min: least, soul_max: most } = tables.drago_soul_extract[dragon.legends.length];
    held.splice(held.indexOf(dragon), 1);
    kingdom.give(SOUL, least + kingdom.land.roll(most - least + 1));
  },
  failed(kingdom, { dragon, hash }) {
    if (dragon.leaving === hash) delete dragon.leaving;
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
    if (busy(kingdom, PLACE.work) >= dragons.room(kingdom, ROOM.work))
      throw refuse('not_enough_drago_mint_slot');
    const { amount, mintTimeInSecond: time } = times(kingdom, dragon)[size];
    if (kingdom.resources[kind] < amount)
      throw refuse('insufficient_resources', {
        insufficientResources: [0, 1, 2, 3].map(other => (other === kind ? amount : 0)),
      });
    kingdom.give(R.food + kind, -amount);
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
    kingdom.give(R.food + kind, SIZES[size][0]);
    return works(kingdom);
  },
  '/nft/item/claimDragoMint'({ kingdom, ask, game }) {
    const dragon = worker(kingdom, ask);
    const { work } = dragon;
    if (Date.parse(work.expectedEnded) > game.now()) throw refuse('working_drago');
    return chain.page(kingdom, 'workOut', {
      text: ['sign_work_out'],
      wallet: ask.wallet,
      dragon,
      work,
    });
  },

  '/drago/lair/list': ({ kingdom }) => nest(kingdom),
  '/nft/drago/list': ({ kingdom }) => ({
    dragos: chain.isLinked(kingdom) ? dragons.records(kingdom, dragons.all(kingdom)) : [],
  }),

  // Any player's dragon, by the id that reports name
  '/drago/info'({ kingdom, ask: { dragoId }, game }) {
    const owner = [kingdom, ...game.kingdoms.values()].find(one => dragons.byId(one, dragoId));
    if (!owner) throw refuse('cant_find');
    return { drago: dragons.record(owner, dragons.byId(owner, dragoId)) };
  },

  '/drago/lair/join'({ kingdom, ask, game }) {
    needWallet(kingdom);
    const dragon = own(kingdom, ask);
    if (dragon.place !== PLACE.wallet) throw refuse('invalid_drago_status');
    if (dragons.inNest(kingdom).length >= dragons.room(kingdom, ROOM.nest))
      throw refuse('not_enough_drago_slot');
    Object.assign(dragon, { place: PLACE.nest, since: game.date() });
    return nest(kingdom);
  },
  '/drago/lair/leave'({ kingdom, ask }) {
    needWallet(kingdom);
    resting(kingdom, ask).place = PLACE.wallet;
    return nest(kingdom);
  },

  '/drago/lair/defense/in'({ kingdom, ask }) {
    const dragon = resting(kingdom, ask);
    if (busy(kingdom, PLACE.guard) >= dragons.room(kingdom, ROOM.guard))
      throw refuse('not_enough_drago_slot');
    dragon.place = PLACE.guard;
    return {};
  },
  '/drago/lair/defense/out'({ kingdom, ask }) {
    const dragon = own(kingdom, ask);
    if (dragon.place !== PLACE.guard) throw refuse('invalid_drago_status');
    dragon.place = PLACE.nest;
    return {};
  },

  // --- soul: players spend it to make a dragon stronger, and win it by letting a dragon go

  '/drago/fusion'({ kingdom, ask }) {
    const dragon = own(kingdom, ask);
    const row = tables.drago_fusion[dragon.fusion + 1];
    if (!row) throw refuse('max_level');
    if (!dragon.place) throw refuse('invalid_drago_status');
    if (dragon.isRented) throw refuse('no_drago_owner');
    kingdom.pay([
      [SOUL, row.soul],
      [DOV, row.need_dsa],
    ]);
    const fusionSucceeded = kingdom.land.roll(1000) < row.prob * 1000;
    if (fusionSucceeded) dragon.fusion++;
    else kingdom.give(DOV, row.dsa);
    return {
      fusionSucceeded,
      [fusionSucceeded ? 'newDrago' : 'beforeDrago']: dragons.record(kingdom, dragon),
      items: fusionSucceeded ? [] : [{ code: DOV, amount: row.dsa }],
    };
  },

  '/nft/drago/extract'({ kingdom, ask: { wallet, tokenId } }) {
    const dragon = dragons.all(kingdom).find(one => one.tokenId === tokenId);
    if (!dragon || !rests(kingdom, dragon) || dragon.network !== 1) throw refuse('invalid_drago_extraction');
    if (dragon.isRented) throw refuse('no_drago_owner');
    return chain.page(kingdom, 'soulOut', {
      text: ['sign_soul_out', tokenId],
      wallet,
      dragon,
    });
  },
};
