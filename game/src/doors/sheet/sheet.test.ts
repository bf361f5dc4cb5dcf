/*
 * Damages panels and checks what is left: which cells live and hang together, what the mask shows,
 * where the faces of a break stand and which rectangles collide. Unless a test needs another
 * panel, it takes the same wooden leaf of 15 columns and 33 rows, so that cell c is in column c %
 * 15 and the expected numbers follow from the grid. Tests that read the mask call updateMask()
 * after the damage. The last two look at crack lines and at the queue that uploads their pictures.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { burnStrips } from './charred';
import { BLANK, CrackPicture, flushCracks, glassCracks, woodCrack } from './cracks';
import { BODY, GLASS } from './materials';
import { Sheet, type SheetOptions } from './sheet';

/**
 * The fixed seed makes the strengths repeat from run to run, which the numeric bounds below rely
 * on.
 */
const wood = (more: Partial<SheetOptions> = {}): Sheet =>
  new Sheet({ w: 0.9, h: 2, t: 0.042, cell: 0.06, body: 'wood', seed: 7, ...more });

/** Of the cells in a rectangle of columns and rows, the far ends left out. */
const block = ({ nu }: Sheet, i0: number, j0: number, i1: number, j1: number): number[] => {
  const cells: number[] = [];
  for (let j = j0; j < j1; j++) for (let i = i0; i < i1; i++) cells.push(j * nu + i);
  return cells;
};

/**
 * 1e9 is far above the hit points of any material in PROPS.
 */
const kill = (S: Sheet, cells: readonly number[]): void => {
  for (const c of cells) S.hurt(c, 1e9);
};

test('a new wooden leaf is one piece, harder to break across its grain than along it', () => {
  const S = wood();
  expect([S.nu, S.nv]).toEqual([15, 33]);
  expect(S.components()).toHaveLength(1);
  const between = (of: Float32Array, low: number, high: number) => {
    expect(Math.min(...of)).toBeGreaterThan(low);
    expect(Math.max(...of)).toBeLessThan(high);
  };
  // PROPS holds for cells of 4 by 4 cm. These are 6 by 6.06 cm, so 46 hit points become about
  // 104.5, and the bounds lie 15% to either side.
  between(S.hp, 88.8, 120.3);
  between(S.bh, 26.4, 39.9);
  between(S.bv, 90.4, 135.8);
  // Nothing is broken yet, so there are no faces to build, and the result is null instead of an
  // empty geometry.
  expect(S.edgeGeometry(S.components()[0].cells, 1)).toBeNull();
});

test('a crack from top to bottom parts a leaf into two, and tells which of them the hinges hold', () => {
  const S = wood({ anchor: (i) => (i === 0 ? 1 : 0) });
  const line = [6 * S.cw, 0, 6 * S.cw, S.h];
  // The return value counts the bonds that broke. Those across this line hold between 26.4 and
  // 39.9, so 20 breaks none; a second 20 makes 40 and breaks one in every row.
  expect(S.crack(line, 20)).toBe(0);
  expect(S.components()).toHaveLength(1);
  expect(S.crack(line, 20)).toBe(S.nv);
  const [hinged, loose] = S.components();
  expect([hinged.cells.length, hinged.anchor]).toEqual([6 * S.nv, 1]);
  expect([loose.cells.length, loose.anchor]).toEqual([9 * S.nv, 0]);
  // Damage adds up for each grid line, columns at even places and rows at odd ones: 2 * 5 is the
  // line to the right of column 5, and 1 is the line above row 0.
  expect(S.crackT[2 * 5]).toBe(40);
  S.crack([0, S.ch, S.cw, S.ch], 9);
  expect(S.crackT[1]).toBe(9);
  // Inertia grows with the cube of the distance: (0.9^3 - 0.36^3) / 0.36^3 is about 14.6.
  expect(S.hingeI(loose.cells)).toBeGreaterThan(5 * S.hingeI(hinged.cells));
});

test.each([
  { what: 'two cells wide is cut', wide: 2, holds: false },
  { what: 'four cells wide holds', wide: 4, holds: true },
  { what: 'of glass holds', wide: 2, glass: true, holds: true },
])('a neck $what', ({ wide, glass = false, holds }) => {
  const S = wood({ matAt: (_, v) => (glass && v > 0.9 && v < 1.1 ? GLASS : BODY) });
  // Leaves a neck of `wide` columns at the left, three rows high. The middles of rows 15 to 17 lie
  // at 0.94, 1.00 and 1.06 m, inside the band that is glass in the third case.
  kill(S, block(S, wide, 15, S.nu, 18));
  S.necks(1, 30);
  // The first and the last cell lie below and above the neck, so one piece has both only while the
  // neck holds.
  const both = S.components().filter(({ cells }) => cells.includes(0) && cells.includes(S.nu * S.nv - 1));
  expect(both).toHaveLength(holds ? 1 : 0);
});

