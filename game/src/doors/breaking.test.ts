/*
 * Panels are cut, shot and taken off their hinges, and the pieces that come of it are followed:
 * which hang on, which fall, how they come to rest and whether mending brings them back. Many
 * tests cut a line through the sheet and regroup at once; others queue the regrouping and let time
 * run. Lengths are in metres on the panel, from its lower corner at the hinges.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { DoorKind, WindowSpec } from '../world/course';
import type { DoorPiece } from './records';
import { doorHub, LEAF } from './trial';

const AHEAD = new Vector3(0, 0, -1);

/**
 * Read anew at each call, since regrouping and mending change which pieces a door has.
 */
const live = ({ doors }: ReturnType<typeof doorHub>) => doors.doors[0].ents;

/** A line right through the panel, and everything along it is regrouped. */
function cut(trial: ReturnType<typeof doorHub>, ...line: number[]): DoorPiece[] {
  const [door] = trial.doors.doors;
  // So much strain parts whatever the line crosses. Regrouping directly, not through the queue,
  // has the new pieces ready on return.
  door.sheet.crack(line, 1e9);
  trial.doors._restructure(door, null);
  return door.ents;
}

/** Rays of the walls of a map: as many as the metro has, and more. */
const windows = Array.from(
  { length: 80 },
  (_, i): WindowSpec => ({ cx: 20 + i, cy: 1, cz: 9, sx: 0.9, sy: 1, sz: 0.02 }),
);

test.each([
  { what: 'in a doorway, pushed from behind', side: 1, walls: true },
  { what: 'in a doorway, pushed from the front', side: -1, walls: true },
  { what: 'on a map with many windows', side: 1, walls: false, windows },
])(
  'a leaf without hinges $what falls that way in one piece and lies still',
  ({ side, walls, windows: more }) => {
    // The two walls leave an opening from -0.01 to 0.91 m, a centimetre more than the leaf on
    // either side, so it can easily catch while it falls.
    const doorway = [
      [-0.55, 1.35, 0, 1.08, 2.7, 0.2],
      [1.46, 1.35, 0, 1.1, 2.7, 0.2],
    ] as const;
    const trial = doorHub([{ kind: 'wood', ...LEAF }], walls ? doorway : [], more);
    const { doors, leaf, run, game } = trial;
    const sound = vi.spyOn(game.audio, 'door');
    leaf.pushSide = side;
    doors.damage(leaf, 0, 1e3);
    // One hinge gone: the leaf is no longer latched and sags, but the other still holds it.
    expect([leaf.free, leaf.latched, leaf.sag < 0]).toEqual([null, false, true]);
    doors.damage(leaf, 1, 1e3);
    let highest = 0;
    const foot = new Vector3();
    for (let t = 0; t < 5; t += 0.1) {
      run(0.1);
      // Follows the middle of the bottom edge, which must stay low: a leaf that tips over its foot
      // should not kick it up.
      highest = Math.max(highest, foot.set(0.45, 0, 0).applyMatrix4(leaf.M).y);
    }
    expect(live(trial)).toEqual([leaf]);
    expect(sound).toHaveBeenCalledWith('slam', expect.anything(), 'wood', expect.any(Number));
    expect(highest).toBeLessThan(0.2);
    expect(leaf.free?.pos.y).toBeLessThan(0.04);
    // Multiplied by the side, so that one check serves both directions.
    expect(side * (leaf.free?.pos.z ?? 0)).toBeGreaterThan(0.7);
    // Kept as numbers, because the vector itself would equal itself even if it had been moved.
    const { x, y, z } = leaf.free?.pos ?? foot;
    run(1);
    expect(leaf.free?.pos).toEqual(new Vector3(x, y, z));
    expect(leaf.still).toBe(true);
    // Each push alone would give 0.2 m/s, and sixty of them 12 m/s, or 1.2 m in the 0.1 s that
    // follow. Yet the leaf must stay within 0.05 m sideways, while the single push upwards still
    // lifts it.
    for (let n = 0; n < 60; n++) doors.impulse(leaf, x, y, z, 0.2 * leaf.mass, 0, 0); // feet against it
    doors.impulse(leaf, x, y, z, 0, leaf.mass, 0);
    run(0.1);
    expect(leaf.free?.pos.y).toBeGreaterThan(y + 0.03);
    expect(leaf.free?.pos.x).toBeCloseTo(x, 1);
  },
);

