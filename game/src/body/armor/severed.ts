// severed.ts: armour breaks where the body was cut: each connected piece goes whole with one side, or it would be drawn
// out into long thin triangles.

import type { BufferGeometry } from 'three';
import type { Creature } from '../creature/creature';
import type { BodyDef, SkinBone } from '../shape/body-def';
import type { CutPlane } from '../skin/cut-plane';
import type { WornPiece } from './wear';

/** Without a plane, armour parts along the line between the two bones. */
export function armorSever({ armor: worn, def }: Creature, ci: number, plane: CutPlane | null): void {
  if (!worn) return;
  worn.cuts.push({ ci, plane });
  for (const piece of worn.pieces) rebindCut(piece, def, ci, plane);
}

export function rebindCut(piece: WornPiece, def: BodyDef, ci: number, plane: CutPlane | null): void {
  const { mesh } = piece;
  const [stump, far] = def.CUT_BONES[ci];
  const away = new Set<SkinBone>([far, ...(def.CUTS[ci].skin ?? [])]);
  away.delete(stump);
  if (!piece.own) {
    mesh.geometry = mesh.geometry.clone();
    piece.own = true;
  }
  const cut = new Cut(mesh.geometry, stump, away);
  if (cut.touched.length === 0) return;
  const goes = cut.sides(plane);
  for (const v of cut.touched)
    cut.bindTo(v, goes.get(cut.root(v)) ? far : stump, Boolean(goes.get(cut.root(v))));
  mesh.geometry.attributes.skinIndex.needsUpdate = true;
}

const WELD = 20000; // 1/m: corners this near to each other are one

class Cut {
  readonly touched: number[] = [];
  private readonly parent: Int32Array; // union-find over the vertices

  constructor(
    private readonly g: BufferGeometry,
    private readonly stump: SkinBone,
    private readonly away: ReadonlySet<SkinBone>,
  ) {
    const { count } = g.attributes.position;
    this.parent = Int32Array.from({ length: count }, (_, i) => i);
    for (let v = 0; v < count; v++)
      if (this.weightOn(v, true) + this.weightOn(v, false) > 0) this.touched.push(v);
    this.join();
  }

  root(v: number): number {
    const { parent } = this;
    let i = v;
    while (parent[i] !== i) {
      parent[i] = parent[parent[i]];
      i = parent[i];
    }
    return i;
  }

  /** Whether each piece goes with what was cut off: by where it lies, or else by which bones it follows more. */
  sides(plane: CutPlane | null): Map<number, boolean> {
    const sums = new Map<number, number>();
    const { position } = this.g.attributes;
    for (const v of this.touched) {
      const side = plane
        ? (position.getX(v) - plane.p.x) * plane.n.x +
          (position.getY(v) - plane.p.y) * plane.n.y +
          (position.getZ(v) - plane.p.z) * plane.n.z
        : this.weightOn(v, true) - this.weightOn(v, false);
      const root = this.root(v);
      sums.set(root, (sums.get(root) ?? 0) + side);
    }
    return new Map([...sums].map(([root, sum]) => [root, sum > 0]));
  }

  /** Moves a vertex's hold on the other side over to one bone. */
  bindTo(v: number, bone: SkinBone, goes: boolean): void {
    const { skinIndex } = this.g.attributes;
    for (let k = 0; k < 4; k++) {
      const held = skinIndex.getComponent(v, k);
      if (goes ? held === this.stump : this.away.has(held)) skinIndex.setComponent(v, k, bone);
    }
  }

  private weightOn(v: number, far: boolean): number {
    const { skinIndex, skinWeight } = this.g.attributes;
    let sum = 0;
    for (let k = 0; k < 4; k++) {
      const bone = skinIndex.getComponent(v, k);
      if (far ? this.away.has(bone) : bone === this.stump) sum += skinWeight.getComponent(v, k);
    }
    return sum;
  }

  private join(): void {
    const { g } = this;
    const near = new Set(this.touched);
    const corners = g.index?.count ?? g.attributes.position.count;
    const corner = (i: number) => g.index?.getX(i) ?? i;
    for (let i = 0; i < corners; i += 3) {
      const [a, b, c] = [corner(i), corner(i + 1), corner(i + 2)];
      if (!near.has(a) && !near.has(b) && !near.has(c)) continue;
      this.unite(a, b);
      this.unite(a, c);
    }
    const places = new Map<string, number>();
    const { position } = g.attributes;
    for (const v of this.touched) {
      const key = [position.getX(v), position.getY(v), position.getZ(v)]
        .map((m) => Math.round(m * WELD))
        .join();
      const other = places.get(key);
      if (other === undefined) places.set(key, v);
      else this.unite(v, other);
    }
  }

  private unite(a: number, b: number): void {
    this.parent[this.root(a)] = this.root(b);
  }
}
