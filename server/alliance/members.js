'use strict';
// What members do for each other: help, gifts, new members, and how the alliance presents itself. The
// neighbours help, ask for help and want to join on their own.
const { isDeepStrictEqual } = require('util');
const { refuse } = require('../services/refuse');
const { open } = require('../quest/chests');
const { since, periodOf } = require('../quest/deeds');
const dice = require('../services/dice');
const { hallsOf } = require('./alliance_research');
const { interpret, speak, word } = require('../services/texts');
const { later } = require('../services/timers');
const post = require('../social/mail_box');
const { MAIL, PART } = require('../social/mail_parts');
const { on } = require('../state/news');
const { A, find } = require('../state/tables');
const { OFFICER, own, leads, tellMembers } = require('../state/membership');
const { named, mayBear, ALWAYS } = require('./alliances');

const HOUR = 3600 * 1000;
const DAY = 24 * HOUR;
const [HELP, GIFTS, REQUESTS] = [6, 9, 10]; // entries of the red dots
const CALL = 10 * 60 * 1000; // after his first login
const ANSWER = 60 * 1000; // until a kingdom has thought about it
const [ACCEPTED, DECLINED] = [1, 2];
const INVITER = 2; // the least rank that may invite whom it meets
const MOST_HELPS = 10;
const EVERY = 20 * 1000; // a friend comes by
const HELP_POINTS = [10, 2000]; // for one, and in a day
const HELPED = {
  1: [{ buildingCode: 40100101 }, { buildingCode: 40100105 }, { buildingCode: 40100202 }],
  6: [{ researchCode: 30101001 }, { researchCode: 30102001 }],
};
const NEXT_GIFT = HOUR; // a friend comes home from a hunt
const MOST_GIFTS = 30;
const WORTH = { 10105001: 300, 10105003: 900, 10105012: 100, 10105013: 300 }; // for the alliance's level
const HOLDS = { 10105001: 10104024, 10105003: 10104025, 10105012: 10104024, 10105013: 10104025 }; // a gift is packed like this chest
const PRICE = { tag: 100, name: 100, flag: 100 };

const loners = ({ world }) => [...world.neighbours.values()].filter(({ allianceId }) => !allianceId);
// Who would like to join an alliance, and whom its members know
const clubOf = (kingdom, alliance = own(kingdom)) => (alliance.club ||= makeClub(kingdom, alliance));
function makeClub(kingdom, alliance) {
  const roll = dice(alliance.members.length * 331 + alliance.tag.charCodeAt(0));
  const free = alliance.calm ? [] : loners(kingdom);
  const from = roll(Math.max(1, free.length - 12));
  return { requests: new Set(free.slice(from, from + 3)), candidates: free.slice(from + 3, from + 11) };
}
const welcomeOf = ({ name, description, welcome }, { user: { tongue = 'en' } }) =>
  welcome ?? `${speak(tongue, 'entrance', 0, name)}\n\n${interpret(tongue, description)}`.trim();
// A player's letters in which this alliance waits for an answer
const openLetters = ({ mails }, { _id }) =>
  mails.filter(({ param }) =>
    (param || []).some(part => part?.type === PART.invitation && !part.status && part.alliance._id === _id),
  );
// Whether an alliance has invited this person, and waits for an answer. A player who deletes the letter has
// none to give, and can be invited anew.
const isInvited = (person, alliance) =>
  (person.invitedBy || []).includes(alliance._id) &&
  (person.isNeighbour || openLetters(person, alliance).length > 0);
