'use strict';
// Mails for new players: a welcome with a gift, and letters of neighbours, who also answer.
const { twoFriendsOf, isNamed } = require('./neighbour_chat');
const { phrase, neighbourLanguageFor } = require('../services/texts');
const { on } = require('../state/events');
const { registerTimers } = require('../services/timers');
const { markNeighbourSeen } = require('../state/last_seen');
const { itemList } = require('./mail_parts');
const { MailType, MailModType, ResourceCode, ItemCode } = require('../content/codes');
const { SECOND, DAY } = require('../services/durations');

const [FIRST_LETTER, ANSWER_TIME] = [90 * SECOND, 25 * SECOND];
const GIFT = [
  [ResourceCode.crystal, 50],
  [ItemCode.hourglass_5m, 5],
  [ItemCode.food_1k, 3],
  [ItemCode.silver_chest, 2],
];
// Pause between the letters of neighbours, which grows from one day to five
const pauseBeforeFriendLetter = number => Math.min(number + 1, 5) * DAY;
const MAX_ANSWERS = 2; // thank-you answers per neighbour and day

const mailFromNeighbour = (person, kingdom, subject, content) => {
  markNeighbourSeen(person, kingdom.game.now());
  const from = { _id: person._id, name: person.name, faceCode: person.faceCode };
  if (!kingdom.game.isQuiet)
    kingdom.sendMail(MailType.normal, { subject, from }, [], {
      from,
      content: `${content}\n\n${person.name}`,
    });
};

// Mails the welcome once, and schedules a neighbour's first letter.
function mailWelcomeAndScheduleLetter(kingdom) {
  const { game, user } = kingdom;
  const welcomeMailText = partNumber => phrase(user.language || 'en', 'welcome', partNumber);
  if (!kingdom.hasWelcomeMail) {
    kingdom.hasWelcomeMail = true;
    kingdom.sendMail(MailType.system_welcome, { subject: welcomeMailText(0), subTitle: welcomeMailText(1) }, [
      { type: MailModType.notice, content: welcomeMailText(2) },
      { type: MailModType.claim_items, items: itemList(GIFT), claimed: false },
    ]);
  }
  if (!kingdom.hasFirstLetter) game.schedule(game.now() + FIRST_LETTER, 'mailFirstLetter', kingdom);
}
// Number and time of the last letter with news
const friendLetterState = kingdom => (kingdom.newsState ||= { number: 0, time: kingdom.game.now() });
// Mails the next letter of a befriended neighbour when it is due. Called only while the player is online.
function mailFriendLetterIfDue(kingdom) {
  const { game, hasFirstLetter } = kingdom;
  const last = friendLetterState(kingdom);
  if (!hasFirstLetter || game.now() < last.time + pauseBeforeFriendLetter(last.number)) return;
  const friend = twoFriendsOf(kingdom)[last.number % 2];
  const language = neighbourLanguageFor(kingdom, friend);
  mailFromNeighbour(
    friend,
    kingdom,
    phrase(language, 'letterSubject', 0),
    phrase(language, 'tidings', last.number),
  );
  kingdom.newsState = { number: last.number + 1, time: game.now() };
}

function mailDueLetters(kingdom) {
  mailWelcomeAndScheduleLetter(kingdom);
  mailFriendLetterIfDue(kingdom);
}

on({
  gameOpened: mailDueLetters,
  kingdomNamed: mailWelcomeAndScheduleLetter,
  stillOnline: mailFriendLetterIfDue,
});

// Runs once, however often it was scheduled.
registerTimers({
  mailFirstLetter(kingdom) {
    if (kingdom.hasFirstLetter || !isNamed(kingdom)) return;
    kingdom.hasFirstLetter = true;
    // The advice is for the first day, so it isn't delayed.
    const [, neighbour] = twoFriendsOf(kingdom);
    const language = neighbourLanguageFor(kingdom, neighbour);
    const lines = [0, 1, 2, 3].map(number => phrase(language, 'letter', number, kingdom.name));
    mailFromNeighbour(neighbour, kingdom, phrase(language, 'letterSubject', 0), lines.join('\n\n'));
  },
  mailLetter: mailFromNeighbour,
});

function scheduleAnswer(person, kingdom, subject) {
  const book = (kingdom.answersByNeighbour ||= new Map());
  const { times = 0, day, all = 0 } = book.get(person._id) || {};
  const thanks = [...book.values()].reduce((sum, one) => sum + one.all, 0);
  const { game } = kingdom;
  const today = game.dayNumber();
  const number = day === today ? times : 0;
  if (number > MAX_ANSWERS) return; // no more today: the last answer said so
  book.set(person._id, { times: number + 1, day: today, all: all + 1 });
  const language = neighbourLanguageFor(kingdom, person);
  const words =
    number === MAX_ANSWERS
      ? phrase(language, 'letterLast', 0)
      : thanks < MAX_ANSWERS
        ? phrase(language, 'letterAnswer', thanks)
        : phrase(language, 'tidings', friendLetterState(kingdom).number++); // all thank-you texts are used up
  const title = subject.startsWith('RE: ') ? subject : `RE: ${subject}`;
  game.schedule(game.now() + ANSWER_TIME / game.fast, 'mailLetter', person, kingdom, title, words);
}

module.exports = { scheduleAnswer };
