// signs.ts: every sign that can hang along a street, as they lie in the atlas.

import { SHOPS } from '../../../game/src/world/street/shops';
import { SignAtlas, type SignSpec } from '../../../game/src/world/street/sign-atlas';
import type { Show } from '../stage';

/**
 * A sign without its place, which show fills in with zeros.
 */
type Words = Omit<SignSpec, 'x' | 'y' | 'z' | 'ry'>;

/**
 * Each shop gives a board, and one with a short name a blade as well. The board takes over the
 * rest of the shop's look, with name turned into text and short left out.
 */
const SIGNS: readonly Words[] = [
  ...SHOPS.map(({ name, short, ...look }): Words => ({ ...look, kind: 'board', text: name, w: 3.6, h: 0.8 })),
  ...SHOPS.filter(({ short }) => short).map(
    ({ short, bg, fg, font, weight }): Words => ({
      kind: 'blade',
      text: short,
      bg,
      fg,
      font,
      weight,
      w: 0.8,
      h: 0.5,
    }),
  ),
  { kind: 'board', text: 'HOTEL', bg: '#2b2522', fg: '#e9d9b8', font: 'serif', inner: true, w: 3, h: 0.7 },
  { kind: 'letters', text: 'BANK', fg: '#e8e8e8', font: 'serif', w: 2.4, h: 0.6 },
  { kind: 'street', text: 'LINDEN AVE', w: 1.2, h: 0.24 },
  { kind: 'street', text: 'MILL ST', num: '200', w: 1.2, h: 0.24 },
  { kind: 'speed', w: 0.6, h: 0.75 },
  { kind: 'nopark', w: 0.3, h: 0.45 },
  { kind: 'bus', w: 0.45, h: 0.6 },
  { kind: 'aframe', w: 0.58, h: 0.86 },
  { kind: 'aframe', lines: ['TODAY', 'COFFEE  2.50', 'BAGEL  3.00', 'SOUP  4.75'], w: 0.58, h: 0.86 },
  { kind: 'hours', w: 0.3, h: 0.4 },
  { kind: 'plate', text: '1247', w: 0.3, h: 0.16 },
  { kind: 'target', w: 0.46, h: 0.76 },
  { kind: 'target', seed: 3, w: 0.46, h: 0.76 },
];

/**
 * Nothing goes into the 3D scene: the canvas that the atlas painted is laid over the whole page.
 */
export const show: Show = () => {
  const atlas = new SignAtlas();
  // Every sign sits at the origin, since only its picture in the atlas is shown, never the mesh.
  for (const words of SIGNS) atlas.add({ ...words, x: 0, y: 0, z: 0, ry: 0 });
  const picture = atlas.build().material.map?.image as HTMLCanvasElement;
  // contain scales the atlas to fit without distorting it.
  picture.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;object-fit:contain;background:#777';
  document.body.append(picture);
  return {};
};