const awaits = (person, { _id }) => {
  person.invitedBy = [...new Set([...(person.invitedBy || []), _id])];
};
const forget = (person, { _id }) => {
  person.invitedBy = (person.invitedBy || []).filter(id => id !== _id);
};
const invitation = (kingdom, { allianceId }) => {
  const alliance = kingdom.world.alliances.get(allianceId);
  if (!alliance || !isInvited(kingdom, alliance)) throw refuse('cant_find');
  return alliance;
};
// This alliance waits no longer: its letter shows the answer, and can't be answered again.
const answer = (person, alliance, status) => {
  for (const { param } of person.isNeighbour ? [] : openLetters(person, alliance))
    param.find(part => part?.type === PART.invitation).status = status;
  forget(person, alliance);
};
const invite = (alliance, from, person) => {
  const { _id, tag, name, flag } = alliance;
  person.mail(MAIL.invitation, { from, tag, name }, [
    { type: PART.invitation, status: 0, from, alliance: { _id, tag, name, flag } },
  ]);
};
// Taken back, it can't be answered any more: its letter goes, too.
const takeBack = (alliance, person) => {
  if (!isInvited(person, alliance)) return;
  forget(person, alliance);
  if (person.isNeighbour) return;
  post.remove(person, openLetters(person, alliance));
  person.push('/mail/update', {});
};
// A new member reads the welcome of his alliance in a letter of its leader. An invitation that he didn't
// need doesn't bring him back when he was sent away.
function admit(person, world, allianceId) {
  const alliance = world.join(person, allianceId);
  answer(person, alliance, ACCEPTED);
  const { _id, name, faceCode } = world.lead(allianceId);
  const welcome = person.isNeighbour ? '' : welcomeOf(alliance, person);
  const from = { _id, name, faceCode };
  if (welcome.trim())
    person.mail(MAIL.letter, { subject: alliance.name, from, allianceId }, [], {
      from: { ...from, alliance: world.banner(alliance) },
      content: welcome,
    });
  return alliance;
}
// An alliance of neighbours invites the player.
const callIn = (kingdom, alliance) => {
  if (!alliance || kingdom.blocked.includes(kingdom.world.lead(alliance._id)._id)) return;
  awaits(kingdom, alliance);
  invite(alliance, kingdom.world.lead(alliance._id).name, kingdom);
};
const candidate = ({ _id, faceCode, name, power, kill = 0 }, invited = false) => ({
  _id,
  faceCode,
  name,
  power,
  kill,
  invited,
});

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
  mind.gifts.push(
    ...[
      [10105012, 20],
      [10105013, 9],
      [10105012, -1],
      [10105001, 22],
      [10105003, 12],
    ].map(([code, hours], i) => giftFrom(kingdom, i, code, hours)),
  );
  return mind;
};

// --- help

// What a member has done today for his friends
function helpsOf(kingdom) {
  const mind = memberOf(kingdom);
  const day = Math.floor(kingdom.game.now() / DAY);
  if (mind.day !== day) Object.assign(mind, { day, points: 0, helped: new Set() });
  return mind;
}

const helpOf = ({ game }, { _id }) =>
  (game.work.get(_id).help ||= { count: 0, came: 0, saved: 0, by: new Set() });
const callsOf = kingdom =>
  kingdom.tasks.filter(({ code, status }) => status === 1 && [1, 6, 8].includes(code));
const others = kingdom => own(kingdom).members.filter(one => !one.isNeighbour && one !== kingdom);

function shorten(kingdom, task, hands) {
  const help = helpOf(kingdom, task);
  const now = kingdom.game.now();
  const helped = Math.min(hands, MOST_HELPS - help.count);
  if (helped < 1) return;
  const each =
    Math.max(60, kingdom.boost([A.help_time], 0), task.time / 100) * (1 + kingdom.boost([A.help_speedup], 0));
  const cut = Math.min(helped * each, Math.max(0, (Date.parse(task.expectedEnded) - now) / 1000));
  help.count += helped;
  help.saved += cut;
  task.expectedEnded = new Date(Date.parse(task.expectedEnded) - cut * 1000).toISOString();
  kingdom.wait(task);
  kingdom.push('/task/update', task);
}

function shownCall(kingdom, task) {
  const { _id, code, expectedEnded, time, param } = task;
  const { count, saved } = helpOf(kingdom, task);
  return {
    _id,
    code,
    expectedEnded,
    time,
    param,
    numHelp: count,
    maxHelp: MOST_HELPS,
    totalReductTime: Math.round(saved),
    kingdomId: kingdom._id,
    kingdomName: kingdom.name,
    faceCode: kingdom.faceCode,
  };
}

// Neighbours who came by since the last look made the player's own tasks shorter.
function lendHands(kingdom) {
  const friends = own(kingdom).members.filter(({ isNeighbour }) => isNeighbour).length;
  return callsOf(kingdom).map(task => {
    const help = helpOf(kingdom, task);
    const due = Math.max(
      help.came,
      Math.min(friends, Math.floor((kingdom.game.now() - Date.parse(task.started)) / EVERY)),
    );
    shorten(kingdom, task, due - help.came);
    help.came = due;
    return shownCall(kingdom, task);
  });
}

// Tasks of other players with which this player hasn't helped yet
const calls = kingdom =>
  others(kingdom).flatMap(one =>
    callsOf(one)
      .filter(task => helpOf(one, task).count < MOST_HELPS && !helpOf(one, task).by.has(kingdom))
      .map(task => [one, task]),
  );

