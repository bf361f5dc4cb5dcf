// look.ts: what is drawn of a map's model: one mesh for each material where the model stands still, and the looks of the
// bodies that move.

import {
  BufferAttribute,
  BufferGeometry,
  FrontSide,
  Group,
  type InterleavedBufferAttribute,
  type Material,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  type Texture,
  Vector3,
} from 'three';
import type { GLTF } from 'three/addons/loaders/GLTFLoader.js';
import type { ContainerSpec } from '../../course';
import { indexOf, merged } from '../../model/merge';
import { nodeName } from '../../model/node-name';
import { shadowMaterial } from '../../surface';
import type { World } from '../../world';
import type { CompiledMap, Movable } from './format';
import { baseName } from './names';
import { applyGlbT } from './placement';
import { frameBox, hasCorners } from './triangles';

type Meshes = NonNullable<ContainerSpec['meshes']>;

export interface ModelLook {
  pictures: Map<string, Texture>; // by the hidden node that bears it
  bodies: Map<Movable, Meshes>; // in the body's own frame
}

/** Of the loader's scene nothing is drawn: what stays of it are copies. */
export function addVisual(W: World, { scene, parser }: GLTF, map: CompiledMap): ModelLook {
  applyGlbT(scene, map.glbT);
  scene.updateMatrixWorld(true);
  const nameOf = (object: Object3D) => baseName(nodeName({ parser }, object));
  const owners = ownersOf(scene, map.movables, nameOf);
  const hidden = new Set(map.hide);
  const look: ModelLook = { pictures: new Map(), bodies: new Map() };
  const still = new Shapes();

  const visit = (object: Object3D, above: Movable | 'show' | 'hide') => {
    const name = nameOf(object); // empty for a part of a node: it belongs to the node
    const place = owners.get(object) ?? (name && hidden.has(name) ? 'hide' : above);
    if (hasCorners(object)) {
      if (place === 'show') still.add(object, object.matrixWorld);
      else if (place === 'hide') keepPicture(look.pictures, name || nameOf(object.parent ?? object), object);
      else addTo(look.bodies, place, object);
    }
    for (const child of object.children) visit(child, place);
  };
  visit(scene, 'show');

  for (const { material } of meshesOf(scene)) [material].flat().forEach(letMetalShine);
  shareLooks(map.movables, look.bodies);
  W.visual = new Group();
  W.visual.add(...still.meshes());
  W.visual.matrixAutoUpdate = false;
  W.scene.add(W.visual);
  return look;
}

/** A mesh that never moves. Its shadows are drawn as those of the world's boxes, or light would run along its foot. */
function staticMesh<M extends Material>(geometry: BufferGeometry, material: M): Mesh<BufferGeometry, M> {
  const mesh = new Mesh(geometry, material);
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  mesh.matrixAutoUpdate = false;
  mesh.customDepthMaterial = shadowMaterial();
  if (material.side === FrontSide) material.shadowSide = FrontSide;
  return mesh;
}

/** The game's own matt surfaces reflect nothing: metal would be black. */
function letMetalShine(material: Material): void {
  if (material instanceof MeshStandardMaterial && material.metalness > 0) {
    material.defines = { ...material.defines, REFLECTS: '' };
  }
}

function keepPicture(pictures: ModelLook['pictures'], name: string, { material }: Mesh): void {
  for (const each of [material].flat() as Material[]) {
    if (each instanceof MeshStandardMaterial && each.map) pictures.set(name, each.map);
  }
}

// ---- bodies that move

/**
 * Copies of an object share a base name: each belongs to the body that lies nearest. Those for which no body is left have
 * been removed with it.
 */
