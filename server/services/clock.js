'use strict';
// The game's clock and its timers. Each timer runs at its time and in order, also when the machine has slept or its
// clock was set.
const os = require('os');
const { handlers } = require('./timers');
const { MINUTE, DAY } = require('./durations');

const CHECK_INTERVAL = 3000; // ms
const SLEEP = MINUTE; // a timer that is later than this means that the machine has slept

// A subclass has `timers` (a Set that is saved), `runLogged(act)`, which logs errors, and `catchUpAfterSleep()`, which is
// called after a long sleep.
class Clock {
  constructor() {
    this.setTransient({ clock: undefined, presentTime: undefined, time: 0, uptime: 0 });
    this.stopTimerAndDropPauses();
  }
  // Defines members that aren't saved.
  setTransient(members) {
    for (const [name, value] of Object.entries(members))
      Object.defineProperty(this, name, { value, writable: true, configurable: true, enumerable: false });
  }
  stopTimerAndDropPauses() {
    clearTimeout(this.systemTimer);
    this.setTransient({ systemTimer: undefined, nextCheck: Infinity, pauses: [] });
  }

  // `clock` is set in tests, and while missed timers run.
  now() {
    return this.clock ?? this.monotonicSystemTime();
  }
  // The system's time, but never earlier than before: when somebody sets the system's clock back, this one continues
  // at the speed of the machine's uptime.
  monotonicSystemTime() {
    const uptime = os.uptime() * 1000;
    const time = Math.max(Date.now(), this.time + uptime - this.uptime);
    Object.assign(this, { time, uptime });
    return Math.floor(time);
  }
  // Continues a saved game: `time` is its time when it was saved, `machine` the system's. The game's time may have been
  // ahead of the system's; the difference of the system's times tells how long the server was down.
  resumeSavedTimePlusDowntime({ time = 0, machine = Infinity }) {
    const now = this.monotonicSystemTime();
    if (now < time) this.time = time + Math.max(0, now - machine);
  }
  // The number of the day, which begins at midnight UTC
  dayNumber() {
    return Math.floor(this.now() / DAY);
  }
  isoNow() {
    return new Date(this.now()).toISOString();
  }
  // The time for the clients' clocks: the present, also in pushes that are sent while missed timers run
  get dbTime() {
    return new Date(this.presentTime ?? this.now()).toISOString();
  }

  // Schedules a timer. `name` is one of `registerTimers`; `args` are saved with the game.
  schedule(time, name, ...args) {
    if (!handlers.has(name)) throw new Error(`unknown timer ${name}`);
    if (args.some(one => typeof one === 'function')) throw new Error(`${name} can't save a function`);
    this.timers.add({ time, name, args });
    if (this.clock === undefined && time < this.nextCheck) this.setSystemTimer(time);
  }
  // Checks the timers at that time, but at least every few seconds, since the system's clock may be set and the machine
  // may sleep.
  setSystemTimer(time) {
    const now = this.now();
    clearTimeout(this.systemTimer);
    this.nextCheck = Math.max(now, Math.min(time, now + CHECK_INTERVAL));
    this.systemTimer = setTimeout(() => this.runDueTimers(), Math.max(0, this.nextCheck - now)).unref();
  }
  runDueTimers() {
    if (this.clock !== undefined) return;
    const late = this.now() - this.nextCheck;
    if (late < 0) this.setSystemTimer(this.nextCheck);
    else if (late < SLEEP) this.catchUp(this.nextCheck);
    else this.catchUpAfterSleep();
  }
  runTimer(timer) {
    this.timers.delete(timer);
    handlers.get(timer.name)(...timer.args);
  }
  cancelTimersOf(person) {
    for (const timer of this.timers) if (timer.args.includes(person)) this.timers.delete(timer);
  }
  // Runs all timers that are due until then, each with the clock at its time.
  runUntil(until) {
    for (;;) {
      const due = [...this.timers].filter(({ time }) => time <= until);
      if (!due.length) return void (this.clock = until);
      const next = due.reduce((a, b) => (b.time < a.time ? b : a));
      this.clock = Math.max(this.clock, next.time);
      this.runTimer(next);
    }
  }
  // Like `runUntil`, but logs the errors of timers and continues.
  runUntilDespiteErrors(until) {
    while (this.clock < until) this.runLogged(() => this.runUntil(until));
  }

  // Sets the clock of a test. It stands still until the next call, and so do timers and delayed replies.
  advanceTo(time) {
    this.clock ??= time;
    this.runUntilDespiteErrors(time);
    const due = this.pauses.filter(({ end }) => end <= time);
    this.pauses = this.pauses.filter(({ end }) => end > time);
    for (const { resolve } of due) resolve();
  }
  delay(milliseconds) {
    return new Promise(resolve => {
      if (this.clock === undefined) setTimeout(resolve, milliseconds);
      else this.pauses.push({ end: this.clock + milliseconds, resolve });
    });
  }

  // Runs the timers that were missed since then. After a long absence that means those of the first day, in which all
  // troops come home, then those of the last day; all that were due between them run at its start.
  catchUp(since) {
    const now = this.now();
    const { clock } = this;
    const setClockAndRunUntil = (from, until) => {
      this.clock = from;
      this.runUntilDespiteErrors(until);
    };
    this.presentTime = now;
    setClockAndRunUntil(since, Math.min(now, since + DAY));
    setClockAndRunUntil(Math.max(since + DAY, now - DAY), now);
    Object.assign(this, { clock, presentTime: undefined });
    if (clock === undefined) this.setSystemTimer(Math.min(...[...this.timers].map(({ time }) => time)));
  }
}

module.exports = { Clock };
