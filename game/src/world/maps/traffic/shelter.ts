// shelter.ts: the bus shelter, and the chalkboards that shops put out.

import { Kit } from '../../kit';
import { about, block, fixed, post } from '../blocks';
import { toRoad } from './facade';
import type { Site } from './site';

const GLASS = 0x9fb7c4;

/** The road lies west of it. */
export function busShelter({ W, things: k }: Site, x: number, z: number): void {
  block(W, about(x, 1.7), about(2.45, 0.08), about(z, 4.2), 0x9ca2a7);
  for (const dx of [-0.75, 0.75])
    for (const dz of [-2.05, 2.05]) post(W, x + dx, z + dz, 0.08, [0, 2.4], 0x7d8388);
  block(W, about(x + 0.4, 0.42), about(0.45, 0.06), about(z, 3), 0x8a8f94);
  for (const end of [-1.2, 1.2]) k.box(0.06, 0.3, 0.06, 0x6b7176, x + 0.4, 0.28, z + end);
  const rail = 0x7d8388;
  // Rails run along the back and the +z end only; the road's side and the other end stay open. The
  // panes below reach 5 mm into these rails, so no slit shows.
  for (const y of [0.36, 2.28]) {
    k.beam(about(x + 0.75, 0.05), about(y, 0.05), about(z, 4.02), rail);
    k.beam(about(x, 1.42), about(y, 0.05), about(z + 2.05, 0.05), rail);
  }
  for (const dz of [-0.68, 0.68]) k.beam(about(x + 0.75, 0.05), [0.36, 2.28], about(z + dz, 0.05), rail);
  // A Kit of its own, because glass needs another material than the solid parts in `things`. It
  // writes no depth, so it can't hide what is drawn behind it later.
  const panes = new Kit();
  panes.beam(about(x + 0.75, 0.015), [0.38, 2.26], about(z, 4), GLASS);
  panes.beam(about(x, 1.4), [0.38, 2.26], about(z + 2.05, 0.015), GLASS);
  const seenThrough = { transparent: true, opacity: 0.35, roughness: 0.1, depthWrite: false, shadow: false };
  W.scene.add(fixed(panes.mesh(seenThrough)));
}

const LEAN = 0.19; // rad
const BOARD = { high: 0.9, thick: 0.025, wide: 0.62 }; // m

/** Two boards that lean together. The road's side is written on. */
export function aFrame({ W, things: k, signs }: Site, x: number, z: number, lines: string[]): void {
  const wood = 0x6b4c32;
  const side = x < 0 ? -1 : 1;
  const [sin, cos] = [Math.sin(LEAN), Math.cos(LEAN)];
  // Sets the middles so that the inner top edges meet above x and the lowest corners rest at 0.14:
  // out is about 0.097 and y about 0.584.
  const out = (BOARD.high / 2) * sin + (BOARD.thick / 2) * cos;
  const y = 0.14 + (BOARD.high / 2) * cos + (BOARD.thick / 2) * sin;
  W._box(x, 0.5, z, 0.4, 1, BOARD.wide, 0, { hidden: true });
  for (const way of [-1, 1]) {
    k.box(BOARD.thick, BOARD.high, BOARD.wide, wood, x + out * way, y, z, 0, 0, LEAN * way);
  }
  k.cyl(0.014, BOARD.wide + 0.02, 0x9a9ea2, x, y + (BOARD.high / 2) * cos, z, Math.PI / 2, 0, 0, 8);
  // Half a metre below the hinge the boards are about 0.19 m apart, so cords of 0.2 end inside the
  // wood.
  const cord = y + (BOARD.high / 2) * cos - 0.5;
  for (const end of [-0.28, 0.28]) k.box(0.2, 0.006, 0.006, 0xd9d4c7, x, cord, z + end);
  // The print floats 3.5 mm off the board. As the board leans, that distance is split into a part
  // towards the road and a part upwards.
  const off = BOARD.thick / 2 + 0.0035; // m from the board's middle
  signs.add({
    ...{ kind: 'aframe', lines, w: 0.58, h: 0.86 },
    ...{ x: x - (out + off * cos) * side, y: y + off * sin, z, ry: toRoad(side), rx: -LEAN },
  });
}