// A task has begun, or is over: the other players see how much there is to help with.
function callFriends(kingdom) {
  if (kingdom.allianceId) for (const one of others(kingdom)) helpList(one);
}

// Neighbours who ask for help: each asks once in a quarter of an hour, so that some do at any time.
function wishes(kingdom) {
  const { helped } = helpsOf(kingdom);
  const period = Math.floor(kingdom.game.now() / (HOUR / 4));
  if (own(kingdom).calm) return [];
  return own(kingdom)
    .members.filter(({ isNeighbour }) => isNeighbour)
    .map((friend, i) => {
      const roll = dice(period * 31 + i * 977);
      const code = roll(3) ? 1 : 6;
      const wish = HELPED[code][roll(HELPED[code].length)];
      const most = wish.researchCode ? find('research', wish.researchCode, 1).max_level : 20;
      const numHelp = roll(MOST_HELPS - 1);
      return (
        roll(5) < 4 && {
          _id: `${friend._id}-${period}`,
          code,
          expectedEnded: new Date((period + 1) * (HOUR / 4)).toISOString(),
          time: 900,
          param: { ...wish, level: Math.max(2, Math.min(most, friend.level)) },
          numHelp,
          maxHelp: MOST_HELPS,
          totalReductTime: numHelp * 60,
          kingdomId: friend._id,
          kingdomName: friend.name,
          faceCode: friend.faceCode,
        }
      );
    })
    .filter(wish => wish && !helped.has(wish._id));
}

function helpList(kingdom) {
  const { day, points } = helpsOf(kingdom);
  const otherTasks = [...calls(kingdom).map(call => shownCall(...call)), ...wishes(kingdom)];
  kingdom.showDot(HELP, otherTasks.length);
  return {
    myTasks: lendHands(kingdom),
    otherTasks,
    maxHP: HELP_POINTS[1],
    todayHP: points,
    expired: new Date((day + 1) * DAY).toISOString(),
  };
}

// --- gifts

const friendsOf = kingdom =>
  own(kingdom).calm ? [] : own(kingdom).members.filter(({ isNeighbour }) => isNeighbour);
function giftFrom(kingdom, number, code, hours) {
  const friends = friendsOf(kingdom);
  return wrap(friends[number % friends.length], kingdom.game, code, hours);
}
const wrap = ({ name }, game, code, hours) => ({
  item: { code, amount: 1 },
  claimed: false,
  gainItems: [],
  _id: game.newId('gift'),
  fromName: name,
  expireTime: new Date(game.now() + hours * HOUR).toISOString(),
});

// Whoever buys a package brings his friends something, too.
function treat(kingdom, code) {
  for (const one of kingdom.allianceId ? others(kingdom) : []) {
    memberOf(one).gifts.unshift(wrap(kingdom, kingdom.game, code, 24));
    dots(one);
    one.push('/alliance/gift/new', {});
  }
}

// While the player is a member, his friends' hunts bring one gift after the other.
function expectGift(kingdom, alliance) {
  kingdom.game.at(kingdom.game.now() + NEXT_GIFT / kingdom.game.fast, 'giftComes', kingdom, alliance);
}
later({
  giftComes(kingdom, alliance) {
    const { game } = kingdom;
    const { chests } = kingdom.fellowship;
    const number = Math.floor(game.now() / NEXT_GIFT);
    if (!game.world(alliance.worldId).alliances.has(alliance._id)) return void chests.delete(alliance);
    expectGift(kingdom, alliance);
    const gifts = makeRoom(kingdom, chests.get(alliance));
    if (kingdom.allianceId !== alliance._id) return;
    dots(kingdom); // some may have waited too long
    if (!friendsOf(kingdom).length || gifts.length >= MOST_GIFTS) return;
    gifts.unshift(giftFrom(kingdom, number, number % 6 ? 10105012 : [10105013, 10105001][number % 2], 24));
    dots(kingdom);
    kingdom.push('/alliance/gift/new', {});
  },
});

const isOpen = (kingdom, { claimed, expireTime }) => !claimed && Date.parse(expireTime) > kingdom.game.now();
// Of a full list, the oldest gift that was taken, or not in time, makes room for a new one.
function makeRoom(kingdom, gifts) {
  const old = gifts.findLast(gift => !isOpen(kingdom, gift));
  if (old && gifts.length >= MOST_GIFTS) gifts.splice(gifts.indexOf(old), 1);
  return gifts;
}
const dots = kingdom =>
  kingdom.showDot(GIFTS, memberOf(kingdom).gifts.filter(gift => isOpen(kingdom, gift)).length);