test('holes show in the mask, have faces as thick as the panel, and cells die once', () => {
  const S = wood();
  const hole = block(S, 5, 10, 8, 13);
  kill(S, hole);
  // A dead cell can't be killed again: hurt() says false, and `killed` doesn't list it twice.
  expect(S.hurt(hole[0], 5)).toBe(false);
  expect(S.killed).toEqual(hole);
  S.updateMask();
  const shown = (c: number) => {
    const at = S.center(c, new Vector3());
    const pixel = Math.floor((at.y / S.h) * S.TH) * S.TW + Math.floor((at.x / S.w) * S.TW);
    // Two bytes a pixel: the piece's id, then how far the pixel is on the panel. Id 0 is no piece.
    return S.maskTex.image.data?.[2 * pixel];
  };
  expect(shown(hole[4])).toBe(0);
  expect(shown(0)).toBe(1);

  const [{ cells }] = S.components();
  const faces = S.edgeGeometry(cells, 1);
  const { position, normal } = faces?.attributes ?? {};
  const middle = S.center(hole[4], new Vector3());
  for (let k = 0; k < position.count; k++) {
    const inwards = new Vector3(middle.x - position.getX(k), middle.y - position.getY(k), 0);
    const deep = Math.abs(position.getZ(k));
    expect(deep).toBeLessThan(0.0211);
    // A hole of 3 by 3 cells has 12 sides, each a face of two triangles, so the first 72 corners
    // are the faces.
    if (k >= 12 * 6) continue; // what bristles from them
    // Faces must look into the hole, or they would be culled from the side where one sees them.
    expect(inwards.dot(new Vector3().fromBufferAttribute(normal, k))).toBeGreaterThan(0);
    expect(deep).toBeCloseTo(0.021);
  }
});

test('a hole burnt into wood runs smoothly past its cells, and has its faces where the wood ends for the eye', () => {
  const S = wood();
  const [u, v] = [0.45, 1];
  const off = (x: number, y: number) => Math.hypot(x - u, y - v);
  const at = new Vector3();
  for (let c = 0; c < S.alive.length; c++) {
    S.center(c, at);
    // The heat falls from 300 in the middle to 0 at 0.3 m.
    S.burn(c, 300 * Math.max(0, 1 - off(at.x, at.y) / 0.3)); // as a fire in its middle eats
  }
  S.updateMask();
  const left = (x: number, y: number) =>
    S.maskTex.image.data?.[2 * (Math.floor((y / S.h) * S.TH) * S.TW + Math.floor((x / S.w) * S.TW)) + 1];
  const { position } = S.edgeGeometry(S.components()[0].cells, 1)?.attributes ?? {};
  const away = Array.from({ length: position.count }, (_, k) => off(position.getX(k), position.getY(k)));
  expect(Math.max(...away) - Math.min(...away)).toBeLessThan(0.06); // 0.1 by the cells
  away.forEach((r, k) => {
    // A unit vector from the middle of the hole towards this corner of a face.
    const [x, y] = [position.getX(k) - u, position.getY(k) - v].map((d) => d / r);
    // 128 is half on the panel, where the eye sees the edge. It must lie within 1.5 cm of the
    // face, to either side.
    expect(left(u + (r - 0.015) * x, v + (r - 0.015) * y)).toBeLessThan(128);
    expect(left(u + (r + 0.015) * x, v + (r + 0.015) * y)).toBeGreaterThan(128);
  });
});

test.each([
  { wide: 1, stays: 0 },
  { wide: 2, stays: 10 },
])('between two burnt holes, of a strip of $wide cells $stays stay', ({ wide, stays }) => {
  const S = wood();
  // Both holes are five rows high, so a strip two cells wide that stays has 10 cells.
  for (const c of [...block(S, 3, 10, 6, 15), ...block(S, 6 + wide, 10, 10, 15)]) S.burn(c, 1e9);
  burnStrips(S, 1);
  expect(block(S, 6, 10, 6 + wide, 15).filter((c) => S.alive[c])).toHaveLength(stays);
});

test('a bullet hole that fire takes in leaves no crumbs floating in the air', () => {
  const S = wood();
  // Shot first and burnt after, so the fire meets cells that are already dead.
  for (const c of block(S, 6, 13, 8, 15)) S.hurt(c, 1e9);
  for (const c of block(S, 4, 11, 10, 17)) S.burn(c, 1e9);
  S.updateMask();
  const { data } = S.maskTex.image;
  const [px, py] = [S.TW / S.nu, S.TH / S.nv];
  let left = 0;
  // One cell in from the rim of the burnt block, whose shifted corners may rightly leave wood in
  // the outermost cells.
  for (let y = 12 * py; y < 16 * py; y++) {
    for (let x = 5 * px; x < 9 * px; x++) {
      const k = 2 * (y * S.TW + x);
      if (data?.[k] === 1 && data[k + 1] > 127) left++;
    }
  }
  expect(left).toBe(0);
});

