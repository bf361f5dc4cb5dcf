// car.ts: the cabins of the sedan and the electric car. They are laid out for the sedan; the electric car's is the
// same, stretched, with a bare dashboard and trim of its own on the doors.

import { Matrix4 } from 'three';
import { CARPET, DASH, DASH_TOP, LINER, METAL, MIRROR, PLASTIC, SEAT, SEAT_D, TRIM } from '../specs/colours';
import type { CarSpec, DoorDef } from '../specs/spec';
import { CabinKit, onBack } from './cabin-kit';

const RING = 0x4a4d51;
const FACE = 0x111214;
const SCREEN = 0x0d0e0f;
const VENT = 0x101112;

const LEAN = -0.2; // rad, of seat backs
const DASH_LEAN = -0.25;
const SEATS = [0.37, -0.37]; // m to the left
const FRONT = 0.1; // m ahead
const BENCH = -0.74;
// m by which backrests stand further ahead, up against who sits there: the electric car's are stretched away from them
const FRONT_BACKS = { sedan: 0.05, ev: 0.075 };
const BENCH_BACK = { sedan: 0, ev: 0.025 };

export function carInterior(spec: CarSpec): CabinKit {
  const kit = new CabinKit();
  floor(kit, spec);
  arches(kit, spec);
  const parts = kit.parts.length;
  const solids = kit.solids.length;
  dashboard(kit, spec.ev);
  console_(kit, spec.ev);
  const kind = spec.ev ? 'ev' : 'sedan';
  frontSeats(kit, FRONT + FRONT_BACKS[kind]);
  bench(kit, BENCH + BENCH_BACK[kind]);
  if (spec.ev) boot(kit);
  else sedanTrim(kit);
  stretch(kit, spec, parts, solids);
  if (spec.ev) electricTrim(kit, spec);
  column(kit, spec, 0.27);
  return kit;
}

/** From the steering wheel along its axis into the dashboard. */
export function column(kit: CabinKit, { wheelS, wheelTilt }: CarSpec, long: number, r = 0.03): void {
  const [x, y, z] = wheelS;
  kit.rod([x, y, z], [x, y - long * Math.sin(wheelTilt), z + long * Math.cos(wheelTilt)], r, PLASTIC);
}

function floor(kit: CabinKit, { zf, zr, wr }: CarSpec): void {
  const from = zr + wr + 0.12;
  const to = zf - wr - 0.12;
  kit.box(1.66, 0.04, to - from, CARPET, 0, 0.37, (from + to) / 2);
  kit.box(1, 0.04, 2.1, CARPET, 0, 0.37, -0.02);
  kit.rbox(0.26, 0.15, 1.7, 0.05, CARPET, 0, 0.44, 0.15); // tunnel
  kit.box(1.64, 0.5, 0.03, CARPET, 0, 0.6, 1, 0.55); // where the feet rest
}

/** Those in front leave room for the steered tyres. */
function arches(kit: CabinKit, { tr, tw, wid, wr, zf, zr, ev }: CarSpec): void {
  const outer = wid / 2 + (ev ? -0.05 : 0.01);
  const r = wr + 0.08;
  for (const side of [1, -1]) {
    for (const [z, inner] of [
      [zf, (tr - tw) / 2 - 0.15],
      [zr, (tr - tw) / 2 - 0.01],
    ]) {
      kit.arch(side * inner, side * outer, wr, z, r);
      const [x0, x1] = side > 0 ? [inner, outer] : [-outer, -inner];
      kit.solid(x0, 0.3, z - r, x1, 2 * wr + 0.08, z + r);
    }
  }
}

function dashboard(kit: CabinKit, ev: boolean): void {
  kit.rbox(1.5, 0.07, 0.42, 0.03, DASH_TOP, 0, 0.95, 0.88);
  kit.rbox(1.5, 0.3, 0.07, 0.025, DASH, 0, 0.79, 0.69, DASH_LEAN);
  kit.solid(-0.75, 0.55, 0.64, 0.75, 1, 1.1);
  const onDash = (v: number) => onBack(0.79, 0.69, 0.07, DASH_LEAN, v);
  if (ev) {
    kit.box(1.4, 0.012, 0.01, VENT, 0, ...onDash(0.09), DASH_LEAN);
    return;
  }
  for (const x of [-0.6, -0.24, 0.24, 0.62]) vent(kit, x, ...onDash(0.09));
  binnacle(kit);
  kit.rbox(0.3, 0.42, 0.09, 0.025, DASH, 0, 0.68, 0.72, DASH_LEAN);
  const onStack = (v: number) => onBack(0.68, 0.72, 0.09, DASH_LEAN, v);
  kit.rbox(0.24, 0.14, 0.012, 0.004, PLASTIC, 0, ...onStack(0.11), DASH_LEAN);
  kit.box(0.22, 0.12, 0.016, SCREEN, 0, ...onStack(0.11), DASH_LEAN);
  for (const x of [-0.08, 0, 0.08]) kit.dial(0.018, 0.03, RING, x, ...onStack(-0.04), DASH_LEAN);
}

