/*
 * Compares the World's pushCircle and groundAt with the plain functions in queries at 4000 seeded
 * random places, then checks the open ones against a door.
 */
import { expect, test } from 'vitest';
import { randomizer } from '../core/random';
import { isOpen } from './open-floor';
import * as query from './queries';
import { randomField } from './random-field';

test('where the floor is open, a walker meets as little as if each box were asked', () => {
  const W = randomField(120, 3, 30);
  W.doorSpecs.push({ kind: 'wood', x: 12, z: -4, a0: 0, w: 0.9, h: 2 });
  const random = randomizer(5);
  let open = 0;
  for (let n = 0; n < 4000; n++) {
    const x = 62 * random() - 31;
    const z = 62 * random() - 31;
    const r = 0.1 + 0.4 * random();
    const p = { x, y: 0, z };
    const asked = { ...p };
    expect(W.pushCircle(p, r, 0.3)).toBe(query.pushCircle(W, asked, r, 0.3, true));
    expect(p).toEqual(asked);
    expect(W.groundAt(x, z, 0.4)).toBe(query.groundAt(W, x, z, 0.4));
    if (!isOpen(W, x, z)) continue;
    open++;
    // An open place is at least 0.9 + 0.1 + 0.5 = 1.5 m from the hinge along x or z; with r at
    // most 0.5 this bound reaches 1.4.
    expect(Math.hypot(x - 12, z + 4)).toBeGreaterThan(0.9 + r); // a door may swing there
  }
  expect(open).toBeGreaterThan(1000);
});
