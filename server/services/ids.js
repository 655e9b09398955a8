'use strict';
// Ids have 24 characters: a kind and a number.
const idOf = (kind, number) => kind + String(number).padStart(24 - kind.length, '0');
// The number in an object's id, used as a seed
idOf.numberIn = ({ _id }) => Number(_id.slice(-13));

module.exports = idOf;
