'use strict';
// The map of a world. The centre has the castles of players and neighbours; the zones of the wilderness around it are
// generated when a player first opens them. Each change is pushed to all clients that view the place.
const { FoCode, MarchState, FireType } = require('../content/codes');
const dice = require('../services/dice');
const { Persistent, registerClass } = require('../services/persistent');
const { emit, collect } = require('./events');
const { tables } = require('./tables');
const { monsterParam } = require('./map_codes');
const { homes } = require('../data/new_kingdom.json');
const { fieldMap, isWaterOrRoad, SIZE: GROUND } = require('../../assets/art/world/terrain');
const { DAY } = require('../services/durations');

const SIZE = 2048;
const ZONE = 32;
const CELL = 140;
const HEART = 1024;
const PLOT = 12; // side of an alliance's village in cells; there are 6 rows of 6 villages
const EDGE = HEART - 3 * PLOT;
const HOME = 'a home'; // marks cells that are reserved for castles of new players
const MEADOW = 9; // side of the squares in which objects respawn, in cells
const WILD = [201, 202, 205]; // fields, monsters and charms: their codes without the last five digits
const HUNT = 12; // cells to each side of a castle in which quest monsters stand
const SIZES = new Map([
  [FoCode.kingdom, 2],
  [FoCode.monster_fortress, 2],
  [FoCode.alliance_building_1, 2],
  [FoCode.parliament, 9],
  [FoCode.bf_shrine_1, 9],
  [FoCode.bf_center, 2],
  ...[FoCode.shrine_1, FoCode.shrine_2, FoCode.shrine_3, FoCode.bf_shrine_2, FoCode.bf_shrine_3].map(code => [
    code,
    7,
  ]),
]);
const sizeOf = ({ code }) => SIZES.get(code) || 1;

const rowsOfLevels = (rows, least, most) => rows.filter(({ level }) => level >= least && level <= most);
const rowsOfCodes = (rows, ...codes) => rows.filter(({ code }) => codes.includes(code));
const FIELDS = rowsOfCodes(
  tables.field_object,
  FoCode.mine_food,
  FoCode.mine_wood,
  FoCode.mine_stone,
  FoCode.mine_gold,
);
const TREASURES = rowsOfCodes(tables.field_object, FoCode.mine_crystal, FoCode.mine_dsa);
const BEASTS = tables.field_monster.filter(
  ({ code }) => code >= FoCode.monster_1 && code < FoCode.rare_monster_1,
);
const BOSSES = tables.field_monster.filter(({ code }) => code >= FoCode.rare_monster_1);
const CHARMS = tables.monster_buff;

// Whether a cell is free of woods and hills, and of water and roads
let woods;
const isBare = (x, y) => (woods ||= fieldMap())[(x % 256) + 256 * (y % 256)] === 255;
const wrapToTerrain = value => ((value % GROUND) + GROUND) % GROUND;
const isOffWaterAndRoads = (x, y, edge) =>
  !isWaterOrRoad(wrapToTerrain(x * CELL + GROUND / 2), wrapToTerrain(GROUND / 2 - y * CELL), edge);

// Points on a march's way that are close enough to touch every zone
function pointsAlongRoute({ fromLoc: [world, x0, y0], toLoc: [, x1, y1] }) {
  const steps = Math.ceil(Math.hypot(x1 - x0, y1 - y0) / (ZONE / 4)) || 1;
  return Array.from({ length: steps + 1 }, (_, i) => [
    world,
    Math.round(x0 + ((x1 - x0) * i) / steps),
    Math.round(y0 + ((y1 - y0) * i) / steps),
  ]);
}

const distance = ([, x0, y0], [, x1, y1]) => Math.max(1, Math.ceil(Math.hypot(x1 - x0, y1 - y0)));

// The record of a shrine for lists and the overview
const shrineRecord = fo => ({
  code: fo.param.shrineCode,
  fieldObjectId: fo._id,
  allianceId: fo.param.siege?._id || '',
  shield: fo.param.shield,
  siege: fo.param.siege,
  fo,
});

