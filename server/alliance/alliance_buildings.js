'use strict';
// The buildings of alliances on the map: how they rise, help, burn and are mended.
const { AllianceBuildingStatus, FireType, TaskStatus } = require('../content/codes');
const { registerTimers } = require('../services/timers');
const { on, tell: spread } = require('../state/news');
const { columns } = require('../state/tables');
const { sow } = require('./alliance_fields');
const { kinds, kindOf, covers } = require('./building_kinds');

const BURNS = 1800; // seconds, a point of its life in each; mending takes as long

const date = time => new Date(time).toISOString();
const membersOf = (land, { param }) =>
  land.world.alliances.get(param.building.alliance._id)?.members.filter(({ isNeighbour }) => !isNeighbour) ||
  [];
const tell = (land, site, event) => {
  for (const member of membersOf(land, site)) {
    member.push(event, site.param);
    member.grown();
  }
};

// What the map and the lists know of a building that stands
function siteOf(world, alliance, { _id, code, loc }) {
  const info = kindOf(code);
  const { durability, number } = info;
  return {
    code,
    number,
    building: {
      _id,
      code,
      status: AllianceBuildingStatus.normal,
      durability,
      maxDurability: durability,
      loc,
      alliance: world.banner(alliance),
      power: 0,
    },
    info,
  };
}

// Those of an alliance that stand on its world's land
const buildingsOf = ({ land }, { _id }) =>
  [...land.objects.values()].filter(
    ({ param }) => param.building?.alliance?._id === _id && kindOf(param.code),
  );

// Gives a building a new state, and after so many seconds the next one of its `stages`, unless the building
// has changed by then.
function change(land, site, building, seconds, then, fireType = FireType.none) {
  const turn = (site.param.building.turn || 0) + 1;
  site.param = { ...site.param, building: { ...site.param.building, ...building, turn } };
  site.fireType = fireType;
  if (land.marshal) {
    // else it is only being made up
    land.put(site);
    tell(land, site, '/alliance/building/update');
  }
  if (then)
    land.game.schedule(
      land.game.now() + (seconds * 1000) / land.game.fast,
      'siteGoesOn',
      land,
      site,
      turn,
      then,
    );
}
registerTimers({
  siteGoesOn(land, site, turn, then) {
    if (land.object(site._id)?.param.building.turn === turn) stages[then](land, site);
  },
});

// The durability that the fire has left of a building
function lifeOf(
  { game },
  {
    param: {
      building: { status, durability, lastFireUpdated },
    },
  },
) {
  return status === AllianceBuildingStatus.in_fire
    ? Math.max(1, durability - Math.round(((game.now() - Date.parse(lastFireUpdated)) / 1000) * game.fast))
    : durability;
}

function mend(land, site) {
  const { maxDurability } = site.param.building;
  const left = lifeOf(land, site);
  change(
    land,
    site,
    { status: AllianceBuildingStatus.repair, durability: left, lastRepaired: date(land.game.now()) },
    maxDurability - left,
    'mended',
  );
}
const burn = (land, site, damage = 0) => {
  const { maxDurability } = site.param.building;
  change(
    land,
    site,
    {
      status: AllianceBuildingStatus.in_fire,
      durability: maxDurability - damage,
      lastFireUpdated: date(land.game.now()),
    },
    BURNS,
    'mend',
    FireType.small_fire,
  );
};

// What an alliance's finished buildings give to a member who lives on their land, also while they burn
function boosts({ objects }, { allianceId, loc: [, x, y] }) {
  const helps = site => {
    const { building } = site.param;
    return (
      building?.alliance?._id === allianceId &&
      building.status !== AllianceBuildingStatus.building &&
      covers(site, x, y)
    );
  };
  return [...objects.values()]
    .filter(helps)
    .flatMap(({ param: { info } }) => columns(info, 'buff_#', 'buff_type_#', 'buff_value_#'));
}

// Removes a building. Troops that held it go home.
function raze(land, site) {
  for (const march of land.marshal?.guards(site) || []) land.marshal.recall(march, 'march_too_late');
  land.remove(site._id);
  tell(land, site, '/alliance/build/destroyed');
  spread('marches', land); // whoever attacks it is no danger any more
}

// A building has lost a fight: that costs a twentieth of its durability, and the building burns. A
// building site can't burn.
function suffer(land, site) {
  const { status, maxDurability } = site.param.building;
  const left = lifeOf(land, site) - maxDurability / 20;
  if (status === AllianceBuildingStatus.building) return;
  if (left > 0) burn(land, site, maxDurability - left);
  else raze(land, site);
}

// `done`: the share of the building that stands already
function raise(land, site, done = 0) {
  const { time } = site.param.info;
  const { game } = land;
  const start = game.now() - (done * time * 1000) / game.fast;
  const buildTask = {
    _id: game.newId('task'),
    allianceId: site.param.building.alliance._id,
    code: site.code,
    status: TaskStatus.run,
    started: date(start),
    expectedEnded: date(start + (time * 1000) / game.fast),
    time: Math.ceil(time / game.fast),
  };
  change(land, site, { status: AllianceBuildingStatus.building, buildTask }, time * (1 - done), 'built');
}

const stages = {
  mend,
  mended: (land, site) =>
    change(land, site, {
      status: AllianceBuildingStatus.normal,
      durability: site.param.building.maxDurability,
    }),
  built(land, site) {
    change(land, site, { status: AllianceBuildingStatus.normal, buildTask: undefined });
    for (const march of land.marshal.guards(site)) land.marshal.tell(march); // now they guard it
    tell(land, site, '/alliance/build/finish');
    sow(land, site);
  },
};

// An alliance's village in a new world. Enemies came while every third one grew.
function buildVillage(land, alliance, { left, bottom, side }, number) {
  const any = () => land.roll(side);
  const [home, tower] = kinds;
  const isAttacked = number % 3 === 1;
  const all = land.roll(3) ? kinds : [home];
  (isAttacked ? [home, tower] : all).forEach(({ code }, i) => {
    const middle = i ? [any(), any()] : [5, 5];
    const object = land.build(code, left + middle[0], bottom + middle[1], {
      occupied: land.banner(alliance),
    });
    object.param = siteOf(land.world, alliance, object);
    if (isAttacked) i ? raise(land, object, 0.4) : burn(land, object, 18000);
    else sow(land, object);
  });
  for (const member of alliance.members)
    if (member.isNeighbour) land.settle(member, left + any(), bottom + any());
}

on({
  village: buildVillage,
  landBoosts: boosts,
  dissolved({ _id }, { ground }) {
    for (const fo of ground ? [...ground.objects.values()] : [])
      if (fo.param.building?.alliance?._id === _id) raze(ground, fo);
  },
});

// For tests: everything that can happen to an alliance's village. Its main building burns, its tower is
// being built, and it has no field.
function trouble(land, alliance) {
  const [home, tower, field] = kinds.map(({ code }) =>
    [...land.objects.values()].find(
      ({ code: other, param }) => other === code && param.building.alliance._id === alliance._id,
    ),
  );
  const rebuild = ({ code }) => {
    const site = land.build(code, ...alliance.members[0].loc.slice(1), { occupied: land.banner(alliance) });
    site.param = siteOf(land.world, alliance, site);
    return site;
  };
  if (field) land.remove(field._id);
  burn(land, home || rebuild(kinds[0]), 18000);
  raise(land, tower || rebuild(kinds[1]), 0.4);
}

module.exports = { siteOf, buildingsOf, raise, burn, raze, suffer, lifeOf, trouble, tell };
