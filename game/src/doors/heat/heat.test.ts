/*
 * Runs the heat of doors and panes from end to end: each test builds a small world with `doorHub`,
 * feeds heat in by the methods of `doors`, and lets time pass with `run`. What comes out is read
 * from the cells lost, the spots remembered on the leaf or its door, and the patches of the fire.
 * The counts of calls sit close to the thresholds in glass.ts, steel.ts and wood.ts, so a change
 * of those constants shows here.
 */
import { Matrix4, Object3D, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { aim, doorHub, LEAF, lost } from '../trial';

const FRONT = new Vector3(0, 0, 1);

test('a flame on a pane cracks it, breaks it open, and breaks more of it the longer it burns', () => {
  const trial = doorHub([{ kind: 'pane', x: 0, z: 0, y: 0, w: 1, h: 2 }]);
  const { doors, leaf } = trial;
  const broken: number[] = [];
  let last = 0;
  // 24 calls bring 10.8: three stages of cracks at 3.5 each, but short of the 11 that break it.
  // Call 25 does, and leaves 6.6 in the spot, so call 35 breaks again and finds no live cell.
  for (let call = 1; call <= 36; call++) {
    doors.heatGlass(leaf, 0.5, 1, 0.45);
    if (call === 24) expect([leaf.heat[0].st, lost(trial)]).toEqual([3, 0]);
    if (lost(trial) === last) continue;
    last = lost(trial);
    broken.push(call);
  }
  expect(broken).toEqual([25]); // nothing is left there to break again
  doors.reset();
  expect([leaf.heat.length, lost(trial)]).toEqual([0, 0]);
});

test('a side window bursts whole; a windscreen burns open only where it is heated', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF, z: -1 }]);
  const { doors, run } = trial;
  const poly = [
    [0, 0],
    [1.4, 0],
    [1.4, 0.7],
    [0, 0.7],
  ] as const;
  const spec = { local: new Matrix4(), w: 1.4, h: 0.7, poly };
  const car = { mat: new Matrix4(), body: new Object3D() };
  const [screen, side] = doors.addAttached(car, [spec, spec]);
  // Gives the share of cells still in place. Heat adds up from one use to the next, as the spot
  // stays the same.
  const heat = (n: number, times: number) => {
    for (; times > 0; times--) {
      const [e] = doors.doors[n].ents;
      if (e) doors.heatGlass(e, 0.7, 0.35, 0.5, { laminated: n === 1 });
      run(1 / 120);
    }
    const { alive } = doors.doors[n].sheet;
    return 1 - lost(trial, n) / alive.length;
  };
  expect([screen, side]).toEqual(doors.doors.slice(1));
  // Tempered glass goes at 17, which is the 34th call at 0.5.
  expect([heat(2, 33), heat(2, 1)]).toEqual([1, 0]);
  expect(heat(1, 39)).toBe(1);
  // Laminated glass opens at 20, the 40th call. After 42 the heat is 1 over, for a hole of 0.055
  // m; 60 more widen it to 0.205 m, and it stops at 0.3 m.
  const hole = heat(1, 3);
  expect(hole).toBeGreaterThan(0.95);
  expect(hole).toBeLessThan(1);
  const later = heat(1, 60);
  expect(later).toBeLessThan(hole);
  expect(heat(1, 400)).toBeGreaterThan(0.3);
});

test('steel glows in a fire and never melts; stray magnesium does not melt it, a close load does', () => {
  const trial = doorHub([{ kind: 'steel', ...LEAF }]);
  const { doors, leaf, run } = trial;
  const hot = () => leaf.door.hot ?? [];
  const pellets = (n: number, spread: number) => {
    for (let k = 0; k < n; k++) {
      const at = aim(trial, 0.45 + spread * Math.sin(5 * k), 1.2 + spread * Math.cos(3 * k));
      if (at?.hit) doors.dragon(at.hit, at.p, at.dir, 300);
    }
  };
  for (let t = 0; t < 60; t += 0.5) {
    for (let patch = 0; patch < 4; patch++) doors.burnWood(leaf, new Vector3(0.45, 1.2, 0.03), FRONT, 0.21);
    run(0.5);
  }
  // A fire's heat is capped at 1.2, so the glow is at most 0.336 however long it burns.
  expect(hot()[0].T).toBeGreaterThan(0.2);
  expect(hot()[0].T).toBeLessThan(0.4);
  // These add 3 to the 1.2 at most left by the fire, which stays under the 4.5 that melts.
  pellets(3, 0.02);
  run(0.1);
  expect(lost(trial)).toBe(0);

  run(60);
  expect(hot()).toHaveLength(0);
  pellets(14, 0.3);
  run(30);
  expect(lost(trial)).toBe(0);
  pellets(14, 0.03);
  run(0.1);
  expect(lost(trial)).toBeGreaterThan(0);
  expect(lost(trial)).toBeLessThan(5);
  // Goes by the size of the hole, not by the glow, so it still finds the spot once that is cold.
  const hottest = () => hot().reduce((a, b) => (b.R > a.R ? b : a));
  expect(hottest().T).toBeGreaterThan(0.8);
  run(15);
  expect([hottest().T, hottest().R > 0]).toEqual([0, true]);
  doors.reset();
  expect(leaf.door.hotU?.value.every((slot) => slot.length() === 0)).toBe(true);
});

