// figure.ts: the test avatar's shape: skin, clothes, face, hair and glasses. Stripes run round its clothes, so that
// stretched ones show.

import { BufferAttribute, type BufferGeometry, CylinderGeometry, TorusGeometry } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { MeshBuilder, type Weights } from '../../game/src/body/shape/mesh-builder';
import { finer } from '../../game/src/body/shape/ring-tables';
import { lerp3, type Vec3 } from '../../game/src/body/shape/vectors';
import { HAIR, HIPS, JOINTS, lockAt } from './joints';

const SIDES = ['left', 'right'] as const;
const AROUND = 20; // corners of a ring
const FLAT = 0; // no game reads the regions of these meshes: they only tell ...
const ARM = 1; // ... round what the stripes run

const at = (name: string): Vec3 => JOINTS[bone(name)].at;

/**
 * The place in `JOINTS` is the bone number that goes into the weights, so reordering that list
 * renumbers the bones of all these meshes. The chains below look joints up while the module loads:
 * a missing name fails at import.
 */
function bone(name: string): number {
  const i = JOINTS.findIndex((joint) => joint.name === name);
  if (i < 0) throw new Error(`The avatar has no joint ${name}.`);
  return i;
}

/** [along, one radius, the other, middle]: a tube up and down, m. */
type Rows = readonly (readonly [y: number, rx: number, rz: number, z: number])[];

/** The joints of a chain from its beginning, each with the place on the tube's way where it takes over. */
type Chain = readonly (readonly [joint: string, from: number])[];

const BLEND = 0.035; // m on either side of a joint

/**
 * Each further joint takes the share t from all before it, which keep 1 - t, so the weights add up
 * to 1. At the joint itself t is 0.5; 17.5 mm beyond it, 0.5 + 0.0175 / 0.07 = 0.75. Joints not
 * yet reached stay in the list with weight 0.
 */
function carried(chain: Chain, along: number): Weights {
  // The first two places tell whether the chain runs toward larger or smaller numbers. The first
  // joint's number serves for nothing else, so it need only lie on the right side of the second.
  const up = chain.length > 1 && chain[1][1] > chain[0][1];
  let weights: Weights = [[bone(chain[0][0]), 1]];
  for (const [joint, from] of chain.slice(1)) {
    const beyond = up ? along - from : from - along;
    const t = Math.min(1, Math.max(0, 0.5 + beyond / (2 * BLEND)));
    weights = [...weights.map(([b, w]) => [b, w * (1 - t)] as const), [bone(joint), t]];
  }
  return weights;
}

/**
 * Rings lie flat, with `ru` along x and `rv` along z, and are weighted by height alone: the places
 * in `chain` must be heights too.
 */
function upright(mesh: MeshBuilder, rows: Rows, x: number, chain: Chain, caps: [boolean, boolean]): void {
  const rings = finer(
    rows.map((row) => [...row]),
    0.025,
  ).map(([y, ru, rv, z]) => ({ c: [x, y, z] as Vec3, u: [1, 0, 0] as Vec3, v: [0, 0, 1] as Vec3, ru, rv }));
  mesh.tube(
    rings,
    AROUND,
    ...caps,
    ([, y]) => carried(chain, y),
    () => FLAT,
  );
}

/** Along an arm that is held out: the rows' first number is the distance from the middle. */
function sideways(mesh: MeshBuilder, rows: Rows, sign: number, chain: Chain, caps: [boolean, boolean]): void {
  // Both arms take the left one's height; `sign` only mirrors the rings' middles.
  const [, y] = at('leftUpperArm');
  const rings = finer(
    rows.map((row) => [...row]),
    0.025,
  ).map(([x, ru, rv, z]) => ({
    c: [sign * x, y, z] as Vec3,
    u: [0, 1, 0] as Vec3,
    v: [0, 0, 1] as Vec3,
    ru,
    rv,
  }));
  // The distance from the middle, not x, picks the weights, so one set of positive places does for
  // both arms. `ARM` tells `finished` to count the stripes along x.
  mesh.tube(
    rings,
    AROUND,
    ...caps,
    ([x]) => carried(chain, Math.abs(x)),
    () => ARM,
  );
}

