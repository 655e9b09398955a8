'use strict';
// Gifts that members bring each other from their hunts and purchases. They wait in a list, for a day.
const { AllyGiftCode, ItemCode, ReddotIdx } = require('../content/codes');
const { open } = require('../quest/chests');
const { refuse } = require('../services/refuse');
const { registerTimers } = require('../services/timers');
const { appears } = require('../state/last_seen');
const { own, fellowPlayers } = require('../state/membership');
const { estateOf } = require('./alliance_research');
const { HOUR } = require('../services/durations');

const NEXT_GIFT = HOUR; // a friend comes home from a hunt
const MOST_GIFTS = 30;
// What a gift adds to the alliance's level, and the chest like which it is packed
const KINDS = {
  [AllyGiftCode.bronze]: [300, ItemCode.silver_chest],
  [AllyGiftCode.gold]: [900, ItemCode.gold_chest],
  [AllyGiftCode.dragonLv1]: [100, ItemCode.silver_chest],
  [AllyGiftCode.dragonLv2]: [300, ItemCode.gold_chest],
  [AllyGiftCode.dragonLv3]: [900, ItemCode.gold_chest],
};

// What an alliance remembers of a member. A member who comes back finds his gifts as he left them. The
// friends in his first alliance welcome him with some.
const memberOf = kingdom => {
  const alliance = own(kingdom);
  const mind = (kingdom.fellowship ||= {
    helped: new Set(),
    points: 0,
    day: 0,
    gifts: [],
    chests: new Map(),
  });
  if (!mind.chests.has(alliance)) {
    mind.chests.set(alliance, []);
    expectGift(kingdom, alliance);
  }
  mind.gifts = mind.chests.get(alliance);
  if (kingdom.greeted || !friendsOf(kingdom).length) return mind;
  kingdom.greeted = true;
  for (const [i, [code, hours]] of [
    [AllyGiftCode.gold, 12],
    [AllyGiftCode.bronze, 22],
    [AllyGiftCode.dragonLv1, -1],
    [AllyGiftCode.dragonLv2, 9],
    [AllyGiftCode.dragonLv1, 20],
  ].entries())
    lay(kingdom, mind.gifts, giftFrom(kingdom, i, code, hours));
  return mind;
};

// The badge counts a gift until it is taken, or its time is over.
function lay(kingdom, gifts, gift) {
  gifts.unshift(gift);
  kingdom.game.schedule(Date.parse(gift.expireTime), 'giftExpires', kingdom);
}
registerTimers({
  giftExpires(kingdom) {
    if (kingdom.allianceId) dots(kingdom);
  },
});

const friendsOf = kingdom =>
  own(kingdom).calm ? [] : own(kingdom).members.filter(({ isNeighbour }) => isNeighbour);
function giftFrom(kingdom, number, code, hours) {
  const friends = friendsOf(kingdom);
  const friend = friends[number % friends.length];
  appears(friend, kingdom.game.now() + (hours - 24) * HOUR); // when he brought it
  return wrap(friend, kingdom.game, code, hours);
}
const wrap = ({ _id, name }, game, code, hours) => ({
  item: { code, amount: 1 },
  claimed: false,
  gainItems: [],
  _id: game.newId('gift'),
  fromId: _id,
  fromName: name,
  expireTime: new Date(game.now() + hours * HOUR).toISOString(),
});

// Whoever buys a package brings his friends something, too.
function treat(kingdom, code, people = kingdom.allianceId ? fellowPlayers(kingdom) : []) {
  for (const one of people) {
    lay(one, memberOf(one).gifts, wrap(kingdom, kingdom.game, code, 24));
    dots(one);
    one.push('/alliance/gift/new', {});
  }
}

// A player who helps to defeat a monster that is too strong for one has a gift for his whole alliance, and
// for himself. Who has no alliance carries home the chest in which it would be packed. What neighbours hunt
// without him comes by the hour.
function share(hunter, code) {
  if (!hunter.allianceId) return [[KINDS[code][1], 1]];
  treat(hunter, code, [hunter, ...fellowPlayers(hunter)]);
  return [];
}

