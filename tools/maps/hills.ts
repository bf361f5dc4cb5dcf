// hills.ts: nothing but gentle hills, as a single sheet of ground without a start for the player.

import { PlaneGeometry } from 'three';
import { writeModel } from '../assets/model-file';

const WAVE = 24; // m from hill to hill
const HEIGHT = 2; // m from the lowest point to the highest
const MESH = 2; // m between two corners

export const heightAt = (x: number, z: number): number =>
  (HEIGHT / 2) * (1 + Math.cos((2 * Math.PI * x) / WAVE) * Math.cos((2 * Math.PI * z) / WAVE));

/** A square with that side, m. */
export function hills(side: number): Promise<Uint8Array> {
  const sheet = new PlaneGeometry(side, side, side / MESH, side / MESH).rotateX(-Math.PI / 2);
  const { position } = sheet.attributes;
  for (let i = 0; i < position.count; i++) position.setY(i, heightAt(position.getX(i), position.getZ(i)));
  sheet.computeVertexNormals();
  const look = { name: 'grass', color: 0x6f8f4a, roughness: 0.95, metalness: 0 };
  return writeModel([{ name: 'hills', shape: sheet, look }], 1);
}