function unpack(kingdom, gift) {
  Object.assign(gift, {
    claimed: true,
    gainItems: open(HOLDS[gift.item.code], 1, kingdom.level).map(([code, amount]) => ({ code, amount })),
  });
  for (const { code, amount } of gift.gainItems) kingdom.give(code, amount);
  hallsOf(own(kingdom), kingdom.game).grow(WORTH[gift.item.code]);
}

// --- the leader's changes

const changes = {
  tag(alliance, { tag }, others) {
    mayBear('tag', tag, others);
    return { tag };
  },
  name(alliance, { name }, others) {
    mayBear('name', name, others);
    return { name };
  },
  desc: (alliance, { desc }) => ({ description: desc }),
  allowType: (alliance, { allowType }) => ({ allowType: allowType === 2 ? 2 : 1 }),
  language: (alliance, { language }) => ({ langCode: language }),
  flag: (alliance, { backShape, patternShape }) => ({ flag: { backShape, patternShape } }),
  nft: (alliance, { nftIndex }) => ({ nftIndex }),
};
const change =
  what =>
  ({ kingdom, ask }) => {
    const alliance = leads(kingdom, what in PRICE ? 99 : 4);
    const { world } = kingdom;
    const changed = changes[what](
      alliance,
      ask,
      [...world.alliances.values()].filter(other => other !== alliance),
    );
    // Only what has really changed costs crystals.
    if (ask.image || !isDeepStrictEqual(alliance[what], changed[what])) kingdom.spend(PRICE[what] || 0);
    Object.assign(alliance, changed);
    const picture = Buffer.from(String((what === 'flag' && ask.image) || ''), 'base64');
    if (picture.subarray(1, 4).toString() === 'PNG') kingdom.game.flags.set(alliance._id, picture);
    world.hoist(alliance);
    if (what === 'nft') for (const one of alliance.members) one.grown?.();
    const record = world.record(alliance);
    tellMembers(alliance, '/alliance/change', record, kingdom);
    return { alliance: record };
  };

// --- who did most

// The figures of a ranking, which begins anew each Monday. What neighbours did follows their power and what
// they like, so that each is best at something.
const weekOf = now => periodOf('weekly', now);
const done = (factor, deed) => (person, now) => {
  const { turn, name, begin, end } = weekOf(now);
  if (!person.isNeighbour) return since(person, name)(deed);
  const roll = dice(Number(person._id.replace(/\D/g, '')) * 7919 + Math.round(factor * 10) * 104729 + turn);
  const gone = (now - begin) / (end - begin);
  return Math.round(Math.sqrt(person.power) * factor * (0.2 + roll(100) / 50) * gone);
};
const KINDS = {
  donation: done(7, 'donation'),
  help: done(1.5, 'help'),
  kill: done(20, 'kill'),
  gathering: done(4000, 'gather'),
  power: ({ power }) => power,
  medal: ({ medal }) => medal,
  siege: done(0.2, 'siege'),
};
const ranking = (kingdom, kind) => {
  if (!Object.hasOwn(KINDS, kind)) throw refuse('cant_find');
  return own(kingdom)
    .members.map(member => ({
      _id: member._id,
      name: member.name,
      faceCode: member.faceCode,
      point: KINDS[kind](member, kingdom.game.now()),
    }))
    .sort((a, b) => b.point - a.point);
};

function waiting(kingdom) {
  const { _id } = own(kingdom);
  const players = [...kingdom.game.kingdoms.values()].filter(({ asked = [] }) => asked.includes(_id));
  const list = [...clubOf(kingdom).requests, ...players].filter(
    one => !one.allianceId && kingdom.world.isHomeOf(one),
  );
  kingdom.showDot(REQUESTS, list.length);
  return list;
}
// Only those who can let somebody in see how many wait.
const showWaiting = kingdom => (kingdom.rank >= OFFICER ? waiting(kingdom) : kingdom.showDot(REQUESTS, 0));
const recount = ({ members }) => members.filter(({ isNeighbour }) => !isNeighbour).forEach(showWaiting);

