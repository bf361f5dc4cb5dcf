// sheet.ts: the structure of one breakable panel: a door leaf, a pane or a car's window. A grid of small cells, each
// bonded to its neighbours; blows take cells, cracks take bonds, and what no longer holds together is a piece of its own.
//
// Sheet coordinates are metres: u from 0 to w across (a door's hinges are at u = 0), v from 0 to h upwards, z through the
// thickness. Whatever is drawn for a sheet has them as its local x and y.

import {
  type BufferGeometry,
  DataTexture,
  type IUniform,
  NearestFilter,
  RGFormat,
  type Texture,
  Vector2,
  type Vector3,
} from 'three';
import { randomizer } from '../../core/random';
import { charBurns, heirOf } from './charred';
import { BLANK, CrackPicture } from './cracks';
import { crack, hurt, loosen, necks } from './damage';
import { edgeGeometry } from './edges';
import { FRAME, GLASS, PROPS, type SheetMaterial, type SheetProps } from './materials';
import { BURNT, type MELTED, type MeltedHole, melt } from './melted';
import { countBonds, cutOutlines, inShapeCells, pixelMap, pixelsOf } from './outlines';
import { components, hingeI, type SheetComponent, type SheetStats, stats } from './pieces';
import { rects, type SheetRect } from './shapes';

const CELL_AREA = 0.0016; // m2, to which PROPS belongs
const NEVER_THERE = 255; // in the mask, of cells off a panel that is no rectangle
const GLASS_THICK = 0.006; // m

export interface SheetOptions {
  w: number; // m
  h: number;
  t: number; // m, thickness of all but the glass
  cell: number; // m, wanted edge of a cell
  body: SheetMaterial;
  matAt?: (u: number, v: number) => number; // BODY everywhere when absent
  glassT?: number; // m, 0.006 when absent
  anchor?: (i: number, j: number, mat: number) => number; // what holds a cell, as bits that only the owner knows
  seed?: number; // of outlines and strengths
  shape?: (u: number, v: number) => boolean; // whether a point lies on a panel that is no rectangle
}

/** Shared by everything that is drawn for the panel: a new value shows on all of it. */
export interface SheetUniforms {
  uMask: IUniform<Texture>; // the piece under each point, 0 in holes; and whether it is on the panel
  uCrack: IUniform<Texture>; // red: how strong a crack is
  uSheet: IUniform<Vector2>; // m
  uCells?: IUniform<Vector2>; // columns and rows, of what can break
}

export class Sheet {
  readonly w: number;
  readonly h: number;
  readonly t: number;
  readonly glassT: number;
  readonly bodyKind: SheetMaterial;
  readonly seed: number;
  readonly anchor: SheetOptions['anchor'];

  // The grid. Cell (i, j) is c = j * nu + i, row 0 lowest.
  readonly nu: number;
  readonly nv: number;
  readonly cw: number; // m
  readonly ch: number;
  readonly VX: Float32Array; // its corners as they really run, (nu + 1) * (nv + 1)
  readonly VY: Float32Array;

  // Of every cell
  readonly mat: Uint8Array;
  readonly alive: Uint8Array;
  readonly hp: Float32Array;
  readonly owner: Uint8Array; // id of the piece it belongs to, 1..254; 0: none
  readonly bh: Float32Array; // bond to the right neighbour, broken at 0 and below
  readonly bv: Float32Array; // to the upper one
  readonly inShape: Uint8Array;
  readonly held: Uint8Array; // on the outline, where a frame would hold it
  readonly crackT: Float32Array; // what cracks took from its bonds: 2c from bh, 2c + 1 from bv

  // Bonds in each line between two rows or columns, without those of glass, in a whole panel
  readonly rowN: Uint16Array;
  readonly colN: Uint16Array;

  // The mask: which cell lies under each of its pixels, rows from v = 0 up
  readonly TW: number;
  readonly TH: number;
  pix: Uint32Array;
  readonly clip: Uint8Array | null; // whether the pixel is on the panel; null when all are
  solid: Uint8Array | null = null; // 255, falling to 0 over the rims of what heat took; null without any
  readonly maskTex: DataTexture;
  dirtyMask = true;
  torn = false; // a cell or a bond has gone since the owner last looked for pieces

  readonly U: SheetUniforms;
  readonly cv: CrackPicture;
  killed: number[] = []; // cells that died since the owner last threw their splinters
  burnt: Uint8Array | null = null; // BURNT or MELTED for each cell that heat took, made for the first of them
  readonly holes: MeltedHole[] = [];

