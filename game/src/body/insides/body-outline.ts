// body-outline.ts: keeps what hangs from a body outside its skin: the trunk's cross-sections, and limbs as capsules.

import { Vector3 } from 'three';
import { clamp01, setXYZ } from '../../core/maths';
import type { Creature } from '../creature/creature';
import type { Wound } from '../creature/wounds';
import type { BodyCollision, BodyDef, Capsule, Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';
import { placeBones } from '../skeleton/transform';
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
  findTrunk(c, piece);
  count = 0;
  const near = limbsOf(def);
  for (let i = 0; i < near.length && count < MOST; i++) {
    const limb = near[i];
    const a = limb[0];
    const b = limb[1];
    if (detached[a] !== piece || detached[b] !== piece) continue;
    const o = 7 * count;
    for (let k = 0; k < 3; k++) {
      capsules[o + k] = x[3 * a + k];
      capsules[o + 3 + k] = x[3 * b + k];
    }
    capsules[o + 6] = limb[2];
    if (gap(o, at) < reach) count++;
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
  staysOnSide = def.kind === 'human' && Math.abs(restFacing.z) > AHEAD;
  for (let k = 0; k < LEGS.length; k++) if (detached[LEGS[k]] !== piece) staysOnSide = false;
  if (!staysOnSide) return;
  hips.copy(joint(x, P.HIP_L)).add(joint(x, P.HIP_R)).multiplyScalar(0.5);
  across.copy(joint(x, P.HIP_L)).sub(joint(x, P.HIP_R)).normalize();
  along.copy(joint(x, P.KNEE_L)).add(joint(x, P.KNEE_R)).multiplyScalar(0.5).sub(hips).normalize();
  outward.crossVectors(along, across).setLength(Math.sign(restFacing.z));
  sideways = along.y < -0.5 ? Number.POSITIVE_INFINITY : LYING;
}

const LEGS = [P.HIP_L, P.HIP_R, P.KNEE_L, P.KNEE_R];

const way = new Vector3();

/** Valid until the next one is asked for. */
function joint(x: Float32Array, i: Particle): Vector3 {
  setXYZ(way, x[3 * i], x[3 * i + 1], x[3 * i + 2]);
  return way;
}

function stayOnSide(x: Float64Array, o: number): void {
  const dx = x[o] - hips.x;
  const dy = x[o + 1] - hips.y;
  const dz = x[o + 2] - hips.z;
  const behind = -(dx * outward.x + dy * outward.y + dz * outward.z);
  if (behind <= 0 || dx * along.x + dy * along.y + dz * along.z < -BELLY) return;
  if (Math.abs(dx * across.x + dy * across.y + dz * across.z) > sideways) return;
  x[o] += behind * outward.x;
  x[o + 1] += behind * outward.y;
  x[o + 2] += behind * outward.z;
}

// ---- limbs

/** m from a point, 3 numbers of `at`, to a capsule's skin. */
function gap(o: number, at: Float64Array): number {
  const ux = capsules[o + 3] - capsules[o];
  const uy = capsules[o + 4] - capsules[o + 1];
  const uz = capsules[o + 5] - capsules[o + 2];
  const along = (at[0] - capsules[o]) * ux + (at[1] - capsules[o + 1]) * uy + (at[2] - capsules[o + 2]) * uz;
  const t = clamp01(along / (ux * ux + uy * uy + uz * uz || 1));
  const dx = at[0] - capsules[o] - t * ux;
  const dy = at[1] - capsules[o + 1] - t * uy;
  const dz = at[2] - capsules[o + 2] - t * uz;
  return Math.sqrt(dx * dx + dy * dy + dz * dz) - capsules[o + 6];
}

// In plain numbers from here on, without a call for each step: the loops of a fight left 40 KB of garbage a frame.

const DEEP = 0.6; // of the way from the skin to the middle and less

/** Moves a ball of radius r, 3 numbers at `o` of x, out of the body. */
export function offBody(x: Float64Array, o: number, r: number): void {
  if (staysOnSide) stayOnSide(x, o);
  offTrunk(x, o, r);
  for (let k = 0; k < 7 * count; k += 7) {
    const ax = capsules[k];
    const ay = capsules[k + 1];
    const az = capsules[k + 2];
    const ux = capsules[k + 3] - ax;
    const uy = capsules[k + 4] - ay;
    const uz = capsules[k + 5] - az;
    let wx = x[o] - ax;
    let wy = x[o + 1] - ay;
    let wz = x[o + 2] - az;
    const t = clamp01((wx * ux + wy * uy + wz * uz) / (ux * ux + uy * uy + uz * uz || 1));
    wx -= t * ux;
    wy -= t * uy;
    wz -= t * uz;
    const away = capsules[k + 6] + r;
    const d2 = wx * wx + wy * wy + wz * wz;
    if (d2 >= away * away) continue;
    if (d2 < (DEEP * capsules[k + 6]) ** 2) {
      const mirror = -2 * Math.min(0, wx * facing.x + wy * facing.y + wz * facing.z);
      wx += mirror * facing.x;
      wy += mirror * facing.y;
      wz += mirror * facing.z;
    }
    const unit = 1 / (Math.sqrt(wx * wx + wy * wy + wz * wz) || 1);
    x[o] = ax + t * ux + wx * unit * away;
    x[o + 1] = ay + t * uy + wy * unit * away;
    x[o + 2] = az + t * uz + wz * unit * away;
  }
}

// ---- the trunk: pelvis, waist and chest, like the first skin bones. Each pushes outward in its own cross-section

const SEAT = 0.06; // m that the pelvis goes on below its lowest cross-section
const SECTIONS = 3;

const fromRest = new Float32Array(16 * SECTIONS); // from the rest pose to the world
let trunk: BodyCollision | undefined;
let rings: BodyCollision['rings'] = [];
let scale = 1;
const sections = new Uint8Array(SECTIONS); // 1 = belongs to the piece

function findTrunk({ def, rag }: Creature, piece: number): void {
  trunk = def.BODY_COL;
  scale = def.scale ?? 1;
  if (!trunk) return;
  rings = def.BODY.rings ?? trunk.rings;
  placeBones(fromRest, rag.frames, def.REST_INV, SECTIONS);
  for (let n = 0; n < SECTIONS; n++) {
    sections[n] = rag.detached[trunk.sections[n].pts[0]] === piece ? 1 : 0;
  }
}

function offTrunk(x: Float64Array, o: number, radius: number): void {
  if (!trunk) return;
  const r = radius / scale;
  const k = 1 / (scale * scale);
  for (let n = 0; n < SECTIONS; n++) {
    if (!sections[n]) continue;
    const m = 16 * n;
    const dx = k * (x[o] - fromRest[m + 12]);
    const dy = k * (x[o + 1] - fromRest[m + 13]);
    const dz = k * (x[o + 2] - fromRest[m + 14]);
    const height = fromRest[m + 4] * dx + fromRest[m + 5] * dy + fromRest[m + 6] * dz; // in the rest pose
    const { y } = trunk.sections[n];
    if (height < (n === 0 ? y[0] - SEAT : y[0]) || height > y[1]) continue;

    // Its outline there. Rings lie from top to bottom.
    let i = 0;
    while (i < rings.length - 2 && rings[i + 1][0] > height) i++;
    const above = rings[i];
    const below = rings[i + 1];
    const t = clamp01((above[0] - height) / (above[0] - below[0]));
    const wide = above[1] + t * (below[1] - above[1]) + r;
    const deep = above[2] + t * (below[2] - above[2]) + r;
    const side = fromRest[m] * dx + fromRest[m + 1] * dy + fromRest[m + 2] * dz;
    const front =
      fromRest[m + 8] * dx +
      fromRest[m + 9] * dy +
      fromRest[m + 10] * dz -
      above[3] -
      t * (below[3] - above[3]);
    const out2 = (side / wide) ** 2 + (front / deep) ** 2;
    if (out2 >= 1 || out2 < 0.0001) continue;
    const out = Math.sqrt(out2);
    let ox = side / out;
    let oz = front / out;
    if (out < DEEP) {
      const mirror = 2 * Math.min(0, ox * restFacing.x + oz * restFacing.z);
      ox -= mirror * restFacing.x;
      oz -= mirror * restFacing.z;
    }
    ox -= side;
    oz -= front;
    x[o] += fromRest[m] * ox + fromRest[m + 8] * oz;
    x[o + 1] += fromRest[m + 1] * ox + fromRest[m + 9] * oz;
    x[o + 2] += fromRest[m + 2] * ox + fromRest[m + 10] * oz;
  }
}
