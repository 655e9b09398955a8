'use strict';
// A world with its people: players, and some 300 neighbours, most of them in 36 alliances.
const { FoCode, MemberRank, AllowType, ReddotIdx } = require('../content/codes');
const { plainName } = require('../services/names');
const { localize } = require('../services/texts');
const { Persistent, registerClass } = require('../services/persistent');
const { newAlliance } = require('./alliance');
const { Land } = require('./land');
const { pushToMembers } = require('./membership');
const { createNeighboursAndAlliances } = require('./neighbours');
const { emit, collect } = require('./events');

const MOST_MEMBERS = 20;
const COLLECTION = 1e6; // the millions of a portrait's code are the number of its collection
// Red dots that are cleared when somebody leaves his alliance
const MEMBERS_ONLY = [
  ReddotIdx.alliance_help,
  ReddotIdx.alliance_battle,
  ReddotIdx.alliance_donate,
  ReddotIdx.alliance_gift,
  ReddotIdx.alliance_request,
  ReddotIdx.alliance_poll,
];

/**
 * @typedef {object} World
 * @property {string} isA - state: class name, for saving
 * @property {object} game - state
 * @property {number} id - state: 1 to 8 for the continents
 * @property {Map<string, Alliance>} alliances - state
 * @property {Map<string, object>} neighbours - state
 * @property {number} founded - state: time at which it was created
 * @property {Land} loadedLand - state: its map, once a player has opened it
 * @property {number} lived - state: day up to which strong neighbours have grown
 * @property {Reign} reign - contest: the king, his titles and favours
 * @property {object} tax - contest: tax that the king has set
 * @property {Map<number, object>} estates - chain: state of the plots that players can buy
 */
class World extends Persistent {
  constructor(game, id) {
    super();
    Object.assign(this, { game, id, alliances: new Map(), neighbours: new Map(), founded: game.now() });
    createNeighboursAndAlliances(this);
    emit('initWorld', this);
  }

  // The map, which is created on first use
  get land() {
    if (this.loadedLand) return this.loadedLand;
    this.loadedLand = new Land(this);
    emit('landReady', this);
    for (const person of this.playersAndNeighbours())
      if (!person.isNeighbour) emit('progressChanged', person); // reserves monsters for quests
    return this.loadedLand;
  }
  // Gives a player another place if the map has something else at his.
  relocateIfPlaceTaken(player) {
    const own = `fo-${player._id}`;
    if (this.loadedLand && !this.loadedLand.isFree(player.loc[1], player.loc[2], FoCode.kingdom, own))
      player.loc = this.loadedLand.findPlayerPlace(own);
  }
  // Updates a castle on the map after a change of name, flag, level or look. Does nothing for deleted players.
  refreshCastle(person) {
    const land = this.castleLandIfLoaded(person);
    if (!land || !this.findPersonInAnyWorld(person._id)) return;
    land.upsert(land.castleRecord(person));
    emit('castleChanged', person, land);
  }
  // The map on which the person's castle stands, if it exists yet
  castleLandIfLoaded({ loc }) {
    return loc && this.game.world(loc[0])?.loadedLand;
  }

  // --- people: neighbours and players
  // Finds people of other worlds, too, since mails and chats may refer to them.
  findPersonInAnyWorld(id) {
    return (
      this.neighbours.get(id) ||
      this.game.kingdoms.get(id) ||
      [...this.game.worlds.values()].map(({ neighbours }) => neighbours.get(id)).find(Boolean)
    );
  }
  // False for people who have moved to another world or were deleted
  isHomeOf(person) {
    return person.isNeighbour
      ? this.neighbours.get(person._id) === person
      : person.worldId === this.id && this.game.kingdoms.get(person._id) === person;
  }
  playersAndNeighbours() {
    return [
      ...this.neighbours.values(),
      ...[...this.game.kingdoms.values()].filter(({ worldId }) => worldId === this.id),
    ];
  }
  // Ignores case, and the alliance's tag before the name
  findPersonByName(text) {
    const name = plainName(text.replace(/^\s*\[.*\]/, '')).toLowerCase();
    return this.playersAndNeighbours().find(person => plainName(person.name).toLowerCase() === name);
  }
  searchPeople(text) {
    return this.playersAndNeighbours().filter(({ name }) =>
      name.toLowerCase().includes(String(text).toLowerCase()),
    );
  }
  allianceOf({ allianceId, worldId = this.id }) {
    return (worldId === this.id ? this : this.game.world(worldId)).alliances.get(allianceId);
  }

  // The place of a castle. Creates the map first, which gives neighbours their places.
  ensureMapAndGetCastleLoc(person) {
    return this.land && person.loc;
  }
  // Neighbours whose castle isn't in a common world
  neighboursWithCastleHere() {
    return [...this.neighbours.values()].filter(({ loc }) => loc?.[0] === this.id);
  }

  leaderOf(allianceId) {
    return this.alliances.get(allianceId)?.members.find(({ rank }) => rank === MemberRank.rank_leader);
  }

