/*
 * Checks how drops meet things that can move: boxes, a ball, a precise mesh, panes and a
 * container. Each test adds movers to a fresh trial world, spawns drops or strikes a body against
 * a thing, and then reads which face was painted and where. Painted points are in the thing's own
 * coordinates, so they stay the same wherever it stands.
 */
import { BoxGeometry, Mesh, MeshStandardMaterial, Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { P } from '../../body/skeleton/particles';
import { S } from '../../core/settings';
import type { Mover, MoverOptions } from '../../world/movers';
import type { PreciseRay } from '../paint/bodies';
import { BR } from '../paint/brushes';
import type { BloodFX } from './blood-fx';
import { type Painted, pass, trialBlood, watchPaint } from './trial';

/**
 * In the order of a body's faces, counted from its face0.
 */
const FACES = ['+y', '-y', '+z', '-z', '+x', '-x'];

let fx: BloodFX;
let painted: Painted[];

beforeEach(() => {
  ({ fx, painted } = trialBlood());
});

/** A box 1 m wide and high and 2 m long, in the air. */
function addBox(x: number, turn = 0, more: Partial<MoverOptions> = {}): Mover {
  const mesh = new Mesh(new BoxGeometry(1, 1, 2), new MeshStandardMaterial());
  mesh.position.set(x, 2, 0);
  mesh.rotation.y = turn;
  const mover = fx.world.movers.add({ half: [0.5, 0.5, 1], ...more });
  mover.pos.copy(mesh.position);
  mover.quat.copy(mesh.quaternion);
  mover.blood = fx.surf.addBody(mesh);
  // Comes after the position and the turn are set, so that the world takes them over before a drop
  // is tested against the box.
  fx.world.movers.sync();
  return mover;
}

const side = ({ blood }: Mover, { face }: Painted) => FACES[face - (blood?.face0 ?? 0)];

// The drop flies along x at z = 0.3. Turned by a quarter, the box has its 2 m side along the
// world's x, so the drop meets the end at -z, and the world's z of 0.3 becomes -0.3 on its own x.
test.each([
  { turn: 0, at: [-0.5, 0, 0.3], face: '-x' },
  { turn: Math.PI / 2, at: [-0.3, 0, -1], face: '-z' },
])('a drop lands on a thing turned by $turn rad in its own coordinates', ({ turn, at, face }) => {
  const box = addBox(0, turn);
  fx.spawn(-3, 2, 0.3, 30, 0, 0, 0.002, 0.05);
  pass(fx, 0.3);
  expect(side(box, painted[0])).toBe(face);
  expect(painted[0].p.distanceTo(new Vector3().fromArray(at))).toBeLessThan(0.1);
  expect([fx.n, fx.pools.length, fx.runs.length]).toEqual([0, 0, 0]);
});

test('a thing that runs over a drop takes it on its front', () => {
  const box = addBox(0);
  box.vel.set(0, 0, 20);
  // It starts 0.1 m behind the front at z = 1. Against the box it moves at 0.5 - 20 = -19.5 m/s,
  // so it came in through +z although it flies towards +z itself.
  fx.spawn(0.1, 2, 0.9, 0, 0, 0.5, 0.002, 0.05);
  pass(fx, 1 / 60);
  expect(side(box, painted[0])).toBe('+z');
  expect(painted[0].params[1]).toBe(0); // it meets the front squarely
});

test('a ball is met where it is round, and a real mesh where it really is', () => {
  addBox(0, 0, { sphere: 0.5 });
  fx.spawn(-3, 2.9, 0, 30, 0, 0, 0.002, 0.05); // over the ball, through the corner of its box
  pass(fx, 0.15);
  expect([fx.n, painted.length]).toEqual([1, 0]);
  fx.clear();

  const car = addBox(10);
  const hood: PreciseRay = (_x, oy, _z, _dx, dy, _dz, _max, out) => {
    out.n.set(0, 1, 0);
    out.rn.set(0, 1, 0);
    out.rest.set(0, 0.1, 0.5);
    // A share of the step, not metres: from 0.15 with dy = -0.1 it is 0.5. Outside 0 to 1 the
    // surface is not reached in this step, and -1 says so.
    const t = (0.1 - oy) / dy; // its top lies lower than the box's
    return t >= 0 && t <= 1 ? t : -1;
  };
  if (car.blood) car.blood.precise = hood;
  fx.spawn(10, 3, 0, 0, -6, 0, 0.002, 0.05);
  pass(fx, 0.3);
  expect(side(car, painted[0])).toBe('+y');
  // The drop comes down at z = 0, so the 0.5 shows that the paint goes where out.rest says, not
  // where the ray struck.
  expect(painted[0].p.toArray()).toEqual([0, 0.1, 0.5]);
});

test('drops end at a pane, also at the hole that a bullet left, and leave nothing there', () => {
  for (const x of [-0.3, 0.35]) {
    const m = fx.world.movers.add({ half: [0.28, 0.5, 0.01] });
    m.pos.set(x, 2, 0);
    m.pane = true;
  }
  fx.world.movers.sync();
  // The panes cover x from -0.58 to -0.02 and from 0.07 to 0.63. The drop at 0.02 goes for the gap
  // between them and still ends; the one at 0.9 flies on.
  for (const x of [-0.3, 0.02, 0.35, 0.9]) fx.spawn(x, 2, -1, 0, 0, 20, 0.002, 0.05);
  pass(fx, 0.1);
  expect([fx.n, painted.length]).toEqual([1, 0]); // one flew past
});

test('drops end at a container that nothing paints, and pass right beside it', () => {
  const m = fx.world.movers.add({ half: [0.5, 0.5, 0.5] });
  m.pos.set(0, 2, 0);
  m.crush = () => true;
  fx.world.movers.sync();
  // The side is at 0.5, so 0.53 is 3 cm clear of it and must not be caught.
  for (const x of [0, 0.48, 0.53]) fx.spawn(x, 2, -1, 0, 0, 20, 0.002, 0.05);
  pass(fx, 0.1);
  expect([fx.n, painted.length]).toEqual([1, 0]);
});

test('the mop wipes a door, and only what is nearest', () => {
  const box = addBox(0);
  fx.spawn(-3, 2, 0.3, 30, 0, 0, 0.002, 0.05);
  pass(fx, 0.3);
  expect(fx.surfaceTiles).toBeGreaterThan(0);
  const eye = new Vector3(-3, 2, painted[0].p.z);
  const ahead = new Vector3(1, 0, 0);
  const normal = new Vector3();
  const t = fx.moverAhead(eye, ahead, 8, normal);
  expect([t, ...normal]).toEqual([2.5, -1, 0, 0].map((v) => expect.closeTo(v)));
  // addScaledVector changes `eye` itself, so `at` and `eye` are now the same vector, and the loop
  // needs a new one to look from.
  const at = eye.addScaledVector(ahead, t);
  for (let n = 0; n < 60; n++) {
    // wipeMover is not told which thing to wipe, so a look ahead at the box goes before each
    // stroke.
    fx.moverAhead(new Vector3(-3, 2, at.z), ahead, 8, normal);
    fx.wipeMover(at, 3, 0.23, new Vector3(0, 1, 0), 0.5);
  }
  pass(fx, 0.1);
  expect(fx.surfaceTiles).toBe(0);
  expect(fx.moverAhead(new Vector3(-3, 2, 0), new Vector3(-1, 0, 0), 8, normal)).toBe(
    Number.POSITIVE_INFINITY,
  );
  expect(box.active).toBe(true);
});

test('a body that is hit hard leaves one scrape on the thing, is wet there and smears on', () => {
  const game = trialGame(fx.world);
  game.blood = fx;
  painted = watchPaint(fx);
  const c = new TrialCreature(game, 0, 1.2);
  const box = addBox(0);
  box.vel.set(0, 0, 5);
  c.rag.mvHit = new Int32Array(c.def.NP);
  c.rag.mvN = new Float32Array(3 * c.def.NP);
  // The index is stored plus one, since a new array is full of zeros, which have to mean that
  // nothing was hit.
  c.rag.mvHit[P.CHEST] = box.idx + 1;
  c.rag.mvN[3 * P.CHEST + 2] = 1;
  fx.moverImpact(box, c, P.CHEST, 3);
  S.fx.blood = false;
  fx.moverImpact(box, c, P.CHEST, 9);
  S.fx.blood = true;
  // Neither the hit at 3 m/s nor the one with blood off has painted. The latter must not count as
  // the one scrape either, or the next hits would leave none.
  expect(painted).toEqual([]);
  fx.moverImpact(box, c, P.CHEST, 5);
  fx.moverImpact(box, c, P.CHEST, 9);
  expect(painted.map(({ type }) => type)).toEqual([BR.MIST, ...Array(7).fill(BR.DROP)]);
  expect(new Set(painted.map((mark) => side(box, mark)))).toEqual(new Set(['+z']));
  expect(fx.n).toBe(18);
  const { wet } = fx._body(c);
  expect(wet[P.CHEST]).toBeCloseTo(0.375);

  painted.length = 0;
  for (let n = 0; n < 30; n++) {
    // 30 steps of 1 cm make 0.3 m along the face, so 6 to 10 smears mean one every 3 to 5 cm, not
    // one a frame.
    c.rag.x[3 * P.CHEST] += 0.01;
    fx.update(1 / 60, [c]);
  }
  const smears = painted.filter(({ type }) => type === BR.SMEAR);
  expect(smears.length).toBeGreaterThan(5);
  expect(smears.length).toBeLessThan(11);
  expect(smears.at(-1)?.params[0]).toBeGreaterThan(0.2);
});
