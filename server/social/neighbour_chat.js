'use strict';
// What the neighbours have to say. Somebody always greets, a talk begins about goats, dragons and good
// places, one of them writes in private, and whoever is spoken to answers. Then all have work to do.
const { personalChannel, partnerIn } = require('./chat');
const dice = require('../services/dice');
const { writesOwnLanguage } = require('../services/texts');
const { on } = require('../state/events');
const { registerTimers } = require('../services/timers');
const { battleParts, personRecord } = require('./mail_parts');
const { MailType, MailModType, ChatType, MailStatus, BattleResult, FoCode } = require('../content/codes');
const { party, plainMight } = require('../state/neighbour_troops');
const { SECOND, MINUTE, DAY } = require('../services/durations');
const { distance } = require('../state/land');

const FIRST = 15 * SECOND;
const REST = 20 * MINUTE; // between two talks, and until somebody feels like talking again
const PATIENCE = { w: 3, a: 4, p: 5 }; // answers, by kind of channel
const EMOJI = ['hi', 'laugh', 'good', 'surprise', 'curious'];
const PITY = ['surprise', 'curious']; // nobody laughs at who is sad
const SAD = /_(cry|sad|fear|sorry|fail|angry|rage|surrender)\]/;
const NEAR = 8;
const LATER = 4; // of the farewells, "See you later!": he may answer again soon

// What the neighbours have in mind, by channel or player
function mindOf({ chat: { minds } }, key) {
  const seed = [...key].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 99991, 7);
  if (!minds.has(key)) minds.set(key, { seed, answers: 0, rested: 0, until: 0 });
  return minds.get(key);
}
// What a world talks about goes on from talk to talk. Each world begins elsewhere, and every day another one: who
// starts anew or moves on hears something new. The first talk after an even number comes with a report.
function worldsMind({ game, worldId }) {
  const mind = mindOf(game, `w${worldId}`);
  mind.talks ??= 2 * (worldId + Math.floor(game.now() / DAY));
  return mind;
}
const rollFor = ({ game }, channel) => dice(mindOf(game, channel));

const say = ({ game }, channel, person, topic, number, ...args) =>
  game.chat.addLine(person, channel, ['speak', topic, number, ...args]);
const wave = ({ game }, channel, person) =>
  game.chat.addLine(person, channel, '[soldier_hi]', { type: ChatType.emoji });
const nod = (kingdom, channel, person, to = '') => {
  const faces = SAD.test(to) ? PITY : EMOJI;
  const face = faces[rollFor(kingdom, channel)(faces.length)];
  kingdom.game.chat.addLine(person, channel, `[soldier_${face}]`, { type: ChatType.emoji });
};

// --- what there is to show

function nearest({ world: { land }, home }, fits) {
  const far = object => distance(home, object.loc);
  return [...land.objects.values()]
    .filter(fits)
    .sort((a, b) => far(a) - far(b))
    .slice(0, NEAR);
}
const SIGHTS = {
  monster: ({ code }) => code >= FoCode.monster_1 && code < FoCode.monster_max,
  field: ({ code, occupied }) => code >= FoCode.mine_food && code <= FoCode.mine_dsa && !occupied?.id,
  view: ({ param }) => Boolean(param.shrineCode),
};

function point(kingdom, channel, person, kind, number = 0) {
  const roll = rollFor(kingdom, channel);
  const sights = nearest(kingdom, SIGHTS[kind]);
  if (!sights.length) return;
  const { level, code, loc } = sights[roll(sights.length)];
  say(kingdom, channel, person, kind, number);
  kingdom.game.chat.addLine(person, channel, `Lv.${level}?fo_${code}`, {
    type: ChatType.location,
    param: { loc },
  });
}

// A hunt that somebody is proud of, with its report: whoever reads it learns how many troops it takes.
function boast(kingdom, channel, person, number = 0) {
  const { game, world } = kingdom;
  const roll = rollFor(kingdom, channel);
  const troops = party(person, 0.4);
  const might = plainMight(troops);
  const beasts = nearest(kingdom, fo => SIGHTS.monster(fo) && fo.param.value < might);
  if (!beasts.length) return;
  const {
    code,
    level,
    loc: [, x, y],
    param: { value },
  } = beasts[roll(beasts.length)];
  const loc = world.land.spot(x, y, code); // who goes there finds it gone
  const hurt = troops.map(({ code, amount }) => ({
    code,
    wounded: Math.round(amount * 0.08),
    dead: Math.round(amount * 0.02),
  }));
  const mine = { kingdom: personRecord(world, person), troops, hurt };
  const mail = {
    _id: game.newId('mail'),
    to: person._id,
    type: MailType.report_monster,
    status: MailStatus.read,
    receiveDate: game.date(),
    subject: { battleResult: BattleResult.win, my: 0, enemy: { code, level }, loc },
    like: false,
    param: [
      { type: MailModType.monster, my: 0, kingdom: mine.kingdom, monster: { code, level, loc } },
      battleParts(
        {
          sides: [
            [mine],
            [
              {
                troops: [{ code, amount: value }],
                hurt: [{ code, wounded: 0, dead: value }],
                power: value,
              },
            ],
          ],
          won: true,
        },
        0,
      )[0],
    ],
  };
  say(kingdom, channel, person, 'tale', number);
  game.chat.shareReport(mail, channel);
  game.chat.addLine(
    person,
    channel,
    ['word', 'mail_subtitle_monster_success', level, ['word', `fo_${code}`]],
    {
      type: ChatType.mail,
      param: { mailId: mail._id },
    },
  );
}

