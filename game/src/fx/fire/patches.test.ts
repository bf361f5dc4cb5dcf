/*
 * Checks how fuel joins patches, how long it burns, where its flames go and what soot it leaves.
 * Patches come from addPatch() and time from burn() or direct updates; spies on burnMark catch the
 * soot. The last test uses a bare door whose burnWood lays new patches during the step.
 */
import { Matrix4, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { Doors } from '../../doors/doors';
import type { Panel } from '../../doors/records';
import { burn, fireHub } from './trial';

test('fuel feeds the fire that it lands in, unless one of them is by itself', () => {
  const { fire } = fireHub();
  const first = fire.addPatch(0, 0, 0, 0, 1, 0, 12);
  expect(first.r).toBeCloseTo(0.46, 2);
  // A radius of 0.46 plus 0.15 reaches 0.61 m, so this drop feeds the patch. With 16 of fuel it
  // reaches 0.66 m, still short of the next drop at 0.7.
  expect(fire.addPatch(0.6, 0, 0, 0, 1, 0, 4)).toBe(first);
  expect([first.x, first.fuel]).toEqual([0, 16]);
  expect(fire.addPatch(0.7, 0, 0, 0, 1, 0, 4)).not.toBe(first);
  const alone = fire.addPatch(0, 0, 0, 0, 1, 0, 1, { solo: true, r: 0.07 });
  expect(alone).not.toBe(first);
  // Fuel stops at 40, for which the radius is 0.15 + 0.09 x sqrt(40) = 0.72.
  expect(fire.addPatch(0, 0, 0, 0, 1, 0, 99)).toBe(first);
  const apart = fire.addPatch(9, 0, 0, 0, 1, 0, 1, { solo: true });
  expect(fire.addPatch(9, 0, 0, 0, 1, 0, 1)).not.toBe(apart);
  expect([first.fuel, first.r, alone.fuel]).toEqual([40, expect.closeTo(0.72, 2), 1]);
});

test.each([
  { where: 'on a wall', ny: 0, y: 1.5 },
  { where: 'at its foot', ny: 1, y: 0 },
])('flames $where stay on the near side', ({ ny, y }) => {
  const game = fireHub();
  game.fire.addPatch(0, y, 0, 0, ny, -1, 20);
  burn(game, 0.3);
  const { n, pos } = game.fire.flames;
  expect(n).toBeGreaterThan(5);
  for (let i = 0; i < n; i++) expect(pos[3 * i + 2]).toBeLessThan(0.03);
});

test('soot spreads with a fire that is fed', () => {
  const game = fireHub();
  const mark = vi.spyOn(game.blood, 'burnMark');
  for (let n = 0; n < 60; n++) {
    game.fire.addPatch(0, 0, 0, 0, 1, 0, 0.35);
    burn(game, 1 / 60);
  }
  const radii = mark.mock.calls.map(([, , r]) => r);
  expect(radii.length).toBeGreaterThan(1);
  expect(radii.length).toBeLessThan(5);
  expect(radii.at(-1)).toBeGreaterThan(0.38);
});

test('12 of fuel burn for 9.4 s, mark the ground once, and hang while time stands still', () => {
  const game = fireHub();
  const mark = vi.spyOn(game.blood, 'burnMark');
  const patch = game.fire.addPatch(0, 0, 0, 0, 1, 0, 12);
  burn(game, 4);
  const { flames } = game.fire;
  const before = [patch.fuel, flames.n, flames.pos[1]];
  expect(flames.n).toBeGreaterThan(8);
  for (let n = 0; n < 60; n++) game.fire.update(0, []);
  expect([patch.fuel, flames.n, flames.pos[1]]).toEqual(before);
  // 12 / (0.9 + 0.8 x 0.46) = 9.45 s: the patch is still there at 9.2 s and gone at 9.5 s.
  burn(game, 5.2);
  expect(game.fire.patches).toHaveLength(1);
  burn(game, 0.3);
  expect(game.fire.patches).toHaveLength(0);
  expect(mark).toHaveBeenCalledTimes(1);
});

test('doors that set more alight while all burn: each patch burns once, the oldest go', () => {
  const game = fireHub();
  const { fire } = game;
  const host = { kind: 'wood', door: {}, M: new Matrix4(), sheet: null, pid: 1 } as unknown as Panel;
  let lit = 0;
  const burnWood: Doors['burnWood'] = (_piece, _lp, ln) => {
    const lp = new Vector3(lit++, 5, 0);
    fire.addPatch(lp.x, 5, 0, 0, 0, 1, 6, { host, hostKind: 'door', lp, ln });
  };
  game.doors = { list: [host], burnWood, touchFire: () => false } as unknown as Doors;
  const patches = Array.from({ length: 126 }, (_, n) => {
    // They sit 1 m apart so that none feeds another: on a host, fuel joins only within 0.18 m.
    const lp = new Vector3(n, 0, 0);
    return fire.addPatch(n, 0, 0, 0, 0, 1, 6, {
      r: 0.1,
      host,
      hostKind: 'door',
      lp,
      ln: new Vector3(0, 0, 1),
    });
  });
  // One frame takes these six past the 0.5 s after which a door is heated, so each calls burnWood
  // and adds a patch in the middle of the step.
  for (const p of patches.slice(120)) if (p.host) p.heatT = 0.49;
  fire.update(1 / 60, []);
  expect(lit).toBe(6);
  expect(fire.patches).toHaveLength(128);
  // 126 + 6 = 132, so the four oldest go. addPatch drops none during a step, as that would shift
  // the list under the loop and a patch could miss its turn.
  expect(fire.patches[0]).toBe(patches[4]);
  expect(new Set(patches.map(({ fuel }) => fuel.toFixed(4)))).toEqual(new Set(['5.9837']));
});
