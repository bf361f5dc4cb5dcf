// post-physics.ts: after a frame's physics: the blows it brought, the shape to draw, and what every wound bleeds.

import { type Bone, Matrix4, Mesh, type Vector4 } from 'three';
import { toCopy } from '../../core/repeating';
import { S } from '../../core/settings';
import type { Rect } from '../../world/course';
import type { SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';
import { VOL_U } from '../skin/volume';
import type { Creature } from './creature';
import { rootOf } from './points';
import { steadyFields } from './steady-fields';

export function postCommon(c: Creature, dt: number): void {
  steadyFields(c);
  takeImpacts(c);
  c._fallSound();
  poseMesh(c);
  c.vrm?.sync(dt);
  c._shadowSync();
  placeBounds(c);
  const xrayOn = c.game.xray?.enabled ?? false;
  c.cavView?.sync(xrayOn);
  c.charView?.sync(xrayOn);
  clampToFloor(c);
  sumOutflow(c, dt);
  c.tickBurn(dt);
  c.marks.update(dt);
  c.excr.update(dt);
  for (const loop of c.viscera) loop.update(dt);
}

/** Draws the body at its current particles, without interpolation and overrides. */
export function syncPose(c: Creature): void {
  c.rag.updateFrames();
  copyFrames(c);
  centreBounds(c);
}

const TUMBLE = 4; // m/s sideways from which floors count as walls

function takeImpacts(c: Creature): void {
  const { rag } = c;
  if (rag.fallImpact > 0) c._applyFallDamage(rag.fallImpact);
  const grace = c.exitGraceT > c.time;
  if (rag.hitImpact > 0 && !grace) c._applyImpact(rag.hitImpact, rag.hitPart);
  if (rag.wallImpact > 0 && !grace) c._wallHit(rag.wallImpact, rag.wallPart);
  // Blows during the grace are dropped, not kept for later.
  rag.fallImpact = rag.hitImpact = rag.wallImpact = 0;

  const o = 3 * c.def.ROOT;
  const dx = rag.x[o] - rag.px[o];
  const dz = rag.x[o + 2] - rag.px[o + 2];
  rag.tumbleHit = dx * dx + dz * dz > (TUMBLE / S.sim.physicsHz) ** 2;
}

// ---- the drawn shape

function poseMesh(c: Creature): void {
  const { rag } = c;
  rag.updateFrames(drawnPose(c));
  copyFrames(c);
  const { bones } = c.mesh.skeleton;
  if (c.squash) for (const { bone, M } of c.squash) bones[bone].matrixWorld.multiply(M);
  if (c.sharkBones) for (const [bone, at] of c.sharkBones) collapse(c, bone, at);
  // The top of the neck stays, so that the neck closes; helmets and hair vanish with the head.
  if (c.fpHide) {
    collapse(c, c.def.HEAD_BONE, c.def.HEAD_BONE);
    if (c.def.kind === 'human') collapse(c, B.NECK, B.NECK); // or who lies there looks into it
  }
  if (S.debug.flimbrot) c._flimbrot(bones);
  VOL_U.uVolFix.value = S.body.newOpt ? 1 : 0;
}

/** Where its particles are drawn in this frame. The next call may overwrite it. */
export function drawnPose({ rag, game }: Creature): Float32Array {
  return S.sim.renderInterp && S.body.v1008 ? rag.renderPose(game.physAlpha) : rag.x;
}

function copyFrames(c: Creature): void {
  const { bones } = c.mesh.skeleton;
  for (let b = 0; b < c.def.NB; b++) bones[b].matrixWorld.fromArray(c.rag.frames, 16 * b);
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

const CLEAR_VISOR = 4; // render order of what never casts a shadow

export function shadowSync(c: Creature): void {
  const on = S.fx.npcShadows;
  c.mesh.castShadow = on;
  for (const { mesh } of c.armor?.pieces ?? []) mesh.castShadow = on && mesh.renderOrder !== CLEAR_VISOR;
  if (c.yoxiHair) c.yoxiHair.castShadow = on;
  if (c.yoxiMask) c.yoxiMask.castShadow = on;
  for (const mesh of c.charView?.meshes ?? []) mesh.castShadow = on;
  for (const { mesh } of c.shards ?? []) mesh.castShadow = on;
  if (c.vrm) for (const mesh of c.vrm.meshes) mesh.castShadow = on && !c.vrm.ghostOn;
  if (c.vrm) for (const mesh of c.vrm.worn) mesh.castShadow = on;

  const weapon = c.wpn?.mesh ?? null;
  if (!weapon || (weapon === c._shW && on === c._shOn)) return;
  weapon.traverse((part) => {
    if (part instanceof Mesh) part.castShadow = on;
  });
  c._shW = weapon;
  c._shOn = on;
}

function centreBounds(c: Creature): void {
  const { boundingSphere } = c.mesh;
  if (boundingSphere) rootOf(c, boundingSphere.center);
}

const ROOM = 1.2; // x a body's reach, for the flesh round its bones

function placeBounds(c: Creature): void {
  centreBounds(c);
  // Cut pieces may lie far off, and what a shark has swallowed is parked out of sight.
  const radius = c.sharkBones ? 200 : c.cutMask ? 30 : ROOM * c.def.reach;
  if (c.mesh.boundingSphere) c.mesh.boundingSphere.radius = radius;
}

// ---- the floor under the skin

const FAR = 10_000; // m
const POOL_EDGE = 2; // m beside a pool where a head or hand may hang over the water
const boxesHere = new Int32Array(64);

/**
 * Skin that sinks below the ground is drawn on it: the shader gets the height of the ground under the body and how
 * far it reaches, so that what hangs over an edge keeps hanging.
 */
function clampToFloor(c: Creature): void {
  const { world } = c;
  const { uFloorY, uFloorBox } = c.mats.u;
  const o = 3 * c.def.ROOT;
  const x = c.rag.x[o];
  const z = c.rag.x[o + 2];
  const y = world.groundAt(x, z, c.rag.x[o + 1] + 0.3);
  uFloorY.value = y;
  uFloorBox.value.set(-FAR, -FAR, FAR, FAR);
  if (y > 0.01) keepToBox(c, x, y, z, uFloorBox.value);
  else if (y > -1) keepOffPools(c, x, z, uFloorBox.value);
}

function keepToBox({ world }: Creature, x: number, y: number, z: number, area: Vector4): void {
  const { boxes } = world;
  const n = world.boxesIn(x, z, x, z, boxesHere);
  for (let i = 0; i < n; i++) {
    const o = 6 * boxesHere[i]; // min x y z, max x y z
    const over = x >= boxes[o] && x <= boxes[o + 3] && z >= boxes[o + 2] && z <= boxes[o + 5];
    if (!over || Math.abs(boxes[o + 4] - y) > 0.0001) continue;
    area.set(boxes[o], boxes[o + 2], boxes[o + 3], boxes[o + 5]);
    return;
  }
}

/** `area` holds the least x and z, then the greatest. */
function keepOffPools({ world }: Creature, x: number, z: number, area: Vector4): void {
  for (const pool of world.pools) keepOff(pool, x, z, area, 0, 0);
  if (!world.holes) return;
  const { rects, period } = world.holes;
  for (const hole of rects) keepOff(hole, x, z, area, toCopy(hole.x0, x, period), toCopy(hole.z0, z, period));
}

/** Of a hole that lies (dx, dz) m from its record. */
function keepOff(hole: Rect, x: number, z: number, area: Vector4, dx: number, dz: number): void {
  const x0 = hole.x0 + dx;
  const x1 = hole.x1 + dx;
  const z0 = hole.z0 + dz;
  const z1 = hole.z1 + dz;
  const near = x > x0 - POOL_EDGE && x < x1 + POOL_EDGE && z > z0 - POOL_EDGE && z < z1 + POOL_EDGE;
  if (!near) return;
  if (x <= x0) area.z = Math.min(area.z, x0);
  else if (x >= x1) area.x = Math.max(area.x, x1);
  else if (z <= z0) area.w = Math.min(area.w, z0);
  else area.y = Math.max(area.y, z1);
}

// ---- blood

const SEEP = 0.06; // of an internal bleed that comes out of its wound
const SOAK = { bandaid: 3, gauze: 40 }; // ml that a dressing holds
const SOAKED = 0.4; // of the blood that a full dressing lets through

/** What comes out of each wound now, ml/s. */
function sumOutflow(c: Creature, dt: number): void {
  for (const w of c.wounds) if (!w.detached) w.rate = 0;
  for (const injury of c.phys.injuries) {
    const w = injury.wound;
    if (w === null || w === -1 || !injury.rate) continue;
    if (w.detached)
      injury.bleed = 0; // the blood of a severed piece is not the body's
    else w.rate += injury.rate * (injury.internal ? SEEP : 1);
  }
  for (const w of c.wounds) {
    if (w.detached) w.rate = w.budget && w.budget > 0 ? Math.min(3, 0.3 + 0.02 * w.budget) : 0;
    else if (w.dressed) {
      const before = w.soak ?? 0;
      w.soak = Math.min(1, before + (w.rate * dt) / SOAK[w.dressed]);
      if (Math.floor(20 * w.soak) !== Math.floor(20 * before)) c.marks.dirty = true;
      w.rate = w.soak < 1 ? 0 : SOAKED * w.rate;
    }
  }
}
