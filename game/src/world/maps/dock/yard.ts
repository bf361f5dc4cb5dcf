// yard.ts: the containers, all within the crane's reach, and the frames on the ground where they belong.

import type { ContainerSpec } from '../../course';
import { about } from '../blocks';
import { line, type Site } from './site';

const HIGH = 2.591; // m, of a container
const AIR = 0.001; // m between two
const FRAME = { c40: 12.19 + 0.3, c20: 6.06 + 0.3, wide: 2.74, line: 0.08 }; // m

const COLORS = [
  0x9b3a2c, 0x2f5d8a, 0x3f6b3a, 0xc8642a, 0x8a8f94, 0x6e4a32, 0xcfcfc8, 0xc89a2b, 0x5a3a6a, 0x2c6f72,
];

const ROWS = [-30.4, -27.7, -25]; // z

/** How many stand on each other in each row. */
const COLUMNS = [
  { x: -20, kind: 'c40', stacks: [2, 1, 3] },
  { x: -9.5, kind: 'c20', stacks: [1, 2, 1] },
  { x: -2.8, kind: 'c20', stacks: [2, 1, 1] },
] as const;

const LOOSE = [
  { kind: 'c20', x: 3.5, z: -18.5, yaw: 0.12, high: 1 },
  { kind: 'c40', x: -14, z: -16, yaw: 0.04, high: 1 },
  { kind: 'c20', x: 2, z: 4, yaw: 0, high: 2 },
] as const;

export function buildYard(site: Site): ContainerSpec[] {
  const containers: ContainerSpec[] = [];
  const stack = (kind: 'c20' | 'c40', x: number, z: number, yaw: number, high: number): void => {
    for (let i = 0; i < high; i++) {
      const color = COLORS[(7 * containers.length) % COLORS.length];
      containers.push({ kind, x, y: HIGH / 2 + HIGH * i + AIR, z, yaw, color });
    }
  };
  for (const { x, kind, stacks } of COLUMNS) {
    stacks.forEach((high, row) => {
      stack(kind, x, ROWS[row], 0, high);
      frame(site, x, ROWS[row], FRAME[kind]);
    });
  }
  for (const { kind, x, z, yaw, high } of LOOSE) stack(kind, x, z, yaw, high);
  return containers;
}

function frame(site: Site, x: number, z: number, long: number): void {
  for (const side of [-1, 1]) {
    line(site, about(x, long), about(z + (side * FRAME.wide) / 2, FRAME.line));
    line(site, about(x + (side * long) / 2, FRAME.line), about(z, FRAME.wide));
  }
}
