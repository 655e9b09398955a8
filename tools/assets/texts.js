'use strict';
// The texts of assets/text that the game reads.
const fs = require('fs');
const path = require('path');

const folder = path.join(__dirname, '../../assets/text');

const LANGUAGE = /^[a-z]{2}(-[A-Z]{2})?$/; // other folders are for whoever writes the texts
const SERVERS = ['neighbours', 'pages']; // what only the server says

const isLine = line => line && !line.startsWith('#');

// Gives { language: { area: lines } }.
function texts() {
  const all = {};
  for (const language of fs.readdirSync(folder).filter(name => LANGUAGE.test(name))) {
    all[language] = {};
    for (const file of fs.readdirSync(path.join(folder, language)))
      all[language][path.basename(file, '.txt')] = fs
        .readFileSync(path.join(folder, language, file), 'utf8')
        .split('\n')
        .filter(isLine);
  }
  for (const areas of Object.values(all)) for (const area of SERVERS) delete areas[area];
  return all;
}

module.exports = { texts };
