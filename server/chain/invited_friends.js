'use strict';
// Invitations of friends, for which players earn KLAY, besides those for their castle's growth, quests and
// packages. KLAY are paid out to the Klip wallet. All amounts are in hundredths.
const { emit } = require('../state/events');
const chain = require('./chain');
const { addPages } = require('../net/web_pages');
const { NftItemStatus, EventMastCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { DAY } = require('../services/durations');

const MONTHLY_CARDS = 3;
const KLAY = { invite: 500, develop: 1000, dragon: [100, 2500], dailyQuest: 20, pack: [500, 1000] };
const TOTAL = 10000000;
const GROWTH_SECONDS = 60; // seconds until an invited friend's castle counts as grown
const OWN_GROWTH_EVENT = EventMastCode.growing_castle; // event for the growth of the player's own castle
const EVENTS = [EventMastCode.invited_friends, OWN_GROWTH_EVENT]; // the event for invited friends first

function monthStartAndEnd({ game }) {
  const now = new Date(game.now());
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  return { start: Date.UTC(year, month), end: Date.UTC(year, month + 1) };
}

// The record of the player's invitations. He gets new cards each month.
function invitationCounters(kingdom) {
  const book = (kingdom.invitations ||= { sent: 0, joined: 0, grown: 0, claimed: 0, unclaimed: 0 });
  const { start } = monthStartAndEnd(kingdom);
  if (book.begun !== start) Object.assign(book, { begun: start, cards: MONTHLY_CARDS });
  return book;
}

function invitationLinkRecord(kingdom) {
  const { game, _id, user } = kingdom;
  return {
    link: `${game.address}/invitation.html?from=${_id}`,
    num_invitation_card: invitationCounters(kingdom).cards,
    ...(user.klip ? { publicKey: user.klip } : {}),
  };
}

// Only kingdoms younger than 30 days earn KLAY by growing.
const isYoungerThan30Days = ({ game, founded }) => game.now() - founded < 30 * DAY;

function invitationRewardsRecord(kingdom) {
  const { claimed, unclaimed } = invitationCounters(kingdom);
  const { start, end } = monthStartAndEnd(kingdom);
  const rewardRangeRecord = ([minReward, maxReward]) => ({ klay: minReward, item: maxReward });
  return {
    klay: { total: TOTAL, used: claimed + unclaimed },
    klipInfo: invitationLinkRecord(kingdom),
    reward: { claimed, unclaimed },
    isNew: isYoungerThan30Days(kingdom),
    total_reward: {
      invite: { klay: KLAY.invite, item: 30000 },
      develop: { klay: KLAY.develop, item: 30000 },
      dragon: rewardRangeRecord(KLAY.dragon),
      dailyQuest: { klay: KLAY.dailyQuest, item: 0 },
      klayPackage: rewardRangeRecord(KLAY.pack),
    },
    period: { start: new Date(start).toISOString(), end: new Date(end).toISOString() },
  };
}

// The record of the main screen's button. `alarm` shows a dot while KLAY or prizes wait.
function eventButtonRecord(kingdom) {
  const { start, end } = monthStartAndEnd(kingdom);
  return {
    _id: `klaytn${start}`,
    isOpen: true,
    isOnline: true,
    startDate: new Date(start).toISOString(),
    endDate: new Date(end).toISOString(),
    time: (end - start) / 1000,
    alarm: invitationCounters(kingdom).unclaimed > 0 || invitationCounters(kingdom).prizes > 0,
  };
}

function invitationStats(kingdom) {
  const { sent, joined, withDragon = 0 } = invitationCounters(kingdom);
  return {
    req: sent,
    res: joined,
    klipInfo: invitationLinkRecord(kingdom),
    total_reward: { klay: joined * KLAY.invite + withDragon * KLAY.dragon[1], item: 0 },
  };
}

const pushInvitationButton = kingdom => kingdom.push('/event/klaytn/open', eventButtonRecord(kingdom));
function addUnclaimedKlay(kingdom, klay) {
  invitationCounters(kingdom).unclaimed += klay;
  pushInvitationButton(kingdom);
}

function setWaitingPrizeCount(kingdom, prizes) {
  const book = invitationCounters(kingdom);
  if (prizes === (book.prizes || 0)) return;
  book.prizes = prizes;
  pushInvitationButton(kingdom);
}

function addQuestKlayOncePerDay(kingdom) {
  const day = kingdom.game.dayNumber();
  const book = invitationCounters(kingdom);
  if (book.day !== day) addUnclaimedKlay(kingdom, KLAY.dailyQuest);
  book.day = day;
}

const addGrowthKlayIfYoung = kingdom => {
  if (isYoungerThan30Days(kingdom)) addUnclaimedKlay(kingdom, KLAY.develop);
};

// Counts the friend's castle as grown, some time after he joined.
function incrementGrownFriends(inviter) {
  invitationCounters(inviter).grown++;
  emit('progressChanged', inviter);
  pushInvitationButton(inviter);
}
chain.transactionTypes.friend = { commit: incrementGrownFriends };

// Uses a card when a friend follows the invitation link. Returns false when there are none left.
function rewardInviterIfCardLeft(inviter, friendBringsDragon = false) {
  const book = invitationCounters(inviter);
  if (!book.cards) return false;
  book.cards--;
  book.sent++;
  book.joined++;
  if (friendBringsDragon) book.withDragon = (book.withDragon || 0) + 1;
  addUnclaimedKlay(inviter, KLAY.invite + (friendBringsDragon ? KLAY.dragon[1] : 0));
  chain.addPendingTransaction(inviter, 'friend', GROWTH_SECONDS / inviter.game.fast);
  return true;
}

function payOutKlay(kingdom) {
  const book = invitationCounters(kingdom);
  if (!kingdom.user.klip) throw refuse('no_wallet');
  if (!book.unclaimed) throw refuse('no_unclaimed_klay');
  chain.logActivity(kingdom, {
    status: NftItemStatus.minted,
    tokenId: 'KLAY',
    mintTxHash: chain.randomHash(),
  });
  book.claimed += book.unclaimed;
  book.unclaimed = 0;
  pushInvitationButton(kingdom);
}

addPages({
  '/invitation.html'(say, game, query) {
    const title = say('invitation_use');
    const kingdom = game.kingdoms.get(query.get('from'));
    const choice = (how, text) => `<p><a href="?from=${kingdom._id}&join=${how}">${say(text)}</a>`;
    if (!kingdom) return [title, say('page_invited_by_nobody')];
    if (!query.has('join'))
      return [
        title,
        `${say('page_invited')}${choice(1, 'JOIN')}${choice('dragon', 'page_join_with_dragon')}`,
      ];
    return [
      title,
      say(rewardInviterIfCardLeft(kingdom, query.get('join') === 'dragon') ? 'page_joined' : 'page_no_card'),
    ];
  },
});

module.exports = {
  EVENTS,
  OWN_GROWTH_EVENT,
  invitationRewardsRecord,
  invitationLinkRecord,
  eventButtonRecord,
  invitationStats,
  addUnclaimedKlay,
  addQuestKlayOncePerDay,
  addGrowthKlayIfYoung,
  setWaitingPrizeCount,
  rewardInviterIfCardLeft,
  payOutKlay,
};
