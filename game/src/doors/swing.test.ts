/*
 * Pushes, toggles and damages door leaves and checks how they swing, stop, latch and sound. `push`
 * gives a leaf angular momentum, `run` lets time pass, and `heard` collects the sounds on the way.
 * A positive angle `th` swings the leaf towards -z, away from a player in front of it, and 0 is
 * shut. Some tests write `th`, `om` and `still` directly to start from a state that would be
 * tedious to reach.
 */
import { expect, test, vi } from 'vitest';
import type { DoorSpec } from '../world/course';
import type { DoorPiece } from './records';
import { doorHub, LEAF } from './trial';

const HIT = { x: 0.8, y: 1, z: 0 }; // beside the lock

/** An angular impulse in N m s about the hinge, which a point on the leaf's far side takes. */
const push = ({ doors }: ReturnType<typeof doorHub>, leaf: DoorPiece, L: number) =>
  doors.impulse(leaf, HIT.x, HIT.y, HIT.z, 0, 0, -L / HIT.x);

/** The sounds of doors so far, and none of them afterwards. */
function heard(trial: ReturnType<typeof doorHub>) {
  const door = vi.spyOn(trial.game.audio, 'door');
  // Taking the calls out empties the spy's own list, so that each call returns only what sounded
  // since the last one.
  return () => door.mock.calls.splice(0).map(([type]) => type);
}

// The latch of a wooden door gives way somewhere between 10 and 20 N m s. The steel door is
// unlocked here, so its latch alone withstands 500.
test.each<{ what: string; door: Partial<DoorSpec>; L: number; opens: boolean; sounds: string[] }>([
  { what: 'a knock on a latched door', door: {}, L: 10, opens: false, sounds: [] },
  { what: 'a blow', door: {}, L: 20, opens: true, sounds: ['latch'] },
  { what: 'a blow on a locked one', door: { locked: true }, L: 60, opens: false, sounds: [] },
  { what: 'a blow on steel', door: { kind: 'steel', locked: false }, L: 500, opens: false, sounds: [] },
])('$what', ({ door, L, opens, sounds }) => {
  const trial = doorHub([{ kind: 'wood', ...LEAF, ...door }]);
  const { leaf, run } = trial;
  const hear = heard(trial);
  push(trial, leaf, L);
  // One substep only: later the speed would no longer be close to L / I.
  run(1 / 120);
  expect(leaf.om).toBeCloseTo(opens ? L / leaf.I : 0, 0);
  run(0.3);
  expect([leaf.latched, Math.abs(leaf.th) > 0.1]).toEqual([!opens, opens]);
  expect(hear()).toEqual(sounds);
});

test('F opens away from the player, shuts again into the latch, and only rattles what is locked', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const { doors, leaf, run, game } = trial;
  const hear = heard(trial);
  doors.toggle(leaf);
  run(3);
  expect(leaf.th).toBeGreaterThan(1.4); // the player stands in front of it
  expect(doors.doors[0].hi).toBeCloseTo((98 * Math.PI) / 180, 1);
  expect(leaf.still).toBe(true);
  expect(doors.doors[0].point?.pos.z).toBeLessThan(-0.7); // F is offered where the handle is now
  doors.toggle(leaf);
  run(3);
  expect([leaf.latched, leaf.th]).toEqual([true, 0]);
  expect(hear()).toEqual(['open', 'latch']);
  // Now the player stands behind the door, so the same key must swing it to negative angles.
  game.player.position.z = -1;
  doors.toggle(leaf);
  run(2.5);
  expect(leaf.th).toBeLessThan(-1.4);

  const locked = doorHub([{ kind: 'steel', ...LEAF }]);
  const hearLocked = heard(locked);
  locked.doors.toggle(locked.leaf);
  locked.run(1);
  expect([locked.leaf.latched, ...hearLocked()]).toEqual([true, 'rattle']);
});

test('a wall ends its way, and it opens to the other side when there is no room', () => {
  // Behind the leaf, so close that it stops at about 30 degrees
  const walled = doorHub([{ kind: 'wood', ...LEAF }], [[0.5, 1, -0.55, 3, 2, 0.2]]);
  // The wall is on the -z side, where positive angles lead, so it shortens only `hi`; `lo` keeps
  // the full 98 degrees.
  const { lo, hi } = walled.doors.doors[0];
  expect(hi).toBeGreaterThan(0.4);
  expect(hi).toBeLessThan(0.6);
  expect(lo).toBeCloseTo((-98 * Math.PI) / 180, 1);

  const near = doorHub([{ kind: 'wood', ...LEAF }], [[0.5, 1, -0.2, 3, 2, 0.2]]);
  // The player in front would make it open towards -z, but there the wall leaves too little room,
  // so it comes towards the player instead.
  near.doors.toggle(near.leaf);
  near.run(2.5);
  expect(near.leaf.th).toBeLessThan(-1.4);

  const half = doorHub([{ kind: 'wood', ...LEAF, open: [0, 90] }]).doors.doors[0];
  expect(half.lo).toBeCloseTo(0);
  expect(half.hi).toBeCloseTo(Math.PI / 2);
});