// While the player is a member, his friends' hunts bring one gift after the other, and no more to who goes from
// alliance to alliance.
function expectGift(kingdom, alliance) {
  kingdom.game.schedule(kingdom.game.now() + NEXT_GIFT / kingdom.game.fast, 'giftComes', kingdom, alliance);
}
registerTimers({
  giftComes(kingdom, alliance) {
    const { game, fellowship } = kingdom;
    const { chests, fed = 0 } = fellowship;
    const now = game.now();
    const number = Math.floor(now / NEXT_GIFT);
    if (!game.world(alliance.worldId).alliances.has(alliance._id)) return void chests.delete(alliance);
    expectGift(kingdom, alliance);
    const gifts = makeRoom(kingdom, chests.get(alliance));
    if (kingdom.allianceId !== alliance._id) return;
    dots(kingdom); // some may have waited too long
    if (!friendsOf(kingdom).length || gifts.length >= MOST_GIFTS) return;
    if (now - fed < NEXT_GIFT / game.fast) return;
    fellowship.fed = now;
    lay(
      kingdom,
      gifts,
      giftFrom(
        kingdom,
        number,
        number % 6 ? AllyGiftCode.dragonLv1 : [AllyGiftCode.dragonLv2, AllyGiftCode.bronze][(number / 6) % 2],
        24,
      ),
    );
    dots(kingdom);
    kingdom.push('/alliance/gift/new', {});
  },
});

// Whoever brought it may bear another name by now.
const shown = ({ world }, { fromId, ...gift }) => ({
  ...gift,
  fromName: world.person(fromId)?.name ?? gift.fromName,
});

const isOpen = (kingdom, { claimed, expireTime }) => !claimed && Date.parse(expireTime) > kingdom.game.now();
// Of a full list, the oldest gift that was taken, or not in time, makes room for a new one.
function makeRoom(kingdom, gifts) {
  const old = gifts.findLast(gift => !isOpen(kingdom, gift));
  if (old && gifts.length >= MOST_GIFTS) gifts.splice(gifts.indexOf(old), 1);
  return gifts;
}
const dots = kingdom =>
  kingdom.showDot(
    ReddotIdx.alliance_gift,
    memberOf(kingdom).gifts.filter(gift => isOpen(kingdom, gift)).length,
  );
function unpack(kingdom, gift) {
  const [worth, chest] = KINDS[gift.item.code];
  Object.assign(gift, {
    claimed: true,
    gainItems: open(chest, 1, kingdom.level).map(([code, amount]) => ({ code, amount })),
  });
  for (const { code, amount } of gift.gainItems) kingdom.give(code, amount);
  estateOf(own(kingdom), kingdom.game).addExp(worth);
}

module.exports = {
  memberOf,
  treat,
  share,
  updateDots: dots,

  '/alliance/gift/list'({ kingdom }) {
    dots(kingdom);
    return { gifts: memberOf(kingdom).gifts.map(gift => shown(kingdom, gift)) };
  },
  '/alliance/gift/claim'({ kingdom, ask }) {
    const gift = memberOf(kingdom).gifts.find(({ _id }) => _id === ask.giftId);
    if (gift?.claimed) throw refuse('claimed');
    if (!gift || !isOpen(kingdom, gift)) throw refuse('cant_find');
    unpack(kingdom, gift);
    dots(kingdom);
    return { gift: shown(kingdom, gift) };
  },
  '/alliance/gift/claim/all'({ kingdom }) {
    for (const gift of memberOf(kingdom).gifts) if (isOpen(kingdom, gift)) unpack(kingdom, gift);
    dots(kingdom);
    return {};
  },
  '/alliance/gift/delete/all'({ kingdom }) {
    const { gifts } = memberOf(kingdom);
    gifts.splice(0, gifts.length, ...gifts.filter(gift => isOpen(kingdom, gift)));
    return {};
  },
};
