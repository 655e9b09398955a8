'use strict';
// The languages of the game, and all that the server says in them. Whatever neighbours say comes from a book
// of phrases, so that anybody's words can be had in any other's language; what players write themselves isn't
// in the book. A language is read when somebody first needs it, and English stands in for what it lacks.
const content = require('../content/content');

const NAMES = {
  __proto__: null, // as devices call them
  Arabic: 'ar',
  Chinese: 'zh-CN',
  English: 'en',
  French: 'fr',
  German: 'de',
  Japanese: 'ja',
  Korean: 'ko',
  Persian: 'fa',
  Portuguese: 'pt',
  Russian: 'ru',
  Spanish: 'es',
  Turkish: 'tr',
  Ukrainian: 'uk',
  Vietnamese: 'vi',
};
const TONGUES = [...Object.values(NAMES), 'zh-TW'];

function known(language) {
  const [, code, land] = /^([a-z]{2})(?:[-_ ](.*))?$/i.exec(language.trim()) || [];
  if (code === 'zh') return /TW|HK|MO|Hant/i.test(land) ? 'zh-TW' : 'zh-CN';
  return NAMES[language] || TONGUES.find(tongue => tongue === code);
}
// The first of these languages that the game speaks, else English. Devices, browsers and players say "Chinese",
// "zh-Hant-HK" or "pt-BR".
const tongueOf = (...languages) => languages.map(language => known(String(language))).find(Boolean) || 'en';

const once = read => {
  const known = new Map();
  return tongue => known.get(tongue) || known.set(tongue, new Map(read(tongue))).get(tongue);
};
const phrases = once(content.phrasesIn);
const words = once(tongue => {
  const { neighbours, ...areas } = content.textsIn(tongue);
  return Object.values(areas).flat();
});

const find = (book, tongue, key) => book(tongue).get(key) ?? book('en').get(key) ?? key;

// A number as the language writes it: "1.234,5" in German
function written(tongue, number) {
  const [, thousands, point] = /^1(.+)234(.+)5$/.exec(find(words, tongue, 'number'));
  const [whole, rest] = String(number).split('.');
  return whole.replace(/\B(?=(\d{3})+$)/g, thousands) + (rest ? point + rest : '');
}

// The game alone chooses plurals and particles: texts that the server fills have plain places only.
const fill = (text, args, tongue) =>
  text.replace(/\{(\d)\}/g, (mark, i) =>
    typeof args[i] === 'number' ? written(tongue, args[i]) : (args[i] ?? mark),
  );

// One of a topic's phrases, by its number or name. After the last one the numbers begin anew.
const countOf = topic => [...phrases('en').keys()].filter(key => key.startsWith(`${topic}_`)).length;
function speak(tongue, topic, which, ...args) {
  const number = phrases('en').has(`${topic}_${which}`) ? which : which % countOf(topic);
  return fill(find(phrases, tongue, `${topic}_${number}`), args, tongue);
}

// The game's own words, as a neighbour or the server itself uses them
const word = (tongue, key, ...args) => fill(find(words, tongue, key), args, tongue);

const plain = text => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
let book;
function open() {
  book = { whole: new Map(), patterns: [] };
  for (const tongue of TONGUES)
    for (const [key, text] of phrases(tongue))
      if (text.includes('{'))
        book.patterns.push([new RegExp(`^${plain(text).replace(/\\\{\d\\\}/g, '(.{1,60}?)')}$`), key]);
      else book.whole.set(text, key);
}
function translateLine(line, target) {
  const key = book.whole.get(line);
  if (key) return find(phrases, target, key);
  const [pattern, named] = book.patterns.find(([form]) => form.test(line)) || [];
  return pattern && fill(find(phrases, target, named), line.match(pattern).slice(1), target);
}

// Translates a text line by line; null when no line is known
function translate(text, target) {
  if (!TONGUES.includes(target)) return null;
  if (!book) open();
  const lines = String(text).slice(0, 20000).split('\n');
  const translated = lines.map(line => translateLine(line, target));
  return translated.some(line => line !== undefined)
    ? lines.map((line, i) => translated[i] ?? line).join('\n')
    : null;
}

// A sentence that is kept for readers of several languages: ['speak', topic, number, name] or ['word', key, name],
// in which a name may be such a sentence, too
const ways = { speak, word };
const interpret = (tongue, sentence) =>
  Array.isArray(sentence)
    ? ways[sentence[0]](tongue, ...sentence.slice(1).map(part => interpret(tongue, part)))
    : sentence;

// Three neighbours of four speak the language of whoever listens, the others their own.
const isForeign = ({ _id }) => Number(_id.slice(-3)) % 4 === 0;
const tongueTo = ({ user }, neighbour) =>
  isForeign(neighbour)
    ? TONGUES[(Number(neighbour._id.slice(-3)) / 4) % TONGUES.length]
    : user.tongue || 'en';

module.exports = {
  TONGUES,
  tongueOf,
  tongueTo,
  isForeign,
  countOf,
  written,
  speak,
  word,
  interpret,
  translate,
};
