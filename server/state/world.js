'use strict';
// Who lives in a world beside the players: some 300 kingdoms, most of them in 36 alliances. Map, chat,
// alliances and profiles all show these people; players join them with `join`.
const { FoCode, MemberRank, AllowType, ReddotIdx } = require('../content/codes');
const { plainName } = require('../services/names');
const { localize } = require('../services/texts');
const { Persistent, registerClass } = require('../services/persistent');
const { Land } = require('./land');
const { tellMembers } = require('./membership');
const { populate } = require('./neighbours');
const { emit, collect } = require('./events');

const MOST_MEMBERS = 20;
const COLLECTION = 1e6; // a portrait from a wallet names it by its millions
// Red dots of what an alliance has for its members
const MEMBERS_ONLY = [
  ReddotIdx.alliance_help,
  ReddotIdx.alliance_battle,
  ReddotIdx.alliance_donate,
  ReddotIdx.alliance_gift,
  ReddotIdx.alliance_request,
  ReddotIdx.alliance_poll,
];

class World extends Persistent {
  constructor(game, id) {
    super();
    Object.assign(this, { game, id, alliances: new Map(), neighbours: new Map(), founded: game.now() });
    populate(this);
    emit('worldCreated', this);
  }

  // What stands where: made when somebody first looks
  get land() {
    if (this.ground) return this.ground;
    this.ground = new Land(this);
    emit('landReady', this);
    for (const person of this.people()) if (!person.isNeighbour) emit('progressChanged', person); // his story lives there, too
    return this.ground;
  }
  arrive(player) {
    const own = `fo-${player._id}`;
    if (this.ground && !this.ground.isFree(player.loc[1], player.loc[2], FoCode.kingdom, own))
      player.loc = this.ground.freeHome(own);
    emit('playerArrived', player, this);
  }
  // Somebody's name, banner or castle has changed: the map shows it. A person who has left for good has
  // no castle.
  refresh(person) {
    const ground = this.groundOf(person);
    if (!ground || !this.person(person._id)) return;
    ground.put(ground.castle(person));
    emit('castleChanged', person, ground);
  }
  // The map on which his castle stands, once somebody has looked at it
  groundOf({ loc }) {
    return loc && this.game.world(loc[0])?.ground;
  }

  // --- people: neighbours and players alike
  // Wars lead people of all worlds together, and they know each other from then on.
  person(id) {
    return (
      this.neighbours.get(id) ||
      this.game.kingdoms.get(id) ||
      [...this.game.worlds.values()].map(({ neighbours }) => neighbours.get(id)).find(Boolean)
    );
  }
  // Whether somebody's home is here. People move to other worlds, and some leave for good.
  isHomeOf(person) {
    return person.isNeighbour
      ? this.neighbours.get(person._id) === person
      : person.worldId === this.id && this.game.kingdoms.get(person._id) === person;
  }
  people() {
    return [
      ...this.neighbours.values(),
      ...[...this.game.kingdoms.values()].filter(({ worldId }) => worldId === this.id),
    ];
  }
  // Who bears this name, also as screens show it: behind the tag of his alliance
  named(text) {
    const name = plainName(text.replace(/^\s*\[.*\]/, '')).toLowerCase();
    return this.people().find(person => plainName(person.name).toLowerCase() === name);
  }
  find(text) {
    return this.people().filter(({ name }) => name.toLowerCase().includes(String(text).toLowerCase()));
  }
  allianceOf({ allianceId, worldId = this.id }) {
    return (worldId === this.id ? this : this.game.world(worldId)).alliances.get(allianceId);
  }

  // Where somebody lives: the land gives every neighbour a place.
  home(person) {
    return this.land && person.loc;
  }
  // Neighbours who haven't left for a war
  dwellers() {
    return [...this.neighbours.values()].filter(({ loc }) => loc?.[0] === this.id);
  }

  lead(allianceId) {
    return this.alliances.get(allianceId)?.members.find(({ rank }) => rank === MemberRank.rank_leader);
  }

  // How others see somebody
  brief(person) {
    const alliance = this.allianceOf(person);
    return {
      _id: person._id,
      name: person.name,
      faceCode: person.faceCode,
      worldId: person.worldId,
      level: person.level,
      power: person.power,
      fieldObjectId: `fo-${person._id}`,
      allianceId: person.allianceId,
      ...(alliance ? { alliance: this.banner(alliance) } : {}),
    };
  }
  // Somebody of whom a list has such a note: he may bear another name by now. Who has left for good stays as he was.
  asNow(note) {
    const person = this.person(note._id);
    return person ? this.brief(person) : note;
  }

