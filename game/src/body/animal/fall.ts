// fall.ts: how a conscious animal goes down. Its legs give way and fold, it tips onto a flank, slides until the ground has
// taken its speed, and only then holds itself again.

import { Matrix4, Vector3 } from 'three';
import { AIRBORNE, LIMP_K } from '../ragdoll/constants';
import type { Particle } from '../shape/body-def';
import type { Animal } from './animal';
import { Q } from './quadruped/particles';
import { swims, USELESS } from './states';
import { topple } from './topple';
import { trunkBasis } from './trunk-basis';

const speed = new Vector3(); // m/s
const FALLS = 0.4; // s that a fall takes at least
const RESTS = 0.5; // m/s

/** Muscles that hold grip the ground like a paw: with them a galloping body would stop dead where it touches down. */
export function isFalling({ grabbed, rag, state, stateT, tazed }: Animal): boolean {
  if (state !== 'fallen' || grabbed || rag.wet > 0 || tazed > 0) return false; // current locks all muscles
  return stateT < FALLS || rag.comVel(speed).length() > RESTS;
}

/** Before each physics substep. */
export function fallOn(a: Animal, h: number): void {
  const { loco, rag } = a;
  if (loco.mode !== 'hold' || rag.sleeping || swims(a)) return;
  // Targets fly along with the body: left behind for a whole frame they would brake it, and ahead of it they would drive it.
  const { T, TV } = rag;
  if (a._moved) for (let o = 0; o < T.length; o++) T[o] += h * TV[o];
  if (a._falls !== 0 && !a.grabbed) topple(a, a._falls);
  if (rag._air > 0 || !isFalling(a)) return;
  for (let i = 0; i < rag.k.length; i++) rag.k[i] = Math.min(rag.k[i], LIMP_K);
}

const KICKING = 0.12; // strength

/** 0..1, of all muscles: see `isFalling`. In the air nothing grips. */
export const fallingStrength = ({ rag }: Animal): number => (rag._air > AIRBORNE ? KICKING : LIMP_K);

const FUR_BEARS = 12; // m/s, faster than any runs

/** Fur slides over the ground: a runner that falls gets up without a scratch. Not for as long as a car drags it. */
export const spareSkin = ({ grabbed, loco, rag }: Animal): boolean =>
  !grabbed && (loco.mode !== 'hold' || rag.comVel(speed).length() < FUR_BEARS);

// ---- the legs

const front = new Vector3();
const left = new Vector3();
const up = new Vector3();
const basis = new Matrix4();
const point = new Vector3();
const FOLDS = 4; // x the way to the folded pose that the targets lie ahead: weak muscles follow slowly

/** Each joint seen from the top of its leg, x the height: ahead, and up. */
const FORE = [
  [-0.16, -0.17],
  [0.08, -0.32],
  [-0.04, -0.4],
] as const;
const HIND = [
  [0.26, -0.12],
  [0.02, -0.3],
  [0.16, -0.38],
] as const;

const HEAD = [Q.HEAD, Q.SNOUT, Q.CROWN] as const;

const KICKS = 0.16; // x the height, m to and fro
const RUNS = 11; // rad/s

/** Moves the targets of a falling body, which lie where it is: the legs fold, in the air they run; the head keeps off the ground. */
export function fold({ caps, loco, rag, stateT }: Animal): void {
  const { T, x } = rag;
  const { H } = loco.Z;
  const flies = rag._air > AIRBORNE;
  trunkBasis(x, Q.CHEST, basis).extractBasis(left, up, front);
  for (let i = 0; i < 4; i++) {
    const { front: fore, joints } = loco.feet[i];
    if (caps.leg[i] < USELESS) continue;
    const pose = fore ? FORE : HIND;
    const kick = flies ? KICKS * Math.sin(RUNS * stateT + 1.7 * i) : 0;
    for (let n = 0; n < 3; n++) {
      point.fromArray(x, 3 * joints[0]);
      point.addScaledVector(front, (pose[n][0] + n * kick) * H).addScaledVector(up, pose[n][1] * H);
      pull(T, x, joints[n + 1], point);
    }
  }
  if (!flies) for (const i of HEAD) T[3 * i + 1] += 0.3 * H;
}

function pull(T: Float32Array, x: Float32Array, i: Particle, to: Vector3): void {
  T[3 * i] += FOLDS * (to.x - x[3 * i]);
  T[3 * i + 1] += FOLDS * (to.y - x[3 * i + 1]);
  T[3 * i + 2] += FOLDS * (to.z - x[3 * i + 2]);
}