/** A frame with slats. */
function vent(kit: CabinKit, x: number, y: number, z: number): void {
  kit.rbox(0.15, 0.06, 0.012, 0.005, PLASTIC, x, y, z, DASH_LEAN);
  kit.box(0.135, 0.046, 0.014, VENT, x, y, z, DASH_LEAN);
  for (const v of [-0.014, 0, 0.014]) kit.box(0.135, 0.004, 0.017, RING, x, y + v, z - 0.25 * v, DASH_LEAN);
}

/** Two gauges under a hood, seen through the upper half of the steering wheel. */
function binnacle(kit: CabinKit): void {
  kit.rbox(0.46, 0.13, 0.2, 0.04, DASH, 0.37, 0.985, 0.73);
  kit.rbox(0.48, 0.025, 0.08, 0.012, DASH_TOP, 0.37, 1.055, 0.61);
  kit.box(0.4, 0.1, 0.008, PLASTIC, 0.37, 0.988, 0.629);
  for (const x of [0.46, 0.28]) gauge(kit, x, 0.988, 0.622);
}

/** Its scale runs from low on the left round to low on the right. */
function gauge(kit: CabinKit, x: number, y: number, z: number): void {
  const r = 0.043;
  kit.dial(r, 0.008, RING, x, y, z);
  kit.dial(r - 0.004, 0.01, FACE, x, y, z);
  for (let i = 0; i <= 10; i++) {
    const angle = -2.2 + 0.44 * i; // from straight up, as the driver sees it: to the left, which is +X
    const out = r - (i % 2 ? 0.008 : 0.01);
    const long = i % 2 ? 0.005 : 0.009;
    kit.mark(0.0016, long, x - out * Math.sin(angle), y + out * Math.cos(angle), z - 0.005, 0, angle);
  }
  kit.gauges.push({ x, y, z: z - 0.0065, tilt: 0, long: 0.028 });
  kit.dial(0.005, 0.005, PLASTIC, x, y, z - 0.0065);
}

function console_(kit: CabinKit, ev: boolean): void {
  if (ev) kit.rbox(0.22, 0.3, 0.09, 0.025, DASH, 0, 0.62, 0.66, -0.4);
  kit.rbox(0.24, 0.2, 0.62, 0.04, DASH, 0, 0.5, 0.3);
  kit.rbox(0.24, 0.07, 0.34, 0.03, SEAT_D, 0, 0.63, -0.12);
  kit.solid(-0.12, 0.38, -0.3, 0.12, 0.67, 0.62);
  if (!ev) {
    kit.cyl(0.012, 0.14, METAL, 0, 0.66, 0.42, -0.2);
    kit.sphere(0.03, PLASTIC, 0, 0.73, 0.406);
  }
  for (const [x, wide] of [
    [0.48, 0.07],
    [0.37, 0.1],
    [0.25, 0.08],
  ]) {
    kit.rbox(wide, 0.1, 0.02, 0.008, METAL, x, 0.52, 0.94, 0.55);
  }
}

function frontSeats(kit: CabinKit, back: number): void {
  for (const x of SEATS) {
    kit.rbox(0.5, 0.12, 0.52, 0.05, SEAT, x, 0.44, FRONT);
    for (const side of [1, -1]) {
      kit.rbox(0.07, 0.06, 0.46, 0.03, SEAT_D, x + 0.21 * side, 0.51, FRONT);
      kit.rbox(0.07, 0.46, 0.07, 0.03, SEAT_D, x + 0.2 * side, 0.76, back - 0.25, LEAN);
    }
    kit.rbox(0.5, 0.62, 0.13, 0.05, SEAT, x, 0.8, back - 0.32, LEAN);
    kit.rbox(0.26, 0.16, 0.11, 0.04, SEAT_D, x, 1.19, back - 0.4, LEAN);
    for (const side of [1, -1]) {
      const post = x + 0.07 * side;
      kit.rod([post, 1.08, back - 0.39], [post, 1.14, back - 0.4], 0.008, METAL);
    }
    kit.solid(x - 0.25, 0.38, -0.36, x + 0.25, 1.27, -0.15); // one can step over the cushion
  }
}

function bench(kit: CabinKit, back: number): void {
  kit.rbox(1.32, 0.12, 0.46, 0.05, SEAT, 0, 0.42, BENCH);
  kit.rbox(1.32, 0.56, 0.13, 0.05, SEAT, 0, 0.76, back - 0.26, LEAN);
  for (const x of [0.42, -0.42]) kit.rbox(0.24, 0.1, 0.08, 0.03, SEAT_D, x, 1.09, back - 0.31, LEAN);
  kit.solid(-0.66, 0.36, -1.12, 0.66, 1.14, -0.92);
}