test('a flung leaf slams against its end and comes back; one that falls shut latches', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const { leaf, run } = trial;
  const hear = heard(trial);
  push(trial, leaf, 60);
  run(1.5);
  expect(hear()).toEqual(['latch', 'slam']);
  expect(leaf.th).toBeLessThan(trial.doors.doors[0].hi);
  // Shutting from 0.3 rad at 2.5 rad/s takes about 0.12 s. It may sound as a latch or a slam, but
  // only once.
  leaf.th = 0.3;
  leaf.om = -2.5;
  leaf.still = false;
  run(1);
  expect([leaf.latched, leaf.th]).toEqual([true, 0]);
  expect(hear()).toEqual([expect.stringMatching('latch|slam')]);
});

test('a broken lock lets it drift open, and it never latches again before a reset', () => {
  const trial = doorHub([{ kind: 'steel', ...LEAF }]);
  const { doors, leaf, run } = trial;
  expect(doors.blocks(0.5, 0, 0.3)).toBe(true);
  // Zone 2 is the lock. Eight times 47 is 376, which leaves 4 of its 380 hit points; the ninth
  // blow breaks it.
  for (let n = 0; n < 8; n++) doors.damage(leaf, 2, 47);
  run(0.5);
  expect(leaf.latched).toBe(true);
  doors.damage(leaf, 2, 47);
  run(0.5);
  expect(Math.abs(leaf.th)).toBeGreaterThan(0.03);
  expect(doors.blocks(0.5, 0, 0.3)).toBe(false);
  // Even when it is driven back to the shut position, nothing is left to catch it.
  leaf.target = 0;
  run(3);
  expect(leaf.latched).toBe(false);
  doors.reset();
  expect([leaf.latched, leaf.th, doors.doors[0].lockHP]).toEqual([true, 0, 380]);
});

test('kicks while the world is held are one kick', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const { game, leaf, run } = trial;
  game.freeze.on = true;
  // Added up, these pushes would give 216 N m s. Only 28 may arrive, which is both the strongest
  // and the last of them.
  for (let n = 0; n < 9; n++) push(trial, leaf, 20 + n);
  game.freeze.on = false;
  run(1 / 120);
  expect(leaf.om).toBeCloseTo(28 / leaf.I, 0);
});

test('between two substeps a leaf is drawn on its way, and whole when it has come to rest', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const { doors, leaf, run } = trial;
  // The first column of the matrix is the leaf's own x axis, (cos th, 0, -sin th), from which the
  // drawn angle follows.
  const drawn = () => Math.atan2(-leaf.group.matrix.elements[2], leaf.group.matrix.elements[0]);
  push(trial, leaf, 20);
  run(0.1);
  const before = leaf.th;
  run(1 / 120);
  // 0 draws the angle before the last substep, 1 the one after it, and 0.5 the middle.
  const angles = [0, 0.5, 1].map((alpha) => {
    doors.draw(alpha);
    return drawn();
  });
  const way = [before, (before + leaf.th) / 2, leaf.th];
  expect(angles).toEqual(way.map((a) => expect.closeTo(a, 4)));
  run(6);
  expect(leaf.still).toBe(true);
  // At rest the fraction must not matter, or the leaf would stay drawn slightly short of where it
  // stopped.
  doors.draw(0.3);
  expect(drawn()).toBeCloseTo(leaf.th, 5);
});

test('a leaf that was left open is no longer under way, however it came to rest', () => {
  const { doors, leaf, run, game } = doorHub([{ kind: 'wood', ...LEAF }]);
  // The starting speed decides how the leaf comes to rest, so a range of them is tried. After
  // each, the world must count nothing as moving.
  for (let speed = 1; speed < 3; speed += 0.1) {
    doors._unlatch(leaf);
    leaf.th = 0.5;
    leaf.om = speed; // rad/s
    leaf.still = false;
    run(5);
    game.world.movers.sync();
    expect([leaf.still, game.world.movers.movings]).toEqual([true, 0]);
  }
});
