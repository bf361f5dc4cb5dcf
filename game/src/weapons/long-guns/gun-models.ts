// gun-models.ts: the guns that come as model files: how long they are, what their nodes are called and look like,
// and where one aims, fires and mounts. The workshop takes names and lengths from here.

import type { MovingParts } from './model-data';

/**
 * What buildGlbGun needs to know about one gun. It scales the file by `length`, colours and sorts
 * the meshes by `parts`, gathers the nodes named in `points`, and only then looks up the places,
 * which refer to those parts and points. The remaining numbers are handed on to the gun's record
 * as they stand. Node and Point are the gun's own names while its entry is checked; the plain
 * string defaults let the builder read any entry by whatever name a file brings.
 */
export interface GlbGunSpec<Node extends string = string, Point extends string = string> {
  /**
   * Not read by buildGlbGun, which is handed the loaded scene.
   */
  file: string;
  /**
   * Divided by the extent of all meshes along the file's X to give one scale for all three axes: a
   * file 8 units long with 0.88 here gives 0.11 m a unit. A mesh that reaches past butt or muzzle
   * counts too, and would shrink the rest of the gun.
   */
  length: number; // m, from butt to muzzle
  /**
   * Keys must equal the mesh names in the file. A mesh that is not listed becomes dark steel in
   * the fixed body, and a key without a mesh has no effect. Parts of one block must share one
   * kind, as the uzi's magazine and cartridge are both 'poly': meshes are merged by block and
   * kind, and the record holds one mesh a block, so a second kind would take the place of the
   * first.
   */
  parts: Readonly<Record<Node, GlbPart>>;
  /**
   * Each one found is put into the gun's record in the gun's frame, whether or not a place below
   * refers to it, as with the itemgun's `keychain`. A name that the file lacks is left out, and a
   * place that refers to it comes to nothing.
   */
  points?: readonly Point[]; // empty nodes that mark places

  /**
   * Null for a gun without sights of its own, such as the firegun. The front point falls back on
   * this one, so it matters even where sightFront is null.
   */
  sightRear: Place<Node, Point> | null; // alone: the middle of a lens
  /**
   * Null, or a part that the file lacks, does not mean that there is no front point: it is then
   * set 0.3 m ahead of the rear one at the same height, so the line of sight runs level. It stays
   * null only if the rear one is null as well.
   */
  sightFront: Place<Node, Point> | null;
  /**
   * May not be null, since the flash is placed here. 'front' is the middle of the box's face
   * towards -Z. If the part is not found, the muzzle is put on the gun's axis at 0.7 of its
   * length: -0.616 m for a length of 0.88.
   */
  muzzle: Place<Node, Point>;
  /**
   * Left out, the record holds undefined; named but not found in the file, it holds null. The same
   * goes for `under` and `side`.
   */
  optSlot?: Place<Node, Point>; // middle of the rail's top, for an optic's foot
  /**
   * Handed on beside optSlot and not added to it: the slot itself stays on the rail.
   */
  optLift?: number; // m from there up to the foot, where a block has to raise it
  under?: Place<Node, Point>; // front end of the lower rail, on its underside
  side?: Place<Node, Point>; // where a lamp clamps on, on the left

  /**
   * In true metres, so it is not touched by the file's scale.
   */
  aimBack?: number; // m from the eye to the rear sight while aiming
  /**
   * The origin is that of the file's scene, because the builder turns and scales but never shifts.
   * The barrett's [0.17, -0.23, -0.46] is 17 cm to the right, 23 cm down and 46 cm ahead, as -Z is
   * forward.
   */
  hip?: readonly [x: number, y: number, z: number]; // m, the gun's origin seen from the eye
  /**
   * Left out for all other guns; the type has no false.
   */
  handgun?: true; // held at arm's length
}

/** A colour, what it is made of, and the block to which it belongs where that is not the fixed body. */
export type GlbPart = readonly [color: number, kind: Kind, block?: keyof MovingParts];

/**
 * Chooses the shared material, so a new kind also needs its entry in MATS. 'wood' marks its
 * vertices for the grain. 'metal' and 'wood' have a rubbed colour, used only if its green is
 * higher than the finish's: dark steel 0x303236 (0x32 against 0x8f) shows wear, the revolver's
 * frame 0xa9adb3 (0xad) does not.
 */
export type Kind = 'metal' | 'wood' | 'poly' | 'paint';

/** A point that the model marks, or a place on the box of one of its parts. */
export type Reference<Node extends string = string, Point extends string = string> =
  { point: Point } | { part: Node; at: 'top' | 'front' | 'centre' };