class Land extends Persistent {
  constructor(world, size = SIZE) {
    super();
    const row = 2 ** Math.ceil(Math.log2(size)) / ZONE; // zones in a row
    Object.assign(this, {
      world,
      game: world.game,
      size,
      row,
      objects: new Map(),
      cells: new Map(),
      zones: new Map(),
      marches: new Map(),
      sieges: new Map(),
      questMonsters: new Map(),
      zonesSeen: new Map(), // zone number → time of the last view
      luck: { seed: world.id * 7919 },
    });
    this.placeInitialObjects();
    emit('initLand', this);
    this.spawnInitialFieldsAndMonsters();
  }

  get roll() {
    return dice(this.luck);
  }

  placeInitialObjects() {
    const { world } = this;
    for (const [x, y] of homes) this.occupyCells({ _id: HOME, code: FoCode.kingdom, loc: [world.id, x, y] });
    for (const player of this.game.kingdoms.values())
      if (player.loc[0] === world.id) this.addWithoutPush(this.castleRecord(player));
    emit('placeLandmarks', this);
    [...world.alliances.values()]
      .filter(({ isNew }) => !isNew)
      .forEach((alliance, i) => {
        const [left, bottom] = [EDGE + (i % 6) * PLOT, EDGE + Math.floor(i / 6) * PLOT];
        emit('placeVillage', this, alliance, { left, bottom, side: PLOT }, i);
      });
    const loners = [...world.neighbours.values()].filter(({ loc }) => !loc); // also members of new alliances, which have no village
    for (const neighbour of loners)
      this.placeCastleNearWithoutPush(neighbour, EDGE + this.roll(6 * PLOT), EDGE + this.roll(6 * PLOT));
  }
  spawnInitialFieldsAndMonsters() {
    for (let i = 0; i < 36; i++)
      this.spawnAreaWithoutPush(EDGE + (i % 6) * PLOT, EDGE + Math.floor(i / 6) * PLOT, PLOT, 22);
  }

  // --- places
  zoneOf([, x, y]) {
    return Math.floor(x / ZONE) + this.row * Math.floor(y / ZONE);
  }
  isOnMap(x, y) {
    return x >= 0 && y >= 0 && x < this.size && y < this.size;
  }
  cellsOf({ code, loc: [, x, y] }, gap = 0) {
    const size = sizeOf({ code }) + 2 * gap;
    const half = (size - 1) >> 1;
    return Array.from({ length: size * size }, (_, i) => [
      x - half + (i % size),
      y - half + Math.floor(i / size),
    ]);
  }
  occupyCells(object) {
    for (const [x, y] of this.cellsOf(object)) this.cells.set(x + y * SIZE, object._id);
  }
  releaseCells(object) {
    for (const [x, y] of this.cellsOf(object))
      if (this.cells.get(x + y * SIZE) === object._id) this.cells.delete(x + y * SIZE);
  }
  objectAt(x, y) {
    return this.objects.get(this.cells.get(x + y * SIZE));
  }
  // Whether all cells that an object of this code needs are free. `own`: the id of the castle that moves there, or
  // `true` for other objects of players; both may use cells that are reserved for new players.
  isFree(x, y, code, own, gap = 0) {
    const free = [undefined, ...(own ? [own, HOME] : [])];
    return this.cellsOf({ code, loc: [0, x, y] }, gap).every(
      ([cx, cy]) => this.isOnMap(cx, cy) && free.includes(this.cells.get(cx + cy * SIZE)),
    );
  }
  // A free place for a player's castle among the neighbours
  findPlayerPlace(castleId) {
    const home = homes.find(([x, y]) => this.isFree(x, y, FoCode.kingdom, castleId));
    return home ? [this.world.id, ...home] : this.findPlace(HEART, HEART, FoCode.kingdom);
  }

  // Whether the cells are free, and have no water, woods or hills
  canPlaceObject(x, y, code) {
    const large = sizeOf({ code }) > 2;
    const hasGoodTerrain = ([a, b]) =>
      large ? isOffWaterAndRoads(a, b, 0) : isBare(a, b) && isOffWaterAndRoads(a, b, 40);
    return (
      this.isFree(x, y, code, undefined, code === FoCode.kingdom ? 1 : 0) &&
      this.cellsOf({ code, loc: [0, x, y] }).every(hasGoodTerrain)
    );
  }

