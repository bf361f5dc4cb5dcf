// gear.ts: what can be bolted to a car's nose: push bar, bull bar, plough, spikes, ramp.

import { BufferAttribute, BufferGeometry, Color, SphereGeometry } from 'three';
import { Kit, type KitColor } from '../../world/kit';
import { rod } from '../rod';
import type { Point3 } from '../shell/frames';
import type { GearType } from '../specs/front-gear';
import type { CarSpec } from '../specs/spec';

const SIDES = [1, -1] as const;

/**
 * Height of the ramp's front edge; the round bar along it reaches 2.2 cm lower.
 */
export const RAMP_FOOT = 0.1; // m, over the ground

/** Heights and lengths that all of them are laid out from, m. */
interface Nose {
  readonly z: number; // just ahead of it
  readonly low: number; // middle of the bumper
  readonly high: number; // under the bonnet's edge
  readonly half: number; // half the car's width
}

class GearKit extends Kit {
  readonly tube: Color;
  readonly plate: Color;
  readonly pad: Color;

  constructor(color: number) {
    super();
    this.tube = new Color(color).multiplyScalar(0.42);
    this.plate = new Color(color).multiplyScalar(0.6);
    this.pad = new Color(color).multiplyScalar(0.25);
  }

  /** With round ends, so that joints look welded. */
  bar(a: Point3, b: Point3, r: number, color: KitColor = this.tube): this {
    this.add(rod(a, b, r), color);
    for (const [x, y, z] of [a, b]) this.add(new SphereGeometry(r, 10, 5), color, x, y, z);
    return this;
  }
}

export function gearKit({ len, ev, bumperY, hoodY = 0.9, wid }: CarSpec, type: GearType, color: number): Kit {
  const kit = new GearKit(color);
  // Every layout starts from these numbers. Without a hoodY of its own a car gets 0.88 for `high`;
  // an electric car's face lies 4 cm behind len / 2, the others' 5 cm ahead of it.
  const nose = { z: len / 2 + (ev ? -0.04 : 0.05), low: bumperY, high: hoodY - 0.02, half: wid / 2 };
  // Stock gear gives an empty kit, not null, so a caller can treat all types alike.
  if (type !== 'stock') LAYOUTS[type](kit, nose);
  return kit;
}

/**
 * Leaving out 'stock' makes the compiler ask for a layout whenever another gear type is added. The
 * functions below are hoisted, so they can be listed here already.
 */
const LAYOUTS: Record<Exclude<GearType, 'stock'>, (kit: GearKit, nose: Nose) => void> = {
  pushbar,
  bullbar,
  plow,
  spike: spikes,
  ramp,
};

function pushbar(kit: GearKit, { z: face, low, high }: Nose): void {
  const z = face + 0.08;
  for (const sg of SIDES) {
    const x = 0.3 * sg;
    // Runs from 0.2 below `low` up to `high`. The pad before it ends at the same height but starts
    // only 0.05 below `low`.
    kit.rbox(0.06, high - low + 0.2, 0.06, 0.012, kit.tube, x, (high + low - 0.2) / 2, z);
    kit.rbox(0.07, high - low + 0.05, 0.04, 0.015, kit.pad, x, (high + low - 0.05) / 2, z + 0.045);
    kit.bar([x, low - 0.05, z - 0.02], [x, low - 0.05, face - 0.3], 0.022);
  }
  for (const y of [low, high - 0.08]) kit.bar([-0.3, y, z], [0.3, y, z], 0.022);
}

function bullbar(kit: GearKit, { z: face, low, high }: Nose): void {
  const z = face + 0.1;
  // Fixed, as in the push bar: these two don't follow the car's width, while plough, spikes and
  // ramp do.
  const X = 0.64;
  const top = high + 0.04;
  for (const sg of SIDES) {
    const x = sg * X;
    const out = sg * (X + 0.16);
    kit.bar([x, 0.3, z - 0.04], [x, top - 0.06, z], 0.032);
    // Ends at 0.52 from the middle, where the long top bar begins; the two places have to change
    // together.
    kit.bar([x, top - 0.06, z], [sg * (X - 0.12), top, z + 0.02], 0.032);
    kit.bar([0.2 * sg, low - 0.08, z + 0.04], [0.2 * sg, top, z + 0.04], 0.026);
    kit.bar([x, top - 0.06, z], [out, top - 0.12, z - 0.2], 0.022); // before the headlight
    kit.bar([x, low, z - 0.02], [out, low + 0.02, z - 0.2], 0.022);
    // Closes the side wing: its ends are the outer ends of the two bars before it.
    kit.bar([out, top - 0.12, z - 0.2], [out, low + 0.02, z - 0.2], 0.022);
    kit.bar([0.45 * sg, 0.42, z - 0.04], [0.45 * sg, 0.42, face - 0.35], 0.03);
  }
  kit.bar([0.12 - X, top, z + 0.02], [X - 0.12, top, z + 0.02], 0.032);
  kit.bar([-X, low - 0.08, z + 0.02], [X, low - 0.08, z + 0.02], 0.03);
  // Tilted by 0.25 rad, which puts the front edge about 4 cm below the middle and the rear edge as
  // much above.
  kit.rbox(1, 0.03, 0.34, 0.01, kit.plate, 0, 0.27, z - 0.12, 0.25);
}

