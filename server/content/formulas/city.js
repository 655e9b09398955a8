'use strict';
// The levels of each building, the places of the city, and the watchtower's search.
const { AbilityType, BuildingCode, ResourceCode } = require('../codes');
const { read } = require('../table');
const { english } = require('../texts');
const { abilities, needs, nice, curve, range, round } = require('../rows');

const city = read('city');
const cost = curve(city.cost);
const time = curve(city.time);
const power = curve(city.power);
const output = curve(city.output);

// The value of an effect at a level, as [type, value]
function effectTypeAndValue(
  { start = 0, each, more_at, times, power: exponent, output: share, ...unknown },
  level,
) {
  const [wrong] = Object.keys(unknown);
  if (wrong) throw new Error(`tables/city.js, effects: an effect can't grow by "${wrong}"`);
  if (share) return [AbilityType.plus, nice(output(level) * share)];
  if (more_at) return [AbilityType.plus, start + more_at.filter(at => at <= level).length];
  if (times) return [AbilityType.plus, nice(start + times * level ** exponent)];
  if (typeof each === 'number') return [AbilityType.plus, start + each * level];
  return [AbilityType.multi, round((level * parseFloat(each)) / 100)];
}
const effectsOf = (code, level) =>
  city.effects
    .filter(({ building }) => building === code)
    .map(({ ability, grows }) => [ability, ...effectTypeAndValue(grows, level)]);

// The buildings, and their levels, that the next level of a building requires
function requiredBuildings(code, level) {
  if (level === 1) return [];
  if (code !== BuildingCode.castle) return [BuildingCode.castle, level];
  if (level === 2) return [BuildingCode.farm, 1];
  if (level === 3) return [BuildingCode.barrack, 2];
  const { building } = city.partners[level % city.partners.length];
  return [BuildingCode.wall, level - 1, building, level - 1];
}

// The first levels cost only resources that a new kingdom has, and little stone.
function levelCostColumns({ building, weight, food, wood, stone, gold }, level) {
  const stonePart = level < 3 ? 0 : level < 8 ? 0.6 : 1;
  const parts = [food, wood, stone * stonePart, level < 5 ? 0 : gold];
  const extra = city.extras.find(one => one.building === building && level > one.above);
  const things = extra ? [[extra.thing, (level - extra.above) * extra.amount]] : [];
  const resources = parts.map((part, i) => [ResourceCode.food + i, nice(cost(level) * weight * part)]);
  // Items that are required from the first level on are listed before the resources.
  return needs(extra?.above ? [...resources, ...things] : [...things, ...resources]);
}

const building = city.buildings.flatMap(one =>
  range(1, 30).map(level => {
    const code = one.building;
    const [building_1, building_level_1, building_2, building_level_2] = requiredBuildings(code, level);
    return {
      code,
      name: english(`building_${code}`),
      level,
      building_1: building_1 || 0,
      building_level_1: building_level_1 || 0,
      building_2: building_2 || 0,
      building_level_2: building_level_2 || 0,
      time: Math.max(2, nice(time(level) * one.weight)),
      power: nice(power(level) * one.weight),
      ...levelCostColumns(one, level),
      ...abilities(effectsOf(code, level)),
    };
  }),
);

exports.tables = {
  building,
  position: city.places.map(({ code, x, y, zone }) => ({ position_code: code, x, y, lockLevel: zone })),
  watchtower: city.searches.map(({ minutes, distance, watchtower }, i) => ({
    code: i + 1,
    time: minutes,
    distance,
    unlock: watchtower,
  })),
};
