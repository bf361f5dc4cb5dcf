// model-file.ts: writes a model as one .glb file and lets the validator of the format read it again.

import { Document, NodeIO } from '@gltf-transform/core';
import { validateBytes } from 'gltf-validator';
import { BufferGeometry } from 'three';
import { mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';

type Numbers = Float32Array<ArrayBuffer> | Uint16Array<ArrayBuffer> | Uint8Array<ArrayBuffer>;

export interface ModelPart {
  name: string; // of its node
  shape: BufferGeometry;
}

/** An empty node that marks a place. */
export interface Marker {
  name: string;
  at: readonly [x: number, y: number, z: number];
}

/**
 * One node, one mesh, one primitive for each part. The meshes stay without names: the game's loader would number
 * names that come twice.
 */
export async function writeModel(
  parts: readonly ModelPart[],
  scale: number,
  markers: readonly Marker[] = [],
): Promise<Uint8Array> {
  const model = new Document();
  const buffer = model.createBuffer();
  const scene = model.createScene();
  const material = model.createMaterial().setRoughnessFactor(0.5).setMetallicFactor(0.25);
  const attribute = (type: 'VEC4' | 'VEC3' | 'SCALAR', array: Numbers) =>
    model.createAccessor().setType(type).setArray(array).setBuffer(buffer);
  for (const { name, shape } of parts) {
    const { position, normal, color, index } = pack(shape, scale);
    const primitive = model
      .createPrimitive()
      .setAttribute('POSITION', attribute('VEC3', position))
      .setAttribute('NORMAL', attribute('VEC3', normal))
      .setIndices(attribute('SCALAR', index))
      .setMaterial(material);
    if (color) primitive.setAttribute('COLOR_0', attribute('VEC4', color).setNormalized(true));
    scene.addChild(model.createNode(name).setMesh(model.createMesh().addPrimitive(primitive)));
  }
  for (const {
    name,
    at: [x, y, z],
  } of markers) {
    scene.addChild(model.createNode(name).setTranslation([x * scale, y * scale, z * scale]));
  }
  const bytes = await new NodeIO().writeBinary(model);
  await validate(bytes);
  return bytes;
}

function pack(shape: BufferGeometry, scale: number) {
  const welded = (shape.hasAttribute('normal') ? shape.clone() : weld(shape)).scale(scale, scale, scale);
  if (welded.getAttribute('position').count > 0xffff) throw new Error('A part has more than 65,535 corners.');
  return {
    position: Float32Array.from(welded.getAttribute('position').array),
    normal: Float32Array.from(welded.getAttribute('normal').array),
    color: welded.hasAttribute('color') ? bytesOf(welded.getAttribute('color')) : null,
    index: Uint16Array.from(welded.index?.array ?? []),
  };
}

/** Red, green, blue and full cover: three bytes alone would stand askew in the file. */
function bytesOf(color: BufferGeometry['attributes'][string]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(4 * color.count).fill(255);
  for (let i = 0; i < color.count; i++) {
    for (let k = 0; k < 3; k++) bytes[4 * i + k] = Math.round(255 * color.getComponent(i, k));
  }
  return bytes;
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
