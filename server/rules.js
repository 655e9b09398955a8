'use strict';
// What the server does for each request: a function under the request's path, in any file of these folders.
const fs = require('fs');
const path = require('path');

// The lower ones first: they hear news first, too.
const FEATURES = [
  'social',
  'profile',
  'chain',
  'quest',
  'kingdom',
  'alliance',
  'march',
  'contest',
  'field',
  'shop',
  'tutorial',
  'puzzle',
];

const rules = new Map();
for (const feature of FEATURES)
  for (const file of fs.readdirSync(path.join(__dirname, feature)))
    for (const [name, rule] of Object.entries(require(path.join(__dirname, feature, file)))) {
      if (!name.startsWith('/')) continue;
      if (rules.has(name)) throw new Error(`two rules for ${name}`);
      rules.set(name, rule);
    }

module.exports = rules;
