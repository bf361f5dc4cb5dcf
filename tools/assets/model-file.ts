// model-file.ts: writes a model as one .glb file and lets the validator of the format read it again.

import {
  type Accessor,
  Document,
  type GLTF,
  type Material,
  type Mesh,
  type Node,
  NodeIO,
  type Primitive,
  VertexLayout,
} from '@gltf-transform/core';
import { validateBytes } from 'gltf-validator';
import { BufferGeometry, Color, Matrix4 } from 'three';
import { mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';

type Numbers =
  Float32Array<ArrayBuffer> | Uint32Array<ArrayBuffer> | Uint16Array<ArrayBuffer> | Uint8Array<ArrayBuffer>;
type Triple = readonly [x: number, y: number, z: number];

export interface ModelNode {
  name: string;
  shape?: BufferGeometry; // nodes with the same one share its mesh
  look?: Look; // of the shape
  also?: { shape: BufferGeometry; look: Look }; // a second shape in the same mesh, in a material of its own
  pictured?: boolean; // the shape keeps the coordinates of its picture
  /** Nodes that carry the shape's corners, by name, in the order of its skinIndex. The node itself stands still. */
  joints?: readonly string[];
  at?: Triple;
  turn?: readonly [x: number, y: number, z: number, w: number];
  size?: Triple; // below 0 it is mirrored
  extras?: Record<string, unknown>; // properties of its own
  parts?: readonly ModelNode[]; // in its frame
}

export interface ModelPart extends ModelNode {
  shape: BufferGeometry;
}

/** A material. Nodes that name the same record share it. */
export interface Look {
  name?: string;
  color?: number; // 0xRRGGBB; the colours of the shape's corners are multiplied with it
  roughness: number;
  metalness: number;
  opacity?: number;
  emits?: number; // 0xRRGGBB
  twoSided?: boolean;
  picture?: Uint8Array; // a PNG file, seen where the shape is `pictured`
}

/** An empty node that marks a place. */
export interface Marker {
  name: string;
  at: Triple;
}

const PLAIN: Look = { roughness: 0.5, metalness: 0.25 };

/**
 * One node for each part, and one mesh with one primitive for each shape. The meshes stay without names: the game's
 * loader would number names that come twice. `extend` adds to the file's own record what other formats keep there.
 */
export async function writeModel(
  parts: readonly ModelNode[],
  scale: number,
  markers: readonly Marker[] = [],
  extend?: (record: GLTF.IGLTF) => void,
): Promise<Uint8Array> {
  const model = new Document();
  const scene = model.createScene();
  const writer = new Writer(model, scale);
  for (const part of [...parts, ...markers]) scene.addChild(writer.node(part));
  writer.bind();
  const io = new NodeIO().setVertexLayout(extend ? VertexLayout.SEPARATE : VertexLayout.INTERLEAVED);
  const plain = await io.writeBinary(model);
  await validate(plain); // which finds fault with what the others add
  return extend ? extended(plain, extend) : plain;
}

class Writer {
  private readonly buffer;
  private readonly materials = new Map<Look, Material>();
  private readonly meshes = new Map<BufferGeometry, Map<Look, Mesh>>();
  private readonly carried = new Map<Node, readonly string[]>();
  private readonly byName = new Map<string, Node>();

  constructor(
    private readonly model: Document,
    private readonly scale: number,
  ) {
    this.buffer = model.createBuffer();
  }

  node(part: ModelNode): Node {
    const { name, shape, look = PLAIN, also, pictured, joints, at, turn, size, extras, parts = [] } = part;
    const node = this.model.createNode(name);
    this.byName.set(name, node);
    if (joints) this.carried.set(node, joints);
    if (shape) node.setMesh(this.mesh(shape, look, pictured));
    if (also) node.getMesh()?.addPrimitive(this.primitive(also.shape, also.look, false));
    if (at) node.setTranslation([at[0] * this.scale, at[1] * this.scale, at[2] * this.scale]);
    if (turn) node.setRotation([...turn]);
    if (size) node.setScale([...size]);
    if (extras) node.setExtras(extras);
    for (const part of parts) node.addChild(this.node(part));
    return node;
  }

  /** Once all nodes are there. */
  bind(): void {
    for (const [node, names] of this.carried) {
      const skin = this.model.createSkin();
      const inverse = new Float32Array(16 * names.length);
      for (const [i, name] of names.entries()) {
        const joint = this.byName.get(name);
        if (!joint) throw new Error(`There is no node "${name}" to carry ${node.getName()}.`);
        skin.addJoint(joint);
        new Matrix4()
          .fromArray(joint.getWorldMatrix())
          .invert()
          .toArray(inverse, 16 * i);
      }
      node.setSkin(skin.setInverseBindMatrices(this.attribute('MAT4', inverse)));
    }
  }

  private mesh(shape: BufferGeometry, look: Look, pictured = false): Mesh {
    const looks = this.meshes.get(shape) ?? new Map<Look, Mesh>();
    this.meshes.set(shape, looks);
    const mesh =
      looks.get(look) ?? this.model.createMesh().addPrimitive(this.primitive(shape, look, pictured));
    looks.set(look, mesh);
    return mesh;
  }

  private primitive(shape: BufferGeometry, look: Look, pictured: boolean): Primitive {
    const { position, normal, color, index } = pack(shape, this.scale);
    const primitive = this.model
      .createPrimitive()
      .setAttribute('POSITION', this.attribute('VEC3', position))
      .setAttribute('NORMAL', this.attribute('VEC3', normal))
      .setIndices(this.attribute('SCALAR', index))
      .setMaterial(this.material(look));
    if (pictured)
      primitive.setAttribute(
        'TEXCOORD_0',
        this.attribute('VEC2', Float32Array.from(shape.getAttribute('uv').array)),
      );
    if (color) primitive.setAttribute('COLOR_0', this.attribute('VEC4', color).setNormalized(true));
    if (shape.hasAttribute('skinIndex')) {
      const { skinIndex, skinWeight } = shape.attributes;
      primitive
        .setAttribute('JOINTS_0', this.attribute('VEC4', Uint16Array.from(skinIndex.array)))
        .setAttribute('WEIGHTS_0', this.attribute('VEC4', Float32Array.from(skinWeight.array)));
    }
    for (const { array } of shape.morphAttributes.position ?? []) {
      const way = Float32Array.from(array, (metres) => metres * this.scale);
      primitive.addTarget(
        this.model.createPrimitiveTarget().setAttribute('POSITION', this.attribute('VEC3', way)),
      );
    }
    return primitive;
  }

  private attribute(type: 'MAT4' | 'VEC4' | 'VEC3' | 'VEC2' | 'SCALAR', array: Numbers): Accessor {
    return this.model.createAccessor().setType(type).setArray(array).setBuffer(this.buffer);
  }

  private material(look: Look): Material {
    const { name = '', color = 0xffffff, roughness, metalness, opacity = 1, emits = 0 } = look;
    const known = this.materials.get(look);
    if (known) return known;
    const material = this.model
      .createMaterial(name)
      .setRoughnessFactor(roughness)
      .setMetallicFactor(metalness)
      .setBaseColorFactor([...linear(color), opacity])
      .setEmissiveFactor(linear(emits))
      .setAlphaMode(opacity < 1 ? 'BLEND' : 'OPAQUE')
      .setDoubleSided(look.twoSided ?? false);
    if (look.picture) {
      const texture = this.model
        .createTexture()
        .setImage(Uint8Array.from(look.picture))
        .setMimeType('image/png');
      material.setBaseColorTexture(texture);
    }
    this.materials.set(look, material);
    return material;
  }
}

const HEADER = 12; // bytes: magic, version and length of the file ...
const CHUNK = 8; // ... and before each part its length and kind

/** The file with another record in front of the same numbers. */
function extended(file: Uint8Array, extend: (record: GLTF.IGLTF) => void): Uint8Array {
  const length = new DataView(file.buffer, file.byteOffset).getUint32(HEADER, true);
  const end = HEADER + CHUNK + length;
  const record: GLTF.IGLTF = JSON.parse(new TextDecoder().decode(file.subarray(HEADER + CHUNK, end)));
  extend(record);
  const text = new TextEncoder().encode(JSON.stringify(record));
  const padded = 4 * Math.ceil(text.length / 4);
  const out = new Uint8Array(HEADER + CHUNK + padded + file.length - end).fill(0x20);
  out.set(file.subarray(0, HEADER + CHUNK));
  out.set(text, HEADER + CHUNK);
  out.set(file.subarray(end), HEADER + CHUNK + padded);
  const view = new DataView(out.buffer);
  view.setUint32(8, out.length, true);
  view.setUint32(HEADER, padded, true);
  return out;
}

function linear(hex: number): [number, number, number] {
  const { r, g, b } = new Color(hex);
  return [r, g, b];
}

function pack(shape: BufferGeometry, scale: number) {
  const welded = (shape.hasAttribute('normal') ? shape.clone() : weld(shape)).scale(scale, scale, scale);
  const Index = welded.getAttribute('position').count > 0xffff ? Uint32Array : Uint16Array;
  return {
    position: Float32Array.from(welded.getAttribute('position').array),
    normal: Float32Array.from(welded.getAttribute('normal').array),
    color: welded.hasAttribute('color') ? coloursOf(welded.getAttribute('color')) : null,
    index: Index.from(welded.index?.array ?? []),
  };
}

/**
 * Red, green, blue and full cover: three bytes alone would stand askew in the file. Colours that a shape holds in whole
 * numbers of 16 bits stay as fine: in bytes dark ones come out in coarse steps.
 */
function coloursOf(
  color: BufferGeometry['attributes'][string],
): Uint8Array<ArrayBuffer> | Uint16Array<ArrayBuffer> {
  const fine = color.array instanceof Uint16Array;
  const most = fine ? 0xffff : 0xff;
  const all = new (fine ? Uint16Array : Uint8Array)(4 * color.count).fill(most);
  for (let i = 0; i < color.count; i++) {
    for (let k = 0; k < 3; k++) all[4 * i + k] = Math.round(most * color.getComponent(i, k));
  }
  return all;
}

/** Shared corners with one mean normal each keep the file small, for models whose every facet shows. */
function weld(shape: BufferGeometry): BufferGeometry {
  const bare = new BufferGeometry();
  bare.setAttribute('position', shape.getAttribute('position'));
  if (shape.hasAttribute('color')) bare.setAttribute('color', shape.getAttribute('color'));
  bare.setIndex(shape.index);
  const welded = mergeVertices(bare, 1e-4);
  welded.computeVertexNormals();
  return welded;
}

async function validate(bytes: Uint8Array): Promise<void> {
  const { issues } = await validateBytes(bytes);
  if (issues.numErrors + issues.numWarnings === 0) return;
  const told = issues.messages.map(({ code, message, pointer }) => `${code} ${pointer ?? ''}: ${message}`);
  throw new Error(`The model file is not sound:\n${told.join('\n')}`);
}
