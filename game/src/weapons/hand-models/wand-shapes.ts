// wand-shapes.ts: the wand and what hangs on it. Metres; it lies along Z, its tip toward -Z.

import {
  type BufferGeometry,
  CatmullRomCurve3,
  Color,
  CylinderGeometry,
  Group,
  InstancedMesh,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
  TorusGeometry,
  TubeGeometry,
  Vector3,
} from 'three';
import { Kit } from '../../world/kit';

export const H0 = 0.05; // end of the grip
export const H1 = -0.07; // where the shaft begins
export const S1 = -0.26; // and ends
export const RH = 0.0095; // radius of the grip
const RS0 = 0.0065; // of the shaft, there and there
const RS1 = 0.0045;

/** Radius of the shaft at z. */
export const rAt = (z: number): number => RS0 + ((RS1 - RS0) * (z - H1)) / (S1 - H1);

export const PZ = -0.215; // where things hang
export const TIP = S1 - 2.6 * RS1; // front of the white tip

const SH_R = 0.0105; // the padlock's shackle
const SH_T = 0.0022;
const LOCK_YC = -(SH_R - SH_T - rAt(PZ)); // the shaft sits at the top of its arc
const LOCK_TOP = LOCK_YC - 0.011;
const LOCK_H = 0.026;
const LOCK_W = 0.03;
const LOCK_D = 0.013;
export const LOCK_L = LOCK_H / 2 - LOCK_TOP; // from the hanging point to the middle of the body

export const BAND_R = 0.012;
export const BAND_T = 0.0026;
export const BAND_L = BAND_R - BAND_T - rAt(PZ);

export const NL = 5; // links
export const LINK = 0.0135; // between two points of the chain
export const BALL_R = 0.011;
export const RING_R = rAt(PZ) + 0.0036;

export const MOP_Z = S1 - 0.002;
export const MOP_N = 18; // strands
export const MOP_NK = 5; // pieces of each
export const MOP_SEG = 0.018;
export const MOP_T = 0.0024;

const ALONG = Math.PI / 2;
const WOOD = 0x2b211b;
const SILVER = 0xb9bcbf;
const IRON = 0x3a3c3f;
const BRASS = 0xb48a3c;

/** Without its tip, in whose place the mop may come. */
export function wandShaft(): Mesh {
  const kit = new Kit();
  const taper = (front: number, rear: number, z0: number, z1: number, color: number, seg = 18) =>
    kit.cone(front, rear, z0 - z1, color, 0, 0, (z0 + z1) / 2, ALONG, 0, 0, seg);
  const middle = (H0 + H1) / 2;
  taper(RH, 0.9 * RH, H0, middle, WOOD);
  taper(0.92 * RH, RH, middle, H1, WOOD);
  for (const z of [0.02, -0.002, -0.024]) kit.torus(0.98 * RH, 0.0012, WOOD, 0, 0, z, 0, 0, 0, 20);
  taper(1.25 * RS0, 0.95 * RH, H1, H1 - 0.008, SILVER);
  taper(RS1, RS0, H1 - 0.008, S1, 0x1a1817);
  kit.add(new SphereGeometry(1.05 * RH, 16, 10).scale(1, 1, 0.7), SILVER, 0, 0, H0);
  return kit.mesh({ roughness: 0.45, metalness: 0.2, shadow: false });
}

export function whiteTip(): Mesh {
  const paint = new MeshStandardMaterial({
    color: 0xf2f2ee,
    roughness: 0.4,
    metalness: 0,
    emissive: 0xf2f2ee,
    emissiveIntensity: 0.12,
  });
  const tip = new Mesh(new SphereGeometry(1.7 * RS1, 16, 12), paint);
  tip.position.z = S1 - 0.9 * RS1;
  return tip;
}

// ---- what hangs; each from its own origin along -Y, the shaft along X

export function padlock(): Object3D {
  const [steel, bottom] = [0x9ea2a6, LOCK_TOP - LOCK_H];
  const kit = new Kit()
    .add(new TorusGeometry(SH_R, SH_T, 8, 20, Math.PI), steel, 0, LOCK_YC, 0, 0, ALONG, 0)
    .rbox(LOCK_D, LOCK_H, LOCK_W, 0.002, BRASS, 0, LOCK_TOP - LOCK_H / 2, 0)
    .cyl(LOCK_W / 2, LOCK_D, BRASS, 0, bottom, 0, 0, 0, ALONG, 24);
  for (const z of [-SH_R, SH_R]) kit.cyl(SH_T, LOCK_YC - LOCK_TOP, steel, 0, (LOCK_YC + LOCK_TOP) / 2, z);
  for (const x of [-LOCK_D / 2, LOCK_D / 2]) {
    kit.cyl(0.0024, 0.0006, 0x0a0a0a, x, LOCK_TOP - 0.012, 0, 0, 0, ALONG, 12);
    kit.box(0.0006, 0.007, 0.002, 0x0a0a0a, x, LOCK_TOP - 0.0155, 0);
  }
  return kit.mesh({ roughness: 0.35, metalness: 0.7, shadow: false });
}

