'use strict';
// Letters to a new lord: a welcome with a gift, and neighbours who write now and then, and answer when answered.
const { friendsOf, isNamed } = require('./neighbour_chat');
const { phrase, languageTowards } = require('../services/texts');
const { on } = require('../state/events');
const { registerTimers } = require('../services/timers');
const { appears } = require('../state/last_seen');
const { itemList } = require('./mail_parts');
const { MailType, MailModType, ResourceCode, ItemCode } = require('../content/codes');
const { SECOND, DAY } = require('../services/durations');

const [LETTER, ANSWER] = [90 * SECOND, 25 * SECOND];
const GIFT = [
  [ResourceCode.crystal, 50],
  [ItemCode.hourglass_5m, 5],
  [ItemCode.food_1k, 3],
  [ItemCode.silver_chest, 2],
];
// Between the letters of his friends, who write to a new lord most often
const pauseAfter = number => Math.min(number + 1, 5) * DAY;
const MOST = 2; // answers to one player a day: each is another one

const send = (person, kingdom, subject, content) => {
  appears(person, kingdom.game.now());
  const from = { _id: person._id, name: person.name, faceCode: person.faceCode };
  if (!kingdom.game.isQuiet)
    kingdom.mail(MailType.normal, { subject, from }, [], { from, content: `${content}\n\n${person.name}` });
};

// The first day
function welcome(kingdom) {
  const { game, user } = kingdom;
  const say = number => phrase(user.language || 'en', 'welcome', number);
  if (!kingdom.isWelcome) {
    kingdom.isWelcome = true;
    kingdom.mail(MailType.system_welcome, { subject: say(0), subTitle: say(1) }, [
      { type: MailModType.notice, content: say(2) },
      { type: MailModType.claim_items, items: itemList(GIFT), claimed: false },
    ]);
  }
  if (!kingdom.isGreeted) game.schedule(game.now() + LETTER, 'neighbourGreets', kingdom);
}
// How much of their news he has read, and when a friend wrote last
const newsOf = kingdom => (kingdom.tidings ||= { number: 0, time: kingdom.game.now() });
// From then on his friends write in turn, while he is there to read it.
function write(kingdom) {
  const { game, isGreeted } = kingdom;
  const last = newsOf(kingdom);
  if (!isGreeted || game.now() < last.time + pauseAfter(last.number)) return;
  const friend = friendsOf(kingdom)[last.number % 2];
  const language = languageTowards(kingdom, friend);
  send(friend, kingdom, phrase(language, 'letterSubject', 0), phrase(language, 'tidings', last.number));
  kingdom.tidings = { number: last.number + 1, time: game.now() };
}
on({
  gameOpened(kingdom) {
    welcome(kingdom);
    write(kingdom);
  },
  kingdomNamed: welcome,
  stillOnline: write,
});

// Each of them once, however often he comes. He may live elsewhere by then.
registerTimers({
  neighbourGreets(kingdom) {
    if (kingdom.isGreeted || !isNamed(kingdom)) return;
    kingdom.isGreeted = true;
    // His advice is for the first day, so a new lord can read it as it is.
    const [, neighbour] = friendsOf(kingdom);
    const language = languageTowards(kingdom, neighbour);
    const lines = [0, 1, 2, 3].map(number => phrase(language, 'letter', number, kingdom.name));
    send(neighbour, kingdom, phrase(language, 'letterSubject', 0), lines.join('\n\n'));
  },
  letterComes: send,
});

function answer(person, kingdom, subject) {
  const book = (kingdom.answers ||= new Map()); // that neighbours gave him
  const { times = 0, day, all = 0 } = book.get(person._id) || {};
  const thanks = [...book.values()].reduce((sum, one) => sum + one.all, 0);
  const { game } = kingdom;
  const today = game.today();
  const number = day === today ? times : 0;
  if (number > MOST) return; // far away in the mountains until tomorrow, as he wrote
  book.set(person._id, { times: number + 1, day: today, all: all + 1 });
  const language = languageTowards(kingdom, person);
  const words =
    number === MOST
      ? phrase(language, 'letterLast', 0)
      : thanks < MOST
        ? phrase(language, 'letterAnswer', thanks)
        : phrase(language, 'tidings', newsOf(kingdom).number++); // there are no other thanks
  const title = subject.startsWith('RE: ') ? subject : `RE: ${subject}`;
  game.schedule(game.now() + ANSWER / game.fast, 'letterComes', person, kingdom, title, words);
}

module.exports = { answer };