test('a leaf sawn across hangs on as two, each on its hinge, and a loose half falls past a hanging one', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const [lower, upper, ...more] = cut(trial, 0, 1.2, 0.9, 1.2);
  // The masks are the bits of the hinges: 1 for the lower, 2 for the upper. Each half keeps just
  // the one on its side of the cut at 1.2 m.
  expect([lower.hingeMask, upper.hingeMask, more.length]).toEqual([1, 2, 0]);
  expect([lower.free, upper.free, upper.latched]).toEqual([null, null, false]);
  for (let frame = 0; frame < 2; frame++) trial.doors.flushCracks(1);
  expect([lower.edge, upper.edge]).not.toContain(null); // both show where they broke

  const other = doorHub([{ kind: 'wood', ...LEAF }]);
  // With the lower hinge worn out beforehand, the lower half has nothing to hold it. Sorting makes
  // the check independent of the order of the pieces.
  other.doors.doors[0].hp[0] = 0;
  const halves = cut(other, 0, 1.2, 0.9, 1.2);
  expect(halves.map(({ free, hingeMask }) => [free !== null, hingeMask]).sort()).toEqual([
    [false, 2],
    [true, 0],
  ]);
});

test('a leaf that is hit in every frame still shows where it breaks', () => {
  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  // A new cell dies and a new regrouping is queued in each frame, so drawing the broken edge must
  // not wait for a frame without hits.
  for (let frame = 0; frame < 4; frame++) {
    leaf.sheet.hurt(200 + frame, 1e9);
    doors._damageAt(leaf, 300, 0.03, 1.2, 400);
    doors._queue(leaf.door, AHEAD, 1);
    run(1 / 60);
    doors.flushCracks(1);
  }
  expect(leaf.edge).not.toBeNull();
});

test('an island in a pane falls out and shatters on the floor; the rest stays in its frame until the button mends it', () => {
  const pane = { kind: 'pane', z: 12, y: 0.8, w: 1, h: 1 } as const;
  const trial = doorHub([
    { ...pane, x: -13 }, // in the lab's glass room
    { ...pane, x: 0 },
  ]);
  const { doors, game, run } = trial;
  const [, elsewhere] = doors.doors;
  elsewhere.sheet.hurt(0, 1e9);
  const impact = vi.spyOn(game.audio, 'impact');
  // The last point repeats the first: without a closed line the square would stay joined to the
  // pane.
  const pieces = cut(trial, 0.3, 0.3, 0.7, 0.3, 0.7, 0.7, 0.3, 0.7, 0.3, 0.3);
  expect(pieces.map(({ fixed, free }) => [fixed, free !== null])).toEqual([
    [true, false],
    [false, true],
  ]);
  // Enough for the fall: from 1.1 m above the floor it takes about half a second.
  run(1.5);
  expect(live(trial)).toHaveLength(1);
  expect(impact).toHaveBeenCalledWith('glass', expect.anything());
  expect(game.shards.n).toBeGreaterThan(100);
  expect(game.shards.n).toBeLessThanOrEqual(160);
  // Only panes in the lab are mended. The one elsewhere keeps the hole made in its cell 0.
  doors.resetPanes();
  expect(live(trial)[0].cells).toHaveLength(doors.doors[0].sheet.alive.length);
  expect([game.shards.n, elsewhere.sheet.alive[0]]).toEqual([0, 0]);
});