// --- talks

// Some who live near, in turns
function circle(kingdom, size = NEAR) {
  const { world, home } = kingdom;
  const far = person => distance(home, person.loc);
  return world.land.world // with its land, all have a place
    .dwellers()
    .sort((a, b) => far(a) - far(b))
    .slice(0, size);
}
// Those of them who speak as the player does
const kindred = kingdom => circle(kingdom, 3 * NEAR).filter(person => !writesOwnLanguage(person));
// Two of these become his friends: the first says hello, the second writes a letter. So they stay wherever he
// moves his castle in their world.
const friendsOf = kingdom => (kingdom.friends ||= kindred(kingdom).slice(0, 2));

// A talk: the seconds before each line, who says it, and what. The pauses grow until all are silent. Who stays
// for an evening hears all that they have to say before anything comes again, and a report in every other talk.
// All speak in turn: whoever has said good night isn't there again within the hour.
function talk(kingdom, isNew, number) {
  // Its last lines stay on the main screen until the next one, so only one of the four comes from abroad.
  const near = circle(kingdom, 3 * NEAR);
  const friends = kindred(kingdom);
  const turn = 3 * number;
  const [first, second, third] = [0, 1, 2].map(i => friends[(turn + i) % friends.length]);
  const fourth = near.find(writesOwnLanguage) ?? first;
  const half = number >> 1; // for what is said in every other talk
  const boast = [
    [60, 'boast', second, half],
    [15, 'say', third, 'report', half],
  ];
  return [
    isNew ? [0, 'say', first, 'newcomer', 0, kingdom.name] : [0, 'say', first, 'greeting', number],
    [20, 'say', second, 'question', 2 * number],
    [12, 'say', third, 'reply', 2 * number],
    [8, 'nod', first],
    [45, 'point', fourth, ['monster', 'field'][number % 2], half],
    ...(number % 2 ? boast : []),
    [90, 'say', fourth, 'question', 2 * number + 1],
    [20, 'say', first, 'reply', 2 * number + 1],
    [120, 'point', third, 'view', number],
    [150, 'say', second, 'farewell', number],
  ];
}

function run(kingdom, channel, lines, time) {
  let at = time;
  for (const [seconds, how, person, ...what] of lines) {
    at += seconds * SECOND;
    kingdom.game.schedule(at, 'somebodyTalks', kingdom, channel, how, person, ...what);
  }
  return at;
}

// Somebody from behind the next hill says hello, once.
function visit(kingdom, channel, friend) {
  const { game, name } = kingdom;
  if (game.chat.lines(channel).length) return;
  game.chat.addLine(friend, channel, 'join', { type: ChatType.info });
  say(kingdom, channel, friend, 'visit', 0, name);
}

const ways = { say, nod, point, boast, visit };
registerTimers({
  somebodyTalks(kingdom, channel, how, ...what) {
    if (!kingdom.game.isQuiet) ways[how](kingdom, channel, ...what);
  },
});

// A new lord names his kingdom in the prologue, however long he takes. Until then nobody speaks to him.
const isNamed = ({ tutorials }) => !tutorials.includes('prologue');

// A player has come to listen, or stays to hear more.
function begin(kingdom) {
  if (!isNamed(kingdom)) return;
  const { game, worldId, world } = kingdom;
  const now = game.now();
  const common = worldsMind(kingdom);
  const own = mindOf(game, kingdom._id);
  const alliance = world.allianceOf(kingdom);
  if (common.until < now) {
    common.talks++;
    const lines = talk(kingdom, !own.visited, common.talks);
    common.until = REST + run(kingdom, `w${worldId}`, lines, now + FIRST);
  }
  if (own.until > now) return;
  own.until = now + REST;
  const friends = alliance && !alliance.calm ? alliance.members.filter(({ isNeighbour }) => isNeighbour) : [];
  if (friends.length > 1) {
    // A question and its answer, others each time
    own.councils = (own.councils ?? -1) + 1;
    run(
      kingdom,
      `a${kingdom.allianceId}`,
      [
        [40, 'say', friends[0], 'council', 2 * own.councils],
        [15, 'say', friends[1], 'council', 2 * own.councils + 1],
      ],
      now,
    );
  }
  if (!own.visited) {
    const [friend] = friendsOf(kingdom);
    run(kingdom, personalChannel(kingdom._id, friend._id), [[100, 'visit', friend]], now);
  }
  own.visited = true;
}