/**
 * The places come from the left joints for either side, because `sideways` measures without sign.
 * This needs the left arm at positive x.
 */
const arm = (side: string): Chain => [
  [`${side}Shoulder`, 0],
  [`${side}UpperArm`, at('leftUpperArm')[0]],
  [`${side}LowerArm`, at('leftLowerArm')[0]],
  [`${side}Hand`, at('leftHand')[0]],
  [`${side}MiddleProximal`, at('leftMiddleProximal')[0]],
];
/**
 * The hips' 1 lies above `HIPS`, which makes `carried` read the chain downward. A number below
 * `HIPS` would reverse every blend in the leg.
 */
const leg = (side: string): Chain => [
  ['hips', 1],
  [`${side}UpperLeg`, HIPS],
  [`${side}LowerLeg`, at('leftLowerLeg')[1]],
  [`${side}Foot`, at('leftFoot')[1]],
];
/**
 * Shared by the bare neck and the clothes, so that both bend at the same heights.
 */
const TRUNK: Chain = [
  ['hips', 0],
  ['spine', at('spine')[1]],
  ['chest', at('chest')[1]],
  ['neck', at('neck')[1]],
  ['head', at('head')[1]],
];

// ---- skin

const HEAD: Rows = [
  [1.345, 0.028, 0.03, 0.045],
  [1.36, 0.05, 0.062, 0.025],
  [1.39, 0.071, 0.085, 0.012],
  [1.43, 0.083, 0.098, 0.004],
  [1.47, 0.086, 0.102, 0],
  [1.51, 0.08, 0.096, -0.003],
  [1.545, 0.058, 0.07, -0.005],
  [1.558, 0.03, 0.036, -0.005],
];

export function skin(): BufferGeometry {
  const mesh = new MeshBuilder();
  const neck: Rows = [
    [1.2, 0.055, 0.05, -0.008],
    [1.27, 0.041, 0.042, -0.008],
    [1.37, 0.041, 0.044, -0.002],
  ];
  // Both ends can stay open: the lower lies inside the trunk of the clothes, which reaches up to
  // 1.275, and the upper inside the head, which begins at 1.345.
  upright(mesh, neck, 0, TRUNK, [false, false]);
  upright(mesh, HEAD, 0, [['head', 0]], [true, true]);
  mesh.ellipsoid([0, 1.42, 0.106], [0.008, 0.014, 0.012], 10, 6, bone('head'), FLAT);
  for (const side of SIDES) {
    // Left is at positive x throughout.
    const sign = side === 'left' ? 1 : -1;
    mesh.ellipsoid([0.088 * sign, 1.435, 0], [0.009, 0.022, 0.014], 10, 6, bone('head'), FLAT);
    const forearm: Rows = [
      [0.33, 0.036, 0.036, -0.01],
      [0.4, 0.035, 0.034, -0.01],
      [0.56, 0.022, 0.024, -0.01],
      [0.6, 0.018, 0.034, -0.008],
      [0.65, 0.016, 0.038, -0.008],
      [0.7, 0.012, 0.034, -0.01],
      [0.745, 0.008, 0.022, -0.012],
    ];
    // Skin begins at 0.33 and the sleeve ends at 0.4, so 7 cm of arm run on inside the cloth, 6 mm
    // narrower at the cuff. Shortening either may open a gap there.
    sideways(mesh, forearm, sign, arm(side), [false, true]);
    mesh.ellipsoid(
      [0.635 * sign, 1.23, 0.036],
      [0.036, 0.011, 0.012],
      10,
      6,
      bone(`${side}ThumbProximal`),
      FLAT,
    );
  }
  return finished(mesh);
}

// ---- clothes

