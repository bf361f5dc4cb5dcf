// round.ts: a 40 mm grenade in flight. Before it is armed it only strikes, hard, and then lies about.

import { Mesh, Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Car } from '../../cars/car';
import { pull } from '../../core/gravity';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { disarm, fell, reel, regionOf } from '../blunt-blow';
import { leaveMachine, wayOf } from '../projectile-way';
import { projGeometry, roundPaint } from '../thrown/models/round-40mm';
import { glBurst } from './burst';
import { GL_V, type GlType } from './types';
import type { UnderBarrel } from './under-barrel';

/**
 * Carries launched grenades through the air until they strike, run out of time or get too far.
 * addRound puts a round into the launcher's list and the scene, and flyRound moves it step by step
 * until it ends in burst or layDud, which both take it off the list before anything else. A dud
 * lives on as an ordinary grenade with whatever fuse it has left. The scratch vectors are shared
 * by all rounds, so their values hold only within a call.
 */
const LOWEST = -30; // m
const FARTHEST = 900;
const SPIN = 60; // rad/s, only seen

export interface GlRound {
  readonly type: GlType;
  readonly p: Vector3;
  readonly v: Vector3; // m/s
  readonly arm: number; // m until it is live
  readonly fuse: number; // s after the launch; Infinity for none
  readonly skipCar: Car | null; // out of which it was fired
  readonly mesh: Mesh;
  flown: number; // m
  t: number; // s
  spin: number; // rad
}

const FORWARD = new Vector3(0, 0, -1);
const UP = new Vector3(0, 1, 0);
const d = new Vector3();
const v = new Vector3();
const p = new Vector3();
const roll = new Quaternion();

export function addRound({ game, rounds }: UnderBarrel, type: GlType, at: Vector3, speed: Vector3): GlRound {
  const mesh = new Mesh(projGeometry(type), roundPaint());
  mesh.castShadow = true;
  mesh.position.copy(at);
  // p is the mesh's own position vector, so moving p moves the picture too. The speed is cloned,
  // because flyRound changes v in place.
  const round: GlRound = {
    type,
    p: mesh.position,
    v: speed.clone(),
    arm: uniform(6, 9),
    fuse: type === 'flash' ? uniform(1.9, 2.1) : Number.POSITIVE_INFINITY,
    skipCar: game.player.vehicle ?? null,
    mesh,
    flown: 0,
    t: 0,
    spin: 0,
  };
  pose(round, d.copy(speed).normalize());
  game.world.scene.add(mesh);
  rounds.push(round);
  return round;
}

function pose({ mesh, spin }: GlRound, way: Vector3): void {
  // The roll is applied first, about the round's own nose, and then the whole is turned into the
  // way; spin therefore never shifts where it points.
  mesh.quaternion.setFromUnitVectors(FORWARD, way).multiply(roll.setFromAxisAngle(FORWARD, spin));
}

export function removeRound({ rounds }: UnderBarrel, round: GlRound): void {
  const i = rounds.indexOf(round);
  // A round already taken out is left alone; without this, splice(-1, 1) would remove the last one
  // in the list.
  if (i < 0) return;
  rounds.splice(i, 1);
  round.mesh.removeFromParent();
}

export function flyRound(ugl: UnderBarrel, m: GlRound, dt: number): void {
  m.t += dt;
  if (m.t >= m.fuse) {
    burst(ugl, m, null);
    return;
  }
  // Half of the fall before the way, half after it: at few frames a second it would land elsewhere otherwise.
  const fall = (pull() * dt) / 2;
  m.v.y -= fall;
  const length = m.v.length() * dt;
  d.copy(m.v).normalize();
  const hit = wayOf(ugl.game, m.p, d, length, m.skipCar);
  if (hit) {
    const { t, body, car } = hit;
    m.p.addScaledVector(d, Math.max(0, t - 0.03));
    m.flown += t;
    // With arm drawn from 6 to 9 m, a strike after 5 m never sets it off and one after 10 m does.
    // A flash round has a finite fuse, so it takes the other branch at any distance.
    if (m.fuse === Number.POSITIVE_INFINITY && m.flown >= m.arm) burst(ugl, m, car);
    else layDud(ugl, m, body, car);
    return;
  }
  m.p.addScaledVector(d, length);
  m.flown += length;
  m.spin += SPIN * dt;
  m.v.y -= fall;
  pose(m, d);
  if (m.p.y < LOWEST || m.flown > FARTHEST) removeRound(ugl, m);
}

