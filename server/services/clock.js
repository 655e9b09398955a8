'use strict';
// What time it is in the game, and what is still to come. Whatever is due happens at its time, and in its order,
// also when the machine has slept or its clock was set.
const os = require('os');
const { acts } = require('./timers');
const { MINUTE, DAY } = require('./spans');

const LOOK = 3000; // ms
const NAP = MINUTE; // whoever misses more than that was away

// Who extends it keeps its `plans`, a Set, and says in `attempt(act)` what becomes of a fault, and in `wakeUp()`
// what else to do after a long sleep.
class Clock {
  constructor() {
    this.pass({ clock: undefined, present: undefined, time: 0, ran: 0 });
    this.rest();
  }
  // Members that nobody keeps
  pass(members) {
    for (const [name, value] of Object.entries(members))
      Object.defineProperty(this, name, { value, writable: true, configurable: true, enumerable: false });
  }
  // Nothing is awaited.
  rest() {
    clearTimeout(this.timer);
    this.pass({ timer: undefined, looks: Infinity, pauses: [] });
  }

  now() {
    return this.clock ?? this.tick(); // a clock that stands still is for tests, and for what was missed
  }
  // The machine's time. When somebody sets that back, this one goes on from where it was, as fast as the
  // machine runs or sleeps.
  tick() {
    const ran = os.uptime() * 1000;
    const time = Math.max(Date.now(), this.time + ran - this.ran);
    Object.assign(this, { time, ran });
    return Math.floor(time);
  }
  // A kept world goes on no earlier than it was. What the machine's clock said then tells how long it rested.
  resume({ time = 0, machine = Infinity }) {
    const now = this.tick();
    if (now < time) this.time = time + Math.max(0, now - machine);
  }
  // The number of the day, which begins at midnight UTC
  today() {
    return Math.floor(this.now() / DAY);
  }
  date() {
    return new Date(this.now()).toISOString();
  }
  // The time for players' own clocks: the present, also while they are told what they have missed
  get dbTime() {
    return new Date(this.present ?? this.now()).toISOString();
  }

  // `what` happens then to `who`: timers.js knows it by this name.
  at(time, what, ...who) {
    if (!acts.has(what)) throw new Error(`nobody knows what ${what} is`);
    if (who.some(one => typeof one === 'function')) throw new Error(`${what} would forget a function`);
    this.plans.add({ time, what, who });
    if (this.clock === undefined && time < this.looks) this.wait(time);
  }
  // Looks again at that time, and before it every few seconds: somebody may set the machine's clock, or
  // the machine sleeps.
  wait(time) {
    const now = this.now();
    clearTimeout(this.timer);
    this.looks = Math.max(now, Math.min(time, now + LOOK));
    this.timer = setTimeout(() => this.look(), Math.max(0, this.looks - now)).unref();
  }
  look() {
    if (this.clock !== undefined) return;
    const late = this.now() - this.looks;
    if (late < 0) this.wait(this.looks);
    else if (late < NAP) this.catchUp(this.looks);
    else this.wakeUp();
  }
  happen(plan) {
    this.plans.delete(plan);
    acts.get(plan.what)(...plan.who);
  }
  // Nothing waits any more for somebody who has left.
  forget(person) {
    for (const plan of this.plans) if (plan.who.includes(person)) this.plans.delete(plan);
  }
  // Everything that is due until then happens, each at its time.
  live(until) {
    for (;;) {
      const due = [...this.plans].filter(({ time }) => time <= until);
      if (!due.length) return void (this.clock = until);
      const next = due.reduce((a, b) => (b.time < a.time ? b : a));
      this.clock = Math.max(this.clock, next.time);
      this.happen(next);
    }
  }

  liveOn(until) {
    while (this.clock < until) this.attempt(() => this.live(until));
  }

  // For tests that say what time it is: until they say more, nothing happens, and late answers wait.
  goTo(time) {
    this.clock ??= time;
    this.liveOn(time);
    const due = this.pauses.filter(({ end }) => end <= time);
    this.pauses = this.pauses.filter(({ end }) => end > time);
    for (const { done } of due) done();
  }
  pause(milliseconds) {
    return new Promise(done => {
      if (this.clock === undefined) setTimeout(done, milliseconds);
      else this.pauses.push({ end: this.clock + milliseconds, done });
    });
  }

  // Lives through what was missed since then, each thing at its time. Of a long absence that is the first
  // day, in which all troops come home, and the last one.
  catchUp(since) {
    const now = this.now();
    const { clock } = this;
    const pass = (from, until) => {
      this.clock = from;
      this.liveOn(until);
    };
    this.present = now;
    pass(since, Math.min(now, since + DAY));
    pass(Math.max(since + DAY, now - DAY), now);
    Object.assign(this, { clock, present: undefined });
    if (clock === undefined) this.wait(Math.min(...[...this.plans].map(({ time }) => time)));
  }
}

module.exports = { Clock };