test.each<{ kind: DoorKind; what: string; E: number; blunt?: boolean; gone: [least: number, most: number] }>([
  { kind: 'pane', what: 'a pistol bullet', E: 560, gone: [1, 9] },
  { kind: 'pane', what: 'a bat', E: 1100, blunt: true, gone: [30, 120] },
  { kind: 'wood', what: 'a pistol bullet', E: 560, gone: [0, 1] },
  { kind: 'wood', what: 'a rifle bullet', E: 2000, gone: [1, 6] },
  { kind: 'steel', what: 'a rifle bullet', E: 2000, gone: [0, 0] },
])('$what against $kind', ({ kind, E, blunt, gone: [least, most] }) => {
  const { doors, leaf, game } = doorHub([{ kind, ...LEAF }]);
  const { sheet } = leaf;
  doors._damageAt(leaf, sheet.cellAt(0.5, 1.4), 0.5, 1.4, E, { blunt });
  // Counted before regrouping, so these are the cells that the hit itself took.
  expect(sheet.killed.length).toBeGreaterThanOrEqual(least);
  expect(sheet.killed.length).toBeLessThanOrEqual(most);
  const splinters = vi.spyOn(game.shards, 'spawn');
  doors._restructure(leaf.door, AHEAD, 5);
  for (const [, , , , , vz] of splinters.mock.calls) expect(vz).toBeLessThan(-1); // on the way of the blow
});

test('a steel door off its hinges opens the way, and fallen off the world it stays away until it is mended', () => {
  const trial = doorHub([{ kind: 'steel', ...LEAF }]);
  const { doors, leaf, run, game } = trial;
  // Without a floor to land on, the leaf falls out of the world.
  vi.spyOn(game.world, 'inHole').mockReturnValue(true);
  doors.damage(leaf, 0, 1e3);
  // Set by hand between the two hinges, so that it can only turn false through the loss of the
  // second.
  game.nav.ready = true;
  doors.damage(leaf, 1, 1e3);
  expect([doors.blocks(0.45, 0, 0.3), game.nav.ready]).toEqual([false, false]);
  run(4);
  // Regrouping must not bring back a leaf that has fallen away; only the reset does.
  doors._restructure(doors.doors[0], null);
  expect(live(trial)).toHaveLength(0);
  doors.reset();
  expect(live(trial)).toHaveLength(1);
  expect([leaf.latched, leaf.free, leaf.cells.length]).toEqual([true, null, leaf.sheet.alive.length]);
  expect(leaf.group.parent).toBe(game.world.scene);
});

test('the glass in a leaf breaks without the wood around it', () => {
  const { doors, leaf } = doorHub([{ kind: 'class', ...LEAF }]);
  const { sheet } = leaf;
  // Takes wood cells whose next cell is wood too, which leaves out those with glass right after
  // them.
  const wood = Array.from(sheet.mat).flatMap((mat, c) => (mat === 0 && sheet.mat[c + 1] === 0 ? [c] : []));
  const before = wood.map((c) => sheet.bh[c]);
  for (const u of [0.3, 0.45, 0.6]) doors._damageAt(leaf, sheet.cellAt(u, 1.4), u, 1.4, 250, {});
  expect(sheet.killed.length).toBeGreaterThan(0);
  expect(wood.map((c) => sheet.bh[c])).toEqual(before);
});

test('a door that is shot at for a whole day never runs out of pieces', () => {
  const trial = doorHub([{ kind: 'pane', x: 0, z: 0, y: 0.8, w: 1, h: 1 }]);
  const { doors, leaf, run } = trial;
  const [door] = doors.doors;
  // Twenty overlapping strips, each 0.035 m further on, then a mended pane, twenty times over. If
  // each cut used up a number for good, 400 cuts would go past 255, so numbers have to be given
  // out again.
  for (let n = 0; n < 400; n++) {
    const i = n % 20;
    const u = 0.15 + 0.035 * i;
    door.sheet.crack([u, 0.2, u + 0.1, 0.2, u + 0.1, 0.6, u, 0.6, u, 0.2], 1e9);
    doors._queue(door, AHEAD, 1);
    run(0.05);
    if (i === 19) doors._resetDoor(door);
  }
  expect(door.ents.every(({ pid }) => pid > 0 && pid < 256)).toBe(true);
  // The last round, n = 399, ends with a reset, so the pane stands whole in its frame here.
  expect(leaf.fixed).toBe(true);
});