/** `car`: struck directly. */
function burst(ugl: UnderBarrel, m: GlRound, car: Car | null): void {
  const { game } = ugl;
  removeRound(ugl, m);
  if (car && m.type === 'he') {
    if (car.dmg) car.dmg.engine = Math.max(0, car.dmg.engine - 0.35);
    if (chance(0.3)) game.startBurn?.(car, 0.6);
  }
  leaveMachine(game, m.p);
  glBurst(game, m.p, m.type);
}

// ---- what has not gone off

/** It lies about from then on. A flash round still goes off in time. */
export function layDud(ugl: UnderBarrel, m: GlRound, body: Creature | null, car: Car | null): void {
  const { game } = ugl;
  const speed = m.v.length();
  removeRound(ugl, m);
  const way = m.v.clone().divideScalar(speed);
  v.copy(m.v);
  if (body) {
    strike(game, body, way, speed, m.p);
    // Off a body it comes back with 12 % of its speed, 76 m/s giving about 9, plus some scatter.
    // Off anything else v stays whole, and the spawned grenade starts with it.
    v.multiplyScalar(-0.12);
    v.x += uniform(-0.6, 0.6);
    v.y += uniform(1, 2);
    v.z += uniform(-0.6, 0.6);
  } else if (car) game.audio.clank(1, m.p);
  const live = m.fuse < Number.POSITIVE_INFINITY;
  // The time already flown counts: a flash fuse of 2 s that strikes after 0.1 s has 1.9 s left.
  const fuse = live ? Math.max(0.02, m.fuse - m.t) : m.fuse;
  // strike uses p as well, so p may be filled only now that it is done. The start lies 2 cm back
  // along the way.
  const g = game.grenades.spawn(p.copy(m.p).addScaledVector(way, -0.02), v, fuse, 'gl40', {
    inert: !live,
    glType: m.type,
  });
  g.mesh.quaternion.setFromUnitVectors(UP, way);
  g.w.set(uniform(-15, 15), uniform(-5, 5), uniform(-15, 15));
}

const MASS = 0.23; // kg
const FALL = { head: 0.95, leg: 0.85, else: 0.7 };

/** Like a heavy club. */
function strike(game: Game, c: Creature, dir: Vector3, speed: number, at: Vector3): void {
  // 1 at the launch speed of 76 m/s; the cap of 1.3 is reached at about 99 m/s. It scales injury,
  // while J below scales the push.
  const k = Math.min(1.3, speed / GL_V);
  const i = c.pick(p.copy(at).addScaledVector(dir, -0.1), dir, 0.5)?.particle ?? c.def.CHEST;
  const region = regionOf(c, i);
  // At 76 m/s and an impactScale of 3 this gives 0.23 * 76 * 2.2, about 38. A scale of 0 counts as
  // 3.
  const J = (MASS * speed * 2.2 * (S.weapon.impactScale || 3)) / 3;
  c.rag.impulse(i, dir.x * J, (dir.y + 0.12) * J, dir.z * J, 1 / S.sim.physicsHz);
  c.rag.wake();
  game.audio.bat(at, true, region === 'head' || k > 0.8);
  // The push and the sound come before this, so an invulnerable body or a severed part is still
  // knocked about, but takes no pain and no reaction.
  if (c.invuln || c.rag.detached[i] !== 0) return;
  reel(c, dir, region, J, 1.6);
  c._applyImpact(11 * k, i);
  const { phys } = c;
  phys.pain = Math.min(3, phys.pain + 2 * k);
  phys.scare(1);
  if (region === 'head') phys.concuss = Math.min(1, phys.concuss + 0.7 * k);
  c.lastHitT = c.time;
  c.flinch = Math.max(c.flinch, 0.9);
  fell(c, region, k, FALL);
  disarm(game, c, dir, region, J, 0.5);
  c.brain?.onHit(game.camera.position, false);
  game.onHumanHit(c);
  game.lastTouched = c;
}
