'use strict';
// Reads assets/text. A text file has a line "key = text" for each text; \n is a line break, # starts a comment.
const fs = require('fs');
const path = require('path');

const root = path.join(__dirname, '../../assets/text');
const LANGUAGE = /^[a-z]{2}(-[A-Z]{2})?$/; // other folders aren't languages

function readTextPairs(file) {
  return fs
    .readFileSync(file, 'utf8')
    .split('\n')
    .filter(line => line && !line.startsWith('#'))
    .map(line => {
      const at = line.indexOf(' = ');
      if (at < 1) throw new Error(`${path.basename(file)}: no text in "${line}"`);
      return [line.slice(0, at), line.slice(at + 3)];
    });
}

const fileNamesIn = folder => (fs.existsSync(folder) ? fs.readdirSync(folder).sort() : []);

exports.languages = () => fileNamesIn(root).filter(name => LANGUAGE.test(name));

// The texts of a language by area: { kingdom: [[key, text], ...] }
exports.textsIn = language =>
  Object.fromEntries(
    fileNamesIn(path.join(root, language)).map(file => [
      path.basename(file, '.txt'),
      readTextPairs(path.join(root, language, file)),
    ]),
  );
exports.texts = () =>
  Object.fromEntries(exports.languages().map(language => [language, exports.textsIn(language)]));

// The phrases of neighbours
exports.phrasesIn = language => {
  const file = path.join(root, language, 'neighbours.txt');
  return fs.existsSync(file) ? readTextPairs(file) : [];
};

let known;
// The English text of a key, which table rows use as their name
exports.english = key => {
  known ||= new Map(Object.values(exports.textsIn('en')).flat());
  if (!known.has(key)) throw new Error(`assets/text/en has no text ${key}`);
  return known.get(key);
};