test('wood that was sprayed for two seconds burns on alone, climbs, gets holes and falls apart; a lick of fire dies', () => {
  const burnt = (seconds: number) => {
    const trial = doorHub([{ kind: 'wood', ...LEAF }]);
    const { doors, game, leaf, run } = trial;
    const { fire } = game;
    const lp = new Vector3(0.45, 0.6, 0.021);
    const on = { host: leaf, hostKind: 'door', lp, ln: FRONT, cell: -1 } as const;
    // Fuel is 1.8 for the short spray and 18 for the long one.
    fire.addPatch(lp.x, lp.y, lp.z, 0, 0, 1, 9 * seconds, on);
    const seen = { highest: 0, half: 0, pieces: 1, behind: 0 };
    for (let t = 0; t < 150; t += 0.1) {
      fire.update(0.1, []);
      run(0.1);
      for (const patch of fire.patches) if (patch.host && patch.lp.z < 0) seen.behind++;
      for (const { lit, v } of leaf.char) if (lit) seen.highest = Math.max(seen.highest, v);
      seen.pieces = Math.max(seen.pieces, doors.doors[0].ents.length);
      if (t < 60) seen.half = lost(trial) / 495;
    }
    return { ...seen, all: lost(trial) / 495, fires: fire.patches.length };
  };
  expect(burnt(0.2)).toMatchObject({ highest: 0, all: 0, fires: 0 });
  const { highest, half, all, behind } = burnt(2);
  expect(behind).toBe(0); // it spreads over the face that was sprayed
  // `spread` sets a new spot at most 0.34 m above its parent, so from 0.6 the fire has to be
  // passed on at least three times.
  expect(highest).toBeGreaterThan(1.4);
  expect(half).toBeGreaterThan(0.02);
  expect(all).toBeGreaterThan(0.35);
});

test('when a burning leaf breaks, the fire goes on with the wood under it', () => {
  const { doors, leaf, game, run } = doorHub([{ kind: 'wood', ...LEAF }]);
  // Each touch gives 0.07, so only the 36th, at 2.52, lights the wood.
  for (let n = 0; n < 36; n++) doors.touchFire(leaf, new Vector3(0.5, 1.6, 0.1), 0.1, 0.2);
  leaf.sheet.crack([0, 1.2, 0.9, 1.2], 1e9);
  doors._queue(leaf.door, null, 0);
  for (let t = 0; t < 2; t += 0.1) {
    game.fire.update(0.1, []);
    run(0.1);
  }
  const upper = leaf.door.ents.find(({ by0 }) => by0 > 1);
  // Just one patch: the old one lost its fuel when the fire moved to the upper piece.
  expect(game.fire.patches.map(({ host }) => host)).toEqual([upper]);
  expect(upper?.char[0].lit).toBe(true);
});

test('who burns sets a door alight by leaning on it, not from beside it', () => {
  const { doors, leaf, game } = doorHub([{ kind: 'wood', ...LEAF }]);
  const lean = (x: number) => doors.touchFire(leaf, new Vector3(x, 1.2, 0.1), 0.1, 0.2);
  expect([lean(1.2), lean(0.5)]).toEqual([false, true]);
  for (let n = 0; n < 36; n++) lean(0.5);
  expect(leaf.char[0].lit).toBe(true);
  // Further heat on a lit spot adds no second fire.
  expect(game.fire.patches).toHaveLength(1);
});
