/*
 * Runs the blood surface against a renderer that draws nothing, and compares what each slot would
 * show with what its tile was given. Painting queues work, `flush` hands it to that renderer, and
 * the ledger reads the passes' instance data to keep a list of seeds per slot. The lists are up to
 * date only right after a flush, which is when the tests look.
 */
import {
  BoxGeometry,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  Vector4,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from 'three';
import { expect, test } from 'vitest';
import { trialWorld } from '../../body/ragdoll/trial';
import { randomizer } from '../../core/random';
import { NALL, NSLOT, SLOT, SLOT_C, SPR, SPR_C } from './atlas';
import { BloodSurface } from './blood-surface';
import { BR, TILE } from './brushes';
import type { SurfaceFace } from './faces';
import type { InstancedPass } from './passes';

/** Draws like the renderer, but keeps only which marks lie in which slot. A mark's seed tells it from the others. */
class Ledger {
  readonly marks = Array.from({ length: NALL }, (): number[] => []);
  /** What the main atlas's smaller copies show from afar. */
  readonly small = Array.from({ length: NSLOT }, (): number[] => []);
  private target: WebGLRenderTarget | null = null;
  private readonly scissor = new Vector4();
  private level = 0;

  constructor(private readonly surf: BloodSurface) {
    const { render, clear } = this;
    const renderer = {
      state: { scissor: this.scissor.copy.bind(this.scissor) },
      render: render.bind(this),
      clear: clear.bind(this),
      // Later clears and draws go by the target and mip level set here.
      setRenderTarget: (target: WebGLRenderTarget | null, _face = 0, level = 0) => {
        this.target = target;
        this.level = level;
      },
      getRenderTarget: () => null,
      setClearColor() {},
      getClearColor() {},
      getClearAlpha: () => 1,
    };
    Object.assign(surf, { renderer: renderer as unknown as WebGLRenderer });
  }

  /**
   * From a pixel corner to the slot's number, row by row; the coarse atlas counts on from NSLOT.
   */
  private slotAt(x: number, y: number, main: boolean): number {
    return main ? (y / SLOT) * SPR + x / SLOT : NSLOT + (y / SLOT_C) * SPR_C + x / SLOT_C;
  }

  private clear(): void {
    const lists = this.level === 0 ? this.marks : this.small;
    // The scissor is in pixels of the mip level, so it is scaled back up: at level 1, SLOT / 2
    // becomes SLOT.
    const [x, y] = [this.scissor.x << this.level, this.scissor.y << this.level];
    if (this.target!.scissorTest) lists[this.slotAt(x, y, this.target === this.surf.rt)] = [];
    else for (const list of lists) list.length = 0;
  }

  /** All passes of an atlas, in their order, or one of them alone. */
  private render(drawn: Object3D): void {
    for (const pass of this.surf.passes!.all) {
      if (pass.squares === drawn || (pass.scene === drawn && pass.squares.visible)) this.draw(pass);
    }
    // With automatic mipmaps a render into the main atlas refreshes the smaller copies of every
    // slot. The lists are copied, so that marks pushed later don't show up there too soon.
    if (this.target !== this.surf.rt || !this.surf.rt.texture.mipmapsAutoUpdate) return;
    for (let s = 0; s < NSLOT; s++) this.small[s] = [...this.marks[s]];
  }

  private draw(pass: InstancedPass): void {
    const { cpUp, cpDown } = this.surf.passes!;
    const main = this.target === this.surf.rt;
    const copies = pass === cpUp || pass === cpDown;
    // Numbers per instance. Both kinds begin with the target corner; a copy has its source at 8, a
    // mark its brush at 12 and its seed at 14.
    const stride = copies ? 12 : 20;
    for (let o = 0; o < pass.n * stride; o += stride) {
      const [x, y] = pass.data.subarray(o);
      const to = this.slotAt(x, y, main);
      const lists = this.level === 0 ? this.marks : this.small;
      if (copies) lists[to] = [...this.marks[this.sourceOf(pass.data.subarray(o + 8), main)]];
      else if (pass.data[o + 12] !== BR.ERASE) this.marks[to].push(pass.data[o + 14]);
    }
  }

  /**
   * Dividing by `texel` turns shares of the source atlas into pixels. Rounding down to the slot's
   * side finds the corner even from a point inside: with a side of 64, pixel 64.5 gives 64.
   */
  private sourceOf([u, v, , texel]: Float32Array, main: boolean): number {
    const side = main ? SLOT_C : SLOT;
    const corner = (share: number) => Math.floor(share / texel / side) * side;
    return this.slotAt(corner(u), corner(v), !main);
  }
}

const crate = () => new Mesh(new BoxGeometry(3, 3, 3), new MeshStandardMaterial());
const byAge = (a: number, b: number) => a - b; // a flush draws pools after drops
const tileOf = (surf: BloodSurface, f: SurfaceFace, tu: number, tv: number) =>
  (f.py + tv) * surf.PT_W + f.px + tu;

test('through a long fight every mark stays on its own tile, whatever moves, fades, is mopped or cleared', () => {
  const random = randomizer(5);
  const below = (n: number) => Math.floor(random() * n);
  const surf = new BloodSurface(null, trialWorld());
  const ledger = new Ledger(surf);
  const body = surf.addBody(crate())!;
  const painted = new Map<number, number[]>(); // by tile
  const strayed: number[] = [];
  // At full size the marks must match exactly; the smaller copies may lack some, but must not show
  // another tile's.
  const check = () => {
    for (const [pi, marks] of painted) {
      const s = surf.pt[pi];
      if (s >= 0 && ledger.marks[s].toSorted(byAge).join() !== marks.join()) strayed.push(pi);
      const own = new Set(marks);
      if (s >= 0 && s < NSLOT && ledger.small[s].some((mark) => !own.has(mark))) strayed.push(pi);
    }
  };

  for (let n = 1; n <= 60_000; n++) {
    const onBody = below(30) === 0;
    const face = onBody ? body.face0 + below(6) : 0;
    const f = surf.faces[face];
    // Most of the fight goes on in a small place; the rest needs more tiles than there are
    const wide = onBody ? 6 : below(2) ? 15 : 90;
    // 90 by 90 makes 8100 tiles for 576 + 4096 slots, so paint has to move and get lost.
    const [tu, tv] = [below(wide), below(wide)];
    const pi = tileOf(surf, f, tu, tv);
    // Without a slot the tile has lost its former paint, so its list starts anew.
    if (!(surf.pt[pi] >= 0)) painted.set(pi, []);
    const [u, v] = [f.u0 + TILE * (tu + 0.5), f.v0 + TILE * (tv + 0.5)];
    const p = f.axis === 0 ? [u, 0, v] : f.axis === 1 ? [u, v, 0] : [0, v, u];
    const type = [BR.DROP, BR.POOL, BR.MIST, BR.SOOT][below(4)];
    surf.paint(p[0], p[1], p[2], 0, 1, 0, type, 0.01, 0.01, 1, 0, 0, 0.3, n, 0, 0, 0, 0, face);
    if (surf.pt[pi] >= 0) painted.get(pi)!.push(n);
    if (below(40) === 0) surf.clearBody(body);
    if (below(40) === 0 && !onBody) surf.wipe(p[0], 0, p[2], 0, 1, 0, 0.9, 3, 1, 0, 0, 0.5);
    // About 60 marks gather before each flush, so moves and releases meet work that is still
    // queued.
    if (below(60) > 0) continue;
    surf.time += 0.3;
    surf.flush(0.1);
    if (below(20) === 0) check();
  }
  surf.flush(0.3);
  check();
  expect(strayed).toEqual([]);
  expect(surf.missed).toBe(0);
  // Both atlases must have been well filled, or the fight would have proved little.
  expect(surf.tilesText).toMatch(/^5\d\d\/576 low [34]\d\d\d\/4096 miss 0$/);
});

test('a frame without new marks asks nothing of the graphics card', () => {
  const surf = new BloodSurface(null, trialWorld());
  const ledger = new Ledger(surf);
  surf.paint(0.2, 0, 0.2, 0, 1, 0, BR.DROP, 0.01, 0.01, 1, 0, 0, 1, 7);
  surf.flush(0.1);
  expect(ledger.marks[0]).toEqual([7]);
  const busy = () => {
    throw new Error('The renderer was asked for something.');
  };
  // Even reading a property throws, before any call.
  Object.assign(surf, { renderer: new Proxy({}, { get: busy, set: busy }) });
  surf.time += 1;
  surf.flush(1);
});

test('old paint far from the player gives way first: it blurs, later fades, and stays when it is painted again', () => {
  const surf = new BloodSurface(null, trialWorld());
  const [floor] = surf.faces;
  const slotAt = (tu: number, tv: number) => surf.pt[tileOf(surf, floor, tu, tv)];
  const mark = (type: number, tu: number, tv: number, amount: number) => {
    const [x, z] = [floor.u0 + TILE * (tu + 0.5), floor.v0 + TILE * (tv + 0.5)];
    surf.paint(x, 0, z, 0, 1, 0, type, 0.01, 0.01, 1, 0, 0, amount, 0.5);
  };
  const middle = Math.floor(floor.nu / 2);
  mark(BR.DROP, middle, middle, 1); // at the player's feet
  // 606 tiles want 576 main slots, so the earliest, up to about n = 30, turn coarse; tile (0, 5)
  // has n = 150 and stays sharp. The middle is older still, but nearness counts as up to 300 s
  // younger, and the loop lasts only 61 s.
  for (let n = 0; n < NSLOT + 30; n++) {
    surf.time += 0.1;
    mark(BR.DROP, n % 30, Math.floor(n / 30), 1);
    // A slot with queued work can't give way, so each mark is drawn at once.
    surf.flush(0.1);
  }
  const blurred = [slotAt(middle, middle), slotAt(0, 0), slotAt(29, 0), slotAt(0, 5)].map((s) => s >= NSLOT);
  expect(blurred).toEqual([false, true, true, false]);

  const lasting = () => {
    surf.time += 0.7;
    surf.flush(0.7);
  };
  // Faint marks on ever more tiles, until the first old ones begin to fade.
  for (let n = 0; surf.fading.length === 0; n++) {
    surf.time += 0.01;
    mark(BR.MIST, n % 60, 30 + Math.floor(n / 60), 0.3);
    surf.flush(0.01);
  }
  expect(Math.max(...surf.fading.map(({ s }) => surf.slotT[s]))).toBeLessThan(surf.time - 15);
  const [{ pi: again }, { pi: lost }] = surf.fading;
  // With `row`, undoes `tileOf`.
  const column = (pi: number) => (pi % surf.PT_W) - floor.px;
  const row = (pi: number) => Math.floor(pi / surf.PT_W) - floor.py;
  mark(BR.MIST, column(again), row(again), 0.3);
  // 3.5 s for the fade to end: the repainted tile keeps a slot, the other loses its own.
  for (let n = 0; n < 5; n++) lasting();
  expect([surf.pt[again] >= 0, surf.pt[lost]]).toEqual([true, -1]);
});
