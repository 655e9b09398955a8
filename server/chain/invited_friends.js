'use strict';
// Players invite friends with cards, and earn KLAY for them, for their own castle and for packages. What
// players earned is paid out to their Klip wallet. All KLAY are in hundredths.
const { tell } = require('../state/news');
const chain = require('./chain');
const { sites } = require('../net/web_pages');
const { NftItemStatus, EventMastCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { DAY } = require('../services/durations');

const CARDS = 3;
const KLAY = { invite: 500, develop: 1000, dragon: [100, 2500], dailyQuest: 20, pack: [500, 1000] };
const TOTAL = 10000000;
const GROWN = 60; // seconds until a friend's castle has grown
const GROWTH = EventMastCode.growing_castle; // of the own castle
const EVENTS = [EventMastCode.invited_friends, GROWTH]; // friends first

function period({ game }) {
  const now = new Date(game.now());
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  return { start: Date.UTC(year, month), end: Date.UTC(year, month + 1) };
}

// Each month the campaign begins anew, with as many cards for everybody.
function bookOf(kingdom) {
  const book = (kingdom.invitations ||= { sent: 0, joined: 0, grown: 0, claimed: 0, unclaimed: 0 });
  const { start } = period(kingdom);
  if (book.begun !== start) Object.assign(book, { begun: start, cards: CARDS });
  return book;
}

function klipInfo(kingdom) {
  const { game, _id, user } = kingdom;
  return {
    link: `${game.address}/invitation.html?from=${_id}`,
    num_invitation_card: bookOf(kingdom).cards,
    ...(user.klip ? { publicKey: user.klip } : {}),
  };
}

// Only a young kingdom earns KLAY by growing.
const isNew = ({ game, founded }) => game.now() - founded < 30 * DAY;

function dashboard(kingdom) {
  const { claimed, unclaimed } = bookOf(kingdom);
  const { start, end } = period(kingdom);
  const range = ([least, most]) => ({ klay: least, item: most });
  return {
    klay: { total: TOTAL, used: claimed + unclaimed },
    klipInfo: klipInfo(kingdom),
    reward: { claimed, unclaimed },
    isNew: isNew(kingdom),
    total_reward: {
      invite: { klay: KLAY.invite, item: 30000 },
      develop: { klay: KLAY.develop, item: 30000 },
      dragon: range(KLAY.dragon),
      dailyQuest: { klay: KLAY.dailyQuest, item: 0 },
      klayPackage: range(KLAY.pack),
    },
    period: { start: new Date(start).toISOString(), end: new Date(end).toISOString() },
  };
}

// The main screen's button, with a dot while something waits to be paid out or claimed
function open(kingdom) {
  const { start, end } = period(kingdom);
  return {
    _id: `klaytn${start}`,
    isOpen: true,
    isOnline: true,
    startDate: new Date(start).toISOString(),
    endDate: new Date(end).toISOString(),
    time: (end - start) / 1000,
    alarm: bookOf(kingdom).unclaimed > 0 || bookOf(kingdom).prizes > 0,
  };
}

function invited(kingdom) {
  const { sent, joined, withDragon = 0 } = bookOf(kingdom);
  return {
    req: sent,
    res: joined,
    klipInfo: klipInfo(kingdom),
    total_reward: { klay: joined * KLAY.invite + withDragon * KLAY.dragon[1], item: 0 },
  };
}

const showDot = kingdom => kingdom.push('/event/klaytn/open', open(kingdom));
function earn(kingdom, klay) {
  bookOf(kingdom).unclaimed += klay;
  showDot(kingdom);
}

// So many prizes for his friends wait.
function remind(kingdom, prizes) {
  const book = bookOf(kingdom);
  if (prizes === (book.prizes || 0)) return;
  book.prizes = prizes;
  showDot(kingdom);
}

// For the first daily quest of a day
function earnDaily(kingdom) {
  const day = kingdom.game.today();
  const book = bookOf(kingdom);
  if (book.day !== day) earn(kingdom, KLAY.dailyQuest);
  book.day = day;
}

// For each step of the own castle
const earnGrowth = kingdom => {
  if (isNew(kingdom)) earn(kingdom, KLAY.develop);
};

// A friend's castle has grown.
chain.transactionTypes.friend = {
  done(kingdom) {
    bookOf(kingdom).grown++;
    tell('progress', kingdom);
    showDot(kingdom);
  },
};

// A friend opens the link, and begins to play.
function join(kingdom, withDragon = false) {
  const book = bookOf(kingdom);
  if (!book.cards) return false;
  book.cards--;
  book.sent++;
  book.joined++;
  if (withDragon) book.withDragon = (book.withDragon || 0) + 1;
  earn(kingdom, KLAY.invite + (withDragon ? KLAY.dragon[1] : 0));
  chain.startTransaction(kingdom, 'friend', GROWN / kingdom.game.fast);
  return true;
}

function withdraw(kingdom) {
  const book = bookOf(kingdom);
  if (!kingdom.user.klip) throw refuse('no_wallet');
  if (!book.unclaimed) throw refuse('no_unclaimed_klay');
  chain.logActivity(kingdom, {
    status: NftItemStatus.minted,
    tokenId: 'KLAY',
    mintTxHash: chain.randomHash(),
  });
  book.claimed += book.unclaimed;
  book.unclaimed = 0;
  showDot(kingdom);
}

sites({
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
    return [title, say(join(kingdom, query.get('join') === 'dragon') ? 'page_joined' : 'page_no_card')];
  },
});

module.exports = {
  EVENTS,
  GROWTH,
  dashboard,
  klipInfo,
  open,
  invited,
  earn,
  earnDaily,
  earnGrowth,
  remind,
  join,
  withdraw,
};
