// plate-label.ts: what is printed on the weight plate of a heavy wheel.

import { CircleGeometry, Mesh, MeshStandardMaterial } from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import type { CarSpec } from '../specs/spec';
import { lastPlate } from './special-wheels';

const SIZE = 256; // px
const INK = '#e8e6df';
const OUT = 0.0015; // m over the plate

let shared: MeshStandardMaterial | null = null;

const discs = new WeakMap<CarSpec, CircleGeometry>();

/** To hang on the wheel, so that it turns with it. */
export function plateLabel(spec: CarSpec, side: number): Mesh {
  shared ??= new MeshStandardMaterial({
    map: drawnTexture(SIZE, SIZE, print),
    transparent: true,
    alphaTest: 0.3,
    depthWrite: false,
    roughness: 0.7,
    polygonOffset: true,
    polygonOffsetFactor: -2,
  });
  const { x, r } = lastPlate(spec);
  const disc = discs.get(spec) ?? new CircleGeometry(r, 40);
  discs.set(spec, disc);
  const label = new Mesh(disc, shared);
  label.rotation.y = (side * Math.PI) / 2;
  label.position.x = side * (x + OUT);
  return label;
}

function print(ctx: Pen): void {
  ctx.fillStyle = INK;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  for (const turn of [0, Math.PI]) {
    ctx.save();
    ctx.translate(128, turn === 0 ? 54 : 202);
    ctx.rotate(turn);
    ctx.font = '900 34px "Arial Black", Impact, sans-serif';
    ctx.fillText('50 KG', 0, 0);
    ctx.restore();
  }
  ctx.font = 'bold 16px Arial, sans-serif';
  ctx.fillText('OLYMPIC', 128, 92);
}