// The alliance has answered a player's application: it is no longer open.
function settle(kingdom, person) {
  clubOf(kingdom).requests.delete(person);
  if (person.asked) person.asked = person.asked.filter(id => id !== kingdom.allianceId);
}
// Whoever hoped to come in reads that he can't.
function turnDown(person, { _id, name }) {
  if (person.isNeighbour || !person.asked?.includes(_id)) return;
  person.asked = person.asked.filter(id => id !== _id);
  const [subject, content] = ['alliance_turned_down_title', 'alliance_turned_down'].map(key =>
    word(person.user.tongue || 'en', key, name),
  );
  person.mail(MAIL.system, { subject }, [], { content });
}
// He waits for nobody's answer any more: he has found an alliance, or is gone.
function hopesNoMore(person, { alliances }) {
  const { asked = [], allianceId } = person;
  person.asked = [];
  for (const id of [allianceId, ...asked]) if (alliances.has(id)) recount(alliances.get(id));
}

// An alliance of neighbours calls a new lord, once, however often he comes.
later({
  allianceCalls(kingdom) {
    if (kingdom.isCalled) return;
    kingdom.isCalled = true;
    if (!kingdom.allianceId && !kingdom.game.isQuiet) callIn(kingdom, kingdom.world.openAlliance());
  },
});

on({
  enters(kingdom) {
    const { game, isCalled } = kingdom;
    if (!isCalled) game.at(game.now() + CALL, 'allianceCalls', kingdom);
  },
  tasks: callFriends,
  joined: hopesNoMore,
  left: (person, alliance) => recount(alliance),
  emigrates(kingdom, world) {
    hopesNoMore(kingdom, world);
    for (const alliance of world.alliances.values()) takeBack(alliance, kingdom); // they stay behind
  },
  // Nobody can come in any more.
  dissolved(alliance, world) {
    for (const person of world.people()) {
      takeBack(alliance, person);
      turnDown(person, alliance);
    }
  },
});

later({
  neighboursAgree(kingdom, world, alliance) {
    if (!world.isHomeOf(kingdom) || !kingdom.asked?.includes(alliance._id)) return;
    if (!world.alliances.has(alliance._id)) return;
    if (world.isFull(alliance)) return void turnDown(kingdom, alliance);
    admit(kingdom, world, alliance._id);
    kingdom.push('/alliance/member/new', world.brief(kingdom));
  },
  neighbourAnswers(person, world, alliance) {
    if (isInvited(person, alliance) && !person.allianceId && !world.isFull(alliance))
      world.join(person, alliance._id);
    forget(person, alliance);
  },
});

// What waits for a member, as numbers in the menus
function remind(kingdom) {
  helpList(kingdom);
  dots(kingdom);
  showWaiting(kingdom);
}

