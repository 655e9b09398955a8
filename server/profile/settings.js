'use strict';
// Settings for the notifications of the client.

module.exports = {
  '/kingdom/option/get': ({ kingdom }) => ({
    option: (kingdom.option ||= { push: 1, push_war: 1, gift: 1 }),
  }),
  '/kingdom/option/set'({ kingdom, ask: { push, push_war, gift } }) {
    kingdom.option = { push: Number(push), push_war: Number(push_war), gift: Number(gift) };
    return {};
  },
};
