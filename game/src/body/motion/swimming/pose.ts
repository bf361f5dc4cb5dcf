// pose.ts: the stroke that is seen. The pose is laid round the body's own centre of mass and then freed of every net pull:
// muscles turn and bend the body, and never carry it.

import { Vector3 } from 'three';
import { S } from '../../../core/settings';
import type { BodyDef } from '../../shape/body-def';
import { P } from '../../skeleton/particles';
import { animalLimbs } from './paddling';
import { humanLimbs } from './strokes';
import type { Swimmer, SwimStyle } from './swimmer';

/** Strokes in a second. */
const PACE: Record<SwimStyle, number> = {
  thrash: 2.6,
  under: 1.6,
  idr: 1.3,
  swim: 0.8,
  paddle: 1.9,
  tread: 1.1,
  cling: 1.1,
  climb: 1.1,
};

const WRAP = 200 * Math.PI; // every stroke takes a multiple of a tenth of the phase

let local = new Float32Array(3 * 64); // the pose in the body's frame, +Z ahead
const centre = new Vector3();

export function pose(s: Swimmer, dt: number): void {
  const { c, style } = s;
  const { def } = c;
  const wild = style === 'idr' || style === 'thrash';
  s.look += (s.lookT - s.look) * Math.min(1, dt * (wild ? 7 : 3.5));
  const pace = PACE[style] + (style === 'swim' ? 0.2 * s.sprint : 0);
  const weak = 0.6 + 0.4 * Math.min(1, s.ability + 0.3);
  s.phase = (s.phase + dt * pace * 2 * Math.PI * weak) % WRAP;

  if (local.length < 3 * def.NP) local = new Float32Array(3 * def.NP);
  const rest = restCentre(def);
  for (let o = 0; o < 3 * def.NP; o++) local[o] = def.REST[o] - rest[o % 3];
  const tilt =
    def.kind === 'human' ? humanLimbs(s, local) : animalLimbs(def, s.phase, local, style === 'climb');
  for (const { prox, mid, dist } of def.LONG_BONES) {
    for (let k = 0; k < 3; k++) local[3 * mid + k] = (local[3 * prox + k] + local[3 * dist + k]) / 2;
  }
  place(s, tilt);
  const holds = holdsFast(s);
  freeOfPull(s, holds ? (s.ladder ? ON_LADDER : ON_EDGE) : NOWHERE);
  if (!holds) {
    moveOn(s, -1 - LAGS); // the first substep moves it, too
    return;
  }
  for (let side = 0; side < 2; side++) {
    holdOn(s, side);
    if (s.ladder) standOn(s, side);
  }
}

const LAGS = 0.5; // substeps by which the pose stays behind the body. That brakes, and the strokes' forces reckon with it

/** Once a substep: a pose that stood still for a long frame would hold the body back, and whoever swims would drown. */
export function goAlong(s: Swimmer): void {
  if (!holdsFast(s)) moveOn(s, 1);
}

/** By what the body covers in so many substeps. */
function moveOn({ c: { rag } }: Swimmer, substeps: number): void {
  const { T } = rag;
  const ahead = substeps / S.sim.physicsHz; // s
  const { x, y, z } = rag.comVel(centre);
  for (let o = 0; o < T.length; o += 3) {
    T[o] += ahead * x;
    T[o + 1] += ahead * y;
    T[o + 2] += ahead * z;
  }
}

/** Hands that hold an edge or a ladder stay where they are. */
const holdsFast = ({ c, style, holds, climbB }: Swimmer): boolean =>
  c.def.kind === 'human' && holds && (style === 'cling' || (style === 'climb' && !climbB));

const mask = (...particles: number[]) =>
  Uint8Array.from({ length: 64 }, (_, i) => (particles.includes(i) ? 1 : 0));

/** What keeps its place while the body hangs on an edge or stands on a ladder. */
const ARMS = [P.ELB_L, P.ELB_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R];
const LEGS = [P.KNEE_L, P.KNEE_R, P.ANK_L, P.ANK_R, P.HEEL_L, P.HEEL_R, P.TOE_L, P.TOE_R];
const NOWHERE = mask();
const ON_EDGE = mask(...ARMS);
const ON_LADDER = mask(...ARMS, ...LEGS);

const centres = new WeakMap<BodyDef, readonly number[]>();

/** Centre of mass of the rest pose. */
function restCentre(def: BodyDef): readonly number[] {
  const known = centres.get(def);
  if (known) return known;
  const sum = [0, 0, 0];
  let mass = 0;
  for (let i = 0; i < def.NP; i++) {
    mass += def.MASS[i];
    for (let k = 0; k < 3; k++) sum[k] += def.MASS[i] * def.REST[3 * i + k];
  }
  const centre = sum.map((v) => v / mass);
  centres.set(def, centre);
  return centre;
}

