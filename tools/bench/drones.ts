// drones.ts: what the contacts of a fast drone cost in a crowd, as a share of all that a frame works out.

import { Quaternion, Vector3 } from 'three';
import { addMind, live } from '../../game/src/body/mind/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { probe } from '../../game/src/weapons/drone/contacts';
import { KINDS } from '../../game/src/weapons/drone/kinds';
import { rangeHub } from '../../game/src/weapons/trial';
import type { Row } from './rows';
import { bestRound } from './timing';

const PEOPLE = 30;
const SPEED = 22; // m/s
const STEPS = 4; // of at most 0.1 m in a sixtieth of a second
const FRAMES = 120;
const ROUNDS = 6;
const HEIGHT = 2.1; // m, so close over their heads that nobody is left out early

export function benchDrones(): Row[] {
  const game = rangeHub();
  for (let i = 0; i < PEOPLE; i++) addMind(game, { x: (i % 6) - 2.5, z: 1.2 * Math.floor(i / 6) });
  live(game, 1);
  const step = bestRound(ROUNDS, () => live(game, 2 * H * FRAMES)) / FRAMES;
  const shares = (['fpv', 'kamikaze'] as const).map((kind): Row => {
    const shape = { kind, K: KINDS[kind], quat: new Quaternion() };
    const ms = bestRound(ROUNDS, () => fly(shape)) / FRAMES;
    return { what: `contacts, ${kind}`, value: (100 * ms) / step, unit: '% of the step (goal: below 15)' };
  });
  return [{ what: `step with ${PEOPLE} people`, value: step, unit: 'ms per frame' }, ...shares];

  function fly(shape: Parameters<typeof probe>[1]): void {
    const ahead = new Vector3(0, 0, 1);
    const from = new Vector3(0.1, HEIGHT, -1);
    const to = new Vector3();
    for (let i = 0; i < FRAMES * STEPS; i++) {
      to.copy(from).addScaledVector(ahead, SPEED / 60 / STEPS);
      probe(game, shape, from, to, ahead);
      from.copy(to);
      if (from.z > 6) from.z = -1;
    }
  }
}
