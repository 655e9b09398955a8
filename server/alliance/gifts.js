'use strict';
// Gifts for alliance members from each other's hunts and purchases. Unclaimed gifts expire after a day.
const { AllyGiftCode, ItemCode, ReddotIdx } = require('../content/codes');
const { drawChestContents } = require('../quest/chests');
const { refuse } = require('../services/refuse');
const { registerTimers } = require('../services/timers');
const { markNeighbourSeen } = require('../state/last_seen');
const { requireAlliance, otherPlayersInAlliance } = require('../state/membership');
const { requireResearchStoreAndShop } = require('./alliance_research');
const { HOUR } = require('../services/durations');

const GIFT_INTERVAL = HOUR; // A neighbour's hunt brings a gift at this interval.
const MAX_GIFTS = 30;
// Alliance experience for each kind of gift, and the chest that it contains
const KINDS = {
  [AllyGiftCode.bronze]: [300, ItemCode.silver_chest],
  [AllyGiftCode.gold]: [900, ItemCode.gold_chest],
  [AllyGiftCode.dragonLv1]: [100, ItemCode.silver_chest],
  [AllyGiftCode.dragonLv2]: [300, ItemCode.gold_chest],
  [AllyGiftCode.dragonLv3]: [900, ItemCode.gold_chest],
};

// The player's record as a member: gifts and help. Each alliance has its own list of gifts, which a returning
// member finds again. His first alliance with neighbours starts him with some.
const memberStateWithWelcomeGifts = kingdom => {
  const alliance = requireAlliance(kingdom);
  const fellowship = (kingdom.fellowship ||= {
    helped: new Set(),
    points: 0,
    day: 0,
    gifts: [],
    chests: new Map(),
  });
  if (!fellowship.chests.has(alliance)) {
    fellowship.chests.set(alliance, []);
    scheduleNeighbourGift(kingdom, alliance);
  }
  fellowship.gifts = fellowship.chests.get(alliance);
  if (kingdom.hasWelcomeGifts || !giftGivingNeighbours(kingdom).length) return fellowship;
  kingdom.hasWelcomeGifts = true;
  for (const [i, [code, hours]] of [
    [AllyGiftCode.gold, 12],
    [AllyGiftCode.bronze, 22],
    [AllyGiftCode.dragonLv1, -1],
    [AllyGiftCode.dragonLv2, 9],
    [AllyGiftCode.dragonLv1, 20],
  ].entries())
    addGiftAndScheduleDotUpdate(
      kingdom,
      fellowship.gifts,
      markNeighbourSeenAndCreateGift(kingdom, i, code, hours),
    );
  return fellowship;
};

// Adds a gift, and updates the red dot when it expires.
function addGiftAndScheduleDotUpdate(kingdom, gifts, gift) {
  gifts.unshift(gift);
  kingdom.game.schedule(Date.parse(gift.expireTime), 'updateGiftDot', kingdom);
}
registerTimers({
  updateGiftDot(kingdom) {
    if (kingdom.allianceId) updateDots(kingdom);
  },
});

// None in a `calm` alliance of a test
const giftGivingNeighbours = kingdom =>
  requireAlliance(kingdom).calm
    ? []
    : requireAlliance(kingdom).members.filter(({ isNeighbour }) => isNeighbour);
function markNeighbourSeenAndCreateGift(kingdom, neighbourIndex, code, hoursLeft) {
  const friends = giftGivingNeighbours(kingdom);
  const friend = friends[neighbourIndex % friends.length];
  markNeighbourSeen(friend, kingdom.game.now() + (hoursLeft - 24) * HOUR); // online when the gift was made
  return createGift(friend, kingdom.game, code, hoursLeft);
}
const createGift = ({ _id, name }, game, code, hoursLeft) => ({
  item: { code, amount: 1 },
  claimed: false,
  gainItems: [],
  _id: game.newId('gift'),
  fromId: _id,
  fromName: name,
  expireTime: new Date(game.now() + hoursLeft * HOUR).toISOString(),
});

// Gives each of these players a gift; by default, the other players in the alliance, as when somebody buys a
// package.
function giveGiftsToMembers(
  kingdom,
  code,
  receivers = kingdom.allianceId ? otherPlayersInAlliance(kingdom) : [],
) {
  for (const one of receivers) {
    addGiftAndScheduleDotUpdate(
      one,
      memberStateWithWelcomeGifts(one).gifts,
      createGift(kingdom, kingdom.game, code, 24),
    );
    updateDots(one);
    one.push('/alliance/gift/new', {});
  }
}

// Gives the whole alliance a gift after a player's rally has defeated a rare monster. Returns his own reward
// instead if he has no alliance. Neighbours' hunts give gifts by `giveNeighbourGiftAndScheduleNext`.
function shareOrReturnHuntReward(hunter, code) {
  if (!hunter.allianceId) return [[KINDS[code][1], 1]];
  giveGiftsToMembers(hunter, code, [hunter, ...otherPlayersInAlliance(hunter)]);
  return [];
}

