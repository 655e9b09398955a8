'use strict';
// Ids of kingdoms and of what is new have 24 characters.
module.exports = (kind, number) => kind + String(number).padStart(24 - kind.length, '0');