  // The nearest place with good ground, searched in rings around a cell. Castles keep a cell of distance.
  findPlace(x, y, code) {
    for (let ring = 0; ring < 400; ring++)
      for (let i = 0; i < Math.max(1, 8 * ring); i++) {
        const side = Math.floor(i / Math.max(1, 2 * ring));
        const step = (i % Math.max(1, 2 * ring)) - ring;
        const [cx, cy] = [
          [x + step, y - ring],
          [x + ring, y + step],
          [x - step, y + ring],
          [x - ring, y - step],
        ][side];
        if (this.canPlaceObject(cx, cy, code)) return [this.world.id, cx, cy];
      }
    throw new Error('the map is full');
  }

  // Another place in the same square of 9 by 9 cells. Objects that respawn many times stay in their square this way.
  findRandomPlaceNearby(x, y, code) {
    const randomCellInSameSquare = () => [x, y].map(at => at - (at % MEADOW) + this.roll(MEADOW));
    return (
      Array.from({ length: 20 }, randomCellInSameSquare).find(place =>
        this.canPlaceObject(...place, code),
      ) || [x, y]
    );
  }

  // --- new objects, without pushes
  addWithoutPush(object) {
    const stands = Object.assign(object, {
      level: 1,
      state: 1,
      param: {},
      fireType: FireType.none,
      ...object,
    });
    this.objects.set(stands._id, stands);
    this.occupyCells(stands);
    const zone = this.zoneOf(stands.loc);
    if (!this.zones.has(zone)) this.zones.set(zone, new Set());
    this.zones.get(zone).add(stands);
    return stands;
  }
  createWithoutPush(code, x, y, rest) {
    const loc = this.findPlace(x, y, code);
    return this.addWithoutPush({ _id: `fo-${loc.join('-')}`, code, loc, ...rest });
  }

  placeCastleNearWithoutPush(neighbour, x, y) {
    if (neighbour.loc && neighbour.loc[0] !== this.world.id) return; // in a common world
    neighbour.loc = this.findPlace(x, y, FoCode.kingdom);
    this.addWithoutPush(this.castleRecord(neighbour));
  }

  // Places the castle of a neighbour who returns from a common world.
  placeReturning(neighbour) {
    neighbour.loc = this.findPlace(EDGE + this.roll(6 * PLOT), EDGE + this.roll(6 * PLOT), FoCode.kingdom);
    return this.upsert(this.castleRecord(neighbour));
  }

  pickUniformly(rows) {
    return rows[this.roll(rows.length)];
  }

  // Spawns `count` fields, monsters and charms in a square, and returns them.
  spawnAreaWithoutPush(left, bottom, side, count) {
    return Array.from({ length: count }, () => {
      const [x, y, kind] = [left + this.roll(side), bottom + this.roll(side), this.roll(48)];
      if (kind < 2) return this.spawnCharmWithoutPush(x, y);
      if (kind === 2)
        return this.createWithoutPush(FoCode.monster_fortress, x, y, {
          param: {
            status: 0,
            startCooltime: 60,
            startDate: new Date(this.game.now() - DAY).toISOString(),
            wave: 0,
            maxWave: 5,
            waveInterval: 10,
          },
        });
      return kind < 25 ? this.spawnResourceFieldWithoutPush(x, y) : this.spawnMonsterWithoutPush(x, y);
    });
  }
  spawnCharmWithoutPush(x, y) {
    const { grade, code } = this.pickUniformly(CHARMS);
    return this.createWithoutPush(20500100 + grade, x, y, { level: grade, param: { charmCode: code } });
  }
  spawnResourceFieldWithoutPush(x, y) {
    const row = this.roll(8)
      ? this.pickUniformly(rowsOfLevels(FIELDS, 1, 10))
      : this.pickUniformly(rowsOfLevels(TREASURES, 1, 5));
    return this.createWithoutPush(row.code, x, y, {
      level: row.level,
      param: { value: this.roll(4) ? row.production : Math.ceil((row.production * (1 + this.roll(9))) / 10) },
    });
  }
  // Near the centre, where new players live, every other monster has level 1 or 2.
  monsterRows(x, y) {
    const isNear = Math.hypot(x - HEART, y - HEART) < 2 * PLOT;
    return rowsOfLevels(BEASTS, 1, isNear && (x + y) % 2 ? 2 : 12);
  }
  rareMonsterRows() {
    return rowsOfLevels(BOSSES, 1, 3);
  }
  // A random row of the monsters' table, sometimes a rare one. With `strength`, one that this strength can beat.
  pickMonsterRow(x, y, strength = Infinity) {
    const beasts = this.monsterRows(x, y);
    const isWeakerThanAttacker = ({ hp }) => hp < strength;
    const rare = this.roll(12) ? [] : this.rareMonsterRows().filter(isWeakerThanAttacker);
    const weak = rare.length ? rare : beasts.filter(isWeakerThanAttacker);
    return weak.length ? this.pickUniformly(weak) : beasts.reduce((a, b) => (b.hp < a.hp ? b : a));
  }
  spawnMonsterWithoutPush(x, y, row = this.pickMonsterRow(x, y)) {
    const param = monsterParam(row, this.roll(5) ? row.hp : Math.ceil(row.hp / 2));
    return this.createWithoutPush(row.code, x, y, { level: row.level, param });
  }

