// blasts.ts: a hand grenade in the midst of thirty people, and as many things lying about as there can be, beside the
// people's own step, while they are busy.

import { Vector3 } from 'three';
import { newBallisticsFrame } from '../../game/src/body/health/ballistics';
import { posedSkin } from '../../game/src/body/health/posed-skin';
import { addMind, live } from '../../game/src/body/mind/trial';
import type { Game } from '../../game/src/game';
import { blastHub } from '../../game/src/weapons/blast/trial';
import type { ThrownKind } from '../../game/src/weapons/thrown/kinds';
import { keepBusy } from './busy';
import type { Row } from './rows';
import { seeded } from './seeded';

const PEOPLE = 30;
const APART = 1.6; // m
const THINGS = 64;
const ROUNDS = 40;
const WARM = 25; // of them, until the code has been compiled as it stays
const FRAME = 1 / 60; // s
const FRAMES = 600;

export function benchBlasts(): Row[] {
  return seeded(measure);
}

function measure(): Row[] {
  const grenades = Array.from({ length: ROUNDS }, () => explode(crowd())).slice(WARM);
  const things = crowd();
  // The least of each: other work on the machine only ever slows one down.
  const [step, grenade, job] = (['before', 'now', 'later'] as const).map((key) =>
    Math.min(...grenades.map((each) => each[key])),
  );
  litter(things);
  const lying = Math.min(...times(things, ({ grenades }) => grenades.step(FRAME)));
  return [
    { what: `a step of the game with ${PEOPLE} people`, value: step, unit: 'ms' },
    {
      what: 'a grenade among them',
      value: grenade / step,
      unit: 'steps (goal: 3)',
    },
    { what: 'the worst job that it leaves', value: job, unit: 'ms' },
    { what: `${THINGS} things that lie about`, value: lying / step, unit: 'steps (goal: 0.1)' },
  ];
}

/** With a gap in the middle. */
function crowd(): Game {
  const game = blastHub();
  for (let n = 0; n < PEOPLE; n++) {
    addMind(game, { x: ((n % 6) - 2.5) * APART, z: (Math.floor(n / 6) - 2) * APART });
  }
  live(game, 0.5);
  for (const c of game.creatures) posedSkin(c); // as if shots had passed them: room for a skin is made once
  game.blood.scorch(new Vector3(20, 0, 20), new Vector3(0, 1, 0), 0.5); // so is room for stains
  return game;
}

/** Milliseconds of a step before it, of the explosion, and of the worst job that it leaves. */
function explode(game: Game): { before: number; now: number; later: number } {
  keepBusy(game);
  const before = time(() => live(game, FRAME));
  newBallisticsFrame(); // all skins are asked for anew
  const now = time(() => game.explode(new Vector3(0, 0.03, 0.4)));
  let later = 0;
  for (let job = game.later.shift(); job; job = game.later.shift()) later = Math.max(later, time(job));
  return { before, now, later };
}

function litter(game: Game): void {
  const kinds: ThrownKind[] = ['frag', 'rock', 'c4', 'axe', 'flash', 'gl40'];
  for (let n = 0; n < THINGS; n++) {
    const at = new Vector3((n % 8) - 3.5, 0.3, Math.floor(n / 8) - 3.5);
    game.grenades.spawn(at, new Vector3(), Number.POSITIVE_INFINITY, kinds[n % kinds.length]);
  }
  for (let t = 0; t < 3; t += FRAME) game.grenades.step(FRAME);
}

const times = (game: Game, work: (game: Game) => void) =>
  Array.from({ length: FRAMES }, () => time(() => work(game)));

function time(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}
