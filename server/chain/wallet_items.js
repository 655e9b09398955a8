'use strict';
// Resources, items, skins and packages that live in a wallet, and their way there and back.
const chain = require('./chain');
const { LEGENDARY, add, info } = require('../profile/skins');
const { MAIL, PART } = require('../social/mail_parts');
const { refuse } = require('../services/refuse');
const { abilities, columns, find, tables, R } = require('../state/tables');

const [CREATED, ASKED, MINTED, USING, GIFT, CANCELLED] = [0, 1, 4, 5, 7, 99];
const THING = 1; // the type of a token that holds no resources
const PACK = 10101021; // the largest of food; wood, stone and gold follow in steps of nine
const HOUR = 10103004; // saved
const DAY = 86400 * 1000;
const TRUNK = 81200101;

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
  token(kingdom, PACK, MINTED),
  token(kingdom, PACK + 9, MINTED),
  token(kingdom, PACK + 18, CREATED),
  token(kingdom, PACK - 2, GIFT),
  token(kingdom, PACK + 8, GIFT, stranger(kingdom)),
];
const things = kingdom => [MINTED, CREATED].map(status => token(kingdom, HOUR, status, { tokenType: THING }));
const KINDS = ['items', 'packed', 'things'];
const onPolygon = kingdom => [
  ...chain.held(kingdom, 'items', every),
  ...chain.held(kingdom, 'packed'),
  ...chain.held(kingdom, 'things', things),
];
const ofType = (kingdom, type) => onPolygon(kingdom).filter(({ tokenType }) => tokenType === type);
const onEthereum = kingdom =>
  chain.held(kingdom, 'resources', () =>
    every(kingdom).filter(({ status }) => [MINTED, GIFT].includes(status)),
  );

function skins(kingdom) {
  return chain.held(kingdom, 'skins', () => {
    add(kingdom, tables.skin[1].code, LEGENDARY); // one to send
    return [0, 2, 3].map(i => ({
      _id: kingdom.game.newId('skin'),
      amount: 1,
      nftStatus: 0,
      ...info({ skin: tables.skin[i].code, skinGrade: LEGENDARY, skinEnchantLevel: i }),
    }));
  });
}
const packages = kingdom => chain.held(kingdom, 'packages', () => [`1${TRUNK}01`, `2${TRUNK}03`]);

Object.assign(chain.counts, {
  resources: kingdom => (chain.network(kingdom) === 'eth' ? onEthereum(kingdom) : ofType(kingdom, 0)).length,
  skin: kingdom => skins(kingdom).length,
});

// --- moving

const drop = (kingdom, kind, one) => {
  const list = chain.held(kingdom, kind);
  const place = list.indexOf(one);
  if (place >= 0) list.splice(place, 1);
  return place >= 0;
};

const worth = itemCode => abilities(find('item', itemCode))[0][2];
// Of each kind, the packs of one million to ten can travel.
const fitsWallet = code => [0, 1, 2, 3].some(kind => code <= PACK + 9 * kind && code > PACK - 3 + 9 * kind);

// What a pack takes from the kingdom's resources; refused when there isn't enough
function price(kingdom, itemCode, share) {
  if (!fitsWallet(itemCode)) throw refuse('wrong_amount');
  const kind = Math.ceil((itemCode - PACK) / 9);
  const amount = Math.floor(Math.fround(worth(itemCode) * Math.fround(share)));
  if (kingdom.resources[kind] < amount) throw refuse('not_enough_resources');
  return [R.food + kind, amount];
}

