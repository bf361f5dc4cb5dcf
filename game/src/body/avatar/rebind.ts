// rebind.ts: moves an avatar's skin onto the game's bones. Hair, skirts and whatever else swings keeps its own.

import { Bone, BufferAttribute, type BufferGeometry, Matrix4, Skeleton, SkinnedMesh, Vector3 } from 'three';
import type { SkinBone } from '../shape/body-def';
import { REGION } from '../shape/regions';
import { B } from '../skeleton/bones';
import { limbCode } from '../skin/one-skin';
import { bodyIndex, project, strongest } from './body-surface';
import { meshesOf } from './parse';
import { addShift, farShare, type HumanBone, type Measured } from './stance';
import { regionsOf } from './surface-regions';
import type { AvatarGeometry, VRMSkin } from './vrm-skin';

const SLICE = 256; // vertices between two looks at the clock
const ALONG = 4; // influences of a vertex

/** What carries the vertices of one of the avatar's bones. */
interface Carrier {
  own: number; // place in the new skeleton of a bone that swings, or -1
  human: HumanBone;
}

type Carriers = ReadonlyMap<Bone, Carrier>;

/**
 * The skeleton comes first, as it yields the carriers by which bindGeometry sorts influences. A
 * geometry that several meshes share is bound once, through the skeleton of the first of them: a
 * second pass would take the rewritten positions and indices for the avatar's own.
 */
export async function rebind(skin: VRMSkin, body: Measured): Promise<void> {
  const carriers = makeSkeleton(skin, body);
  drive(skin, body);
  const known = new Map<BufferGeometry, AvatarGeometry>();
  for (const mesh of meshesOf(skin.vrm.scene)) {
    if (!(mesh instanceof SkinnedMesh)) {
      skin.worn.push(mesh);
      continue;
    }
    const geo = known.get(mesh.geometry) ?? (await bindGeometry(skin, mesh, carriers));
    known.set(mesh.geometry, geo);
    geo.meshes.push(mesh);
    skin.meshes.push(mesh);
    // The matrix is given although it is the identity: without one, bind() would work out the
    // skeleton's inverses anew and overwrite those of makeSkeleton.
    mesh.bind(skin.skeleton, new Matrix4());
    mesh.boundingSphere = skin.c.mesh.boundingSphere; // or the renderer works one out from every vertex
  }
  skin.geos = [...known.values()];
}

// ---- bones

function makeSkeleton(skin: VRMSkin, body: Measured): Carriers {
  const { c, vrm } = skin;
  const { NB, REST_INV } = c.def;
  const swings = swinging(skin, body);
  // The game's bones keep their indices, 0 to NB - 1, and the swinging ones follow; `inverses` and
  // `springGB` are filled in the same order.
  const bones = [...c.mesh.skeleton.bones.slice(0, NB), ...swings];
  const inverses = bones.slice(0, NB).map((_, b) => new Matrix4().fromArray(REST_INV, 16 * b));
  const carriers = new Map<Bone, Carrier>();
  for (const [i, bone] of swings.entries()) {
    const human = body.boneOf(bone) ?? body.hips;
    skin.springGB.push(human.near);
    carriers.set(bone, { own: NB + i, human });
    const { x, y, z } = human.shift;
    // bindVertex moves vertices by this same shift, so the inverse has to take it off again: with
    // a shift of 0.1 upwards, a point at 1.5 is written at 1.6 and counts as 1.5 for the bone.
    inverses.push(new Matrix4().makeTranslation(x, y, z).multiply(bone.matrixWorld).invert());
  }
  vrm.scene.traverse((node) => {
    if (node instanceof Bone && !carriers.has(node)) {
      carriers.set(node, { own: -1, human: body.boneOf(node) ?? body.hips });
    }
  });
  skin.skeleton = new Skeleton(bones, inverses);
  return carriers;
}