test('wood that burns away beside a pane leaves no sliver along it', () => {
  // Glass fills columns 6 to 10, so the burnt block ends right at the pane.
  const S = wood({ matAt: (u) => (u > 0.36 && u < 0.66 ? GLASS : BODY) });
  for (const c of block(S, 2, 10, 6, 20)) S.burn(c, 1e9);
  S.updateMask();
  const { data } = S.maskTex.image;
  const [px, py] = [S.TW / S.nu, S.TH / S.nv];
  let most = 0;
  for (let y = 12 * py; y < 18 * py; y++) {
    // Missing data counts as 255, so that the test can't pass without a mask.
    for (let x = 3 * px; x < 6 * px; x++) most = Math.max(most, data?.[2 * (y * S.TW + x) + 1] ?? 255);
  }
  expect(most).toBe(0);
});

test('a hole melted into steel is round for the eye and for bullets, with a rim as thick as the panel', () => {
  const S = new Sheet({ w: 0.9, h: 2, t: 0.06, cell: 0.1, body: 'steel', seed: 7 });
  const twin = new Sheet({ w: 0.9, h: 2, t: 0.06, cell: 0.1, body: 'steel', seed: 7 });
  const [u, v, R] = [0.43, 1.22, 0.12];
  S.melt(u, v, R);
  expect(S.killed).toEqual([]); // it ran down: no splinters
  for (let k = 0; k < 24; k++) {
    const a = -Math.PI + (Math.PI * k) / 24; // its lower half: above, drops hang into it
    // The rim's waves are at most 4% of R, so 0.85 R lies inside the hole and 1.15 R outside,
    // though the cells are far coarser than that.
    const there = (r: number) => S.alive[S.cellAt(u + r * R * Math.cos(a), v + r * R * Math.sin(a))];
    expect([there(0.85), there(1.15)]).toEqual([0, 1]);
  }
  const { position } = S.edgeGeometry(S.components()[0].cells, 1)?.attributes ?? {};
  for (let k = 0; k < position.count; k++) {
    expect(Math.abs(Math.hypot(position.getX(k) - u, position.getY(k) - v) / R - 0.9)).toBeLessThan(0.2);
    expect(Math.abs(position.getZ(k))).toBeCloseTo(0.03);
  }
  expect(twin.components()[0].cells).toHaveLength(twin.alive.length);
  S.reset();
  // melt() cuts a copy of the pixel map, and reset() must bring back the outline of the twin,
  // which was never melted.
  expect(S.pix).toEqual(twin.pix);
});

test('a mended panel is whole, breaks along the same outlines, and owes no splinters', () => {
  const S = wood();
  // Copies, so that changes made in place can't alter what is compared later.
  const [outline, strengths] = [S.pix.slice(), S.hp.slice()];
  kill(S, block(S, 0, 0, 15, 3));
  S.crack([0, 1, 0.9, 1], 1e9);
  S.reset();
  expect(S.components()).toHaveLength(1);
  expect(S.killed).toEqual([]);
  expect(S.pix).toEqual(outline);
  // Mending draws new strengths, while a new panel of the same seed repeats the first ones.
  expect(S.hp).not.toEqual(strengths);
  expect(wood().hp).toEqual(strengths);
});

test('the glass in a leaf ends in straight lines, along which it gives way first', () => {
  const S = wood({ matAt: (u, v) => (u > 0.24 && u < 0.66 && v > 1.1 && v < 1.8 ? GLASS : BODY) });
  const columns = new Set<string>();
  for (let y = 0; y < S.TH; y++) {
    const row = Array.from(S.pix.subarray(y * S.TW, (y + 1) * S.TW), (c) => S.mat[c]);
    // First and last glass pixel of each mask row. The set ends with one entry only if both sides
    // of the pane are straight.
    if (row.includes(GLASS)) columns.add(`${row.indexOf(GLASS)}-${row.lastIndexOf(GLASS)}`);
  }
  const cell = S.TW / S.nu;
  expect([...columns]).toEqual([`${4 * cell}-${11 * cell - 1}`]);
  const row = 25 * S.nu;
  // Bonds 3 and 10 join wood to glass at the two sides of the pane; bond 2 joins wood to wood.
  expect(Math.max(S.bh[row + 3], S.bh[row + 10])).toBeLessThan(5);
  expect(S.bh[row + 2]).toBeGreaterThan(20);
});

