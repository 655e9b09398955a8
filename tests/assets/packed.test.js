'use strict';
// Packs the assets into out/, which takes no time when nothing changed, and checks them.
const test = require('node:test');
const assert = require('node:assert');
const fs = require('fs');
const path = require('path');
const { execFileSync } = require('child_process');
const { unpack, crc32 } = require('../../tools/assets/bundle');
const { readTexts } = require('../../tools/assets/texts');
const { PkgType } = require('../../server/content/codes');
const content = require('../../server/content/content');
const { offers } = require('../../server/content/formulas/shop');

const root = path.join(__dirname, '../..');
const folder = path.join(root, 'out/bundles');
execFileSync(process.execPath, [path.join(root, 'tools/assets/build.js')], { stdio: 'inherit' });
const list = JSON.parse(fs.readFileSync(path.join(folder, 'info_1758')));
const bundles = list.map(line => ({
  line,
  data: fs.readFileSync(path.join(folder, `${line.name}_${line.version}`)),
}));
const files = bundles.flatMap(({ line, data }) =>
  [...unpack(data).files].map(([name, bytes]) => ({ bundle: line.name, name, bytes })),
);

const json = pattern =>
  files.filter(f => pattern.test(f.name)).map(f => ({ ...f, about: JSON.parse(f.bytes) }));
const neighbour = (file, name) =>
  files.find(
    f => f.bundle === file.bundle && f.name === path.posix.join(path.posix.dirname(file.name), name),
  );
const sizeOf = png => [png.readUInt32BE(16), png.readUInt32BE(20)];

test('the list has the right size and hash of each bundle', () => {
  assert.equal(crc32(Buffer.from('123456789')), 0xcbf43926);
  for (const { line, data } of bundles) {
    assert.deepEqual([line.size, line.crc], [data.length, crc32(data)], line.name);
    assert.equal(unpack(data).name, `kingdom${line.name}`);
    assert.throws(() => unpack(data.subarray(0, data.length - 1)), /cut off/);
  }
});

test('texts that are needed before the first download exist in all languages', () => {
  for (const language of Object.keys(readTexts()))
    assert.ok(fs.existsSync(path.join(root, 'out/builtin/text', language, 'errors.txt')), language);
});

test('every sprite is on its atlas page, and names are unique', () => {
  const seen = new Set();
  for (const atlas of json(/^atlas\/.*json$/)) {
    const sizes = atlas.about.pages.map(page => sizeOf(neighbour(atlas, page).bytes));
    for (const [name, { page, at, slice = [0, 0, 0, 0] }] of Object.entries(atlas.about.sprites)) {
      const [x, y, w, h] = at;
      assert.ok(
        x >= 0 && y >= 0 && x + w <= sizes[page][0] && y + h <= sizes[page][1],
        `${name} on ${atlas.name}`,
      );
      assert.ok(slice[0] + slice[2] <= h && slice[1] + slice[3] <= w, `margins of ${name}`);
      assert.ok(!seen.has(name), `${name} comes twice`);
      seen.add(name);
    }
  }
});

test('every figure has a unique name, a picture, a model and drawings of its parts', () => {
  const seen = new Set();
  for (const figure of json(/^figures\/.*json$/)) {
    const name = path.basename(figure.name);
    assert.ok(!seen.has(name), `${figure.name} comes twice`);
    seen.add(name);
    const { like, ...own } = figure.about;
    const all = like ? { ...JSON.parse(neighbour(figure, `${like}.json`).bytes), ...own } : own;
    assert.deepEqual(
      [all.image].flat().flatMap(image => sizeOf(neighbour(figure, image).bytes)),
      all.size.flat(),
      figure.name,
    );
    for (const part of all.parts)
      assert.ok(!part.region || all.regions[part.region], `${part.name} of ${figure.name}`);
  }
});

// Pictures and texts that the client loads by the codes of the tables
const pictures = {
  item: row => [row.asset],
  building: row => [row.code, ...[1, 2, 3, 4].map(stage => `${row.code}_${stage}`), `icon_${row.code}`],
  troop: row => [`icon_${row.code}`, `icon_${row.code}_s`, `img_${row.code}`],
  askill: row => [`icon_${row.code}`],
  research: row => [`icon_${row.code}`],
  alliance_research: row => [`icon_${row.code}`],
  mastery: row => [row.asset],
  quest: row => [row.asset],
  events: row => [`event_${row.asset}`],
  daily_quest_reward: row => [`${row.asset}_on`, `${row.asset}_off`],
  ability: row => [row.icon, row.icon_skin],
  field_monster: row => [`icon_${row.code}`],
  bf_field_monster: row => [`icon_${row.asset || row.code}`],
  field_object: row => [row.code === 20300101 ? `fo_${row.code}_${1 + (row.level % 6)}` : `fo_${row.code}_1`],
  skin: row => [row.code],
};

