'use strict';
// The chat of neighbours. Some of them talk in the world's chat while a player reads it, one greets each new
// player in private, and they reply to messages, a few times in a row.
const { personalChannel, partnerIn } = require('./chat');
const dice = require('../services/dice');
const { writesOwnLanguage } = require('../services/texts');
const { on } = require('../state/events');
const { registerTimers } = require('../services/timers');
const { battleParts, personRecord } = require('./mail_parts');
const { MailType, MailModType, ChatType, MailStatus, BattleResult, FoCode } = require('../content/codes');
const { troopShare, baseStrength } = require('../state/neighbour_troops');
const { SECOND, MINUTE, DAY } = require('../services/durations');
const { distance } = require('../state/land');

const START_DELAY = 15 * SECOND;
const PAUSE = 20 * MINUTE; // pause between two talks, and until a neighbour replies again
const MAX_REPLIES = { w: 3, a: 4, p: 5 }; // replies in a row, by type of channel
const EMOJI = ['hi', 'laugh', 'good', 'surprise', 'curious'];
const SAD_EMOJI = ['surprise', 'curious']; // replies to a sad emoji
const SAD_PATTERN = /_(cry|sad|fear|sorry|fail|angry|rage|surrender)\]/;
const NEAREST_COUNT = 8;
const SEE_YOU_LATER = 4; // number of the farewell "See you later!"

// The state of a channel's talk, or of a player: random seed, number of replies and pauses
function talkStateOf({ chat: { minds } }, key) {
  const seed = [...key].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 99991, 7);
  if (!minds.has(key)) minds.set(key, { seed, answers: 0, rested: 0, until: 0 });
  return minds.get(key);
}
// The state of a world's talks. `talks` numbers them, and each has other phrases. The first number depends on
// world and day, so that a player who starts again or moves reads something new. Talks with odd numbers
// include a report.
function worldTalkState({ game, worldId }) {
  const state = talkStateOf(game, `w${worldId}`);
  state.talks ??= 2 * (worldId + Math.floor(game.now() / DAY));
  return state;
}
const diceFor = ({ game }, channel) => dice(talkStateOf(game, channel));

const addPhrase = ({ game }, channel, speaker, topic, number, ...args) =>
  game.chat.addLine(speaker, channel, ['speak', topic, number, ...args]);
const addWave = ({ game }, channel, speaker) =>
  game.chat.addLine(speaker, channel, '[soldier_hi]', { type: ChatType.emoji });
const addEmoji = (kingdom, channel, speaker, repliedText = '') => {
  const faces = SAD_PATTERN.test(repliedText) ? SAD_EMOJI : EMOJI;
  const face = faces[diceFor(kingdom, channel)(faces.length)];
  kingdom.game.chat.addLine(speaker, channel, `[soldier_${face}]`, { type: ChatType.emoji });
};

// --- places and reports

function nearestObjects({ world: { land }, home }, matches) {
  const distanceFromPlayerHome = object => distance(home, object.loc);
  return [...land.objects.values()]
    .filter(matches)
    .sort((a, b) => distanceFromPlayerHome(a) - distanceFromPlayerHome(b))
    .slice(0, NEAREST_COUNT);
}
const isMonster = ({ code }) => code >= FoCode.monster_1 && code < FoCode.monster_max;
const isFreeField = ({ code, occupied }) =>
  code >= FoCode.mine_food && code <= FoCode.mine_dsa && !occupied?.id;
const isMapSite = mapObject => Boolean(mapObject.param.shrineCode);
const OBJECT_FILTERS = { monster: isMonster, field: isFreeField, view: isMapSite };

function shareNearbyObject(kingdom, channel, person, kind, number = 0) {
  const roll = diceFor(kingdom, channel);
  const objects = nearestObjects(kingdom, OBJECT_FILTERS[kind]);
  if (!objects.length) return;
  const { level, code, loc } = objects[roll(objects.length)];
  addPhrase(kingdom, channel, person, kind, number);
  kingdom.game.chat.addLine(person, channel, `Lv.${level}?fo_${code}`, {
    type: ChatType.location,
    param: { loc },
  });
}