// Schedules the next gift from neighbours. There is one per interval, however often the player changes
// alliances: `fed` is the time of the last one.
function scheduleNeighbourGift(kingdom, alliance) {
  kingdom.game.schedule(
    kingdom.game.now() + GIFT_INTERVAL / kingdom.game.fast,
    'giveNeighbourGiftAndScheduleNext',
    kingdom,
    alliance,
  );
}
registerTimers({
  giveNeighbourGiftAndScheduleNext(kingdom, alliance) {
    const { game, fellowship } = kingdom;
    const { chests, fed = 0 } = fellowship;
    const now = game.now();
    const number = Math.floor(now / GIFT_INTERVAL);
    if (!game.world(alliance.worldId).alliances.has(alliance._id)) return void chests.delete(alliance);
    scheduleNeighbourGift(kingdom, alliance);
    const gifts = dropClaimedOrExpiredGiftIfFull(kingdom, chests.get(alliance));
    if (kingdom.allianceId !== alliance._id) return;
    updateDots(kingdom); // some gifts may have expired
    if (!giftGivingNeighbours(kingdom).length || gifts.length >= MAX_GIFTS) return;
    if (now - fed < GIFT_INTERVAL / game.fast) return;
    fellowship.fed = now;
    addGiftAndScheduleDotUpdate(
      kingdom,
      gifts,
      markNeighbourSeenAndCreateGift(
        kingdom,
        number,
        number % 6 ? AllyGiftCode.dragonLv1 : [AllyGiftCode.dragonLv2, AllyGiftCode.bronze][(number / 6) % 2],
        24,
      ),
    );
    updateDots(kingdom);
    kingdom.push('/alliance/gift/new', {});
  },
});

// Shows the giver's current name, since he may have changed it.
const giftRecord = ({ world }, { fromId, ...gift }) => ({
  ...gift,
  fromName: world.findPersonInAnyWorld(fromId)?.name ?? gift.fromName,
});

const isClaimable = (kingdom, { claimed, expireTime }) =>
  !claimed && Date.parse(expireTime) > kingdom.game.now();
// Removes the oldest claimed or expired gift from a full list.
function dropClaimedOrExpiredGiftIfFull(kingdom, gifts) {
  const old = gifts.findLast(gift => !isClaimable(kingdom, gift));
  if (old && gifts.length >= MAX_GIFTS) gifts.splice(gifts.indexOf(old), 1);
  return gifts;
}
const updateDots = kingdom =>
  kingdom.showDot(
    ReddotIdx.alliance_gift,
    memberStateWithWelcomeGifts(kingdom).gifts.filter(gift => isClaimable(kingdom, gift)).length,
  );
function claimGiftAndAddAllianceExp(kingdom, gift) {
  const [exp, chest] = KINDS[gift.item.code];
  Object.assign(gift, {
    claimed: true,
    gainItems: drawChestContents(chest, 1, kingdom.level).map(([code, amount]) => ({ code, amount })),
  });
  for (const { code, amount } of gift.gainItems) kingdom.give(code, amount);
  requireResearchStoreAndShop(kingdom).addExpAndPushLevel(exp);
}

module.exports = {
  memberStateWithWelcomeGifts,
  giveGiftsToMembers,
  shareOrReturnHuntReward,
  updateDots,

  '/alliance/gift/list'({ kingdom }) {
    updateDots(kingdom);
    return { gifts: memberStateWithWelcomeGifts(kingdom).gifts.map(gift => giftRecord(kingdom, gift)) };
  },
  '/alliance/gift/claim'({ kingdom, ask }) {
    const gift = memberStateWithWelcomeGifts(kingdom).gifts.find(({ _id }) => _id === ask.giftId);
    if (gift?.claimed) throw refuse('claimed');
    if (!gift || !isClaimable(kingdom, gift)) throw refuse('cant_find');
    claimGiftAndAddAllianceExp(kingdom, gift);
    updateDots(kingdom);
    return { gift: giftRecord(kingdom, gift) };
  },
  '/alliance/gift/claim/all'({ kingdom }) {
    for (const gift of memberStateWithWelcomeGifts(kingdom).gifts)
      if (isClaimable(kingdom, gift)) claimGiftAndAddAllianceExp(kingdom, gift);
    updateDots(kingdom);
    return {};
  },
  '/alliance/gift/delete/all'({ kingdom }) {
    const { gifts } = memberStateWithWelcomeGifts(kingdom);
    gifts.splice(0, gifts.length, ...gifts.filter(gift => isClaimable(kingdom, gift)));
    return {};
  },
};