const moving = {
  skin: row => [row.code],
  field_monster: row => [row.asset || row.code],
  bf_field_monster: row => [row.asset || row.code],
  raid_monster: row => [row.code],
};

test('every entry of the tables has its picture and figure', () => {
  const sprites = json(/^atlas\/.*json$/).flatMap(a => Object.keys(a.about.sprites));
  const figures = json(/^figures\/.*json$/).map(f => path.basename(f.name, '.json'));
  const tables = content.tables();
  const missing = (families, found) =>
    Object.entries(families).flatMap(([table, names]) => {
      assert.ok(tables[table]?.length, `table ${table}`);
      return [...new Set(tables[table].flatMap(names).map(String))]
        .filter(name => !found.has(name))
        .map(name => `${table}: ${name}`);
    });
  assert.deepEqual(missing(pictures, new Set(sprites)), []);
  assert.deepEqual(missing(moving, new Set(figures)), []);
});

test('every offer has a banner, and those on the main screen have a figure', () => {
  const sprites = json(/^atlas\/.*json$/).flatMap(a => Object.keys(a.about.sprites));
  const figures = json(/^figures\/.*json$/).map(f => path.basename(f.name, '.json'));
  const there = new Set([...sprites, ...figures]);
  const missing = offers
    .flatMap(({ asset, type }) => [`img_${asset}`, ...(type === PkgType.popup ? [`btn_${asset}`] : [])])
    .filter(name => !there.has(name));
  assert.ok(
    !missing.length,
    `no picture ${missing.join(', ')}: add it to \`parcels\` in assets/art/treasures/emblems.js`,
  );
});

test('building places match the picture of the city', () => {
  const { position } = content.tables();
  const { places } = require('../../assets/art/city/places');
  assert.deepEqual(
    position.map(p => [p.position_code, p.x, p.y]),
    places.map(p => [p.code, ...p.at]),
  );
});

test('translations have the same arguments as the English texts', () => {
  const read = areas =>
    new Map(
      Object.values(areas)
        .flat()
        .map(line => line.split(/ = (.*)/s)),
    );
  const { en, ...others } = readTexts();
  const english = read(en);
  const marks = text => (text.match(/\{\d/g) || []).sort().join();
  for (const [language, areas] of Object.entries(others))
    for (const [key, text] of read(areas)) {
      assert.ok(english.has(key), `${language}: ${key} is no English text`);
      assert.equal(marks(text), marks(english.get(key)), `${language}: ${key}`);
    }
});

// Keys are used in code and templates, or composed in code of a beginning, a record's code or word, and an end, as in
// "mail_title_" + "siege" + "_success".
test('every text is used', () => {
  const read = (at, end) =>
    fs
      .readdirSync(path.join(root, at), { recursive: true })
      .filter(file => file.endsWith(end))
      .map(file => fs.readFileSync(path.join(root, at, file), 'utf8'))
      .join('\n');
  const source = read('src', '.cpp') + read('src', '.h');
  const written = new Set(Array.from(source.matchAll(/"((?:[^"\\\n]|\\.)*)"/g), ([, text]) => text));
  const templates = new Set(
    Array.from(read('assets/templates', '.xml').matchAll(/@([^"]+)"/g), ([, key]) => key),
  );
  const words = new Set(
    [...written, read('server', '.js'), read('server', '.json'), read('tools/assets', '.js')]
      .join(' ')
      .match(/\w+/g),
  );
  const beginnings = [...written].filter(text => /^\w+_$/.test(text));
  const ends = [...written].filter(text => /^_\w/.test(text)).concat('2');
  const outside = new Set(['billing_binance']); // a way to pay that only a release's store offers
  const known = word =>
    /^\d[\d_]*$/.test(word) ||
    words.has(word) ||
    ends.some(end => word.endsWith(end) && known(word.slice(0, -end.length)));
  const isRead = key =>
    written.has(key) ||
    templates.has(key) ||
    outside.has(key) ||
    known(key) ||
    beginnings.some(text => key.startsWith(text) && known(key.slice(text.length)));
  const keys = Object.values(readTexts().en)
    .flat()
    .map(line => line.split(' = ')[0]);
  assert.deepEqual(
    keys.filter(key => !isRead(key)),
    [],
  );
});

// Labels stay empty until their value is known: players would take a sample for their own value.
test('templates contain no amounts', () => {
  const templates = path.join(root, 'assets/templates');
  const samples = fs
    .readdirSync(templates, { recursive: true })
    .filter(file => file.endsWith('.xml') && !file.startsWith('engine'))
    .flatMap(file => fs.readFileSync(path.join(templates, file), 'utf8').match(/<\w[^>]*>/g))
    .filter(tag => / (name|label|bar)="/.test(tag))
    .filter(tag => /^<(Text|Label|Badge|Counter) .* text="[^@"]*\d|^<(Slider|Gauge) .* value="0\./.test(tag));
  assert.deepEqual(samples, []);
});
