'use strict';

const assert = require('assert');
const path = require('path');
const test = require('node:test');

const { check, findFaults } = require('../../tools/check/coroutines.js');

test('no coroutine has a form that the compiler miscompiles', () => {
  const root = path.join(__dirname, '../..');
  assert.deepStrictEqual(check([path.join(root, 'src'), path.join(root, 'tests')]), []);
});

test('correct forms are accepted', () => {
  const sound = `
    Sequence Splash::Show(Ref<Sprite> logo, const char* name) {
      co_await Seconds(1.5f);  // not co_await x
      if (logo) co_await popup->loader.Wait(names[0], "{?", 1'000);
      else co_await engine::Until(&ready_);
      const auto reply = co_await Request<Reply>(path);
      auto empty = [](int i) -> Sequence { co_await NextFrame(); };
    }
    Inner operator co_await() &&;`;
  assert.deepStrictEqual(findFaults(sound), []);
});

for (const [name, line] of Object.entries({
  'braces in the arguments': 'co_await Load({path, 1});',
  'a choice in the arguments': 'co_await Seconds(fast ? 1 : 2);',
  'a lambda in the arguments': 'co_await Until([this] { return open_; });',
  'a value used at once': 'int x = (co_await Load(path)).size();',
  'a member of the result': 'auto x = co_await Load(path).value;',
  'a condition': 'if (co_await Ask()) Close();',
  'an argument of a call': 'Show(co_await Load(path));',
  'a result by reference': 'auto& x = co_await Load(path);',
  'a return': 'return co_await Load(path);',
  'a plain variable': 'co_await wait;',
  'a call on a fresh object': 'co_await Loader(path).Run();',
  'a parameter by reference': 'Sequence Show(const std::string& name);',
  'a view as parameter': 'Sequence Popup::Show(std::string_view name) {',
  'a plain pointer': 'Sequence Popup::Show(Node* node) {',
  'a lambda that captures': 'auto f = [this](int i) -> Sequence { };',
  'a lambda with a reference': 'auto f = [](Reply& r) -> Sequence { };',
}))
  test(`${name} is found`, () => {
    assert.deepStrictEqual(
      findFaults(`void f() {\n  ${line}\n}`).map(f => f.line),
      [2],
    );
  });
