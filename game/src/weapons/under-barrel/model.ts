// model.ts: the launcher's parts, fitted under either rifle. Metres, the muzzle towards -Z, -X to the gun's left.

import { CylinderGeometry, DoubleSide, Group, Mesh, RingGeometry, Vector3 } from 'three';
import { Kit } from '../../world/kit';
import type { GunModelData } from '../long-guns/model-data';
import { caseGeometry, projGeometry, roundPaint } from '../thrown/models/round-40mm';
import { elev, GL_TYPES, ZERO } from './types';

interface Mount {
  top: number; // underside of the handguard
  topF: number; // and at its front end
  zF: number; // ends of the frame
  zR: number;
  qx: number; // where the sight clamps on, on the left
  qy: number;
}

/**
 * The keys are the gun kinds that can carry a launcher. Under `ar` the handguard is level, while
 * under `ak` its front end is 15.9 mm higher, which `frame` fills with a block.
 */
const MOUNT: Readonly<Record<string, Mount>> = {
  ar: { top: -0.0127, topF: -0.0127, zF: -0.335, zR: -0.172, qx: -0.0302, qy: 0.03 },
  ak: { top: 0.0012, topF: 0.0171, zF: -0.378, zR: -0.24, qx: -0.0315, qy: 0.04 },
};

const PLATE = 0.011;
const R_SLV = 0.0262; // the grip sleeve
const R_BAR = 0.0235; // the barrel before it
const R_BORE = 0.0205;
export const SLIDE = 0.118; // a whole round fits into the gap
const Q_BACK = 0.11;
const Q_LEN = 0.086; // between the sight's leaves
const HALF = 0.0215; // of the frame's width
const TIP = 0.0352; // m above a leaf's pivot

const OLIVE = 0x5b5d45;
const DARK = 0x4a4c38;
const BLACK = 0x1e2022;
const STEEL = 0x2a2c2f;
const BORE = 0x070708;
const BRASS = 0xc9a14a;
const SLOT = 0x5a4520;
const GREY = 0x8a8d8e;
const GROOVE = 0x111213;

/**
 * A cylinder is built along Y. This quarter turn about X lays it along the gun, and about Z it
 * lays it across, as for the screws.
 */
const ALONG = Math.PI / 2;

/** Builds one for the gun and enters it in its record. Null where none fits. */
export function buildUGL(kind: string, gun: GunModelData): [launcher: Group, sight: Group] | null {
  const at = MOUNT[kind];
  if (!at) return null;
  // The bore's height: the sleeve just touches the plate under the handguard. For `ar` that is
  // -0.0127 - 0.011 - 0.0262 = -0.0499.
  const cy = at.top - PLATE - R_SLV;
  // Everything along the barrel is counted from the frame's rear end. For `ar` the breech face is
  // at -0.2, the barrel begins 2 mm before it at -0.202 and ends at -0.435.
  const zB = at.zR - 0.028;
  const zs = zB - 0.002;
  const zM = zB - 0.235;
  const latch = latchLever(cy, zB);
  const barrel = slidingBarrel(zs, zM);
  // The barrel is built around its own axis and only lifted here, so its z stays free for sliding
  // and 0 is the closed position, the same as `home` below.
  barrel.position.set(0, cy, 0);
  const { round, proj } = chambered();
  const launcher = new Group().add(frame(at, cy, zB), latch, barrel, round);

  const [xs, ys] = [at.qx - 0.024, at.qy + 0.006];
  const rear = rearLeaf();
  const front = frontLeaf();
  rear.position.set(xs, ys, -0.042);
  front.position.set(xs, ys, -0.042 - Q_LEN);
  const sight = new Group().add(sightBase(at, xs, ys), rear, front);
  for (const part of [launcher, sight]) {
    // Reaches nested pieces too, such as the projectile within the round. They are drawn without
    // the test against the camera's view and cast no shadow.
    part.traverse((piece) => {
      piece.frustumCulled = false;
      piece.castShadow = false;
    });
  }
  // Keeps the moving parts and the measures for later use. There is one projectile geometry for
  // each type, so that `proj` can change its shape without a new mesh.
  gun.ugl = {
    kind,
    latch,
    barrel,
    home: 0,
    round,
    proj,
    projGeos: Object.fromEntries(GL_TYPES.map((type) => [type, projGeometry(type)])),
    rear,
    front,
    breech: zs,
    cy,
    muzzle: new Vector3(0, cy, zM - 0.01),
    eye: new Vector3(xs, ys + TIP, -0.042),
    back: Q_BACK,
  };
  return [launcher, sight];
}

// ---- the frame

