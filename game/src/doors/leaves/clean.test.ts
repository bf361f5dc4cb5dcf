/*
 * Checks how a leaf goes over from the program without marks to the one with them. `showMarks`
 * tells which is in use: a function while the leaf is clean, null once it has switched. Draws
 * drive the change: one finds the mark, and if `marksReady` is still false, a later one has to
 * make the switch. The last two tests step `warmUpDoors` by hand to hold that flag down.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { BR } from '../../fx/paint/brushes';
import { aim, type DoorTrial, doorHub, LEAF } from '../trial';
import { warmUpDoors } from '../warm-up';

const FRONT = new Vector3(0, 0, 1);

const MARKS: Record<string, (trial: DoorTrial) => void> = {
  'a bullet'(trial) {
    const at = aim(trial, 0.45, 0.7);
    if (at) trial.doors.shot(at.hit, at.p, at.dir, 375, 0.008);
  },
  'a lick of fire': ({ doors, leaf }) => doors.burnWood(leaf, new Vector3(0.45, 1.2, 0.03), FRONT, 0.1),
  'blood at its back': ({ game: { blood }, leaf: { body } }) => {
    if (!body) throw new Error('it takes no paint');
    const { surf } = blood;
    surf.paint(
      0.8,
      1.9,
      -0.03,
      0,
      0,
      -1,
      BR.DROP,
      0.01,
      0.01,
      1,
      0,
      0,
      1,
      0.5,
      0,
      0,
      0,
      0,
      surf.bodyFace(body, 0, 0, -1),
    );
  },
};

test.each(Object.entries(MARKS))(
  '%s shows on a leaf that was drawn without marks, and on no other',
  async (_, mark) => {
    // The steel door is there to stay clean: by the last draw the program is ready, and still an
    // unmarked leaf must not switch.
    const trial = doorHub([
      { kind: 'wood', ...LEAF },
      { kind: 'steel', ...LEAF, z: -2 },
    ]);
    const { doors } = trial;
    const clean = () => doors.doors.map(({ main }) => main?.showMarks !== null);
    doors.draw(1);
    expect(clean()).toEqual([true, true]);
    mark(trial);
    trial.run(0.1);
    doors.draw(1); // asks for the program,
    await Promise.resolve();
    doors.draw(1); // which there is none to wait for
    expect(clean()).toEqual([false, true]);
  },
);

test('the rim of a hole is seen together with the hole, and in no frame before', () => {
  const trial = doorHub([{ kind: 'wood', ...LEAF }]);
  const { doors, leaf, game } = trial;
  // With a renderer, prepareMarks no longer raises marksReady at once, so the mark has to wait.
  Object.assign(game, { renderer: {} });
  const steps = warmUpDoors(game);
  steps.next(); // the program is being made
  leaf.sheet.hurt(200, 1e9);
  doors._queue(leaf.door, null, 0);
  trial.run(0.1);
  const rimSeen = () => {
    doors.draw(1);
    doors.flushCracks(1);
    return leaf.edge?.visible;
  };
  expect([rimSeen(), rimSeen(), rimSeen()]).toEqual([undefined, false, false]);
  // Ending a paused generator runs only its `finally` blocks. The next draw can then call
  // showMarks, which makes the rim visible.
  steps.return(undefined);
  expect([rimSeen(), leaf.showMarks]).toEqual([true, null]);
});

test('marks are not held back for good when their warm-up fails', () => {
  const { doors, game } = doorHub([{ kind: 'wood', ...LEAF }]);
  const steps = warmUpDoors(game);
  steps.next();
  expect(doors.marksReady).toBe(false);
  steps.return(undefined);
  expect(doors.marksReady).toBe(true);
});
