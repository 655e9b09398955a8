'use strict';
// Server and client have the same names for codes.
const test = require('node:test');
const assert = require('node:assert/strict');
const { readdirSync, readFileSync } = require('fs');
const { join } = require('path');
const codes = require('../../server/content/codes');

const ROOT = join(__dirname, '../..');
const filesOf = (dir, ending) =>
  readdirSync(join(ROOT, dir), { recursive: true })
    .filter(name => name.endsWith(ending))
    .map(name => [join(dir, name), readFileSync(join(ROOT, dir, name), 'utf8')]);
// { MailType: [['normal', 0], ...], ... } from the client's headers
const structs = Object.fromEntries(
  filesOf('src', '.h').flatMap(([, text]) =>
    [...text.matchAll(/^struct (\w+) \{[^}]*?static constexpr int ([^;]+);/gm)].map(([, name, list]) => [
      name,
      [...list.matchAll(/(\w+) = (-?\d+)/g)].map(([, key, code]) => [key, +code]),
    ]),
  ),
);

const lists = Object.entries(codes).filter(([name]) => /^[A-Z]\w*[a-z]/.test(name));

test('each code has one name in the server and in the client', () => {
  assert.ok(lists.length >= 10);
  for (const [list, names] of lists) {
    assert.ok(structs[list], `${list} is no list of the game`);
    const byName = new Map(structs[list]);
    for (const [name, code] of Object.entries(names)) {
      const others = structs[list].filter(([, one]) => one === code).map(([one]) => one);
      assert.equal(byName.get(name) ?? code, code, `${list}.${name}`);
      assert.ok(!others.length || others.includes(name), `${list}.${name} is ${others} in the game`);
    }
  }
});

test('no file uses an undefined code name', () => {
  const isKnown = ([, list, name]) => !codes[list] || Object.hasOwn(codes[list], name);
  const lost = [...filesOf('server', '.js'), ...filesOf('tests/server', '.js')].flatMap(([file, text]) => {
    const short = Object.fromEntries(
      [...text.matchAll(/(\w+): (\w+)(?=[^}]* \} = require\('..\/codes'\))/g)].map(([, list, one]) => [
        one,
        list,
      ]),
    );
    return [...text.matchAll(/(?<![\w.])([A-Z]\w*)\.(\w+)/g)]
      .map(([all, list, name]) => [all, short[list] || list, name])
      .filter(use => !isKnown(use))
      .map(([all]) => `${file}: ${all}`);
  });
  assert.deepEqual(lost, []);
});

test('no file uses a number that has a code name', () => {
  const names = new Map(
    lists.flatMap(([list, codes]) => Object.entries(codes).map(([name, code]) => [code, `${list}.${name}`])),
  );
  const bare = [...filesOf('server', '.js'), ...filesOf('tests/server', '.js')]
    .filter(([file]) => !file.startsWith('server/content/'))
    .flatMap(([file, text]) =>
      [...text.matchAll(/(?<![\w.])\d{6,}\b/g)]
        .filter(([code]) => names.has(Number(code)))
        .map(([code]) => `${file}: ${code} is ${names.get(Number(code))}`),
    );
  assert.deepEqual(bare, []);
});
