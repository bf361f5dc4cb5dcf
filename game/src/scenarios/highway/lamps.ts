// lamps.ts: small lamps on the footbridge's pillars that show how much traffic there is, and how fast.

import { BufferAttribute, BufferGeometry, Color, DoubleSide, Mesh, MeshBasicMaterial } from 'three';
import type { HighwaySpec, Point } from '../../world/course';

const HALF = 0.024; // m
const APART = 0.075; // m
const LIT = new Color(0xff2a2a);
const DARK = new Color(0x26282b);

type Row = 'flow' | 'speed';

export interface LampSlot {
  readonly id: Row;
  readonly i: number; // in its row, from the left
}

const LAMP_SLOTS: readonly LampSlot[] = [
  ...[0, 1, 2].map((i) => ({ id: 'flow' as const, i })),
  ...[0, 1].map((i) => ({ id: 'speed' as const, i })),
];

/** All of them are one mesh. */
export function lampMesh(pillars: HighwaySpec['pillars']): Mesh {
  const position = LAMP_SLOTS.flatMap(({ id, i }) => {
    const n = LAMP_SLOTS.filter((lamp) => lamp.id === id).length;
    return square(pillars[id], (i - (n - 1) / 2) * APART);
  });
  const shape = new BufferGeometry();
  shape.setAttribute('position', new BufferAttribute(new Float32Array(position), 3));
  shape.setAttribute('color', new BufferAttribute(new Float32Array(position.length), 3));
  const mesh = new Mesh(shape, new MeshBasicMaterial({ vertexColors: true, side: DoubleSide }));
  mesh.matrixAutoUpdate = false;
  return mesh;
}

/** Two triangles under the button, `right` m from its middle for who presses it and looks north. */
function square({ x, y, z }: Point, right: number): number[] {
  const at = (dx: number, dy: number) => [x - right + dx * HALF, y - 0.17 + dy * HALF, z - 0.152];
  return [at(-1, -1), at(1, -1), at(1, 1), at(-1, -1), at(1, 1), at(-1, 1)].flat();
}

/** `lit`: how many of each row. */
export function lightLamps({ geometry }: Mesh, lit: Readonly<Record<Row, number>>): void {
  const { color } = geometry.attributes;
  for (const [n, { id, i }] of LAMP_SLOTS.entries()) {
    const { r, g, b } = i < lit[id] ? LIT : DARK;
    for (let v = 6 * n; v < 6 * n + 6; v++) color.setXYZ(v, r, g, b);
  }
  color.needsUpdate = true;
}