/** With the ends of their chains, which have no joint. */
function swinging({ vrm }: VRMSkin, body: Measured): Bone[] {
  const joints = [...(vrm.springBoneManager?.joints ?? [])].flatMap(({ bone, child }) => [bone, child]);
  const swings = new Set(joints.filter((node) => node !== null && !body.isHuman(node)));
  const list: Bone[] = [];
  // Parents come before their children here, so a bone added to the set draws in its own children
  // within the same round. The order of the list becomes that of the new indices.
  vrm.scene.traverse((node) => {
    if (!(node instanceof Bone) || body.isHuman(node)) return;
    if (node.parent && swings.has(node.parent)) swings.add(node);
    if (swings.has(node)) list.push(node);
  });
  return list;
}

/** The nodes from which hair and glasses hang. */
function drive(skin: VRMSkin, body: Measured): void {
  const { REST_INV } = skin.c.def;
  skin.vrm.scene.traverse((node) => {
    const human = body.isHuman(node) ? body.boneOf(node) : null;
    if (!human) return;
    const { near: bone, shift, world } = human;
    // A game bone's matrix times K gives the node's: in the rest pose the bone cancels REST_INV,
    // and the node stands where it was measured, moved by the shift.
    const K = new Matrix4().fromArray(REST_INV, 16 * bone);
    K.multiply(new Matrix4().makeTranslation(shift.x, shift.y, shift.z)).multiply(world);
    skin.drive.push({ node, bone, K });
    // Otherwise three.js would compose both matrices anew from the node's own place and its
    // parent. Springs, too, leaves out nodes whose world matrix is not updated by itself.
    node.matrixAutoUpdate = node.matrixWorldAutoUpdate = false;
  });
}

// ---- vertices

async function bindGeometry(skin: VRMSkin, mesh: SkinnedMesh, carriers: Carriers): Promise<AvatarGeometry> {
  const { geometry } = mesh;
  // OldShape reads boneMatrices, which are only as fresh as the last update.
  mesh.skeleton.update();
  const from = new OldShape(mesh, carriers);
  const geo = emptyGeometry(geometry);
  const aReg = regionsOf(mesh);
  const aQuvRest = new Float32Array(3 * geo.n);
  const aQuvLimb = new Float32Array(geo.n);
  const normal = geometry.hasAttribute('normal') ? new Float32Array(3 * geo.n) : null;
  const tangent = geometry.hasAttribute('tangent') ? new Float32Array(4 * geo.n) : null;
  const surface = bodyIndex(skin.c.def);
  const limbs = skin.c.mesh.skeleton.bones.map((_, bone) => limbCode(skin.c.def, bone));

  // Reads go to the old attributes and writes to new arrays, so the mesh keeps its old attributes
  // while the loop yields.
  for (let v = 0; v < geo.n; v++) {
    if (v % SLICE === 0) await skin._yield();
    from.read(v);
    from.turn(geometry.attributes.normal, normal);
    from.turn(geometry.attributes.tangent, tangent);
    bindVertex(from, geo, v);
    // The bone with the largest share decides both the limb and where the vertex is projected; a
    // swinging one is first traced to the game's bone that it hangs on.
    const bone = gameBone(skin, geo.si[4 * v + strongest(geo.sw, v)]);
    aQuvLimb[v] = limbs[bone];
    // `point` is loaded only now, as read() and turn() use it as scratch. Eyes keep their own
    // place, unprojected.
    point.fromArray(geo.pos, 3 * v);
    if (aReg[v] !== REGION.EYES) project(surface, bone, point);
    point.toArray(aQuvRest, 3 * v);
  }
  await bindMorphs(skin, geometry, from);

  const put = (name: string, array: Float32Array | Uint16Array | null, size: number) => {
    if (array) geometry.setAttribute(name, new BufferAttribute(array, size));
  };
  put('position', geo.pos, 3);
  put('normal', normal, 3);
  put('tangent', tangent, 4);
  put('skinIndex', geo.si, ALONG);
  put('skinWeight', geo.sw, ALONG);
  put('aReg', aReg, 1);
  put('aQuvRest', aQuvRest, 3);
  put('aQuvLimb', aQuvLimb, 1);
  put('aQuvPiece', geo.piece, 1);
  geometry.boundingBox = geometry.boundingSphere = null;
  return geo;
}

