// shape.ts: a great white in one piece: its skin, the mouth and what is in it, gills and eyes.

import { type BufferGeometry, type Color, Vector3 } from 'three';
import { smoothstep } from '../core/maths';
import { BACK, BELLY, DARK, EYE, GILL, MOUTH_RED, mix, TEETH, THROAT } from './colors';
import { addFins } from './fins';
import { HideBuilder } from './hide-builder';
import { JAW_END, JAW_T, LEN, phiAt, prof, surf } from './profile';

const RINGS = 60;
const UPPER = 24; // corners of a ring from one corner of the mouth over the back to the other
const JAW = 10; // and across the belly
const ACROSS = 4; // steps across the mouth
const SWING = 0.6; // m by which the tail and the open jaw leave the still shape
const EPSILON = 1e-6;

const BELOW = -Math.PI / 2;
const BEHIND = new Vector3(0, 0, -0.01); // m

let shared: BufferGeometry | undefined;

/** One for all sharks, for the life of the page. */
export function sharkGeometry(): BufferGeometry {
  shared ??= build();
  return shared;
}

function build(): BufferGeometry {
  const hide = new HideBuilder();
  const rings = stations(0, RINGS).map((t) => addRing(hide, t));
  joinRings(hide, rings);
  closeEnds(hide, rings);
  addMouth(hide);
  addTeeth(hide);
  addFins(hide);
  for (const side of [1, -1] as const) {
    for (let slit = 0; slit < 5; slit++) addGill(hide, slit, side);
    addEye(hide, side);
  }
  const geometry = hide.build();
  if (geometry.boundingSphere) geometry.boundingSphere.radius += SWING;
  return geometry;
}

const stations = (from: number, to: number): number[] =>
  Array.from({ length: to - from + 1 }, (_, i) => (from + i) / RINGS);

// ---- skin

interface Ring {
  t: number;
  upper: number[]; // corners, from the +X side over the back to the -X side
  jaw: number[]; // and on round the belly
}

const TORN = 0.035; // half the width of the line between white and grey, as a sine

/** Sine of the angle at which the white belly ends: a torn line that rises toward the head. */
const whiteTo = (t: number): number =>
  -0.14 +
  0.07 * Math.sin(37 * t) +
  0.035 * Math.sin(91 * t + 1) -
  0.2 * (1 - t) +
  0.1 * smoothstep(0.65, 0.8, t);

function skinColor(t: number, angle: number): Color {
  const s = Math.sin(angle);
  const line = whiteTo(t);
  const above = mix(BACK, DARK, Math.max(0, s) ** 2);
  return mix(BELLY, above, smoothstep(line - TORN, line + TORN, s));
}

const WHITE = 4; // corners of each side below the line

/**
 * Where corner k of a ring lies, from the mouth's corner to the back and on. Two of each side lie on the edges of the
 * line: spread evenly, they would draw it as a row of steps.
 */
function upperAngle(t: number, k: number): number {
  if (k > UPPER / 2) return Math.PI - upperAngle(t, UPPER - k);
  const from = BELOW + phiAt(t);
  const low = Math.asin(whiteTo(t) - TORN);
  const high = Math.asin(whiteTo(t) + TORN);
  if (k <= WHITE) return from + (k / WHITE) * (low - from);
  return high + ((k - WHITE - 1) / (UPPER / 2 - WHITE - 1)) * (Math.PI / 2 - high);
}

/** Along the mouth the jaw has corners of its own, so that it can open. */
function addRing(hide: HideBuilder, t: number): Ring {
  const phi = phiAt(t);
  const corner = (angle: number, jaw = false) => hide.add(surf(t, angle), skinColor(t, angle), jaw);
  const upper = Array.from({ length: UPPER + 1 }, (_, k) => {
    const isSeam = k === UPPER && phi === 0 && t > JAW_END + EPSILON;
    return isSeam ? -1 : corner(upperAngle(t, k));
  });
  if (upper[UPPER] < 0) upper[UPPER] = upper[0]; // in front of the chin the ring closes below
  const isSplit = t > JAW_T + EPSILON && t <= JAW_END + EPSILON;
  const jaw = Array.from({ length: JAW + 1 }, (_, j) => {
    if (!isSplit && j === 0) return upper[UPPER];
    if (!isSplit && j === JAW) return upper[0];
    return corner(BELOW - phi + (j / JAW) * 2 * phi, isSplit);
  });
  return { t, upper, jaw };
}

/** In front of the chin there is no jaw: joined, it would stretch the skin as it opens. */
function joinRings(hide: HideBuilder, rings: readonly Ring[]): void {
  for (let r = 1; r < rings.length; r++) {
    const [a, b] = [rings[r - 1], rings[r]];
    hide.sheet([a.upper, b.upper]);
    if (a.t < JAW_END - EPSILON) hide.sheet([a.jaw, b.jaw]);
  }
}

function closeEnds(hide: HideBuilder, rings: readonly Ring[]): void {
  for (const end of [0, 1] as const) {
    const { upper, jaw } = rings[end * RINGS];
    const tip = new Vector3(0, prof(end).y, (2 * end - 1) * (LEN / 2 + 0.012));
    const middle = hide.add(tip, BACK);
    const around = end === 0 ? [...upper, ...jaw.slice(1)] : upper;
    for (let i = 1; i < around.length; i++) {
      if (end === 0) hide.tri(middle, around[i], around[i - 1]);
      else hide.tri(middle, around[i - 1], around[i]);
    }
  }
}

