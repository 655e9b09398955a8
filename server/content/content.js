// Puts the tables and the texts of all areas together.
const schema = require('./schema');

// Each file computes some of the tables from those in tables/.
const formulas = [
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
  'games',
  'shop',
].map(name => require(`./formulas/${name}`));
const areas = [require('./abilities'), ...formulas];

// Words that no name may contain, as one pattern joined by |. Some are part of harmless ones: lords are called Nazir,
// come from Scunthorpe, and are "nazik", polite, in Turkish.
const banwords =
  'fuck|\\bcunt|bitch|asshole|bastard|whore|wanker|bullshit|motherf|slut|nazis?\\b|hitler|kill yourself';

// Leaves out columns that are 0 or empty, since a row has these values by default.
const withoutDefaultValues = row =>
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
      Array.isArray(merged[name]) ? merged[name].map(withoutDefaultValues) : merged[name],
    ]),
  );
};

Object.assign(exports, require('./texts'));
