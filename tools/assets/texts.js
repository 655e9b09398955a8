'use strict';
// The texts of assets/text, joined by the names of coded things (buildings, items, ...), which stand
// beside their data in the content folder.
const fs = require('fs');
const path = require('path');

const folder = path.join(__dirname, '../../assets/text');

const LANGUAGE = /^[a-z]{2}(-[A-Z]{2})?$/; // other folders are for whoever writes the texts
const SERVERS = ['neighbours', 'pages']; // what only the server says

const isLine = line => line && !line.startsWith('#');
const keyOf = line => line.slice(0, line.indexOf(' = '));

// Gives { language: { area: lines } }.
function texts(content) {
  const all = {};
  for (const language of fs.readdirSync(folder).filter(name => LANGUAGE.test(name))) {
    all[language] = {};
    for (const file of fs.readdirSync(path.join(folder, language)))
      all[language][path.basename(file, '.txt')] = fs
        .readFileSync(path.join(folder, language, file), 'utf8')
        .split('\n')
        .filter(isLine);
  }
  for (const [area, list] of Object.entries(
    content ? require(path.resolve(content, 'content.js')).texts().en : {},
  )) {
    const lines = (all.en[area] ||= []);
    const known = new Set(lines.map(keyOf));
    lines.push(...list.filter(([key]) => !known.has(key)).map(([key, text]) => `${key} = ${text}`));
  }
  for (const areas of Object.values(all)) for (const area of SERVERS) delete areas[area];
  return all;
}

module.exports = { texts };
