'use strict';
// The king of a world is the leader of the alliance that holds the council. He awards titles and gifts, uses
// skills for everybody, and limits immigration. A new king starts without title holders.
const dice = require('../services/dice');
const { DAY, HOUR } = require('../services/durations');
const { textOf } = require('../services/texts');
const { registerTimers } = require('../services/timers');
const { Persistent, registerClass } = require('../services/persistent');
const { on } = require('../state/events');
const { requirePersonInSameWorld } = require('../state/membership');
const { refuse } = require('../services/refuse');
const { itemList } = require('../social/mail_parts');
const { MailType, MailModType, ItemCode, ShrineTitleCode, BuffType } = require('../content/codes');
const { read } = require('../content/table');
const { abilities: given } = require('../content/rows');
const { abilitiesOf } = require('../state/tables');
const { isoDate } = require('../services/dates');

const kingTables = read('ruler');
const TITLES = kingTables.titles.map(({ title, name, gives }) => ({ code: title, name, ...given(gives) }));

const WEEK = 7 * DAY;
const MAX_HISTORY = 100; // length of the history of gifts
const GIFT_INTERVAL = 5 * HOUR; // interval between the gifts of a neighbour who is king: his gifts last for a week
const KING_GIFTS = kingTables.gifts.map(({ code, a_week, holds }) => ({ code, max: a_week, items: holds }));
const SKILLS = kingTables.skills.map(({ gives, lasts, rests, medals }) => ({
  code: gives[0][0], // the skill's code is its ability
  needMedal: medals,
  duration: lasts,
  coolTime: rests,
  ...given(gives),
}));
const LIMITS = kingTables.limits.map(({ power }) => power);

const requireRow = (list, code) => {
  const found = list.find(one => one.code === code);
  if (!found) throw refuse('cant_find');
  return found;
};

class Reign extends Persistent {
  constructor(world, allianceId) {
    super();
    Object.assign(this, { world, allianceId, bearers: new Map(), given: [], skills: new Map() });
    this.updateKingAndTitles();
    const { members } = world.alliances.get(allianceId);
    members.slice(2, 6).forEach((person, i) => this.recordGift(1 + (i % 2), person, (i + 1) * 5 * 3600));
  }

  king() {
    return this.world.leaderOf(this.allianceId);
  }
  titleOf(person) {
    return [...this.bearers].find(([, id]) => id === person._id)?.[0] || 0;
  }

  // Resets tax and immigration limit to the defaults for a neighbour who becomes king, and gives titles to
  // members of his alliance.
  resetTaxAndGiveTitles(neighbourKing) {
    this.world.tax = undefined;
    this.limit = 4;
    const { members } = this.world.alliances.get(this.allianceId);
    const friends = members.filter(one => one.isNeighbour && one !== neighbourKing);
    [
      ShrineTitleCode.queen,
      ShrineTitleCode.duke,
      ShrineTitleCode.general,
      ShrineTitleCode.minister,
      ShrineTitleCode.alchemist,
      ShrineTitleCode.clown,
    ].forEach((code, i) => friends[i] && this.giveTitle(code, friends[i]));
  }

  // Updates the king after the council or the leader of its alliance has changed.
  updateKingAndTitles(allianceId = this.allianceId) {
    this.allianceId = allianceId;
    const king = this.king();
    if (this.bearers.get(ShrineTitleCode.king) === king?._id) return;
    for (const code of [...this.bearers.keys()]) this.giveTitle(code);
    if (king) this.giveTitle(ShrineTitleCode.king, king);
    if (king?.isNeighbour) this.resetTaxAndGiveTitles(king);
  }

  // Gives a title to a person, who loses his other one, or takes it from its holder when nobody is given.
  giveTitle(code, person) {
    const before = this.world.findPersonInAnyWorld(this.bearers.get(code));
    if (person) {
      this.bearers.delete(this.titleOf(person));
      this.bearers.set(code, person._id);
    } else this.bearers.delete(code);
    for (const one of new Set([before, person])) if (one) this.updateTitleOf(one);
  }
  updateTitleOf(person) {
    person.look.titleCode = this.titleOf(person);
    person.refreshStats?.();
    this.world.refreshCastle(person);
    // A player in the city needs a push of his own: his client would take the map's update for a move of his castle,
    // and switch to the map.
    person.push?.('/kingdom/title/update', { titleCode: person.look.titleCode });
  }
  removeTitle(person) {
    if (this.titleOf(person)) this.giveTitle(this.titleOf(person));
  }

