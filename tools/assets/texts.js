'use strict';
// Reads the client's texts from assets/text.
const fs = require('fs');
const path = require('path');

const folder = path.join(__dirname, '../../assets/text');

const LANGUAGE = /^[a-z]{2}(-[A-Z]{2})?$/; // other folders are for translators
const SERVER_AREAS = ['neighbours', 'pages']; // texts that only the server uses

const isLine = line => line && !line.startsWith('#');

// Returns { language: { area: lines } }.
function readTexts() {
  const all = {};
  for (const language of fs.readdirSync(folder).filter(name => LANGUAGE.test(name))) {
    all[language] = {};
    for (const file of fs.readdirSync(path.join(folder, language)))
      all[language][path.basename(file, '.txt')] = fs
        .readFileSync(path.join(folder, language, file), 'utf8')
        .split('\n')
        .filter(isLine);
  }
  for (const areas of Object.values(all)) for (const area of SERVER_AREAS) delete areas[area];
  return all;
}

module.exports = { readTexts };
