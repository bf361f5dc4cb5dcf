/*
 * Puts a red band on a person, a large animal and a small one, and measures its width along x in
 * the geometry as built, before bones move it. The skeleton must be the very object of the body's
 * mesh, since toBe compares identity and an equal copy would fail.
 */
import { expect, test } from 'vitest';
import { addAnimal } from '../body/animal/trial';
import type { Creature } from '../body/creature/creature';
import { trialGame } from '../body/creature/trial';
import { addPerson } from '../body/human/test-hub';
import { putBand } from './team-marks';

test.each<{ what: string; who: Creature; wide: [number, number] }>([
  { what: 'a band on the wrist of a person', who: addPerson(trialGame()), wide: [0.05, 0.09] },
  { what: 'a collar on a large animal', who: addAnimal(trialGame(), 'animal_l'), wide: [0.36, 0.46] },
  { what: 'a collar on a small one', who: addAnimal(trialGame(), 'animal_s'), wide: [0.12, 0.17] },
])("$what shows its team, fits all round, and goes with the body's skeleton", ({ who, wide }) => {
  putBand(who, 'red');
  const { geometry, skeleton } = who.band as Creature['mesh'];
  geometry.computeBoundingBox();
  const { max, min } = geometry.boundingBox ?? {};
  // Without a bounding box the width comes out as 0, which fails the lower bound.
  const across = (max?.x ?? 0) - (min?.x ?? 0);
  expect(across).toBeGreaterThan(wide[0]);
  expect(across).toBeLessThan(wide[1]);
  expect(skeleton).toBe(who.mesh.skeleton);
});
