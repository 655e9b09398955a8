'use strict';
// Resource fields that only the members of one alliance can gather. They grow next to its third kind of
// building.
const { FoCode, AllianceBuildingStatus } = require('../content/codes');
const { isAllianceResource } = require('../state/map_codes');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/events');
const { tables } = require('../state/tables');
const { isoDate } = require('../services/dates');

const RESOURCE_FIELDS = [
  FoCode.alliance_food,
  FoCode.alliance_wood,
  FoCode.alliance_stone,
  FoCode.alliance_gold,
];
const MAX_LEVEL = 5;

// Puts a random resource field next to the alliance's building. It expires after some time.
function spawnFieldNear(land, { loc: [, x, y], occupied }) {
  const { game } = land;
  const kinds = tables.field_object.filter(
    ({ code, level }) => RESOURCE_FIELDS.includes(code) && level <= MAX_LEVEL,
  );
  const { code, level, production, duration } = land.pickUniformly(kinds);
  const loc = land.findPlace(x, y, code);
  const field = {
    _id: `fo-${loc.join('-')}`,
    code,
    loc,
    level,
    param: { value: production },
    occupied: { ...occupied },
    expired: isoDate(game.now() + (duration * 1000) / game.fast),
  };
  return land.marchControl ? land.upsert(field) : land.addWithoutPush(field);
}

// Replaces the expired resource field next to this building, and schedules the next replacement.
function keepFieldRenewed(land, building) {
  const { game, marchControl } = land;
  const isUnderConstruction = building.param.building?.status === AllianceBuildingStatus.building;
  if (building.code !== FoCode.alliance_building_3 || isUnderConstruction || building.ripe > game.now())
    return;
  // A rebuilt building has the same id and its own field, which stays.
  const exists = land.object(building._id) === building;
  const isResourceFieldOfSameAlliance = ({ code, occupied }) =>
    isAllianceResource({ code }) && occupied.allianceId === building.occupied.allianceId;
  for (const field of [...land.objects.values()].filter(isResourceFieldOfSameAlliance)) {
    if (!exists && Date.parse(field.expired) > game.now()) continue;
    const gatherers = marchControl?.findMarch(field.occupied.moId);
    if (gatherers) marchControl.recall(gatherers);
    land.remove(field._id);
  }
  if (!exists) return;
  building.ripe = Date.parse(spawnFieldNear(land, building).expired);
  game.schedule(building.ripe, 'renewAllianceField', land, building);
}

registerTimers({ renewAllianceField: keepFieldRenewed });

// Worlds saved by earlier versions have alliance buildings without fields, and expired fields that were
// never removed.
function replaceOrRemoveExpiredFields(land) {
  const isOver = ({ expired, occupied }) => Date.parse(expired) < land.game.now() && !occupied?.id;
  for (const object of [...land.objects.values()]) keepFieldRenewed(land, object);
  for (const object of [...land.objects.values()]) if (isOver(object)) land.detach(object);
}

on({ mapLoaded: replaceOrRemoveExpiredFields });

module.exports = { keepFieldRenewed };