function emptyGeometry(g: BufferGeometry): AvatarGeometry {
  const n = g.attributes.position.count;
  return {
    g,
    n,
    pos: new Float32Array(3 * n),
    si: new Uint16Array(ALONG * n),
    sw: new Float32Array(ALONG * n),
    piece: new Float32Array(n),
    pieceBits: new Uint16Array(n),
    meshes: [],
  };
}

/** The game's bone that a bone of the new skeleton is or hangs on. */
export function gameBone({ springGB, c }: VRMSkin, index: number): SkinBone {
  // Were NB 50, index 53 would read springGB[3].
  return index < c.def.NB ? index : springGB[index - c.def.NB];
}

/**
 * Scratch for every vertex: no await may come between filling it and reading it, or the binding of
 * another avatar could write over it.
 */
const point = new Vector3();
const shift = new Vector3();

/** Bones that want a share of the vertex, in the order in which they were met. */
const wanted = new Float64Array(2 * ALONG);
const bones = new Uint16Array(2 * ALONG);
let count = 0;

/**
 * Influences that meet on one bone are added up: 0.3 and 0.2 for the same one take a single place
 * with 0.5.
 */
function want(bone: number, weight: number): void {
  if (weight <= 0) return;
  let k = 0;
  while (k < count && bones[k] !== bone) k++;
  if (k === count) {
    bones[count] = bone;
    wanted[count++] = 0;
  }
  wanted[k] += weight;
}

function bindVertex(from: OldShape, { pos, si, sw }: AvatarGeometry, v: number): void {
  const { x, y, z } = from;
  count = 0;
  let sum = 0;
  shift.set(0, 0, 0);
  for (let k = 0; k < ALONG; k++) {
    const w = from.weights[k];
    if (w <= 0) continue;
    const { own, human } = from.carriers[k];
    sum += w;
    if (own >= 0) {
      want(own, w);
      shift.addScaledVector(human.shift, w);
      continue;
    }
    // The weight is split between two game bones: 0.8 with a far share of 0.25 gives 0.6 to the
    // near one and 0.2 to the far one.
    const far = farShare(human, x, y, z);
    want(human.near, w * (1 - far));
    want(human.far, w * far);
    addShift(human, x, y, z, w, shift);
  }
  // The shift was summed by weight, and the division makes it a mean. A vertex without any weight
  // goes to the pelvis, as keepStrongest would otherwise divide by 0.
  if (sum > 0) shift.divideScalar(sum);
  else want(B.PELVIS, 1);
  pos[3 * v] = x + shift.x;
  pos[3 * v + 1] = y + shift.y;
  pos[3 * v + 2] = z + shift.z;
  keepStrongest(si, sw, v);
}

/**
 * Picks the largest share up to four times and sets it to 0, so that it is not found again; of
 * equal shares the bone met first wins. Slots left over keep the zeros of the new arrays.
 */
function keepStrongest(si: Uint16Array, sw: Float32Array, v: number): void {
  let total = 0;
  for (let slot = ALONG * v; slot < ALONG * (v + 1); slot++) {
    let best = 0;
    for (let k = 1; k < count; k++) if (wanted[k] > wanted[best]) best = k;
    if (wanted[best] <= 0) break;
    si[slot] = bones[best];
    sw[slot] = wanted[best];
    total += wanted[best];
    wanted[best] = 0;
  }
  // What dropped bones had is spread over the rest: 0.4, 0.3, 0.15, 0.1 and 0.05 lose the last,
  // the total is 0.95, and 0.4 becomes about 0.421.
  for (let slot = ALONG * v; slot < ALONG * (v + 1); slot++) sw[slot] /= total;
}

// ---- the avatar as its own bones hold it

type Numbers = BufferGeometry['attributes'][string];

