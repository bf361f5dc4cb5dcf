/*
 * Axe blows, fists, bats and bare pushes are dealt to a fresh door or pane, and the cells it lost
 * are counted after a short run, so that queued regrouping is included. Energies are in joules and
 * pushes in N s, and each pair of cases lies on either side of what the material bears.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { aim, doorHub, LEAF, lost } from './trial';

const AHEAD = new Vector3(0, 0, -1);

test('blow upon blow, an axe cuts a slit that a hand fits through; steel only gets a knock', () => {
  const chopped = (kind: 'wood' | 'steel', blows: number) => {
    const trial = doorHub([{ kind, ...LEAF }]);
    const { doors, run } = trial;
    let cut = 0;
    for (let n = 0; n < blows; n++) {
      // Every blow aims at the same spot, so from the second one on the ray meets the slit that is
      // already there.
      const hit = doors.raycast(new Vector3(0.45, 1.3, 2), AHEAD, 5, null, true); // holes count as hit
      if (hit && doors.chop(hit, new Vector3(0.45, 1.3, 0), AHEAD, 1000, 0.2)) cut++;
      run(0.3);
    }
    return { cut, cells: lost(trial) };
  };
  const once = chopped('wood', 1);
  expect(once.cut).toBe(1);
  expect(once.cells).toBeGreaterThan(1);
  expect(once.cells).toBeLessThan(8);
  // Each of the four must still take cells, though the middle of the slit is gone: `slit` moves on
  // to the columns beside it.
  expect(chopped('wood', 4).cut).toBe(4);
  expect(chopped('steel', 5)).toEqual({ cut: 0, cells: 0 });
});

test('what hits glass and wood breaks them by its energy', () => {
  const struck = (kind: 'wood' | 'pane', E: number) => {
    const trial = doorHub([kind === 'pane' ? { kind, x: 0, z: 0, w: 1, h: 2 } : { kind, ...LEAF }]);
    const at = aim(trial, 0.5, 1.3);
    const broke = at !== null && trial.doors.bash(at.hit, at.p, at.dir, E);
    trial.run(0.1);
    return { broke, cells: lost(trial) };
  };
  expect(struck('wood', 60)).toEqual({ broke: false, cells: 0 });
  const [fist, bat] = [struck('pane', 60), struck('pane', 1100)];
  expect([fist.broke, bat.broke]).toEqual([true, true]);
  expect(bat.cells).toBeGreaterThan(fist.cells);

  // Bodies push off with N s
  const thrown = (J: number) => {
    const trial = doorHub([{ kind: 'pane', x: 0, z: 0, w: 1, h: 2 }]);
    const [{ react }] = trial.leaf.movers;
    react?.(0.5, 1.3, 0, 0, 0, -J);
    trial.run(0.1);
    return lost(trial) > 0;
  };
  expect([thrown(6), thrown(25)]).toEqual([false, true]);
});

test('somebody comments on the twelfth chop into the bedroom door', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF, egg: 'bedroom' }]);
  const { doors, game } = trial;
  const file = vi.spyOn(game.audio, 'file');
  // Two chops more than the twelfth show that the voice is not repeated. The door is mended after
  // each one, so the count has to outlast a reset.
  for (let n = 0; n < 14; n++) {
    const at = aim(trial, 0.3 + 0.02 * n, 0.6);
    if (at) doors.chop(at.hit, at.p, at.dir, 1000);
    doors.reset();
  }
  expect(file.mock.calls.map(([name, p]) => [name, p !== null])).toEqual([
    ['hij.mp3', false],
    ['hij.mp3', true],
  ]);
});
