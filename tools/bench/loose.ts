// loose.ts: what 72 small things cost asleep, and while all of them are thrown about between rows of boxes.

import { Vector3 } from 'three';
import { mindHub } from '../../game/src/body/mind/trial';
import { H, type TrialBox } from '../../game/src/body/ragdoll/trial';
import { Loose } from '../../game/src/world/loose/loose';
import type { Row } from './rows';
import { bestRound } from './timing';

const STEPS = 600;
const ROUNDS = 8;
const EVERY = 60; // substeps between two throws
const THINGS = 72;

/**
 * Two rows of 20 boxes, at z = -1 and z = 1, with x from -8 to 7.2. The things are laid out
 * between them along z = 0, from x = -7 to 7.2.
 */
const seats = Array.from(
  { length: 40 },
  (_, i): TrialBox => [0.8 * (i % 20) - 8, 0.25, i < 20 ? -1 : 1, 0.4, 0.5, 1],
);
const calm = new Vector3();
const noWind = () => false;

export function benchLoose(): Row[] {
  const half = { bag: new Vector3(0.28, 0.11, 0.2), can: new Vector3(0.033, 0.06, 0.033) };
  const loose = new Loose(
    mindHub(seats),
    Object.entries(half).map(([kind, half]) => ({ kind, half, geo: null })),
  );
  for (let i = 0; i < THINGS; i++) loose.add(i % 2 ? 'bag' : 'can', 0.2 * i - 7, 0.12, 0);
  // A round's time in ms becomes us per substep: 6 ms for 600 substeps give 10 us. With a push,
  // that runs at substeps 0, 60 and so on up to 540, ten times a round, and its own cost is
  // included.
  const perStep = (push?: () => void) =>
    (1000 / STEPS) *
    bestRound(ROUNDS, () => {
      for (let n = 0; n < STEPS; n++) {
        if (n % EVERY === 0) push?.();
        loose.step(H, calm, noWind);
      }
    });
  // Has to come before the throws: both figures use the same things, and a throw wakes and moves
  // them.
  const asleep = perStep();
  const thrown = perStep(() => {
    for (const it of loose.list) {
      loose.wake(it);
      it.v.randomDirection().multiplyScalar(2);
    }
  });
  return [
    { what: `${THINGS} loose things asleep`, value: asleep, unit: 'us per substep' },
    { what: 'all of them thrown about', value: thrown, unit: 'us per substep' },
  ];
}