export function clothes(): BufferGeometry {
  const mesh = new MeshBuilder();
  const trunk: Rows = [
    [0.77, 0.145, 0.09, 0],
    [0.84, 0.145, 0.098, -0.002],
    [0.93, 0.12, 0.084, 0],
    [0.99, 0.11, 0.08, 0.002],
    [1.08, 0.124, 0.09, 0.004],
    [1.17, 0.138, 0.092, 0],
    [1.235, 0.125, 0.068, -0.008],
    [1.262, 0.07, 0.052, -0.01],
    [1.275, 0.046, 0.046, -0.008],
  ];
  // Without the last joint of the chain, the collar follows the neck but not the head when it
  // turns.
  upright(mesh, trunk, 0, TRUNK.slice(0, 4), [false, false]);
  for (const side of SIDES) {
    const sign = side === 'left' ? 1 : -1;
    const sleeve: Rows = [
      [0.1, 0.044, 0.05, -0.01],
      [0.14, 0.05, 0.05, -0.01],
      [0.25, 0.042, 0.042, -0.01],
      [0.4, 0.041, 0.041, -0.01],
    ];
    sideways(mesh, sleeve, sign, arm(side), [true, false]);
    const trousers: Rows = [
      [0.06, 0.043, 0.046, -0.008],
      [0.25, 0.05, 0.054, -0.008],
      [0.43, 0.054, 0.056, 0],
      [0.62, 0.068, 0.074, 0],
      [0.8, 0.074, 0.088, 0],
      [0.84, 0.066, 0.08, 0],
    ];
    // The legs reach up to 0.84 and the trunk down to 0.77; this overlap covers the open ends of
    // both.
    upright(mesh, trousers, 0.075 * sign, leg(side), [false, false]);
  }
  return finished(mesh);
}

export function shoes(): BufferGeometry {
  const mesh = new MeshBuilder();
  for (const side of SIDES) {
    const [x] = at(`${side}Foot`);
    // These rows run from heel to toe along z, and their last number is the height of the middle.
    // It exceeds the upright radius by 2 mm in each row, as in 0.036 - 0.034, which keeps the sole
    // level; change the two together.
    const rings = finer(
      [
        [-0.06, 0.026, 0.034, 0.036],
        [-0.03, 0.037, 0.044, 0.046],
        [0.03, 0.04, 0.04, 0.042],
        [0.1, 0.044, 0.03, 0.032],
        [0.15, 0.03, 0.02, 0.022],
      ],
      0.02,
    ).map(([z, ru, rv, y]) => ({ c: [x, y, z] as Vec3, u: [1, 0, 0] as Vec3, v: [0, 1, 0] as Vec3, ru, rv }));
    // The foot's -1 lies behind the heel, so the chain runs forward and the toes take over at
    // their own z.
    const chain: Chain = [
      [`${side}Foot`, -1],
      [`${side}Toes`, at(`${side}Toes`)[2]],
    ];
    mesh.tube(
      rings,
      AROUND,
      true,
      true,
      ([, , z]) => carried(chain, z),
      () => FLAT,
    );
  }
  return finished(mesh);
}

// ---- hair

const WIDTH = 0.031; // m, half a lock

