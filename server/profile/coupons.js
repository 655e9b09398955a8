'use strict';
// Coupon codes, which each player can use once.
const { ResourceCode, ItemCode } = require('../content/codes');
const { refuse } = require('../services/refuse');
const { itemList } = require('../social/mail_parts');

const COUPONS = {
  WELCOME: [
    [ResourceCode.crystal, 100],
    [ItemCode.hourglass_5m, 5],
    [ItemCode.pages_notebook, 2],
  ],
};

module.exports = {
  '/kingdom/coupon/claim'({ kingdom, ask }) {
    const coupon = ask.coupon.trim().toUpperCase();
    const used = (kingdom.coupons ||= new Set());
    if (!Object.hasOwn(COUPONS, coupon)) throw refuse('invalid_coupon');
    if (used.has(coupon)) throw refuse('used_coupon');
    used.add(coupon);
    for (const [code, amount] of COUPONS[coupon]) kingdom.give(code, amount);
    return { gainItems: itemList(COUPONS[coupon]) };
  },
};
