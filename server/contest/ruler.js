'use strict';
// The king of a world is the leader of the alliance that holds the council. He gives titles and
// gifts, uses skills for everybody, and decides who may move here. When he loses the crown, all whom he
// has appointed lose their titles.
const dice = require('../services/dice');
const { DAY, HOUR } = require('../services/durations');
const { textOf } = require('../services/texts');
const { registerTimers } = require('../services/timers');
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { compatriot } = require('../state/membership');
const { refuse } = require('../services/refuse');
const { goods } = require('../social/mail_parts');
const { MailType, MailModType, ItemCode, ShrineTitleCode, BuffType } = require('../content/codes');
const { read } = require('../content/table');
const { abilities: given } = require('../content/rows');
const { abilities } = require('../state/tables');

const court = read('ruler');
const TITLES = court.titles.map(({ title, name, gives }) => ({ code: title, name, ...given(gives) }));

const WEEK = 7 * DAY;
const MOST = 100; // gifts that are remembered
const PAUSE = 5 * HOUR; // between the favours of a neighbour who is king: so his gifts last for a week
const GIFTS = court.gifts.map(({ code, a_week, holds }) => ({ code, max: a_week, items: holds }));
const SKILLS = court.skills.map(({ gives, lasts, rests, medals }) => ({
  code: gives[0][0], // after what it furthers
  needMedal: medals,
  duration: lasts,
  coolTime: rests,
  ...given(gives),
}));
const LIMITS = court.limits.map(({ power }) => power);

const date = time => new Date(time).toISOString();
const row = (list, code) => {
  const found = list.find(one => one.code === code);
  if (!found) throw refuse('cant_find');
  return found;
};

class Reign extends Persistent {
  constructor(world, allianceId) {
    super();
    Object.assign(this, { world, allianceId, bearers: new Map(), given: [], skills: new Map() });
    this.succeed();
    const { members } = world.alliances.get(allianceId);
    members.slice(2, 6).forEach((person, i) => this.note(1 + (i % 2), person, (i + 1) * 5 * 3600));
  }

  king() {
    return this.world.lead(this.allianceId);
  }
  titleOf(person) {
    return [...this.bearers].find(([, id]) => id === person._id)?.[0] || 0;
  }

  // The neighbour on the throne has a court. He takes the usual tax, whatever a player took before him, and lets the
  // usual people in: he never changes either.
  hold(king) {
    this.world.tax = undefined;
    this.limit = 4;
    const { members } = this.world.alliances.get(this.allianceId);
    const friends = members.filter(one => one.isNeighbour && one !== king);
    [
      ShrineTitleCode.queen,
      ShrineTitleCode.duke,
      ShrineTitleCode.general,
      ShrineTitleCode.minister,
      ShrineTitleCode.alchemist,
      ShrineTitleCode.clown,
    ].forEach((code, i) => friends[i] && this.appoint(code, friends[i]));
  }

  // The council changed hands, or its alliance has another leader.
  succeed(allianceId = this.allianceId) {
    this.allianceId = allianceId;
    const king = this.king();
    if (this.bearers.get(ShrineTitleCode.king) === king?._id) return;
    for (const code of [...this.bearers.keys()]) this.appoint(code);
    if (king) this.appoint(ShrineTitleCode.king, king);
    if (king?.isNeighbour) this.hold(king);
  }

  // Everybody has one title at most, and sees it over his castle.
  appoint(code, person) {
    const before = this.world.person(this.bearers.get(code));
    if (person) {
      this.bearers.delete(this.titleOf(person));
      this.bearers.set(code, person._id);
    } else this.bearers.delete(code);
    for (const one of new Set([before, person])) if (one) this.show(one);
  }
  show(person) {
    person.look.titleCode = this.titleOf(person);
    person.refreshStats?.();
    this.world.refresh(person);
    // In the city, too: there news of the own castle would mean that it has moved, and lead to the map.
    person.push?.('/kingdom/title/update', { titleCode: person.look.titleCode });
  }
  resign(person) {
    if (this.titleOf(person)) this.appoint(this.titleOf(person));
  }

  note(code, person, ago = 0) {
    this.given.unshift({
      code,
      kingdom: this.world.brief(person),
      awarded: date(this.world.game.now() - ago * 1000),
    });
    this.given.splice(MOST);
  }
  left({ code, max }) {
    const since = this.world.game.now() - WEEK;
    return max - this.given.filter(gift => gift.code === code && Date.parse(gift.awarded) > since).length;
  }

  // A neighbour who is king thanks his friends in turn, players too, and furthers everybody with a skill
  // that takes no medals.
  favour(king) {
    const { alliances, game } = this.world;
    const roll = dice(game.now() / HOUR);
    const any = list => list[roll(list.length || 1)];
    const friend = any(alliances.get(this.allianceId).members.filter(one => one !== king));
    const gift = any(GIFTS.flatMap(one => Array(this.left(one)).fill(one)));
    const skill = any(SKILLS.filter(one => !one.needMedal && !this.rests(one)));
    if (friend && gift) this.thank(friend, gift);
    if (skill) this.use(skill);
  }
  thank(person, gift) {
    this.note(gift.code, person);
    if (person.isNeighbour) return;
    person.mail(
      MailType.system,
      { subject: tell(person, `bounty_${gift.code}`) },
      [{ type: MailModType.claim_items, items: goods(gift.items), claimed: false }],
      { content: tell(person, 'king_gives') },
    );
  }

