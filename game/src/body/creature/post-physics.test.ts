/*
 * Runs trial bodies through post by hand and checks what a frame leaves behind: where bones are
 * drawn, which blows count, how much each wound lets out and how far the floor under the skin
 * reaches. A test sets up state on the body or its ragdoll, calls post once or more, then reads
 * bone matrices, wound rates or shader values. Most expected numbers follow from the constants of
 * post-physics.ts. The settings S are shared by all the tests, so whoever changes one has to set
 * it back.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { trialWorld } from '../ragdoll/trial';
import { B } from '../skeleton/bones';
import { P } from '../skeleton/particles';
import { play, TrialCreature, trialGame } from './trial';
import { WOUND, type Wound } from './wounds';

// One test below switches interpolation off; without this the tests after it would be drawn at
// another pose than they expect.
afterEach(() => {
  vi.restoreAllMocks();
  S.sim.renderInterp = true;
});

/**
 * Everybody gets a game of their own, so no clock, sound or body of one test reaches the next.
 */
const person = (...place: [x?: number, z?: number, heading?: number, y?: number]) =>
  new TrialCreature(trialGame(), ...place);

/**
 * Reads the bone's world matrix as the last pose left it. It asks for no new pose, unlike `shown`
 * below.
 */
const drawnAt = (c: TrialCreature, bone: number) =>
  new Vector3().setFromMatrixPosition(c.mesh.skeleton.bones[bone].matrixWorld);

test('a body is drawn at its place before it has lived a frame', () => {
  expect(drawnAt(person(5, -3), B.HEAD).distanceTo(new Vector3(5, 1.6, -3))).toBeLessThan(0.2);
});

test('between two physics steps a body is drawn between its two poses', () => {
  const c = person();
  // Only x moves and px stays, so the two poses lie 0.1 m apart: halfway between them is 0.05 m,
  // and without interpolation the newer one is drawn, at 0.1 m.
  for (let o = 0; o < c.rag.x.length; o += 3) c.rag.x[o] += 0.1;
  c.game.physAlpha = 0.5;
  c.post(1 / 60);
  expect(drawnAt(c, B.CHEST).x).toBeCloseTo(0.05);
  S.sim.renderInterp = false;
  c.post(1 / 60);
  expect(drawnAt(c, B.CHEST).x).toBeCloseTo(0.1);
});

/**
 * A bone has 16 floats, column by column; the 13th is the x of its translation.
 */
const CHEST = 16 * B.CHEST + 12;

/** m east, for the renderer. */
function shown({ mesh: { skeleton } }: TrialCreature): number {
  // three.js calls this before it draws, so the test asks just as the renderer does. The result
  // also holds the inverse of the bind pose, which is why the tests compare it with an earlier
  // value.
  skeleton.update();
  return skeleton.boneMatrices![CHEST];
}

function shift({ rag: { x, px, x0 } }: TrialCreature, east: number): void {
  // x0 grows first and its sum goes on to px and x. All three then agree, so the body has moved
  // without any speed and there is nothing to interpolate.
  for (let o = 0; o < x.length; o += 3) x[o] = px[o] = x0[o] += east;
}

test('out of sight it is posed for whoever asks: a bullet, a drop of blood, a picture that shows it after all', () => {
  const c = person();
  c.unseen = true;
  const before = shown(c);
  for (let n = 1; n <= 9; n++) {
    shift(c, 0.1);
    c.post(1 / 60);
    // Odd frames ask the ragdoll's frames as a bullet would, even ones the skeleton as a picture
    // would. Either must be up to date in every frame, also in those in which an unseen body isn't
    // posed of itself.
    if (n % 2) expect(c.rag.frames[CHEST]).toBeCloseTo(0.1 * n);
    else expect(shown(c) - before).toBeCloseTo(0.1 * n);
  }
});

