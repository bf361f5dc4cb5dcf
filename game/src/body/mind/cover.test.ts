import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import type { Game } from '../../game';
import type { TrialBox } from '../ragdoll/trial';
import type { Brain } from './brain';
import { findCover, hideLevel, losBlocked } from './cover';
import { addMind, live, mindHub } from './trial';
import { parkedCar } from './trial-car';

const SHOOTER = new Vector3(0, 1.55, -8);
const at = (h: number): TrialBox => [0, h / 2, 2, 4, h, 0.3];
const hub = (...boxes: TrialBox[]): Game => mindHub(boxes);

describe('how low one must crouch', () => {
  test.each([
    { wall: 2.4, level: 0 },
    { wall: 1.45, level: 2 },
    { wall: 1, level: 4 },
    { wall: 0.5, level: -1 },
  ])('behind $wall m', ({ wall, level }) => {
    expect(hideLevel(hub(at(wall)), SHOOTER, 0, 2.6)).toBe(level);
  });

  test('the windows of a car hide nobody', () => {
    const game = hub();
    game.cars.push(parkedCar(0, 2, Math.PI / 2));
    expect(losBlocked(game, 0, 1.55, -8, 0, 0.5, 4)).toBe(true);
    expect(losBlocked(game, 0, 1.55, -8, 0, 1.2, 4)).toBe(false);
    game.cars[0] = parkedCar(0, 2, Math.PI / 2, { speed: 5 });
    expect(losBlocked(game, 0, 1.55, -8, 0, 0.5, 4)).toBe(false);
  });
});

describe('a frightened person', () => {
  test('finds the far side of a wall, and the next ones other places', () => {
    const game = hub(at(2.4));
    const people = [-0.3, 0, 0.3].map((x) => addMind(game, { x }));
    for (let n = 0; n < 3; n++) {
      for (const { h, b } of people) {
        b.threat.copy(SHOOTER);
        b._pickCover(h.loco.root);
        expect(b.coverLevel).toBe(0);
        expect(hideLevel(game, SHOOTER, b.dest.x, b.dest.z)).toBe(0);
        expect(b.dest.distanceTo(SHOOTER)).toBeGreaterThan(9);
      }
      const [a, b, c] = people.map((who) => who.b.dest);
      expect(Math.min(a.distanceTo(b), b.distanceTo(c), c.distanceTo(a))).toBeGreaterThan(1);
    }
  });

  test('does not go back to where hiding failed', () => {
    const { h, b } = addMind(hub(at(2.4)));
    b.threat.copy(SHOOTER);
    for (let n = 0; n < 3; n++) {
      b._pickCover(h.loco.root);
      const { x, z } = b.dest;
      for (const bad of b._badCv) expect(Math.hypot(bad.x - x, bad.z - z)).toBeGreaterThan(1.5);
      b._badCv.push({ x, z, t: h.time });
    }
  });

  test('does not run round a whole house for the far side of its wall', () => {
    // The wall between it and the hiding place ends 20 m away; a crate stands 8 m off.
    const game = hub([0, 1.25, 2, 40, 2.5, 0.3], [8, 1, -1, 1.5, 2, 1.5]);
    const { h, b } = addMind(game);
    b.threat.copy(SHOOTER);
    const searches = vi.spyOn(game.nav, 'path');
    for (let n = 0; n < 5; n++) {
      game.nav.frame();
      b._pickCover(h.loco.root);
      expect(b.dest.z).toBeLessThan(2);
    }
    expect(searches.mock.calls.length).toBeLessThan(5 * 3);
  });

  test('nor does the next one, who is frightened by the same shot', () => {
    const game = hub([0, 1.25, 2, 40, 2.5, 0.3], [8, 1, -1, 1.5, 2, 1.5]);
    const people = [-1, 0, 1, 2].map((x) => addMind(game, { x }));
    for (const { b } of people) b.onNearMiss(SHOOTER, 0.2);
    live(game, 1);
    for (const { b } of people) {
      expect(b.hasDest).toBe(true);
      expect(b.dest.z).toBeLessThan(2);
    }
  });

  test('leaves the doorway to others', () => {
    const game = hub(at(2.4));
    game.world.doorSpecs.push({ kind: 'wood', x: -2, z: 2.6, a0: 0, w: 4, h: 2 });
    const { h, b } = addMind(game);
    b.threat.copy(SHOOTER);
    for (let n = 0; n < 5; n++) {
      b._pickCover(h.loco.root);
      expect(Math.abs(b.dest.x) < 2 && Math.abs(b.dest.z - 2.6) < 0.7).toBe(false);
    }
  });

  test('comes down the stairs it stands on, and never jumps from their side', () => {
    const steps = Array.from({ length: 12 }, (_, n): TrialBox => {
      const top = 0.25 * (n + 1);
      return [0.9 * n, top / 2, 0, 0.9, top, 2.6];
    });
    const game = hub(...steps, [-6, 1.2, 4, 3, 2.4, 0.3]);
    const crowd = [5, 7, 9, 11].map((n) => addMind(game, { x: 0.9 * n, y: 0.25 * (n + 1) }));
    for (const { b } of crowd) b.onNearMiss(new Vector3(12, 4, 0), 0.2);
    const hid = new Set<Brain>();
    live(game, 20, () => {
      for (const { h, b } of crowd) {
        expect(h.state).not.toBe('fallen');
        if (h.state === 'hide' || h.state === 'cower') hid.add(b);
      }
    });
    expect(hid.size).toBe(crowd.length);
  });

  test('runs off where there is no cover', () => {
    const { h, b } = addMind(hub());
    b.threat.copy(SHOOTER);
    b._pickCover(h.loco.root);
    expect(b).toMatchObject({ hasDest: true, destCover: false, coverLevel: -1 });
    expect(b.dest.distanceTo(SHOOTER)).toBeGreaterThan(10);
  });
});

describe('who wants to fire back', () => {
  test.each([
    { wall: 1.3, fires: 'over the top' },
    { wall: 2.4, fires: 'round its end' },
  ])('from behind $wall m does so $fires', ({ wall }) => {
    const { h } = addMind(hub(at(wall)));
    const spot = findCover(h, SHOOTER, { foe: new Vector3(0, 1.3, -8), range: 30 });
    if (wall < 2) expect(spot?.over).toBeGreaterThanOrEqual(0);
    else expect(Math.abs(spot?.peek?.x ?? 0)).toBeCloseTo(2.5);
  });
});
