// wear.ts: what a fire leaves of the vehicle itself: soot, burst windows, flat tyres, dark lamps and a dead engine.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { mark, UP } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import type { Car } from '../car';
import { breakLight } from '../shell/broken-lamps';
import { rayHit } from '../shell/ray';
import type { CarFire } from './records';
import { fireAt } from './spread';

const WEARS_EVERY = 1.5; // s

export function wear(car: Car, burn: CarFire, h: number): void {
  heatWindows(car, burn, h);
  burn.dmgT -= h;
  if (burn.dmgT <= 0) {
    burn.dmgT += WEARS_EVERY;
    wearOut(car, burn.level);
  }
  burn.sootT -= h;
  if (burn.sootT > 0) return;
  burn.sootT = 0.9 - 0.6 * burn.level;
  sootBody(car, burn);
}

function wearOut(car: Car, level: number): void {
  const { dmg, lights, spec } = car;
  if (level > 0.65) {
    const i = Math.floor(4 * Math.random());
    const wheel = dmg.w[spec.moto ? i & 2 : i]; // a motorbike's are the first and the third
    wheel.flat = Math.min(1, wheel.flat + 0.35);
  }
  if (level <= 0.5) return;
  dmg.engine = Math.max(0, dmg.engine - 0.2);
  if (chance(0.6)) breakLight(car, Math.floor(lights.length * Math.random()));
}

// ---- windows

const HEATS_FROM = 0.15; // level
const HEATED_EVERY = 0.5; // s
const LICKS = 3; // places of a pane that flames lick again and again: all over it, none would get hot enough to break
const LOW = 0.25; // of its height: the lower edge is nearer the fire
const LAMINATED = { laminated: true }; // the windscreen, which burns through where the others burst
const TEMPERED = { laminated: false };

function heatWindows(car: Car, burn: CarFire, h: number): void {
  const { doors } = car.game;
  const { glass } = car;
  const { windows } = car.spec;
  if (!doors || windows.length === 0 || burn.level <= HEATS_FROM) return;
  car.glassHeat ??= new Float32Array(windows.length);
  const heat = car.glassHeat;
  for (let i = 0; i < windows.length; i++) {
    const pane = glass[i]?.ents[0];
    if (!pane) continue;
    heat[i] += h * fireAt(burn, windows[i].o);
    if (heat[i] < HEATED_EVERY) continue;
    const { nu, nv, cw, ch } = glass[i].sheet;
    const u = ((Math.floor(LICKS * Math.random()) + 0.5) / LICKS) * nu * cw;
    doors.heatGlass(
      pane,
      u,
      LOW * nv * ch,
      heat[i] * burn.level * uniform(1.1, 1.5),
      i === 0 ? LAMINATED : TEMPERED,
    );
    heat[i] = 0;
  }
}

// ---- soot

const STEEPEST = 1.3; // rad

const from = new Vector3();
const way = new Vector3();
const met = rayHit();

/** One stain, at a point that is seen from somewhere round it. */
function sootBody({ game: { blood }, deform, mover, spec }: Car, burn: CarFire): void {
  if (!blood || !mover.blood || !deform) return;
  const around = uniform(0, 2 * Math.PI);
  const up = uniform(0, STEEPEST);
  way.set(-Math.cos(around) * Math.cos(up), -Math.sin(up), -Math.sin(around) * Math.cos(up));
  // At its middle alone, neither the bonnet nor the wings would turn black
  from.set(uniform(-0.4, 0.4) * spec.wid, spec.y1 / 2, uniform(-0.48, 0.48) * spec.len);
  from.addScaledVector(way, -spec.len);
  const { x, y, z } = from;
  const t = deform.raycast(x, y, z, way.x, way.y, way.z, 2 * spec.len, met, deform.doorGone);
  if (t < 0 || !chance(fireAt(burn, met.rest))) return;
  const face = blood.surf.bodyFace(mover.blood, met.rn.x, met.rn.y, met.rn.z);
  const r = 0.25 + 0.65 * burn.level;
  mark(blood.surf, face, BR.SOOT, met.rest, met.rn, UP, r, r, 0.55, Math.random(), 0.6);
}