  recordGift(code, person, secondsAgo = 0) {
    this.given.unshift({
      code,
      kingdom: this.world.personSummary(person),
      awarded: isoDate(this.world.game.now() - secondsAgo * 1000),
    });
    this.given.splice(MAX_HISTORY);
  }
  giftsLeftThisWeek({ code, max }) {
    const since = this.world.game.now() - WEEK;
    return max - this.given.filter(gift => gift.code === code && Date.parse(gift.awarded) > since).length;
  }

  // Lets a neighbour who is king give a random member a gift, and use a random skill that costs no medals.
  giveGiftAndUseSkill(king) {
    const { alliances, game } = this.world;
    const roll = dice(game.now() / HOUR);
    const randomOf = list => list[roll(list.length || 1)];
    const friend = randomOf(alliances.get(this.allianceId).members.filter(one => one !== king));
    const gift = randomOf(KING_GIFTS.flatMap(one => Array(this.giftsLeftThisWeek(one)).fill(one)));
    const skill = randomOf(SKILLS.filter(one => !one.needMedal && !this.isCoolingDown(one)));
    if (friend && gift) this.sendGift(friend, gift);
    if (skill) this.startSkill(skill);
  }
  sendGift(person, gift) {
    this.recordGift(gift.code, person);
    if (person.isNeighbour) return;
    person.sendMail(
      MailType.system,
      { subject: textFor(person, `bounty_${gift.code}`) },
      [{ type: MailModType.claim_items, items: itemList(gift.items), claimed: false }],
      { content: textFor(person, 'king_gives') },
    );
  }

  isCoolingDown({ code }) {
    return (this.skills.get(code)?.next || 0) > this.world.game.now();
  }
  // Gives the skill's buff to all players whose home is this world, but not to visitors.
  startSkill({ code, duration, coolTime, ...skill }) {
    const { game } = this.world;
    const now = game.now();
    const end = now + (duration * 1000) / game.fast;
    this.skills.set(code, { end, next: now + (coolTime * 1000) / game.fast });
    for (const one of this.world.playersAndNeighbours())
      if (!one.isNeighbour)
        one.addBuff({ code: `ruler${code}`, ...skill }, BuffType.congressBuff, { code }, end);
  }

  titleList() {
    return TITLES.map(title => {
      const bearer = this.world.findPersonInAnyWorld(this.bearers.get(title.code));
      return { ...title, ...(bearer ? { kingdom: this.world.personSummary(bearer) } : {}) };
    });
  }
  giftList() {
    return KING_GIFTS.map(gift => ({
      bountyCode: gift.code,
      remain: this.giftsLeftThisWeek(gift),
      max: gift.max,
      items: itemList(gift.items),
    }));
  }
  giftHistory(code) {
    return this.given
      .filter(gift => gift.code === code)
      .map(({ kingdom, awarded }) => ({ kingdom: this.world.currentPersonSummary(kingdom), awarded }));
  }
  skillList() {
    return SKILLS.map(skill => {
      const { end = 0, next = 0 } = this.skills.get(skill.code) || {};
      const { code, coolTime, duration, needMedal } = skill;
      const { fast } = this.world.game;
      return {
        skillCode: code,
        abilities: abilitiesOf(skill),
        coolTime: coolTime / fast,
        duration: duration / fast,
        needMedal,
        nextSkillTime: isoDate(next),
        endTime: isoDate(end),
      };
    });
  }
}

const textFor = (person, key, ...args) => {
  const language = person.user.language || 'en';
  return textOf(language, key, ...args.map(arg => textOf(language, arg)));
};

// --- actions of king and queen

