/*
 * Checks that bodies which leave substeps out still move, answer and look as if they took each
 * one. Lying bodies come from `lyingAwake` and are stepped by hand; walkers live in a test game
 * and are told to go along z at a set speed. Each body first gets seconds to settle, as a lying
 * one must be calm for more than 60 steps before it slows down.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addPerson, play, testHub } from '../human/test-hub';
import { P } from '../skeleton/particles';
import type { Ragdoll } from './ragdoll';
import { H, limpBody, run, trialWorld } from './trial';

/** Fallen and awake: nothing but the tone of its muscles. */
function lyingAwake(): Ragdoll {
  const body = limpBody(trialWorld(), { height: 0.3, tilt: 1.5 });
  run([body], 3);
  body.T.set(body.x);
  // Some tone is needed: `judgePace` calls no step calm without it, so a wholly limp body would
  // not get this pace.
  for (let i = 0; i < body.def.NP; i++) if (!body.attached[i]) body.k[i] = 0.1;
  body.wake();
  run([body], 2);
  return body;
}

const chest = ({ x }: Ragdoll) => new Vector3().fromArray(x, 3 * P.CHEST);

function drive(body: Ragdoll): void {
  const mover = body.world.movers.add({ half: [0.2, 0.2, 0.2] });
  mover.pos.copy(chest(body)).setY(0.15);
  mover.vel.set(3, 0, 0);
  body.world.movers.sync();
}

test('who lies awake takes every second substep, and does not sink', () => {
  const body = lyingAwake();
  const low = chest(body).y;
  let steps = 0;
  for (let n = 0; n < 240; n++) {
    body._safe[0] = Number.NaN; // written by each step
    body.step(H);
    if (!Number.isNaN(body._safe[0])) steps++;
  }
  // With one substep left out the next is due, so 240 calls make 120 steps.
  expect(steps).toBe(120);
  expect(Math.abs(chest(body).y - low)).toBeLessThan(0.002); // m
});

test.each<{ what: string; act: (body: Ragdoll) => void }>([
  { what: 'a hit', act: (body) => body.impulse(P.CHEST, 0, 30, 0, H) },
  { what: 'a force', act: (body) => body.force(P.CHEST, 0, 4000, 0) },
  { what: 'hands', act: (body) => body.setGrab(P.CHEST, 0, 3, 0) },
  { what: 'what drives into it', act: drive },
])('and answers $what in the same substep', ({ act }) => {
  // Both phases of the rhythm: in one the next substep would have been left out, in the other
  // taken.
  for (const before of [0, 1]) {
    const body = lyingAwake();
    for (let n = 0; n < before; n++) body.step(H);
    act(body);
    const at = chest(body);
    body.step(H);
    expect(chest(body).distanceTo(at)).toBeGreaterThan(0.001); // m
  }
});

test('a walker is drawn on an even way, in peace by steps of twice the length, and when they change', () => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, 1.2));
  const { rag } = h;
  play(game, 3);
  const way: number[] = [];
  const long = [0, 0]; // substeps, in peace and while something holds on to the walker
  for (let frame = 0; frame < 120; frame++) {
    // Held in frames 40 to 59 and 100 to 119: that makes 80 substeps, against 160 in peace.
    const held = frame % 60 >= 40;
    h.update(2 * H);
    for (let n = 0; n < 2; n++) {
      // `leavesOut` counts this down to 1 and still finds the body busy, so it is set again before
      // each substep.
      if (held) rag._busy = 2;
      rag.x0.set(rag.x);
      h.preStep();
      rag.step(H);
      if (rag._spread) long[Number(held)]++;
      for (const alpha of [0, 0.5]) way.push(rag.renderPose(alpha)[3 * P.PELVIS + 2]);
    }
    h.post(2 * H);
  }
  const moves = way.slice(1).map((z, i) => z - way[i]);
  const mean = (way[way.length - 1] - way[0]) / moves.length;
  expect(long[0]).toBeGreaterThan(140);
  expect(long[1]).toBeLessThan(10);
  expect((mean * 2) / H).toBeCloseTo(1.2, 1); // m/s
  // If a step of double length were drawn all at once, moves would be 0 or twice the mean, both
  // out of bounds.
  expect(Math.max(...moves)).toBeLessThan(1.6 * mean);
  expect(Math.min(...moves)).toBeGreaterThan(0.4 * mean);
});

// The first speed is just below the 2.6 m/s of the hips from which `isDue` takes every substep,
// the others are above it.
test.each([2.5, 3.5, 4.8])('who runs at %d m/s in no picture gets no faster', (speed) => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, speed));
  h.unseen = true;
  play(game, 3);
  const from = h.pelvis.z;
  play(game, 3);
  expect((h.pelvis.z - from) / 3).toBeCloseTo(speed, 0); // m/s
});

test('a walker in no picture takes every fourth substep, gets as far, and answers a hit in the same one', () => {
  const game = testHub();
  const h = addPerson(game, {}, () => h.want.set(0, 0, 1.2));
  h.unseen = true;
  const { rag } = h;
  play(game, 3);
  const from = rag.x[3 * P.PELVIS + 2];
  play(game, 2);
  expect((rag.x[3 * P.PELVIS + 2] - from) / 2).toBeCloseTo(1.2, 1); // m/s
  expect(rag._spread).toBe(3);
  // Stops once a substep has been left out, so that the impulse falls between two steps and not
  // right after one.
  for (let n = 0; n < 4 && rag._late === 0; n++) rag.step(H);
  rag.impulse(P.CHEST, 30, 0, 0, H);
  const before = rag.x[3 * P.CHEST];
  rag.step(H);
  expect(rag.x[3 * P.CHEST] - before).toBeGreaterThan(0.001); // m
});

test.each([1 / 240, 1 / 600])(
  'in slow motion, %d s a frame, a brisk walker far off keeps his head up',
  (frame) => {
    const game = testHub();
    const h = addPerson(game, {}, () => h.want.set(0, 0, 1.9));
    // Far off, up to three substeps in a row may go, but `isDue` allows no step longer than its
    // pose lasts, and these frames are short.
    h.distant = true;
    const heights: number[] = [];
    play(game, 2, undefined, frame);
    play(game, 5, () => heights.push(h.rag.x[3 * P.HEAD + 1]), frame);
    expect(Math.max(...heights) - Math.min(...heights)).toBeLessThan(0.065); // m
  },
);
