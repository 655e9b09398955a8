'use strict';
// The alliance's research, buildings and shop. Members give to the research, and earn points for it
// that they spend in the shop; leaders build and fill the shelves.
const { refuse } = require('../services/refuse');
const { on } = require('../state/news');
const { tables, needs, abilities } = require('../state/tables');
const { shrineOf } = require('../state/land');
const { hallsOf, GOODS, STATE } = require('./alliance_research');
const { STATE: MARCH } = require('../state/map_codes');
const sites = require('./alliance_buildings');
const { LEADER, own, leads, tellMembers } = require('../state/membership');

const MINUTE = 60 * 1000;
const DAY = 24 * 60 * MINUTE;
const DOT = 8;
const [MOST, EVERY] = [20, 20 * MINUTE]; // gifts that a member has, and the time for one more
const [CRYSTALS, DEAREST] = [10, 100]; // for the first gift of a day and the tenth
const LUCK = [
  [2, 4],
  [10, 3],
  [30, 2],
  [100, 1],
]; // so many in a hundred are worth rp_4, or rp_3
const [EARNED, SUPPLIES] = [5, 10]; // for each point: to the giver, and to the alliance
const FOOD = 10100001;
const LAND = 2048;

const hallsFor = kingdom => hallsOf(own(kingdom), kingdom.game);
const date = time => new Date(time).toISOString();

// --- gifts to the research

function giftsOf(kingdom) {
  const now = kingdom.game.now();
  const day = Math.floor(now / DAY);
  const gifts = (kingdom.gifts ||= { left: MOST, since: now, day, today: 0, bought: 0 });
  const more = Math.floor((now - gifts.since) / EVERY);
  Object.assign(gifts, { left: Math.min(MOST, gifts.left + more), since: gifts.since + more * EVERY });
  if (gifts.day !== day) Object.assign(gifts, { day, today: 0, bought: 0 });
  kingdom.showDot(DOT, gifts.left);
  return gifts;
}
const shownGifts = ({ left, since, today }) => ({
  numDonation: left,
  lastDonationCheckTime: date(since),
  todayRP: today,
});
const crystalsFor = ({ bought }) => Math.min(DEAREST, CRYSTALS * (bought + 1));

function earn(kingdom, deltaAP) {
  kingdom.alliancePoint += deltaAP;
  kingdom.push('/ap/update', { deltaAP, afterAP: kingdom.alliancePoint });
}

// As many gifts as the way allows, but no more than the research still needs
function donate(kingdom, code, { most, pay }) {
  const halls = hallsFor(kingdom);
  const gifts = giftsOf(kingdom);
  const row = halls.next(code);
  const state = halls.state(code);
  if (state === STATE.running) throw refuse('full_research');
  if (state !== STATE.open) throw refuse(row ? 'not_enough_condition' : 'max_level');
  const missing = Math.max(1, row.need_rp - halls.have(code).point);
  let [count, gainRP] = [0, 0];
  for (; count < most(gifts) && gainRP < missing; count++) {
    const chance = Math.random() * 100;
    gainRP += row[`rp_${LUCK.find(([below]) => chance < below)[1]}`];
  }
  pay(kingdom, needs(row), gifts, count);
  halls.add(code, gainRP);
  halls.supplies += gainRP * SUPPLIES;
  halls.grow(gainRP);
  gifts.today += gainRP;
  earn(kingdom, gainRP * EARNED);
  kingdom.did('donation', gainRP);
  return { allianceResearch: halls.have(code), gainRP, crystal: crystalsFor(gifts) };
}

// --- ways to give

function give(kingdom, price, gifts, count) {
  if (count < 1) throw refuse('no_donation');
  const wanted = kingdom.resources.map(
    (_, i) => (price.find(([code]) => code === FOOD + i) || [0, 0])[1] * count,
  );
  if (wanted.some((amount, i) => amount > kingdom.resources[i]))
    throw refuse('insufficient_resources', { insufficientResources: wanted });
  wanted.forEach((amount, i) => amount && kingdom.give(FOOD + i, -amount));
  gifts.left -= count;
  kingdom.showDot(DOT, gifts.left);
}
function buy(kingdom, price, gifts) {
  kingdom.spend(crystalsFor(gifts));
  gifts.bought++;
}
const ONE = { most: ({ left }) => Math.min(1, left), pay: give };
const ALL = { most: ({ left }) => left, pay: give };
const BOUGHT = { most: () => 1, pay: buy };

// --- the shop

const priced = code => {
  const row = GOODS.find(item => item.code === code);
  if (!row) throw refuse('cant_find');
  return row;
};

// --- buildings

const siteList = ({ world }, { _id }) =>
  [...world.land.objects.values()].filter(
    ({ param }) => param.building?.alliance?._id === _id && sites.kindOf(param.code),
  );