/** Two blades that meet in the middle. */
function plow(kit: GearKit, { z: face, half }: Nose): void {
  const tip = face + 0.32;
  const side = face + 0.02;
  const X = half - 0.06;
  const [y0, h] = [0.13, 0.44];
  for (const sg of SIDES) {
    // Turns the blade's x axis from the tip towards its outer end. With half = 0.92, X is 0.86 and
    // the blade runs back 0.3: 19 degrees on the right, 161 on the left, and 0.91 m long on both.
    const turn = Math.atan2(tip - side, sg * X);
    const middle = (tip + side) / 2;
    kit.rbox(Math.hypot(X, tip - side), h, 0.03, 0.008, kit.plate, (sg * X) / 2, y0 + h / 2, middle, 0, turn);
    kit.bar([0, y0 + h, tip], [sg * X, y0 + h, side], 0.022);
    kit.bar([(sg * X) / 2, y0 + 0.6 * h, middle - 0.025], [0.45 * sg, y0 + 0.8 * h, face - 0.3], 0.02);
    for (const f of [0.25, 0.5, 0.75]) {
      const z = tip + (side - tip) * f;
      kit.bar([sg * X * f, y0 + 0.02, z], [sg * X * f, y0 + h - 0.02, z - 0.02], 0.012);
    }
  }
  // Covers the seam where the blades' ends meet.
  kit.bar([0, y0, tip], [0, y0 + h, tip], 0.02);
}

function spikes(kit: GearKit, { z: face, low, high, half }: Nose): void {
  const z = face + 0.08;
  const X = half - 0.12;
  const [bottom, middle, top] = [low - 0.02, (low + high) / 2 + 0.02, high - 0.04];
  const spike = (x: number, y: number, long: number) => {
    // The centre lies half a length ahead of the beam's front face at z + 0.03, so the base stays
    // on the beam whatever the length.
    kit.cone(0.032, 0.001, long, kit.plate, x, y, z + 0.03 + long / 2, Math.PI / 2, 0, 0, 10);
    kit.cyl(0.045, 0.02, kit.pad, x, y, z + 0.035, Math.PI / 2);
  };
  for (const y of [bottom, top]) {
    kit.rbox(2 * X + 0.08, 0.06, 0.06, 0.012, kit.tube, 0, y, z);
    for (let i = 0; i <= 4; i++) spike(-X + (X * i) / 2, y, 0.2);
  }
  // Set between the spikes of the other rows: with X = 0.8 those stand at 0, 0.4 and 0.8 to either
  // side, these at 0.2 and 0.6.
  for (let i = 0; i < 4; i++) spike(-X + (X * (i + 0.5)) / 2, middle, 0.23);
  for (const x of [-X, -X / 3, X / 3, X]) {
    // The extra 0.06 takes the posts to the outer edges of both beams. Being 1 cm thinner, their
    // front faces don't coincide with the beams' and flicker.
    kit.rbox(0.05, top - bottom + 0.06, 0.05, 0.01, kit.tube, x, (top + bottom) / 2, z);
  }
  for (const sg of SIDES)
    kit.bar([0.32 * sg, low - 0.04, z - 0.02], [0.32 * sg, low - 0.04, face - 0.3], 0.022);
}

/** From almost on the ground up to the bonnet. */
function ramp(kit: GearKit, { z: face, high, half }: Nose): void {
  const X = half - 0.05;
  const [front, rear] = [face + 0.58, face - 0.02];
  const [y0, y1] = [RAMP_FOOT, high - 0.02];
  // A positive angle lowers the front. The run is 0.6 on every car; with high = 0.88 the rise is
  // 0.76, which gives 52 degrees and a plate 0.97 m long.
  const lean = Math.atan2(y1 - y0, front - rear);
  const long = Math.hypot(y1 - y0, front - rear);
  kit.rbox(2 * X, 0.025, long, 0.008, kit.plate, 0, (y0 + y1) / 2, (front + rear) / 2, lean);
  for (let i = 1; i <= 6; i++) {
    const f = i / 7;
    // Sevenths keep the ribs off both edges. Lifting them 16 mm straight up is about 10 mm square
    // to a plate at 52 degrees, so some 3 mm of each shows above it.
    const [y, z] = [y0 + (y1 - y0) * f + 0.016, front - (front - rear) * f];
    kit.rbox(2 * X - 0.06, 0.012, 0.025, 0.004, kit.tube, 0, y, z, lean);
  }
  kit.bar([-X, y0, front], [X, y0, front], 0.022); // a round edge, which doesn't cut
  for (const sg of SIDES) {
    // Fills the side under the plate, upright at the rear and level at the foot.
    kit.add(triangle([sg * X, y0, front], [sg * X, y1, rear], [sg * X, y0, rear]), kit.tube);
    kit.bar([sg * (X - 0.1), y0 + 0.02, front - 0.1], [0.45 * sg, 0.4, face - 0.32], 0.022);
  }
}

/** Seen from both sides. */
function triangle(a: Point3, b: Point3, c: Point3): BufferGeometry {
  const g = new BufferGeometry();
  // The same three corners twice, the second time in opposite order, so that one of the two faces
  // the viewer from either side when back faces are culled.
  g.setAttribute('position', new BufferAttribute(Float32Array.from([a, b, c, a, c, b].flat()), 3));
  return g;
}
