// seams.ts: where doors, bonnet and boot lid end: dark lines as wide as the gap round them.

import type { CarSpec } from '../specs/spec';
import { DOOR } from './cutting';
import { keyAt, type Point3, type WindowFrame, windowFrame } from './frames';
import { grown } from './outline';

const GAP = 0.005; // m
const BESIDE_PANE = 0.05; // m
const TAIL_LIGHTS = { sedan: 0.82, ev: 0.945 }; // m, their upper edge

export function seams(spec: CarSpec): WindowFrame[] {
  const lids = spec.car ? [bonnet(spec), boot(spec)] : [];
  return [...spec.doorRegions, ...lids].flatMap(rim);
}

/** Thin frames along all edges of one, which share their corners. */
function rim({ o, X, Y, Z, poly }: WindowFrame): WindowFrame[] {
  const inner = grown(poly, -GAP / 2);
  const outer = grown(poly, GAP / 2);
  return poly.map((_, i) => {
    const j = (i + 1) % poly.length;
    const line = [inner[i], outer[i], outer[j], inner[j]];
    const us = line.map(([u]) => u);
    const vs = line.map(([, v]) => v);
    const bounds = { u0: Math.min(...us), v0: Math.min(...vs), u1: Math.max(...us), v1: Math.max(...vs) };
    return { o, X, Y, Z, poly: line, ...bounds };
  });
}

function bonnet(spec: CarSpec): WindowFrame {
  const { len, endR, nose } = spec;
  const front = len / 2 - (nose ? 0.3 * nose.R : 0.6 * endR);
  return lid(spec, [
    [0.72, foot(spec, 0) + BESIDE_PANE],
    [0.68, front - 0.35],
    [0.56, front],
  ]);
}

/** Its rear edge lies beyond the car's: the lid runs on round the end, down to the tail lights. */
const boot = (spec: CarSpec): WindowFrame =>
  lid(
    spec,
    [
      [0.64, -spec.len / 2 - 0.1],
      [0.66, foot(spec, 1) - BESIDE_PANE],
    ],
    TAIL_LIGHTS[spec.ev ? 'ev' : 'sedan'] + DOOR,
  );

/** Where windscreen or rear window begin, m along the car. */
const foot = ({ windows }: CarSpec, pane: 0 | 1): number =>
  windows[pane].o.z + windows[pane].Y.z * windows[pane].v0;

/** Seen from above, by the corners on its left. */
function lid(
  { keys }: CarSpec,
  left: readonly (readonly [x: number, z: number])[],
  level?: number,
): WindowFrame {
  const middle = (left[0][1] + left[left.length - 1][1]) / 2;
  const y = level ?? keyAt(keys, middle)[4];
  const corners = [...left, ...left.map(([x, z]) => [-x, z] as const).reverse()];
  const points = corners.map(([x, z]): Point3 => [x, y, z]);
  return windowFrame([0, y, middle], [0, 1, 0], points);
}
