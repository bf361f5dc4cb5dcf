// ladder.ts: up a ladder in a quay wall: a hand to the next rung, the legs push, the foot follows; at the top the hands
// change to the rails and the body steps onto the quay. The climb waits for a body that lags.

import { G } from '../../../core/gravity';
import { setXYZ, smooth } from '../../../core/maths';
import { S } from '../../../core/settings';
import type { PoolLadder } from '../../../world/course';
import { P } from '../../skeleton/particles';
import type { Swimmer } from './swimmer';

const { ceil, max, min, sin, sqrt, PI } = Math;
const OFF_WALL = 0.08; // m, of the rungs
const LAGS = 0.22; // m that the chest may hang back before the climb waits

/** The highest rung at or below y. */
const rung = ({ top, step }: PoolLadder, y: number): number =>
  top - step * max(0, ceil((top - y) / step - 1e-6));

/** Once a frame: where hands, feet, chest and pelvis should be. `strength` 0..1. */
export function ladderStep(s: Swimmer, dt: number, climbing: boolean, strength: number): void {
  const { ladder, lad, climbDir } = s;
  if (!ladder) return;
  setXYZ(climbDir, ladder.dx, 0, ladder.dz);
  s.holds = true;
  weigh(s);
  lad.k = strength;
  const first = rung(ladder, s.c.world.pool.water + 0.45);
  if (!climbing) {
    lad.lh = first;
    lad.u = lad.phase = 0;
    lad.on = false;
    grip(s, ladder, 0, first);
    grip(s, ladder, 1, first);
    stand(s, ladder, 0, rung(ladder, first - 1.2));
    stand(s, ladder, 1, rung(ladder, first - 1.2) - ladder.step);
    pullTo(s, ladder, 0.3, 0, 0.34);
    return;
  }
  if (!lad.on) {
    lad.on = true;
    lad.lh = first;
    lad.u = lad.phase = lad.side = 0;
  }
  const T = 1.05 / (0.45 + 0.75 * strength); // s for a rung
  if (lad.phase === 0) rungByRung(s, ladder, dt / T);
  else if (lad.phase === 1) atTheTop(s, ladder, dt / (1.3 * T));
  else ontoTheQuay(s, ladder, dt / (1.6 * T));
}

function weigh({ c: { rag, def }, lad }: Swimmer): void {
  let M = 0;
  let wet = 0;
  for (let i = 0; i < def.NP; i++) {
    if (rag.detached[i] || rag.attached[i]) continue;
    M += def.MASS[i];
    wet += def.MASS[i] * rag.sub[i];
  }
  lad.M = M;
  lad.sub = wet / max(1, M);
}

function rungByRung(s: Swimmer, ladder: PoolLadder, du: number): void {
  const { lad } = s;
  const { step, top } = ladder;
  const rises = () => lad.lh - 0.3 + step * smooth((lad.u - 0.3) / 0.6);
  if (s.c.rag.x[3 * P.CHEST + 1] > rises() - LAGS) lad.u += du;
  if (lad.u >= 1) {
    lad.u = 0;
    lad.lh += step;
    lad.side = 1 - lad.side;
    if (lad.lh + step > top + 0.001) {
      lad.lh = min(lad.lh, top);
      lad.phase = 1;
    }
  }
  const { u, side, lh } = lad;
  const chest = rises();
  grip(s, ladder, 1 - side, lh);
  grip(s, ladder, side, lh - step + 2 * step * smooth(u / 0.35));
  pullTo(s, ladder, 0.3, chest, 0.36);
  stand(s, ladder, 1 - side, rung(ladder, chest - 0.95));
  stand(s, ladder, side, rung(ladder, chest - 1.25) + step * smooth((u - 0.45) / 0.45));
}

/** The hands go over to the rails, one after the other. */
function atTheTop(s: Swimmer, ladder: PoolLadder, du: number): void {
  const { lad } = s;
  const { top, lip } = ladder;
  lad.u += du;
  const { u, side } = lad;
  if (u > 0.1) rail(s, ladder, side, lip + 0.45);
  if (u > 0.4) rail(s, ladder, 1 - side, lip + 0.45);
  const chest = top - 0.3 + (lip + 0.7 - top) * smooth(u);
  pullTo(s, ladder, 0.26, chest, 0.32);
  const foot = rung(ladder, chest - 0.95);
  stand(s, ladder, 0, foot);
  stand(s, ladder, 1, u < 0.6 ? foot - ladder.step : foot);
  if (u >= 1 && s.c.rag.x[3 * P.CHEST + 1] > lip + 0.15) {
    lad.phase = 2;
    lad.u = 0;
  }
}