/** A flat strap of rubber. */
export function bandRing(): Mesh<BufferGeometry, MeshStandardMaterial> {
  const shape = new TorusGeometry(BAND_R, BAND_T, 8, 28).rotateY(ALONG).scale(1.9, 1, 1);
  const ring = new Mesh(shape, new MeshStandardMaterial({ roughness: 0.75, metalness: 0 }));
  ring.position.y = -BAND_L;
  return ring;
}

export interface Chain {
  group: Group;
  ring: Mesh; // round the shaft, in its own XY plane
  links: Mesh[]; // of radius 1
  ball: Mesh;
}

export function chain(): Chain {
  const iron = new MeshStandardMaterial({ color: IRON, roughness: 0.5, metalness: 0.75 });
  const ring = new Mesh(new TorusGeometry(RING_R, 0.0016, 8, 24), iron);
  const link = new TorusGeometry(1, 0.22, 8, 18);
  const links = Array.from({ length: NL }, () => new Mesh(link, iron));
  const ball = new Mesh(new SphereGeometry(BALL_R, 20, 14), iron);
  return { group: new Group().add(ring, ...links, ball), ring, links, ball };
}

// ---- what is fixed on the shaft

const PINK = 0xd99a9a;
const BLOOD = 0x5a0606;
const MOIST = { roughness: 0.35, metalness: 0, shadow: false };

/** Pierced from end to end. */
export function brain(): Object3D {
  const kit = new Kit();
  for (const x of [-0.0108, 0.0108]) kit.add(folded().scale(0.0105, 0.0125, 0.021), PINK, x, -0.004, -0.165);
  kit.add(folded().scale(0.014, 0.0075, 0.009), PINK, 0, -0.013, -0.151);
  return kit.mesh(MOIST);
}

/** Where it is pierced. */
export function brainBlood(): Object3D {
  const kit = new Kit();
  for (const z of [-0.184, -0.146]) kit.torus(rAt(z) + 0.001, 0.0013, BLOOD, 0, 0, z, 0, 0, 0, 18);
  kit.add(new SphereGeometry(0.0016, 10, 8).scale(1, 2.4, 1), BLOOD, 0.002, -0.018, -0.17);
  return kit.mesh(MOIST);
}

/** A sphere of radius 1 with the folds of a brain and a flat bottom. */
function folded(): BufferGeometry {
  const shape = new SphereGeometry(1, 36, 26);
  const { position } = shape.attributes;
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    const gyri = 0.045 * Math.sin(17 * x + 2.2 * Math.sin(9 * z)) * Math.sin(15 * y + 6 * z);
    const k = 1 + gyri + 0.025 * Math.sin(23 * z + 11 * y);
    position.setXYZ(i, k * x, Math.max(-0.55, k * y), k * z);
  }
  shape.computeVertexNormals();
  return shape;
}

const HEMP = 0x8f7a52;
const ROPE = 0.0021; // m, its radius

/** Two layers wound round the shaft, and an end that hangs down. */
export function ropeCoil(): Object3D {
  const helix = (from: number, to: number, turns: number, out: number) => {
    const n = Math.round(14 * turns);
    return Array.from({ length: n + 1 }, (_, i) => {
      const z = from + ((to - from) * i) / n;
      const a = (2 * Math.PI * turns * i) / n;
      const r = rAt(z) + out;
      return new Vector3(r * Math.sin(a), r * Math.cos(a), z);
    });
  };
  const tube = (points: Vector3[]) =>
    new TubeGeometry(new CatmullRomCurve3(points), 3 * points.length, ROPE, 6, false);
  const outer = helix(-0.18, -0.228, 5, 0.0063);
  const end = outer[outer.length - 1];
  const hanging = [
    end,
    new Vector3(0.012, 0.002, -0.23),
    new Vector3(0.012, -0.02, -0.231),
    new Vector3(0.01, -0.045, -0.229),
  ];
  return new Kit()
    .add(tube(helix(-0.172, -0.238, 8.5, 0.0021)), HEMP)
    .add(tube(outer), HEMP)
    .add(tube(hanging), HEMP)
    .add(new SphereGeometry(0.0042, 12, 8), HEMP, 0.01, -0.047, -0.229)
    .mesh({ roughness: 0.95, metalness: 0, shadow: false });
}

export function mopClamp(): Object3D {
  const r = rAt(MOP_Z);
  return new Kit()
    .cone(r + 0.0035, r + 0.001, 0.022, SILVER, 0, 0, MOP_Z + 0.011, ALONG, 0, 0, 20)
    .torus(r + 0.0028, 0.0012, SILVER, 0, 0, MOP_Z, 0, 0, 0, 20)
    .mesh({ roughness: 0.35, metalness: 0.7, shadow: false });
}

/** Pieces of height 1 along Y: each is stretched to its length. */
export function mopStrands(): InstancedMesh {
  const piece = new CylinderGeometry(0.85 * MOP_T, MOP_T, 1, 5, 1, true);
  const yarn = new MeshStandardMaterial({ roughness: 1, metalness: 0 });
  const strands = new InstancedMesh(piece, yarn, MOP_N * MOP_NK);
  const tint = new Color();
  for (let s = 0; s < MOP_N; s++) {
    tint.setHex(0xd9d3c4).multiplyScalar(0.85 + 0.2 * ((0.618 * s) % 1));
    for (let k = 0; k < MOP_NK; k++) strands.setColorAt(MOP_NK * s + k, tint);
  }
  strands.frustumCulled = false;
  return strands;
}
