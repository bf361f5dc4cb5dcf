// gear-blows.ts: what gear on a car's nose does to those it meets: throws them aside or over the roof, or stabs.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { traceShot } from '../../body/health/ballistics';
import { clamp01 } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Car } from '../car';
import { gearDent } from './gear-dents';

const WORKS = 3; // m/s
const BENDS = 8; // m/s
const BLUNT = 0.15; // of its strength, up to which spikes are bent over
const BONE_COST = 40;
const TALL = 1.7; // m

const UP = new Vector3(0, 1, 0);

/** Once a blow. `local`: where the particle is in the car's frame. */
export function strikeWithGear(car: Car, c: Creature, v: number, particle: number, local: Vector3): void {
  const { gearEq, gearHp } = car;
  if (!gearEq) return;
  if (v > WORKS && gearEq.spike && gearHp > BLUNT) {
    for (let n = v > 9 ? 2 : 1; n > 0; n--) stab(car, c, v, particle);
  }
  if (v > WORKS && gearEq.ramp) tripUp(car, c, v);
  if (v <= BENDS) return;
  const bend = (v - BENDS) * 0.004;
  gearDent(car, local.x, local.y, Math.min(0.03, bend), 0.2);
  car.gearHp = Math.max(0, gearHp - bend);
}

/**
 * Plough and ramp, in every substep in which somebody touches them, at v m/s in the beginning. One kick alone would be
 * lost: the next limb that touches the steel takes it away again by friction.
 */
export function throwWithGear(car: Car, c: Creature, v: number, side: number): void {
  const { gearEq } = car;
  if (!gearEq || v <= WORKS) return;
  if (gearEq.lift) throwAside(car, c, v, side);
  if (gearEq.ramp) throwOver(car, c, v);
}

function throwAside({ heading }: Car, c: Creature, v: number, side: number): void {
  const s = side * Math.sin(heading);
  const k = side * Math.cos(heading);
  for (let i = 0; i < c.def.NP; i++) {
    speedUp(c, i, k, 0, -s, 0.22 * v);
    speedUp(c, i, 0, 1, 0, 0.42 * v);
  }
}

/** It slides under them. */
function tripUp({ heading }: Car, c: Creature, v: number): void {
  for (let i = 0; i < c.def.NP; i++) speedUp(c, i, -Math.sin(heading), 0, -Math.cos(heading), 0.38 * v);
}

/** Legs rise more than the head: the body turns over. */
function throwOver({ pos }: Car, c: Creature, v: number): void {
  for (let i = 0; i < c.def.NP; i++) {
    const height = clamp01((c.rag.x[3 * i + 1] - pos.y) / TALL);
    speedUp(c, i, 0, 1, 0, 0.5 * v + 0.38 * v * (1 - height));
  }
}

/** To v m/s along a unit vector. What rides on a bone would hand its push on to the bone's ends. */
function speedUp({ rag, def }: Creature, i: number, dx: number, dy: number, dz: number, v: number): void {
  if (rag.attached[i]) return;
  const { x, px } = rag;
  const h = 1 / S.sim.physicsHz;
  const k = 3 * i;
  const has = ((x[k] - px[k]) * dx + (x[k + 1] - px[k + 1]) * dy + (x[k + 2] - px[k + 2]) * dz) / h;
  if (has >= v) return;
  const J = def.MASS[i] * (v - has);
  rag.impulse(i, J * dx, J * dy, J * dz, h);
}

function stab(car: Car, c: Creature, v: number, particle: number): void {
  const d = car.forward.clone();
  const o = new Vector3().fromArray(c.rag.x, 3 * particle).addScaledVector(d, -0.45);
  o.x += uniform(-0.04, 0.04);
  o.y += uniform(-0.06, 0.06);
  o.z += uniform(-0.04, 0.04);
  const res = traceShot(c, o.x, o.y, o.z, d.x, d.y, d.z, 0.9, 10 + 1.5 * v, BONE_COST);
  if (!res) return;
  c.applyBlade([{ res, o, d }], { axis: UP, halfLen: 0.015, gape: 0.004, J: 2 * v, dir: d, stab: true });
}