// What was said before somebody read along
function recall(kingdom, channel) {
  const { game, world } = kingdom;
  const { chat } = game;
  const alliance = world.allianceOf(kingdom);
  if (chat.lines(channel).length || game.isQuiet) return;
  const ago = minutes => ({ time: game.now() - minutes * MINUTE });
  const phrase = (person, topic, number, minutes) =>
    chat.addLine(person, channel, ['speak', topic, number], ago(minutes));
  if (channel[0] === 'w') {
    const { talks: latest, until } = worldsMind(kingdom);
    const talks = until > game.now() ? latest - 1 : latest; // one may have begun with his own coming
    const [one, two, three] = kindred(kingdom);
    phrase(one, 'question', 2 * talks, 50);
    phrase(two, 'reply', 2 * talks, 48);
    phrase(three, 'greeting', talks, 21);
  }
  // What a player leads is new, and silent until somebody speaks.
  const leader = channel[0] === 'a' && !alliance.calm && world.lead(alliance._id);
  if (!leader?.isNeighbour) return;
  if (alliance.description) chat.addLine(leader, channel, alliance.description, ago(30));
  const second = alliance.members.find(one => one.isNeighbour && one !== leader);
  if (second) phrase(second, 'member', 0, 1);
}

// --- answers

const GREETS = new RegExp(
  `^(${[
    'hello|hi|hey|good (day|morning|evening)|hallo|guten|moin|hola|buen[oa]s|bonjour|salut|olá|bom|xin chào',
    'merhaba|selam|привет|здравствуй|добр|привіт|вітаю|مرحب|السلام|سلام|درود|안녕|你好|大家好|こんにち|こんばん|おはよう',
  ].join('|')})`,
  'i',
);
// Nobody repeats what was said just now, and a voice is new only once.
function fitting({ type, text }, mind, speaker) {
  const topic =
    type === ChatType.location
      ? 'place'
      : type === ChatType.mail
        ? 'report'
        : type === ChatType.info || GREETS.test(text)
          ? 'hello'
          : '';
  const isNew = topic !== mind.topic;
  mind.topic = topic;
  const known = (mind.known ||= new Set());
  const isKnown = known.has(speaker);
  known.add(speaker);
  if (topic && isNew) return [topic, topic === 'hello' && isKnown ? 1 : 0];
  mind.said = (mind.said ?? dice(mind)(6)) + 1;
  return [/[?？؟]/.test(text) ? 'advice' : 'remark', mind.said];
}

// Whoever greets several of them at once is answered by one in words.
function isGreeted({ game, _id }) {
  const own = mindOf(game, _id);
  const isOne = own.greeted > game.now();
  own.greeted = game.now() + REST;
  return isOne;
}

// Answers a player's line. After some answers the neighbour has no time left, and says goodbye.
function answer(kingdom, channel, line) {
  const { game, world } = kingdom;
  const mind = mindOf(game, channel);
  const roll = dice(mind);
  const kind = channel[0];
  const members =
    kind === 'a'
      ? world.allianceOf(kingdom).members.filter(({ isNeighbour }) => isNeighbour)
      : circle(kingdom);
  const person =
    kind === 'p' ? world.person(partnerIn(channel, kingdom._id)) : members[roll(Math.max(1, members.length))];
  if (!person?.isNeighbour || game.isQuiet || mind.waits) return;
  if (mind.rested < game.now()) mind.answers = 0;
  if (mind.answers > PATIENCE[kind]) return;
  mind.answers++;
  mind.rested = game.now() + REST;
  mind.waits = true;
  const seconds = (3 + roll(5)) / game.fast;
  game.schedule(game.now() + seconds * SECOND, 'somebodyAnswers', kingdom, channel, person, line);
}
registerTimers({
  somebodyAnswers(kingdom, channel, person, line) {
    const mind = mindOf(kingdom.game, channel);
    const [kind] = channel;
    mind.waits = false;
    if (!kingdom.game.chat.linesFor(kingdom, channel).length) return; // he has left the talk
    if (line.type === ChatType.emoji) return nod(kingdom, channel, person, line.text);
    const [topic, number] =
      mind.answers > PATIENCE[kind]
        ? [kind === 'p' ? 'leaving' : 'farewell', kind === 'p' ? 0 : LATER]
        : fitting(line, mind, kingdom._id);
    if (topic === 'hello' && isGreeted(kingdom)) return wave(kingdom, channel, person);
    return say(kingdom, channel, person, topic, number);
  },
});

on({
  chatOpened: begin,
  kingdomNamed: begin,
  stillOnline: begin,
  emigrating(kingdom) {
    kingdom.friends = undefined; // who writes "from behind the hill" lives near him
    mindOf(kingdom.game, kingdom._id).visited = false; // and says hello to a new neighbour
  },
});

module.exports = { recall, answer, friendsOf, isNamed };