function frame({ top, topF, zF, zR }: Mount, cy: number, zB: number): Mesh {
  // The lower edge of the receiver, 4 mm below the sleeve. The rear block reaches from here up to
  // the plate, and the guard and trigger hang from it.
  const hb = cy - R_SLV - 0.004;
  const long = zR - zF;
  const middle = (zF + zR) / 2;
  const kit = new Kit().rbox(2 * HALF, PLATE, long, 0.0025, OLIVE, 0, top - PLATE / 2, middle);
  for (const side of [-1, 1]) {
    const x = side * HALF;
    kit.box(0.0008, 0.0014, long - 0.012, DARK, x, top - PLATE / 2, middle);
    kit.rbox(0.004, 0.012, long - 0.03, 0.001, OLIVE, x - side * 0.001, top - PLATE - 0.004, middle);
    for (const z of [zF + 0.022, middle]) screw(kit, x, top - PLATE - 0.003, z, side);
    screw(kit, side * (HALF + 0.002), (top - PLATE + hb) / 2, zR - 0.012, side);
  }
  // Only where the handguard rises toward the front. A level one leaves no gap to fill.
  if (topF > top + 0.002) {
    const high = topF - top;
    kit.rbox(2 * HALF - 0.006, high, 0.026, 0.002, DARK, 0, top + high / 2, zF + 0.013);
  }
  const deep = top - PLATE - hb;
  kit.rbox(2 * HALF + 0.004, deep, 0.03, 0.003, OLIVE, 0, hb + deep / 2, zR - 0.013);
  kit.cyl(R_BORE + 0.002, 0.002, STEEL, 0, cy, zB, ALONG, 0, 0, 24);
  kit.cyl(0.0035, 0.0008, BORE, 0, cy, zB - 0.0012, ALONG, 0, 0, 12);
  guard(kit, hb, zR - 0.004, zB + 0.03);
  trigger(kit, hb, (zR + zB) / 2 + 0.012);
  kit.rbox(0.008, 0.013, 0.03, 0.002, DARK, -HALF - 0.003, cy + 0.55 * R_SLV, zB + 0.012);
  return kit.mesh({ roughness: 0.62, metalness: 0.25, shadow: false });
}

/** A brass head with a cross slot. */
function screw(kit: Kit, x: number, y: number, z: number, side: number): void {
  // `side` is -1 on the left and 1 on the right. The head stands out by it, and the slot bars lie
  // a little further out so that the brass doesn't hide them.
  const out = x + side * 0.0012;
  kit.cyl(0.0032, 0.0012, BRASS, out, y, z, 0, 0, ALONG, 12);
  kit.box(0.0004, 0.0044, 0.0008, SLOT, out + side * 0.0006, y, z);
  kit.box(0.0004, 0.0008, 0.0044, SLOT, out + side * 0.0006, y, z);
}

/** D-shaped, from the receiver's rear to its front. */
function guard(kit: Kit, hb: number, rear: number, front: number): void {
  const low = hb - 0.026;
  const line: [y: number, z: number][] = [
    [hb, rear],
    [hb - 0.016, rear - 0.001],
    [low, rear - 0.009],
    [low, front + 0.012],
    [hb - 0.016, front + 0.002],
    [hb, front],
  ];
  // One bar for each pair of neighbouring points, set at their middle and turned about X from the
  // Z axis into their line. The extra 2.2 mm make the bars overlap at the corners. The first pair
  // is 16 mm apart in height and 1 mm in z, which gives a bar of about 18.2 mm, nearly upright.
  for (let i = 1; i < line.length; i++) {
    const [[y0, z0], [y1, z1]] = [line[i - 1], line[i]];
    kit.box(
      0.011,
      0.0026,
      Math.hypot(y1 - y0, z1 - z0) + 0.0022,
      BLACK,
      0,
      (y0 + y1) / 2,
      (z0 + z1) / 2,
      Math.atan2(y0 - y1, z1 - z0),
    );
  }
}

/** Two short bars that curve back. */
function trigger(kit: Kit, hb: number, z: number): void {
  kit.box(0.008, 0.003, 0.012, STEEL, 0, hb - 0.0015, z);
  kit.rbox(0.006, 0.0105, 0.004, 0.001, STEEL, 0, hb - 0.007, z, -0.25);
  kit.rbox(0.006, 0.0095, 0.0036, 0.001, STEEL, 0, hb - 0.0155, z - 0.0005, 0.35);
}

function latchLever(cy: number, zB: number): Mesh {
  const lever = new Kit()
    .rbox(0.0034, 0.0075, 0.026, 0.001, GREY)
    .box(0.0048, 0.0085, 0.002, GREY, 0, 0, -0.009)
    .mesh({ roughness: 0.45, metalness: 0.5, shadow: false });
  // The same height and z as the small block on the frame's left side, but 6 mm further out, so
  // the lever sits on that block.
  lever.position.set(-HALF - 0.009, cy + 0.55 * R_SLV, zB + 0.012);
  lever.rotation.x = -0.18;
  return lever;
}

// ---- the barrel