function appointTitle(kingdom, person, code) {
  const { reign } = kingdom.world;
  const own = reign.titleOf(kingdom);
  requireRow(TITLES, code);
  if (own !== ShrineTitleCode.king && (own !== ShrineTitleCode.queen || code === ShrineTitleCode.queen))
    throw refuse('not_king');
  if (code === ShrineTitleCode.king) throw refuse('cant_find');
  requirePersonInSameWorld(kingdom, person);
  if (reign.titleOf(person) === ShrineTitleCode.king) throw refuse('king_already');
  if (own === ShrineTitleCode.queen && person === kingdom) throw refuse('not_king');
  if (reign.titleOf(person) === code) return; // sends no second mail
  reign.giveTitle(code, person);
  if (!person.isNeighbour)
    person.sendMail(MailType.system, { subject: textFor(person, `title_${code}`) }, [], {
      content: textFor(person, 'king_appoints', `title_${code}`),
    });
}

function giveGift(kingdom, person, code) {
  const { reign } = kingdom.world;
  const gift = requireRow(KING_GIFTS, code);
  if (reign.titleOf(kingdom) !== ShrineTitleCode.king) throw refuse('not_king');
  if (person === kingdom) throw refuse('gift_for_others');
  requirePersonInSameWorld(kingdom, person);
  if (reign.giftsLeftThisWeek(gift) < 1) throw refuse('no_bounty');
  reign.sendGift(person, gift);
}

function payAndUseKingSkill(kingdom, code) {
  const { reign } = kingdom.world;
  const skill = requireRow(SKILLS, code);
  if (reign.titleOf(kingdom) !== ShrineTitleCode.king) throw refuse('not_king');
  if (reign.isCoolingDown(skill)) throw refuse('not_cooltime_skill');
  if (kingdom.medal < skill.needMedal) throw refuse('not_enough_medal');
  kingdom.give(ItemCode.alliance_medal, -skill.needMedal);
  reign.startSkill(skill);
}

function setImmigrantPowerLimit(kingdom, index) {
  const { reign } = kingdom.world;
  if (reign.titleOf(kingdom) !== ShrineTitleCode.king) throw refuse('not_king');
  if (LIMITS[index] === undefined) throw refuse('invalid_amount');
  reign.limit = index;
}

registerClass(Reign);

const titleBonuses = ({ look }) => (look.titleCode ? abilitiesOf(requireRow(TITLES, look.titleCode)) : []);
// The alliance of neighbours with the most powerful leader. Players' alliances only win the crown by
// fighting.
const strongestNeighbourAllianceId = world =>
  [...world.alliances.keys()]
    .filter(id => world.leaderOf(id)?.isNeighbour)
    .sort((a, b) => world.leaderOf(b).power - world.leaderOf(a).power)[0];

function scheduleNeighbourKingsActs({ game, world: { reign } }) {
  if (!reign.isExpected) game.schedule(game.now() + GIFT_INTERVAL, 'repeatNeighbourKingActs', reign);
  reign.isExpected = true;
}

const updateTitleOnArrival = (kingdom, { reign }) => reign.updateTitleOf(kingdom);
const removeTitleOfEmigrant = (kingdom, { reign }) => reign.removeTitle(kingdom);
const recheckKingAfterAllianceJoined = (person, { reign }) => reign.updateKingAndTitles();
const recheckKingAfterAllianceLeft = (person, alliance, { reign }) => reign.updateKingAndTitles();

function startReignOfStrongestAlliance(world) {
  world.reign = new Reign(world, strongestNeighbourAllianceId(world));
}

on({
  initWorld: startReignOfStrongestAlliance,
  playerArrived: updateTitleOnArrival,
  gameOpened: scheduleNeighbourKingsActs,
  allianceJoined: recheckKingAfterAllianceJoined,
  allianceLeft: recheckKingAfterAllianceLeft,
  emigrating: removeTitleOfEmigrant,
  boosts: titleBonuses,
  neighbourBoosts: titleBonuses,
});

registerTimers({
  repeatNeighbourKingActs(reign) {
    const { game } = reign.world;
    const king = reign.king();
    // scheduled first, so that an error doesn't end it
    game.schedule(game.now() + GIFT_INTERVAL, 'repeatNeighbourKingActs', reign);
    if (king?.isNeighbour && !game.isQuiet) reign.giveGiftAndUseSkill(king);
  },
});

module.exports = {
  LIMITS,
  appointTitle,
  giveGift,
  payAndUseKingSkill,
  setImmigrantPowerLimit,
  strongestNeighbourAllianceId,
};
