// materials.ts: what the cells of a breakable panel are made of.

/** A cell's own material: the panel's, the glass in it, or a glass door's aluminium. */
export const BODY = 0;
export const GLASS = 1;
export const FRAME = 2;

export type SheetMaterial = 'wood' | 'steel' | 'glass' | 'frame';

/** Of a cell of 4 by 4 cm. */
export interface SheetProps {
  hp: number; // hit points
  bh: number; // strength of its bond to the cell beside it: wood splits along v
  bv: number; // to the cell above it
  rho: number; // kg/m2
  inner: number; // colour of a broken face
}

export const PROPS: Record<SheetMaterial, SheetProps> = {
  wood: { hp: 46, bh: 22, bv: 75, rho: 9.5, inner: 0xcfae84 },
  steel: { hp: 5000, bh: 6000, bv: 6000, rho: 45, inner: 0x8d9296 },
  glass: { hp: 2.2, bh: 1.6, bv: 1.6, rho: 15, inner: 0x7fae9f },
  frame: { hp: 260, bh: 320, bv: 320, rho: 10, inner: 0xb4b8bb },
};
