// world.ts: how many questions the static world answers in a second, in the lab and among 5,000 boxes.

import { randomizer } from '../../game/src/core/random';
import { randomField } from '../../game/src/world/random-field';
import { World } from '../../game/src/world/world';
import type { Row } from './rows';

const ROUND = 4096; // places asked in turn
const TIME = 60; // ms for one measurement

export function benchWorld(): Row[] {
  return [new World(null), randomField(5000)].flatMap(rowsOf);
}

function rowsOf(W: World): Row[] {
  const random = randomizer(3);
  const spots = Float64Array.from({ length: ROUND * 6 }, (_, i) =>
    i % 6 === 1 ? 2 * random() : (random() * 2 - 1) * (i % 6 < 3 ? 40 : 1),
  );
  const normal = { x: 0, y: 0, z: 0, set };
  const walker = { x: 0, y: 0, z: 0 };
  const list = new Int32Array(128);

  const queries: Record<string, (k: number) => void> = {
    rays(k) {
      W.raycast(spots[k], spots[k + 1], spots[k + 2], spots[k + 3], spots[k + 4], spots[k + 5], 60, normal);
    },
    // A drop of blood in one step
    segments(k) {
      const [x, y, z] = [spots[k], spots[k + 1], spots[k + 2]];
      W.segment(x, y, z, x + 0.1 * spots[k + 3], y - 0.1, z + 0.1 * spots[k + 5], normal);
    },
    spheres(k) {
      W.sphere(spots[k], spots[k + 1], spots[k + 2], 0.1, normal);
    },
    // A body gathers the boxes near it once and asks for 32 particles
    'particles of a body'(k) {
      const [x, y, z] = [spots[k], spots[k + 1], spots[k + 2]];
      const count = W.boxesIn(x - 1, z - 1, x + 1, z + 1, list);
      for (let i = 0; i < 32; i++) {
        const px = x + 0.05 * i - 0.8;
        W.sphereList(px, y, z, 0.1, normal, list, count, px, y + 0.01, z);
      }
    },
    ground(k) {
      W.groundAt(spots[k], spots[k + 2], spots[k + 1]);
    },
    'walking pushes'(k) {
      walker.x = spots[k];
      walker.z = spots[k + 2];
      W.pushCircle(walker, 0.3, 0.3);
    },
  };
  return Object.entries(queries).map(([what, ask]) => ({
    what: `${what}, ${W.boxCount} boxes`,
    value: perSecond(ask) / 1e6,
    unit: 'million/s',
  }));
}

function set(this: { x: number; y: number; z: number }, x: number, y: number, z: number): void {
  this.x = x;
  this.y = y;
  this.z = z;
}

/** The best of several measurements: other work on the machine only ever slows one down. */
function perSecond(ask: (k: number) => void): number {
  let best = 0;
  for (let run = 0; run < 5; run++) {
    const start = performance.now();
    let asked = 0;
    while (performance.now() - start < TIME) {
      for (let i = 0; i < ROUND; i++) ask(i * 6);
      asked += ROUND;
    }
    best = Math.max(best, (asked / (performance.now() - start)) * 1000);
  }
  return best;
}
