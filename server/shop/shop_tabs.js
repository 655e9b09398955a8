'use strict';
// Lists of packages for the tabs of the shop.
const { PkgCode, PkgType } = require('../content/codes');
const { offers } = require('../content/formulas/shop');
const { refuse } = require('../services/refuse');
const { chooseHuntPackage } = require('../quest/treasure_hunt');
const {
  packagesByCode,
  remainingPurchases,
  packageRecord,
  isInSalePeriod,
  updateDots,
} = require('./packages');
const { deliverAbandonedPurchases } = require('./purchases');

const TABS = [
  PkgType.limited,
  PkgType.daily,
  PkgType.subscription,
  PkgType.growth,
  PkgType.today,
  PkgType.vip,
  PkgType._event,
  PkgType.crystal,
  PkgType.premium,
  PkgType.blueCrystal,
];

const packagesOnSale = (kingdom, type) =>
  offers
    .filter(
      sold =>
        sold.type === type &&
        isInSalePeriod(kingdom, sold) &&
        (type !== PkgType.popup || remainingPurchases(kingdom, sold)),
    )
    .map(sold => packageRecord(kingdom, sold));

module.exports = {
  '/pkg/type/list': () => ({ pkgTypes: TABS.map(pkgType => ({ pkgType })) }),

  '/pkg/recommend'({ kingdom }) {
    updateDots(kingdom);
    return { recommends: [packageRecord(kingdom, packagesByCode.get(PkgCode.crystal_30days))] };
  },

  '/pkg/list'({ kingdom, ask, game, path }) {
    if (!offers.some(({ type }) => type === ask.pkgType)) game.refuseMissingRule(`${path} ${ask.pkgType}`);
    deliverAbandonedPurchases(kingdom);
    return {
      pkgs:
        ask.pkgType === 8
          ? [chooseHuntPackage(kingdom), ...packagesOnSale(kingdom, 8).reverse()]
          : packagesOnSale(kingdom, ask.pkgType),
    };
  },

  '/pkg/remains'({ ask }) {
    if (!packagesByCode.has(ask.pkgCode)) throw refuse('no_package');
    return { pkgCode: ask.pkgCode, totalInventory: 1000, salesAvail: 250 };
  },
};
