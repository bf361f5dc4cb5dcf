// drawn-shape.ts: where a body's bones are drawn in this frame.

import { type Bone, Matrix4 } from 'three';
import { S } from '../../core/settings';
import type { Ragdoll } from '../ragdoll/ragdoll';
import type { SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';
import type { Creature } from './creature';
import { rootOf } from './points';

/** Draws the body at its current particles, without interpolation and overrides. */
export function syncPose(c: Creature): void {
  const { skeleton } = c.mesh;
  c.rag.updateFrames();
  skeleton.follow(c.rag);
  if (c.vrm) skeleton.settle(); // an avatar's skin hangs on the bones themselves
  centreBounds(c);
}

// Posing costs a body 5 us, half of all that it takes after physics. One frame in so many is enough:
export const UNSEEN = 4; // out of sight. Elbows bend by what was posed last, and limbs twist by it
const STILL = 8; // for who has hardly moved ...
const SETTLED = 40; // ... for so many: until then limbs still untwist, which elbows bend by

/** Once a frame. */
export function poseMesh(c: Creature): void {
  const { rag, id } = c;
  const { skeleton } = c.mesh;
  const otherwise = c.squash || c.sharkBones || c.fpHide || S.debug.flimbrot;
  const frame = c._shapes++ + id;
  if (c.unseen && !otherwise && frame % UNSEEN > 0 && !tumbles(c)) {
    rag._unposed = true;
    skeleton.follow(rag); // if it comes to a picture, it is posed then
    return;
  }
  const x = drawnPose(c);
  c._still = !otherwise && skeleton.follows && isPosed(rag, x, c.distant) ? c._still + 1 : 0;
  if (c._still > SETTLED && frame % STILL > 0) return;
  rag.updateFrames(x);
  skeleton.follow(rag);
  if (otherwise) drawOtherwise(c);
}

const TUMBLES = 1; // (m/s)2

/** Turns about so fast that elbows which bend by an old pose end up on the wrong side: one in eighty did. */
const tumbles = ({ loco, rag }: Creature): boolean => loco?.mode === 'hold' && rag.speed2 > TUMBLES;

const SEEN = { near: 0.0004, afar: 0.0025 }; // m: half a pixel at arm's length, and where `distant` begins
const TURNED = 0.02; // of a palm's direction

/** Whether its bones are, for the eye, where these particles want them. */
function isPosed(
  { _unposed, _posed, palm, _posedPalm }: Ragdoll,
  x: Float32Array,
  distant: boolean,
): boolean {
  if (_unposed) return false;
  const seen = distant ? SEEN.afar : SEEN.near;
  for (let o = 0; o < x.length; o++) {
    const way = x[o] - _posed[o];
    if (way > seen || way < -seen) return false;
  }
  for (let k = 0; k < 6; k++) if (Math.abs(palm[k] - _posedPalm[k]) > TURNED) return false;
  return true;
}

/** Where its particles are drawn in this frame. The next call may overwrite it. */
export function drawnPose({ rag, game }: Creature): Float32Array {
  return S.sim.renderInterp && S.body.v1008 ? rag.renderPose(game.physAlpha) : rag.x;
}

function drawOtherwise(c: Creature): void {
  const { bones } = c.mesh.skeleton;
  if (c.squash) for (const { bone, M } of c.squash) bones[bone].matrixWorld.multiply(M);
  if (c.sharkBones) for (const [bone, at] of c.sharkBones) collapse(c, bone, at);
  // The top of the neck stays, so that the neck closes; helmets and hair vanish with the head.
  if (c.fpHide) {
    collapse(c, c.def.HEAD_BONE, c.def.HEAD_BONE);
    if (c.def.kind === 'human') collapse(c, B.NECK, B.NECK); // or who lies there looks into it
  }
  if (S.debug.flimbrot) c._flimbrot(bones);
}

/** Draws a bone as a point at another's origin. */
function collapse(c: Creature, bone: SkinBone, at: SkinBone): void {
  const { frames } = c.rag;
  const o = 16 * at + 12;
  c.mesh.skeleton.bones[bone].matrixWorld
    .makeScale(0, 0, 0)
    .setPosition(frames[o], frames[o + 1], frames[o + 2]);
}

const flip = new Matrix4();

/** Turns the drawn skeleton on its head: half a turn about the way it faces, through its middle. */
export function flimbrot(c: Creature, bones: readonly Bone[]): void {
  const { x } = c.rag;
  let low = Number.POSITIVE_INFINITY;
  let high = Number.NEGATIVE_INFINITY;
  for (let o = 1; o < x.length; o += 3) {
    low = Math.min(low, x[o]);
    high = Math.max(high, x[o]);
  }
  const heading = c.loco?.heading ?? 0;
  const ax = Math.sin(heading);
  const az = Math.cos(heading);
  const cx = x[3 * c.def.ROOT];
  const cz = x[3 * c.def.ROOT + 2];
  // p' = R (p - c) + c with R = 2 a aT - I
  const xx = 2 * ax * ax - 1;
  const xz = 2 * ax * az;
  const zz = 2 * az * az - 1;
  flip.set(
    ...[xx, 0, xz, cx - xx * cx - xz * cz],
    ...[0, -1, 0, low + high],
    ...[xz, 0, zz, cz - xz * cx - zz * cz],
    ...[0, 0, 0, 1],
  );
  for (const bone of bones) bone.matrixWorld.premultiply(flip);
}

function centreBounds(c: Creature): void {
  const { boundingSphere } = c.mesh;
  if (boundingSphere) rootOf(c, boundingSphere.center);
}

const ROOM = 1.2; // x a body's reach, for the flesh round its bones

export function placeBounds(c: Creature): void {
  centreBounds(c);
  // Cut pieces may lie far off, and what a shark has swallowed is parked out of sight.
  const radius = c.sharkBones ? 200 : c.cutMask ? 30 : ROOM * c.def.reach;
  if (c.mesh.boundingSphere) c.mesh.boundingSphere.radius = radius;
}
