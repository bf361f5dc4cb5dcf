// colliders.ts: what stops people and things aboard: boxes that nobody sees.

import { BoxGeometry } from 'three';
import type { ModelNode } from '../model-file';
import type { Span } from './measures';

const cube = new BoxGeometry(1, 1, 1);

export function collider(name: string, x: Span, y: Span, z: Span): ModelNode {
  const spans = [x, y, z];
  const [cx, cy, cz] = spans.map(([a, b]) => (a + b) / 2);
  const [sx, sy, sz] = spans.map(([a, b]) => Math.abs(b - a));
  return { name: `col__${name}`, shape: cube, at: [cx, cy, cz], size: [sx, sy, sz] };
}