// The number of the day: on Ethereum one pack a day can go into the wallet.
const today = ({ game }) => Math.floor(game.now() / DAY);
const canMint = kingdom => kingdom.packedOn !== today(kingdom);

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
    kingdom.mail(MAIL.token, { type: 'mint' }, [
      { type: PART.minted, itemCode: item.itemCode, tokenId: item.tokenId },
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
    if (item.useTxHash !== hash || !kinds.some(name => drop(kingdom, name, item))) return;
    kingdom.give(item.itemCode, 1);
    chain.log(kingdom, { status: 6, itemCode: item.itemCode, tokenId: item.tokenId, useTxHash: hash });
    kingdom.mail(MAIL.token, { type: 'use' }, [
      { type: PART.used, itemCode: item.itemCode, tokenId: item.tokenId, txHash: hash },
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

// A pack for Ethereum is made on the way.
chain.moves.resourceOut = {
  signed(kingdom, move) {
    const { code, amount } = move;
    move.isPaid = canMint(kingdom) && kingdom.resources[code - R.food] >= amount;
    if (!move.isPaid) return;
    kingdom.give(code, -amount);
    kingdom.packedOn = today(kingdom);
  },
  done(kingdom, { isPaid, itemCode, hash }) {
    if (!isPaid) return;
    const item = token(kingdom, itemCode, MINTED);
    onEthereum(kingdom).push(item);
    chain.log(kingdom, { status: MINTED, itemCode, tokenId: item.tokenId, mintTxHash: hash });
  },
  failed(kingdom, { isPaid, code, amount }) {
    if (!isPaid) return;
    kingdom.give(code, amount);
    kingdom.packedOn = 0;
  },
};

chain.moves.skinOut = {
  signed(kingdom, move) {
    const { skin } = move;
    move.isGone = !skin.nftStatus && skin !== kingdom.skin && kingdom.skins.includes(skin);
    if (move.isGone) skin.nftStatus = 1;
  },
  done(kingdom, { skin, isGone, hash }) {
    if (!isGone) return;
    kingdom.skins = kingdom.skins.filter(other => other !== skin);
    skins(kingdom).push(Object.assign(skin, { nftStatus: 0 }));
    chain.log(kingdom, { status: MINTED, itemCode: skin.code, mintTxHash: hash });
  },
  failed(kingdom, { skin, isGone }) {
    if (isGone) skin.nftStatus = 0;
  },
};

chain.moves.skinIn = {
  done(kingdom, { skin, hash }) {
    if (!drop(kingdom, 'skins', skin)) return;
    kingdom.skins.push(skin);
    chain.log(kingdom, { status: 6, itemCode: skin.code, useTxHash: hash });
  },
};

chain.moves.packageIn = {
  done(kingdom, { id }) {
    if (!drop(kingdom, 'packages', id)) return;
    const row = tables.pkg.find(({ code }) => code === Number(id.slice(-10, -2)));
    for (const [code, amount] of columns(row, 'item_code_#', 'item_amount_#'))
      kingdom.give(code, amount * Number(id.slice(-2)));
  },
};

chain.onStart(kingdom => {
  const held = [...KINDS, 'resources'].flatMap(kind => kingdom.chain?.held[kind] || []);
  const rests = thing => !chain.isMoving(kingdom, thing);
  for (const item of held)
    if ([ASKED, USING].includes(item.status) && rests(item)) item.status = item.tokenId ? MINTED : CREATED;
  for (const skin of kingdom.skins) if (rests(skin)) skin.nftStatus = 0;
});

function one(list, fits) {
  const found = list.find(fits);
  if (!found) throw refuse('cant_find');
  return found;
}

const list = (kingdom, type = 0) => ({ items: chain.isLinked(kingdom) ? ofType(kingdom, type) : [] });
const resourceList = kingdom => ({
  myResources: (chain.isLinked(kingdom) ? onEthereum(kingdom) : []).map(item => ({
    ...item,
    tokenId: Number(item.tokenId),
  })),
  canMint: canMint(kingdom),
});

module.exports = {
  '/nft/item/list': ({ kingdom, ask }) => list(kingdom, ask.tokenType),
  '/nft/item/mint'({ kingdom, ask: { wallet, nftItemId, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (nftItemId)
      return mint(
        kingdom,
        one(onPolygon(kingdom), ({ _id, status }) => _id === nftItemId && status === CREATED),
        wallet,
      );
    const item = pack(kingdom, itemCode);
    chain.held(kingdom, 'items', every).push(item);
    return mint(kingdom, item, wallet);
  },
  '/nft/item/mint/check': ({ kingdom, ask }) =>
    list(kingdom, one(onPolygon(kingdom), ({ _id }) => _id === ask.nftItemId).tokenType),
  '/nft/item/mint/cancel'({ kingdom, ask }) {
    const item = one(onPolygon(kingdom), ({ _id, status }) => _id === ask.nftItemId && status === CREATED);
    KINDS.forEach(kind => drop(kingdom, kind, item));
    item.status = CANCELLED; // its page may still be open
    kingdom.give(...(item.paid || [item.itemCode, 1]));
    return list(kingdom, item.tokenType);
  },
  '/nft/item/use': ({ kingdom, ask }) =>
    use(
      kingdom,
      KINDS,
      one(onPolygon(kingdom), ({ tokenId, status }) => tokenId === ask.tokenId && status === MINTED),
      ask.wallet,
    ),

  '/land/myresources': ({ kingdom }) => resourceList(kingdom),
  '/land/resource/take'({ kingdom, ask: { wallet, itemCode } }) {
    if (!chain.isLinked(kingdom)) throw refuse('no_wallet');
    if (!canMint(kingdom)) throw refuse('cant_mint_today');
    const [code, amount] = price(kingdom, itemCode, 1);
    return chain.page(kingdom, 'resourceOut', {
      text: ['sign_pack_out'],
      wallet,
      itemCode,
      code,
      amount,
    });
  },
  '/land/resource/use': ({ kingdom, ask }) =>
    use(
      kingdom,
      ['resources'],
      one(
        onEthereum(kingdom),
        ({ tokenId, status, mintKingdomId }) =>
          Number(tokenId) === ask.tokenId &&
          (status === MINTED || (status === GIFT && mintKingdomId !== kingdom._id)),
      ),
      ask.wallet,
    ),

  '/nft/skin/list': ({ kingdom }) => ({ skins: chain.isLinked(kingdom) ? skins(kingdom) : [], ready: false }),
  '/nft/skin/take'({ kingdom, ask }) {
    const skin = one(kingdom.skins, ({ _id, grade }) => _id === ask.itemId && grade >= LEGENDARY);
    if (skin === kingdom.skin || skin.nftStatus) throw refuse('locked_skin');
    return chain.page(kingdom, 'skinOut', {
      text: ['sign_skin_out'],
      wallet: ask.wallet,
      skin,
    });
  },
  '/nft/skin/put': ({ kingdom, ask }) =>
    chain.page(kingdom, 'skinIn', {
      text: ['sign_skin_in'],
      wallet: ask.wallet,
      skin: one(skins(kingdom), ({ _id }) => _id === ask.itemId),
    }),
  '/nft/pkg/list': ({ kingdom }) => ({ pkgs: chain.isLinked(kingdom) ? packages(kingdom) : [] }),
  '/nft/pkg/use': ({ kingdom, ask }) =>
    chain.page(kingdom, 'packageIn', {
      text: ['sign_package_in'],
      wallet: ask.wallet,
      id: one(packages(kingdom), id => id === ask.tokenId),
    }),
};
