// fall.ts: the player falls out of the aircraft, and the map that follows.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { chance } from '../../core/random';
import type { Airbus } from '../airliner';
import { rho } from '../flight/atmosphere';
import type { Fall } from '../records';
import { intakeOn } from './ingestion';

const STEP = 0.01; // s
const DRAG = 0.004375; // m2/kg: half of 0.7 m2, and 80 kg
const FLIES = 2.5; // s that anything is seen
const DARK = 2.4; // s until it is black
const LANDS = 5.2; // s
const LEAVES = 6.6; // s
const BODY = 1; // m over the feet: what an engine draws in
const ELSEWHERE = 'backrooms'; // where some land
const [HERE, SHARE] = ['airbus', 0.2];

const from = new Vector3();
const to = new Vector3();

export function startFall(a: Airbus): void {
  const { audio, player } = a.game;
  const { position: p, velocity, yaw, pitch } = player;
  const v = new Vector3(velocity.x, 0, velocity.z + 3 * (Math.sign(p.z) || 1));
  a.fall = { t: 0, p: p.clone(), v, yaw0: yaw, pitch0: pitch, roll: 0, thud: false, eaten: false };
  audio.boom(0, p, { size: 0.15 });
}

/** Once a frame of dt s of real time. */
export function fallTick(a: Airbus, dt: number): void {
  const { fall, game } = a;
  if (!fall) return;
  fall.t += dt;
  if (fall.t < FLIES && !fall.eaten) {
    fly(a, fall, dt);
    look(a, fall, dt);
  }
  a._ovSet(Math.min(1, fall.t / DARK), 0, 0);
  a.snd.silence();
  if (fall.t > LANDS && !fall.thud) {
    fall.thud = true;
    game.audio.thud(26, 0);
    game.audio.bodyFall(game.audio.lis, 9, 1.3);
  }
  if (fall.t > LEAVES) a._goto(asked('egg') === '1' || chance(SHARE) ? ELSEWHERE : HERE);
}

/** The wind carries the player astern, perhaps into an engine. */
function fly(a: Airbus, fall: Fall, dt: number): void {
  const { p, v } = fall;
  const air = rho(a.alt) * DRAG;
  from.copy(p).y += BODY;
  for (let r = dt; r > 1e-6; r -= STEP) {
    const h = Math.min(STEP, r);
    const wind = -a.V - v.x;
    const k = air * Math.hypot(wind, v.y);
    v.x += wind * k * h;
    v.y -= (v.y * k + G) * h;
    v.z *= 1 - 0.5 * h;
    p.addScaledVector(v, h);
  }
  to.copy(p).y += BODY;
  const i = intakeOn(a, from, to);
  if (i < 0) return;
  fall.eaten = true;
  fall.t = Math.max(fall.t, DARK);
  a._ingest({ kind: 'c', c: null, p, v, w: new Vector3(), t: 0, k: 0, done: false }, i);
}

/** The keys still walk whoever falls, so the place is set anew each time; then the view tumbles. */
function look({ game: { player, camera } }: Airbus, fall: Fall, dt: number): void {
  player.placeAt(fall.p);
  player.syncCamera(0);
  fall.roll += 2.5 * dt;
  const { t, pitch0, yaw0, roll } = fall;
  camera.rotation.set(pitch0 - 0.8 * t, yaw0 + 1.3 * t, 0.9 * Math.sin(roll), 'YXZ');
}

// ---- the next map

export function goTo(a: Airbus, to: string): void {
  if (a._went) return;
  a._went = true;
  if (asked('test')) {
    console.info(`[airbus] goto ${to}`);
    a.wentTo = to;
    return;
  }
  const query = new URLSearchParams(location.search);
  query.set('map', to);
  query.set('play', '1');
  if (to === ELSEWHERE) query.set('npc', '0');
  a.game.openPage(query.toString(), false);
}

function asked(name: string): string | null {
  return typeof location === 'undefined' ? null : new URLSearchParams(location.search).get(name);
}