function placeFor(kingdom, code, loc) {
  const [world, x, y] = loc;
  if (world !== kingdom.worldId || x >= LAND || y >= LAND || !kingdom.world.land.isFree(x, y, code))
    throw refuse('cant_build');
  return loc;
}

// Who holds a building: the leader first, then the others who stand there, then friends on their way
function garrison({ world: { land } }, site) {
  const { marshal } = land;
  const leads = mo => Boolean(marshal.order(mo).leads);
  return marshal
    .guards(site)
    .map(mo => ({
      kingdomId: mo.kingdomId,
      moId: mo._id,
      mo,
      troops: mo.troops,
      status: mo.state === MARCH.working ? 1 : 3,
    }))
    .sort((a, b) => leads(b.mo) - leads(a.mo) || a.status - b.status);
}

// The march with this id that holds a building of the alliance, or a shrine
function guard(kingdom, moId) {
  const marshal = kingdom.marshalOf(moId);
  const march = marshal?.find(moId);
  const site = march && marshal.order(march)?.target;
  const siege = site && marshal.land.siege(site);
  const isOurs = site && (siege ? siege.isHeldBy(kingdom) : siteList(kingdom, own(kingdom)).includes(site));
  if (!isOurs || !marshal.guards(site).includes(march)) throw refuse('cant_find');
  return { march, site, siege, marshal };
}

on({ record: ({ gifts }) => ({ todayRP: gifts?.today || 0 }) });

