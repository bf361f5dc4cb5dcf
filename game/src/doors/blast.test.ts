/*
 * Explosions go off beside a single door or pane in a trial world, and the state of its pieces is
 * then compared with limits. Most blasts run whole through `blast`; the last test takes the turns
 * of `blastInTurns` apart to slip a second explosion between them. Because the harm is partly
 * random, shares of lost cells and speeds are held to ranges, not to exact numbers.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { overpressure } from '../weapons/blast/overpressure';
import type { DoorKind } from '../world/course';
import { doorHub, LEAF, lost } from './trial';

const grenade = (r: number) => overpressure(r);

// `away` is in metres straight out from the panel. `least` and `most` bound the share of cells
// lost, `open` means that no piece is latched any more, and `off` that at least one piece has come
// free.
test.each<{
  what: string;
  kind: DoorKind;
  away: number;
  open: boolean;
  off: boolean;
  least: number;
  most: number;
}>([
  { what: 'tears wood to pieces', kind: 'wood', away: 0.6, open: true, off: true, least: 0.1, most: 0.9 },
  { what: 'throws a wooden door open', kind: 'wood', away: 2, open: true, off: false, least: 0, most: 0.05 },
  { what: 'leaves a door latched', kind: 'wood', away: 8, open: false, off: false, least: 0, most: 0 },
  { what: 'bursts a steel lock', kind: 'steel', away: 0.6, open: true, off: false, least: 0, most: 0.02 },
  { what: 'leaves steel locked', kind: 'steel', away: 1.2, open: false, off: false, least: 0, most: 0 },
  {
    what: 'takes most glass out of a door',
    kind: 'glass',
    away: 2,
    open: true,
    off: false,
    least: 0.5,
    most: 0.9,
  },
  {
    what: 'takes some glass out of a door',
    kind: 'glass',
    away: 8,
    open: false,
    off: false,
    least: 0.005,
    most: 0.2,
  },
])('a hand grenade $away m off $what', ({ kind, away, open, off, least, most }) => {
  const trial = doorHub([{ kind, ...LEAF }]);
  const { doors, leaf, run } = trial;
  const [door] = doors.doors;
  doors.blast(new Vector3(0.5, 1, away), grenade);
  // Read before time runs on, while the speeds are still those that the blast gave. Pieces that
  // hang or stand in a frame count as 0.
  const speeds = door.ents.map(({ free }) => free?.v.length() ?? 0);
  run(0.1);
  const share = lost(trial) / door.sheet.alive.length;
  expect(share).toBeGreaterThanOrEqual(least);
  expect(share).toBeLessThanOrEqual(most);
  expect(door.ents.some(({ latched }) => latched)).toBe(!open);
  expect(door.ents.some(({ free }) => free)).toBe(off);
  if (open && !off) expect(Math.min(leaf.om, leaf.th)).toBeGreaterThan(0); // away from it
  // `hurl` adds at most 6 m/s along the push and 0.2 * 6 = 1.2 m/s upwards; the limit leaves room
  // above that.
  expect(Math.max(...speeds)).toBeLessThan(12);
  expect([door.blastN, leaf.blastN, leaf.blastP]).toEqual([null, null, null]);
});

test('a door that was blown to pieces and mended is not thrown open by a blast far away', () => {
  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  const atIt = new Vector3(0.5, 1, 0.2);
  doors.blast(atIt, (r) => overpressure(r, 1.2));
  expect(leaf.removed).toBe(true);
  doors.reset();
  // 40 m lies beyond `FAR`, so only a push left over from the first blast could open the mended
  // leaf. Moving the same vector is fine, as `blast` has done all its turns by now.
  doors.blast(atIt.setZ(40), grenade);
  run(0.2);
  expect([leaf.removed, leaf.latched]).toEqual([false, true]);
});

test('what is left of a pane in its frame is one piece, windows crack, and a leaf that lay still is shoved', () => {
  const window = { cx: 0.5, cy: 1, cz: -1, sx: 2, sy: 2, sz: 0.02 };
  const pane = doorHub([{ kind: 'pane', x: 0, z: 0, y: 0, w: 1, h: 2 }], [], [window]);
  const crack = vi.spyOn(pane.game.audio, 'glassCrack');
  pane.doors.blast(new Vector3(0.5, 1, 3), grenade);
  expect(pane.doors.doors[0].ents.filter(({ fixed }) => fixed)).toHaveLength(1);
  expect(crack).toHaveBeenCalled();

  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  // Both hinges go, and the leaf falls and comes to rest. The blast then has to wake a piece that
  // no longer moves.
  doors.damage(leaf, 0, 1e3);
  doors.damage(leaf, 1, 1e3);
  run(5);
  expect(leaf.still).toBe(true);
  const { x, z } = leaf.free?.pos ?? new Vector3();
  const before = new Vector3().setFromMatrixPosition(leaf.M);
  doors.blast(new Vector3(x, 0.04, z + 3), grenade);
  run(0.2);
  expect(new Vector3().setFromMatrixPosition(leaf.M).distanceTo(before)).toBeGreaterThan(0.01);
});

test('a second explosion before a door has had its turn takes nothing from the first', () => {
  const thrown = (between: boolean) => {
    const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
    const [first, ...others] = doors.blastInTurns(new Vector3(0.5, 1, 2), grenade);
    // The first turn cracks the windows only; the door's own turn is among the others.
    first();
    if (between) doors.blast(new Vector3(0.5, 1, 11), grenade);
    for (const turn of others) turn();
    run(0.02);
    return Math.abs(leaf.om);
  };
  expect(thrown(false)).toBeGreaterThan(1);
  // With 0 digits the ratio may be off by just under 0.5, which leaves room for random harm.
  expect(thrown(true) / thrown(false)).toBeCloseTo(1, 0);
});