/** One vertex at a time, in the stance. */
class OldShape {
  x = 0;
  y = 0;
  z = 0;
  readonly weights = new Float64Array(ALONG);
  readonly carriers: Carrier[] = [];
  private v = 0;
  private readonly m = new Float64Array(12); // its bones' mean matrix: three columns, then the place
  private readonly position: Numbers;
  private readonly skinIndex: Numbers;
  private readonly skinWeight: Numbers;
  private readonly byIndex: Carrier[];
  private readonly boneMatrices: Float32Array;

  constructor({ geometry, skeleton }: SkinnedMesh, carriers: Carriers) {
    const { position, skinIndex, skinWeight } = geometry.attributes;
    this.position = position;
    this.skinIndex = skinIndex;
    this.skinWeight = skinWeight;
    this.boneMatrices = skeleton.boneMatrices ?? new Float32Array(0);
    // Looked up once for each old bone, so that read() finds a carrier by skin index. The map
    // holds bones of the avatar's scene alone, hence the error.
    this.byIndex = skeleton.bones.map((bone) => {
      const carrier = carriers.get(bone);
      if (!carrier) throw new Error('A bone of the avatar lies outside of it');
      return carrier;
    });
  }

  read(v: number): void {
    const { m, boneMatrices, skinIndex, skinWeight } = this;
    this.v = v;
    m.fill(0);
    for (let k = 0; k < ALONG; k++) {
      const w = skinWeight.getComponent(v, k);
      const bone = skinIndex.getComponent(v, k);
      this.weights[k] = w;
      this.carriers[k] = this.byIndex[bone];
      if (w === 0) continue;
      const o = 16 * bone;
      // Matrices are stored by columns, and their fourth row is not needed: column 3, row 1 reads
      // o + 13 and lands in m[10], the y of the place.
      for (let i = 0, col = 0; col < 4; col++) {
        for (let row = 0; row < 3; row++) m[i++] += w * boneMatrices[o + 4 * col + row];
      }
    }
    this.carry(this.position, v);
    this.x = point.x + m[9];
    this.y = point.y + m[10];
    this.z = point.z + m[11];
  }

  /** Writes the vertex's direction in the stance, of length 1; a fourth number stays as it is. */
  turn(from: Numbers | undefined, to: Float32Array | null): void {
    if (!from || !to) return;
    const { v } = this;
    const size = from.itemSize;
    this.carry(from, v);
    point.normalize().toArray(to, size * v);
    if (size === 4) to[4 * v + 3] = from.getW(v);
  }

  /** Where the bones carry a way that begins at the vertex, into `point`. */
  carry(from: Numbers, v: number): void {
    const { m } = this;
    const x = from.getX(v);
    const y = from.getY(v);
    const z = from.getZ(v);
    point.set(m[0] * x + m[3] * y + m[6] * z, m[1] * x + m[4] * y + m[7] * z, m[2] * x + m[5] * y + m[8] * z);
  }
}

/** The ways that expressions move vertices. */
async function bindMorphs(skin: VRMSkin, geometry: BufferGeometry, from: OldShape): Promise<void> {
  const { morphAttributes } = geometry;
  for (const [kind, size] of [
    ['position', 1],
    ['normal', skin.scale],
  ] as const) {
    const targets = morphAttributes[kind];
    if (!targets) continue;
    const moved = targets.map(({ count, name }) => {
      const way = new BufferAttribute(new Float32Array(3 * count), 3);
      way.name = name;
      return way;
    });
    for (let v = 0; v < geometry.attributes.position.count; v++) {
      if (v % (2 * SLICE) === 0) await skin._yield();
      let read = false;
      for (let t = 0; t < targets.length; t++) {
        const target = targets[t];
        // Vertices that a target leaves alone keep the zeros of the new array. read() runs once at
        // most for a vertex, however many targets move it.
        if (target.getX(v) === 0 && target.getY(v) === 0 && target.getZ(v) === 0) continue;
        if (!read) from.read(v);
        read = true;
        from.carry(target, v);
        // Ways are not brought to length 1, so the bones' scale stays in them. That of a normal is
        // divided by skin.scale, because turn() has set the normal itself to length 1.
        point.divideScalar(size).toArray(moved[t].array, 3 * v);
      }
    }
    morphAttributes[kind] = moved;
  }
}
