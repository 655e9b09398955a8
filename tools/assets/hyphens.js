'use strict';
// Marks, invisibly, where long German words may be split. The game does so only where a word finds no
// room in a line.
const fs = require('fs');
const store = require('./store');

const SOFT = '\u00ad';
const LONG = 8; // letters
const SHORTEST = 3; // of a word's beginning or end
// Looks, names of values and addresses are no words.
const WORDS = /<[^>]*>|\{\w*\}|\S*:\/\/\S*|\p{L}{8,}/gu;

function split(word, hyphenate) {
  let letters = 0;
  return hyphenate(word, { hyphenChar: SOFT, minWordLength: LONG })
    .split(SOFT)
    .map(part => {
      const isEdge = letters < SHORTEST || word.length - letters < SHORTEST;
      letters += part.length;
      return (isEdge ? '' : SOFT) + part;
    })
    .join('');
}

function hyphenated(lines) {
  const { hyphenateSync } = require('hyphen/de-1996');
  const known = new Map();
  const once = word => known.get(word) || known.set(word, split(word, hyphenateSync)).get(word);
  const marked = text => text.replace(WORDS, word => (/^\p{L}+$/u.test(word) ? once(word) : word));
  return lines.replace(/(?<= = ).*/g, marked);
}

// Takes lines `key = text`. What was marked once is remembered.
function hyphenate(lines, language) {
  if (language !== 'de') return lines;
  const key = store.hash('hyphens', fs.readFileSync(__filename), lines);
  if (!store.has(key)) store.write(key, hyphenated(lines));
  return store.read(key).toString();
}

module.exports = { hyphenate };