test('who lies still keeps the shape that it has; what is done to its bones ends with its cause', () => {
  const c = person();
  const pose = vi.spyOn(c.rag, 'updateFrames');
  for (let n = 0; n < 200; n++) c.post(1 / 60);
  // The spy still runs the real method. In 200 frames it may pose the body fewer than 70 times, so
  // a body at rest must skip most frames.
  expect(pose.mock.calls.length).toBeLessThan(70);
  const before = shown(c);
  for (let n = 1; n <= 2; n++) {
    shift(c, 1); // out of a parked car, for example
    // The frames are new before post comes. The drawn bones have to follow all the same, though
    // the ragdoll has nothing left to work out.
    c.rag.updateFrames();
    c.post(1 / 60);
    expect(shown(c) - before).toBeCloseTo(n);
  }
  c.fpHide = true;
  c.post(1 / 60);
  // A determinant of 0 means that the head is shrunk to nothing; 1 is its full size again.
  expect(c.mesh.skeleton.bones[B.HEAD].matrixWorld.determinant()).toBe(0);
  c.fpHide = false;
  c.post(1 / 60);
  expect(c.mesh.skeleton.bones[B.HEAD].matrixWorld.determinant()).toBeCloseTo(1);
});

describe('blows of the last frame', () => {
  function blows(c: TrialCreature) {
    Object.assign(c.rag, { fallImpact: 6, hitImpact: 5, hitPart: P.CHEST, wallImpact: 4, wallPart: P.HEAD });
    const taken = (['_applyFallDamage', '_applyImpact', '_wallHit'] as const).map((name) =>
      vi.spyOn(c, name),
    );
    // The second frame brings no new blow. If the first had not set the impacts back to 0, each
    // would be counted twice here.
    c.post(1 / 60);
    c.post(1 / 60);
    return taken.map((spy) => spy.mock.calls);
  }

  test('count once', () => {
    expect(blows(person())).toEqual([[[6]], [[5, P.CHEST]], [[4, P.HEAD]]]);
  });

  test('are dropped while a vehicle lets the body out, all but the fall', () => {
    const c = person();
    // Two frames take 0.03 s, so both lie within the grace of 0.5 s.
    c.exitGraceT = c.time + 0.5;
    expect(blows(c)).toEqual([[[6]], [], []]);
    c.time = 1;
    // The calls during the grace left this list empty, so the one entry is the new blow.
    expect(blows(c)[1]).toHaveLength(1);
  });
});

test('bones crack once a frame, never in the first moment of a life nor beside a shot', () => {
  const c = person();
  const crack = vi.spyOn(c.game.audio, 'crack');
  // The body has only just begun to live, so this fracture makes no sound.
  c.phys.addPlain('fracture', 'a.tibia_l', 1);
  c.time = 1;
  c.phys.addPlain('fracture', 'a.femur_l', 1);
  c.phys.addPlain('fracture', 'a.femur_r', 1);
  expect(crack).toHaveBeenCalledTimes(1);
  expect(crack.mock.calls[0].slice(1)).toEqual([true, false]);
  c.time = 2;
  // A crack at this very moment, as a shot makes it, keeps the next fracture silent.
  c._crackT = 2;
  c.phys.addPlain('fracture', 'a.skull', 1);
  expect(crack).toHaveBeenCalledTimes(1);
});

describe('what a wound lets out', () => {
  const bleeding = (extra: Partial<Wound>, internal = false) => {
    const c = person();
    const w = c.addWound(B.CHEST, 0, 1.3, 0.1, 0, 0, 1, WOUND.ENTRY, 0.004, extra);
    // The rate is set by hand to 2 ml/s, so that the table below depends only on how the wound
    // lets blood out.
    c.phys.addBleed('tissue', 'a.muscle', 2, internal, w, 0).rate = 2;
    return { c, w };
  };

  // From 2 ml/s: an internal bleed seeps 0.06 of it, 0.12; a full dressing lets 0.4 through, 0.8.
  // A severed piece goes by its budget instead: 0.3 + 0.02 * 100 = 2.3.
  test.each([
    { what: 'an open one all', extra: {}, internal: false, rate: 2 },
    { what: 'an internal one a little', extra: {}, internal: true, rate: 0.12 },
    { what: 'a dressed one nothing', extra: { dressed: 'gauze' as const }, internal: false, rate: 0 },
    {
      what: 'a soaked dressing some',
      extra: { dressed: 'gauze' as const, soak: 1 },
      internal: false,
      rate: 0.8,
    },
    { what: 'a piece what it holds', extra: { detached: true, budget: 100 }, internal: false, rate: 2.3 },
    { what: 'an empty piece nothing', extra: { detached: true, budget: 0 }, internal: false, rate: 0 },
  ])('$what', ({ extra, internal, rate }) => {
    const { c, w } = bleeding(extra, internal);
    c.post(1 / 60);
    c.post(1 / 60);
    expect(w.rate).toBeCloseTo(rate);
    if (w.detached) expect(c.phys.injuries[0].bleed).toBe(0);
  });

  test('a plaster is full after 3 ml', () => {
    const { c, w } = bleeding({ dressed: 'bandaid' });
    let time = 0;
    // A plaster holds 3 ml, which 2 ml/s fill in 1.5 s; until then nothing comes out. The limit of
    // 10 s ends the loop if it never fills.
    while (w.rate === 0 && time < 10) {
      c.post(1 / 60);
      time += 1 / 60;
    }
    expect(time).toBeCloseTo(1.5, 1);
  });
});

