// profile.ts: the outline of a car's body, cut across at any length.

import type { CarSpec } from '../specs/spec';
import { keyAt } from './frames';

/** One point of half a section, with how much of the paint's brightness is seen there. */
export interface ProfilePoint {
  readonly x: number; // m, from the middle to the left
  readonly y: number;
  readonly shade: number; // x the paint
}

/** How many points each half section has, and which of them an end is closed between. */
export const PROFILE = 29;
export const END_BOTTOM = 4; // where the sill begins to turn upwards
export const END_TOP = 24; // where the roof's edge has turned level

const CORNER = 4; // steps of a quarter turn
const END = [18, 36, 54, 72, 90]; // degrees of the turn from the side to an end
const ARCH = 0.07; // m over a tyre
const ARCH_STEP = 15; // degrees
const ARCH_EDGE = 0.004; // m in which the arch begins
const LIP = 0.03; // m, radius of an arch's edge
const SILL = 0.65; // x the design's radius: beside the lips more would look soft
const LIP_FADES = 0.3; // m from an arch until the sill has its own radius
const NOSE = 16; // sections of a rounded nose, closer and closer to its tip
const TIP = 0.03; // x the nose's size
const CROWN = 0.016; // m by which roof and boot rise towards the middle
const BONNET_CROWN = 0.05; // the driver sees it over the windscreen's foot
const CROWN_FADES = 0.3; // m from the panes, which are flat
const LEDGE = 0.01; // m
const FOOT_RISE = 0.15; // m
const FOOT_WIDTH = 0.09; // m
const HIDDEN = 0.14; // shade under the floor and in the arches

/** Where along the car there is a section, from the rear to the front. */
export function sections(spec: CarSpec): number[] {
  const { len, dz, keys, nose, endR } = spec;
  const count = Math.max(8, Math.round(len / dz));
  const rear = endR - len / 2;
  const front = len / 2 - (nose?.R ?? endR);
  const even = Array.from({ length: count + 1 }, (_, i) => -len / 2 + (len * i) / count);
  const between = even.filter((z) => z > rear + 0.25 * dz && z < front - 0.25 * dz);
  const list = withArches(spec, [...between, rear, front, ...ends(spec)]);
  // Over an arch, too: a windscreen's foot is a crease, and without it the bonnet would cover the seal
  for (const [z] of keys) {
    if (z > rear && z < front && list.every((other) => Math.abs(other - z) > 0.3 * dz)) list.push(z);
  }
  return list.sort((a, b) => a - b);
}

function withArches({ W, wr }: CarSpec, list: number[]): number[] {
  const r = wr + ARCH;
  for (const wz of new Set(W.map(([, z]) => z))) {
    list = list.filter((z) => Math.abs(z - wz) > r + 0.03);
    for (let a = -90; a <= 90; a += ARCH_STEP) list.push(wz + r * Math.sin((a * Math.PI) / 180));
    list.push(wz - r - ARCH_EDGE, wz + r + ARCH_EDGE);
  }
  return list;
}

function ends({ len, endR, nose }: CarSpec): number[] {
  const turn = END.map((a) => len / 2 - endR + endR * Math.sin((a * Math.PI) / 180));
  const back = turn.map((z) => -z);
  if (!nose) return [...back, ...turn];
  const tip = Array.from({ length: NOSE }, (_, k) => 1 - (1 - (k + 1) / NOSE) ** 1.8);
  return [...back, ...tip.map((k) => len / 2 - nose.R * (1 - k))];
}

/** The left half, from the middle of the floor up to the middle of the roof. */
export function profile(spec: CarSpec, z: number): ProfilePoint[] {
  let { w, y0, yb, yr, gwb } = ended(spec, z);
  yr = Math.max(yr, yb);
  if (spec.sr < LEDGE) w = Math.min(w, gwb); // so narrow a ledge would glitter
  const { ya, xi } = archAt(spec, z, w, y0);
  const { cr, sr } = radii(spec, z, { w, y0, yb, ya });
  const rr = Math.min(spec.rr ?? 0.8 * spec.sr, (yr - yb) / 2);
  gwb = Math.min(w - sr, gwb);
  const gw = gwb - Math.max(0, yr - rr - yb) * spec.tumble - spread(yr - yb);
  const bonnet = spec.car && z > spec.windows[0].o.z;
  const crown = bonnet
    ? BONNET_CROWN * crownAt(spec, z, 2 * CROWN_FADES)
    : CROWN * crownAt(spec, z, CROWN_FADES);
  const flank = [ya + cr, yb - sr] as const;
  const points: ProfilePoint[] = [
    { x: 0, y: y0, shade: HIDDEN },
    { x: xi / 2, y: y0, shade: HIDDEN },
    { x: xi, y: y0, shade: HIDDEN },
    { x: xi + 0.002, y: ya, shade: HIDDEN },
    ...corner(w - cr, ya + cr, cr, -90, (k) => HIDDEN + (1 - HIDDEN) * Math.sin((k * Math.PI) / 2)),
    ...[0.25, 0.5, 0.75].map((k) => ({ x: w, y: flank[0] + (flank[1] - flank[0]) * k, shade: 1 })),
    ...corner(w - sr, yb - sr, sr, 0, () => 1),
    { x: gwb, y: yb, shade: 1 },
    ...[1 / 3, 2 / 3].map((k) => ({ x: gwb + (gw - gwb) * k, y: yb + (yr - rr - yb) * k, shade: 1 })),
    ...corner(gw - rr, yr - rr, rr, 0, () => 1),
  ];
  const roof = gw - rr;
  for (const k of [0.75, 0.5, 0.25, 0]) points.push({ x: roof * k, y: yr + crown * (1 - k * k), shade: 1 });
  return points;
}

