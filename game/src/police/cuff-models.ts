// cuff-models.ts: handcuffs and ankle straps as one sees them: a ring round each limb, fitted to that person, and what
// joins the two.

import {
  BoxGeometry,
  type BufferGeometry,
  Group,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  SkinnedMesh,
  TorusGeometry,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { wornMesh } from '../body/design/worn-mesh';
import type { Human } from '../body/human/human';
import type { SkinBone } from '../body/shape/body-def';
import type { MeshBody } from '../body/shape/mesh-body';
import { B } from '../body/skeleton/bones';
import { P, REST } from '../body/skeleton/particles';
import { approach, wrapPi } from '../core/maths';
import { type Fit, fitRing, type Ring } from '../factions/ring';
import type { Game } from '../game';

export interface CuffSet {
  readonly strap: boolean;
  readonly rings: readonly SkinnedMesh[]; // left, right
  readonly fits: readonly Fit[];
  readonly chain: Object3D; // or the band between two ankles
  readonly turn: [left: number, right: number]; // rad that each ring has turned round its limb
}

const STEEL = new MeshStandardMaterial({ color: 0xa4a9ae, metalness: 0.85, roughness: 0.32 });
const STEEL_D = new MeshStandardMaterial({ color: 0x6d7378, metalness: 0.8, roughness: 0.4 });
const NYLON = new MeshStandardMaterial({ color: 0x1b1c1f, metalness: 0, roughness: 0.85 });
const BUCKLE = new MeshStandardMaterial({ color: 0x3a3d42, metalness: 0.4, roughness: 0.5 });

// ---- rings

/** A flat bar, loose on the wrist. */
const CUFF = {
  ...{ at: 0.86, least: 0.026, most: 0.07, slab: 0.014, gap: 0.004 },
  profile: [
    [0, -0.0045],
    [0.003, -0.0048],
    [0.004, -0.0025],
    [0.004, 0.0025],
    [0.003, 0.0048],
    [0, 0.0045],
  ],
} as const;

/** Pulled tight above the ankle. */
const LOOP = {
  ...{ at: 0.84, least: 0.038, most: 0.09, slab: 0.02, gap: 0.002 },
  profile: [
    [0, -0.013],
    [0.002, -0.0132],
    [0.0025, -0.011],
    [0.0025, 0.011],
    [0.002, 0.0132],
    [0, 0.013],
  ],
} as const;

const LOCKS = [Math.PI, 0] as const; // rad: at rest they face each other

const wrist = (s: 0 | 1): Ring => ({
  ...CUFF,
  ...{ rest: REST, from: P.ELB_L + s, to: P.WRI_L + s, lock: LOCKS[s] },
  ...(s === 0
    ? { bone: B.FORE2_L, on: new Set([B.FORE1_L, B.FORE2_L, B.HAND_L]) }
    : { bone: B.FORE2_R, on: new Set([B.FORE1_R, B.FORE2_R, B.HAND_R]) }),
});

const ankle = (s: 0 | 1): Ring => ({
  ...LOOP,
  ...{ rest: REST, from: P.KNEE_L + s, to: P.ANK_L + s, lock: LOCKS[s] },
  ...(s === 0
    ? { bone: B.SHIN2_L, on: new Set([B.SHIN1_L, B.SHIN2_L, B.FOOT_L]) }
    : { bone: B.SHIN2_R, on: new Set([B.SHIN1_R, B.SHIN2_R, B.FOOT_R]) }),
});

const FOREARMS = [B.FORE2_L, B.FORE2_R] as const;
const SHINS = [B.SHIN2_L, B.SHIN2_R] as const;

const known = [new WeakMap<MeshBody, Fit[]>(), new WeakMap<MeshBody, Fit[]>()];

/** Measured once for everybody of that build: it takes up to 8 ms. */
function fitsOf(body: MeshBody, strap: boolean): readonly Fit[] {
  const before = known[Number(strap)].get(body);
  if (before) return before;
  const fits = ([0, 1] as const).map((s) => fitRing(body, (strap ? ankle : wrist)(s)));
  known[Number(strap)].set(body, fits);
  return fits;
}

// ---- what joins them

const CHAIN_L = 0.048; // m

let chainShape: BufferGeometry | null = null;
let bandShape: BufferGeometry | null = null;
let buckleShape: BufferGeometry | null = null;

/** Three links along X, each a quarter turn from the next. */
function links(): BufferGeometry {
  const link = (i: number) =>
    new TorusGeometry(0.0055, 0.0016, 5, 10)
      .scale(1.35, 1, 1)
      .rotateX(i === 0 ? Math.PI / 2 : 0)
      .translate(0.016 * i, 0, 0);
  return mergeGeometries([-1, 0, 1].map(link));
}

function chain(): Mesh {
  chainShape ??= links();
  const mesh = new Mesh(chainShape, STEEL_D);
  mesh.receiveShadow = true;
  return mesh;
}

/** One metre of it along X, with a buckle at each end. */
function band(): Group {
  bandShape ??= new BoxGeometry(1, 0.022, 0.003);
  buckleShape ??= new BoxGeometry(0.02, 0.03, 0.008);
  const group = new Group();
  group.add(new Mesh(bandShape, NYLON), new Mesh(buckleShape, BUCKLE), new Mesh(buckleShape, BUCKLE));
  for (const part of group.children) part.receiveShadow = true;
  return group;
}

// ---- on a person

const SETTLED = 1; // s: the rings have turned by then

export const addCuffMeshes = (h: Human): void => add(h, false);
export const addStrapMeshes = (h: Human): void => add(h, true);

/** One of each thing, never to be seen: the shaders are made ready with them. */
export function cuffSamples({ def, mesh: { skeleton }, game }: Human): Object3D[] {
  reflect(game);
  const [{ shape }] = fitsOf(def.BODY, false);
  const rings = [STEEL, NYLON].map((look) => {
    const ring = new SkinnedMesh(shape, look);
    ring.bind(skeleton, new Matrix4());
    ring.receiveShadow = true;
    return ring;
  });
  return [...rings, chain(), band()];
}

function reflect({ blood }: Game): void {
  for (const steel of [STEEL, STEEL_D]) steel.envMap = blood.surf.envRT?.texture ?? null;
}

function add(h: Human, strap: boolean): void {
  if (h._cuffs) return;
  const { def, world, game } = h;
  reflect(game);
  const fits = fitsOf(def.BODY, strap);
  const rings = fits.map(({ shape }) => {
    const ring = wornMesh(h, shape.clone(), strap ? NYLON : STEEL);
    ring.castShadow = false;
    return ring;
  });
  const between = strap ? band() : chain();
  between.matrixAutoUpdate = false;
  between.visible = !game.xray?.enabled;
  world.scene.add(between);
  h._cuffs = { strap, rings, fits, chain: between, turn: [0, 0] };
  layChain(h, SETTLED);
}

// ---- once a frame

const LINK = 0.008; // m from a ring's inside, within its lock
const TURNS = 14; // 1/s: a ring follows the chain round the limb
const APART = 0.2; // of the way between the rings that must lie across the limb to turn it

const bind = new Matrix4();
const rest = new Matrix4();
const ends = [new Vector3(), new Vector3()];
const way = new Vector3();
const side = new Vector3();
const up = new Vector3();

/** As the body is drawn in this frame: the rings' locks face each other, and the chain runs from lock to lock. */
export function layChain(h: Human, dt: number): void {
  const set = h._cuffs;
  if (!set) return;
  const { detached } = h.rag;
  const end = set.strap ? P.ANK_L : P.WRI_L;
  if (detached[end] !== detached[end + 1]) {
    set.chain.removeFromParent(); // it came off with the limb
    return;
  }
  const on = set.strap ? SHINS : FOREARMS;
  for (const s of [0, 1]) ends[s].copy(set.fits[s].centre).applyMatrix4(drawnAt(h, on[s]));
  way.subVectors(ends[1], ends[0]).normalize();
  for (const s of [0, 1]) {
    const place = drawnAt(h, on[s]);
    turnRing(set, s, side.copy(way).multiplyScalar(s === 0 ? 1 : -1), place, approach(TURNS, dt));
    lockOf(set, s, ends[s]).applyMatrix4(place);
  }
  join(set.chain, set.strap, up.copy(set.fits[1].axis).transformDirection(drawnAt(h, on[1])));
}

const drawnAt = ({ mesh: { skeleton } }: Human, b: SkinBone): Matrix4 =>
  skeleton.place(b, bind).multiply(skeleton.boneInverses[b]);

/** Until its lock faces along `toOther`. */
function turnRing(
  { fits, rings, turn }: CuffSet,
  s: number,
  toOther: Vector3,
  place: Matrix4,
  k: number,
): void {
  const { centre, axis, zero } = fits[s];
  toOther.transformDirection(rest.copy(place).invert());
  const across = up.crossVectors(axis, zero);
  const [x, y] = [toOther.dot(zero), toOther.dot(across)];
  if (Math.hypot(x, y) < APART) return;
  turn[s] += k * wrapPi(Math.atan2(y, x) - LOCKS[s] - turn[s]);
  rings[s].bindMatrix.makeRotationAxis(axis, turn[s]);
  rings[s].bindMatrix.setPosition(up.copy(centre).applyMatrix4(rings[s].bindMatrix).sub(centre).negate());
}

/** In the rest pose. */
function lockOf({ fits, turn }: CuffSet, s: number, out: Vector3): Vector3 {
  const { centre, axis, zero, inner } = fits[s];
  return out
    .copy(zero)
    .applyAxisAngle(axis, LOCKS[s] + turn[s])
    .multiplyScalar(inner + LINK)
    .add(centre);
}

/** Between `ends`; the flat side of a band lies along the limbs, which run along `limb`. */
function join(chain: Object3D, strap: boolean, limb: Vector3): void {
  way.subVectors(ends[1], ends[0]);
  const long = Math.max(strap ? 0.01 : 0.012, way.length());
  way.normalize();
  side.crossVectors(way, limb).normalize();
  limb.crossVectors(side, way);
  chain.matrix.makeBasis(way, limb, side).setPosition(up.addVectors(ends[0], ends[1]).multiplyScalar(0.5));
  if (strap) stretch(chain, long);
  else chain.matrix.scale(way.set(long / CHAIN_L, 1, 1));
  chain.matrixWorldNeedsUpdate = true;
}

/** The buckles stay as they are. */
function stretch({ children: [belt, ...buckles] }: Object3D, long: number): void {
  belt.scale.x = long;
  for (const [i, buckle] of buckles.entries()) buckle.position.x = (i - 0.5) * long;
}
