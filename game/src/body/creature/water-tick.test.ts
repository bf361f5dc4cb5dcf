/*
 * Lays limp bodies in the lab's pool, runs the game for some seconds with `play`, and then reads
 * the outcome from the body's height, its facing and its state. Spies on the game's water and
 * audio count what was seen and heard, so they must be in place before the first `play`. The
 * paddling test needs no game: it asks for the limbs of one phase directly.
 */
import { Matrix4 } from 'three';
import { expect, test, vi } from 'vitest';
import { addPerson, labHub } from '../human/test-hub';
import { animalLimbs } from '../motion/swimming/paddling';
import { HUMAN } from '../shape/human-def';
import { P } from '../skeleton/particles';
import { STAIN } from '../skin/marks';
import { carryBody } from './carried';
import { play, TrialCreature } from './trial';

/** A limp body in the lab's pool, `high` m over the bottom. */
function limp({ dead = true, air = 4, cloth = 1, high = 0.6 } = {}): TrialCreature {
  const game = labHub();
  const c = new TrialCreature(game, -5, 9.5, 0, game.world.pool.floor + high);
  c.setState('fallen');
  if (dead) c.phys.kill('debug');
  c.phys.lungAir = air;
  c.clothAir = cloth;
  return c;
}

const chestY = (c: TrialCreature): number => c.rag.x[3 * P.CHEST + 1];
/**
 * Height of the chest bone's forward axis, a unit vector: 1 looks straight up, -1 straight down.
 */
const facesUp = (c: TrialCreature): number => c.rag.frames[16 * c.def.CHEST_BONE + 9];

test('the dead float face down, let out air in bursts, are washed clean, and sink within minutes', () => {
  // Air in the clothes leaks by 1/70 a second while the chest is under. Without exertion 1.8 falls
  // to about 1.5 in 12 s, and to about 0.06 by the end.
  const c = limp({ cloth: 1.8 });
  const bubbles = vi.spyOn(c.game.water, 'bubbles');
  c.marks.stainRest(HUMAN.REST.slice(3 * P.CHEST, 3 * P.CHEST + 3), 0.05, 0.8);
  play(c.game, 12);
  expect(chestY(c)).toBeGreaterThan(-0.5);
  expect(facesUp(c)).toBeLessThan(-0.6);
  play(c.game, 230);
  // Breath makes bubbles of 0.004 and a cough of 0.009, so 0.007 tells the bursts from both.
  expect(bubbles.mock.calls.some(([, , , , size]) => size === 0.007)).toBe(true);
  expect(chestY(c)).toBeLessThan(-2);
  expect(c.marks.splats.filter(({ type }) => type === STAIN.BLOOD)).toEqual([]);
});

test('without air they reach the bottom in ten seconds, raise silt once and lie still', () => {
  const c = limp({ air: 0.25, cloth: 0.1 });
  const silt = vi.spyOn(c.game.water, 'silt');
  play(c.game, 10);
  expect(c._onBed).toBe(true);
  play(c.game, 10);
  // A copy, as the solver goes on writing to the same array.
  const before = c.rag.x.slice();
  play(c.game, 20);
  expect(silt).toHaveBeenCalledTimes(1);
  expect(Math.max(...before.map((v, o) => Math.abs(v - c.rag.x[o])))).toBeLessThan(0.15);
});

test('a fall into the water splashes at every limb, and sounds once', () => {
  const c = limp({ dead: false, high: 3.4 });
  const drops = vi.spyOn(c.game.water, 'splash');
  const sound = vi.spyOn(c.game.audio, 'splash');
  c.fuel.fill(5);
  play(c.game, 1.2);
  expect(drops.mock.calls.length).toBeGreaterThan(8);
  expect(Math.max(...drops.mock.calls.map(([, , n]) => n))).toBeLessThanOrEqual(40);
  // The first loud splash blocks others for half a second, and small ones play through other
  // calls.
  expect(sound).toHaveBeenCalledTimes(1);
  expect(c.fuel[P.CHEST] + c.fuel[P.FACE]).toBe(0);
});

test('who lies unconscious in a car that rolls into the water drowns there', () => {
  const game = labHub();
  const h = addPerson(game);
  h.phys.brainDamage = 0.9;
  h.setState('unconscious');
  play(game, 8);
  expect([h.rag.sleeping, h.phys.mouthUnder]).toEqual([true, false]);
  carryBody(h, new Matrix4().makeTranslation(-5, game.world.pool.floor, 9.5), 0);
  play(game, 0.1);
  // A sleeping body takes no substeps, so its `wet` stays stale: the tick has to ask the world for
  // the depth.
  expect([h.rag.sleeping, h.phys.mouthUnder]).toEqual([true, true]);
});

test('an animal paddles with diagonal legs in step', () => {
  // A table with four legs: hips, knees, ankles and paws of each in turn
  const legs = [0, 1, 2, 3].map((l) => [4 * l, 4 * l + 1, 4 * l + 2, 4 * l + 3, l < 2] as const);
  const def = { ...HUMAN, height: 0.6, SWIM_LEGS: legs, HEAD_PTS: [16], NECK: 17 };
  const paws = (phase: number) => {
    const L = new Float32Array(3 * 18);
    animalLimbs(def, phase, L);
    return legs.map(([, , , paw]) => L[3 * paw + 1]);
  };
  const [fl, fr, hl, hr] = paws(Math.PI / 2);
  expect(fl > fr && hr > hl).toBe(true);
});
