// build-gun.ts: a gun out of its model file: one mesh for each block and kind of material, in the frame of all held
// guns. What is which part, and where one aims, stands in GLB_GUNS.

import {
  Box3,
  BufferAttribute,
  type BufferGeometry,
  Color,
  Matrix4,
  Mesh,
  type Object3D,
  Vector3,
} from 'three';
import { RED_DOT, reticleMaterial } from '../attachments/parts/reticle';
import { boxOf, type Chunk, flatten, makeGeometry, topCentre } from '../baked-geometry';
import { sharedMat } from './gun-materials';
import {
  GLB_GUNS,
  type GlbGunId,
  type GlbGunSpec,
  type GlbPart,
  type Kind,
  type Reference,
} from './gun-models';
import { GunModel, type GunModelData, type MovingParts, type PartRange } from './model-data';

const UNLISTED: GlbPart = [0x303236, 'metal'];
/** What shows where hands and tables have rubbed the finish off. */
const BARE: Partial<Record<Kind, Color>> = { metal: new Color(0x8b8f94), wood: new Color(0xa8693c) };
const AHEAD = 0.3; // m between the two points of a sight line that has only a lens
const DOT_ORDER = 2; // its lens is drawn after the gun

/** Every call makes geometries of its own, so that one gun can be painted alone. The file is only read. */
export function buildGlbGun(id: GlbGunId, gltfScene: Object3D): GunModel {
  const spec: GlbGunSpec = GLB_GUNS[id];
  const meshes = placedMeshes(gltfScene);
  const toGun = gunFrame(meshes, spec.length);
  const parts = meshes.map((mesh) => bakePart(mesh, toGun, spec));
  const boxes = Object.fromEntries(parts.map(({ name, chunk }) => [name, boxAround(chunk.position)]));
  const points = spec.points && markedPoints(gltfScene, toGun, spec.points);
  const ranges: Record<string, PartRange> = {};
  const gun = new GunModel(id, { ...places(spec, boxes, points), glb: true, points, ranges, boxes });
  for (const bucket of buckets(parts)) {
    const mesh = makeMesh(bucket, gun.userData);
    listRanges(bucket, mesh, ranges);
    gun.add(mesh);
  }
  return gun;
}

interface PlacedMesh {
  name: string;
  geometry: BufferGeometry;
  toRoot: Matrix4;
}

function placedMeshes(root: Object3D): PlacedMesh[] {
  root.updateWorldMatrix(true, true);
  const inverse = root.matrixWorld.clone().invert();
  const found: PlacedMesh[] = [];
  root.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const toRoot = new Matrix4().multiplyMatrices(inverse, node.matrixWorld);
    found.push({ name: node.name, geometry: node.geometry, toRoot });
  });
  return found;
}

/** From the file, whose barrel lies along +X, to the gun, in its true length and with the muzzle towards -Z. */
function gunFrame(meshes: readonly PlacedMesh[], length: number): Matrix4 {
  const whole = new Box3();
  for (const { geometry, toRoot } of meshes) whole.union(boxOf(geometry, toRoot));
  const scale = length / (whole.max.x - whole.min.x);
  return new Matrix4().makeRotationY(Math.PI / 2).multiply(new Matrix4().makeScale(scale, scale, scale));
}

interface BakedPart {
  name: string;
  kind: Kind;
  block: keyof MovingParts | undefined;
  chunk: Chunk;
  lit: boolean; // it has normals
}

function bakePart({ name, geometry, toRoot }: PlacedMesh, toGun: Matrix4, { parts }: GlbGunSpec): BakedPart {
  const [color, kind, block] = parts[name] ?? UNLISTED;
  const matrix = new Matrix4().multiplyMatrices(toGun, toRoot);
  const finish = new Color(color);
  const bare = BARE[kind];
  const chunk = flatten(geometry, matrix, finish, bare && bare.g > finish.g ? bare : finish);
  return { name, kind, block, chunk, lit: geometry.hasAttribute('normal') };
}

function boxAround(position: ArrayLike<number>): Box3 {
  return new Box3().setFromArray(position);
}

