'use strict';
// node tools/assets/build.js OUT: draws changed art and packs all assets into OUT/builtin and OUT/bundles.
const fs = require('fs');
const path = require('path');
const store = require('./store');
const { hyphenate } = require('./hyphens');
const { readTexts } = require('./texts');
const { pack, crc32 } = require('./bundle');

const root = path.join(__dirname, '../..');
const assets = path.join(root, 'assets');
const CLIENT_VERSION = 1758; // client version in the name of the bundle list
const BUNDLES = ['ui', 'image', 'ani', 'monster', 'pkg', 'map', 'sound', 'puzzle'];
// Files that ship with the program: they are needed before bundles are downloaded
const BUILTIN =
  /^(theme\.xml|clips\.xml|atlas\/(interface|title|first|main)|figures\/gui\/(loading|cloud)[._]|sound\/(BGM\/osv_bgm_intro|Effect\/osv_effect_(click|popup))\.|(templates|text\/[^/]+)\/(app|ui|errors)\b|server\/|levels\/)/;
const FONTS = {
  lato: ['Lato-Bold.ttf', 'Lato-Black.ttf'],
  vollkorn: ['Vollkorn-Black.ttf'],
  noto: [
    'NotoSans-Bold.ttf',
    'NotoSansArabic-Bold.ttf',
    'NotoSansThai-Bold.ttf',
    'NotoSansHebrew-Bold.ttf',
    'NotoSansDevanagari-Bold.ttf',
    'NotoSansSymbols-Bold.ttf',
    'NotoSansSymbols2-Regular.ttf',
    'NotoSansCJK-Bold.ttc',
  ],
  'ancient-scripts': ['Symbola_hint.ttf'],
};

function filesIn(folder, at = '') {
  if (!fs.existsSync(path.join(folder, at))) return [];
  return fs.readdirSync(path.join(folder, at), { withFileTypes: true }).flatMap(entry => {
    const name = path.posix.join(at, entry.name);
    return entry.isDirectory() ? filesIn(folder, name) : [name];
  });
}
const load = (folder, name) => fs.readFileSync(path.join(folder, name));

// Reads a JSON file of the last build. Falls back when it is missing, or damaged by a full disk or a power
// cut.
function readJson(file, otherwise) {
  try {
    return JSON.parse(fs.readFileSync(file, 'utf8'));
  } catch {
    return otherwise;
  }
}

// Returns the art's files, and only draws them if sources have changed.
async function upToDateArt() {
  const sources = [
    [assets, 'art'],
    [root, 'tools/assets'],
    [root, 'package-lock.json'],
  ].flatMap(([folder, at]) =>
    at.endsWith('.json')
      ? [[folder, at]]
      : filesIn(folder, at)
          .filter(f => /\.(js|txt)$/.test(f))
          .map(f => [folder, f]),
  );
  const key = store.hash('art', ...sources.flatMap(([folder, file]) => [file, load(folder, file)]));
  if (store.has(key)) {
    const files = JSON.parse(store.read(key));
    if (files.every(([, , file]) => store.has(file))) return files;
  }
  console.log('Drawing pictures');
  const files = await require('./art').drawAll();
  store.write(key, JSON.stringify(files));
  store.deleteUnused([key, ...files.map(f => f[2])]);
  return files;
}

function textAssets() {
  const words = Object.entries(readTexts()).flatMap(([language, areas]) =>
    Object.entries(areas).map(([area, lines]) => [
      'ui',
      `text/${language}/${area}.txt`,
      Buffer.from(hyphenate(lines.sort().join('\n') + '\n', language)),
    ]),
  );
  const templates = [
    ...filesIn(assets).filter(f => /^[^/]*\.xml$/.test(f)),
    ...filesIn(assets, 'templates').filter(f => /^templates\/(?!engine\/).*xml$/.test(f)),
  ];
  const credits = ['ui', 'data/credits.txt', load(root, 'CREDITS.md')];
  const sounds = filesIn(assets, 'sound').filter(f => f.endsWith('.ogg'));
  const levels = filesIn(assets, 'levels').map(f => ['ui', f, load(assets, f)]);
  return [
    credits,
    ...levels,
    ...words,
    ...templates.map(f => ['ui', f, load(assets, f)]),
    ...sounds.map(f => ['sound', f, load(assets, f)]),
  ];
}

