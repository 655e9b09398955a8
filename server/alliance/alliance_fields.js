'use strict';
// What an alliance's own fields bring forth, for its members alone.
const { isShared } = require('../state/map_codes');
const { later } = require('../services/timers');
const { on } = require('../state/news');
const { tables } = require('../state/tables');
const { STATUS, FIELD } = require('./building_kinds');

const SHARED = [20100107, 20100108, 20100109, 20100110]; // what alliances store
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
  const isRising = site.param.building?.status === STATUS.building;
  if (site.code !== FIELD || isRising || site.ripe > game.now()) return;
  const stands = land.object(site._id) === site; // else another one may stand by now, with a crop of its own
  const isOld = ({ code, occupied, expired }) =>
    isShared({ code }) &&
    occupied.allianceId === site.occupied.allianceId &&
    (stands || Date.parse(expired) <= game.now());
  for (const field of [...land.objects.values()].filter(isOld)) {
    const gatherers = marshal?.find(field.occupied.moId);
    if (gatherers) marshal.recall(gatherers);
    land.remove(field._id);
  }
  if (!stands) return;
  site.ripe = Date.parse(share(land, site).expired);
  game.at(site.ripe, 'fieldRipens', land, site);
}

later({ fieldRipens: sow });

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