/** How far a flank stands out at a height, m. */
export function flankAt(spec: CarSpec, y: number, z: number): number {
  const half = profile(spec, z).slice(END_BOTTOM);
  const above = half.findIndex((p) => p.y >= y);
  if (above <= 0) return half[0].x;
  const [a, b] = [half[above - 1], half[above]];
  return a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y);
}

/** A pillar's foot rises out of the bonnet or the boot lid in a slope, not in a step. */
const spread = (rise: number) => FOOT_WIDTH * Math.max(0, 1 - rise / FOOT_RISE) ** 2;

interface Section {
  w: number; // half its width
  y0: number; // underside
  yb: number; // waist
  yr: number; // roof
  gwb: number; // half the width between the side windows
}

/** The keys' section, smaller towards the ends. */
function ended(spec: CarSpec, z: number): Section {
  const { len, endR, nose, gwb } = spec;
  const [, w, y0, yb, yr] = keyAt(spec.keys, z);
  const intoNose = nose ? (z - (len / 2 - nose.R)) / nose.R : 0;
  if (nose && intoNose > 0) {
    const d = Math.min(1, intoNose);
    const across = Math.max(TIP, (1 - d ** nose.p) ** (1 / nose.p));
    const up = Math.max(TIP, (1 - d ** nose.pv) ** (1 / nose.pv));
    const yc = y0 + (yb - y0) * nose.yc;
    const towards = (y: number) => yc + (y - yc) * up;
    return { w: w * across, gwb: gwb * across, y0: towards(y0), yb: towards(yb), yr: towards(yr) };
  }
  const d = Math.abs(z) - (len / 2 - endR);
  const ins = d > 0 ? endR - Math.sqrt(Math.max(0, endR ** 2 - d ** 2)) : 0;
  return { w: w - ins, gwb: gwb - ins, y0: y0 + 0.5 * ins, yb: yb - 0.35 * ins, yr: yr - ins };
}

/** How high the underside is outside of a wheel's room, and where that begins. */
function archAt({ W, wr, wid, tw, zf, maxSteer }: CarSpec, z: number, w: number, y0: number) {
  const r = wr + ARCH;
  let ya = y0;
  let xi = w / 2;
  for (const [, wz] of W) {
    const d = z - wz;
    if (Math.abs(d) >= r) continue;
    ya = Math.max(ya, wr + Math.sqrt(r * r - d * d));
    const room = wz === zf ? wr * Math.sin(maxSteer) + 0.03 : 0.04;
    xi = Math.min(xi, Math.max(0.2, wid / 2 - tw + 0.01 - room));
  }
  return { ya, xi };
}

/** Of the sill and the shoulder. Round a wheel the sill's edge is a narrow lip, not a soft hem. */
function radii(
  spec: CarSpec,
  z: number,
  { w, y0, yb, ya }: { w: number; y0: number; yb: number; ya: number },
) {
  const beside = Math.min(...spec.W.map(([, wz]) => Math.abs(z - wz) - spec.wr - ARCH));
  const fade = Math.max(0, Math.min(1, beside / LIP_FADES));
  const own = SILL * (spec.crAt?.(z) ?? spec.cr);
  let cr = Math.min(LIP + (own - LIP) * fade * fade * (3 - 2 * fade), 0.7 * w);
  let sr = spec.sr < LEDGE ? 0 : Math.min(spec.srAt?.(z) ?? spec.sr, 0.7 * w);
  const room = Math.max(0, 0.96 * (yb - ya));
  if (cr + sr > room && ya > y0 + 0.001) cr = Math.max(0, room - sr);
  if (cr + sr > room) {
    const k = room / (cr + sr);
    cr *= k;
    sr *= k;
  }
  return { cr, sr };
}

/** 0 beside a pane in the roof's line .. 1. */
function crownAt({ windows, len }: CarSpec, z: number, fades: number): number {
  let away = len / 2 - Math.abs(z);
  for (const { o, Y, Z, v0, v1 } of windows) {
    if (Math.abs(Z.x) > 0.5) continue;
    const ends = [o.z + Y.z * v0, o.z + Y.z * v1];
    away = Math.min(away, Math.max(Math.min(...ends) - z, z - Math.max(...ends), 0));
  }
  const k = Math.min(1, away / fades);
  return k * k * (3 - 2 * k);
}

/** A quarter turn round (x, y), from `start` degrees on. */
function corner(
  x: number,
  y: number,
  r: number,
  start: number,
  shade: (k: number) => number,
): ProfilePoint[] {
  return Array.from({ length: CORNER + 1 }, (_, i) => {
    const a = ((start + (90 * i) / CORNER) * Math.PI) / 180;
    return { x: x + r * Math.cos(a), y: y + r * Math.sin(a), shade: shade(i / CORNER) };
  });
}