  // Working room of `components`, `necks` and `rects`, made at the first damage
  stack: Int32Array | null = null;

  private resets = 0;

  constructor({ w, h, t, cell, body, matAt, glassT, anchor, seed, shape }: SheetOptions) {
    this.w = w;
    this.h = h;
    this.t = t;
    this.glassT = glassT || GLASS_THICK;
    this.bodyKind = body;
    this.anchor = anchor;
    this.seed = seed || 1;

    const nu = Math.max(2, Math.round(w / cell));
    const nv = Math.max(2, Math.round(h / cell));
    const n = nu * nv;
    this.nu = nu;
    this.nv = nv;
    this.cw = w / nu;
    this.ch = h / nv;
    this.mat = materials(this, matAt);
    this.alive = new Uint8Array(n);
    this.hp = new Float32Array(n);
    this.owner = new Uint8Array(n);
    this.bh = new Float32Array(n);
    this.bv = new Float32Array(n);
    this.crackT = new Float32Array(2 * n);

    const pixels = pixelsOf(cell);
    this.TW = nu * pixels;
    this.TH = nv * pixels;
    this.VX = new Float32Array((nu + 1) * (nv + 1));
    this.VY = new Float32Array((nu + 1) * (nv + 1));
    cutOutlines(this, randomizer(this.seed));
    this.pix = pixelMap(this);
    const { clip, inShape, held } = inShapeCells(this, shape);
    this.clip = clip;
    this.inShape = inShape;
    this.held = held;
    const { rowN, colN } = countBonds(this);
    this.rowN = rowN;
    this.colN = colN;

    this.maskTex = new DataTexture(new Uint8Array(2 * this.TW * this.TH), this.TW, this.TH, RGFormat);
    this.maskTex.magFilter = this.maskTex.minFilter = NearestFilter;
    this.U = {
      uMask: { value: this.maskTex },
      uCrack: { value: BLANK },
      uSheet: { value: new Vector2(w, h) },
      uCells: { value: new Vector2(nu, nv) },
    };
    this.cv = new CrackPicture(w, h, this.U);
    this.reset();
  }

  prop(mat: number): SheetProps {
    return mat === GLASS ? PROPS.glass : mat === FRAME ? PROPS.frame : PROPS[this.bodyKind];
  }

  /** Hit points of a whole cell, about. */
  full(mat: number): number {
    return (this.prop(mat).hp * this.cw * this.ch) / CELL_AREA;
  }

  /** As new, all one piece; along the same outlines, but no two panels break alike. */
  reset(): void {
    const { mat, nu, nv, bh, bv } = this;
    const strength = randomizer(this.seed * 7919 + 13 + this.resets++);
    const area = (this.cw * this.ch) / CELL_AREA;
    const edge = Math.sqrt(area);
    for (let c = 0; c < mat.length; c++) {
      const own = this.prop(mat[c]);
      this.hp[c] = own.hp * area * (0.85 + 0.3 * strength());
      bh[c] = own.bh * edge * (0.8 + 0.4 * strength());
      bv[c] = own.bv * edge * (0.8 + 0.4 * strength());
      // Where materials meet, the weaker one gives way
      if (c % nu < nu - 1 && mat[c + 1] !== mat[c]) {
        bh[c] = Math.min(own.bh, this.prop(mat[c + 1]).bh) * edge;
      }
      if (c < nu * (nv - 1) && mat[c + nu] !== mat[c]) {
        bv[c] = Math.min(own.bv, this.prop(mat[c + nu]).bv) * edge;
      }
    }
    this.alive.set(this.inShape);
    this.owner.set(this.inShape);
    this.crackT.fill(0);
    this.burnt = null;
    if (this.solid) this.pix = pixelMap(this);
    this.solid = null;
    this.holes.length = 0;
    this.torn = false;
    this.killed.length = 0; // a mended panel throws no splinters of its old self
    this.dirtyMask = true;
    this.updateMask();
    this.cv.clear();
  }

  /** The cell under a point, as its outline really runs; -1 off the panel. */
  cellAt(u: number, v: number): number {
    const { w, h, TW, TH } = this;
    if (u < 0 || v < 0 || u > w || v > h) return -1;
    const x = Math.min(TW - 1, Math.floor((u / w) * TW));
    const y = Math.min(TH - 1, Math.floor((v / h) * TH));
    return this.pix[y * TW + x];
  }

