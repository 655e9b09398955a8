'use strict';
// Marks, invisibly, where long words may be split. The game does so only where a word finds no room in a
// line.
const fs = require('fs');
const store = require('./store');

// Languages with long words, and the patterns for them.
const PATTERNS = { de: 'de-1996', ru: 'ru', uk: 'uk', tr: 'tr', pt: 'pt' };
const SOFT = '\u00ad';
const LONG = 8; // letters
const SHORTEST = 3; // of a word's beginning or end
// Looks, names of values and addresses are no words.
const WORDS = /<[^>]*>|\{\w*\}|\S*:\/\/\S*|\p{L}{8,}/gu;

function split(word, language, hyphenate) {
  let letters = 0;
  // The patterns have small letters, and a Turkish "İ" has its own.
  return hyphenate(word.toLocaleLowerCase(language), { hyphenChar: SOFT, minWordLength: LONG })
    .split(SOFT)
    .map(({ length }) => {
      const isEdge = letters < SHORTEST || word.length - letters < SHORTEST;
      letters += length;
      return (isEdge ? '' : SOFT) + word.slice(letters - length, letters);
    })
    .join('');
}

function hyphenated(lines, language) {
  const { hyphenateSync } = require(`hyphen/${PATTERNS[language]}`);
  const known = new Map();
  const once = word => known.get(word) || known.set(word, split(word, language, hyphenateSync)).get(word);
  const marked = text => text.replace(WORDS, word => (/^\p{L}+$/u.test(word) ? once(word) : word));
  return lines.replace(/(?<= = ).*/g, marked);
}

// The span at the end of a thing's name stays in one line: "Hourglass, 5 minutes".
const whole = lines =>
  lines
    .replace(/^(item_\d+ = .*\d) (\S+)$/gm, '$1\u00a0$2')
    .replace(/^(item_\d+ = .*（)(\d.*）)$/gm, (_, name, span) => name + [...span].join('\u2060'));

// Takes lines `key = text`. What was marked once is remembered.
function hyphenate(text, language) {
  const lines = whole(text);
  if (!PATTERNS[language]) return lines;
  const key = store.hash('hyphens', fs.readFileSync(__filename), language, lines);
  if (!store.has(key)) store.write(key, hyphenated(lines, language));
  return store.read(key).toString();
}

module.exports = { hyphenate };