function boot(kit: CabinKit): void {
  kit.box(1.3, 0.04, 0.5, CARPET, 0, 0.37, -1.36);
  for (const side of [1, -1]) kit.box(0.04, 0.5, 0.5, TRIM, 0.78 * side, 0.62, -1.36);
}

function sedanTrim(kit: CabinKit): void {
  kit.box(1.36, 0.02, 0.3, TRIM, 0, 0.985, -1.22); // shelf under the rear window
  for (const side of [1, -1]) {
    backing(kit, 0.846 * side, [-0.132, -0.132, 0.872, 0.935], 0.43, 0.95);
    backing(kit, 0.846 * side, [-0.912, -0.92, -0.228, -0.228], 0.43, 0.95);
    for (const [z0, z1] of [
      [-0.1, 0.86],
      [-0.88, -0.26],
    ]) {
      const middle = (z0 + z1) / 2;
      const long = z1 - z0;
      kit.rbox(0.04, 0.46, long, 0.015, TRIM, 0.85 * side, 0.7, middle);
      kit.rbox(0.06, 0.03, long, 0.012, PLASTIC, 0.8 * side, 0.97, middle);
      kit.rbox(0.07, 0.05, 0.36, 0.02, SEAT_D, 0.8 * side, 0.7, middle - 0.05);
      kit.box(0.012, 0.03, 0.09, METAL, 0.825 * side, 0.82, z1 - 0.2);
      kit.cyl(0.06, 0.01, PLASTIC, 0.828 * side, 0.55, middle + 0.2, 0, 0, Math.PI / 2, 32);
    }
    kit.rbox(0.36, 0.015, 0.17, 0.006, LINER, 0.37 * side, 1.435, 0.36); // sun visor
  }
  kit.rbox(0.22, 0.065, 0.025, 0.012, PLASTIC, 0, 1.35, 0.42, 0.2);
  kit.box(0.2, 0.05, 0.004, MIRROR, 0, 1.349, 0.406, 0.2);
  kit.box(0.02, 0.09, 0.02, PLASTIC, 0, 1.415, 0.42); // up to the roof
}

/** The trim's ground, out to the edges of the door, which are painted. From back to front, below and above, m. */
function backing(
  kit: CabinKit,
  x: number,
  [back, backTop, front, frontTop]: readonly [number, number, number, number],
  low: number,
  high: number,
): void {
  const outline = [
    [back, low],
    [front, low],
    [frontTop, high],
    [backTop, high],
  ] as const;
  kit.prism(outline, 0.016, TRIM, x, 0, 0, 0, -Math.PI / 2);
}

/** Everything that was laid out for the sedan takes the other car's size. */
function stretch(kit: CabinKit, { int }: CarSpec, parts: number, solids: number): void {
  if (!int) return;
  const { sx, sz, oz, dy } = int;
  const wider = new Matrix4().makeScale(sx, 1, sz).setPosition(0, dy, oz);
  for (const { g } of kit.parts.slice(parts)) g.applyMatrix4(wider);
  const own = kit.solids.splice(solids);
  for (const [x0, y0, z0, x1, y1, z1] of own) {
    kit.solid(x0 * sx, y0 + dy, z0 * sz + oz, x1 * sx, y1 + dy, z1 * sz + oz);
  }
}

/** The back of the boot, and the inner sides of the doors. */
function electricTrim(kit: CabinKit, { doors }: CarSpec): void {
  kit.box(1.5, 0.04, 0.5, CARPET, 0, 0.43, -1.95);
  kit.box(1.62, 0.55, 0.03, TRIM, 0, 0.7, -2.19);
  kit.box(1.62, 0.03, 0.14, TRIM, 0, 0.975, -2.13);
  for (const door of doors) {
    const first = kit.parts.length;
    doorTrim(kit, door);
    for (const part of kit.parts.slice(first)) part.door = door.id;
  }
}

function doorTrim(kit: CabinKit, { sg, gull }: DoorDef): void {
  const [pa, pb] = gull ? [-0.92, -0.27] : [-0.12, 0.9];
  const [wa, wb] = gull ? [-1.25, -0.23] : [-0.15, 0.98];
  const middle = (pa + pb) / 2;
  backing(kit, sg * 0.9, gull ? [-0.9, -1.26, -0.228, -0.228] : [-0.152, -0.152, 0.934, 1.03], 0.45, 0.98);
  kit.rbox(0.04, 0.44, pb - pa, 0.015, TRIM, sg * 0.89, 0.74, middle);
  kit.rbox(0.05, 0.03, wb - wa, 0.012, PLASTIC, sg * 0.865, 1, (wa + wb) / 2);
  kit.rbox(0.06, 0.05, 0.38, 0.02, SEAT_D, sg * 0.845, 0.74, middle - 0.04);
  kit.box(0.012, 0.03, 0.09, METAL, sg * 0.867, 0.86, pb - 0.2);
  kit.cyl(0.06, 0.01, PLASTIC, sg * 0.868, 0.59, middle + 0.2, 0, 0, Math.PI / 2, 32);
}
