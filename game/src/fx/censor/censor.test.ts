/*
 * Checks which balls the censor hands to the mosaic, and where the eye bars go, without drawing
 * anything. Trial creatures are wounded at known places of the chest, a fresh censor is updated
 * once with them, and its instance data are read back. The setting is shared by the whole program,
 * so it is switched on before each test and off after it.
 */
import { Matrix4, Scene, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { restToWorld } from '../../body/creature/bone-space';
import { play, TrialCreature, trialGame } from '../../body/creature/trial';
import { WOUND, type WoundKind } from '../../body/creature/wound-kind';
import type { Wound } from '../../body/creature/wounds';
import { CharredView } from '../../body/insides/charred-view';
import { Viscera } from '../../body/insides/viscera';
import { B } from '../../body/skeleton/bones';
import { P } from '../../body/skeleton/particles';
import { S } from '../../core/settings';
import { Censor } from './censor';

beforeEach(() => {
  S.fx.censor = true;
});
afterEach(() => {
  S.fx.censor = false;
});

type Hurt = readonly [x: number, kind: WoundKind, extra?: Partial<Wound>];

function hurt(wounds: readonly Hurt[]): TrialCreature {
  const c = new TrialCreature(trialGame());
  for (const [x, kind, extra] of wounds) {
    // Places are given in the rest pose and carried to where the chest is now.
    const [px, py, pz] = restToWorld(c, B.CHEST, x, 1.3, 0.1, new Float32Array(3));
    c.addWound(B.CHEST, px, py, pz, 0, 0, 1, kind, 0.005, extra);
  }
  return c;
}

/** Of the mosaic's squares: x and half the side, cm. */
function squares(...people: TrialCreature[]): number[][] {
  const censor = new Censor(new Scene());
  censor.update(people);
  const { n, data } = censor.mosaic.squares;
  // Each square takes four numbers: x, y, z and radius. Rounding to 0.1 cm swallows the error of
  // 32-bit floats.
  return Array.from({ length: n }, (_, i) =>
    [data[4 * i], data[4 * i + 3]].map((v) => Math.round(1000 * v) / 10),
  );
}

test.each<{ what: string; wounds: Hurt[]; covers: number[][] }>([
  {
    what: 'two bullet holes 5 cm apart as one',
    wounds: [
      [0, WOUND.ENTRY],
      [0.05, WOUND.ENTRY],
    ],
    covers: [[2.5, 10]],
  },
  {
    what: 'two stumps 40 cm apart each by itself',
    wounds: [
      [-0.2, WOUND.STUMP],
      [0.2, WOUND.STUMP],
    ],
    covers: [
      [-20, 15],
      [20, 15],
    ],
  },
  {
    what: 'a hit within a large hole with that hole',
    wounds: [
      [0, WOUND.DEFECT, { hole: 0.1 }],
      [0.1, WOUND.ENTRY],
    ],
    covers: [[0, 25]],
  },
  {
    what: 'of what was cut off only the face of the cut',
    wounds: [
      [0, WOUND.SLIT, { detached: true }],
      [0.1, WOUND.STUMP, { detached: true }],
    ],
    covers: [[10, 15]],
  },
  { what: 'a slash by its length', wounds: [[0, WOUND.SLIT, { slitL: 0.1 }]], covers: [[0, 18]] },
])('the mosaic covers $what', ({ wounds, covers }) => {
  expect(squares(hurt(wounds))).toEqual(covers);
});

test('a row of wounds never grows into a block over 30 cm', () => {
  // From the second stump on the joined radius grows to 19.5, 24 and 28.5 cm; the fifth would make
  // it 33 and is held at 30.
  const row = Array.from({ length: 9 }, (_, i): Hurt => [0.09 * i, WOUND.STUMP]);
  expect(Math.max(...squares(hurt(row)).map(([, r]) => r))).toBe(30);
});

test('gut that hangs out is covered with its wound', () => {
  const c = hurt([[0, WOUND.SLIT, { slitL: 0.08 }]]);
  const loop = new Viscera(c, c.wounds[0], 0.9);
  c.viscera.push(loop);
  play(c.game, 3);
  const censor = new Censor(new Scene());
  censor.update([c]);
  const { n, data } = censor.mosaic.squares;
  for (let i = 0; i < loop.out; i++) {
    const gaps = Array.from({ length: n }, (_, s) => {
      const centre = new Vector3().fromArray(data, 4 * s);
      // Below zero when the point of the gut lies inside the ball; one such ball per point is
      // enough.
      return centre.distanceTo(new Vector3().fromArray(loop.x, 3 * i)) - data[4 * s + 3];
    });
    expect(Math.min(...gaps)).toBeLessThan(0);
  }
  c.dispose();
});

test('flesh that has burnt through is covered, larger the deeper the fire went', () => {
  const c = hurt([]);
  c.marks.cons[P.HEAD] = 0.3;
  expect(squares(c)).toEqual([]);
  // Burns count only once this view exists, so the same value gave no square before. The factor on
  // the particle's radius then rises from 1.74 at 0.3 to 2.1 at 1.
  c.charView = new CharredView(c);
  const [[, little]] = squares(c);
  c.marks.cons[P.HEAD] = 1;
  expect(squares(c)[0][1]).toBeGreaterThan(little);
});

test('a bar lies before the eyes of everybody who is in sight, wherever the head is', () => {
  const people = [hurt([[0, WOUND.ENTRY]]), hurt([]), hurt([])];
  people[1].mesh.visible = false;
  people[2].noCensor = true;
  const [seen] = people;
  seen.rag.reset(4, 0, 2, Math.PI / 2);
  // The bar follows the drawn skeleton, so the moved body must be posed before the update.
  seen.syncPose();
  const censor = new Censor(new Scene());
  censor.update(people);
  const { mesh } = censor.bars;
  expect(mesh.count).toBe(1);
  const place = new Matrix4();
  mesh.getMatrixAt(0, place);
  const bar = new Vector3(0, 1.662, 0.112).applyMatrix4(place);
  // The front of the band lies 0.112 m before the body's origin; a quarter turn carries that from
  // z to x, hence 4.112.
  expect(bar.distanceTo(new Vector3(4.112, 1.662, 2))).toBeLessThan(0.03);

  S.fx.censor = false;
  // An update clears the last frame's bars and squares before it looks at the setting, so nothing
  // stays behind.
  censor.update(people);
  expect([mesh.count, mesh.visible, censor.mosaic.squares.n]).toEqual([0, false, 0]);
});