  // Reserves monsters near a player's castle for his quests and spawns missing ones. Neighbours leave them alone. With
  // a count of 0, all are released.
  reserveOrSpawnMonsters(player, { code, level } = {}, count = 0) {
    const [, x, y] = player.loc;
    const side = Array.from({ length: 2 * HUNT + 1 }, (_, i) => i - HUNT);
    const isWantedMonsterNearby = fo =>
      fo?.code === code &&
      fo.level === level &&
      Math.max(Math.abs(fo.loc[1] - x), Math.abs(fo.loc[2] - y)) <= HUNT;
    const randomOffset = () => this.roll(HUNT + 1) - HUNT / 2;
    for (const [fo, hunter] of this.questMonsters)
      if (hunter === player && !(count && isWantedMonsterNearby(fo))) this.questMonsters.delete(fo);
    let missing = count - [...this.questMonsters.values()].filter(hunter => hunter === player).length;
    if (missing <= 0) return;
    const sought = new Set(collect('neighbourTargets', this));
    for (const fo of side.flatMap(dx => side.map(dy => this.objectAt(x + dx, y + dy))))
      if (isWantedMonsterNearby(fo) && !this.questMonsters.has(fo) && !sought.has(fo)) {
        this.questMonsters.set(fo, player);
        missing--;
      }
    const { hp } = BEASTS.find(row => row.code === code && row.level === level);
    for (; missing > 0; missing--) {
      const loc = this.findPlace(x + randomOffset(), y + randomOffset(), code);
      const beast = { _id: `fo-${loc.join('-')}`, code, loc, level, param: { value: hp } };
      if (!isWantedMonsterNearby(beast)) return; // no place near enough
      this.questMonsters.set(this.upsert(beast), player);
    }
  }

  // --- castles
  allianceOwnerRecord({ _id, tag, flag }) {
    return {
      id: '',
      name: '',
      allianceId: _id,
      allianceTag: tag,
      allianceFlag: flag,
      worldId: this.world.id,
    };
  }
  // Peace shields have no effect in common worlds.
  hasActiveShield(person) {
    return Boolean(person.look.shield) && !this.world.continents;
  }
  ownerRecord(person) {
    const alliance = this.world.allianceOf(person);
    return {
      ...(alliance ? this.allianceOwnerRecord(alliance) : { allianceId: '', allianceTag: '' }),
      worldId: person.worldId,
      id: person._id,
      name: person.name,
      ...person.look,
      ...(this.world.continents && { shield: 0 }),
    };
  }
  castleRecord(person) {
    return {
      _id: `fo-${person._id}`,
      code: FoCode.kingdom,
      level: person.level,
      loc: person.loc,
      state: 1,
      param: {},
      fireType: person.fireType || person.wall?.fireType || 0,
      occupied: this.ownerRecord(person),
    };
  }

  // --- queries
  object(id) {
    return this.objects.get(id);
  }
  // Bonuses that objects on this map give to a person
  boosts(person) {
    return collect('landBoosts', this, person);
  }
  siegeOf({ _id }) {
    return this.sieges.get(_id);
  }
  // The council comes first.
  shrines() {
    return [...this.objects.values()]
      .filter(({ param }) => param.shrineCode)
      .sort((a, b) => a.param.shrineCode - b.param.shrineCode);
  }

