// bullet-camera.ts: follows a bullet in slow motion to the person it will hit, swings to the side to watch it go in, and
// stays to see what becomes of them.

import { Light, Mesh, MeshStandardMaterial, type Scene, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chestOf } from '../../body/creature/points';
import type { Input } from '../../core/input';
import { approach, clamp, smoothstep } from '../../core/maths';
import type { Game } from '../../game';
import { bulletGeo, bulletMat } from '../bullets/projectiles';
import type { ShotState } from '../bullets/shot-state';
import type { Sniper } from './sniper';
import { KC_LAYER } from './x-ray-disc';

export interface BulletCamState {
  readonly st: ShotState;
  readonly c: Creature; // who will be hit
  readonly P: Vector3; // and where
  readonly vis: Vector3; // where the bullet is drawn
  readonly dir: Vector3; // and which way it points
  readonly way: 1 | -1; // the side to which the camera swings: right or left of the flight
  readonly lookAt: Vector3;
  readonly camPos: Vector3;
  readonly offset: Vector3; // m from the drawn bullet to the camera
  t: number; // s since the start
  phase: 'fly' | 'after';
  after: number; // s since the bullet has passed
}

const START_WARP = 0.05; // x at most
const LEAST_SPEED = 200; // m/s at which the drawn bullet catches up with a stopped one
const NEAR_BODY = 0.45; // m from a particle
const PASSED = 0.9; // m beyond the predicted point
const AFTERMATH = 2.4; // s
const SKIPS_FROM = 0.25; // s: the key may still be down from holding the breath
const SPIN = 40; // rad/s
const GAP = 0.1; // m between camera and wall

const UP = new Vector3(0, 1, 0);
const Z = new Vector3(0, 0, 1);
const gap = new Vector3();
const side = new Vector3();
const goal = new Vector3();
const normal = new Vector3();

export function beginFlight(sn: Sniper, look: string, st: ShotState, c: Creature, P: Vector3): void {
  const { game, kcCam } = sn;
  const way = roomierSide(game, P, st.dir);
  const offset = besideBullet(new Vector3(), st.dir, way, 0);
  const camPos = st.o.clone().add(offset);
  sn.kc = {
    st,
    c,
    P,
    way,
    camPos,
    offset,
    vis: st.o.clone(),
    dir: st.dir.clone(),
    lookAt: P.clone(),
    t: 0,
    phase: 'fly',
    after: 0,
  };
  kcCam.position.copy(camPos);
  kcCam.lookAt(goal.copy(st.o).addScaledVector(st.dir, 2));
  fitWindow(sn);
  st.kc = true;
  sn.warp = Math.min(START_WARP, warpFor(sn.kc, wayLeft(sn.kc), false)); // or it would be past somebody near
  sn.maskK = sn._maskR = 0;
  if (sn.slug) sn.slug.visible = false;
  sn.slug = slugOf(sn, look);
  lightDisc(game.world.scene);
  sn.scoped = 0;
  game.longGuns.scoped = false;
}

export function endFlight(sn: Sniper): void {
  sn.kc = null;
  sn.warp = 1;
  sn.maskK = sn._maskR = 0;
  if (sn.slug) sn.slug.visible = false;
}

export function followBullet(sn: Sniper, kc: BulletCamState, dt: number, simDt: number, input: Input): void {
  kc.t += dt;
  const skipped = kc.t > SKIPS_FROM && input.justPressed('Space');
  if (skipped || !sn.game.creatures.includes(kc.c)) {
    endFlight(sn);
    return;
  }
  const arrived = moveDrawnBullet(kc, simDt);
  const left = wayLeft(kc);
  const inBody = kc.phase === 'fly' && nearest(kc.c, kc.vis) < NEAR_BODY;
  sn.maskK += ((inBody ? 1 : 0) - sn.maskK) * approach(7, dt);
  if (kc.phase === 'fly') {
    chase(sn, kc, left, inBody, dt);
    if (left < -PASSED || (!kc.st.alive && arrived)) kc.phase = 'after';
  } else if (!watch(sn, kc, dt)) {
    endFlight(sn);
    return;
  }
  sn.kcCam.position.copy(kc.camPos);
  sn.kcCam.lookAt(kc.lookAt);
  fitWindow(sn);
  placeSlug(sn, kc);
}

// ---- the bullet

/** Physics takes a bullet through a whole body in one step. The drawn one crosses it. True once it is there. */
function moveDrawnBullet({ st, vis, dir }: BulletCamState, simDt: number): boolean {
  gap.subVectors(st.o, vis);
  const d = gap.length();
  if (d < 1e-5) {
    dir.copy(st.dir);
    return true;
  }
  const step = Math.max(st.speed, LEAST_SPEED) * simDt;
  if (d > 0.05) dir.copy(gap).divideScalar(d);
  else dir.copy(st.dir);
  if (step >= d) vis.copy(st.o);
  else vis.addScaledVector(gap, step / d);
  return step >= d;
}

/** m to the predicted point, negative behind it. */
function wayLeft({ P, vis, dir }: BulletCamState): number {
  gap.subVectors(P, vis);
  return gap.dot(dir) < 0 ? -gap.length() : gap.length();
}

