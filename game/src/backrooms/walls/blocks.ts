// blocks.ts: the plaster-board blocks of the walls. Each stands at its place in every period, and all copies are one.

import type { BoxSpec } from '../../world/course';
import { CELLS, mod } from '../../world/maps/backrooms/hash';
import { type BlockSpec, blockKey, COLUMNS, PILLAR_EDGE, ROWS } from '../../world/maps/backrooms/walls';

/** One copy. */
export interface Block extends BlockSpec {
  readonly box: number; // among the world's boxes
}

export class Blocks {
  readonly byBox = new Map<number, Block>();
  private readonly copies = new Map<string, Block[]>();
  private readonly strength = new Map<string, number>(); // 1 whole; none: never hit
  private readonly gone = new Set<string>();

  constructor(specs: readonly BlockSpec[]) {
    for (const spec of specs) {
      const block = { ...spec, box: spec.ref.index };
      if (block.box < 0) continue;
      this.byBox.set(block.box, block);
      const copies = this.copies.get(spec.key);
      if (copies) copies.push(block);
      else this.copies.set(spec.key, [block]);
    }
  }

  copiesOf(key: string): readonly Block[] {
    return this.copies.get(key) ?? [];
  }

  /** Returns what is left of it, which may be less than nothing. */
  hurt(key: string, by: number): number {
    const left = (this.strength.get(key) ?? 1) - by;
    this.strength.set(key, left);
    return left;
  }

  stands(key: string): boolean {
    return this.copies.has(key) && !this.gone.has(key);
  }

  /** For good. */
  take(key: string): void {
    this.gone.add(key);
  }
}

/** What holds the pieces that stay when a block breaks: floor and ceiling, or another block. */
export type Holder = 'floor' | 'ceiling' | (string & {});

export interface Neighbours {
  readonly left: string; // north or west
  readonly right: string;
  readonly below: Holder;
  readonly above: Holder;
}

const placeOf = (key: string): { i: number; j: number } => {
  const [i, j] = key.split(',', 2).map(Number);
  return { i, j };
};

export function neighbours({ key, edge, col, row }: BlockSpec): Neighbours {
  const { i, j } = placeOf(key);
  const at = (c: number, r: number) => {
    // Past its end the wall may go on in the next cell
    const over = c < 0 ? -1 : c >= COLUMNS ? 1 : 0;
    const [ni, nj] = edge === 0 ? [i, j + over] : [i + over, j];
    return blockKey(mod(ni, CELLS), mod(nj, CELLS), edge, mod(c, COLUMNS), r);
  };
  return {
    left: at(col - 1, row),
    right: at(col + 1, row),
    below: row === 0 ? 'floor' : at(col, row - 1),
    above: row === ROWS - 1 ? 'ceiling' : at(col, row + 1),
  };
}

/** The blocks beside it in the same stretch of wall, which is as long as a cell: only these can bear it. */
export function besideInRun({ key, edge, col, row }: BlockSpec): string[] {
  if (edge === PILLAR_EDGE) return [];
  const { i, j } = placeOf(key);
  return [col - 1, col + 1].filter((c) => c >= 0 && c < COLUMNS).map((c) => blockKey(i, j, edge, c, row));
}

export function contains({ min, max }: BoxSpec, x: number, y: number, z: number, slack: number): boolean {
  const within = (v: number, axis: number) => v >= min[axis] - slack && v <= max[axis] + slack;
  return within(x, 0) && within(y, 1) && within(z, 2);
}
