/*
 * Plays the part of whoever meets a door, without a page, and checks both sides of the contact:
 * how far they get, and what the leaf does. A contact call such as `pushPlayer` or `pushCircle`
 * shifts the position it is given at once, but gives a hinged leaf no more than speed. The leaf
 * turns only when `run` steps the doors, so loops push first and run after. Each case builds its
 * own hub, since wear, angle and broken cells stay with the doors.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind, live } from '../body/mind/trial';
import type { DoorSpec } from '../world/course';
import { doorHub, LEAF } from './trial';

const R = 0.3; // m, the player
const FRAME = 1 / 60; // s

/** Walks ahead at `speed` from 0.8 m before the panel, and tells how far beyond it that led. */
function walk(trial: ReturnType<typeof doorHub>, speed: number, seconds: number): number {
  const { doors, run } = trial;
  const feet = new Vector3(0.45, 0, 0.8);
  const vel = new Vector3();
  for (let t = 0; t < seconds; t += FRAME) {
    // Closes a fifth of the gap to full speed each frame: after 10 frames 1 - 0.8^10, about 89 %.
    // It also wins back what a leaf took from `vel` in the frame before.
    vel.z += (-speed - vel.z) * 0.2;
    feet.addScaledVector(vel, FRAME);
    doors.pushPlayer(feet, vel, R, 1.75, FRAME);
    run(FRAME);
  }
  // The panel stands at z = 0 and the way leads to -Z, so who is held back ends at about -R, less
  // half the leaf's thickness.
  return -feet.z;
}

test.each<{ what: string; door: Partial<DoorSpec>; passes: boolean }>([
  { what: 'a wooden door gives way', door: {}, passes: true },
  { what: 'a locked one does not', door: { locked: true }, passes: false },
  { what: 'steel that is not locked gives way', door: { kind: 'steel', locked: false }, passes: true },
  { what: 'a pane stops who walks', door: { kind: 'pane' }, passes: false },
])('the player: $what', ({ door, passes }) => {
  const trial = doorHub([{ kind: 'wood', ...LEAF, ...door }]);
  const beyond = walk(trial, 2, 3);
  if (passes) expect(beyond).toBeGreaterThan(1);
  else expect(beyond).toBeCloseTo(-R, 1);
  expect(trial.leaf.sheet.alive.every(Boolean)).toBe(true);
});

test('the free camera is held back by doors and never moves one; walkers kick loose pieces aside', () => {
  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  const feet = new Vector3(0.45, 1, 0.1);
  // With dt = 0 nothing is shoved, so the latch holds, but the feet still go out to the radius
  // plus half the thickness: 0.2 + 0.021.
  doors.pushPlayer(feet, new Vector3(), 0.2, 0.4, 0);
  run(0.2);
  expect([leaf.latched, feet.z]).toEqual([true, expect.closeTo(0.221, 3)]);
  doors._makeFree(leaf);
  const pushed = (dt: number) => {
    doors.pushPlayer(new Vector3(0.45, 0, 0.2), new Vector3(0, 0, -2), R, 1.75, dt);
    return leaf.free?.v.z;
  };
  // The call with dt = 0 has to come first: its 0 shows that the piece had no speed before the
  // second one.
  expect([pushed(0), pushed(FRAME)]).toEqual([0, expect.closeTo(-0.24, 1)]);
});

// `opens` and `wall` differ on purpose. A locked wooden door holds a body back, yet `blocks` and
// `ray2D` pass over it, as they don't ask about the lock.
test.each<{ what: string; door: Partial<DoorSpec>; opens: boolean; wall: boolean }>([
  { what: 'wood', door: {}, opens: true, wall: false },
  { what: 'steel', door: { kind: 'steel', locked: false }, opens: false, wall: true },
  { what: 'a locked wooden door', door: { locked: true }, opens: false, wall: false },
  { what: 'a pane', door: { kind: 'pane' }, opens: false, wall: false },
])('people and $what', ({ door, opens, wall }) => {
  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF, ...door }]);
  const root = { x: 0.45, y: 1, z: 0.2 };
  expect(doors.pushCircle(root, 0.3)).toBe(true);
  expect(root.z).toBeCloseTo(0.3 + leaf.t / 2);
  run(0.2);
  // A leaf that gives way gets 2.6 rad/s, so 0.2 s brings it to about 0.5 rad, less friction.
  expect(Math.abs(leaf.th) > 0.3).toBe(opens);
  const normal = new Vector3();
  const ahead = doors.ray2D(0.45, 2, 0, -1, 5, 0.3, normal);
  expect(ahead).toBeCloseTo(wall ? 2 - 0.3 - leaf.t / 2 : 5, 1);
  // `ray2D` writes the normal only when it hits something; otherwise it returns the 5 m it was
  // given.
  if (wall) expect(normal.z).toBeCloseTo(1);
  expect(doors.blocks(0.45, 0, 0.3)).toBe(wall);
});

