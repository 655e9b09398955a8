'use strict';
// Thrown by rules to refuse a request. The reply has the code, for which the client has a text.
class Refusal extends Error {
  constructor(code, members) {
    super(code);
    this.reply = { result: false, err: { code, ...members } };
  }
}

module.exports = { Refusal, refuse: (code, members) => new Refusal(code, members) };
