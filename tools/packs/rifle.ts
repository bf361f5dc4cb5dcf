// rifle.ts: the rifle of the sample pack, with everything that a pack's gun can have: parts that move, places for
// attachments, variants of its own and a magazine in two materials. Millimetres, the origin at the top of the grip.

import { pin, rail, trigger, underRail } from '../assets/guns/fittings';
import {
  bar,
  block,
  type Corner,
  cut,
  gap,
  join,
  type Point,
  plate,
  rod,
  rounded,
  row,
  type Solid,
  turned,
} from '../assets/guns/shapes';
import { type Look, type Marker, type ModelNode, writeModel } from '../assets/model-file';
import { shadedGeometry } from '../assets/normals';

// The game knows these materials by their names; their colours show in other programs.
export const METAL: Look = { name: 'quv_metal', color: 0x2a2d31, roughness: 0.4, metalness: 0.35 };
const WOOD: Look = { name: 'quv_wood', color: 0x4f2a14, roughness: 0.62, metalness: 0 };
export const POLYMER: Look = { name: 'quv_poly', color: 0x222326, roughness: 0.78, metalness: 0.05 };
const PAINT: Look = { name: 'quv_paint', color: 0xa33a16, roughness: 0.5, metalness: 0.25 };

/**
 * Most heights hang on this one: the line of sight comes to 80 and the rail's top to 67. Moving it
 * takes barrel, bolt, sights and their points along, but not the grip or the magazine.
 */
const BORE = 36; // mm over the grip
const SIGHT = BORE + 44;
const MUZZLE = 420;
const LONG_MUZZLE = 500; // of the longer barrel
const REAR_SIGHT = -70;
const FRONT_SIGHT = 330;
const RAIL_TOP = BORE + 31;
/**
 * Shared by the well, the magazine, its stripe and the drum, so that they stay in line when it
 * moves.
 */
const MOUTH = { x: 96, y: 4 }; // of the magazine's well

export function makeRifle(): Promise<Uint8Array> {
  // The scale turns millimetres into metres: the muzzle at 420 ends up at 0.42.
  return writeModel(nodes(), 1 / 1000, points());
}

/**
 * Also used for the attachments, so that their shapes get their normals in the same way.
 */
export const node = (name: string, look: Look, solid: Solid): ModelNode => ({
  name,
  look,
  shape: shadedGeometry(solid),
});

function nodes(): ModelNode[] {
  // Made first because it is spread into the list below together with a second shape and look,
  // which gives one node two materials.
  const magazine = node('mag__box', METAL, box());
  return [
    node('body__receiver', METAL, receiver()),
    node('body__grip', POLYMER, grip()),
    node('body__stock', WOOD, stock()),
    node('body__handguard', WOOD, handguard()),
    node('body__barrel', METAL, barrel(MUZZLE)),
    node('body__rails', POLYMER, join(rail(-40, 130, RAIL_TOP), underRail(190, 280, BORE - 26))),
    node('trigger__blade', METAL, trigger(40, -1, 22)),
    node('bolt__carrier', METAL, bolt()),
    node('iron__front', METAL, frontSight()),
    node('iron__rear', METAL, rearSight()),
    { ...magazine, also: { shape: shadedGeometry(stripe()), look: PAINT } },
    node('var_drum__mag__round', METAL, drum()),
    node('var_long__body__barrel', METAL, barrel(LONG_MUZZLE)),
    space('slot_muzzle', [MUZZLE, BORE, 0], [0, -20, -20], [120, 20, 20]),
    space('slot_side', [230, BORE, -24], [-30, -12, -20], [30, 12, 0]),
  ];
}

/**
 * Built from the same constants as the shapes, so that a point moves with its part. The long
 * barrel needs a muzzle point of its own, 80 further on.
 */
