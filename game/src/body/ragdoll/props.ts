// props.ts: what holds a limp body up besides the world: the bodies it lies on. Contacts between bodies are settled
// after the steps; within its own step a body would fall through them by a step's worth of gravity, and a pile
// would never come to rest. So each contact stays as a plane that the next step may not cross.

import { S } from '../../core/settings';
import type { Particle } from '../shape/body-def';
import { LIMP_K } from './constants';
import type { Ragdoll } from './ragdoll';

const MOST = 48; // contacts a body remembers
const ROW = 6; // place on the line between two particles, normal, height over the origin, load
const GONE = 0.1; // m in one step: somebody has moved the body elsewhere

export class Props {
  count = 0;
  readonly ends = new Int16Array(MOST * 2);
  readonly rows = new Float64Array(MOST * ROW);

  /** Makes their loads so many times as large. */
  weigh(times: number): void {
    for (let p = 0; p < this.count; p++) this.rows[p * ROW + 5] *= times;
  }
}

/**
 * Another body holds a point between particles a and b, which can't move against the normal any more. `touch`: that
 * normal, of the side 1 or -1, then the place of the point, 0 at a and 1 at b.
 */
export function addProp(r: Ragdoll, a: Particle, b: Particle, touch: Float64Array, side: 1 | -1): void {
  const { x, k, props } = r;
  if (props.count === MOST || r.sleeping || k[a] > LIMP_K || k[b] > LIMP_K) return;
  const { ends, rows, count } = props;
  const i = a * 3;
  const j = b * 3;
  const t = touch[3];
  const o = count * ROW;
  ends[count * 2] = i;
  ends[count * 2 + 1] = j;
  rows[o] = t;
  let height = 0;
  for (let axis = 0; axis < 3; axis++) {
    const n = touch[axis] * side;
    rows[o + 1 + axis] = n;
    height += n * (x[i + axis] * (1 - t) + x[j + axis] * t);
  }
  rows[o + 4] = height;
  rows[o + 5] = 0;
  props.count++;
}

/** Keeps the body on its props, in every round of constraints. */
export function holdProps({ x, cPush, props }: Ragdoll): void {
  const { count, ends, rows } = props;
  for (let p = 0, o = 0; p < count; p++, o += ROW) {
    const a = ends[p * 2];
    const b = ends[p * 2 + 1];
    const t = rows[o];
    const nx = rows[o + 1];
    const ny = rows[o + 2];
    const nz = rows[o + 3];
    const u = 1 - t;
    const height =
      nx * (x[a] * u + x[b] * t) + ny * (x[a + 1] * u + x[b + 1] * t) + nz * (x[a + 2] * u + x[b + 2] * t);
    const depth = rows[o + 4] - height;
    if (depth <= 0 || depth > GONE) continue;
    rows[o + 5] += depth;
    const share = depth / (u * u + t * t);
    const da = share * u;
    const db = share * t;
    x[a] += nx * da;
    x[a + 1] += ny * da;
    x[a + 2] += nz * da;
    x[b] += nx * db;
    x[b + 1] += ny * db;
    x[b + 2] += nz * db;
    cPush[a] += nx * da;
    cPush[a + 1] += ny * da;
    cPush[a + 2] += nz * da;
    cPush[b] += nx * db;
    cPush[b + 1] += ny * db;
    cPush[b + 2] += nz * db;
  }
}

/** Coulomb friction on the props that carried something; then they are gone. */
export function rubProps({ x, px, props }: Ragdoll): void {
  const { ends, rows } = props;
  const { muStatic, muKinetic } = S.body;
  for (let p = 0, o = 0; p < props.count; p++, o += ROW) {
    const load = rows[o + 5];
    if (load <= 0) continue;
    const a = ends[p * 2];
    const b = ends[p * 2 + 1];
    const t = rows[o];
    const u = 1 - t;
    const vx = (x[a] - px[a]) * u + (x[b] - px[b]) * t;
    const vy = (x[a + 1] - px[a + 1]) * u + (x[b + 1] - px[b + 1]) * t;
    const vz = (x[a + 2] - px[a + 2]) * u + (x[b + 2] - px[b + 2]) * t;
    const vn = vx * rows[o + 1] + vy * rows[o + 2] + vz * rows[o + 3];
    const tx = vx - rows[o + 1] * vn;
    const ty = vy - rows[o + 2] * vn;
    const tz = vz - rows[o + 3] * vn;
    const slide = Math.sqrt(tx * tx + ty * ty + tz * tz);
    const f = slide <= muStatic * load ? 1 : Math.min(1, (muKinetic * load) / slide);
    const share = f / (u * u + t * t);
    px[a] += tx * share * u;
    px[a + 1] += ty * share * u;
    px[a + 2] += tz * share * u;
    px[b] += tx * share * t;
    px[b + 1] += ty * share * t;
    px[b + 2] += tz * share * t;
  }
  props.count = 0;
}

// ---- a heap at rest

const MOVES = 0.15; // of the way that the constraints of a step would take a body
const KEEPS = 0.7; // of its speed: with less, its weight could never make it fall again

/** Where the body sets out from in this step: where it lay, with its posture put right. */
const start = new Float32Array(3 * 256);

/** For `lieStill`, before the rounds of constraints. */
export function setOut({ x, xs, _safe }: Ragdoll): void {
  for (let o = 0; o < x.length; o++) start[o] = _safe[o] + x[o] - xs[o];
}

/**
 * A body that has nearly come to rest on or under others goes only part of each way. Between its own limits and the bodies
 * around it there is no place that suits all: who jumps to the one and is pushed to the other trembles for ever.
 */
export function lieStill({ x, px }: Ragdoll): void {
  for (let o = 0; o < x.length; o++) {
    const speed = x[o] - px[o];
    x[o] = start[o] + MOVES * (x[o] - start[o]);
    px[o] = x[o] - KEEPS * speed;
  }
}
