/*
 * Fires bullets and fragments at doors, panes and car windows and checks the speed they keep and
 * the harm they leave. `doorHub` builds a fresh trial, and `shoot` aims at a point and passes the
 * hit to `doors.shot`. Holes, dust and the push on a leaf can be read at once, but regrouping and
 * swinging need `run`.
 */
import { Matrix4, Object3D } from 'three';
import { expect, test, vi } from 'vitest';
import type { DoorKind } from '../world/course';
import { aim, doorHub, LEAF, lost } from './trial';

/**
 * Energies that the limits in `passes` are compared with: pistol 562.5 J, rifle 2025 J, heavy
 * 15280 J, fragment 253.5 J.
 */
const PISTOL = [375, 0.008] as const; // m/s, kg
const RIFLE = [900, 0.005] as const;
const HEAVY = [853, 0.042] as const;
const FRAGMENT = [1300, 0.0003, true] as const;

type Trial = ReturnType<typeof doorHub>;
type Bullet = readonly [speed: number, mass: number, frag?: boolean];

/** Share of speed that is left; null where it met nothing. */
function shoot(trial: Trial, x: number, y: number, [speed, mass, frag]: Bullet): number | null {
  const at = aim(trial, x, y);
  return at && trial.doors.shot(at.hit, at.p, at.dir, speed, mass, frag);
}

// No row depends on chance. Wood costs 90 J, so the pistol keeps sqrt(472.5 / 562.5) = 0.917;
// steel gives way to anything above 3200 J, and the heavy bullet keeps sqrt(13780 / 15280) = 0.95.
test.each<{ what: string; kind: DoorKind; bullet: Bullet; left: number }>([
  { what: 'a pistol bullet through wood', kind: 'wood', bullet: PISTOL, left: 0.917 },
  { what: 'a pistol bullet into steel', kind: 'steel', bullet: PISTOL, left: 0 },
  { what: 'a heavy bullet through steel', kind: 'steel', bullet: HEAVY, left: 0.95 },
  { what: 'a fragment into steel', kind: 'steel', bullet: FRAGMENT, left: 0 },
  { what: 'a rifle bullet through glass', kind: 'glass', bullet: RIFLE, left: 0.93 },
  { what: 'a fragment through glass', kind: 'glass', bullet: FRAGMENT, left: 0.5 },
])('$what', ({ kind, bullet, left }) => {
  const trial = doorHub([{ kind, ...LEAF }]);
  const dust = vi.spyOn(trial.game.blood, 'spray');
  const paint = vi.spyOn(trial.game.blood.surf, 'paint');
  expect(shoot(trial, 0.45, 0.7, bullet)).toBeCloseTo(left, 2);
  expect(trial.leaf.dL).toBeGreaterThan(0); // it pushes the leaf, too
  const holes = paint.mock.calls.map(([, , z]) => Math.sign(z)); // on the faces of the leaf
  expect(holes).toEqual(kind === 'glass' ? [] : left > 0 ? [1, -1] : [1]);
  // Fragments raise dust only by chance, so theirs is not counted. Wood throws it from both faces,
  // steel only where the bullet enters.
  if (!bullet[2])
    expect(dust.mock.calls.length).toBe(kind === 'glass' ? 0 : left > 0 && kind === 'wood' ? 2 : 1);
});

test('three bullets at one point break a hinge, three more the other; the leaf sags, then falls', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const { leaf, run } = trial;
  const bullets = (y: number) => {
    for (let n = 0; n < 3; n++) {
      shoot(trial, 0.05, y, PISTOL);
      run(0.2);
    }
  };
  // Each bullet wears the hinge by 562.5 / 12 = 46.9 hit points, three by about 141. The bit left
  // in the mask is the lower hinge's.
  bullets(1.75);
  expect([leaf.hingeMask, leaf.free, leaf.sag < 0]).toEqual([1, null, true]);
  bullets(0.25);
  expect(leaf.free).not.toBeNull();
});

test('a steel lock gives way to the ninth bullet, not before', () => {
  const trial = doorHub([{ kind: 'steel', ...LEAF }]);
  const { doors, leaf, run } = trial;
  // Eight bullets take 375 hit points, just short of the 380 of a steel lock; the ninth makes it
  // 422.
  for (let n = 0; n < 8; n++) {
    shoot(trial, 0.8, 1, PISTOL);
    run(0.1);
  }
  expect(doors._lockedShut(leaf)).toBe(true);
  shoot(trial, 0.8, 1, PISTOL);
  run(0.5);
  expect(Math.abs(leaf.th)).toBeGreaterThan(0.03);
});

test('a pane gets a hole, through which the next bullet flies; a window only cracks, by blows and heat, too', () => {
  const window = { cx: 0.5, cy: 1, cz: -1, sx: 2, sy: 2, sz: 0.02 };
  const trial = doorHub([{ kind: 'pane', x: 0, z: 0, y: 0, w: 1, h: 2 }], [], [window]);
  const { doors, game, run } = trial;
  const restructure = vi.spyOn(doors, '_restructure');
  // Without `run` between them, all nine hits wait for the same regrouping.
  for (let pellet = 0; pellet < 9; pellet++) shoot(trial, 0.4 + 0.02 * pellet, 1.2, PISTOL);
  run(0.1);
  expect(restructure).toHaveBeenCalledTimes(1);
  expect(lost(trial)).toBeGreaterThan(20);
  expect(lost(trial)).toBeLessThan(1000);
  const behind = aim(trial, 0.44, 1.2);
  expect(behind?.hit.door.window).toBe(true);
  const crack = vi.spyOn(game.audio, 'glassCrack');
  expect(shoot(trial, 0.44, 1.2, HEAVY)).toBe(0.85);
  expect(crack).toHaveBeenCalledTimes(1);
  if (!behind) return;
  const { hit, p, dir } = behind;
  expect(doors.bash(hit, p, dir, 1000)).toBe(false);
  expect(crack).toHaveBeenCalledTimes(2);
  for (let n = 0; n < 60; n++) doors.heatGlass(hit.door, 1, 1, 0.45);
  expect(crack).toHaveBeenCalledTimes(6);
});

test("the police car's thicker panes hold some bullets, others none", () => {
  const stopped = (glass?: number) => {
    const trial = doorHub([{ kind: 'wood', ...LEAF, z: -3 }]);
    const car = { mat: new Matrix4(), body: new Object3D(), armor: glass ? { glass } : null };
    const poly = [
      [0, 0],
      [1, 0],
      [1, 0.6],
      [0, 0.6],
    ] as const;
    const [pane] = trial.doors.addAttached(car, [{ local: new Matrix4(), w: 1, h: 0.6, poly }]);
    let held = 0;
    for (let n = 0; n < 40; n++) {
      if (shoot(trial, 0.5, 0.3, PISTOL) === 0) held++;
      expect(pane.sheet.killed.length).toBeGreaterThan(0);
      // The next shot needs whole glass: through a hole it could meet nothing, and null doesn't
      // count as held.
      trial.doors.resetAttached(car);
    }
    return held / 40;
  };
  expect(stopped()).toBe(0);
  // A bullet is held with a chance of 0.75 - 562.5 / (900 * 1.6) = 0.36, about 14 of 40; the
  // limits leave room for 7 to 23.
  expect(stopped(1.6)).toBeGreaterThan(0.15);
  expect(stopped(1.6)).toBeLessThan(0.6);
});
