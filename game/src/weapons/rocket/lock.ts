// lock.ts: the guided missile's sight looks for a vehicle or a body, and holds on to it.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import type { Car } from '../../cars/car';
import type { Game } from '../../game';
import { wallBefore } from '../../world/sight';
import type { Launcher } from './launcher';

export type LockTarget = { car: Car; c?: undefined } | { c: Creature; car?: undefined };

export interface LockState {
  tgt: LockTarget | null;
  t: number; // s for which it has been held
  lost: number; // s out of view
  beep: number; // s until the next tone
}

export const noLock = (): LockState => ({ tgt: null, t: 0, lost: 0, beep: 0 });

/** Lets go of its target, and takes another one, if there is one. */
export function lockAnew(lock: LockState, tgt: LockTarget | null = null): void {
  lock.tgt = tgt;
  lock.t = lock.lost = lock.beep = 0;
}

export const STAGE_T = 1; // s
export const HIT_P = [0.1, 0.6, 0.98]; // chance of a hit, by stage

const MIN_LOCK = 6; // m
const MAX_LOCK = 1500;
const FORGIVEN = 0.25; // s
const CAR_DEEP = 1.6; // m: its centre lies inside it
const BODY_DEEP = 0.6;

const TONES = [
  { freq: 880, long: 0.07, every: 0.45 },
  { freq: 1180, long: 0.07, every: 0.22 },
  { freq: 1560, long: 0.05, every: 0.085 },
];
const TONE_VOLUME = 0.09;

/** The sight's window in the middle of the page, px. */
export interface SightWindow {
  x0: number;
  y0: number;
  w: number;
  h: number;
  W: number;
  H: number;
}

export function sightWindow(W: number, H: number): SightWindow {
  const w = Math.min(0.62 * W, 0.95 * H);
  const h = 0.62 * w;
  return { x0: (W - w) / 2, y0: (H - h) / 2, w, h, W, H };
}

const same = (a: LockTarget | null, b: LockTarget | null) => a?.c === b?.c && a?.car === b?.car;

/** The middle of a target. False when it is gone. */
export function targetPos({ creatures, cars }: Game, tgt: LockTarget, out: Vector3): boolean {
  if (tgt.c) {
    rootOf(tgt.c, out);
    return creatures.includes(tgt.c);
  }
  out.copy(tgt.car.mover?.pos ?? tgt.car.pos);
  return cars.includes(tgt.car);
}

export function lockTick(launcher: Launcher, camera: PerspectiveCamera, dt: number): void {
  const { game, lock } = launcher;
  const found = search(game, camera, lock.tgt);
  if (found.held) {
    lock.lost = 0;
    lock.t += dt;
  } else if (lock.tgt && lock.lost + dt < FORGIVEN) lock.lost += dt;
  else lockAnew(lock, found.best);
  if (!lock.tgt) return;
  lock.beep -= dt;
  if (lock.beep > 0) return;
  const { freq, long, every } = TONES[launcher.stage];
  game.audio.lockBeep(freq, long, TONE_VOLUME);
  lock.beep += every;
}

const at = new Vector3();
const way = new Vector3();
const seen = new Vector3();

/** Whether the present target still qualifies, and which one lies nearest to the middle. */
function search(
  game: Game,
  camera: PerspectiveCamera,
  now: LockTarget | null,
): { held: boolean; best: LockTarget | null } {
  const [W, H] = [window.innerWidth, window.innerHeight];
  const frame = sightWindow(W, H);
  camera.updateMatrixWorld();
  let held = false;
  let best: LockTarget | null = null;
  let least = Number.POSITIVE_INFINITY;
  const consider = (tgt: LockTarget) => {
    if (!targetPos(game, tgt, at)) return;
    seen.copy(at).project(camera);
    if (seen.z > 1) return;
    seen.multiplyScalar(game.player.zoom); // it magnifies the drawn world alone
    if (Math.abs(seen.x) > frame.w / W || Math.abs(seen.y) > frame.h / H) return;
    if (!isInSight(game, camera.position, tgt)) return;
    held ||= same(now, tgt);
    const off = Math.hypot(seen.x * W, seen.y * H);
    if (off >= least) return;
    least = off;
    best = tgt;
  };
  for (const car of game.cars) if (car !== game.player.vehicle) consider({ car });
  for (const c of game.creatures) if (c.alive) consider({ c });
  return { held, best };
}

/** From the eye to `at`. */
function isInSight({ world, cars, rayVehicles, player }: Game, eye: Vector3, { car }: LockTarget): boolean {
  const d = way.copy(at).sub(eye).length();
  if (d < MIN_LOCK || d > MAX_LOCK) return false;
  way.divideScalar(d);
  if (wallBefore(world, eye, way, d - (car ? CAR_DEEP : BODY_DEEP))) return false;
  const before = cars.length > 0 ? rayVehicles?.(cars, eye, way, d - 0.3, player.vehicle) : null;
  return !before || before.car === car;
}
