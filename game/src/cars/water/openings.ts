// openings.ts: where water runs into a cabin and out of it: gaps, doors, broken and lowered windows, and a drain ashore.

import { G } from '../../core/gravity';
import type { DoorRecord } from '../../doors/records';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import type { WindowFrame } from '../shell/frames';
import type { Cabin } from '../specs/spec';
import { rise } from './levels';
import { WindowHole } from './records';

const DISCHARGE = 0.6; // of the speed by Torricelli's law, for a sharp edge
const STRIPS = 4; // in which the flow through one opening is summed
const SEEN = 0.004; // m3/s from which a jet shows
const UNDER_ROOF = 0.08; // m, where the doors end

// m, for all doors together
const GAPS = 0.15; // vents, drains and gaps below the windows
const SEALS = 0.03; // round them
const BENT = 0.03; // in a body that a crash has twisted

const PLUG = 0.5; // m, pulled ashore: otherwise it would seep for minutes
const AJAR = 0.5; // rad from which a door lets in all that its hole can
const OFF_ITS_FRAME = 0.3; // rad from which the hole of a door counts its window

/** Net m3/s into the cabin. Notes the jets that are seen. */
export function cabFlow(car: Car, cab: Cabin): number {
  const { spec, bilge, dmg, glass } = car;
  const { belt, zc } = bilge;
  const top = spec.y1 - UNDER_ROOF;
  const low = cab.floor - 0.1;
  const share = 1 / spec.doors.length;
  bilge.jetN = 0;
  let q = 0;
  for (const { sg, gap } of spec.doors) {
    const x = (sg * spec.wid) / 2;
    const z = (gap[0] + gap[1]) / 2;
    q += pass(car, x, z, low, belt, GAPS * share);
    q += pass(car, x, z, belt, top, SEALS * share);
    if (dmg.crackT > 0) q += pass(car, x, z, low, belt, BENT * share);
  }
  if (car.oLy < -5) q += pass(car, 0, zc, cab.floor - 0.12, cab.floor + 0.02, PLUG);
  for (const st of car.doorSt) {
    const k = openness(st);
    if (k <= 0.02) continue;
    const { sg, gap } = st.d;
    const w = k * (gap[1] - gap[0]);
    q += pour(car, (sg * spec.wid) / 2, (gap[0] + gap[1]) / 2, cab.floor - 0.05, top, w, -sg, 0);
  }
  for (let i = 0; i < glass.length; i++) if (!doorIsAway(car, i)) q += throughWindow(car, i);
  return q;
}

function openness({ off, latched, a }: DoorState): number {
  return off ? 1 : latched ? 0 : Math.min(1, Math.max(0, a / AJAR));
}

function doorIsAway({ doorSt }: Car, window: number): boolean {
  for (const { d, off, latched, a } of doorSt) {
    if (d.win.includes(window)) return off !== null || (!latched && a > OFF_ITS_FRAME);
  }
  return false;
}

function throughWindow(car: Car, i: number): number {
  const hole = winHoles(car, i);
  if (hole.share === 0) return 0;
  const { o, X, Z, u0, u1 } = car.spec.windows[i];
  const middle = (u0 + u1) / 2;
  const band = (hole.yb - hole.ya) / hole.w.length;
  let q = 0;
  for (let k = 0; k < hole.w.length; k++) {
    const ya = hole.ya + k * band;
    q += pour(car, o.x + middle * X.x, o.z + middle * X.z, ya, ya + band, hole.w[k], -Z.x, -Z.z);
  }
  return q;
}

// ---- one opening, from ya up to yb at (x, z) and w wide

/** m3/s into the cabin: whichever side stands higher above each strip drives it. */
function pass({ bilge, oLy, wLy }: Car, x: number, z: number, ya: number, yb: number, w: number): number {
  if (w <= 0 || yb <= ya) return 0;
  const up = rise(bilge, x, z);
  const strip = (yb - ya) / STRIPS;
  let sum = 0;
  for (let i = 0; i < STRIPS; i++) {
    const y = ya + strip * (i + 0.5);
    const head = Math.max(0, oLy + up - y) - Math.max(0, wLy + up - y);
    sum += Math.sign(head) * Math.sqrt(2 * G * Math.abs(head));
  }
  return DISCHARGE * w * strip * sum;
}

