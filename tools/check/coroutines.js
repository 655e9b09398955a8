// Finds coroutines in a form that g++ 12 compiles wrongly without a warning.
//   node tools/check/coroutines.js [FOLDER or FILE ...]
'use strict';

const fs = require('fs');
const path = require('path');

// Replaces comments, strings and character literals by blanks, which keeps all positions.
function blankLiterals(code) {
  const skip =
    /\/\/[^\n]*|\/\*[\s\S]*?\*\/|R"([^(\s]*)\([\s\S]*?\)\1"|"(?:\\.|[^"\\\n])*"|(?<![0-9a-zA-Z])'(?:\\.|[^'\\\n])+'/g;
  return code.replace(skip, text => text.replace(/[^\n]/g, text[0] === '/' ? ' ' : '0'));
}

// Position after the bracket that closes the one at `from`
function endOfBracket(code, from) {
  let depth = 0;
  for (let i = from; i < code.length; i++) {
    if ('([{'.includes(code[i])) depth++;
    if (')]}'.includes(code[i]) && --depth === 0) return i + 1;
  }
  return code.length;
}

function awaitFault(code, at) {
  const before = code.slice(0, at).trimEnd();
  if (!/([;{})]|\belse|\bdo|[;{})]\s*(const\s+)?auto\s+\w+\s*=)$/.test(before))
    return 'co_await stands only in `co_await f(args);` and `auto x = co_await f(args);`';
  const call = /^co_await\s+\w+(?:(?:::|\.|->)\w+)*(?:<[\w:,\s]*>)?\s*(?=\()/.exec(code.slice(at, at + 300));
  if (!call) return 'co_await needs a plain call';
  const open = at + call[0].length;
  const end = endOfBracket(code, open);
  if (/[{?]/.test(code.slice(open, end)))
    return 'what has braces, ?: or a lambda goes into a named variable before co_await';
  if (!/^\s*;/.test(code.slice(end))) return 'nothing may follow the call that co_await waits for';
  return null;
}

function parameterFault(parameters) {
  if (/&|\bstring_view\b/.test(parameters)) return 'a coroutine takes its parameters by value';
  if (/\*/.test(parameters.replace(/const char\s*\*/g, '')))
    return 'a coroutine takes Ptr or Ref, no plain pointer';
  return null;
}

// Returns [{line, text}] for a source text.
function findFaults(source) {
  const code = blankLiterals(source);
  const found = [];
  const note = (at, text) => text && found.push({ line: code.slice(0, at).split('\n').length, text });
  for (const m of code.matchAll(/\bco_(await|yield)\b/g)) {
    if (/operator\s*$/.test(code.slice(0, m.index))) continue;
    note(m.index, m[1] === 'yield' ? 'no co_yield' : awaitFault(code, m.index));
  }
  for (const m of code.matchAll(/\bSequence\s+[\w:]+\s*(?=\()/g)) {
    const open = m.index + m[0].length;
    note(m.index, parameterFault(code.slice(open, endOfBracket(code, open))));
  }
  for (const m of code.matchAll(/\[([^\][]*)\]\s*(\([^{};]*\))?[\w\s]*->\s*(engine::)?Sequence\b/g))
    note(m.index, m[1].trim() ? 'a coroutine lambda captures nothing' : parameterFault(m[2] || ''));
  return found.sort((a, b) => a.line - b.line);
}

function sources(place) {
  if (!fs.statSync(place).isDirectory()) return [place];
  return fs
    .readdirSync(place, { recursive: true })
    .filter(name => /\.(cpp|h)$/.test(name))
    .map(name => path.join(place, name));
}

function check(places) {
  return places
    .flatMap(sources)
    .flatMap(file => findFaults(fs.readFileSync(file, 'utf8')).map(f => `${file}:${f.line}: ${f.text}`));
}

module.exports = { findFaults, check };

if (require.main === module) {
  const places = process.argv.slice(2);
  const lines = check(places.length ? places : [path.join(__dirname, '../../src')]);
  for (const line of lines) console.log(line);
  process.exitCode = lines.length ? 1 : 0;
}
