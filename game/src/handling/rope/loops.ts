// loops.ts: how a loop lies round a body part: close to the skin, as it was measured once at rest, and carried along by the
// skin's own bone.

import { Matrix4, Vector3 } from 'three';
import { particleAtRest } from '../../body/health/rest-places';
import type { BodyDef, Particle, SkinBone } from '../../body/shape/body-def';
import type { BodyEnd } from './ends';
import { ROPE_R } from './rope';

export const TUBE = 0.13; // of a ring's radius

const BAND = 0.02; // m of skin above and below the loop that it is fitted to
const THICK = 0.009; // m, half the loop's height on the skin
const PROUD = 2 * ROPE_R; // m that it stands out
const UNDER_THE_CHIN = 0.3; // of the way from the neck to the head
const ON_THE_STUMP = 0.58; // likewise, once the head is off
const BELOW_THE_JOINT = 0.4; // of the way down the first half of arm or thigh

/** A ring of radius 1 about its z axis, in the frame of a skin bone. */
export interface Loop {
  readonly bone: SkinBone;
  readonly ring: Matrix4;
}

/** Where the ring is drawn. */
export function placeLoop({ c, loop }: BodyEnd, out: Matrix4): Matrix4 {
  return out.fromArray(c.rag.frames, 16 * loop.bone).multiply(loop.ring);
}

const centre = new Vector3();
const left = new Vector3();
const front = new Vector3();

/** The point of a ring from which the rope runs to `to`. Straight up or down, it leaves the loop behind the limb. */
export function knotOf(ring: Matrix4, to: Vector3, out: Vector3): Vector3 {
  centre.setFromMatrixPosition(ring);
  left.setFromMatrixColumn(ring, 0);
  front.setFromMatrixColumn(ring, 1);
  out.subVectors(to, centre).normalize();
  const x = out.dot(left) / left.length();
  const y = out.dot(front) / front.length() - 0.3;
  const length = Math.sqrt(x * x + y * y) || 1;
  return out
    .copy(centre)
    .addScaledVector(left, x / length)
    .addScaledVector(front, y / length);
}

/** Round the body where particle i pulls. */
export function fitLoop(def: BodyDef, i: Particle): Loop {
  const { bone, skin, at } = seat(def, i);
  const frame = new Matrix4().fromArray(def.REST_FRAMES, 16 * skin).setPosition(at);
  const toRing = frame.clone().invert();
  const least = new Vector3(Infinity, 0, Infinity);
  const most = new Vector3(-Infinity, 0, -Infinity);
  const { pos, si, verts } = def.BODY;
  const p = new Vector3();
  for (let v = 0; v < verts; v++) {
    if (si[4 * v] !== skin) continue;
    p.fromArray(pos, 3 * v).applyMatrix4(toRing);
    if (Math.abs(p.y) > BAND) continue;
    least.min(p);
    most.max(p);
  }
  const half = (low: number, high: number) =>
    ((high > low ? high - low : 2 * def.RADIUS[i]) / 2 + PROUD) / (1 + TUBE);
  const x = half(least.x, most.x);
  const z = half(least.z, most.z);
  p.addVectors(least, most)
    .multiplyScalar(most.x > least.x ? 0.5 : 0)
    .setY(0);
  // The ring's axis is z, a bone's is y: front becomes its second axis, and up its third, turned round.
  const ring = new Matrix4().makeBasis(
    new Vector3(x, 0, 0),
    new Vector3(0, 0, z),
    new Vector3(0, -THICK / TUBE, 0),
  );
  ring.setPosition(p).premultiply(frame);
  return { bone, ring: ring.premultiply(new Matrix4().fromArray(def.REST_INV, 16 * bone)) };
}

/** Where a loop sits that pulls at particle i: at rest, on the skin of one bone, carried by it or by another. */
function seat(def: BodyDef, i: Particle): { bone: SkinBone; skin: SkinBone; at: Vector3 } {
  const { BONE_PARTICLES: parts, NECK, HEAD, HEAD_BONE } = def;
  const rest = (p: Particle) => particleAtRest(def, p);
  if (i === NECK || i === HEAD) {
    const skin = parts.findIndex((list) => list[0] === NECK);
    const share = i === HEAD ? ON_THE_STUMP : UNDER_THE_CHIN;
    return { bone: i === HEAD ? HEAD_BONE : skin, skin, at: rest(NECK).lerp(rest(HEAD), share) };
  }
  // Off fingertips and toes it would slip.
  const joint = [...def.HANDS, ...def.FEET].find((group) => group.includes(i))?.[0] ?? i;
  const ends = parts.findIndex((list) => list.length < 3 && list.at(-1) === joint);
  if (ends >= 0) return { bone: ends, skin: ends, at: rest(joint) };
  const begins = parts.findIndex((list) => list.length === 2 && list[0] === joint);
  if (begins >= 0) {
    const at = rest(joint).lerp(rest(parts[begins][1]), BELOW_THE_JOINT);
    return { bone: begins, skin: begins, at };
  }
  const trunk = Math.max(
    0,
    parts.findIndex((list) => list.includes(joint)),
  );
  return { bone: trunk, skin: trunk, at: rest(joint) };
}