/** m from a point to the nearest particle. */
function nearest({ rag: { x } }: Creature, { x: px, y: py, z: pz }: Vector3): number {
  let best = Number.POSITIVE_INFINITY;
  for (let o = 0; o < x.length; o += 3) {
    best = Math.min(best, (x[o] - px) ** 2 + (x[o + 1] - py) ** 2 + (x[o + 2] - pz) ** 2);
  }
  return Math.sqrt(best);
}

function placeSlug({ slug }: Sniper, { phase, vis, dir, t }: BulletCamState): void {
  if (!slug) return;
  slug.visible = phase === 'fly';
  slug.position.copy(vis);
  slug.quaternion.setFromUnitVectors(Z, dir);
  slug.rotateZ(SPIN * t);
}

function slugOf(sn: Sniper, look: string): Mesh {
  const known = sn.slugs.get(look);
  if (known) return known;
  const slug = createSlug(sn.game, look);
  slug.visible = false;
  sn.slugs.set(look, slug);
  sn.game.world.scene.add(slug);
  return slug;
}

/** So near, metal without reflections would be black. */
export function createSlug({ blood }: Game, look: string): Mesh {
  const material = bulletMat(look);
  if (material instanceof MeshStandardMaterial && material.metalness > 0) {
    material.envMap = blood.surf.envRT?.texture ?? null;
  }
  const slug = new Mesh(bulletGeo(look), material);
  slug.layers.enable(KC_LAYER);
  return slug;
}

/** Lights have layers too: in the disc bodies would be black, and every material compiled anew. */
function lightDisc(scene: Scene): void {
  scene.traverse((thing) => {
    if (thing instanceof Light) thing.layers.enable(KC_LAYER);
  });
}

// ---- the camera

/** Far away it rides just behind the bullet. Near the target it swings aside, and time nearly stands still. */
function chase(sn: Sniper, kc: BulletCamState, left: number, inBody: boolean, dt: number): void {
  const { vis, dir, camPos, offset } = kc;
  sn.warp += (warpFor(kc, left, inBody) - sn.warp) * approach(10, dt);
  const beside = smoothstep(0, 2.4, 3.2 - Math.max(-1, left));
  // The way it lies from the bullet is eased, not its place: at 60 m/s that would trail two metres behind.
  offset.lerp(besideBullet(goal, dir, kc.way, beside), approach(beside > 0.05 ? 6 : 30, dt));
  camPos.copy(vis).addScaledVector(offset, roomFor(sn.game, vis, offset));
  kc.lookAt.copy(vis).addScaledVector(dir, 1.5 - 1.15 * beside);
}

/** From the bullet to its camera: close behind, or with `beside` 1 to its side. */
function besideBullet(out: Vector3, dir: Vector3, way: number, beside: number): Vector3 {
  side.crossVectors(dir, UP).normalize();
  out.copy(dir).multiplyScalar(-(0.4 + 0.35 * beside));
  out.addScaledVector(side, (0.08 + 0.62 * beside) * way);
  out.y += 0.05 + 0.1 * beside;
  return out;
}

/** Share of the way from the bullet to the camera that no wall cuts off. */
function roomFor({ world }: Game, from: Vector3, offset: Vector3): number {
  const length = offset.length();
  gap.copy(offset).divideScalar(length);
  const free = world.rayInFlight(from.x, from.y, from.z, gap.x, gap.y, gap.z, length + GAP, normal);
  return clamp((free - GAP) / length, 0, 1);
}

/** x world time. */
function warpFor({ st }: BulletCamState, left: number, inBody: boolean): number {
  return clamp(drawnSpeed(left, inBody) / Math.max(60, st.speed), 0.0004, 1);
}

/** m for each second of the player's time. */
function drawnSpeed(left: number, inBody: boolean): number {
  if (inBody || (left > -0.7 && left < 1.2)) return 0.7;
  if (left > 15) return clamp(left / 0.6, 30, 420);
  return left > 1.2 ? 3 + (27 * (left - 1.2)) / 13.8 : 4;
}

/** The camera stays and looks at who was hit. False when that has been seen. */
function watch(sn: Sniper, kc: BulletCamState, dt: number): boolean {
  const { c, lookAt } = kc;
  kc.after += dt;
  sn.warp += (Math.min(0.35, 0.03 + 0.18 * kc.after) - sn.warp) * approach(4, dt);
  chestOf(c, goal, c.rag.renderPose(sn.game.physAlpha));
  lookAt.lerp(goal, approach(3, dt));
  return kc.after <= AFTERMATH;
}

/** The right one, unless a wall stands there and not on the left. */
function roomierSide({ world }: Game, P: Vector3, dir: Vector3): 1 | -1 {
  side.crossVectors(dir, UP).normalize();
  goal.copy(P).addScaledVector(dir, -0.75);
  const room = (way: number) =>
    world.rayInFlight(goal.x, goal.y, goal.z, side.x * way, 0, side.z * way, 0.7 + GAP, normal);
  return room(1) < 0.7 + GAP && room(-1) > room(1) ? -1 : 1;
}

function fitWindow({ kcCam, game }: Sniper): void {
  if (kcCam.aspect !== game.camera.aspect) {
    kcCam.aspect = game.camera.aspect;
    kcCam.updateProjectionMatrix();
  }
  kcCam.updateMatrixWorld();
}
