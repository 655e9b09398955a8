'use strict';
// Draws all pictures and figures, and assigns them to bundles.
const { normalize, draw, forEachParallel } = require('./render');
const store = require('./store');
const { atlas } = require('./atlas');
const { figures } = require('./figures');
const { addExpected } = require('./progress');

const folder = name => require(`../../assets/art/${name}`);

// [bundle, atlas, folder of assets/art, pattern of names]. A picture belongs to the first row that matches.
// Of pictures with the same last name, only that of the first atlas is used. Pictures that appear together
// share an atlas.
const atlases = [
  ['ui', 'marks', 'interface', /^img\/(img_sale|img_arrow_|battlemap)/],
  // The first screens need only this atlas, which shortens the start and saves memory on the title screen.
  ['ui', 'title', 'interface', /^img\/(title\/|img_logo$)|^bg\/bg_title_s/],
  [
    'ui',
    'first',
    'interface',
    /^img\/gauge_gold$|^bg\/bg_(color_dark|gauge)$|^btn\/btn(80_(green|blue)|_round)|btn120_mail$|icon60_chat_global$/,
  ],
  // The main screen needs only this atlas while no window is open
  [
    'ui',
    'main',
    'interface',
    /^bg\/bg_(counter|lv_|task_off|shade|badge|harvest|slot_01|tooltip|skin_num|name_tag|ribbon_)|^img\/(gauge_|profile\/frame_|img_(arrow$|tag_level|home_needle|way_))|^btn\/(btn60_|btn_menu\/|btn_event|btn_check)|^Icon\/(icon100_|icon30_|icon40_|icon50_chat|icon140_treasure|icon_item\/icon_1010000)/,
  ],
  // backgrounds and frames of items, which always appear together
  ['ui', 'cells', 'interface', /icon_frame\/item_/],
  ['ui', 'interface', 'interface', /./],
  ['image', 'city', 'city', /^(kingdom|building)\//],
  ['image', 'buildings', 'city', /^Icon/],
  ['image', 'people', 'world', /^img\/profile/],
  ['image', 'sites', 'world', /^Icon/],
  ['image', 'items', 'treasures', /^Icon\/icon_(item|frame|parts)\//],
  ['image', 'troops', 'treasures', /^Icon\/icon_(troops|build)|^img\/img_\d/],
  ['image', 'quests', 'treasures', /^Icon\/icon_quest\//],
  ['image', 'icons', 'treasures', /^(Icon|btn|bg)\//],
  ['image', 'treasures', 'treasures', /^img\/(treasure|chest)/],
  ['image', 'faces', 'treasures', /^icon\/emoticon/],
  [
    'image',
    'alliance',
    'treasures',
    /^img\/(alliance_mark|worldmap|battlemap)|^img\/img_(ruler|tier|emblem)|^icon/,
  ],
  ['image', 'mail', 'treasures', /^img\/message_top/],
  ['image', 'shop', 'treasures', /^packages|^img\/(vip|roulette|skin)/],
  ['image', 'events', 'treasures', /^img/],
  ['map', 'nature', 'world', /^Tiles\/(Forest|cloud)/],
  ['map', 'map', 'world', /^Tiles\/(?!ground|fo_204|fo_20700[123]|fo_2080020|gate)/],
  ['map', 'shrines', 'world', /^Tiles\/(?!ground)/],
  ['map', 'ground', 'world', /^Tiles\/ground/],
  // Effects consist of hundreds of sprites. On one page they are drawn in a single batch.
  ['puzzle', 'effects', 'treasures', /^Puzzle\/Effects/],
  ['puzzle', 'puzzle', 'treasures', /^Puzzle/],
];
const bundleOf = figure =>
  /^monster(s|buff)\//.test(figure)
    ? 'monster'
    : /^pkg\//.test(figure)
      ? 'pkg'
      : /^puzzle\//.test(figure)
        ? 'puzzle'
        : 'ani';

function pictures() {
  const names = [...new Set(atlases.map(a => a[2]))];
  return names.flatMap(from => folder(`${from}/pictures`).map(picture => ({ from, ...picture })));
}

function groupByAtlas(all) {
  const groups = new Map(atlases.map(row => [row, []]));
  for (const picture of all) {
    const row = atlases.find(([, , from, names]) => from === picture.from && names.test(picture.name));
    if (!row) throw new Error(`${picture.name} has no atlas`);
    groups.get(row).push(picture);
  }
  const known = new Map();
  for (const [row, group] of groups)
    groups.set(
      row,
      group.filter(p => isFirstOfName(known, p)),
    );
  return groups;
}

function isFirstOfName(known, { name, svg }) {
  const last = name.split('/').pop();
  const first = known.get(last);
  if (!first) return known.set(last, { name, svg });
  if (first.svg !== svg) console.log(`${name} is hidden by ${first.name}`);
  return false;
}

// Draws everything. Returns [bundle, path, key in the store] of each file.
async function drawAll() {
  const drawn = pictures()
    .filter(p => !p.name.startsWith('view/'))
    .map(p => ({ ...p, svg: normalize(p.svg()) }));
  const groups = [...groupByAtlas(drawn)];
  groups.forEach(([, group]) => addExpected(new Set(group.map(p => p.svg)).size));
  const animated = figures(folder('figures/figures'));
  const still = forEachParallel(groups, async ([[bundle, name], group]) =>
    (await atlas(name, group)).map(file => [bundle, ...file]),
  );
  // pictures for the server's web pages
  const web = pictures().filter(p => /^(img\/img_logo|view\/drago_\w+)$/.test(p.name));
  const data = [
    ...(await Promise.all(
      web.map(async p => ['web', `img/${p.name.split('/').pop()}.png`, await draw(normalize(p.svg()))]),
    )),
    ['image', 'data/city.json', store.writeContent(JSON.stringify(folder('city/pictures').layout()))],
    ['map', 'data/FieldMap.bytes', store.writeContent(folder('world/terrain').fieldMap())],
  ];
  return [
    ...(await still).flat(),
    ...(await animated).map(([path, key]) => [bundleOf(path.slice('figures/'.length)), path, key]),
    ...data,
  ];
}

module.exports = { pictures, drawAll };