  rests({ code }) {
    return (this.skills.get(code)?.next || 0) > this.world.game.now();
  }
  // Uses a skill for all players who belong to this world. Visitors get nothing.
  use({ code, duration, coolTime, ...skill }) {
    const { game } = this.world;
    const now = game.now();
    const end = now + (duration * 1000) / game.fast;
    this.skills.set(code, { end, next: now + (coolTime * 1000) / game.fast });
    for (const one of this.world.people())
      if (!one.isNeighbour)
        one.addBuff({ code: `ruler${code}`, ...skill }, BuffType.congressBuff, { code }, end);
  }

  titles() {
    return TITLES.map(title => {
      const bearer = this.world.person(this.bearers.get(title.code));
      return { ...title, ...(bearer ? { kingdom: this.world.brief(bearer) } : {}) };
    });
  }
  bounties() {
    return GIFTS.map(gift => ({
      bountyCode: gift.code,
      remain: this.left(gift),
      max: gift.max,
      items: goods(gift.items),
    }));
  }
  history(code) {
    return this.given
      .filter(gift => gift.code === code)
      .map(({ kingdom, awarded }) => ({ kingdom: this.world.asNow(kingdom), awarded }));
  }
  skillList() {
    return SKILLS.map(skill => {
      const { end = 0, next = 0 } = this.skills.get(skill.code) || {};
      const { code, coolTime, duration, needMedal } = skill;
      const { fast } = this.world.game;
      return {
        skillCode: code,
        abilities: abilities(skill),
        coolTime: coolTime / fast,
        duration: duration / fast,
        needMedal,
        nextSkillTime: date(next),
        endTime: date(end),
      };
    });
  }
}

const tell = (person, key, ...args) => {
  const language = person.user.language || 'en';
  return textOf(language, key, ...args.map(arg => textOf(language, arg)));
};

// --- what the king and queen do

function appoint(kingdom, person, code) {
  const { reign } = kingdom.world;
  const own = reign.titleOf(kingdom);
  row(TITLES, code);
  if (own !== ShrineTitleCode.king && (own !== ShrineTitleCode.queen || code === ShrineTitleCode.queen))
    throw refuse('not_king');
  if (code === ShrineTitleCode.king) throw refuse('cant_find');
  compatriot(kingdom, person);
  if (reign.titleOf(person) === ShrineTitleCode.king) throw refuse('king_already');
  if (own === ShrineTitleCode.queen && person === kingdom) throw refuse('not_king');
  if (reign.titleOf(person) === code) return; // he reads of it once
  reign.appoint(code, person);
  if (!person.isNeighbour)
    person.mail(MailType.system, { subject: tell(person, `title_${code}`) }, [], {
      content: tell(person, 'king_appoints', `title_${code}`),
    });
}

function give(kingdom, person, code) {
  const { reign } = kingdom.world;
  const gift = row(GIFTS, code);
  if (reign.titleOf(kingdom) !== ShrineTitleCode.king) throw refuse('not_king');
  if (person === kingdom) throw refuse('gift_for_others');
  compatriot(kingdom, person);
  if (reign.left(gift) < 1) throw refuse('no_bounty');
  reign.thank(person, gift);
}

function use(kingdom, code) {
  const { reign } = kingdom.world;
  const skill = row(SKILLS, code);
  if (reign.titleOf(kingdom) !== ShrineTitleCode.king) throw refuse('not_king');
  if (reign.rests(skill)) throw refuse('not_cooltime_skill');
  if (kingdom.medal < skill.needMedal) throw refuse('not_enough_medal');
  kingdom.give(ItemCode.alliance_medal, -skill.needMedal);
  reign.use(skill);
}

function limit(kingdom, index) {
  const { reign } = kingdom.world;
  if (reign.titleOf(kingdom) !== ShrineTitleCode.king) throw refuse('not_king');
  if (LIMITS[index] === undefined) throw refuse('invalid_amount');
  reign.limit = index;
}

registerClass(Reign);

const titleBoosts = ({ look }) => (look.titleCode ? abilities(row(TITLES, look.titleCode)) : []);
// Whose leader is the mightiest. Players have to fight for the crown.
const strongest = world =>
  [...world.alliances.keys()]
    .filter(id => world.lead(id)?.isNeighbour)
    .sort((a, b) => world.lead(b).power - world.lead(a).power)[0];

on({
  worldCreated(world) {
    world.reign = new Reign(world, strongest(world));
  },
  playerArrived: (kingdom, { reign }) => reign.show(kingdom),
  gameOpened({ game, world: { reign } }) {
    if (!reign.isExpected) game.schedule(game.now() + PAUSE, 'kingReigns', reign);
    reign.isExpected = true;
  },
  allianceJoined: (person, { reign }) => reign.succeed(),
  allianceLeft: (person, alliance, { reign }) => reign.succeed(),
  emigrating: (kingdom, { reign }) => reign.resign(kingdom),
  boosts: titleBoosts,
  neighbourBoosts: titleBoosts,
});

registerTimers({
  kingReigns(reign) {
    const { game } = reign.world;
    const king = reign.king();
    game.schedule(game.now() + PAUSE, 'kingReigns', reign); // also when he stumbles
    if (king?.isNeighbour && !game.isQuiet) reign.favour(king);
  },
});

module.exports = { LIMITS, appoint, give, use, limit, strongest };
