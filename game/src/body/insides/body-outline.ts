// body-outline.ts: keeps what hangs from a body outside its skin: the trunk's cross-sections, and limbs as capsules.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import { restToWorld, worldToRest } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import type { Wound } from '../creature/wounds';
import { restLength } from '../health/rest-places';
import type { BodyDef, Capsule, Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import { restNormal } from '../skin/write-marks';

const MOST = 32; // capsules

/** Capsules near the loop: both ends and the radius of each, m. */
const capsules = new Float64Array(7 * MOST);
let count = 0;

const limbs = new WeakMap<BodyDef, readonly Capsule[]>();

/**
 * All but those of a trunk whose outline is known better, and of the arms: between the belly and the hands that hold it,
 * nothing would find a place.
 */
function limbsOf(def: BodyDef): readonly Capsule[] {
  const known = limbs.get(def);
  if (known) return known;
  const trunk = new Set(def.BODY_COL?.sections.flatMap(({ pts }) => pts));
  const found = def.PICK_CAPSULES.filter(([a, b]) => {
    const bone = def.BONE_PARTICLES.findIndex((own) => own.includes(a) && own.includes(b));
    return !(trunk.has(a) && trunk.has(b)) && !(bone >= 0 && def.regionOf(bone).startsWith('arm'));
  });
  limbs.set(def, found);
  return found;
}

/** Where the skin around the wound faces, in the world and in the rest pose. */
const facing = new Vector3();
const restFacing = new Vector3();

/**
 * Once a frame, before `offBody`: the limbs of one piece of the body within `reach` m of a point. What gets deep inside
 * comes out on the side of wound w again: a leg may swing farther in a frame than it is thick.
 */
export function surroundWithBody(
  c: Creature,
  w: Wound,
  piece: number,
  at: Float64Array,
  reach: number,
): void {
  const { def, rag } = c;
  const { x, detached } = rag;
  c.woundNormal(w, facing).normalize();
  restFacing.fromArray(restNormal(def, w));
  standOnSide(c, piece);
  count = 0;
  for (const [a, b, r] of limbsOf(def)) {
    if (detached[a] !== piece || detached[b] !== piece || count === MOST) continue;
    const o = 7 * count;
    for (let k = 0; k < 3; k++) {
      capsules[o + k] = x[3 * a + k];
      capsules[o + 3 + k] = x[3 * b + k];
    }
    capsules[o + 6] = r;
    if (gap(o, at[0], at[1], at[2]) < reach) count++;
  }
}

// ---- before and behind

const LYING = 0.17; // m from the middle of the hips past a thigh: there it may slide down the side of who lies
const BELLY = 0.3; // m above the hips, from where nothing hangs
const AHEAD = 0.4; // of a wound's rest normal, from which on it lies in front or behind

let staysOnSide = false; // what hangs from this wound could swing through between the legs, or round a hip
let sideways = 0; // m from the middle, as far as that holds
const hips = new Vector3();
const across = new Vector3();
const along = new Vector3(); // down the thighs
const outward = new Vector3(); // to the wound's side of the plane through both thighs

function standOnSide({ def, rag }: Creature, piece: number): void {
  const { x, detached } = rag;
  staysOnSide =
    def.kind === 'human' && Math.abs(restFacing.z) > AHEAD && LEGS.every((i) => detached[i] === piece);
  if (!staysOnSide) return;
  const joint = (i: Particle) => way.fromArray(x, 3 * i);
  hips.copy(joint(P.HIP_L)).add(joint(P.HIP_R)).multiplyScalar(0.5);
  across.copy(joint(P.HIP_L)).sub(joint(P.HIP_R)).normalize();
  along.copy(joint(P.KNEE_L)).add(joint(P.KNEE_R)).multiplyScalar(0.5).sub(hips).normalize();
  outward.crossVectors(along, across).setLength(Math.sign(restFacing.z));
  sideways = along.y < -0.5 ? Number.POSITIVE_INFINITY : LYING;
}

const LEGS = [P.HIP_L, P.HIP_R, P.KNEE_L, P.KNEE_R];

function stayOnSide(x: Float64Array, o: number): void {
  way.set(x[o] - hips.x, x[o + 1] - hips.y, x[o + 2] - hips.z);
  const behind = -way.dot(outward);
  if (behind <= 0 || way.dot(along) < -BELLY || Math.abs(way.dot(across)) > sideways) return;
  x[o] += behind * outward.x;
  x[o + 1] += behind * outward.y;
  x[o + 2] += behind * outward.z;
}

// ---- limbs

const nearest = new Float64Array(3); // on a capsule's axis

/** m from a point to a capsule's skin. */
function gap(o: number, px: number, py: number, pz: number): number {
  const ux = capsules[o + 3] - capsules[o];
  const uy = capsules[o + 4] - capsules[o + 1];
  const uz = capsules[o + 5] - capsules[o + 2];
  const along = (px - capsules[o]) * ux + (py - capsules[o + 1]) * uy + (pz - capsules[o + 2]) * uz;
  const t = clamp01(along / (ux * ux + uy * uy + uz * uz || 1));
  nearest[0] = capsules[o] + t * ux;
  nearest[1] = capsules[o + 1] + t * uy;
  nearest[2] = capsules[o + 2] + t * uz;
  const dx = px - nearest[0];
  const dy = py - nearest[1];
  const dz = pz - nearest[2];
  return Math.sqrt(dx * dx + dy * dy + dz * dz) - capsules[o + 6];
}

/** Moves a ball of radius r, 3 numbers at `o` of x, out of the body. */
export function offBody(c: Creature, piece: number, x: Float64Array, o: number, r: number): void {
  if (staysOnSide) stayOnSide(x, o);
  offTrunk(c, piece, x, o, r);
  for (let k = 0; k < 7 * count; k += 7) {
    const depth = r - gap(k, x[o], x[o + 1], x[o + 2]);
    if (depth <= 0) continue;
    way.set(x[o] - nearest[0], x[o + 1] - nearest[1], x[o + 2] - nearest[2]);
    if (way.length() < DEEP * capsules[k + 6]) turnTowards(facing);
    way.setLength(capsules[k + 6] + r);
    x[o] = nearest[0] + way.x;
    x[o + 1] = nearest[1] + way.y;
    x[o + 2] = nearest[2] + way.z;
  }
}

const DEEP = 0.6; // of the way from the skin to the middle and less

const way = new Vector3(); // out of the body

/** Mirrors a way that leads to the far side. */
function turnTowards(side: Vector3): void {
  way.addScaledVector(side, -2 * Math.min(0, way.dot(side)));
}

const SEAT = 0.06; // m that the pelvis goes on below its lowest cross-section

const q = new Float32Array(3);

/** Pelvis, waist and chest, like the first skin bones. Each pushes outward in its own cross-section. */
function offTrunk(c: Creature, piece: number, x: Float64Array, o: number, r: number): void {
  const { def, rag } = c;
  const trunk = def.BODY_COL;
  if (!trunk) return;
  for (let bone = 0; bone < trunk.sections.length; bone++) {
    const { pts, y } = trunk.sections[bone];
    if (rag.detached[pts[0] as Particle] !== piece) continue;
    worldToRest(c, bone, x[o], x[o + 1], x[o + 2], q);
    const low = bone === 0 ? y[0] - SEAT : y[0];
    if (q[1] < low || q[1] > y[1] || !leaveOutline(trunk.rings, restLength(def, r))) continue;
    restToWorld(c, bone, q[0], q[1], q[2], q);
    for (let axis = 0; axis < 3; axis++) x[o + axis] = q[axis];
  }
}

/** Moves q out of the trunk's outline at its height. Rings are [y, half width, half depth, centre z], top to bottom. */
function leaveOutline(rings: readonly (readonly number[])[], r: number): boolean {
  let i = 0;
  while (i < rings.length - 2 && rings[i + 1][0] > q[1]) i++;
  const above = rings[i];
  const below = rings[i + 1];
  const t = clamp01((above[0] - q[1]) / (above[0] - below[0]));
  const wide = above[1] + t * (below[1] - above[1]) + r;
  const deep = above[2] + t * (below[2] - above[2]) + r;
  const middle = above[3] + t * (below[3] - above[3]);
  const z = q[2] - middle;
  const out = Math.sqrt((q[0] / wide) ** 2 + (z / deep) ** 2);
  if (out >= 1 || out < 0.01) return false;
  way.set(q[0] / out, 0, z / out);
  if (out < DEEP) turnTowards(restFacing);
  q[0] = way.x;
  q[2] = middle + way.z;
  return true;
}
