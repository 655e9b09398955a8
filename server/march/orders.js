'use strict';
// A march is the record that clients get. Its order holds what only the server needs:
//
//   person, target     the owner of the troops, and the map object that they march to
//   foe                name of the person who held the target when the march started
//   way                seconds of the way home
//   work               seconds at the target, if that is fixed
//   nextAction, turn   the stage action that follows this stage (march_control.js), and the number of the stage
//   paid               action points and items that were spent, see failed_marches.js
//   spoils             loot that the troops bring home, as [code, amount]
//   host               the person whose castle they support
//   rally              the leader's march of the rally that they have joined
//   members, coming    of a rally: the marches that have joined, and those on their way to the leader
//   message, most      of a rally: the leader's message, and the maximal number of troops
//
// gathering.js and fights.js add members of their own.
// The members of a march itself are described in state/march.js.
const orderWithDefaults = order => ({ ...order, foe: order.target.occupied?.name, spoils: [], turn: 0 });

module.exports = { orderWithDefaults };
