'use strict';
// A request that the rules turn down: the player is told the code.
class Refusal extends Error {
  constructor(code, members) {
    super(code);
    this.reply = { result: false, err: { code, ...members } };
  }
}

module.exports = { Refusal, refuse: (code, members) => new Refusal(code, members) };