  /** Shows who owns what; nothing unless `dirtyMask`. */
  updateMask(): void {
    if (!this.dirtyMask) return;
    this.dirtyMask = false;
    const { pix, alive, owner, inShape, clip, burnt, maskTex } = this;
    const charred = burnt !== null && this.holes.length === 0 && this.bodyKind === 'wood';
    if (charred) {
      this.solid ??= new Uint8Array(pix.length).fill(255);
      charBurns(this, burnt, this.solid);
    }
    const { solid } = this;
    const { data } = maskTex.image;
    if (!data) return;
    const shown = new Uint8Array(alive.length);
    for (let c = 0; c < shown.length; c++) {
      const eaten = solid && burnt?.[c]; // `solid` says where the hole's rim is
      shown[c] = alive[c] || eaten ? owner[c] : inShape[c] ? 0 : NEVER_THERE;
    }
    for (let k = 0; k < pix.length; k++) {
      const c = pix[k];
      const besideRim = charred && burnt[c] && !alive[c] && solid && solid[k] > 0;
      data[2 * k] = besideRim ? heirOf(this, k) : shown[c];
      data[2 * k + 1] = clip && !clip[k] ? 0 : solid ? solid[k] : 255;
    }
    maskTex.needsUpdate = true;
  }

  /** `pts`: u, v, u, v ...; `width` in m; `alpha` 0..1. Only drawn: `crack` takes from the bonds. */
  drawLine(pts: readonly number[], width: number, alpha: number): void {
    this.cv.line(pts, width, alpha);
  }

  dot(u: number, v: number, r: number, alpha: number): void {
    this.cv.dot(u, v, r, alpha);
  }

  /** Takes hit points; true when the cell died of it. */
  hurt(c: number, amount: number): boolean {
    return hurt(this, c, amount);
  }

  /** The same by heat. It goes on where the cell was: how much it has taken there shapes the hole. */
  burn(c: number, amount: number): void {
    if (this.burnt?.[c] === BURNT) this.hp[c] -= amount;
    else if (hurt(this, c, amount)) this.lose(c, BURNT);
  }

  /** A round hole, in which cells go without a splinter. */
  melt(u: number, v: number, R: number): void {
    melt(this, u, v, R);
  }

  lose(c: number, how: typeof BURNT | typeof MELTED): void {
    this.alive[c] = 0;
    this.torn = true;
    this.burnt ??= new Uint8Array(this.mat.length);
    this.burnt[c] = how;
  }

  /** Takes from every bond that the line crosses; how many broke. */
  crack(pts: readonly number[], amount: number): number {
    return crack(this, pts, amount);
  }

  /** Takes from the four bonds round a cell, more or less `amount` each. */
  loosen(c: number, amount: number): void {
    loosen(this, c, amount);
  }

  /** What still holds together, by the lowest cell of each. */
  components(): SheetComponent[] {
    return components(this);
  }

  /** Cuts a piece where a thin neck can't carry it, with at least `minSide` cells on each side; how many cuts. */
  necks(pid: number, minSide: number): number {
    return necks(this, pid, minSide);
  }

  /** Of at least one cell. */
  stats(cells: readonly number[]): SheetStats {
    return stats(this, cells);
  }

  /** kg m2 about the line u = 0. */
  hingeI(cells: readonly number[]): number {
    return hingeI(this, cells);
  }

  /** The largest rectangles that the cells fill, to collide with. */
  rects(cells: readonly number[], max = 6): SheetRect[] {
    return rects(this, cells, max);
  }

  /** The faces along which the piece broke; null when it is whole. */
  edgeGeometry(cells: readonly number[], pid: number): BufferGeometry | null {
    return edgeGeometry(this, cells, pid);
  }

  center(c: number, out: Vector3): Vector3 {
    return out.set(((c % this.nu) + 0.5) * this.cw, (Math.floor(c / this.nu) + 0.5) * this.ch, 0);
  }
}

function materials({ nu, nv, cw, ch }: Sheet, matAt: SheetOptions['matAt']): Uint8Array {
  const mat = new Uint8Array(nu * nv);
  if (matAt)
    for (let c = 0; c < mat.length; c++)
      mat[c] = matAt(((c % nu) + 0.5) * cw, (Math.floor(c / nu) + 0.5) * ch);
  return mat;
}
