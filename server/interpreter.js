'use strict';
// Whatever the neighbours say comes from a book of phrases in all languages of the game, so that anybody's
// words can be had in any other's. What players write themselves isn't in the book.
const phrases = require('./data/phrases.json');
const { alliances } = require('./data/neighbours.json');
const content = require('./content/content');

const TONGUES = ['en', 'de', 'ar', 'ko'];
const NAMES = { __proto__: null, English: 'en', German: 'de', Arabic: 'ar', Korean: 'ko' }; // as devices call them
const plain = text => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
// The game alone chooses plurals and particles: texts that the server fills have plain places only.
const fill = (text, args) => text.replace(/\{(\d)\}/g, (mark, i) => args[i] ?? mark);

// topic and number of the phrase; the mottos of alliances are in the book, too
const speak = (tongue, topic, number, ...args) =>
  fill(phrases[topic][number % phrases[topic].length][TONGUES.indexOf(tongue)], args);

const list = (tongue, topic) => phrases[topic].map((_, number) => speak(tongue, topic, number));

let book;
function open() {
  const all = [...Object.values(phrases).flat(), ...alliances.map(([, , ...motto]) => motto)].filter(
    versions => versions.length === TONGUES.length,
  );
  book = all.flatMap(versions =>
    versions.map(text => ({
      versions,
      pattern: new RegExp(`^${plain(text).replace(/\\\{\d\\\}/g, '(.{1,60}?)')}$`),
    })),
  );
}

// Translates a text line by line; null when no line is known
function translate(text, target) {
  if (!book) open();
  const to = TONGUES.indexOf(target);
  let known = false;
  const lines = String(text)
    .slice(0, 20000)
    .split('\n')
    .map(line => {
      const found = to >= 0 && line.trim() && book.find(({ pattern }) => pattern.test(line));
      if (!found) return line;
      known = true;
      return fill(found.versions[to], line.match(found.pattern).slice(1));
    });
  return known ? lines.join('\n') : null;
}

// The game's own words, as a neighbour or the server itself uses them
let words;
function word(tongue, key, ...args) {
  words ||= Object.fromEntries(
    Object.entries(content.texts()).map(([language, areas]) => [
      language,
      new Map(Object.values(areas).flat()),
    ]),
  );
  return fill(words[tongue]?.get(key) ?? words.en.get(key) ?? key, args);
}

module.exports = {
  TONGUES,
  tongueOf: language => NAMES[language] || (TONGUES.includes(language) ? language : 'en'),
  speak,
  list,
  translate,
  word,
};
