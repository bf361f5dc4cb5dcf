// pool.ts: what a day's effect can be: a command of the terminal, with a value.

export type Value = boolean | number | string;

/**
 * pickDay() hands out the entry of POOL itself, not a copy; readonly keeps a caller from changing
 * it for later days. Entries may share a command: short and tall both use playersize, with 0.2 and
 * 4.
 */
export interface DailyEffect {
  /**
   * Unique within the pool, unlike the command; the tests name a day's effect by it.
   */
  readonly id: string; // of its texts: `dfx.ID`
  /**
   * Not always the same as the id: autofix runs fixcar, and creeper runs creeperohman.
   */
  readonly cmd: string;
  /**
   * Its type depends on the command: setplanet and bulletfx take a name, playersize and hpset a
   * number, and switches such as mirror take true.
   */
  readonly v: Value;
}

/** In this order for good, or days change their effect. */
export const POOL: readonly DailyEffect[] = [
  { id: 'space', cmd: 'setplanet', v: 'space' },
  { id: 'moon', cmd: 'setplanet', v: 'moon' },
  { id: 'mars', cmd: 'setplanet', v: 'mars' },
  { id: 'jupiter', cmd: 'setplanet', v: 'jupiter' },
  { id: 'saturn', cmd: 'setplanet', v: 'saturn' },
  { id: 'pluto', cmd: 'setplanet', v: 'pluto' },
  { id: 'sun', cmd: 'setplanet', v: 'sun' },
  { id: 'ironnpc', cmd: 'ironnpc', v: true },
  { id: 'flimbrot', cmd: 'flimbrot', v: true },
  { id: 'couple', cmd: 'couple', v: true },
  { id: 'rainblood', cmd: 'rainblood', v: true },
  { id: 'safehouse', cmd: 'safehouse', v: true },
  { id: 'steve', cmd: 'steve', v: true },
  { id: 'devday', cmd: 'devday', v: true },
  { id: 'myturn', cmd: 'myturn', v: true },
  { id: 'npcnodie', cmd: 'npcnodie', v: true },
  { id: 'longdark', cmd: 'longdark', v: true },
  { id: 'mirror', cmd: 'mirror', v: true },
  { id: 'fullwhite', cmd: 'fullwhite', v: true },
  { id: 'short', cmd: 'playersize', v: 0.2 },
  { id: 'tall', cmd: 'playersize', v: 4 },
  { id: 'jump', cmd: 'jumpbonus', v: 3 },
  { id: 'fast', cmd: 'playerspeed', v: 2 },
  { id: 'noclip', cmd: 'noclip', v: true },
  { id: 'hpset', cmd: 'hpset', v: 1000 },
  { id: 'norecoil', cmd: 'norecoil', v: true },
  { id: 'explosive', cmd: 'bulletfx', v: 'explosive' },
  { id: 'incendiary', cmd: 'bulletfx', v: 'incendiary' },
  { id: 'justword', cmd: 'justword', v: true },
  { id: 'fullammo', cmd: 'fullammo', v: true },
  { id: 'justcoolframe', cmd: 'justcoolframe', v: true },
  { id: 'edance', cmd: 'edance', v: true },
  { id: 'autofix', cmd: 'fixcar', v: true },
  { id: 'carspeed', cmd: 'carspeed', v: 3 },
  { id: 'creeper', cmd: 'creeperohman', v: true },
];
