// Puts the tables and the texts of all areas together.
const fs = require('fs');
const path = require('path');
const schema = require('./schema');

const areas = [
  require('./abilities'),
  ...[
    'city',
    'troops',
    'research',
    'items',
    'treasures',
    'skins',
    'quests',
    'events',
    'world',
    'alliance',
    'lord',
    'contest',
    'dragons',
    'puzzle',
    'tutorial',
    'prologue',
    'shop',
  ].map(name => require(`./tables/${name}`)),
];

// Words that no name may hold, as one pattern joined by |. Some are part of harmless ones: lords are called
// Nazir, come from Scunthorpe, and are "nazik", polite, in Turkish.
const banwords =
  'fuck|\\bcunt|bitch|asshole|bastard|whore|wanker|bullshit|motherf|slut|nazis?\\b|hitler|kill yourself';

// Columns that are 0 or empty are left out: a row has them anyway.
const slim = row =>
  Object.fromEntries(
    Object.entries(row).filter(([, value]) => value !== 0 && value !== '' && value !== false),
  );

exports.tables = (api = 'http://127.0.0.1:8080') => {
  const merged = { server: [{ code: 'api', domain: api }], banwords };
  for (const { tables } of areas)
    for (const [name, rows] of Object.entries(tables)) merged[name] = [...(merged[name] || []), ...rows];
  const known = Object.keys(schema).filter(name => name in merged);
  const unknown = Object.keys(merged).filter(name => !(name in schema));
  return Object.fromEntries(
    [...known, ...unknown].map(name => [
      name,
      Array.isArray(merged[name]) ? merged[name].map(slim) : merged[name],
    ]),
  );
};

// A text file has a line "key = text" for each text; \n is a line break, # starts a note.
function read(file) {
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

const root = path.join(__dirname, '../../assets/text');
const LANGUAGE = /^[a-z]{2}(-[A-Z]{2})?$/; // other folders are for whoever writes the texts

const filesIn = folder => (fs.existsSync(folder) ? fs.readdirSync(folder).sort() : []);

exports.languages = () => filesIn(root).filter(name => LANGUAGE.test(name));

// The texts of a language by area: { kingdom: [[key, text], ...] }
exports.textsIn = language =>
  Object.fromEntries(
    filesIn(path.join(root, language)).map(file => [
      path.basename(file, '.txt'),
      read(path.join(root, language, file)),
    ]),
  );
exports.texts = () =>
  Object.fromEntries(exports.languages().map(language => [language, exports.textsIn(language)]));

// What neighbours say in it
exports.phrasesIn = language => {
  const file = path.join(root, language, 'neighbours.txt');
  return fs.existsSync(file) ? read(file) : [];
};
