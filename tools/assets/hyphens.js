'use strict';
// Inserts soft hyphens into long words. The client splits a word there only when it doesn't fit into a line.
const fs = require('fs');
const store = require('./store');

// Hyphenation patterns, for languages with long words
const PATTERNS = { de: 'de-1996', ru: 'ru', uk: 'uk', tr: 'tr', pt: 'pt' };
const SOFT_HYPHEN = '\u00ad';
const MIN_WORD = 8; // minimum length of a word
const MIN_PART = 3; // minimum length of each part
// Matches formatting tags, placeholders and addresses first, so that words within them aren't split.
const WORDS = /<[^>]*>|\{\w*\}|\S*:\/\/\S*|\p{L}{8,}/gu;

function splitWord(word, language, hyphenate) {
  let letters = 0;
  // The patterns are in lower case, which the language defines: Turkish "İ" has its own.
  return hyphenate(word.toLocaleLowerCase(language), { hyphenChar: SOFT_HYPHEN, minWordLength: MIN_WORD })
    .split(SOFT_HYPHEN)
    .map(({ length }) => {
      const isEdge = letters < MIN_PART || word.length - letters < MIN_PART;
      letters += length;
      return (isEdge ? '' : SOFT_HYPHEN) + word.slice(letters - length, letters);
    })
    .join('');
}

function hyphenateLines(lines, language) {
  const { hyphenateSync } = require(`hyphen/${PATTERNS[language]}`);
  const known = new Map();
  const once = word => known.get(word) || known.set(word, splitWord(word, language, hyphenateSync)).get(word);
  const marked = text => text.replace(WORDS, word => (/^\p{L}+$/u.test(word) ? once(word) : word));
  return lines.replace(/(?<= = ).*/g, marked);
}

// Keeps the duration at the end of an item's name in one line: "Hourglass, 5 minutes".
const keepDurations = lines =>
  lines
    .replace(/^(item_\d+ = .*\d) (\S+)$/gm, '$1\u00a0$2')
    .replace(/^(item_\d+ = .*（)(\d.*）)$/gm, (_, name, span) => name + [...span].join('\u2060'));

// Hyphenates lines of `key = text`. Results are cached.
function hyphenate(text, language) {
  const lines = keepDurations(text);
  if (!PATTERNS[language]) return lines;
  const key = store.hash('hyphens', fs.readFileSync(__filename), language, lines);
  if (!store.has(key)) store.write(key, hyphenateLines(lines, language));
  return store.read(key).toString();
}

module.exports = { hyphenate };