function points(): Marker[] {
  return [
    { name: 'pt_grip', at: [0, 0, 0] },
    { name: 'pt_muzzle', at: [MUZZLE, BORE, 0] },
    { name: 'pt_muzzle_long', at: [LONG_MUZZLE, BORE, 0] },
    { name: 'pt_support', at: [230, BORE - 24, 0] },
    { name: 'pt_eject', at: [70, BORE + 8, 18] },
    { name: 'pt_sight_rear', at: [REAR_SIGHT, SIGHT, 0] },
    { name: 'pt_sight_front', at: [FRONT_SIGHT, SIGHT, 0] },
    { name: 'slot_optic', at: [40, RAIL_TOP, 0] },
    { name: 'slot_under', at: [240, BORE - 26, 0] },
  ];
}

/** A box that shows how much room an attachment has around its mount. */
function space(name: string, at: Point, from: Point, to: Point): ModelNode {
  // The corners are relative to the mount: the room at the muzzle runs from 420 to 540 along the
  // barrel. It gets no look.
  return { name, shape: shadedGeometry(block(from, to, 0)), at };
}

/** With the guard around the trigger, and a port on the right in which the bolt is seen. */
function receiver(): Solid {
  const side: Corner[] = [
    [-108, 8],
    [66, 2],
    [72, -10, 4],
    [124, -10, 4],
    [132, 4],
    [160, 10],
    [160, BORE + 22, 6],
    [-96, BORE + 22, 10],
    [-108, BORE + 8, 6],
  ];
  const guard: Corner[] = [
    [12, 6],
    [76, 6],
    [74, -30, 12],
    [18, -32, 10],
  ];
  const hole: Corner[] = [
    [17, 2, 2],
    [71, 2, 2],
    [69, -26, 9],
    [22, -28, 7],
  ];
  // Leaves the bolt 2 mm at either end and 1 mm above and below. It starts at z 6, so it opens the
  // right side only.
  const port = gap([26, BORE - 6, 6], [100, BORE + 14, 40]);
  // 44 long and 21.2 wide, for a magazine that is 42 long at its mouth and 20 thick.
  const well = gap([MOUTH.x - 22, -20, -10.6], [MOUTH.x + 22, 30, 10.6]);
  const pins = [pin(-60, 22, 36), pin(10, 16, 36), pin(140, 20, 36)];
  // The guard is joined after the cuts: its front end reaches x 76 and the well begins at 74, so a
  // later cut would bite into it.
  return join(cut(plate(side, 34, { edge: 2 }), port, well), plate(guard, 12, { holes: [hole] }), pins);
}

function grip(): Solid {
  // The two upper corners lie more than 4 mm above the receiver's lower edge, so the parts overlap
  // and no gap shows.
  const side: Corner[] = [
    [-26, 10],
    [18, 8],
    [14, -24, 20],
    [-4, -92, 6],
    [-44, -84, 8],
    [-28, -22, 24],
  ];
  return plate(side, 30, { edge: 6 });
}

/** Open in the middle, so that the hand can go through. */
function stock(): Solid {
  // Begins 4 mm inside the receiver, whose back is at -108.
  const side: Corner[] = [
    [-104, BORE + 18, 6],
    [-104, 10, 6],
    [-180, 0],
    [-330, -46, 6],
    [-338, BORE + 8, 8],
  ];
  const opening: Corner[] = [
    [-140, BORE - 4, 6],
    [-150, 22, 6],
    [-266, -8, 8],
    [-276, BORE - 8, 8],
  ];
  return plate(side, 32, { edge: 3, holes: [opening] });
}

function handguard(): Solid {
  const section: Corner[] = [
    [-18, BORE - 22, 8],
    [18, BORE - 22, 8],
    [22, BORE + 4, 8],
    [14, BORE + 22, 8],
    [-14, BORE + 22, 8],
    [-22, BORE + 4, 8],
  ];
  // 80 thick, far more than the handguard's width of 44, so that each vent goes through both
  // sides.
  const vents = row(plate(rounded(-14, 14, BORE + 2, BORE + 9, 3.4), 80, { edge: 0 }), 3, [36, 0, 0]);
  return cut(
    bar(section, 158, 310, 3),
    vents.map((vent) => vent.translate(198, 0, 0)),
  );
}

