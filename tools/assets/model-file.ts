// model-file.ts: writes a model as one .glb file and lets the validator of the format read it again.

import {
  type Accessor,
  Document,
  type Material,
  type Mesh,
  type Node,
  NodeIO,
  type Primitive,
} from '@gltf-transform/core';
import { validateBytes } from 'gltf-validator';
import { BufferGeometry, Color } from 'three';
import { mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';

type Numbers =
  Float32Array<ArrayBuffer> | Uint32Array<ArrayBuffer> | Uint16Array<ArrayBuffer> | Uint8Array<ArrayBuffer>;
type Triple = readonly [x: number, y: number, z: number];

export interface ModelNode {
  name: string;
  shape?: BufferGeometry; // nodes with the same one share its mesh
  look?: Look; // of the shape
  pictured?: boolean; // the shape keeps the coordinates of its picture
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
}

/** An empty node that marks a place. */
export interface Marker {
  name: string;
  at: Triple;
}

const PLAIN: Look = { roughness: 0.5, metalness: 0.25 };

/**
 * One node for each part, and one mesh with one primitive for each shape. The meshes stay without names: the game's
 * loader would number names that come twice.
 */
export async function writeModel(
  parts: readonly ModelNode[],
  scale: number,
  markers: readonly Marker[] = [],
): Promise<Uint8Array> {
  const model = new Document();
  const scene = model.createScene();
  const writer = new Writer(model, scale);
  for (const part of [...parts, ...markers]) scene.addChild(writer.node(part));
  const bytes = await new NodeIO().writeBinary(model);
  await validate(bytes);
  return bytes;
}

class Writer {
  private readonly buffer;
  private readonly materials = new Map<Look, Material>();
  private readonly meshes = new Map<BufferGeometry, Map<Look, Mesh>>();

  constructor(
    private readonly model: Document,
    private readonly scale: number,
  ) {
    this.buffer = model.createBuffer();
  }

  node({ name, shape, look = PLAIN, pictured, at, turn, size, extras, parts = [] }: ModelNode): Node {
    const node = this.model.createNode(name);
    if (shape) node.setMesh(this.mesh(shape, look, pictured));
    if (at) node.setTranslation([at[0] * this.scale, at[1] * this.scale, at[2] * this.scale]);
    if (turn) node.setRotation([...turn]);
    if (size) node.setScale([...size]);
    if (extras) node.setExtras(extras);
    for (const part of parts) node.addChild(this.node(part));
    return node;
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
    return primitive;
  }

  private attribute(type: 'VEC4' | 'VEC3' | 'VEC2' | 'SCALAR', array: Numbers): Accessor {
    return this.model.createAccessor().setType(type).setArray(array).setBuffer(this.buffer);
  }

  private material(look: Look): Material {
    const { name = '', color = 0xffffff, roughness, metalness, opacity = 1, emits = 0 } = look;
    const material =
      this.materials.get(look) ??
      this.model
        .createMaterial(name)
        .setRoughnessFactor(roughness)
        .setMetallicFactor(metalness)
        .setBaseColorFactor([...linear(color), opacity])
        .setEmissiveFactor(linear(emits))
        .setAlphaMode(opacity < 1 ? 'BLEND' : 'OPAQUE');
    this.materials.set(look, material);
    return material;
  }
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
