// people.ts: what it costs to put up women, each with a body of her own, against men, who share one.

import { Vector3 } from 'three';
import { femaleNpc } from '../../game/src/body/design/person';
import { yoxiHairOn } from '../../game/src/body/design/wear-hair';
import { newBallisticsFrame, traceShot } from '../../game/src/body/health/ballistics';
import type { Human } from '../../game/src/body/human/human';
import { addPerson, labHub, play } from '../../game/src/body/human/test-hub';
import type { Row } from './rows';

const CROWD = 30;
const ROUNDS = 5;

export function benchPeople(): Row[] {
  const men = Array.from({ length: ROUNDS }, () => crowd(false)).reduce(least);
  const women = Array.from({ length: ROUNDS }, () => crowd(true)).reduce(least);
  return [
    { what: '30 men put up', value: men[0], unit: 'ms' },
    { what: '30 women put up', value: women[0], unit: 'ms (goal: 3 times as long)' },
    { what: 'first ray at each of 30 men', value: men[1], unit: 'ms' },
    { what: 'first ray at each of 30 women', value: women[1], unit: 'ms (goal: 3 times as long)' },
    { what: 'a frame of 30 men', value: men[2], unit: 'ms' },
    { what: 'a frame of 30 women', value: women[2], unit: 'ms' },
  ];
}

type Costs = [made: number, ray: number, frame: number];
const least = (a: Costs, b: Costs): Costs => [0, 1, 2].map((i) => Math.min(a[i], b[i])) as Costs;

let round = 0;
const at = new Vector3();

function crowd(women: boolean): Costs {
  const game = labHub();
  game._id = CROWD * round++; // others each time: what is kept of the last ones doesn't count
  const people: Human[] = [];
  const made = timed(() => {
    for (let i = 0; i < CROWD; i++) {
      const place = { x: (i % 6) - 3, z: Math.floor(i / 6) - 8 };
      const h = addPerson(game, women ? { ...place, outfit: femaleNpc(game._id) } : place);
      yoxiHairOn(h);
      people.push(h);
    }
  });
  newBallisticsFrame();
  const ray = timed(() => {
    for (const { def, rag, cutMask } of people) {
      at.fromArray(rag.x, 3 * def.CHEST);
      traceShot({ def, rag, cutMask }, at.x, at.y, at.z + 5, 0, 0, -1, 10, 62);
    }
  });
  play(game, 1);
  return [made, ray, timed(() => play(game, 1)) / 60];
}

function timed(work: () => void): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}