function ownersOf(
  scene: Object3D,
  movables: readonly Movable[],
  nameOf: (object: Object3D) => string,
): Map<Object3D, Movable | 'hide'> {
  const owners = new Map<Object3D, Movable | 'hide'>();
  const named = new Map<string, Movable[]>();
  for (const body of movables) {
    if (body.node === null) continue;
    const name = baseName(body.node);
    named.set(name, [...(named.get(name) ?? []), body]);
  }
  const pairs: { object: Object3D; body: Movable; apart: number }[] = [];
  scene.traverse((object) => {
    const bodies = named.get(nameOf(object));
    if (!bodies) return;
    owners.set(object, 'hide');
    const { c } = frameBox(object, meshesOf(object));
    for (const body of bodies) pairs.push({ object, body, apart: c.distanceToSquared(body) });
  });
  const taken = new Set<Movable>();
  for (const { object, body } of pairs.sort((a, b) => a.apart - b.apart)) {
    if (taken.has(body) || owners.get(object) !== 'hide') continue;
    taken.add(body);
    owners.set(object, body);
  }
  return owners;
}

function meshesOf(object: Object3D): Mesh[] {
  const meshes: Mesh[] = [];
  object.traverse((part) => {
    if (hasCorners(part)) meshes.push(part);
  });
  return meshes;
}

const UP = new Vector3(0, 1, 0);
const frame = new Matrix4();

function addTo(bodies: ModelLook['bodies'], body: Movable, { geometry, material, matrixWorld }: Mesh): void {
  const [first] = [material].flat();
  if (!(first instanceof MeshStandardMaterial)) return;
  frame.makeRotationAxis(UP, body.yaw).setPosition(body.x, body.y, body.z).invert().multiply(matrixWorld);
  const meshes = bodies.get(body) ?? [];
  meshes.push(new Mesh(shapeAt(geometry, frame), first));
  bodies.set(body, meshes);
}

/** Several bodies may name one and the same object. */
function shareLooks(movables: readonly Movable[], bodies: ModelLook['bodies']): void {
  for (const body of movables) {
    if (bodies.has(body) || body.node === null) continue;
    const like = movables.find(({ node }) => node === body.node);
    const meshes = like && bodies.get(like);
    if (meshes)
      bodies.set(
        body,
        meshes.map((mesh) => new Mesh(mesh.geometry.clone(), mesh.material)),
      );
  }
}

// ---- what stands still

/** Shapes in the world, by what they can be drawn together with. */
class Shapes {
  private readonly groups = new Map<string, { shapes: BufferGeometry[]; material: Material }>();

  add({ geometry, material }: Mesh, M: Matrix4): void {
    const [first] = [material].flat();
    const shape = shapeAt(geometry, M);
    const layout = Object.entries(shape.attributes).map(([name, { itemSize }]) => name + itemSize);
    const key = [first.uuid, ...layout.sort()].join();
    const group = this.groups.get(key) ?? { shapes: [], material: first };
    group.shapes.push(shape);
    this.groups.set(key, group);
  }

  meshes(): Mesh[] {
    return [...this.groups.values()].flatMap(({ shapes, material }) => {
      const whole = merged(shapes);
      return (whole ? [whole] : shapes).map((shape) => staticMesh(shape, material));
    });
  }
}

const DRAWN = /^(position|normal|tangent|color|uv\d?)$/; // joints carry nothing here

/** A copy of a shape where M puts it. A mirrored one still shows its outside. */
function shapeAt(from: BufferGeometry, M: Matrix4): BufferGeometry {
  const shape = new BufferGeometry();
  for (const [name, attribute] of Object.entries(from.attributes)) {
    if (DRAWN.test(name)) shape.setAttribute(name, plainNumbers(attribute));
  }
  const mirrored = M.determinant() < 0;
  if (!shape.hasAttribute('normal')) {
    shape.setIndex(from.index);
    shape.computeVertexNormals();
  }
  shape.setIndex(indexOf(from, mirrored));
  shape.applyMatrix4(M);
  const { tangent } = shape.attributes;
  for (let i = 0; mirrored && tangent && i < tangent.count; i++) tangent.setW(i, -tangent.getW(i));
  return shape;
}

/** Files pack numbers into fewer bits, or mix several kinds: moved, those would lose their places. */
function plainNumbers(from: BufferAttribute | InterleavedBufferAttribute): BufferAttribute {
  const { count, itemSize } = from;
  const out = new Float32Array(count * itemSize);
  for (let i = 0, o = 0; i < count; i++) {
    for (let k = 0; k < itemSize; k++) out[o++] = from.getComponent(i, k);
  }
  return new BufferAttribute(out, itemSize);
}
