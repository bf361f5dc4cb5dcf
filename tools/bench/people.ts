// people.ts: what it costs to put up women, each with a face and so a mesh of her own, beside men, who share one. It cannot
// come near theirs; but who appears while people play must not hold up the frame.

import { Vector3 } from 'three';
import { femaleNpc } from '../../game/src/body/design/person';
import { yoxiHairOn } from '../../game/src/body/design/wear-hair';
import { newBallisticsFrame, traceShot } from '../../game/src/body/health/ballistics';
import type { Human } from '../../game/src/body/human/human';
import { addPerson, labHub, play } from '../../game/src/body/human/test-hub';
import type { Row } from './rows';

const CROWD = 30;
const ROUNDS = 10;

export function benchPeople(): Row[] {
  const rounds = Array.from({ length: ROUNDS }, () => [crowd(false), crowd(true)]); // they take turns
  const [men, women] = [0, 1].map((who) => rounds.map((round) => round[who]).reduce(least));
  return [
    { what: 'a man put up', value: men[0] / CROWD, unit: 'ms' },
    { what: 'a woman put up', value: women[0] / CROWD, unit: 'ms (goal: below 4)' },
    { what: 'first ray at a man', value: men[1] / CROWD, unit: 'ms' },
    { what: 'first ray at a woman', value: women[1] / CROWD, unit: 'ms (goal: below 0.5)' },
    { what: `a frame of ${CROWD} men`, value: men[2], unit: 'ms' },
    { what: `a frame of ${CROWD} women`, value: women[2], unit: 'ms' },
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
