'use strict';
// Ids of kingdoms and of what is new have 24 characters.
const idOf = (kind, number) => kind + String(number).padStart(24 - kind.length, '0');
// The number of whoever or whatever has this id. Dice fall by it.
idOf.numberIn = ({ _id }) => Number(_id.slice(-13));

module.exports = idOf;