  spawnOnceAndListObjects(zone) {
    if (!this.zones.has(zone)) this.zones.set(zone, new Set());
    const known = this.zones.get(zone);
    const isNew = !this.zonesSeen.has(zone);
    this.zonesSeen.set(zone, this.game.now());
    if (isNew) {
      const [left, bottom] = [(zone % this.row) * ZONE, Math.floor(zone / this.row) * ZONE];
      const near = Math.hypot(left + 16 - HEART, bottom + 16 - HEART) < 100;
      // Every fifth zone of the wilderness stays empty.
      const spawned =
        known.size < 40 && (near || zone % 5) ? this.spawnAreaWithoutPush(left, bottom, ZONE, 60) : [];
      // Objects that found a place only in a neighbouring zone, which others may be viewing
      for (const fo of spawned)
        if (this.zoneOf(fo.loc) !== zone) this.pushToViewers([fo.loc], '/field/object/update', { fo });
    }
    return { zone, objects: [...known] };
  }

  // Deletes zones of the wilderness that nobody has viewed for a day, to save memory. They are generated again later.
  unloadWildZones() {
    const needed = new Set(collect('marchTargets', this));
    const canUnload = object =>
      WILD.includes(Math.floor(object.code / 100000)) &&
      !object.occupied &&
      !this.questMonsters.has(object) &&
      !needed.has(object);
    for (const [number, time] of this.zonesSeen) {
      const objects = [...this.zones.get(number)];
      if (time > this.game.now() - DAY || !objects.every(canUnload)) continue;
      for (const object of objects) this.detach(object);
      this.zones.delete(number);
      this.zonesSeen.delete(number);
    }
  }

  // --- changes, which are pushed to viewers
  pushToViewers(places, event, data) {
    this.game.pushToZones(this.world.id, [...new Set(places.map(loc => this.zoneOf(loc)))], event, data);
  }

  // Adds an object, or updates and moves it. `how` is sent along: { teleport, summon, debuff_1, debuff_2 }
  upsert(object, how = {}) {
    const old = this.objects.get(object._id);
    if (old && !how.teleport && old.code === object.code && String(old.loc) === String(object.loc)) {
      this.pushToViewers([old.loc], '/field/object/update', { fo: Object.assign(old, object), ...how });
      return old;
    }
    const from = old && !how.teleport ? [old.loc] : [];
    if (old && how.teleport) this.detachAndPushRemoval(old, true);
    else if (old) this.detach(old);
    const stands = this.addWithoutPush(Object.assign(old || {}, object));
    this.pushToViewers([...from, stands.loc], '/field/object/update', { fo: stands, ...how });
    if (how.teleport) emit('castleMoved', stands, this);
    return stands;
  }
  detach(object) {
    this.releaseCells(object);
    this.objects.delete(object._id);
    this.zones.get(this.zoneOf(object.loc))?.delete(object);
  }
  remove(id, teleport = false) {
    const object = this.objects.get(id);
    if (!object) return;
    emit('objectRemoving', object, this);
    this.detachAndPushRemoval(object, teleport);
  }
  detachAndPushRemoval(object, teleport) {
    this.detach(object);
    this.questMonsters.delete(object);
    if (!teleport) this.sieges.delete(object._id);
    this.pushToViewers([object.loc], '/field/object/remove', { _id: object._id, teleport });
  }

  // --- marches of players and neighbours
  upsertMarch(march) {
    this.marches.set(march._id, march);
    this.pushToViewers(pointsAlongRoute(march), '/march/object/update', { mo: march });
    emit('marchesChanged', this);
  }
  marchesOf({ _id }) {
    return [...this.marches.values()].filter(({ kingdomId }) => kingdomId === _id);
  }
  removeMarch(march) {
    this.upsertMarch(Object.assign(march, { state: MarchState.finished }));
    this.marches.delete(march._id);
  }
  startAndListMarches(zones) {
    emit('zonesOpened', this, zones);
    return [...this.marches.values()].filter(march =>
      pointsAlongRoute(march).some(loc => zones.includes(this.zoneOf(loc))),
    );
  }
}

registerClass(Land);

module.exports = { Land, distance, shrineRecord, SIZE, ZONE };