/**
 * NoInfer leaves `parts` and `points` as the only sources of the names. Without it a misspelt
 * reference would itself be inferred as one more name, and the mistake would surface at a wrong
 * place on the gun instead of in the type check.
 */
type Place<Node extends string, Point extends string> = Reference<NoInfer<Node>, NoInfer<Point>>;

/** Held in the middle, arms straight out. */
export const AS_HANDGUN = { aimBack: 0.42, hip: [0.15, -0.18, -0.52], handgun: true } as const;

/** In the order in which they are loaded. */
export const GLB_GUNS = {
  ak: gun({
    file: 'models/AK.glb',
    length: 0.88,
    sightRear: { part: 'rear-sight', at: 'top' },
    sightFront: { part: 'front-sight', at: 'top' },
    muzzle: { part: 'barrel', at: 'front' },
    parts: {
      receiver: [0x55595f, 'metal'],
      cover: [0x4c5056, 'metal'],
      'gas-tube': [0x4a4e53, 'metal'],
      barrel: [0x3a3d41, 'metal'],
      handguard: [0x7b3d1d, 'wood'],
      magazine: [0x3a302a, 'metal', 'mag'],
      cartridge: [0xa8803f, 'metal', 'mag'],
      grip: [0x5a2c15, 'wood'],
      stock: [0x7b3d1d, 'wood'],
      'butt-plate': [0x45494e, 'metal'],
      'trigger-guard': [0x3c3f43, 'metal'],
      trigger: [0x2b2d30, 'metal'],
      selector: [0x3f4247, 'metal'],
      'side-rail': [0x3a3d41, 'metal'],
      bolt: [0x8d9196, 'metal'],
      'gas-block': [0x484c51, 'metal'],
      'sight-base': [0x45494e, 'metal'],
      'front-sight': [0x404347, 'metal'],
      'rear-sight': [0x45494e, 'metal'],
      pins: [0x6f7379, 'metal'],
      marks: [0xa3a6aa, 'metal'],
      recess: [0x101113, 'metal'],
    },
  }),
  shotgun: gun({
    file: 'models/shotgun.glb',
    length: 0.96,
    sightRear: { part: 'dot-lens', at: 'centre' },
    sightFront: null,
    muzzle: { part: 'barrel', at: 'front' },
    parts: {
      receiver: [0x3b3e43, 'metal'],
      stock: [0x2a2b2e, 'poly'],
      'butt-pad': [0x151517, 'poly'],
      'trigger-guard': [0x16171a, 'metal'],
      trigger: [0x5b5f64, 'metal'],
      barrel: [0x2e3034, 'metal'],
      tube: [0x34363a, 'metal'],
      clamp: [0x1a1b1d, 'poly'],
      'shell-holder': [0x1d1e20, 'poly'],
      shells: [0x7a1d19, 'poly'],
      'shell-heads': [0x9a7a42, 'metal'],
      bead: [0xd8231e, 'poly'],
      pump: [0x303134, 'poly', 'pump'],
      'action-bars': [0x4b4e53, 'poly', 'pump'],
      rib: [0x2b2d30, 'metal'],
      'top-rail': [0x232427, 'metal'],
      bolt: [0x9a9ea4, 'metal'],
      'dot-frame': [0x141517, 'metal'],
      'dot-lens': [0x000000, 'poly', 'dot'],
      pins: [0x74787e, 'metal'],
      recess: [0x0e0f10, 'poly'],
    },
  }),
  barrett: gun({
    file: 'models/barrett.glb',
    length: 1.448,
    sightRear: { part: 'scope', at: 'centre' },
    sightFront: null,
    muzzle: { part: 'barrel', at: 'front' },
    aimBack: 0.3,
    hip: [0.17, -0.23, -0.46],
    parts: {
      receiver: [0x3d3f43, 'metal'],
      lower: [0x34363a, 'metal'],
      'cheek-rest': [0x1f2022, 'poly'],
      'top-rail': [0x303236, 'metal'],
      barrel: [0x2e3033, 'metal', 'barrel'],
      bore: [0x070708, 'metal', 'barrel'],
      scope: [0x232427, 'poly'],
      'scope-rings': [0x2a2b2e, 'metal'],
      knobs: [0x1c1d1f, 'metal'],
      lenses: [0x16263a, 'poly'],
      grip: [0x1f2022, 'poly'],
      marks: [0xa3a6aa, 'poly'],
      'butt-pad': [0x171819, 'poly'],
      'trigger-guard': [0x2a2c2f, 'metal'],
      trigger: [0x5b5f64, 'metal'],
      bolt: [0x7d8187, 'metal'],
      bipod: [0x2b2d30, 'metal'],
      magazine: [0x35373a, 'metal', 'mag'],
      cartridge: [0xa8803f, 'metal', 'mag'],
      pins: [0x6f7379, 'metal'],
      recess: [0x101113, 'poly'],
    },
  }),
  uzi: gun({
    file: 'models/UZI.glb',
    length: 0.3,
    sightRear: { part: 'rear-sight', at: 'top' },
    sightFront: { part: 'front-sight', at: 'top' },
    muzzle: { part: 'barrel', at: 'front' },
    points: ['optic-mount', 'under-mount'],
    optSlot: { point: 'optic-mount' },
    under: { point: 'under-mount' },
    ...AS_HANDGUN,
    parts: {
      receiver: [0x2b2d31, 'metal'],
      frame: [0x1d1e20, 'poly'],
      stock: [0x26282b, 'metal'],
      trigger: [0x4c4f54, 'metal'],
      'rear-sight': [0x2b2d31, 'metal'],
      'front-sight': [0x2b2d31, 'metal'],
      'sight-ears': [0x2b2d31, 'metal'],
      'barrel-nut': [0x34363a, 'metal'],
      barrel: [0x2a2c2f, 'metal'],
      'top-rail': [0x222326, 'metal'],
      'cocking-handle': [0x3c3e42, 'metal', 'bolt'],
      'bolt-face': [0x7d8187, 'metal'],
      magazine: [0x1f2022, 'poly', 'mag'],
      cartridge: [0xa8803f, 'poly', 'mag'],
      'front-rail': [0x222326, 'metal'],
      marks: [0xb9bab6, 'poly'],
      pins: [0x5f6368, 'metal'],
      recess: [0x0e0f10, 'poly'],
    },
  }),
  revolver: gun({
    file: 'models/revolver.glb',
    length: 0.32,
    sightRear: { part: 'rear-sight', at: 'top' },
    sightFront: { part: 'front-sight', at: 'top' },
    muzzle: { part: 'barrel', at: 'front' },
    points: ['optic-mount', 'under-mount'],
    optSlot: { point: 'optic-mount' },
    under: { point: 'under-mount' },
    ...AS_HANDGUN,
    parts: {
      frame: [0xa9adb3, 'metal'],
      barrel: [0xa9adb3, 'metal'],
      grip: [0x18181a, 'poly'],
      'trigger-guard': [0x9da1a7, 'metal'],
      trigger: [0x8e9298, 'metal', 'trigger'],
      hammer: [0x8e9298, 'metal', 'hammer'],
      'top-rail': [0x979ba1, 'metal'],
      'under-rail': [0x979ba1, 'metal'],
      'rear-sight': [0x2a2b2e, 'metal'],
      'front-sight': [0xe0461c, 'poly'],
      'sight-base': [0x979ba1, 'metal'],
      cylinder: [0xb4b8be, 'metal', 'cyl'],
      crane: [0xa0a4aa, 'metal'],
      marks: [0x4d5055, 'metal'],
      pins: [0xc4c8cd, 'metal'],
      recess: [0x141517, 'poly'],
    },
  }),
  ar: gun({
    file: 'models/AR.glb',
    length: 0.86,
    points: ['rear-peep', 'optic-mount', 'side-mount'],
    sightRear: { point: 'rear-peep' },
    sightFront: { part: 'front-sight', at: 'top' },
    muzzle: { part: 'barrel', at: 'front' },
    optSlot: { point: 'optic-mount' },
    optLift: 0.008, // the front sight stays, and would stand in the lens
    side: { point: 'side-mount' },
    parts: {
      receiver: [0x2d2f33, 'metal'],
      lower: [0x2a2c2f, 'metal'],
      furniture: [0x1e1f21, 'poly'],
      grip: [0x1a1b1d, 'poly'],
      marks: [0xb0b3b6, 'poly'],
      'top-rail': [0x232427, 'metal'],
      'buffer-tube': [0x34363a, 'metal'],
      barrel: [0x2a2c2f, 'metal'],
      trigger: [0x4c4f54, 'metal'],
      bolt: [0x85898f, 'metal'],
      magazine: [0x3b3c38, 'metal', 'mag'],
      cartridge: [0xa8803f, 'metal', 'mag'],
      'carry-handle': [0x2d2f33, 'metal', 'iron'],
      'rear-sight': [0x26282b, 'metal', 'iron'],
      'sight-base': [0x26282b, 'metal'],
      'front-sight': [0x26282b, 'metal'],
      pins: [0x5f6368, 'metal'],
      recess: [0x0c0d0e, 'poly'],
    },
  }),
  mp5: gun({
    file: 'models/MP5.glb',
    length: 0.68,
    sightRear: { part: 'rear-sight', at: 'top' },
    sightFront: { part: 'front-sight', at: 'top' },
    muzzle: { part: 'barrel', at: 'front' },
    points: ['optic-mount', 'side-mount'],
    optSlot: { point: 'optic-mount' },
    optLift: 0.014,
    side: { point: 'side-mount' },
    parts: {
      receiver: [0x383b40, 'metal'],
      stock: [0x26272a, 'poly'],
      'butt-pad': [0x151618, 'poly'],
      'cocking-tube': [0x3d4045, 'metal'],
      'cocking-handle': [0x1d1e20, 'metal', 'bolt'],
      barrel: [0x33363a, 'metal'],
      handguard: [0x28292c, 'poly'],
      lower: [0x232427, 'poly'],
      selector: [0x1a1b1d, 'poly'],
      marks: [0xc4c5c0, 'poly'],
      magazine: [0x34363a, 'metal', 'mag'],
      cartridge: [0xa8803f, 'metal', 'mag'],
      trigger: [0x2c2e31, 'metal'],
      'front-sight': [0x383b40, 'metal'],
      'sight-hood': [0x383b40, 'metal'],
      'sight-base': [0x383b40, 'metal'],
      'rear-sight': [0x383b40, 'metal', 'iron'],
      'bolt-face': [0x85898f, 'metal'],
      pins: [0x5f6368, 'metal'],
      recess: [0x0e0f10, 'poly'],
    },
  }),
  firegun: gun({
    file: 'models/firegun.glb',
    length: 0.78,
    sightRear: null,
    sightFront: null,
    muzzle: { part: 'plate', at: 'front' },
    parts: {
      tube: [0x7c8085, 'metal'],
      nozzle: [0x33363a, 'metal'],
      plate: [0x1e2022, 'metal'],
      frame: [0x4a4c3a, 'metal'],
      'rear-tube': [0x5d604a, 'metal'],
      grip: [0x1d1e1f, 'poly'],
      tank: [0x8c2f1d, 'metal', 'tank'],
    },
  }),
  taser: gun({
    file: 'models/taser.glb',
    length: 0.2,
    sightRear: null,
    sightFront: null,
    muzzle: { part: 'cartridge', at: 'front' },
    parts: {
      shell: [0x3a3d42, 'poly'],
      grip: [0x232427, 'poly'],
      panels: [0xf2c40f, 'poly'],
      trigger: [0xf2c40f, 'poly'],
      screen: [0x0b0303, 'poly', 'screen'],
      cartridge: [0x2a2b2e, 'poly', 'cart'],
    },
  }),
  // Painted by its own view, which looks through sights that it mounts itself.
  rocket: gun({
    file: 'models/rocket_launcher.glb',
    length: 1.1,
    sightRear: null,
    sightFront: null,
    muzzle: { part: 'tube', at: 'front' },
    parts: {
      tube: [0x56603a, 'poly'],
      'shoulder-rest': [0x4b5333, 'poly'],
      grip: [0x24261f, 'poly'],
      'front-grip': [0x24261f, 'poly'],
    },
  }),
  itemgun: gun({
    file: 'models/item_launcher.glb',
    length: 0.72,
    points: ['keychain'],
    sightRear: null,
    sightFront: null,
    muzzle: { part: 'shell', at: 'front' },
    parts: {
      shell: [0xe4e4e1, 'poly'],
      frame: [0x2b2d31, 'poly'],
      grip: [0x1b1c1e, 'poly'],
      trigger: [0xc8141e, 'poly'],
      bore: [0x0c0c0d, 'poly'],
      strip: [0xff0000, 'poly', 'rgb'],
      screen: [0x050505, 'poly', 'screen'],
    },
  }),
};

/**
 * Follows the table: a new entry there is a new id here. This works because GLB_GUNS carries no
 * type annotation, which would widen its keys.
 */
export type GlbGunId = keyof typeof GLB_GUNS;

/** References may only name parts and points of the same gun. */
function gun<Node extends string, const Point extends string = never>(
  spec: GlbGunSpec<Node, Point>,
): GlbGunSpec<Node, Point> {
  // Hands back the same object; the work is done by the type parameters. With `points` left out,
  // Point is never, so no place of that gun can refer to a point. It has to remain a function
  // declaration, which is hoisted, because GLB_GUNS calls it further up while the module loads.
  return spec;
}