/** The same where one sees it. (nx, nz) leads into the cabin. */
function pour(
  car: Car,
  x: number,
  z: number,
  ya: number,
  yb: number,
  w: number,
  nx: number,
  nz: number,
): number {
  const q = pass(car, x, z, ya, yb, w);
  if (q <= SEEN) return q;
  const { bilge, oLy, wLy } = car;
  const jet = freeJet(bilge, q);
  if (!jet) return q;
  const up = rise(bilge, x, z);
  jet.x = x;
  jet.z = z;
  jet.yb = Math.min(yb, oLy + up);
  jet.ya = Math.min(Math.max(ya, wLy + up), jet.yb);
  jet.q = q;
  jet.v = Math.sqrt(2 * G * Math.max(0.01, oLy - wLy));
  jet.w = w;
  jet.nx = nx;
  jet.nz = nz;
  jet.sub = wLy + up > ya;
  return q;
}

/** The next one; when all are taken, the weakest, if that is weaker than q. */
function freeJet(bilge: Car['bilge'], q: number) {
  const { jets } = bilge;
  if (bilge.jetN < jets.length) return jets[bilge.jetN++];
  let weakest = jets[0];
  for (const jet of jets) if (jet.q < weakest.q) weakest = jet;
  return weakest.q < q ? weakest : null;
}

// ---- windows

const COUNTS = 0.25; // s for which a count holds
const HIDDEN = 0.02; // m of a pane behind its frame

/** Share of a window that is open, 0..1. */
export const winBroken = (car: Car, i: number): number => (car.glass[i] ? winHoles(car, i).share : 0);

/** What is open of a window that has a pane. */
function winHoles(car: Car, i: number): WindowHole {
  const { holes } = car.bilge;
  const { simTime } = car.game;
  let hole = holes[i];
  if (!hole) {
    hole = new WindowHole();
    holes[i] = hole;
  }
  if (simTime - hole.seenT < COUNTS && simTime >= hole.seenT) return hole;
  hole.seenT = simTime;
  count(hole, car.spec.windows[i], car.glass[i], car.winDrop[i] ?? 0);
  return hole;
}

/** Cells that are gone, and those that a lowered pane has left behind at the top. */
function count(hole: WindowHole, { o, X, Y, u0, v0 }: WindowFrame, glass: DoorRecord, dropped: number): void {
  const { nu, nv, cw, ch, alive, inShape } = glass.sheet;
  const pad = (Math.abs(Y.y) * ch) / 2;
  const height = (c: number) =>
    o.y + X.y * (u0 - HIDDEN + ((c % nu) + 0.5) * cw) + Y.y * (v0 - HIDDEN + (Math.floor(c / nu) + 0.5) * ch);
  const left = nv * (1 - dropped); // rows that the pane still covers
  const gone = (c: number) => !alive[c] || Math.floor(c / nu) + 0.5 > left;
  let cells = 0;
  let dead = 0;
  let lowest = Number.POSITIVE_INFINITY;
  let highest = Number.NEGATIVE_INFINITY;
  for (let c = 0; c < inShape.length; c++) {
    if (!inShape[c]) continue;
    cells++;
    if (gone(c)) dead++;
    const y = height(c);
    lowest = Math.min(lowest, y);
    highest = Math.max(highest, y);
  }
  hole.share = cells > 0 ? dead / cells : 0;
  hole.ya = lowest - pad;
  hole.yb = highest + pad;
  hole.w.fill(0);
  if (dead === 0) return;
  const quarters = hole.w.length;
  const band = (hole.yb - hole.ya) / quarters;
  const upright = cw * ch * Math.abs(Y.y); // m2: a slanted windscreen lets in less
  for (let c = 0; c < inShape.length; c++) {
    if (!inShape[c] || !gone(c)) continue;
    const quarter = Math.floor((height(c) - hole.ya) / band);
    hole.w[Math.min(quarters - 1, Math.max(0, quarter))] += upright / band;
  }
}
