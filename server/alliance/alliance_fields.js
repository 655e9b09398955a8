'use strict';
// What an alliance's own fields bring forth, for its members alone.
const { FoCode, AllianceBuildingStatus } = require('../content/codes');
const { isAllianceResource } = require('../state/map_codes');
const { registerTimers } = require('../services/timers');
const { on } = require('../state/news');
const { tables } = require('../state/tables');

const SHARED = [FoCode.alliance_food, FoCode.alliance_wood, FoCode.alliance_stone, FoCode.alliance_gold]; // what alliances store
const HIGHEST = 5; // level of their fields

const date = time => new Date(time).toISOString();

// A field for the members of an alliance alone
function share(land, { loc: [, x, y], occupied }) {
  const { game } = land;
  const kinds = tables.field_object.filter(({ code, level }) => SHARED.includes(code) && level <= HIGHEST);
  const { code, level, production, duration } = land.pick(kinds);
  const loc = land.spot(x, y, code);
  const field = {
    _id: `fo-${loc.join('-')}`,
    code,
    loc,
    level,
    param: { value: production },
    occupied: { ...occupied },
    expired: date(game.now() + (duration * 1000) / game.fast),
  };
  return land.marshal ? land.put(field) : land.add(field);
}

// Beside such a field grows what members gather. After a day that makes room for new.
function sow(land, site) {
  const { game, marshal } = land;
  const isRising = site.param.building?.status === AllianceBuildingStatus.building;
  if (site.code !== FoCode.alliance_building_3 || isRising || site.ripe > game.now()) return;
  const stands = land.object(site._id) === site; // else another one may stand by now, with a crop of its own
  const isOld = ({ code, occupied, expired }) =>
    isAllianceResource({ code }) &&
    occupied.allianceId === site.occupied.allianceId &&
    (stands || Date.parse(expired) <= game.now());
  for (const field of [...land.objects.values()].filter(isOld)) {
    const gatherers = marshal?.find(field.occupied.moId);
    if (gatherers) marshal.recall(gatherers);
    land.remove(field._id);
  }
  if (!stands) return;
  site.ripe = Date.parse(share(land, site).expired);
  game.schedule(site.ripe, 'fieldRipens', land, site);
}

registerTimers({ fieldRipens: sow });

on({
  // In earlier worlds nothing grew beside an alliance's field, and what its members had elsewhere stayed for
  // ever.
  reopened(land) {
    const isOver = ({ expired, occupied }) => Date.parse(expired) < land.game.now() && !occupied?.id;
    for (const object of [...land.objects.values()]) sow(land, object);
    for (const object of [...land.objects.values()]) if (isOver(object)) land.take(object);
  },
});

module.exports = { sow };
