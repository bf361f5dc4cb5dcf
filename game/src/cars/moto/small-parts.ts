// small-parts.ts: lamps, indicators, mirrors and number plate, in the order in which a shaken bike loses them.

import {
  type BufferGeometry,
  Group,
  LatheGeometry,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
  Vector2,
  Vector3,
} from 'three';
import { once } from '../../core/once';
import { Kit, roundedBox } from '../../world/kit';
import { type LampType, LIGHT_ALBEDO, LIGHT_EMIT } from '../specs/colours';
import { BLACK, CHROME } from './body-kit';
import { bikeMaterial, finish, finished } from './finish';
import type { Moto } from './moto';
import type { At } from './shapes';
import { RAKE } from './spec';

/**
 * Builds the fittings that a motorbike can lose, and the stand it parks on. Two tables drive it:
 * one lists the lamps, the other the parts, which refer to lamps by index. addSmallParts makes the
 * lenses and enters their lamps in the bike's lights, then builds the parts round them, hangs
 * these on the fork or the leaning frame and registers them as loose. sideStand is separate: its
 * caller has to attach the mesh.
 */
type Lens = readonly [type: LampType, at: At, width: number, height: number];

/** In the order of `lights`: where each is in the bike's frame, while it rides straight on. */
const LENSES: readonly Lens[] = [
  ['head', [0, 0.95, 0.78], 0.15, 0.15],
  ['tail', [0, 0.86, -1.02], 0.12, 0.05],
  ['ind', [0.15, 0.94, 0.72], 0.05, 0.03],
  ['ind', [-0.15, 0.94, 0.72], 0.05, 0.03],
  ['ind', [0.12, 0.85, -1], 0.05, 0.03],
  ['ind', [-0.12, 0.85, -1], 0.05, 0.03],
];

/**
 * `side` is 1 on the left, -1 on the right and 0 in the middle, so one builder serves both sides.
 */
type Trim = (lens: Mesh | null, trim: MeshStandardMaterial, side: number) => Object3D;

/** `r`: m, its middle over the ground when it lies there. `ease`: how easily it comes off. */
interface SmallPart {
  readonly steers: boolean;
  /**
   * In the frame of its parent: the fork if it steers, otherwise the leaning body. That is why the
   * front indicators have y = -0.09, below the steering head, and the rear ones 0.85.
   */
  readonly at: At;
  /**
   * Index into LENSES; -1 for a part without a lamp.
   */
  readonly light: number;
  readonly r: number;
  readonly ease: number;
  readonly make: Trim;
}

/**
 * The builders named here must stay function declarations: these are hoisted, while a const
 * further down could not be read yet.
 */
const PARTS: readonly SmallPart[] = [
  { steers: true, at: [0.15, -0.09, 0.1], light: 2, r: 0.03, ease: 1.2, make: blinker },
  { steers: true, at: [-0.15, -0.09, 0.1], light: 3, r: 0.03, ease: 1.2, make: blinker },
  { steers: false, at: [0.12, 0.85, -0.97], light: 4, r: 0.03, ease: 1.1, make: blinker },
  { steers: false, at: [-0.12, 0.85, -0.97], light: 5, r: 0.03, ease: 1.1, make: blinker },
  { steers: true, at: [0, -0.09, 0.13], light: 0, r: 0.07, ease: 0.6, make: headlight },
  { steers: false, at: [0, 0.865, -1.015], light: 1, r: 0.03, ease: 0.7, make: bareLens },
  { steers: true, at: [0.25, 0.16, -0.05], light: -1, r: 0.04, ease: 1.6, make: mirror },
  { steers: true, at: [-0.25, 0.16, -0.05], light: -1, r: 0.04, ease: 1.6, make: mirror },
  { steers: false, at: [0, 0.66, -1.04], light: -1, r: 0.01, ease: 0.5, make: plate },
];

/** Returns what each of its lamps glows with. */
export function addSmallParts(m: Moto, fork: Object3D): MeshStandardMaterial[] {
  // All lenses come first, because PARTS takes the lamps in another order: 2, 3, 4, 5, 0, 1.
  const lenses = LENSES.map((lens) => addLens(m, lens));
  const trim = bikeMaterial(m.charU, new Vector3(0, 0.9, 0));
  for (const { steers, at, light, r, ease, make } of PARTS) {
    const part = make(lenses[light] ?? null, trim, Math.sign(at[0]));
    part.position.set(...at);
    (steers ? fork : m.lean).add(part);
    m.parts.push({ loose: m.addLoose(part, r), light, ease, steers });
  }
  return lenses.map(({ material }) => material);
}

