// post-physics.ts: after a frame's physics: the blows it brought, the shape to draw, and what every wound bleeds.

import { Mesh, type Vector4 } from 'three';
import { toCopy } from '../../core/repeating';
import { S } from '../../core/settings';
import type { Rect } from '../../world/course';
import { showShards } from '../health/bone-shards';
import { VOL_U } from '../skin/volume';
import type { Creature } from './creature';
import { placeBounds, poseMesh, UNSEEN } from './drawn-shape';
import { takeBlow } from './impacts';
import { steadyFields } from './steady-fields';

const SELDOM = 8; // frames from one look to the next at what seldom changes; each body has its own
const DISTANT = 2; // frames from one to the next in which blood runs on over skin that is small in the picture

export function postCommon(c: Creature, dt: number): void {
  if (c._shapes === 0) steadyFields(c);
  const turn = (c._shapes + c.id) % SELDOM;
  takeImpacts(c);
  c._fallSound();
  VOL_U.uVolFix.value = S.body.newOpt ? 1 : 0;
  poseMesh(c);
  if (!c.unseen) c.vrm?.sync(dt);
  else if (turn % UNSEEN === 0) c.vrm?.sync(UNSEEN * dt);
  if (c.vrm || turn === 0) c._shadowSync();
  placeBounds(c);
  c._behind = c.unseen;
  if (!c.unseen) {
    followInsides(c);
    clampToFloor(c, turn === 0);
  }
  if (c.wounds.length > 0) sumOutflow(c, dt, turn % FLOWS === 0);
  if (c.burning > 0 || turn === 0) c.tickBurn(dt);
  const runs = c.unseen ? UNSEEN : c.distant ? DISTANT : 1;
  if (!c.marks.bare && turn % runs === 0) c.marks.update(runs * dt);
  const spills = c.excr.heave ? 1 : c.excr.flows ? FLOWS : SELDOM;
  if (turn % spills === 0) c.excr.update(spills * dt);
  for (let n = 0; n < c.viscera.length; n++) c.viscera[n].update(dt);
}

function followInsides(c: Creature): void {
  const { game, cavView, charView } = c;
  const xrayOn = game.xray?.enabled ?? false;
  cavView?.sync(xrayOn);
  charView?.sync(xrayOn);
  showShards(c);
}

/** Brings the look of a body up to date that comes into a picture while world time stands still. */
export function catchUp(c: Creature): void {
  if (!c._behind) return;
  c._behind = false;
  c.vrm?.sync(0);
  followInsides(c);
  clampToFloor(c, true);
  if (!c.marks.bare) c.marks.update(0);
  for (const loop of c.viscera) loop.catchUp();
}

const TUMBLE = 4; // m/s sideways from which floors count as walls

function takeImpacts(c: Creature): void {
  const { rag } = c;
  if (rag.fallImpact > 0) c._applyFallDamage(rag.fallImpact);
  const grace = c.exitGraceT > c.time;
  if (rag.hitImpact > 0 && !grace) takeBlow(c, rag.hitImpact, rag.hitPart);
  if (rag.wallImpact > 0 && !grace) c._wallHit(rag.wallImpact, rag.wallPart);
  // Blows during the grace are dropped, not kept for later.
  rag.fallImpact = rag.hitImpact = rag.wallImpact = 0;
  rag.hitStands = false;

  const o = 3 * c.def.ROOT;
  const dx = rag.x[o] - rag.px[o];
  const dz = rag.x[o + 2] - rag.px[o + 2];
  rag.tumbleHit = dx * dx + dz * dz > (TUMBLE / S.sim.physicsHz) ** 2;
}

const CLEAR_VISOR = 4; // render order of what never casts a shadow

export function shadowSync(c: Creature): void {
  const on = S.fx.npcShadows;
  c.mesh.castShadow = on;
  if (c.armor)
    for (const { mesh } of c.armor.pieces) mesh.castShadow = on && mesh.renderOrder !== CLEAR_VISOR;
  if (c.yoxiHair) c.yoxiHair.castShadow = on;
  if (c.yoxiMask) c.yoxiMask.castShadow = on;
  if (c.charView) for (const mesh of c.charView.meshes) mesh.castShadow = on;
  if (c.shards) for (const { mesh } of c.shards) mesh.castShadow = on;
  for (const { mesh } of c.viscera) mesh.castShadow = on;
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

// ---- the floor under the skin

const FAR = 10_000; // m
const POOL_EDGE = 2; // m beside a pool where a head or hand may hang over the water
const boxesHere = new Int32Array(64);

const STEP = 0.1; // m that a body may move until the ground is asked again: 0.3 R for 30 people in every frame

/**
 * Skin that sinks below the ground is drawn on it: the shader gets the height of the ground under the body and how
 * far it reaches, so that what hangs over an edge keeps hanging.
 */
function clampToFloor(c: Creature, anew: boolean): void {
  const { world, _over: over } = c;
  const o = 3 * c.def.ROOT;
  const x = c.rag.x[o];
  const z = c.rag.x[o + 2];
  const moved = Math.abs(x - over[0]) + Math.abs(c.rag.x[o + 1] - over[1]) + Math.abs(z - over[2]);
  if (moved < STEP && !anew) return;
  over[0] = x;
  over[1] = c.rag.x[o + 1];
  over[2] = z;
  const y = world.groundAt(x, z, over[1] + 0.3);
  const { uFloorY, uFloorBox } = c.mats.u;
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
  const { pools } = world;
  for (let n = 0; n < pools.length; n++) keepOff(pools[n], x, z, area, 0, 0);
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

const FLOWS = 4; // frames: outflows change slowly, but for a new wound's

/** What comes out of each wound now, ml/s. */
function sumOutflow(c: Creature, frame: number, anew: boolean): void {
  const { wounds } = c;
  const { injuries } = c.phys;
  const known = wounds.length + injuries.length;
  c._flowT += frame;
  if (known === c._flows && !anew) return;
  const dt = c._flowT;
  c._flows = known;
  c._flowT = 0;
  for (let n = 0; n < wounds.length; n++) if (!wounds[n].detached) wounds[n].rate = 0;
  for (let n = 0; n < injuries.length; n++) {
    const injury = injuries[n];
    const w = injury.wound;
    if (w === null || w === -1 || !injury.rate) continue;
    if (w.detached)
      injury.bleed = 0; // the blood of a severed piece is not the body's
    else w.rate += injury.rate * (injury.internal ? SEEP : 1);
  }
  for (let n = 0; n < wounds.length; n++) {
    const w = wounds[n];
    if (w.detached) w.rate = w.budget && w.budget > 0 ? Math.min(3, 0.3 + 0.02 * w.budget) : 0;
    else if (w.dressed) {
      const before = w.soak ?? 0;
      w.soak = Math.min(1, before + (w.rate * dt) / SOAK[w.dressed]);
      if (Math.floor(20 * w.soak) !== Math.floor(20 * before)) c.marks.dirty = true;
      w.rate = w.soak < 1 ? 0 : SOAKED * w.rate;
    }
  }
}