  // The record of a person in lists and chats
  personSummary(person) {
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
      ...(alliance ? { alliance: this.allianceSummary(alliance) } : {}),
    };
  }
  // A saved summary brought up to date; that of a deleted player stays as it is.
  currentPersonSummary(savedSummary) {
    const person = this.findPersonInAnyWorld(savedSummary._id);
    return person ? this.personSummary(person) : savedSummary;
  }

  // --- alliances
  findOpenAlliance({ leftId } = {}) {
    return [...this.alliances.values()].find(
      alliance =>
        alliance.allowType === AllowType.always && !this.isFull(alliance) && alliance._id !== leftId,
    );
  }
  isFull(alliance) {
    return alliance.members.length >= this.memberLimit(alliance);
  }
  // Research increases the limit.
  memberLimit(alliance) {
    return collect('extraMemberSlots', alliance, this.game).reduce((sum, more) => sum + more, MOST_MEMBERS);
  }
  allianceSummary({ _id, tag, name, flag, worldId }) {
    return { _id, tag, name, flag, worldId };
  }

  // The number of members whose portrait belongs to the alliance's collection
  countCollectionPortraits({ members, nftIndex }) {
    return nftIndex
      ? members.filter(({ faceCode }) => Math.floor(faceCode / COLLECTION) === nftIndex).length
      : 0;
  }

  allianceRecord(alliance) {
    const maxMembers = this.memberLimit(alliance); // first, since memberLimit also updates level and points
    const { members, description, langCode, level, exp, allowType, nftIndex } = alliance;
    const leader = members.find(({ rank }) => rank === MemberRank.rank_leader);
    return {
      ...this.allianceSummary(alliance),
      description: localize(this.game.language || 'en', description),
      langCode,
      level,
      exp,
      power: members.reduce((sum, { power }) => sum + power, 0),
      numMembers: members.length,
      maxMembers,
      option: { allowType, minPower: 0, minLevel: 1 },
      ...(nftIndex ? { nft: { index: nftIndex, num: this.countCollectionPortraits(alliance) } } : {}),
      ...(leader
        ? {
            leaderKingdomId: leader._id,
            leaderKingdom: { _id: leader._id, name: leader.name, faceCode: leader.faceCode },
          }
        : {}),
    };
  }

  createAlliance(kingdom, options) {
    const alliance = newAlliance(this, options);
    this.alliances.set(alliance._id, alliance);
    return this.joinAlliance(kingdom, alliance._id, MemberRank.rank_leader);
  }

  // Leaves the former alliance. Returns the new one.
  joinAlliance(person, allianceId, rank = MemberRank.rank_1) {
    const alliance = this.alliances.get(allianceId);
    if (!alliance || person.allianceId === allianceId) return alliance;
    this.leaveAlliance(person);
    Object.assign(person, { allianceId, rank });
    alliance.members.push(person);
    if (!person.isNeighbour) person.push('/alliance/join', this.allianceRecord(alliance));
    pushToMembers(alliance, '/alliance/member/new', this.personSummary(person), person);
    person.refreshStats?.();
    this.refreshCastle(person);
    emit('allianceJoined', person, this);
    return alliance;
  }

  // Updates the alliance's flag, tag and name on all map objects that it holds.
  updateAllianceOnMap(alliance) {
    const banner = this.allianceSummary(alliance);
    for (const member of alliance.members) this.refreshCastle(member);
    for (const fo of this.loadedLand ? [...this.loadedLand.objects.values()] : []) {
      const { occupied, param } = fo;
      if (occupied?.allianceId !== alliance._id || occupied.id) continue;
      const shown = {
        ...param,
        ...(param.building ? { building: { ...param.building, alliance: banner } } : {}),
        ...(param.siege ? { siege: banner } : {}),
      };
      this.loadedLand.upsert({
        ...fo,
        occupied: this.loadedLand.allianceOwnerRecord(alliance),
        param: shown,
      });
    }
  }

  removeEmptyAlliance(alliance) {
    this.alliances.delete(alliance._id);
    emit('allianceDissolved', alliance, this);
  }

  // If the leader leaves, the member with the highest rank follows him.
  leaveAlliance(person) {
    const alliance = this.allianceOf(person);
    if (!alliance) return;
    emit('allianceLeaving', person, alliance, this);
    alliance.members = alliance.members.filter(member => member !== person);
    Object.assign(person, { allianceId: '', rank: 0, leftId: alliance._id });
    pushToMembers(alliance, '/alliance/member/leave', this.personSummary(person));
    if (!alliance.members.length) this.removeEmptyAlliance(alliance);
    else if (!this.leaderOf(alliance._id)) {
      const heir = alliance.members.reduce((a, b) => (b.rank > a.rank ? b : a));
      heir.rank = MemberRank.rank_leader;
      pushToMembers(alliance, '/alliance/rank/leader', this.personSummary(heir));
    }
    for (const dot of MEMBERS_ONLY) person.showDot?.(dot, 0);
    person.refreshStats?.();
    this.refreshCastle(person);
    emit('allianceLeft', person, alliance, this);
  }
}

registerClass(World);

module.exports = { World, MOST_MEMBERS };