function addLens(m: Moto, [type, at, sx, sy]: Lens): Mesh<BufferGeometry, MeshStandardMaterial> {
  // A material of its own for each lamp, so that one can glow while the others stay dark.
  const material = new MeshStandardMaterial({ color: LIGHT_ALBEDO[type], roughness: 0.3 });
  material.emissive.setRGB(...LIGHT_EMIT[type]);
  material.emissiveIntensity = 0;
  const [x, y, z] = at;
  // This size is only recorded; the glass that is drawn has its own in GLASS, so change both
  // together.
  m.lights.push({ type, x, y, z, sx, sy, sz: 0.04, seq: false, c: new Vector3(x, y, z), broken: false });
  return new Mesh(GLASS[type](), material);
}

// ---- shapes, one for all bikes

const ACROSS = Math.PI / 2;

const GLASS: Readonly<Record<LampType, () => BufferGeometry>> = {
  head: once(() => {
    const edges = [0.076, 0.07, 0.056, 0.036, 0.012];
    // A parabola: 4.15 * 0.076² is about 0.024, so the edge lies at 0 and the middle bulges by
    // nearly 24 mm. The lathe turns about Y; rotateX then points the bulge along +Z.
    const dome = edges.map((r) => new Vector2(r, 0.024 - 4.15 * r * r));
    dome.push(new Vector2(0, dome[4].y)); // level in the middle, or it would shine like a point
    return new LatheGeometry(dome, 24).rotateX(ACROSS);
  }),
  tail: once(() => roundedBox(0.12, 0.05, 0.036, 0.014)),
  ind: once(() => new SphereGeometry(1, 14, 10).scale(0.026, 0.022, 0.03)),
};

function bareLens(lens: Mesh | null): Object3D {
  return lens ?? new Group();
}

const stalk = once(() => {
  const kit = new Kit().cyl(0.008, 0.08, BLACK, 0, 0, 0, 0, 0, ACROSS, 8);
  return finished(kit);
});

function blinker(lens: Mesh | null, trim: MeshStandardMaterial, side: number): Object3D {
  const arm = new Mesh(stalk(), trim);
  // Shifts the 8 cm stalk towards the bike: on the left it runs from x = -0.09 to -0.01, where its
  // end hides in the lens round the origin.
  arm.position.x = -0.05 * side;
  const part = new Group().add(arm);
  if (lens) part.add(lens);
  return part;
}

const bowl = once(() => {
  const kit = new Kit();
  // From the closed back to the open rim, so that the faces look outwards. Turned to +Z, the rim
  // ends at z = 0.004, where the chrome ring covers it.
  const profile = [0, 0.045, 0.07, 0.079, 0.08].map(
    (r, i) => new Vector2(r, [-0.075, -0.066, -0.04, -0.01, 0.004][i]),
  );
  kit.add(new LatheGeometry(profile, 24), BLACK, 0, 0, 0, ACROSS);
  finish(kit, 'enamel');
  kit.torus(0.078, 0.0055, CHROME, 0, 0, 0.004, 0, 0, 0, 28);
  finish(kit, 'steel');
  return finished(kit);
});

function headlight(lens: Mesh | null, trim: MeshStandardMaterial): Object3D {
  const part = new Group().add(new Mesh(bowl(), trim));
  if (lens) part.add(lens);
  return part;
}

const glass = once(() => {
  const kit = new Kit();
  kit.cyl(0.006, 0.18, BLACK, 0, 0, 0, 0, 0, 0, 8).rbox(0.11, 0.065, 0.02, 0.018, BLACK, 0, 0.1, 0.012);
  finish(kit, 'enamel');
  // Its rear face is at z = -0.0015 and the housing begins at 0.002, so the glass stands proud
  // towards the rider.
  kit.rbox(0.1, 0.055, 0.004, 0.015, CHROME, 0, 0.1, 0.0005);
  finish(kit, 'steel');
  return finished(kit);
});

function mirror(_lens: Mesh | null, trim: MeshStandardMaterial, side: number): Object3D {
  const part = new Mesh(glass(), trim);
  // RAKE cancels the backward lean of the steering head, which leaves a tilt of 0.12.
  part.rotation.set(RAKE + 0.12, 0.2 * side, -0.3 * side); // towards the rider's eyes
  return part;
}

const PLATE = 0xd9d8d2;

const number = once(() => {
  const kit = new Kit()
    .rbox(0.14, 0.09, 0.008, 0.008, BLACK)
    .rbox(0.13, 0.08, 0.008, 0.006, PLATE, 0, 0, -0.002);
  return finished(kit);
});

function plate(_lens: Mesh | null, trim: MeshStandardMaterial): Object3D {
  const part = new Mesh(number(), trim);
  // Tips the rear face, which carries the light panel, slightly upwards.
  part.rotation.x = 0.3;
  return part;
}

const prop = once(() => finished(new Kit().cyl(0.012, 0.42, BLACK, 0, 0, 0, 0, 0, 0, 8)));

/** Out while the bike is parked. */
export function sideStand(trim: MeshStandardMaterial): Mesh {
  const stand = new Mesh(prop(), trim);
  stand.position.set(0.17, 0.2, -0.1);
  stand.rotation.set(0.35, 0, -0.35);
  stand.castShadow = true;
  return stand;
}