/** A cap, and flat locks that hang from it. */
export function hair(): BufferGeometry {
  const mesh = new MeshBuilder();
  // Taken from the head's own rings, 9 mm wider, so the cap follows when `HEAD` changes. The rows
  // around it are fixed: rings of the head must stay between 1.478 and 1.57 to keep the heights in
  // order.
  const cap = HEAD.filter(([y]) => y >= 1.5).map(
    ([y, rx, rz, z]) => [y, rx + 0.009, rz + 0.009, z - 0.002] as const,
  );
  const rows: Rows = [[1.478, 0.093, 0.109, -0.004], ...cap, [1.57, 0.02, 0.024, -0.007]];
  upright(mesh, rows, 0, [['head', 0]], [false, true]);
  for (const { angle, joints } of HAIR) {
    const top = joints[0].at[1] + 0.035;
    const end = joints.at(-1)?.at[1] ?? 0;
    // The last joint only marks where the lock ends and carries nothing. The head's 2 lies above
    // all others, so the chain runs downward. Inside this callback `at` is the joint's place, not
    // the function above.
    const chain: Chain = [['head', 2], ...joints.slice(0, -1).map(({ name, at }) => [name, at[1]] as const)];
    const steps = 14;
    // The cap and earlier locks are already in the mesh, so the triangles below must count from
    // here.
    const first = mesh.nv;
    for (let i = 0; i <= steps; i++) {
      const y = top + (end - top) * (i / steps);
      const middle = lockAt(angle, y);
      // The cube keeps the lock wide for long and narrows it late: 91 % of the width is left
      // halfway down, 25 % at the tip.
      const half = WIDTH * (1 - 0.75 * (i / steps) ** 3);
      for (const s of [-1, 0, 1]) {
        // Only the middle one of three corners stands out, by 4 mm at right angles to the lock's
        // width, which gives the flat strip a slight ridge.
        const bulge = 0.004 * (1 - s * s);
        mesh.vert(
          [
            middle[0] + s * half * Math.cos(angle) + bulge * Math.sin(angle),
            y,
            middle[2] + s * half * Math.sin(angle) - bulge * Math.cos(angle),
          ],
          carried(chain, y),
          FLAT,
        );
      }
    }
    for (let i = 0; i < steps; i++) {
      for (const k of [0, 1]) {
        // Corner a + 3 lies straight below a. The triangles are wound to face the way the ridge
        // stands out, and there are none for the back.
        const a = first + 3 * i + k;
        mesh.index.push(a, a + 1, a + 3, a + 1, a + 4, a + 3);
      }
    }
  }
  return finished(mesh);
}

// ---- face

/** Names of the expressions in the order of the face's morph targets. */
export const EXPRESSIONS = ['blink', 'aa', 'sad', 'angry', 'surprised'] as const;

/**
 * Middles on the left side or the centre line; `put` mirrors them with `sign`.
 */
const EYE: Vec3 = [0.034, 1.437, 0.092];
const MOUTH: Vec3 = [0, 1.383, 0.0915];
const BROW: Vec3 = [0.034, 1.468, 0.0985];

type Part = 'eye' | 'mouth' | 'brow';

/** Where a corner of that part goes, from the part's middle, on the left side of the face. */
const MOVES: Record<(typeof EXPRESSIONS)[number], (part: Part, from: Vec3) => Vec3> = {
  // Takes away nine tenths of each corner's height, so an eye of 19 mm half height closes to 1.9
  // mm.
  blink: (part, [, y]) => (part === 'eye' ? [0, -0.9 * y, 0] : [0, 0, 0]),
  // Adding 4 y makes the mouth five times as high, from 2.8 to 14 mm on either side of its middle,
  // which itself sinks by 6 mm.
  aa: (part, [, y]) => (part === 'mouth' ? [0, 4 * y - 0.006, 0.005] : [0, 0, 0]),
  // x grows toward the temple: the outer end of the brow, 20 mm out, sinks by 8 mm and the inner
  // end rises as much. Anger tilts it the other way and lowers the whole by 4 mm.
  sad: (part, [x]) => (part === 'brow' ? [0, -0.4 * x, 0] : [0, 0, 0]),
  angry: (part, [x]) => (part === 'brow' ? [0, 0.4 * x - 0.004, 0] : [0, 0, 0]),
  surprised: (part, [, y]) =>
    part === 'brow' ? [0, 0.014, 0] : part === 'eye' ? [0, 0.25 * y, 0] : [0, 0, 0],
};

