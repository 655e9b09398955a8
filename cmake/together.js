// Chooses small sources that are compiled together, which takes little more than half the time on a fresh
// clone. Sources whose local names conflict aren't combined. An edited file leaves its group, so that later edits
// compile only that file.
// node cmake/together.js GROUPS FOLDERS...
'use strict';
const fs = require('fs');
const path = require('path');

const [MOST_FILES, MOST_BYTES] = [16, 70000]; // per group; large groups would finish last
const TOKENS =
  /\/\/.*|\/\*[^]*?\*\/|R"(\w*)\([^]*?\)\1"|"(?:\\.|[^"\\\n])*"|'(?:\\.|[^'\\\n])*'|^[ \t]*#(?:\\\n|.)*|\w+|::|->|[^\s\w]/gm;
const KEYWORDS = new Set(
  'alignas auto bool char class const constexpr double else enum false final float for if inline int namespace operator return static struct template this true typename using void while'.split(
    ' ',
  ),
);

const isName = token => /^[A-Za-z_]\w*$/.test(token) && !KEYWORDS.has(token);
const isMacro = token => /^[A-Z][A-Z_0-9]+$/.test(token);

const ROOTS = ['src', 'tests'].map(folder => path.join(__dirname, '..', folder));
const known = new Map();
const readOnce = file => known.get(file) || known.set(file, read(file)).get(file);

// All headers of the project that a file includes, directly or not
function see(file, seen = new Set()) {
  for (const header of readOnce(file).includes) {
    const found = ROOTS.map(root => path.join(root, header)).find(fs.existsSync);
    if (!found || seen.has(found)) continue;
    seen.add(found);
    see(found, seen);
  }
  return seen;
}

// The local names of a file, and all names that it uses
function read(file) {
  const text = fs.readFileSync(file, 'utf8');
  const tokens = (text.match(TOKENS) || []).filter(token => !/^("|'|R"|\/\/|\/\*)/.test(token));
  const own = new Set();
  const uses = new Set();
  const aliases = new Map();
  const includes = [];
  const scopes = [];
  let statement = [];
  let depth = 0; // of parentheses
  const isOpen = () => depth === 0 && scopes.every(scope => scope !== 'body');
  tokens.forEach((token, i) => {
    if (/^\s*#/.test(token)) {
      const [, macro] = token.match(/#\s*define\s+(\w+)/) || [];
      const [, header] = token.match(/#\s*include\s+"(.*)"/) || [];
      if (macro) own.add(macro);
      if (header) includes.push(header);
      return;
    }
    const before = tokens[i - 1];
    const after = tokens[i + 1];
    if (isName(token) && !['.', '->', '::'].includes(before)) {
      uses.add(token);
      const [kind] = statement;
      const isValue = statement.includes(':') || statement.lastIndexOf('=') > statement.lastIndexOf(',');
      if (
        isOpen() &&
        !isMacro(token) &&
        !isValue &&
        kind !== 'namespace' &&
        statement[1] !== 'namespace' &&
        ['(', '{', '=', ';', ',', '[', ':', '}'].includes(after)
      )
        own.add(token);
      if (isOpen() && kind === 'using' && after === '=')
        aliases.set(token, tokens.slice(i + 2, tokens.indexOf(';', i)).join(' '));
    }
    if (token === '(') depth++;
    if (token === ')') depth--;
    if (token === '{') scopes.push(['namespace', 'enum'].includes(statement[0]) ? statement[0] : 'body');
    if (token === '}') scopes.pop();
    const isCall = token === ')' && depth === 0 && isMacro(statement[0] || '');
    if (isCall || ['{', '}', ';'].includes(token)) statement = [];
    else statement.push(token);
  });
  return { file, size: text.length, own, uses, aliases, includes };
}

// Whether a local name of one file also exists in the other file or its headers
function clash(a, b) {
  const isSame = name => a.aliases.has(name) && a.aliases.get(name) === b.aliases.get(name);
  const isMeant = name =>
    b.uses.has(name) ||
    [...b.headers].some(header => !a.headers.has(header) && readOnce(header).uses.has(name));
  return [...a.own].some(name => (b.own.has(name) && !isSame(name)) || (b.given.has(name) && isMeant(name)));
}

const suit = (group, source) => group.every(other => !clash(other, source) && !clash(source, other));
const sizeOf = group => group.reduce((sum, { size }) => sum + size, 0);
const load = file => {
  const headers = see(file);
  return {
    ...readOnce(file),
    headers,
    given: new Set([...headers].flatMap(header => [...readOnce(header).own])),
  };
};
const editedAt = file => fs.statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? Infinity;

function groupsIn(folder) {
  const groups = [];
  const sources = fs
    .readdirSync(folder)
    .filter(name => name.endsWith('.cpp'))
    .map(name => load(path.join(folder, name)));
  for (const source of sources.sort((a, b) => b.size - a.size)) {
    const group = groups.find(
      one => one.length < MOST_FILES && sizeOf(one) + source.size <= MOST_BYTES && suit(one, source),
    );
    if (group) group.push(source);
    else groups.push([source]);
  }
  return groups;
}

// Groups only lose members, so that no other file has to be compiled again.
function left(files, begun) {
  const group = [];
  for (const source of files.filter(file => editedAt(file) < begun).map(load))
    if (suit(group, source)) group.push(source);
  return group;
}

const [kept, ...folders] = process.argv.slice(2);
const groups = fs.existsSync(kept)
  ? JSON.parse(fs.readFileSync(kept)).map(files => left(files, editedAt(kept)))
  : folders.flatMap(groupsIn);
if (!fs.existsSync(kept))
  fs.writeFileSync(kept, JSON.stringify(groups.map(group => group.map(({ file }) => file))));
const quoted = files => files.map(file => `"${file}"`).join(' ');
groups.forEach((group, i) => {
  if (group.length > 1)
    console.log(
      `set_source_files_properties(${quoted(group.map(({ file }) => file))} PROPERTIES UNITY_GROUP ${i})`,
    );
});
const watched = new Set(
  groups
    .filter(({ length }) => length > 1)
    .flat()
    .flatMap(({ file, headers }) => [file, ...headers]),
);
console.log(`set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${quoted([...watched])})`);
