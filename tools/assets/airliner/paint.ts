// paint.ts: the airliner's surfaces, and how shapes get their colours.

import { BufferAttribute, type BufferGeometry, Color } from 'three';
import { mergeGeometries, mergeVertices } from 'three/addons/utils/BufferGeometryUtils.js';
import type { Kit } from '../../../game/src/world/kit';
import type { Look } from '../model-file';

// What shares a roughness and a metalness is drawn at once
export const PLASTIC: Look = { roughness: 0.6, metalness: 0 };
export const CLOTH: Look = { roughness: 0.9, metalness: 0 };
export const METAL: Look = { roughness: 0.4, metalness: 0.6 };
export const PAINT: Look = { roughness: 0.4, metalness: 0.1 }; // of the hull
export const GLOW: Look = { name: 'glow', roughness: 0.5, metalness: 0, emits: 0xffffff };
export const GLASS: Look = { name: 'glass', color: 0xcfe3ea, roughness: 0.1, metalness: 0, opacity: 0.12 };

export const COLOR = {
  panel: 0xe6e7e6,
  ceiling: 0xf2f3f3,
  dado: 0x8f98a3,
  trim: 0xb9bec2,
  steel: 0xa9adb0,
  dark: 0x24272b,
  navy: 0x2b4270,
  accent: 0x2f8f9d,
  cream: 0xe4ded0,
};

/** What the kit has built, ready for the file. `light`: how much of it reaches a place, 0..1. */
export function finished(
  kit: Kit | BufferGeometry,
  light?: (x: number, y: number, z: number) => number,
): BufferGeometry {
  const geometry = 'geometry' in kit ? kit.geometry() : kit;
  if (light) dim(geometry, light);
  return fineColours(mergeVertices(geometry, 1e-4));
}

function dim({ attributes }: BufferGeometry, light: (x: number, y: number, z: number) => number): void {
  const { position, color } = attributes;
  for (let i = 0; i < position.count; i++) {
    const k = light(position.getX(i), position.getY(i), position.getZ(i));
    color.setXYZ(i, k * color.getX(i), k * color.getY(i), k * color.getZ(i));
  }
}

/** In 16 bits: dark ones would come out in coarse steps. */
function fineColours(geometry: BufferGeometry): BufferGeometry {
  const { color } = geometry.attributes;
  const all = Uint16Array.from({ length: 3 * color.count }, (_, i) =>
    Math.round(0xffff * Math.min(1, color.getComponent(Math.floor(i / 3), i % 3))),
  );
  return geometry.setAttribute('color', new BufferAttribute(all, 3, true));
}

/** Gives each triangle the colour that `pick` finds for its middle and its facing; null leaves it out. */
export function painted(
  geometry: BufferGeometry,
  pick: (middle: readonly number[], facing: readonly number[]) => number | null,
): BufferGeometry {
  const loose = geometry.toNonIndexed();
  const { position, normal } = loose.attributes;
  const [at, light, colors]: number[][] = [[], [], []];
  for (let i = 0; i < position.count; i += 3) {
    const mean = (of: typeof position) =>
      [0, 1, 2].map(
        (k) => (of.getComponent(i, k) + of.getComponent(i + 1, k) + of.getComponent(i + 2, k)) / 3,
      );
    const hex = pick(mean(position), mean(normal));
    if (hex === null) continue;
    const { r, g, b } = new Color(hex);
    for (let corner = i; corner < i + 3; corner++) {
      at.push(position.getX(corner), position.getY(corner), position.getZ(corner));
      light.push(normal.getX(corner), normal.getY(corner), normal.getZ(corner));
      colors.push(r, g, b);
    }
  }
  loose.setAttribute('position', new BufferAttribute(Float32Array.from(at), 3));
  loose.setAttribute('normal', new BufferAttribute(Float32Array.from(light), 3));
  loose.setAttribute('color', new BufferAttribute(Float32Array.from(colors), 3));
  return loose;
}

export const together = (...shapes: BufferGeometry[]): BufferGeometry =>
  mergeGeometries(shapes.map((shape) => (shape.index ? shape.toNonIndexed() : shape)));