// Writes a bundle, unless it is up to date. Returns its entry for the bundle list.
function writeBundle(folder, name, files, old) {
  const hash = store.hash(...files.flatMap(({ path, key }) => [path, key]));
  const version = 10000 + (parseInt(hash.slice(0, 8), 16) % 90000);
  const file = path.join(folder, `${name}_${version}`);
  const same = old.find(line => line.name === name && line.hash === hash);
  if (same && fs.existsSync(file) && fs.statSync(file).size === same.size) return same;
  const data = pack(
    `kingdom${name}`,
    files.map(f => [f.path, f.read()]),
  );
  fs.writeFileSync(file, data);
  return { url: '', name, hash, crc: crc32(data), version, size: data.length };
}

function writeBundles(folder, files) {
  const list = path.join(folder, `info_${CLIENT_VERSION}`);
  fs.mkdirSync(folder, { recursive: true });
  const old = readJson(list, []);
  const lines = BUNDLES.map(name =>
    writeBundle(
      folder,
      name,
      files.filter(f => f.bundle === name),
      old,
    ),
  );
  fs.writeFileSync(list, JSON.stringify(lines, null, 1));
  const known = new Set([path.basename(list), ...lines.map(l => `${l.name}_${l.version}`)]);
  fs.readdirSync(folder)
    .filter(f => !known.has(f))
    .forEach(f => fs.rmSync(path.join(folder, f)));
  return lines;
}

// Fonts of the system, and their licences
function fontFiles() {
  const file = (name, ...places) => {
    const from = places.find(f => fs.existsSync(f));
    if (!from) throw new Error(`${name} is missing: run tools/install.sh`);
    return { path: `fonts/${name}`, key: String(fs.statSync(from).size), read: () => fs.readFileSync(from) };
  };
  return [
    ...Object.entries(FONTS).flatMap(([family, names]) =>
      names.map(name =>
        file(name, ...['truetype', 'opentype'].map(kind => `/usr/share/fonts/${kind}/${family}/${name}`)),
      ),
    ),
    ...['lato', 'vollkorn', 'noto-core', 'noto-cjk', 'symbola'].map(name =>
      file(`${name}.license`, `/usr/share/doc/fonts-${name}/copyright`),
    ),
  ];
}

// Writes changed files, and deletes those that no longer belong to the folder.
function writeFolder(folder, files) {
  const stamp = path.join(folder, '.files');
  const old = readJson(stamp, {});
  const now = Object.fromEntries(files.map(f => [f.path, f.key]));
  for (const f of files) {
    const file = path.join(folder, f.path);
    if (old[f.path] === f.key && store.isComplete(file)) continue;
    fs.mkdirSync(path.dirname(file), { recursive: true });
    fs.writeFileSync(file, f.read());
  }
  for (const removed of Object.keys(old).filter(name => !(name in now)))
    fs.rmSync(path.join(folder, removed), { force: true });
  fs.writeFileSync(stamp, JSON.stringify(now));
}

async function main(out = path.join(root, 'out')) {
  const drawn = (await upToDateArt()).map(([bundle, path, key]) => ({
    bundle,
    path,
    key,
    read: () => store.read(key),
  }));
  const loose = textAssets().map(([bundle, path, data]) => ({
    bundle,
    path,
    key: store.hash(data),
    read: () => data,
  }));
  const files = [...loose, ...drawn];
  const profiles = filesIn(assets, 'server').map(path => ({
    path,
    key: store.hash(load(assets, path)),
    read: () => load(assets, path),
  }));
  const lines = writeBundles(path.join(out, 'bundles'), files);
  writeFolder(
    path.join(out, 'web'),
    files.filter(f => f.bundle === 'web'),
  );
  writeFolder(path.join(out, 'builtin'), [
    ...files.filter(f => f.bundle !== 'web' && BUILTIN.test(f.path)),
    ...fontFiles(),
    ...profiles,
  ]);
  console.log(lines.map(l => `${l.name} ${(l.size / 1e6).toFixed(1)} MB`).join(', '));
}

main(...process.argv.slice(2)).catch(error => {
  console.error(error);
  process.exitCode = 1;
});