test('a piece collides by its largest rectangles alone', () => {
  const S = wood();
  // An L: the foot has 75 cells and the stile 60, so the foot comes first.
  const corner = [...block(S, 0, 0, 15, 5), ...block(S, 0, 5, 4, 20)];
  const [foot, stile, ...rest] = S.rects(corner);
  expect(rest).toEqual([]);
  expect(foot).toEqual([0, 0, expect.closeTo(0.9), expect.closeTo(5 * S.ch)]);
  expect(stile).toEqual([0, expect.closeTo(5 * S.ch), expect.closeTo(0.24), expect.closeTo(20 * S.ch)]);
  const comb = [1, 3, 5, 7, 9, 11, 13].flatMap((i) => block(S, i, 0, i + 1, 30));
  // Seven teeth of equal size: none is too small, so the limit on their number drops one.
  expect(S.rects(comb)).toHaveLength(6);
  // The lone cell has 1/300 of the large rectangle's area, below the least share of 1/30.
  expect(S.rects([...block(S, 0, 0, 15, 20), 25 * S.nu])).toHaveLength(1);
});

test("a car's window is cut to its opening, and held all round it", () => {
  const S = new Sheet({
    ...{ w: 1, h: 0.5, t: 0.005, cell: 0.04, body: 'glass' },
    matAt: () => GLASS,
    // A triangle under the slanting line v = u / 2. At u = 0.5 it ends at 0.25, so the point at
    // 0.248 is on the outline, while (0.7, 0.15) is well inside.
    shape: (u, v) => v < 0.5 * u,
  });
  expect(S.alive[S.cellAt(0.1, 0.4)]).toBe(0);
  const onEdge = S.cellAt(0.5, 0.248);
  expect([S.alive[onEdge], S.held[onEdge], S.held[S.cellAt(0.7, 0.15)]]).toEqual([1, 1, 0]);
  // The far corner still counts as the last cell, even though the shape leaves it out: cellAt()
  // tells the place in the grid, not whether there is anything.
  expect(S.cellAt(1, 0.5)).toBe(S.nu * S.nv - 1);
  expect(S.cellAt(-0.001, 0.2)).toBe(-1);
});

test('glass cracks like a web, wood along its grain', () => {
  const { rays, rings } = glassCracks(0.5, 0.5, 0.3, 8);
  expect(rays.length).toBeGreaterThanOrEqual(8);
  expect(rings.length).toBeGreaterThanOrEqual(8);
  expect(rings.length).toBeLessThanOrEqual(16);
  const [long, short] = woodCrack(0.4, 1, 0.3);
  // Height of the line's end above the point that was hit, which is at 1 m.
  const reach = (line: number[]) => line[line.length - 1] - 1;
  expect(Math.abs(reach(long))).toBeCloseTo(0.3, 1);
  expect(Math.abs(reach(short))).toBeCloseTo(0.18, 1);
  // A negative product means that the two run opposite ways.
  expect(reach(long) * reach(short)).toBeLessThan(0);
});

afterEach(() => vi.unstubAllGlobals());

test('of many panels that crack at once, a few a frame show it, those first that cracked first', () => {
  // With an empty document, document.createElement would throw, so the pictures have to do without
  // a canvas.
  vi.stubGlobal('document', {});
  vi.stubGlobal('performance', { now: () => 0 }); // or a busy computer would show fewer
  const panels = Array.from({ length: 6 }, () => wood().cv);
  // three raises a texture's version when needsUpdate is set, so this counts the uploads asked
  // for.
  const uploads = () => panels.map(({ tex }) => tex?.version ?? 0);
  expect(panels.every(({ tex }) => tex === null)).toBe(true);
  for (const cv of panels) cv.line([0, 0, 1, 1], 0.002, 0.9);
  // A second line on a panel that already waits must not cost it a second upload.
  panels[0].line([0, 1, 1, 0], 0.002, 0.9);
  expect(uploads()).toEqual([0, 0, 0, 0, 0, 0]);
  flushCracks(4);
  expect(uploads()).toEqual([1, 1, 1, 1, 0, 0]);
  panels[0].clear();
  // Cleared while it still waits, so it gives up its place and the next flush uploads only the
  // last panel.
  panels[4].clear();
  flushCracks(4);
  expect(uploads()).toEqual([1, 1, 1, 1, 0, 1]);
  expect(panels.map(({ U }) => U.uCrack.value !== BLANK)).toEqual([false, true, true, true, false, true]);
  // 420 px per m: 0.9 * 420 and 2 * 420. A panel 3 m wide gets fewer, as 3 * 341.3 is 1024.
  expect(panels[0].tex?.image).toMatchObject({ width: 378, height: 840 });
  expect(new CrackPicture(3, 1.2, panels[0].U).dens).toBeCloseTo(341.3, 1);
});