describe('skin is kept above the floor', () => {
  // The box is given by its middle and its size: it reaches 1 m to each side and its top is at 0.5
  // m. An area lists the least x and z, then the greatest.
  const floorOf = (x: number, z: number, y = 0, world = trialWorld([[0, 0.25, 0, 2, 0.5, 2]])) => {
    const c = new TrialCreature(trialGame(world), x, z, 0, y);
    c.post(1 / 60);
    return { y: c.mats.u.uFloorY.value, area: c.mats.u.uFloorBox.value.toArray() };
  };

  test('only as far as the box reaches on which the body lies', () => {
    expect(floorOf(0.5, 0.5, 0.5)).toEqual({ y: 0.5, area: [-1, -1, 1, 1] });
    expect(floorOf(5, 0)).toEqual({ y: 0, area: [-10_000, -10_000, 10_000, 10_000] });
  });

  test('and not over the edge of a pool', () => {
    const world = trialWorld();
    world.pools = [{ x0: 10, x1: 20, z0: -5, z1: 5, lip: 0, water: -0.1, floor: -2 }];
    // The body stands 1 m west of the water, nearer than the 2 m that count as its edge, so the
    // floor ends at x = 10. From the south side it begins at z = 5; from 3 m away the pool changes
    // nothing.
    expect(floorOf(9, 0, 0, world).area).toEqual([-10_000, -10_000, 10, 10_000]);
    expect(floorOf(15, 6, 0, world).area).toEqual([-10_000, 5, 10_000, 10_000]);
    expect(floorOf(7, 0, 0, world).area[2]).toBe(10_000);
  });
});

test('a body upside down has its head where its feet were and faces the same way', () => {
  const c = person();
  const upright = drawnAt(c, B.HEAD);
  S.debug.flimbrot = true;
  c.post(1 / 60);
  S.debug.flimbrot = false;
  const head = drawnAt(c, B.HEAD);
  expect(head.y).toBeLessThan(0.35);
  expect(head.y).toBeGreaterThan(0);
  // A somersault would carry the head to the other side in z; a turn about the line along which
  // the body looks leaves z alone.
  expect(head.z).toBeCloseTo(upright.z, 2);
});

test('two holes in one lung collapse it twice as fast, and never wholly', () => {
  const c = person();
  c._pneumo.push('lungL', 'lungL', 'lungR');
  c.tickPneumo(10);
  // In 10 s one hole costs a lung about 0.06 and two cost 0.12. After 1000 s more only the lower
  // limit of 0.05 is left.
  expect([c.phys.lungL, c.phys.lungR]).toEqual([expect.closeTo(0.88), expect.closeTo(0.94)]);
  c.tickPneumo(1000);
  expect(c.phys.lungL).toBe(0.05);
});

test('a body that is disposed leaves nothing in the scene, and the others keep their shape', () => {
  const game = trialGame();
  const [stays, goes] = [new TrialCreature(game), new TrialCreature(game, 1)];
  const before = game.world.scene.children.length;
  // Both bodies use one geometry. Its dispose event would tell that the body that goes has freed
  // what the other still draws.
  const shared = vi.fn();
  stays.mesh.geometry.addEventListener('dispose', shared);
  goes.dispose();
  expect(game.world.scene.children).toHaveLength(before - 1);
  expect(Object.keys(stays.mesh.geometry.attributes)).toContain('position');
  expect(shared).not.toHaveBeenCalled();
  game.creatures.pop();
  play(game, 0.1);
});