function barrel(muzzle: number): Solid {
  // Pairs of place along the barrel and radius, turned around its axis. The last four make the
  // bore, 4 in radius and only 20 deep. The profile starts 10 mm inside the receiver, and only the
  // places near the muzzle depend on the length.
  return turned([
    [150, 0],
    [150, 9],
    [330, 9],
    [334, 7.6],
    [muzzle - 30, 7.6],
    [muzzle - 28, 10],
    [muzzle - 1, 10],
    [muzzle, 9],
    [muzzle, 4],
    [muzzle - 20, 4],
    [muzzle - 20, 0],
  ]).translate(0, BORE, 0);
}

/** Its handle stands out on the right. */
function bolt(): Solid {
  // Turned from lengthwise to sideways, it runs from z 12 to 36: it starts inside the carrier,
  // which ends at 16, and so joins it without a gap.
  const handle = rod(0, 24, 4, { edge: 1.5 })
    .rotate(0, -90, 0)
    .translate(88, BORE + 4, 12);
  return join(block([28, BORE - 5, 4], [98, BORE + 13, 16], 1), handle);
}

/** A post between two wings. */
function frontSight(): Solid {
  const foot = block([FRONT_SIGHT - 12, BORE + 4, -7], [FRONT_SIGHT + 12, BORE + 18, 7]);
  // Ends exactly at the line of sight, where pt_sight_front lies; the wings rise 5 mm higher.
  const post = block([FRONT_SIGHT - 1, BORE + 16, -1], [FRONT_SIGHT + 1, SIGHT, 1], 0.2);
  const wing = block([FRONT_SIGHT - 6, BORE + 14, 6], [FRONT_SIGHT + 6, SIGHT + 5, 8.4], 0.6);
  return join(foot, block([FRONT_SIGHT - 10, BORE + 12, -8.4], [FRONT_SIGHT + 10, BORE + 20, 8.4]), post, [
    wing,
    wing.translate(0, 0, -14.4),
  ]);
}

function rearSight(): Solid {
  const leaf = block([REAR_SIGHT - 3, BORE + 20, -12], [REAR_SIGHT + 3, SIGHT + 2, 12]);
  // 4 mm wide for a post of 2 mm. It reaches beyond the leaf at the front, back and top, so that
  // no thin skin is left there.
  const notch = gap([REAR_SIGHT - 9, SIGHT - 4, -2], [REAR_SIGHT + 9, SIGHT + 9, 2]);
  return join(cut(leaf, notch), block([REAR_SIGHT - 12, BORE + 18, -13], [REAR_SIGHT + 12, BORE + 26, 13]));
}

/** Curved forwards. */
const MAGAZINE: readonly Corner[] = [
  [MOUTH.x - 21, MOUTH.y + 18],
  [MOUTH.x + 21, MOUTH.y + 18],
  [MOUTH.x + 23, -50, 160],
  [MOUTH.x + 44, -130, 3],
  [MOUTH.x + 4, -142, 3],
  [MOUTH.x - 19, -56, 160],
];

/**
 * Its top is at 22, inside the well, which goes up to 30.
 */
const box = () => plate(MAGAZINE, 20, { edge: 1.6 });

/** Painted around its foot. */
function stripe(): Solid {
  const foot: Corner[] = [
    [MOUTH.x + 3, -141],
    [MOUTH.x + 8, -126],
    [MOUTH.x + 46, -115],
    [MOUTH.x + 47, -130, 3],
  ];
  // 3 mm thicker than the box, so that the paint stands out on both sides instead of sharing a
  // surface with the metal.
  return plate(foot, 23, { edge: 1 });
}

function drum(): Solid {
  // As long and thick as the box at its mouth, so that the drum fits the same well.
  const neck = block([MOUTH.x - 21, -60, -10], [MOUTH.x + 21, MOUTH.y + 18, 10]);
  const shell = turned([
    [-28, 0],
    [-28, 46],
    [-24, 50],
    [24, 50],
    [28, 46],
    [28, 0],
  ])
    .rotate(0, 90, 0)
    .translate(MOUTH.x, -80, 0);
  // The shell's axis now runs across the rifle. With a radius of 50 around -80 its top is at -30,
  // so the neck, which goes down to -60, ends well inside it.
  return join(neck, shell);
}