module.exports = {
  remind: giftsOf,

  '/alliance/research/list'({ kingdom }) {
    const halls = hallsFor(kingdom);
    return {
      researches: [...halls.researches.values()],
      recommendResearch: halls.favourite,
      task: halls.shownTask(),
      ...shownGifts(giftsOf(kingdom)),
    };
  },
  '/alliance/research/info'({ kingdom, ask: { researchCode: code } }) {
    const halls = hallsFor(kingdom);
    const gifts = giftsOf(kingdom);
    const { level, point } = halls.have(code);
    const row =
      halls.next(code) || tables.alliance_research.find(one => one.code === code && one.level === level);
    if (!row) throw refuse('cant_find');
    return {
      status: halls.state(code),
      level: level + 1,
      point,
      recommend: halls.favourite === code,
      task: halls.shownTask(),
      crystal: crystalsFor(gifts),
      ...shownGifts(gifts),
      needs: {
        items: needs(row).map(([item, amount]) => ({ code: item, amount })),
        pre: halls.before(row).map(([other, least]) => ({ code: other, level: least })),
        rp: row.need_rp,
        time: row.time,
        buildings: [],
      },
      abilities: abilities(row).map(([ability, type, value]) => ({ code: ability, type, value })),
    };
  },
  '/alliance/research/donate': ({ kingdom, ask }) =>
    donate(kingdom, ask.code, ask.method === 1 ? BOUGHT : ONE),
  '/alliance/research/donateAll': ({ kingdom, ask }) => donate(kingdom, ask.code, ALL),
  '/alliance/research/recommend'({ kingdom, ask }) {
    const halls = hallsOf(leads(kingdom), kingdom.game);
    if (!halls.next(ask.researchCode)) throw refuse('max_level');
    halls.favourite = ask.researchCode;
    return {};
  },

  '/alliance/shop/list': ({ kingdom }) => ({
    allianceShopItems: [...hallsFor(kingdom).shelf]
      .map(([code, amount]) => ({ ...priced(code), code, amount }))
      .map(({ code, amount, ap_1, ap_2 }) => ({ code, amount, ap_1, ap_2 })),
    alliancePoint: kingdom.alliancePoint,
  }),
  '/alliance/shop/buy'({ kingdom, ask: { code, amount } }) {
    const { shelf } = hallsFor(kingdom);
    const { ap_2: price } = priced(code);
    const left = (shelf.get(code) || 0) - amount;
    if (left < 0) throw refuse(shelf.has(code) ? 'few_left' : 'sold_out');
    if (price * amount > kingdom.alliancePoint) throw refuse('not_enough_ap');
    earn(kingdom, -price * amount);
    left ? shelf.set(code, left) : shelf.delete(code);
    kingdom.give(code, amount);
    tellMembers(own(kingdom), '/alliance/shop/update', {}, kingdom);
    return {};
  },
  '/alliance/shop/supply/list': ({ kingdom }) => ({
    items: GOODS.map(({ code, ap_1, ap_2 }) => ({ code, amount: -1, ap_1, ap_2 })),
    ap: hallsOf(leads(kingdom), kingdom.game).supplies,
  }),
  '/alliance/shop/supply'({ kingdom, ask: { code, amount } }) {
    const halls = hallsOf(leads(kingdom), kingdom.game);
    const { ap_1: price } = priced(code);
    if (price * amount > halls.supplies) throw refuse('not_enough_ap');
    halls.supplies -= price * amount;
    halls.shelf.set(code, (halls.shelf.get(code) || 0) + amount);
    tellMembers(own(kingdom), '/alliance/shop/update', {}, kingdom);
    return {};
  },

  // The land that the alliance holds: around its shrines and its buildings
  '/alliance/shrine/list'({ kingdom }) {
    const { _id } = own(kingdom);
    const bonus = (row, kind) =>
      [1, 2, 3]
        .filter(i => row[`${kind}_${i}`])
        .map(i => [row[`${kind}_${i}`], row[`${kind}_type_${i}`], row[`${kind}_value_${i}`]]);
    return {
      shrines: kingdom.world.land
        .shrines()
        .filter(({ param }) => param.siege?._id === _id)
        .map(shrineOf)
        .map(shrine => {
          const row = tables.shrine.find(({ code }) => code === shrine.code);
          return { ...shrine, siegeBonus: bonus(row, 'ability'), territoryBonus: bonus(row, 'buff') };
        }),
    };
  },
  '/alliance/building/list'({ kingdom }) {
    const alliance = own(kingdom);
    const stand = siteList(kingdom, alliance);
    return {
      buildings: sites.kinds.map(
        info =>
          stand.find(({ code }) => code === info.code)?.param || {
            code: info.code,
            number: info.number,
            building: null,
            info,
          },
      ),
      alliance_resources: hallsFor(kingdom).store,
    };
  },
  '/field/building/info'({ kingdom, ask, game }) {
    const site = game.findObject(ask.foId);
    if (site?.param.info && !sites.kindOf(site.code)) return { building: site.param }; // on a battlefield
    if (!site || !sites.kindOf(site.code)) throw refuse('not_exist_fo');
    return {
      building: {
        ...site.param,
        building: { ...site.param.building, durability: sites.lifeOf(kingdom.world.land, site) },
      },
    };
  },
  '/field/building/supports'({ kingdom, ask }) {
    const siege = [kingdom.land, kingdom.world.land].map(({ sieges }) => sieges.get(ask.foId)).find(Boolean);
    if (siege?.isHeldBy(kingdom))
      return { memberLevel: kingdom.rank, troops: siege.garrison(), maxTroops: siege.rules.room };
    const alliance = own(kingdom);
    const site = siteList(kingdom, alliance).find(({ _id }) => _id === ask.foId);
    if (!site) throw refuse('not_exist_fo');
    kingdom.world.land.marshal.callGuards(site);
    return { memberLevel: kingdom.rank, troops: garrison(kingdom, site), maxTroops: site.param.info.troops };
  },
  '/alliance/shrine/support/setleader'({ kingdom, ask }) {
    leads(kingdom);
    const { march, site, siege, marshal } = guard(kingdom, ask.moId);
    if (siege) siege.leader = march;
    else for (const mo of marshal.guards(site)) marshal.order(mo).leads = mo === march;
    return {};
  },
  '/alliance/shrine/support/return'({ kingdom, ask }) {
    const { march, marshal } = guard(kingdom, ask.moId);
    if (march.kingdomId !== kingdom._id) {
      leads(kingdom);
      marshal.explain(march, 'march_home_sent', kingdom);
    }
    marshal.recall(march);
    return {};
  },
  '/alliance/building/build'({ kingdom, ask }) {
    const alliance = leads(kingdom);
    const { land } = kingdom.world;
    const halls = hallsFor(kingdom);
    const info = sites.kindOf(ask.code);
    if (!info) throw refuse('cant_build');
    if (siteList(kingdom, alliance).some(({ code }) => code === info.code)) throw refuse('has_building');
    const loc = placeFor(kingdom, info.code, ask.loc);
    const price = halls.store.map((_, i) => (needs(info).find(([code]) => code === FOOD + i) || [0, 0])[1]);
    if (halls.store.some((amount, i) => amount < price[i])) throw refuse('poor_alliance');
    halls.store = halls.store.map((amount, i) => amount - price[i]);
    const site = {
      _id: kingdom.game.newId('site'),
      code: info.code,
      level: 1,
      loc,
      occupied: land.banner(alliance),
    };
    site.param = sites.siteOf(kingdom.world, alliance, site);
    sites.raise(land, land.add(site));
    sites.tell(land, site, '/alliance/build/start');
    return {};
  },
  '/alliance/building/destroy'({ kingdom, ask }) {
    const site = siteList(kingdom, leads(kingdom, LEADER)).find(({ _id }) => _id === ask.buildingId);
    if (!site) throw refuse('cant_find');
    sites.raze(kingdom.world.land, site);
    return {};
  },
};
