'use strict';
// Collects the rules from all files of these folders. A rule is an exported function whose name is the request's path.
const fs = require('fs');
const path = require('path');

// Lower modules first, since handlers of events run in the order in which their files are loaded.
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
