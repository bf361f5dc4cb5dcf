// wires.ts: thin wires between probes and cartridge: they run out while a probe flies, sag, lie on the ground, and break
// when they are stretched too far or a machine drives through them.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { machineBefore } from '../../world/in-flight';
import { NODES, type Probe, type TaserShot, WIRE_L } from './cartridge';
import type { Taser } from './taser';

const BREAKS = 1.04 * WIRE_L; // m
const AIR = 2.2; // 1/s
const ROUNDS = 6;
const LIES = 0.002; // m

const start = new Vector3();
const way = new Vector3();

/** Where the wire begins; null where nothing holds it. */
function startOf(taser: Taser, shot: TaserShot, i: 0 | 1): Vector3 | null {
  if (shot.wires[i].broken) return null;
  if (shot === taser.live && taser.cart === 'spent') return start.copy(taser.anchor[i]);
  if (shot.owner) return start.copy(shot.anc[i]);
  if (!shot.drop) return null;
  return start.copy(taser.view.ports[i]).applyQuaternion(shot.drop.q).add(shot.drop.p);
}

export function wireStep(taser: Taser, shot: TaserShot, i: 0 | 1, dt: number): void {
  const wire = shot.wires[i];
  const { x, px } = wire;
  const probe = shot.probes[i];
  const { pos, state } = probe;
  let from = startOf(taser, shot, i);
  if (state === 'fly') {
    layStraight(x, from ?? start.fromArray(x), pos);
    px.set(x);
    return;
  }
  if (from && state === 'fall') holdBack(probe, from);
  const far = from?.distanceTo(pos) ?? 0;
  if (far > wire.len) wire.len = Math.min(WIRE_L, far);
  if (far > BREAKS || (from && isCut(taser, from, pos, far))) {
    wire.broken = true;
    from = null;
  }
  swing(x, px, dt, taser.stepRatio);
  const rest = Math.max(0.02, wire.len / (NODES - 1));
  for (let n = 0; n < ROUNDS; n++) {
    if (from) from.toArray(x, 0);
    pos.toArray(x, 3 * (NODES - 1));
    for (let k = 0; k < NODES - 1; k++) shorten(x, k, rest, from !== null);
  }
  lieOnGround(taser, x, px);
}

const ENDS = 0.1; // m: what the probe has struck doesn't cut its own wire

function isCut({ game: { world } }: Taser, from: Vector3, to: Vector3, far: number): boolean {
  if (far <= ENDS) return false;
  return machineBefore(world, from, way.subVectors(to, from).divideScalar(far), far - ENDS);
}

/** What flies on at the end of its wire swings down on it. */
function holdBack({ pos, vel }: Probe, from: Vector3): void {
  const far = way.subVectors(pos, from).length();
  if (far <= WIRE_L) return;
  way.divideScalar(far);
  pos.copy(from).addScaledVector(way, WIRE_L);
  vel.addScaledVector(way, -Math.max(0, vel.dot(way)));
}

function layStraight(x: Float32Array, from: Vector3, to: Vector3): void {
  for (let n = 0; n < NODES; n++) {
    const t = n / (NODES - 1);
    way.lerpVectors(from, to, t).y -= 0.02 * Math.sin(Math.PI * t);
    way.toArray(x, 3 * n);
  }
}

/** Verlet's step. `ratio`: this step over the last, or the wires would lash when slow motion begins. */
function swing(x: Float32Array, px: Float32Array, dt: number, ratio: number): void {
  const keep = ratio * Math.exp(-AIR * dt);
  for (let k = 0; k < x.length; k++) {
    const now = x[k];
    x[k] += (now - px[k]) * keep - (k % 3 === 1 ? G * dt * dt : 0);
    px[k] = now;
  }
}

/** A slack piece is left as it is. The ends are held. */
function shorten(x: Float32Array, k: number, rest: number, pinned: boolean): void {
  const [a, b] = [3 * k, 3 * k + 3];
  const [dx, dy, dz] = [x[b] - x[a], x[b + 1] - x[a + 1], x[b + 2] - x[a + 2]];
  const length = Math.sqrt(dx * dx + dy * dy + dz * dz);
  if (length <= rest) return;
  const over = (length - rest) / length;
  const fixedA = k === 0 && pinned;
  const fixedB = k === NODES - 2;
  const ka = fixedA ? 0 : fixedB ? over : over / 2;
  const kb = fixedB ? 0 : over - ka;
  x[a] += ka * dx;
  x[a + 1] += ka * dy;
  x[a + 2] += ka * dz;
  x[b] -= kb * dx;
  x[b + 1] -= kb * dy;
  x[b + 2] -= kb * dz;
}

function lieOnGround({ game: { world } }: Taser, x: Float32Array, px: Float32Array): void {
  for (let o = 3; o < 3 * (NODES - 1); o += 3) {
    const ground = world.groundAt(x[o], x[o + 2], x[o + 1] + 0.2) + LIES;
    if (x[o + 1] >= ground) continue;
    x[o + 1] = px[o + 1] = ground;
    px[o] = x[o] - 0.4 * (x[o] - px[o]);
    px[o + 2] = x[o + 2] - 0.4 * (x[o + 2] - px[o + 2]);
  }
}