// Shares the report of an invented hunt, which shows how many troops the monster takes.
function shareInventedHuntReport(kingdom, channel, person, number = 0) {
  const { game, world } = kingdom;
  const roll = diceFor(kingdom, channel);
  const troops = troopShare(person, 0.4);
  const might = baseStrength(troops);
  const beasts = nearestObjects(kingdom, fo => isMonster(fo) && fo.param.value < might);
  if (!beasts.length) return;
  const {
    code,
    level,
    loc: [, x, y],
    param: { value },
  } = beasts[roll(beasts.length)];
  const loc = world.land.findPlace(x, y, code); // an empty place, as after a hunt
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
    receiveDate: game.isoNow(),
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
  addPhrase(kingdom, channel, person, 'tale', number);
  game.chat.letChannelReadReport(mail, channel);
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

function nearbyNeighbours(kingdom, size = NEAREST_COUNT) {
  const { world, home } = kingdom;
  const distanceFromPlayerHome = person => distance(home, person.loc);
  return world.land.world // `world.land` creates the map, which places the castles
    .neighboursWithCastleHere()
    .sort((a, b) => distanceFromPlayerHome(a) - distanceFromPlayerHome(b))
    .slice(0, size);
}
// Nearby neighbours who write in the reader's language
const nearbySameLanguageNeighbours = kingdom =>
  nearbyNeighbours(kingdom, 3 * NEAREST_COUNT).filter(person => !writesOwnLanguage(person));
// The player's two friends: the first greets him in the chat, the second by mail. They stay the same when his
// castle moves within the world.
const twoFriendsOf = kingdom => (kingdom.friends ||= nearbySameLanguageNeighbours(kingdom).slice(0, 2));

// The lines of a talk: [seconds of pause, action, person, arguments]. Phrases repeat only after many talks,
// and the speakers take turns, so that nobody who has said good night is back within the hour.
function worldTalkScript(kingdom, isNew, talkNumber) {
  // The main screen shows the last lines for long, so only one of the four speakers writes another language.
  const near = nearbyNeighbours(kingdom, 3 * NEAREST_COUNT);
  const friends = nearbySameLanguageNeighbours(kingdom);
  const turn = 3 * talkNumber;
  const [first, second, third] = [0, 1, 2].map(i => friends[(turn + i) % friends.length]);
  const fourth = near.find(writesOwnLanguage) ?? first;
  const half = talkNumber >> 1; // number of phrases that only every other talk uses
  const boast = [
    [60, 'boast', second, half],
    [15, 'say', third, 'report', half],
  ];
  return [
    isNew ? [0, 'say', first, 'newcomer', 0, kingdom.name] : [0, 'say', first, 'greeting', talkNumber],
    [20, 'say', second, 'question', 2 * talkNumber],
    [12, 'say', third, 'reply', 2 * talkNumber],
    [8, 'nod', first],
    [45, 'point', fourth, ['monster', 'field'][talkNumber % 2], half],
    ...(talkNumber % 2 ? boast : []),
    [90, 'say', fourth, 'question', 2 * talkNumber + 1],
    [20, 'say', first, 'reply', 2 * talkNumber + 1],
    [120, 'point', third, 'view', talkNumber],
    [150, 'say', second, 'farewell', talkNumber],
  ];
}

function scheduleLinesAndGetEnd(kingdom, channel, lines, time) {
  let at = time;
  for (const [seconds, action, neighbour, ...details] of lines) {
    at += seconds * SECOND;
    kingdom.game.schedule(at, 'talkAsNeighbour', kingdom, channel, action, neighbour, ...details);
  }
  return at;
}

// Greets a new player in a personal channel, once.
function greetInPrivateOnce(kingdom, channel, friend) {
  const { game, name } = kingdom;
  if (game.chat.lines(channel).length) return;
  game.chat.addLine(friend, channel, 'join', { type: ChatType.info });
  addPhrase(kingdom, channel, friend, 'visit', 0, name);
}

const actions = {
  say: addPhrase,
  nod: addEmoji,
  point: shareNearbyObject,
  boast: shareInventedHuntReport,
  visit: greetInPrivateOnce,
};
registerTimers({
  talkAsNeighbour(kingdom, channel, lineKind, neighbour, ...details) {
    if (!kingdom.game.isQuiet) actions[lineKind](kingdom, channel, neighbour, ...details);
  },
});

// False during the prologue, in which a new player names his kingdom. Until then, no neighbour writes to him.
const isNamed = ({ tutorials }) => !tutorials.includes('prologue');

// Starts the next talks in the chats of the world and the alliance when they are due, and the greeting of a
// new player.
function startDueTalks(kingdom) {
  if (!isNamed(kingdom)) return;
  const { game, worldId, world } = kingdom;
  const now = game.now();
  const common = worldTalkState(kingdom);
  const own = talkStateOf(game, kingdom._id);
  const alliance = world.allianceOf(kingdom);
  if (common.until < now) {
    common.talks++;
    const lines = worldTalkScript(kingdom, !own.visited, common.talks);
    common.until = PAUSE + scheduleLinesAndGetEnd(kingdom, `w${worldId}`, lines, now + START_DELAY);
  }
  if (own.until > now) return;
  own.until = now + PAUSE;
  const friends = alliance && !alliance.calm ? alliance.members.filter(({ isNeighbour }) => isNeighbour) : [];
  if (friends.length > 1) {
    // Two members talk in the alliance's chat: one asks a question, and the other one answers.
    own.councils = (own.councils ?? -1) + 1;
    scheduleLinesAndGetEnd(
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
    const [friend] = twoFriendsOf(kingdom);
    scheduleLinesAndGetEnd(kingdom, personalChannel(kingdom._id, friend._id), [[100, 'visit', friend]], now);
  }
  own.visited = true;
}

// Fills an empty channel with older lines, so that a player never opens an empty chat.
function fillEmptyChannel(kingdom, channel) {
  const { game, world } = kingdom;
  const { chat } = game;
  const alliance = world.allianceOf(kingdom);
  if (chat.lines(channel).length || game.isQuiet) return;
  const minutesAgo = minutes => game.now() - minutes * MINUTE;
  const addOldPhrase = (speaker, topic, number, minutes) =>
    chat.addLine(speaker, channel, ['speak', topic, number], { time: minutesAgo(minutes) });
  if (channel[0] === 'w') {
    const { talks: latest, until } = worldTalkState(kingdom);
    // The lines of a talk that is still going on appear by themselves, so the history ends with the talk before.
    const talks = until > game.now() ? latest - 1 : latest;
    const [one, two, three] = nearbySameLanguageNeighbours(kingdom);
    addOldPhrase(one, 'question', 2 * talks, 50);
    addOldPhrase(two, 'reply', 2 * talks, 48);
    addOldPhrase(three, 'greeting', talks, 21);
  }
  // Alliances led by players start without lines.
  const leader = channel[0] === 'a' && !alliance.calm && world.leaderOf(alliance._id);
  if (!leader?.isNeighbour) return;
  if (alliance.description) chat.addLine(leader, channel, alliance.description, { time: minutesAgo(30) });
  const second = alliance.members.find(one => one.isNeighbour && one !== leader);
  if (second) addOldPhrase(second, 'member', 0, 1);
}

// --- replies

const GREETS = new RegExp(
  `^(${[
    'hello|hi|hey|good (day|morning|evening)|hallo|guten|moin|hola|buen[oa]s|bonjour|salut|olá|bom|xin chào',
    'merhaba|selam|привет|здравствуй|добр|привіт|вітаю|مرحب|السلام|سلام|درود|안녕|你好|大家好|こんにち|こんばん|おはよう',
  ].join('|')})`,
  'i',
);
// Chooses topic and number of the phrase that replies to a line, without repeating a topic. Returning
// speakers get another greeting.
function chooseTopicAndPhraseNumber({ type, text }, state, speaker) {
  const topic =
    type === ChatType.location
      ? 'place'
      : type === ChatType.mail
        ? 'report'
        : type === ChatType.info || GREETS.test(text)
          ? 'hello'
          : '';
  const isNew = topic !== state.topic;
  state.topic = topic;
  const known = (state.known ||= new Set());
  const isKnown = known.has(speaker);
  known.add(speaker);
  if (topic && isNew) return [topic, topic === 'hello' && isKnown ? 1 : 0];
  state.said = (state.said ?? dice(state)(6)) + 1;
  return [/[?？؟]/.test(text) ? 'advice' : 'remark', state.said];
}

const hasPlayerGreetedLately = ({ game, _id }) => talkStateOf(game, _id).greeted > game.now();
function recordPlayerGreeting({ game, _id }) {
  talkStateOf(game, _id).greeted = game.now() + PAUSE;
}

// Schedules a neighbour's reply to a player's line. After some replies he says goodbye.
function scheduleReply(kingdom, channel, line) {
  const { game, world } = kingdom;
  const state = talkStateOf(game, channel);
  const roll = dice(state);
  const kind = channel[0];
  const members =
    kind === 'a'
      ? world.allianceOf(kingdom).members.filter(({ isNeighbour }) => isNeighbour)
      : nearbyNeighbours(kingdom);
  const person =
    kind === 'p'
      ? world.findPersonInAnyWorld(partnerIn(channel, kingdom._id))
      : members[roll(Math.max(1, members.length))];
  if (!person?.isNeighbour || game.isQuiet || state.waits) return;
  if (state.rested < game.now()) state.answers = 0;
  if (state.answers > MAX_REPLIES[kind]) return;
  state.answers++;
  state.rested = game.now() + PAUSE;
  state.waits = true;
  const seconds = (3 + roll(5)) / game.fast;
  game.schedule(game.now() + seconds * SECOND, 'replyAsNeighbour', kingdom, channel, person, line);
}
registerTimers({
  replyAsNeighbour(kingdom, channel, neighbour, playerLine) {
    const state = talkStateOf(kingdom.game, channel);
    const [kind] = channel;
    state.waits = false;
    if (!kingdom.game.chat.linesNotClearedBy(kingdom, channel).length) return; // the player has left the channel
    if (playerLine.type === ChatType.emoji) return addEmoji(kingdom, channel, neighbour, playerLine.text);
    const [topic, number] =
      state.answers > MAX_REPLIES[kind]
        ? [kind === 'p' ? 'leaving' : 'farewell', kind === 'p' ? 0 : SEE_YOU_LATER]
        : chooseTopicAndPhraseNumber(playerLine, state, kingdom._id);
    const isWaveEnough = topic === 'hello' && hasPlayerGreetedLately(kingdom);
    if (topic === 'hello') recordPlayerGreeting(kingdom);
    if (isWaveEnough) return addWave(kingdom, channel, neighbour);
    return addPhrase(kingdom, channel, neighbour, topic, number);
  },
});

function forgetOldWorldFriends(kingdom) {
  kingdom.friends = undefined; // his friends must live near him
  talkStateOf(kingdom.game, kingdom._id).visited = false; // a neighbour in the new world greets him again
}

on({
  chatOpened: startDueTalks,
  kingdomNamed: startDueTalks,
  stillOnline: startDueTalks,
  emigrating: forgetOldWorldFriends,
});

module.exports = { fillEmptyChannel, scheduleReply, twoFriendsOf, isNamed };
