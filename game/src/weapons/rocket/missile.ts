// missile.ts: rockets that fall and missiles that steer, on world time, until they burst.

import { Mesh, MeshBasicMaterial, MeshStandardMaterial, SphereGeometry, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { pull } from '../../core/gravity';
import { once } from '../../core/once';
import { chance, uniform } from '../../core/random';
import { leaveMachine, wayOf } from '../projectile-way';
import { type LauncherType, SPEC } from './kinds';
import type { Launcher } from './launcher';
import { type LockTarget, targetPos } from './lock';
import { heatRound, stingerMissile } from './models';

export const V_HEAT = 255; // m/s
export const EJECT_V = 28; // m/s
const EJECT_T = 0.3; // s until the motor lights
const BOOST = 320; // m/s2
const V_MAX = 380; // m/s
const A_MAX = 330; // m/s2 across its way
const SHARPEST = 6; // rad/s
const LIFE = 9; // s
const MOTOR_AT = 18; // m, of the rocket: it only looks and sounds like one
const LOWEST = -30; // m
const FARTHEST = 3000;
const LETS_GO = 14; // m from a target that it is to miss

/** By type: half its length, m, and what a direct hit does to a car. */
const KIND = {
  normal: { half: 0.16, puff: 0.22, engine: 0.85, burns: 0.8 },
  stinger: { half: 0.74, puff: 0.3, engine: 0.6, burns: 0.6 },
};

export interface LauncherMissile {
  readonly kind: LauncherType;
  readonly p: Vector3;
  readonly v: Vector3; // m/s
  t: number; // s
  flown: number; // m
  trail: number; // m since the last puff
  motor: boolean; // it burns
  guide: boolean;
  hit: boolean; // it is to strike its target
  readonly off: Vector3; // m beside it otherwise
  tgt: LockTarget | null;
  readonly tp: Vector3; // where the target was
  tracked: boolean; // and whether that is known
  readonly skipCar: Car | null;
  readonly mesh: Mesh;
  readonly glow: Mesh;
}

const shape = { normal: once(heatRound), stinger: once(stingerMissile) };
const paint = once(() => new MeshStandardMaterial({ vertexColors: true, roughness: 0.5, metalness: 0.3 }));
const glowShape = once(() => new SphereGeometry(1, 10, 8));
const glowPaint = once(() => new MeshBasicMaterial({ color: 0xffc070, toneMapped: false }));

const FORWARD = new Vector3(0, 0, -1);
const UP = new Vector3(0, 1, 0);
const d = new Vector3();
const tail = new Vector3();
const aim = new Vector3();
const centre = new Vector3();
const axis = new Vector3();

export function addMissile(
  { game, missiles }: Launcher,
  kind: LauncherType,
  p: Vector3,
  v: Vector3,
): LauncherMissile {
  const mesh = new Mesh(shape[kind](), paint());
  mesh.castShadow = true;
  mesh.position.copy(p);
  const glow = new Mesh(glowShape(), glowPaint());
  glow.visible = false;
  const missile: LauncherMissile = {
    kind,
    p: mesh.position,
    v: v.clone(),
    t: 0,
    flown: 0,
    trail: 0,
    motor: false,
    guide: false,
    hit: false,
    off: new Vector3(),
    tgt: null,
    tp: new Vector3(),
    tracked: false,
    skipCar: game.player.vehicle ?? null,
    mesh,
    glow,
  };
  pose(missile, d.copy(v).normalize());
  game.world.scene.add(mesh, glow);
  missiles.push(missile);
  return missile;
}

const pose = ({ mesh }: LauncherMissile, way: Vector3) => mesh.quaternion.setFromUnitVectors(FORWARD, way);

export function removeMissile({ game, missiles }: Launcher, m: LauncherMissile): void {
  const i = missiles.indexOf(m);
  if (i < 0) return;
  missiles.splice(i, 1);
  m.mesh.removeFromParent();
  m.glow.removeFromParent();
  game.audio.rocketMotor(m);
}

export function flyMissile(launcher: Launcher, m: LauncherMissile, dt: number): void {
  const { game } = launcher;
  m.t += dt;
  const falls = m.kind === 'normal' || m.t < EJECT_T;
  const fall = falls ? (pull() * dt) / 2 : 0;
  // Half of the fall before the way and half after it: at few frames a second it would land elsewhere otherwise.
  m.v.y -= fall;
  if (!falls) thrust(launcher, m, dt);
  else if (m.flown > MOTOR_AT) m.motor = true;
  const length = m.v.length() * dt;
  d.copy(m.v).normalize();
  const hit = wayOf(game, m.p, d, length, m.skipCar);
  const far = hit ? Math.max(0, hit.t - 0.05) : length;
  m.p.addScaledVector(d, far);
  m.flown += far;
  leaveTrail(launcher, m, hit ? hit.t : length);
  if (hit) {
    detonateMissile(launcher, m, hit.car);
    return;
  }
  m.v.y -= fall;
  pose(m, d);
  if (m.motor) game.audio.rocketMotor(m, m.p);
  if (m.t > LIFE) detonateMissile(launcher, m, null);
  else if (m.p.y < LOWEST || m.flown > FARTHEST) removeMissile(launcher, m);
}

// ---- steering

function thrust(launcher: Launcher, m: LauncherMissile, dt: number): void {
  if (!m.motor) {
    m.motor = true;
    launcher.game.audio.rocketIgnite(m.p);
  }
  const speed = Math.min(V_MAX, m.v.length() + BOOST * dt);
  d.copy(m.v).normalize();
  if (m.guide && m.tgt) steer(launcher, m, m.tgt, speed, dt);
  m.v.copy(d).multiplyScalar(speed);
}

/** Turns `d` toward where the target will be. */
function steer({ game }: Launcher, m: LauncherMissile, tgt: LockTarget, speed: number, dt: number): void {
  if (!targetPos(game, tgt, centre)) {
    m.guide = false;
    return;
  }
  const dist = centre.distanceTo(m.p);
  const ahead = Math.min(2, dist / Math.max(60, speed)); // s
  aim.copy(centre);
  if (m.tracked) aim.addScaledVector(tail.copy(centre).sub(m.tp), ahead / dt);
  m.tp.copy(centre);
  m.tracked = true;
  aim.add(m.off).sub(m.p);
  if (!m.hit && (dist < LETS_GO || aim.dot(d) < 0)) {
    m.tgt = null;
    return;
  }
  if (m.hit && dist < 2.5 * speed * dt) {
    d.copy(centre).sub(m.p).normalize();
    return;
  }
  const angle = d.angleTo(aim);
  const most = Math.min(SHARPEST, A_MAX / Math.max(30, speed)) * dt;
  axis.crossVectors(d, aim);
  if (axis.lengthSq() < 1e-12) axis.copy(UP);
  d.applyAxisAngle(axis.normalize(), Math.min(angle, most));
}

// ---- what it leaves behind

const PUFF_EVERY = 0.9; // m

/** It has just come `way` m along `d`. */
function leaveTrail({ game: { fire } }: Launcher, m: LauncherMissile, way: number): void {
  m.glow.visible = m.motor;
  if (!m.motor) return;
  const { half, puff } = KIND[m.kind];
  for (m.trail += way; m.trail >= PUFF_EVERY; ) {
    m.trail -= PUFF_EVERY;
    tail.copy(m.p).addScaledVector(d, -m.trail - half);
    const aside = () => uniform(-0.2, 0.2);
    const up = uniform(0.15, 0.35);
    fire.smoke.spawn(tail.x, tail.y, tail.z, aside(), up, aside(), puff, 1.1, uniform(1.8, 3.2), 0.25, 0.08);
  }
  tail.copy(m.p).addScaledVector(d, -half - 0.08);
  fire.flames.spawn(tail.x, tail.y, tail.z, -8 * d.x, -8 * d.y, -8 * d.z, 0.16, 0.5, 0.06, 1.5);
  m.glow.position.copy(tail);
  m.glow.scale.setScalar(uniform(0.04, 0.06));
}

/** `car`: struck directly. */
export function detonateMissile(launcher: Launcher, m: LauncherMissile, car: Car | null): void {
  const { game } = launcher;
  removeMissile(launcher, m);
  const { engine, burns } = KIND[m.kind];
  if (car) {
    if (car.dmg) car.dmg.engine = Math.max(0, car.dmg.engine - engine);
    if (chance(burns)) game.startBurn?.(car, 0.75);
  }
  leaveMachine(game, m.p);
  const { tnt, frags } = SPEC[m.kind];
  game.explode(m.p, { tnt, frags });
}