// ---- mouth

const GAPE = stations(Math.round(JAW_T * RINGS), Math.round(JAW_END * RINGS));
const PALATE = 0.22; // x half the body's height, by which it is vaulted
const FLOOR = 0.05;

/** The corner of the lips on the +X side. */
const lipAt = (t: number): Vector3 => surf(t, BELOW + phiAt(t));

function across(t: number, vault: number): Vector3[] {
  const lip = lipAt(t);
  const { h } = prof(t);
  return Array.from({ length: ACROSS + 1 }, (_, i) => {
    const u = i / ACROSS;
    return new Vector3(lip.x * (1 - 2 * u), lip.y + Math.sin(Math.PI * u) * h * vault, lip.z);
  });
}

function addMouth(hide: HideBuilder): void {
  const row = (t: number, vault: number, jaw: boolean) => {
    const color = mix(THROAT, MOUTH_RED, smoothstep(JAW_T, (JAW_T + JAW_END) / 2, t)); // darker toward the throat
    return across(t, vault).map((p) => hide.add(p, color, jaw));
  };
  hide.sheet(GAPE.map((t) => row(t, PALATE, false)));
  hide.sheet(GAPE.map((t) => row(t, FLOOR, true)));
  // A curtain between both, which the jaw draws out
  const curtain = (vault: number, jaw: boolean) =>
    across(JAW_T, vault).map((p) => hide.add(p.add(BEHIND), THROAT, jaw));
  hide.sheet([curtain(PALATE, false), curtain(FLOOR, true)]);
}

/** The lips cover all but their tips while the mouth is shut. */
function addTeeth(hide: HideBuilder): void {
  for (const t of GAPE.slice(1, -1)) {
    const big = 0.6 + (0.4 * (t - JAW_T)) / (JAW_END - JAW_T);
    const half = 0.022 * big;
    const length = 0.034 * big + 0.01 * Math.sin(2.7 * t * RINGS) ** 2;
    // Along the lip, which in front runs across: there teeth along the body would be seen on edge
    const way = lipAt(Math.min(JAW_END, t + 0.01))
      .sub(lipAt(t - 0.01))
      .setY(0)
      .normalize();
    for (const side of [1, -1]) {
      const lip = lipAt(t);
      lip.x *= 0.84 * side;
      const base = new Vector3(side * way.x, 0, way.z);
      addTooth(hide, lip, 0.012, base.clone().multiplyScalar(half), -length, false);
      addTooth(hide, lip, -0.012, base.multiplyScalar(0.9 * half), 0.85 * length, true);
    }
  }
}

/** `root` m above the lip, its tip `length` m above that, as broad as twice `half`. */
function addTooth(
  hide: HideBuilder,
  lip: Vector3,
  root: number,
  half: Vector3,
  length: number,
  jaw: boolean,
): void {
  const base = lip.clone().setY(lip.y + root);
  const tip = new Vector3(0.97 * lip.x, base.y + length, lip.z);
  const corners = [base.clone().add(half), base.clone().sub(half), tip];
  const [a, b, c] = corners.map((p) => hide.add(p, TEETH, jaw));
  hide.tri(a, b, c);
}

// ---- gills and eyes

const PROUD = 0.004; // m over the skin

/** Away from the body's axis. */
function outwardAt(t: number, p: Vector3): Vector3 {
  return new Vector3(p.x, p.y - prof(t).y, 0).normalize();
}

function addGill(hide: HideBuilder, slit: number, side: 1 | -1): void {
  const from = 0.7 + 0.019 * slit;
  const length = 0.62 + 0.08 * Math.sin(1.3 * slit) + 0.55;
  const rows = Array.from({ length: 9 }, (_, i) => {
    const angle = -0.72 + (i / 8) * length;
    return [-0.0028, 0.0028].map((edge) => {
      const t = from + 0.012 * angle + edge;
      const p = surf(t, angle);
      p.addScaledVector(outwardAt(t, p), PROUD);
      p.x *= side;
      return hide.add(p, GILL);
    });
  });
  hide.sheet(rows);
}

const EYE_T = 0.886;
const EYE_ANGLE = 0.3;

function addEye(hide: HideBuilder, side: 1 | -1): void {
  const p = surf(EYE_T, EYE_ANGLE);
  p.x *= side;
  const out = outwardAt(EYE_T, p);
  const up = new Vector3(0, 1, 0).addScaledVector(out, -out.y).normalize();
  p.addScaledVector(out, 0.005);
  const middle = hide.add(p, EYE);
  const rim = Array.from({ length: 11 }, (_, i) => {
    const a = (i / 10) * 2 * Math.PI;
    const at = p.clone().addScaledVector(up, 0.032 * Math.sin(a));
    at.z += 0.036 * Math.cos(a);
    return hide.add(at, EYE);
  });
  for (let i = 1; i < rim.length; i++) hide.tri(middle, rim[i - 1], rim[i]);
}