/** Hollow, so that the bore is seen from both ends. */
function slidingBarrel(zs: number, zM: number): Mesh {
  const zg = zs - 0.152;
  const kit = new Kit();
  // `r0` is the radius at `to`, the end nearer the muzzle, and `r1` the one at `from`. As -Z is
  // forward, `from` has to be the larger number or the height turns negative.
  const tube = (r0: number, r1: number, from: number, to: number, color: number) => {
    const g = new CylinderGeometry(r1, r0, from - to, 28, 1, true); // its foot toward the muzzle
    kit.add(g, color, 0, 0, (from + to) / 2, ALONG);
  };
  const face = (inner: number, outer: number, z: number, color: number) =>
    kit.add(new RingGeometry(inner, outer, 28), color, 0, 0, z);
  const groove = 0.0048;
  // Five bands and four grooves fill the sleeve exactly: (0.152 - 4 * 0.0048) / 5 is about 0.0266
  // m a band. No groove follows the last band.
  const band = (zs - zg - 4 * groove) / 5;
  for (let i = 0; i < 5; i++) {
    const from = zs - i * (band + groove);
    tube(R_SLV, R_SLV, from, from - band, BLACK);
    if (i === 4) continue;
    tube(R_SLV - 0.0018, R_SLV - 0.0018, from - band, from - band - groove, GROOVE);
    // The tubes have no ends, so rings close the step on both sides of a groove. Without them one
    // could look in between sleeve and bore.
    for (const z of [from - band, from - band - groove]) face(R_SLV - 0.0018, R_SLV, z, BLACK);
  }
  face(R_BORE, R_SLV, zs, BLACK);
  face(R_BAR, R_SLV, zg, BLACK);
  tube(R_BAR, R_BAR, zg, zM + 0.004, STEEL);
  tube(R_BAR - 0.0022, R_BAR, zM + 0.004, zM, STEEL);
  face(R_BORE, R_BAR - 0.0022, zM, STEEL);
  tube(R_BORE, R_BORE, zs, zM, BORE);
  kit.box(0.009, 0.005, zs - zg - 0.006, BLACK, 0, R_SLV + 0.001, (zs + zg) / 2);
  // Both sides are drawn because the bore is a bare tube that is seen from within.
  return kit.mesh({ roughness: 0.55, metalness: 0.3, side: DoubleSide, shadow: false });
}

function chambered(): { round: Group; proj: Mesh } {
  const shell = new Mesh(caseGeometry(), roundPaint());
  // A mesh of its own, apart from the case, so that it can be hidden or swapped alone. It begins
  // as `he`.
  const proj = new Mesh(projGeometry('he'), roundPaint());
  proj.position.z = -0.074;
  return { round: new Group().add(shell, proj), proj };
}

// ---- the ladder sight

function sightBase({ qx, qy }: Mount, xs: number, ys: number): Mesh {
  // Centred at z = -0.085, midway between the leaves at -0.042 and -0.128. The rail below them
  // runs 8 mm past each.
  const kit = new Kit().rbox(0.003, 0.016, 0.05, 0.001, STEEL, qx - 0.0015, qy, -0.085);
  for (const z of [-0.07, -0.1]) kit.box(0.024, 0.004, 0.005, STEEL, qx - 0.012, qy + 0.003, z);
  const long = Q_LEN + 0.016;
  kit.rbox(0.008, 0.003, long, 0.001, STEEL, xs, ys - 0.0025, -0.042 - Q_LEN / 2);
  screw(kit, qx - 0.003, qy - 0.003, -0.085, -1);
  return kit.mesh({ roughness: 0.6, metalness: 0.3, shadow: false });
}

/** A small ring between two posts, with open space around it. */
function rearLeaf(): Mesh {
  const kit = new Kit().torus(0.0024, 0.0009, STEEL, 0, TIP, 0, 0, 0, 0, 20);
  for (const x of [-0.0036, 0.0036]) kit.box(0.0011, TIP + 0.0036, 0.0014, STEEL, x, (TIP + 0.0036) / 2, 0);
  kit.box(0.0083, 0.0011, 0.0014, STEEL, 0, TIP + 0.0036, 0);
  return kit
    .box(0.0083, 0.0022, 0.003, STEEL, 0, 0, 0)
    .mesh({ roughness: 0.6, metalness: 0.3, shadow: false });
}

/** Its tip marks 25 m, the bars below it the longer ranges. */
function frontLeaf(): Mesh {
  // The post's top comes out at exactly `TIP`, level with the middle of the rear ring: 0.01735 +
  // 0.01785 = 0.0352.
  const kit = new Kit()
    .box(0.001, 0.0357, 0.0012, STEEL, 0, 0.0357 / 2 - 0.0005, 0)
    .box(0.009, 0.0022, 0.003, STEEL, 0, 0, 0);
  for (const [range, wide] of [
    [50, 0.0055],
    [100, 0.008],
    [150, 0.0055],
    [200, 0.008],
  ]) {
    // A longer range needs more elevation, so its bar sits lower by the tangent of the extra angle
    // times the 0.196 m from eye to front leaf. An extra 0.1 rad puts it about 19.7 mm below the
    // tip, at 15.5 mm. A bar that would come lower than 4 mm is left out, as it would run into the
    // leaf's foot.
    const up = TIP - Math.tan(elev(range) - elev(ZERO)) * (Q_BACK + Q_LEN);
    if (up >= 0.004) kit.box(wide, 0.0009, 0.0012, STEEL, 0, up, 0);
  }
  return kit.mesh({ roughness: 0.6, metalness: 0.3, shadow: false });
}
