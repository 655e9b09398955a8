'use strict';
// Requests about the king's rights: titles, gifts, skills and immigration.
const ruler = require('./ruler');

const reignOf = ({ world }) => world.reign;

module.exports = {
  '/shrine/title': ({ kingdom }) => ({ titles: reignOf(kingdom).titleList() }),
  '/shrine/title/change'({ kingdom, ask }) {
    ruler.appointTitle(kingdom, kingdom.world.findPersonInAnyWorld(ask.targetKingdomId), ask.code);
    return {};
  },

  '/shrine/bounty': ({ kingdom }) => ({ bounties: reignOf(kingdom).giftList() }),
  '/shrine/bounty/history': ({ kingdom, ask }) => ({ history: reignOf(kingdom).giftHistory(ask.code) }),
  '/shrine/bounty/give'({ kingdom, ask }) {
    ruler.giveGift(kingdom, kingdom.world.findPersonInAnyWorld(ask.targetKingdomId), ask.code);
    return { history: reignOf(kingdom).giftHistory(ask.code) };
  },

  '/shrine/skill': ({ kingdom }) => ({ skills: reignOf(kingdom).skillList() }),
  '/shrine/skill/use'({ kingdom, ask }) {
    ruler.payAndUseKingSkill(kingdom, ask.code);
    return {};
  },

  '/shrine/getLimitPower': ({ kingdom }) => ({ limitPowerCode: reignOf(kingdom).limit }),
  '/shrine/setLimitPower'({ kingdom, ask }) {
    ruler.setImmigrantPowerLimit(kingdom, ask.limitPowerCode);
    return { limitPowerCode: reignOf(kingdom).limit };
  },
};