  // --- alliances
  openAlliance({ leftId } = {}) {
    return [...this.alliances.values()].find(
      alliance =>
        alliance.allowType === AllowType.always && !this.isFull(alliance) && alliance._id !== leftId,
    );
  }
  isFull(alliance) {
    return alliance.members.length >= this.roomIn(alliance);
  }
  // Its research makes room for more.
  roomIn(alliance) {
    return collect('memberSlots', alliance, this.game).reduce((sum, more) => sum + more, MOST_MEMBERS);
  }
  banner({ _id, tag, name, flag, worldId }) {
    return { _id, tag, name, flag, worldId };
  }

  // Members who show a portrait of the collection that their alliance has chosen
  portraits({ members, nftIndex }) {
    return nftIndex
      ? members.filter(({ faceCode }) => Math.floor(faceCode / COLLECTION) === nftIndex).length
      : 0;
  }

  record(alliance) {
    const maxMembers = this.roomIn(alliance); // what it has learned until now comes first
    const { members, description, langCode, level, exp, allowType, nftIndex } = alliance;
    const leader = members.find(({ rank }) => rank === MemberRank.rank_leader);
    return {
      ...this.banner(alliance),
      description: localize(this.game.language || 'en', description),
      langCode,
      level,
      exp,
      power: members.reduce((sum, { power }) => sum + power, 0),
      numMembers: members.length,
      maxMembers,
      option: { allowType, minPower: 0, minLevel: 1 },
      ...(nftIndex ? { nft: { index: nftIndex, num: this.portraits(alliance) } } : {}),
      ...(leader
        ? {
            leaderKingdomId: leader._id,
            leaderKingdom: { _id: leader._id, name: leader.name, faceCode: leader.faceCode },
          }
        : {}),
    };
  }

  found(
    kingdom,
    {
      tag,
      name,
      description = '',
      flag = { backShape: 1, patternShape: 1 },
      langCode = 'en',
      allowType = AllowType.always,
      nftIndex = 0,
    },
  ) {
    const alliance = {
      _id: this.game.newId('alliance'),
      worldId: this.id,
      tag,
      name,
      description,
      flag,
      langCode,
      allowType,
      nftIndex,
      level: 1,
      exp: 0,
      members: [],
      isNew: true,
    };
    this.alliances.set(alliance._id, alliance);
    return this.join(kingdom, alliance._id, MemberRank.rank_leader);
  }

  // The player is told, and the castle on the map gets the new banner. Gives the alliance.
  join(person, allianceId, rank = MemberRank.rank_1) {
    const alliance = this.alliances.get(allianceId);
    if (!alliance || person.allianceId === allianceId) return alliance;
    this.leave(person);
    Object.assign(person, { allianceId, rank });
    alliance.members.push(person);
    if (!person.isNeighbour) person.push('/alliance/join', this.record(alliance));
    tellMembers(alliance, '/alliance/member/new', this.brief(person), person);
    person.refreshStats?.();
    this.refresh(person);
    emit('allianceJoined', person, this);
    return alliance;
  }

  // Shows an alliance's banner over everything that it holds.
  hoist(alliance) {
    const banner = this.banner(alliance);
    for (const member of alliance.members) this.refresh(member);
    for (const fo of this.ground ? [...this.ground.objects.values()] : []) {
      const { occupied, param } = fo;
      if (occupied?.allianceId !== alliance._id || occupied.id) continue;
      const shown = {
        ...param,
        ...(param.building ? { building: { ...param.building, alliance: banner } } : {}),
        ...(param.siege ? { siege: banner } : {}),
      };
      this.ground.put({ ...fo, occupied: this.ground.banner(alliance), param: shown });
    }
  }

  // Nothing of it stays on the map, and nobody waits for its answer or it for his.
  dissolve(alliance) {
    this.alliances.delete(alliance._id);
    emit('allianceDissolved', alliance, this);
  }

  // Whoever stays is told, also of the one who leads from then on.
  leave(person) {
    const alliance = this.allianceOf(person);
    if (!alliance) return;
    emit('allianceLeaving', person, alliance, this);
    alliance.members = alliance.members.filter(member => member !== person);
    Object.assign(person, { allianceId: '', rank: 0, leftId: alliance._id });
    tellMembers(alliance, '/alliance/member/leave', this.brief(person));
    if (!alliance.members.length) this.dissolve(alliance);
    else if (!this.lead(alliance._id)) {
      const heir = alliance.members.reduce((a, b) => (b.rank > a.rank ? b : a));
      heir.rank = MemberRank.rank_leader;
      tellMembers(alliance, '/alliance/rank/leader', this.brief(heir));
    }
    for (const dot of MEMBERS_ONLY) person.showDot?.(dot, 0);
    person.refreshStats?.();
    this.refresh(person);
    emit('allianceLeft', person, alliance, this);
  }
}

registerClass(World);

module.exports = { World, MOST_MEMBERS };