export function face(): BufferGeometry {
  const mesh = new MeshBuilder();
  // One flat list for each expression, with three numbers for every vertex in the mesh's order.
  // Parts that stay still must push zeros too, or all later vertices would get their neighbours'
  // moves.
  const ways = EXPRESSIONS.map((): number[] => []);
  const put = (part: Part, middle: Vec3, r: Vec3, sign: number) => {
    const c: Vec3 = [sign * middle[0], middle[1], middle[2]];
    const first = mesh.nv;
    mesh.ellipsoid(c, r, 16, 8, bone('head'), FLAT);
    for (let v = first; v < mesh.nv; v++) {
      const [x, y, z] = mesh.pv(v);
      // Mirrored onto the left side here and back again when pushed, so `MOVES` describes one side
      // only.
      const from: Vec3 = [(x - c[0]) * sign, y - c[1], z - c[2]];
      for (const [k, name] of EXPRESSIONS.entries()) {
        const [dx, dy, dz] = MOVES[name](part, from);
        ways[k].push(sign * dx, dy, dz);
      }
    }
  };
  for (const sign of [1, -1]) {
    put('eye', EYE, [0.016, 0.019, 0.008], sign);
    put('brow', BROW, [0.02, 0.0032, 0.005], sign);
  }
  put('mouth', MOUTH, [0.017, 0.0028, 0.008], 1);
  const shape = finished(mesh);
  shape.morphAttributes.position = ways.map((way) => new BufferAttribute(new Float32Array(way), 3));
  return shape;
}

// ---- glasses

/** From the middle of the head's joint: they hang there as they are. */
export function glasses(): BufferGeometry {
  const joint = at('head');
  const wire = 0.0016;
  const rim = (x: number) => new TorusGeometry(0.024, wire, 6, 24).translate(x, 0, 0);
  // A cylinder is made along y and turned once, so the two ends must lie on a line along x or
  // along z; a slanted bar would come out wrong.
  const bar = (from: Vec3, to: Vec3) => {
    const [x, y, z] = lerp3(from, to, 0.5);
    const length = Math.hypot(to[0] - from[0], to[1] - from[1], to[2] - from[2]);
    const along = from[2] === to[2] ? 'rotateZ' : 'rotateX';
    return new CylinderGeometry(wire, wire, length, 6)[along](Math.PI / 2).translate(x, y, z);
  };
  // Rims of radius 0.024 around 0.034 have their edges at 0.010 and 0.058, just where the bridge
  // and the side pieces begin. A change to `EYE` or the radius has to be carried over to those
  // numbers.
  const parts = [
    rim(EYE[0]),
    rim(-EYE[0]),
    bar([-0.01, 0, 0], [0.01, 0, 0]),
    ...[1, -1].flatMap((s) => [
      bar([0.058 * s, 0, 0], [0.093 * s, 0, 0]),
      bar([0.093 * s, 0, 0], [0.093 * s, 0, -0.12]),
    ]),
  ];
  // Built around the point between the eyes, then moved to eye height and 14 mm before the front
  // of the eyes, all counted from the head joint.
  return mergeGeometries(parts).translate(-joint[0], EYE[1] - joint[1], 0.114 - joint[2]);
}

// ---- what all have

/** With the coordinates of its picture: one stripe runs round trunk, arm or leg every few centimetres. */
function finished(mesh: MeshBuilder): BufferGeometry {
  const { geometry, regionArr } = mesh.finish();
  const { position } = geometry.attributes;
  const uv = new Float32Array(2 * position.count);
  for (let v = 0; v < position.count; v++) {
    uv[2 * v] = 0.5;
    // The coordinate grows by 1 in 12.5 cm. Arms are held out, so height would hardly change along
    // them; there the distance from the middle counts instead.
    uv[2 * v + 1] = 8 * (regionArr[v] === ARM ? Math.abs(position.getX(v)) : position.getY(v));
  }
  geometry.setAttribute('uv', new BufferAttribute(uv, 2));
  // The regions have done their work in the loop above, which reads them from `regionArr`.
  geometry.deleteAttribute('aReg');
  geometry.deleteAttribute('aCut');
  return geometry;
}
