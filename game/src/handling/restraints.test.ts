/*
 * Runs restraints on simulated bodies and checks what they do to positions, states and the scene.
 * Before each test a fresh game gets its own Restraints, and the tests then advance time through
 * one shared loop that steps the bodies, then the weights, then the drawing. Small helpers read a
 * weight's ball and body part out of flat arrays as new vectors, so a value kept from earlier
 * serves as a snapshot. Most limits are checked after every frame, so a brief jump fails a test as
 * surely as a wrong end state.
 */
import { type MeshBasicMaterial, Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { addPerson, testHub } from '../body/human/test-hub';
import { H } from '../body/ragdoll/trial';
import { P } from '../body/skeleton/particles';
import type { Game } from '../game';
import { World } from '../world/world';
import { fling } from './drag-throw';
import type { IronWeight } from './iron-weight';
import { Restraints } from './restraints';

let game: Game;

beforeEach(() => {
  game = testHub();
  game.restraints = new Restraints(game);
});

/** Frames of two substeps. `pull` acts before each of these. */
function run(seconds: number, each?: () => void, pull?: () => void): void {
  // Both are read from `game` at each call, so a test that puts another game in its place, as the
  // pool test does, is stepped correctly too.
  const { creatures, restraints } = game;
  for (let n = 0; n < 60 * seconds; n++) {
    for (const c of creatures) c.update(2 * H);
    for (let step = 0; step < 2; step++) {
      for (const c of creatures) {
        // The order matters: x0 takes the positions from before the substep, `pull` acts between
        // preStep and step, and the weights come last, when the bodies have moved. `pull` runs
        // once for each body, so with two bodies it would act twice per substep.
        c.rag.x0.set(c.rag.x);
        c.preStep();
        pull?.();
        c.rag.step(H);
      }
      restraints.step(H);
    }
    for (const c of creatures) c.post(2 * H);
    // Places the meshes and rings for this frame, so `each` can compare what is drawn with what is
    // simulated.
    restraints.update(2 * H);
    each?.();
  }
}

/**
 * Offset 24 is 3 * 8: the ball is the point that follows the eight chain points 0 to 7.
 */
const ball = ({ p }: IronWeight) => new Vector3().fromArray(p, 24);
const part = ({ c, i }: IronWeight) => new Vector3().fromArray(c.rag.x, 3 * i);
/** Puts ball and chain elsewhere, at rest. */
function move({ p, pp }: IronWeight, by: Vector3): void {
  // Position and previous position get the same value, so the shift adds no speed. q % 3 picks the
  // axis: q = 7 is a y, as 7 % 3 = 1.
  for (let q = 0; q < p.length; q++) p[q] = pp[q] = p[q] + by.getComponent(q % 3);
}
/**
 * The straight distance from limb to ball, not the length along the links: it nears the chain's
 * length only when the chain is taut.
 */
const chain = (w: IronWeight) => ball(w).distanceTo(part(w));

test.each([
  { what: 'an ankle', on: P.ANK_L, highest: 0.1, still: 0.001 },
  { what: 'toes', on: P.TOE_R, highest: 0.1, still: 0.001 },
  { what: 'a wrist', on: P.WRI_L, highest: 0.9, still: 0.1 },
  { what: 'the chest', on: P.CHEST, highest: 1.4, still: 0.1 },
])('a ball locked on $what throws nobody about, and comes to rest', ({ on, highest, still }) => {
  const h = addPerson(game);
  run(0.5);
  const w = game.restraints.addWeight(h, on);
  // Checked after each of 240 frames: neither the ball nor the head may shoot up even for a
  // moment.
  run(4, () => {
    expect(ball(w).y).toBeLessThan(highest);
    expect(h.rag.x[3 * P.HEAD + 1]).toBeLessThan(1.7);
    expect(chain(w)).toBeLessThan(0.6);
  });
  const last = ball(w);
  run(1);
  expect(ball(w).distanceTo(last)).toBeLessThan(still);
  expect(h.state).toBe('calm');
});

test('who runs with a ball at the ankle drags it along, slowly, and that foot last', () => {
  // The callback uses h, so it must not run before addPerson has returned, as h has no value until
  // then.
  const h = addPerson(game, {}, () => h.want.set(0, 0, 3.5));
  const w = game.restraints.addWeight(h, P.ANK_L);
  run(2);
  const from = h.pelvis.z;
  let behind = 0; // m, of the left foot more than of the right, summed over frames
  run(4, () => {
    const { x, T } = h.rag;
    // How far the left ankle trails its target T along z, less the same for the right. With 0.25 m
    // left and 0.05 m right, the frame adds 0.2; the sum is later divided by 240, the frames in 4
    // s.
    behind += T[3 * P.ANK_L + 2] - x[3 * P.ANK_L + 2] - (T[3 * P.ANK_R + 2] - x[3 * P.ANK_R + 2]);
  });
  expect(h.state).toBe('calm');
  expect((h.pelvis.z - from) / 4).toBeGreaterThan(0.5);
  // The body wants 3.5 m/s; the ball must hold it well below that without stopping it.
  expect((h.pelvis.z - from) / 4).toBeLessThan(2.2);
  expect(behind / 240).toBeGreaterThan(0.1);
  expect(h.pelvis.z - ball(w).z).toBeLessThan(1.5);
});

test('who is thrown with a ball at the foot takes it along, and the leg keeps its length', () => {
  const h = addPerson(game);
  const w = game.restraints.addWeight(h, P.ANK_L);
  run(0.5);
  fling({ h, i: P.CHEST, dist: 1 }, new Vector3(0, 0, 1), 20, 1);
  const knee = () => new Vector3().fromArray(h.rag.x, 3 * P.KNEE_L);
  // Knee to ankle, as the weight sits on the ankle: the pull of the ball may stretch the shin by 6
  // cm at most.
  run(3, () => expect(knee().distanceTo(part(w))).toBeLessThan(0.48)); // m; 0.42 at rest
  expect(ball(w).z).toBeGreaterThan(3);
  expect(h.pelvis.z).toBeLessThan(11); // 13 without it
});

test('a lifted ball hangs on the whole chain and no longer', () => {
  const h = addPerson(game);
  const w = game.restraints.addWeight(h, P.ANK_L);
  let y = 1.3;
  const lift = () => {
    // Rises 1 cm per substep with one body, so 1.3 to 2.8 m takes 150 of the 360 substeps; the
    // rest of the time the ball hangs from a still hold.
    y = Math.min(2.8, y + 0.01);
    h.rag.setGrab(P.CHEST, 0, y, 0);
  };
  h.grabbed = true;
  run(3, () => expect(chain(w)).toBeLessThan(0.6), lift);
  expect(ball(w).y).toBeGreaterThan(0.5);
  expect(w.ball.position.distanceTo(ball(w))).toBeLessThan(0.03);
  expect(game.restraints.drawing.chain.count).toBe(8);
  // Together with the limit of 0.6 above, this shows a chain that is stretched out but not
  // overstretched.
  expect(chain(w)).toBeGreaterThan(0.5);
});

test.each([P.ANK_L, P.WRI_L, P.CHEST])(
  'a corpse with a ball at part %i sleeps, and both lie still, until the chain is pulled taut',
  (on) => {
    const dead = new TrialCreature(game);
    const w = game.restraints.addWeight(dead, on);
    dead.setState('fallen');
    run(8);
    expect(dead.rag.sleeping).toBe(true);
    const lies = [part(w), ball(w)];
    run(4);
    expect(dead.rag.sleeping).toBe(true);
    expect(part(w).distanceTo(lies[0])).toBeLessThan(0.001);
    expect(ball(w).distanceTo(lies[1])).toBeLessThan(0.003);

    // Moves everything 0.3 m further from the limb along the ground. The height is dropped first,
    // so the ball is neither lifted nor pushed into the floor.
    move(w, ball(w).sub(part(w)).setY(0).setLength(0.3)); // somebody takes the ball away
    run(0.1);
    expect(dead.rag.sleeping).toBe(false);
  },
);

test('a ball out of the floor does not leap, and one that falls on a hand does not press it into the floor', () => {
  const dead = new TrialCreature(game);
  dead.setState('fallen');
  run(5);
  const w = game.restraints.addWeight(dead, P.ELB_L);
  const hand = () => new Vector3().fromArray(dead.rag.x, 3 * P.WRI_L);
  move(w, new Vector3(0, -0.3, 0));
  run(1, () => expect(ball(w).y).toBeLessThan(0.15));
  // Puts the middle of the ball straight above the hand, 0.4 m up. hand() gives a new vector, so
  // setY leaves the body alone.
  move(w, hand().setY(0.4).sub(ball(w)));
  run(1, () => expect(hand().y).toBeGreaterThan(0.015));
});

test('in the pool the ball sinks, and holds down who swims up with all strength', () => {
  game = trialGame(new World(null));
  game.restraints = new Restraints(game);
  const { x0, x1, z0, z1, floor, water } = game.world.pool;
  const swimmer = new TrialCreature(game, (x0 + x1) / 2 + 2, (z0 + z1) / 2, 0, floor + 0.5);
  swimmer.setState('fallen');
  const up = () => swimmer.rag.force(P.CHEST, 0, 150, 0);
  // Every third number from index 1 is a y, so this is the height of the topmost particle.
  const highest = () => Math.max(...swimmer.rag.x.filter((_, o) => o % 3 === 1));
  run(5, undefined, up);
  // Proves first that the upward force is enough to surface without a ball; otherwise the check
  // after the weight is added would show nothing.
  expect(highest()).toBeGreaterThan(water);
  const w = game.restraints.addWeight(swimmer, P.ANK_L);
  run(8, undefined, up);
  expect(ball(w).y).toBeCloseTo(floor + 0.09, 1);
  expect(highest()).toBeLessThan(water);
});

test('who is put elsewhere takes the ball along without a jerk', () => {
  const h = addPerson(game);
  const w = game.restraints.addWeight(h, P.ANK_L);
  run(1);
  h.rag.reset(20, 0, 5, 0);
  // The walking root has to go along with the body, or the two would be 20 m apart.
  h.loco.root.set(20, 0, 5);
  run(0.5, () => expect(h.rag.x[3 * P.PELVIS]).toBeCloseTo(20, 0));
  expect(chain(w)).toBeLessThan(0.6);
});

test('a click finds the ball or the cuff, whichever is nearer', () => {
  const h = addPerson(game);
  const w = game.restraints.addWeight(h, P.WRI_L);
  const eye = new Vector3(0, 1.6, 2);
  // The direction must have length 1, since the hit distance is a dot product with it and would
  // not be in metres otherwise. The clone keeps `at` unchanged.
  const look = (at: Vector3) => game.restraints.hitWeight(eye, at.clone().sub(eye).normalize(), 8);
  expect(look(ball(w))?.w).toBe(w);
  expect(look(part(w))?.t).toBeCloseTo(part(w).distanceTo(eye));
  expect(look(new Vector3(-1, 1, 0))).toBeNull();
  game.restraints.removeWeight(w);
  expect([look(part(w)), w.ball.parent, w.cuff.parent]).toEqual([null, null, null]);
});

// A puppet is also pinned, so a pin click on it frees it altogether, while a puppet click on
// somebody pinned keeps the lock and its ring.
test.each([
  { clicks: ['pin'], pinned: true, puppet: false },
  { clicks: ['pin', 'pin'], pinned: false, puppet: false },
  { clicks: ['pin', 'puppet'], pinned: true, puppet: true },
  { clicks: ['puppet', 'puppet'], pinned: false, puppet: false },
  { clicks: ['puppet', 'pin'], pinned: false, puppet: false },
])('$clicks: locked $pinned, without a mind $puppet', ({ clicks, pinned, puppet }) => {
  const h = addPerson(game);
  const { restraints } = game;
  for (const click of clicks) {
    const on = click === 'pin' ? restraints.togglePin(h) : restraints.togglePuppet(h);
    expect(on).toBe(Boolean(click === 'pin' ? h.pinned : h.puppet));
  }
  expect([Boolean(h.pinned), Boolean(h.puppet), restraints.pinMarks.size]).toEqual([
    pinned,
    puppet,
    pinned ? 1 : 0,
  ]);
  h.rag.reset(2, 0, 1, 0); // pushed away
  // No time needs to pass: the ring is put at the body's root on each update, whatever the step.
  restraints.update(0);
  for (const { position, material } of restraints.pinMarks.values()) {
    expect([position.x, position.z]).toEqual([expect.closeTo(2, 1), expect.closeTo(1, 1)]);
    const { r, g } = (material as MeshBasicMaterial).color;
    // The pale ring has equal red and green and fails this; the puppet's 0xc8 against 0x14 passes.
    expect(r > 2 * g).toBe(puppet); // red
  }
});

test('who leaves takes ring and ball along, and an emptied scene frees everybody', () => {
  const [a, b] = [addPerson(game), addPerson(game, { x: 3 })];
  const { restraints, world } = game;
  // Counted with both bodies present but before any lock or weight, so a ring, cuff or ball left
  // behind would raise the number.
  const things = world.scene.children.length;
  for (const h of [a, b]) {
    restraints.togglePuppet(h);
    restraints.addWeight(h, P.ANK_L);
  }
  restraints.forget(a);
  expect(restraints.weights.map(({ c }) => c)).toEqual([b]);
  restraints.clear();
  expect([b.pinned, b.puppet, restraints.weights.length]).toEqual([null, false, 0]);
  expect(world.scene.children.length).toBe(things);
});
