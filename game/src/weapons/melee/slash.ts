// slash.ts: a sweep of the edge before the eye. Each bone that it crosses gets one cut, as long and as slanted as the way
// of the blade over it.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { BladeRay } from '../../body/creature/blades';
import { worldToBone } from '../../body/creature/bone-space';
import type { Creature } from '../../body/creature/creature';
import type { SkinBone } from '../../body/shape/body-def';
import { xformPoint } from '../../body/skeleton/transform';
import { uniform } from '../../core/random';
import { reachAlong } from './bending';
import { afterHit, firstBody, scrape, toObstacle } from './blade-trace';
import type { Knife } from './knife';

/** What the edge has met of one bone. People walk on until the cut is made, so its points ride on the bone. */
export interface Segment {
  c: Creature;
  bone: SkinBone;
  list: BladeRay[]; // in the order of the sweep
  at: Float32Array[]; // where each entered, in the bone's frame
}

const TILT = 0.42; // rad by which the sweep slants

const forward = new Vector3();
const right = new Vector3();
const up = new Vector3();
const d = new Vector3();
const point = new Vector3();

/** `u`: 0..1 of the sweep. From the upper right down to the left, or the other way round. */
function direction(knife: Knife, camera: PerspectiveCamera, u: number, out: Vector3): Vector3 {
  const { side, SL } = knife;
  camera.updateMatrixWorld();
  camera.getWorldDirection(forward);
  right.setFromMatrixColumn(camera.matrixWorld, 0);
  up.setFromMatrixColumn(camera.matrixWorld, 1);
  const a = (0.5 - u) * 2 * SL.arc * side;
  return out
    .copy(forward)
    .multiplyScalar(Math.cos(a))
    .addScaledVector(right, Math.cos(TILT) * Math.sin(a))
    .addScaledVector(up, Math.sin(TILT) * side * Math.sin(a))
    .normalize();
}

/** The part of the sweep between two moments. */
export function sweep(knife: Knife, camera: PerspectiveCamera, from: number, to: number): void {
  const { hit0, hit1, rays } = knife.SL;
  const at = (t: number) => (t - hit0) / (hit1 - hit0);
  const [u0, u1] = [at(from), at(to)];
  const n = Math.max(1, Math.round((u1 - u0) * rays));
  for (let k = 0; k < n; k++) {
    direction(knife, camera, u0 + ((u1 - u0) * (k + 0.5)) / n, d);
    castRay(knife, camera);
  }
}

function castRay(knife: Knife, camera: PerspectiveCamera): void {
  const { game, SL } = knife;
  const eye = camera.position;
  const reach = reachAlong(game, d, knife.reach);
  const t = toObstacle(knife, eye, d, reach);
  if (game.doors?.raycast(eye, d, Math.min(reach, t + 0.001))) {
    if (!knife._doorDone) hitDoor(knife, camera);
    knife._doorDone = true;
    return;
  }
  const met = firstBody(knife, eye, d, Math.min(reach, t), SL.depthCm);
  if (met) note(knife, met.c, { res: met.res, o: eye.clone(), d: d.clone() });
  else if (t <= reach && !knife._scraped) {
    scrape(game, eye, d, t, d, 0.012, 0.0015, 0.35);
    knife._scraped = true;
  }
}

function note({ _sweep }: Knife, c: Creature, ray: BladeRay): void {
  const { bone, t } = ray.res.skin[0];
  let segment = _sweep.find((s) => s.c === c && s.bone === bone);
  if (!segment) {
    segment = { c, bone, list: [], at: [] };
    _sweep.push(segment);
  }
  const { x, y, z } = point.copy(ray.o).addScaledVector(ray.d, t);
  segment.list.push(ray);
  segment.at.push(worldToBone(c, bone, x, y, z, new Float32Array(3)));
}

/** The blow lands where the player aims, if a door is there, else where the edge has met it. */
function hitDoor(knife: Knife, camera: PerspectiveCamera): void {
  const { game, reach, side, doorChop } = knife;
  const { doors, audio, player } = game;
  const eye = camera.position;
  camera.getWorldDirection(forward);
  const aimed = doors?.raycast(eye, forward, reach, null, true);
  const dir = (aimed ? forward : d).clone();
  const hit = aimed ?? doors?.raycast(eye, d, reach);
  if (!doors || !hit) return;
  const { door, mat } = hit;
  const at = eye.clone().addScaledVector(dir, hit.t);
  if (!doorChop) {
    audio.scrape(at);
    return;
  }
  doors.chop(hit, at, dir, uniform(900, 1200), side * uniform(0.12, 0.3));
  doors.impulse(door, at.x, at.y, at.z, 9 * dir.x, 9 * dir.y, 9 * dir.z);
  if (mat !== doors.GLASS_MAT) {
    audio.bat(at, false);
    audio.door('hitWood', at, 'wood', 0.8);
  }
  player.addShake(0.15);
}

// ---- the cuts

/** All at once, when the edge has passed. */
export function cut(knife: Knife, camera: PerspectiveCamera): void {
  const { game, SL, chopE } = knife;
  for (const { c, bone, list, at } of knife._sweep) {
    if (!game.creatures.includes(c)) continue;
    const points = at.map((local) => placeOf(c, bone, local));
    const axis = points[points.length - 1].clone().sub(points[0]);
    let length = axis.length();
    if (length < 0.001) {
      axis.copy(direction(knife, camera, 0.6, new Vector3())).sub(direction(knife, camera, 0.4, d));
      length = 0;
    }
    axis.normalize();
    for (const [i, { o, d: way, res }] of list.entries()) {
      o.copy(points[i]).addScaledVector(way, -res.skin[0].t); // along with the bone
    }
    const middle = Math.floor(list.length / 2);
    const rays = [list[middle], ...list.filter((_, i) => i !== middle)];
    const halfLen = Math.min(SL.maxHalf ?? 0.09, length / 2 + 0.012 + uniform(0, 0.006));
    c.playerHitT = c.time;
    const options = { axis, halfLen, gape: 0.0012 + 0.045 * halfLen, J: 1.6, dir: axis, chop: chopE };
    const { fx } = c.applyBlade(rays, options);
    afterHit(knife, c, rays, fx, axis);
  }
  knife._sweep.length = 0;
}

const world = new Float32Array(3);

function placeOf(c: Creature, bone: SkinBone, [x, y, z]: Float32Array): Vector3 {
  xformPoint(c.rag.frames, 16 * bone, x, y, z, world, 0);
  return new Vector3().fromArray(world);
}