module.exports = {
  remind,
  awaits,
  recount,
  treat,

  // Some alliances take everybody at once. In the others neighbours think about it for a while, or
  // players decide.
  '/alliance/join'({ kingdom, ask, game }) {
    const { world } = kingdom;
    const alliance = named(kingdom, ask.allianceId);
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    if (alliance.allowType === ALWAYS) {
      if (world.isFull(alliance)) throw refuse('full_alliance');
      return { alliance: world.record(admit(kingdom, world, alliance._id)) };
    }
    kingdom.asked = [...new Set([...(kingdom.asked || []), alliance._id])];
    if (world.lead(alliance._id).isNeighbour)
      game.at(game.now() + ANSWER / game.fast, 'neighboursAgree', kingdom, world, alliance);
    else recount(alliance);
    return {};
  },

  '/alliance/ranking/dashboard'({ kingdom }) {
    const { begin, end } = weekOf(kingdom.game.now());
    return {
      dashboard: Object.keys(KINDS).map(type => ({ type, kingdom: ranking(kingdom, type)[0] })),
      expired: new Date(end).toISOString(),
      time: (end - begin) / 1000,
    };
  },
  '/alliance/ranking/list': ({ kingdom, ask }) => ({ ranking: ranking(kingdom, ask.type) }),

  '/alliance/help/list': ({ kingdom }) => helpList(kingdom),
  '/alliance/help/all'({ kingdom }) {
    const mind = helpsOf(kingdom);
    const [players, neighbours] = [calls(kingdom), wishes(kingdom)];
    for (const [one, task] of players) {
      helpOf(one, task).by.add(kingdom);
      shorten(one, task, 1);
      one.push('/help/new', { helper: kingdom.world.brief(kingdom), task });
    }
    for (const { _id } of neighbours) mind.helped.add(_id);
    const helped = players.length + neighbours.length;
    mind.points = Math.min(HELP_POINTS[1], mind.points + helped * HELP_POINTS[0]);
    if (helped) kingdom.did('help', helped);
    return helpList(kingdom);
  },

  '/alliance/gift/list'({ kingdom }) {
    dots(kingdom);
    return { gifts: memberOf(kingdom).gifts };
  },
  '/alliance/gift/claim'({ kingdom, ask }) {
    const gift = memberOf(kingdom).gifts.find(({ _id }) => _id === ask.giftId);
    if (gift?.claimed) throw refuse('claimed');
    if (!gift || !isOpen(kingdom, gift)) throw refuse('cant_find');
    unpack(kingdom, gift);
    dots(kingdom);
    return { gift };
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

  '/alliance/request/list'({ kingdom }) {
    leads(kingdom);
    return { requestList: waiting(kingdom).map(person => candidate(person)) };
  },
  '/alliance/request/accept'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const person = waiting(kingdom).find(({ _id }) => _id === ask.kingdomId);
    if (!person) throw refuse(kingdom.world.person(ask.kingdomId)?.allianceId ? 'has_alliance' : 'cant_find');
    if (kingdom.world.isFull(alliance)) throw refuse('full_alliance');
    settle(kingdom, person);
    admit(person, kingdom.world, alliance._id);
    return {};
  },
  '/alliance/request/deny'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const person = waiting(kingdom).find(({ _id }) => _id === ask.kingdomId);
    if (!person) return {};
    turnDown(person, alliance);
    settle(kingdom, person);
    recount(alliance);
    return {};
  },

  '/alliance/invite/list'({ kingdom }) {
    const alliance = own(kingdom);
    return {
      inviteList: clubOf(kingdom)
        .candidates.filter(({ allianceId }) => !allianceId)
        .map(person => candidate(person, isInvited(person, alliance))),
    };
  },
  '/alliance/invite/search'({ kingdom, ask }) {
    const name = ask.name.trim().toLowerCase();
    const found = name ? kingdom.world.find(name) : [];
    const person = found.find(one => one.name.toLowerCase() === name) || found[0];
    if (!person || person.allianceId === kingdom.allianceId) return {};
    return { targetKingdom: candidate(person, isInvited(person, own(kingdom))) };
  },
  '/alliance/invite'({ kingdom, ask }) {
    leads(kingdom, INVITER);
    const person = kingdom.world.person(ask.kingdomId);
    if (!person || !kingdom.world.isHomeOf(person)) throw refuse('no_from_kingdom');
    if (person.allianceId) throw refuse('has_alliance');
    if (person.blocked?.includes(kingdom._id)) return {}; // in vain, as all that he writes to him
    const alliance = own(kingdom);
    if (!person.isNeighbour && !isInvited(person, alliance)) invite(alliance, kingdom.name, person);
    awaits(person, alliance);
    // Whoever is still alone by then comes.
    if (person.isNeighbour)
      kingdom.game.at(
        kingdom.game.now() + ANSWER / kingdom.game.fast,
        'neighbourAnswers',
        person,
        kingdom.world,
        alliance,
      );
    return {};
  },
  '/alliance/invite/cancel'({ kingdom, ask }) {
    leads(kingdom, INVITER);
    const person = kingdom.world.person(ask.kingdomId);
    if (person) takeBack(own(kingdom), person);
    return {};
  },

  // Players find the invitation in their mail.
  '/alliance/invite/accept'({ kingdom, ask }) {
    const { world } = kingdom;
    const alliance = invitation(kingdom, ask);
    if (world.allianceOf(kingdom)) throw refuse('already_joined');
    if (world.isFull(alliance)) throw refuse('full_alliance');
    return { alliance: world.record(admit(kingdom, world, alliance._id)) };
  },
  '/alliance/invite/deny'({ kingdom, ask }) {
    answer(kingdom, invitation(kingdom, ask), DECLINED);
    return {};
  },

  ...Object.fromEntries(Object.keys(changes).map(what => [`/alliance/change/${what}`, change(what)])),
  '/alliance/destroy'({ kingdom }) {
    if (leads(kingdom, 99).members.length > 1) throw refuse('not_alliance_empty');
    kingdom.world.leave(kingdom);
    return {};
  },
  '/alliance/welcome': ({ kingdom }) => ({ welcome: welcomeOf(own(kingdom), kingdom) }),
  '/alliance/welcome/edit'({ kingdom, ask }) {
    leads(kingdom).welcome = ask.welcome;
    return {};
  },
};
