'use strict';
// All texts that the server sends, in every language of the game. Neighbours speak in numbered phrases
// (assets/text/*/neighbours.txt), so that the server can translate them; it can't translate what players write. Each
// language is loaded on first use, and English replaces missing texts.
const content = require('../content/content');

// By the names that devices use
const LANGUAGE_CODES = {
  __proto__: null,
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
const LANGUAGES = [...Object.values(LANGUAGE_CODES), 'zh-TW'];

function languageCode(name) {
  const [, code, region] = /^([a-z]{2})(?:[-_ ](.*))?$/i.exec(name.trim()) || [];
  if (code === 'zh') return /TW|HK|MO|Hant/i.test(region) ? 'zh-TW' : 'zh-CN';
  return LANGUAGE_CODES[name] || LANGUAGES.find(language => language === code);
}
// The code of the first language that the game supports, else "en". Devices, browsers and players write "Chinese",
// "zh-Hant-HK" or "pt-BR".
const supportedLanguage = (...names) => names.map(name => languageCode(String(name))).find(Boolean) || 'en';

const cacheByLanguage = read => {
  const loaded = new Map();
  return language => loaded.get(language) || loaded.set(language, new Map(read(language))).get(language);
};
const phrases = cacheByLanguage(content.phrasesIn);
const texts = cacheByLanguage(language => {
  const { neighbours, ...areas } = content.textsIn(language);
  return Object.values(areas).flat();
});

const lookUp = (table, language, key) => table(language).get(key) ?? table('en').get(key) ?? key;

// A number as the language writes it: "1.234,5" in German
function formatNumber(language, number) {
  const [, thousands, point] = /^1(.+)234(.+)5$/.exec(lookUp(texts, language, 'number'));
  const [whole, rest] = String(number).split('.');
  return whole.replace(/\B(?=(\d{3})+$)/g, thousands) + (rest ? point + rest : '');
}

// Replaces {0}, {1} ... Plurals and particles work only in texts that the client fills.
const fillPlaceholders = (text, args, language) =>
  text.replace(/\{(\d)\}/g, (placeholder, i) =>
    typeof args[i] === 'number' ? formatNumber(language, args[i]) : (args[i] ?? placeholder),
  );

const phraseCount = topic => [...phrases('en').keys()].filter(key => key.startsWith(`${topic}_`)).length;
// A phrase of a topic by its name or number; higher numbers start over.
function phrase(language, topic, which, ...args) {
  const number = phrases('en').has(`${topic}_${which}`) ? which : which % phraseCount(topic);
  return fillPlaceholders(lookUp(phrases, language, `${topic}_${number}`), args, language);
}

const textOf = (language, key, ...args) => fillPlaceholders(lookUp(texts, language, key), args, language);

const escapeRegExp = text => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
let phraseIndex;
function indexPhrases() {
  phraseIndex = { exact: new Map(), patterns: [] };
  for (const language of LANGUAGES)
    for (const [key, text] of phrases(language))
      if (text.includes('{'))
        phraseIndex.patterns.push([
          new RegExp(`^${escapeRegExp(text).replace(/\\\{\d\\\}/g, '(.{1,60}?)')}$`),
          key,
        ]);
      else phraseIndex.exact.set(text, key);
}
function findLineTranslation(line, target) {
  const exact = phraseIndex.exact.get(line);
  if (exact) return lookUp(phrases, target, exact);
  const [pattern, key] = phraseIndex.patterns.find(([form]) => form.test(line)) || [];
  return pattern && fillPlaceholders(lookUp(phrases, target, key), line.match(pattern).slice(1), target);
}

// Translates the phrases of neighbours line by line, and keeps other lines. Returns null if there is no such phrase.
function findTranslation(text, target) {
  if (!LANGUAGES.includes(target)) return null;
  if (!phraseIndex) indexPhrases();
  const lines = String(text).slice(0, 20000).split('\n');
  const translated = lines.map(line => findLineTranslation(line, target));
  return translated.some(line => line !== undefined)
    ? lines.map((line, i) => translated[i] ?? line).join('\n')
    : null;
}

// Texts for readers of several languages are saved as ['speak', topic, number, ...args] or ['word', key, ...args], in
// which an argument may be such a list, too. Other values are returned as they are.
const SAVED_KINDS = { speak: phrase, word: textOf };
const localize = (language, saved) =>
  Array.isArray(saved)
    ? SAVED_KINDS[saved[0]](language, ...saved.slice(1).map(part => localize(language, part)))
    : saved;

// One neighbour in four writes in a language of his own, the others in the reader's.
const writesOwnLanguage = ({ _id }) => Number(_id.slice(-3)) % 4 === 0;
const neighbourLanguageFor = ({ user }, neighbour) =>
  writesOwnLanguage(neighbour)
    ? LANGUAGES[(Number(neighbour._id.slice(-3)) / 4) % LANGUAGES.length]
    : user.language || 'en';

module.exports = {
  LANGUAGES,
  supportedLanguage,
  neighbourLanguageFor,
  writesOwnLanguage,
  phraseCount,
  formatNumber,
  phrase,
  textOf,
  localize,
  findTranslation,
};