/** Somebody at (x, z) who walks along Z. */
function addWalker({ game }: ReturnType<typeof doorHub>, x: number, z: number, speed: number) {
  const { h } = addMind(game, { x, z, heading: speed > 0 ? 0 : Math.PI });
  h.script = () => {
    h.want.set(0, 0, speed);
    return true;
  };
  return h;
}

test('a door that is kicked into the face of who comes strikes him; one through which somebody runs does not', () => {
  const kicked = doorHub([{ kind: 'wood', ...LEAF }]);
  const comes = addWalker(kicked, 0.6, -0.6, 1.4);
  live(kicked.game, 0.3);
  // 70 N s at 0.75 m from the hinge make 52.5 N m s, and turn the leaf towards -Z, where he comes
  // from. The bullet below makes only 2.25.
  kicked.doors.impulse(kicked.leaf, 0.75, 1, 0, 0, 0, -70);
  live(kicked.game, 0.7);
  expect(comes.dmgLog).toContainEqual(expect.objectContaining({ bump: false }));

  const opened = doorHub([{ kind: 'wood', ...LEAF }]);
  const people = [addWalker(opened, 0.9, -0.5, 0.5), addWalker(opened, 0.5, 2, -3)];
  opened.doors.impulse(opened.leaf, 0.75, 1, 0, 0, 0, -3); // a bullet
  live(opened.game, 1.2);
  // Without this, empty logs could also come from a door that never opened.
  expect(opened.leaf.latched).toBe(false);
  expect(people.flatMap(({ dmgLog }) => dmgLog)).toEqual([]);
});

test('the drag tool swings a leaf without wear, and tears at it where it cannot follow', () => {
  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  const grip = new Vector3(0.85, 1.6, 0);
  const drag = (seconds: number, target: Vector3) => {
    for (let t = 0; t < seconds; t += FRAME) {
      doors.pull(leaf, grip, target, FRAME, 2600);
      run(FRAME);
    }
  };
  drag(1, new Vector3(0.3, 1.6, 0.9));
  expect(leaf.th).toBeLessThan(-0.8);
  expect([...leaf.door.hp, leaf.door.lockHP]).toEqual([100, 100, 60]);
  // The grip is 0.85 m from the hinge and can only go round it, while this target lies 1.98 m out
  // and 1.4 m higher.
  drag(1, new Vector3(1.4, 3, 1.4));
  const [lower, upper] = leaf.door.hp;
  expect(upper).toBeLessThan(85);
  expect(lower).toBeGreaterThan(upper); // pulled upwards
  expect(leaf.door.lockHP).toBe(60);
});

test('a leaf without hinges falls, lies still within 5 s, and is walked on', () => {
  const { doors, leaf, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  doors.impulse(leaf, 0.5, 1, 0, 0, 0, -3); // the way it was pushed last
  for (const hinge of [1, 0]) doors.damage(leaf, hinge, 100);
  run(5);
  expect(leaf.still).toBe(true);
  const middle = leaf.com.clone().applyMatrix4(leaf.M);
  expect(middle.z).toBeLessThan(-0.5);
  expect(middle.y).toBeLessThan(0.1);
  const top = doors.groundAt(middle.x, middle.z, 0.42, 0);
  expect(top).toBeCloseTo(middle.y + leaf.t / 2, 2);
  const feet = new Vector3(middle.x, 0, middle.z + 1.4);
  const vel = new Vector3(0, 0, -2);
  for (let n = 0; n < 60; n++) {
    feet.addScaledVector(vel, FRAME);
    feet.y = doors.groundAt(feet.x, feet.z, feet.y + 0.42, 0);
    doors.pushPlayer(feet, vel, R, 1.75, FRAME);
  }
  // 60 frames at 2 m/s are 2 m: from 1.4 m before the middle to 0.6 m past it, if nothing holds
  // the feet back.
  expect([feet.z, feet.y]).toEqual([expect.closeTo(middle.z - 0.6, 1), expect.closeTo(top, 2)]);
});

test('who sprints into a pane leaves a hole shaped like a body, and runs on', () => {
  const trial = doorHub([{ kind: 'pane', x: -0.3, z: 0, w: 1.5, h: 2.2 }]);
  const { leaf } = trial;
  expect(walk(trial, 5.5, 1.2)).toBeGreaterThan(1);
  const { sheet } = leaf;
  // `u` counts from the pane's edge at x = -0.3, so the walker at x = 0.45 meets it at 0.75, the
  // middle.
  const gone = (u: number, v: number) => sheet.alive[sheet.cellAt(u, v)] === 0;
  expect([gone(0.75, 0.2), gone(0.75, 1), gone(0.75, 1.7), gone(0.75, 2.1)]).toEqual([
    true,
    true,
    true,
    false,
  ]);
  // 0.7 m to either side of the walker the glass still stands.
  expect([gone(0.05, 1), gone(1.45, 1)]).toEqual([false, false]);
});