function ontoTheQuay(s: Swimmer, ladder: PoolLadder, du: number): void {
  const { lad, feet } = s;
  const { x, z, dx, dz, lip } = ladder;
  lad.u = min(1.2, lad.u + du);
  const e = smooth(lad.u);
  for (let side = 0; side < 2; side++) {
    rail(s, ladder, side, lip + 0.45 + 0.35 * e);
    stand(s, ladder, side, ladder.top);
    const t = smooth(side === lad.side ? lad.u / 0.45 : (lad.u - 0.5) / 0.45);
    const out = side === 0 ? 0.12 : -0.12;
    const f = feet[side];
    f.x += t * (x + out * dz + 0.3 * dx - f.x);
    f.y += t * (lip + 0.02 - f.y) + 0.25 * sin(PI * t);
    f.z += t * (z - out * dx + 0.3 * dz - f.z);
  }
  const ahead = 0.75 * e - 0.26;
  lad.cx = x + ahead * dx;
  lad.cz = z + ahead * dz;
  lad.cy = lip + 0.4 + 0.9 * e;
  lad.px = lad.cx - 0.08 * dx;
  lad.pz = lad.cz - 0.08 * dz;
  lad.py = lad.cy - 0.5;
}

// ---- holds. Who faces the ladder has (dz, -dx) to the left

function grip(s: Swimmer, l: PoolLadder, side: number, y: number): void {
  const out = side === 0 ? 0.17 : -0.17;
  setXYZ(s.hands[side], l.x - OFF_WALL * l.dx + out * l.dz, y, l.z - OFF_WALL * l.dz - out * l.dx);
}

function rail(s: Swimmer, l: PoolLadder, side: number, y: number): void {
  const out = side === 0 ? 0.25 : -0.25;
  setXYZ(s.hands[side], l.x + 0.15 * l.dx + out * l.dz, y, l.z + 0.15 * l.dz - out * l.dx);
}

function stand(s: Swimmer, l: PoolLadder, side: number, y: number): void {
  const out = side === 0 ? 0.11 : -0.11;
  const back = OFF_WALL + 0.02;
  setXYZ(s.feet[side], l.x - back * l.dx + out * l.dz, y + 0.015, l.z - back * l.dz - out * l.dx);
}

/** Chest and pelvis so many m out from the rungs. */
function pullTo({ lad }: Swimmer, l: PoolLadder, chest: number, y: number, pelvis: number): void {
  lad.cx = l.x - (OFF_WALL + chest) * l.dx;
  lad.cz = l.z - (OFF_WALL + chest) * l.dz;
  lad.cy = y;
  lad.px = l.x - (OFF_WALL + pelvis) * l.dx;
  lad.pz = l.z - (OFF_WALL + pelvis) * l.dz;
  lad.py = y - 0.48;
}

// ---- each substep

export function ladderApply(s: Swimmer): void {
  const { lad } = s;
  trunk(s, P.CHEST, 0.55, lad.cx, lad.cy, lad.cz);
  trunk(s, P.PELVIS, 0.45, lad.px, lad.py, lad.pz);
  for (let side = 0; side < 2; side++) foot(s, side);
}

const PULLS = 5; // m/s2 at most, toward the wall and onto the quay: the tall are heavy, too

/** `w`: share of the body's mass that hangs on this particle. */
function trunk(s: Swimmer, i: number, w: number, tx: number, ty: number, tz: number): void {
  const { rag } = s.c;
  const { lad } = s;
  if (rag.detached[i]) return;
  const { x, px } = rag;
  const o = 3 * i;
  const hz = S.sim.physicsHz;
  const m = lad.M * w;
  let fx = m * (22 * (tx - x[o]) - 6 * hz * (x[o] - px[o]));
  let fz = m * (22 * (tz - x[o + 2]) - 6 * hz * (x[o + 2] - px[o + 2]));
  const most = PULLS * m;
  const size = sqrt(fx * fx + fz * fz);
  if (size > most) {
    fx *= most / size;
    fz *= most / size;
  }
  let fy = 0;
  if (s.style === 'climb') {
    const spring = 30 * (ty - x[o + 1]) - 8 * hz * (x[o + 1] - px[o + 1]);
    fy = m * (G * (1 - 0.97 * lad.sub) + spring);
    fy = max(-0.3 * m * G, min(1.3 * m * G * lad.k, fy));
  }
  rag.force(i, fx, fy, fz);
}

function foot({ c, feet }: Swimmer, side: number): void {
  const leg = c.caps?.legMot?.[side] ?? 0;
  if (leg < 0.2) return;
  const { x, px } = c.rag;
  const o = 3 * (P.ANK_L + side);
  const hz = S.sim.physicsHz;
  const f = feet[side];
  let fx = 6 * (50 * (f.x - x[o]) - 7 * hz * (x[o] - px[o]));
  let fy = 6 * (50 * (f.y + 0.08 - x[o + 1]) - 7 * hz * (x[o + 1] - px[o + 1]));
  let fz = 6 * (50 * (f.z - x[o + 2]) - 7 * hz * (x[o + 2] - px[o + 2]));
  const most = 160 * leg;
  const size = sqrt(fx * fx + fy * fy + fz * fz);
  if (size > most) {
    fx *= most / size;
    fy *= most / size;
    fz *= most / size;
  }
  c.rag.force(P.ANK_L + side, fx, fy, fz);
}