/** Tilted forward and turned to the heading, round the centre of mass. */
function place({ c: { rag, def }, heading }: Swimmer, tilt: number): void {
  const { T } = rag;
  centreOfMass(rag.x, rag.detached, rag.attached, def);
  const ct = Math.cos(tilt);
  const st = Math.sin(tilt);
  const ch = Math.cos(heading);
  const sh = Math.sin(heading);
  for (let o = 0; o < 3 * def.NP; o += 3) {
    const x = local[o];
    const y = local[o + 1] * ct - local[o + 2] * st;
    const z = local[o + 2] * ct + local[o + 1] * st;
    T[o] = centre.x + x * ch + z * sh;
    T[o + 1] = centre.y + y;
    T[o + 2] = centre.z - x * sh + z * ch;
  }
}

function centreOfMass(
  x: Float32Array,
  detached: ArrayLike<number>,
  attached: ArrayLike<number>,
  { NP, MASS }: BodyDef,
): void {
  let mass = 0;
  let cx = 0;
  let cy = 0;
  let cz = 0;
  for (let i = 0, o = 0; i < NP; i++, o += 3) {
    if (detached[i] || attached[i]) continue;
    mass += MASS[i];
    cx += MASS[i] * x[o];
    cy += MASS[i] * x[o + 1];
    cz += MASS[i] * x[o + 2];
  }
  centre.x = cx / mass;
  centre.y = cy / mass;
  centre.z = cz / mass;
}

/**
 * Weights by mass and strength, as the muscles pull. Hands and feet that are placed afterwards don't count: with them the
 * rest of the body would be pulled up as far as they had hung down, and hover over the edge.
 */
function freeOfPull({ c: { rag, def } }: Swimmer, placed: Uint8Array): void {
  const { x, T, k, attached, detached } = rag;
  let sum = 0;
  let dx = 0;
  let dy = 0;
  let dz = 0;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (attached[i] || detached[i] || placed[i]) continue;
    const w = def.MASS[i] * k[i];
    sum += w;
    dx += w * (T[o] - x[o]);
    dy += w * (T[o + 1] - x[o + 1]);
    dz += w * (T[o + 2] - x[o + 2]);
  }
  if (sum <= 1e-4) return;
  for (let o = 0; o < 3 * def.NP; o += 3) {
    T[o] -= dx / sum;
    T[o + 1] -= dy / sum;
    T[o + 2] -= dz / sum;
  }
}

// ---- what hands and feet hold stays where it is

function aim(s: Swimmer, i: number, x: number, y: number, z: number): void {
  const { T } = s.c.rag;
  T[3 * i] = x;
  T[3 * i + 1] = y;
  T[3 * i + 2] = z;
}

function holdOn(s: Swimmer, side: number): void {
  const { x } = s.c.rag;
  const h = s.hands[side];
  const { x: dx, z: dz } = s.climbDir;
  const size = s.c.def.scale ?? 1;
  const rungs = s.ladder !== null;
  const shoulder = 3 * (P.SHO_L + side);
  const out = rungs ? 0.12 * size * (side === 0 ? 1 : -1) : 0; // elbows open to their own side
  const back = rungs ? -0.04 * size : 0;
  const over = (rungs ? 0.06 : 0.12) * size; // fingers, round the rung or over the edge
  const up = (rungs ? 0.05 : 0.02) * size;
  aim(s, P.WRI_L + side, h.x + back * dx, h.y + 0.03 * size, h.z + back * dz);
  aim(s, P.HAND_L + side, h.x + over * dx, h.y + up, h.z + over * dz);
  aim(
    s,
    P.ELB_L + side,
    (x[shoulder] + h.x) / 2 - 0.06 * size * dx + out * dz,
    (x[shoulder + 1] + h.y) / 2 - (rungs ? 0.05 * size : 0),
    (x[shoulder + 2] + h.z) / 2 - 0.06 * size * dz - out * dx,
  );
}

/** Toes on the rung, heel out, knee toward the ladder. */
function standOn(s: Swimmer, side: number): void {
  const { x, T } = s.c.rag;
  const f = s.feet[side];
  const { x: dx, z: dz } = s.climbDir;
  const size = s.c.def.scale ?? 1;
  const reach = (i: number, ahead: number, up: number) =>
    aim(s, i + side, f.x + ahead * size * dx, f.y + up * size, f.z + ahead * size * dz);
  reach(P.ANK_L, -0.07, 0.08);
  reach(P.TOE_L, 0.06, 0.02);
  reach(P.HEEL_L, -0.15, 0.05);
  const hip = 3 * (P.HIP_L + side);
  const ankle = 3 * (P.ANK_L + side);
  aim(
    s,
    P.KNEE_L + side,
    (x[hip] + T[ankle]) / 2 + 0.16 * size * dx,
    (x[hip + 1] + T[ankle + 1]) / 2 + 0.04 * size,
    (x[hip + 2] + T[ankle + 2]) / 2 + 0.16 * size * dz,
  );
}
