// stains.ts: the same marks of blood on a concrete floor, a tiled one and a painted wall, from fresh on the left to an
// hour old on the right.
// --arg on=concrete|tiles|wall  --arg from=close|standing|3m  --arg mark=pool|drops|smear|hand|soot: one of them alone
// --arg speed=X  how fast blood dries  --arg clock=S  the time on the blood's clock
// --arg x=M      what stands in the middle of the close view: -1.125 is fresh, then every 0.45 m older

import { Vector3 } from 'three';
import { BloodSurface } from '../../../game/src/fx/paint/blood-surface';
import { BR, STAMP } from '../../../game/src/fx/paint/brushes';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const AGES = [3600, 600, 240, 90, 30, 0]; // s, painted in this order
const APART = 0.45; // m

interface Ground {
  colour: number;
  upright?: boolean;
}

const GROUNDS: Record<string, Ground> = {
  concrete: { colour: 0x7d8386 },
  tiles: { colour: 0xe6e8e4 },
  wall: { colour: 0xc9c2ae, upright: true },
};

const UP = new Vector3(0, 1, 0);
const OUT = new Vector3(0, 0, 1);

/** Marks around a point of the ground: x to the right, y towards the eye or down the wall. */
type Draw = (
  put: (type: number, x: number, y: number, sx: number, sy: number, amt: number, ...p: number[]) => void,
) => void;

const MARKS: Record<string, Draw> = {
  pool: (put) => {
    put(BR.POOL, 0, -0.28, 0.1, 0.1, 1.7);
    put(BR.POOL, 0.05, -0.22, 0.07, 0.07, 1.7);
  },
  drops: (put) => {
    for (let i = 0; i < 9; i++) {
      const size = 0.0025 * 1.3 ** i; // m
      const tail = i % 2 ? 2.2 : 0;
      put(BR.DROP, 0.04 * i - 0.16, 0.03 * (i % 3) - 0.06, 1.4 * size, size, 0.6, 0.3, tail, 0.5, 1);
    }
    put(BR.MIST, 0, -0.02, 0.12, 0.08, 0.9);
  },
  smear: (put) => put(BR.SMEAR, 0, 0.12, 0.17, 0.035, 0.45, 0, 0.15, 0.6, 0),
  hand: (put) => put(BR.STAMP, 0, 0.27, 0.1, 0.1, 0.3, 0, STAMP.HAND, 0),
};

/** It would hide the others. */
const SOOT: Record<string, Draw> = { soot: (put) => put(BR.SOOT, 0, 0, 0.2, 0.2, 2, 0) };

export const show: Show = ({ renderer, scene, camera, args }) => {
  const { colour, upright } = choose(args, 'on', GROUNDS, 'concrete');
  const world = new World(renderer, null, {
    id: 'trial',
    build(w) {
      w._box(0, upright ? 1.5 : 0.05, upright ? -0.1 : 0, 4, upright ? 3 : 0.1, upright ? 0.2 : 2, colour);
      return emptyCourse();
    },
  });
  const surf = new BloodSurface(renderer, world);
  surf.envRT?.capture();
  const marks = args.get('mark')
    ? [choose(args, 'mark', { ...MARKS, ...SOOT }, 'pool')]
    : Object.values(MARKS);
  const now = Number(args.get('clock') ?? AGES[0]);
  surf.dry = Number(args.get('speed') ?? 1);

  const n = upright ? OUT : UP;
  const middle = new Vector3(0, upright ? 1.4 : 0.1, 0);
  for (const [i, age] of AGES.entries()) {
    surf.time = Math.max(0, now - age);
    const x0 = (i - (AGES.length - 1) / 2) * -APART;
    for (const draw of marks)
      draw((type, x, y, sx, sy, amt, ...p) => {
        const at = upright ? [x0 + x, middle.y - y, 0] : [x0 + x, middle.y, y];
        surf.paint(at[0], at[1], at[2], n.x, n.y, n.z, type, sx, sy, 1, 0, 0, amt, 0.1 + 0.13 * i, ...p);
      });
  }
  surf.time = now;

  showWorld(scene, world);
  const from = args.get('from') ?? 'standing';
  const away = from === 'close' ? 0.45 : from === '3m' ? 3 : 1.5;
  camera.position.copy(middle).addScaledVector(n, upright ? away : 0.8 * away);
  if (!upright) camera.position.z += 0.6 * away;
  if (from === 'close') camera.position.x = middle.x = Number(args.get('x') ?? -1.125);
  camera.lookAt(middle);
  world.followShadow(camera.position);
  return {
    step(dt) {
      surf.time += dt;
      surf.flush(dt);
    },
    caption: () => `${from}, ${surf.tilesText}`,
  };
};