/** Parts that share block and kind, in the order of the file. */
function buckets(parts: readonly BakedPart[]): BakedPart[][] {
  const found = new Map<string, BakedPart[]>();
  for (const part of parts) {
    const key = `${part.block} ${part.kind}`;
    found.set(key, [...(found.get(key) ?? []), part]);
  }
  return [...found.values()];
}

/** A block is entered in the gun's record; its mesh turns about the middle of its box. */
function makeMesh(parts: readonly BakedPart[], data: GunModelData): Mesh {
  const [{ block, kind }] = parts;
  const geometry = merge(parts);
  if (block === undefined) return new Mesh(geometry, sharedMat(kind));
  if (block !== 'dot') {
    const mesh = centred(new Mesh(geometry, sharedMat(kind)));
    data[block] = mesh;
    return mesh;
  }
  data.dot = centred(new Mesh(geometry, reticleMaterial(RED_DOT)));
  data.dot.renderOrder = DOT_ORDER;
  return data.dot;
}

function centred<M extends Mesh>(mesh: M): M {
  const box = boxAround(mesh.geometry.getAttribute('position').array);
  const home = box.getCenter(new Vector3());
  mesh.geometry.translate(-home.x, -home.y, -home.z);
  mesh.geometry.computeBoundingSphere();
  mesh.position.copy(home);
  mesh.userData = { home, r: (box.max.y - box.min.y) / 2 };
  return mesh;
}

function merge(parts: readonly BakedPart[]): BufferGeometry {
  const geometry = makeGeometry(parts.map(({ chunk }) => chunk));
  const wood = new Float32Array(geometry.getAttribute('position').count);
  let start = 0;
  for (const { kind, chunk } of parts) {
    const end = start + chunk.position.length / 3;
    if (kind === 'wood') wood.fill(1, start, end);
    start = end;
  }
  geometry.setAttribute('aWood', new BufferAttribute(wood, 1));
  if (!parts.every(({ lit }) => lit)) geometry.computeVertexNormals();
  return geometry;
}

function listRanges(parts: readonly BakedPart[], mesh: Mesh, ranges: Record<string, PartRange>): void {
  let start = 0;
  for (const { name, chunk } of parts) {
    const count = chunk.position.length / 3;
    ranges[name] = { mesh, start, count };
    start += count;
  }
}

function markedPoints(root: Object3D, toGun: Matrix4, names: readonly string[]): Record<string, Vector3> {
  const points: Record<string, Vector3> = {};
  root.traverse((node) => {
    if (!names.includes(node.name)) return;
    points[node.name] = root.worldToLocal(node.getWorldPosition(new Vector3())).applyMatrix4(toGun);
  });
  return points;
}

/** Where one aims, fires and mounts. */
function places(
  spec: GlbGunSpec,
  boxes: Readonly<Record<string, Box3>>,
  points: Readonly<Record<string, Vector3>> | undefined,
): GunModelData {
  const find = (reference: Reference | null) => (reference ? placeOf(reference, boxes, points) : null);
  const { optLift, aimBack, hip, handgun } = spec;
  const sightRear = find(spec.sightRear);
  return {
    muzzle: find(spec.muzzle) ?? new Vector3(0, 0, -0.7 * spec.length),
    sightRear,
    sightFront: find(spec.sightFront) ?? sightRear?.clone().setZ(sightRear.z - AHEAD) ?? null,
    optSlot: spec.optSlot && find(spec.optSlot),
    underPt: spec.under && find(spec.under),
    sidePt: spec.side && find(spec.side),
    optLift,
    aimBack,
    hip,
    handgun,
  };
}

function placeOf(
  reference: Reference,
  boxes: Readonly<Record<string, Box3>>,
  points: Readonly<Record<string, Vector3>> = {},
): Vector3 | null {
  if ('point' in reference) return points[reference.point]?.clone() ?? null;
  const box = boxes[reference.part];
  if (!box) return null;
  if (reference.at === 'top') return topCentre(box, new Vector3());
  const centre = box.getCenter(new Vector3());
  return reference.at === 'front' ? centre.setZ(box.min.z) : centre;
}
