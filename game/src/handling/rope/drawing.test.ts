/*
 * Checks the shape ropes take, how they are drawn and how a ray picks them. Ropes are strung
 * between nails, movers or limbs in a world with one box, run for a while, and then their nodes,
 * mesh counts or loop matrices are read. Some tests call the drawing with no time passing, which
 * separates following the ends from the swinging of the rope itself.
 */
import { Matrix4, Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { addMind } from '../../body/mind/trial';
import { P } from '../../body/skeleton/particles';
import type { Game } from '../../game';
import { bodyEnd, moverEnd, type WorldEnd } from './ends';
import { placeLoop } from './loops';
import { pickRope, raySeg } from './picking';
import { MAXR, NV, type Rope } from './rope';
import { nail, ropeHub, runRopes } from './trial';

let game: Game;

beforeEach(() => {
  game = ropeHub([[0, 0.5, 0, 0.6, 1, 0.6]]);
});

/**
 * Copies the flat node array into NV vectors, so points taken earlier don't change when the rope
 * is drawn again.
 */
const points = ({ nodes }: Rope) =>
  Array.from({ length: NV }, (_, i) => new Vector3().fromArray(nodes, 3 * i));
const lowest = (rope: Rope) => Math.min(...points(rope).map(({ y }) => y));

test('a taut rope is straight, a loose one sags, lies over things and rests on the floor', () => {
  // The nails are 2 m apart, so a length of 2 leaves no slack, 2.6 leaves 0.6 m to sag, and 5 is
  // enough to reach the floor from nails 1 m up.
  const taut = game.ropes.add(nail(-1, 2, 3), nail(1, 2, 3), 2);
  const loose = game.ropes.add(nail(-1, 2, 4), nail(1, 2, 4), 2.6);
  const over = game.ropes.add(nail(-1, 1.5, 0), nail(1, 1.5, 0), 3);
  const long = game.ropes.add(nail(-1, 1, 5), nail(1, 1, 5), 5);
  runRopes(game, 4);
  expect(lowest(taut)).toBeCloseTo(2, 2);
  expect(lowest(loose)).toBeGreaterThan(1);
  expect(lowest(loose)).toBeLessThan(1.5);
  // Only the nodes well within the box's sides must lie on its top; further out the rope may hang
  // down.
  const above = points(over).filter(({ x }) => Math.abs(x) < 0.25);
  expect(above.length).toBeGreaterThan(2);
  for (const { y } of above) expect(y).toBeGreaterThan(0.99);
  expect(lowest(long)).toBeGreaterThan(0);
});

test('while time stands still a rope keeps its shape and follows its ends', () => {
  const rope = game.ropes.add(nail(-1, 2, 3), nail(1, 2, 3), 2.6);
  runRopes(game, 1);
  const before = points(rope);
  const end = rope.b as WorldEnd;
  end.p.x = 1.1;
  game.ropes.draw(0);
  const after = points(rope);
  expect(after[NV - 1].x).toBeCloseTo(1.1);
  // The end moved 10 cm, but a node near the other end may shift by 3 cm at most.
  expect(after[5].distanceTo(before[5])).toBeLessThan(0.03);
});

test('a rope on something that moves is drawn between two substeps', () => {
  const mover = game.world.movers.add({ half: [0.5, 0.5, 0.5] });
  mover.pos.set(0, 2, 5);
  const rope = game.ropes.add(
    moverEnd(mover, new Vector3(0.5, 2, 5), new Vector3(1, 0, 0)),
    nail(4, 2, 5),
    4,
  );
  // Makes the present pose the one to draw from. The mover then goes 0.2 m on, and at alpha 0.5
  // the end is drawn at 0.5 + 0.1 = 0.6.
  game.ropes.snap();
  mover.pos.x = 0.2;
  game.physAlpha = 0.5;
  game.ropes.draw(0);
  expect(rope.nodes[0]).toBeCloseTo(0.6);
});

test('all ropes are three meshes, hidden while there is none', () => {
  const { strands, loops, nails } = game.ropes.meshes;
  // A hidden mesh counts as none, whatever count it still holds.
  const shown = () => [strands, loops, nails].map(({ count, visible }) => (visible ? count : 0));
  runRopes(game, 0.1);
  expect(shown()).toEqual([0, 0, 0]);
  for (let n = 0; n < MAXR; n++) game.ropes.add(nail(-1, 2, n), nail(1, 2, n), 2);
  runRopes(game, 0.1);
  // NV nodes make NV - 1 stretches, and each rope has a loop and a nail at both ends.
  expect(shown()).toEqual([MAXR * (NV - 1), 2 * MAXR, 2 * MAXR]);
  game.ropes.clear();
  runRopes(game, 0.1);
  expect(shown()).toEqual([0, 0, 0]);
});

test.each([
  { part: P.HEAD, radius: [0.05, 0.075] },
  { part: P.HAND_L, radius: [0.025, 0.05] },
  { part: P.CHEST, radius: [0.11, 0.2] },
  { part: P.TOE_R, radius: [0.035, 0.07] },
])('a loop lies close round the limb ($part)', ({ part, radius: [least, most] }) => {
  const { h } = addMind(game, { z: 3 });
  runRopes(game, 0.1);
  const end = bodyEnd(h, part);
  const ring = placeLoop(end, new Matrix4());
  for (const axis of [0, 1]) {
    // The first two columns are the ring's own axes scaled by its radius, so their lengths are the
    // radii across the limb, which may differ.
    const radius = new Vector3().setFromMatrixColumn(ring, axis).length();
    expect(radius).toBeGreaterThan(least);
    expect(radius).toBeLessThan(most);
  }
  const middle = new Vector3().setFromMatrixPosition(ring);
  expect(middle.distanceTo(new Vector3().fromArray(h.rag.x, 3 * end.i))).toBeLessThan(0.2);
});

test('a rope is aimed at along its whole length', () => {
  const rope = game.ropes.add(nail(-1, 2, 3), nail(1, 2, 3), 2);
  runRopes(game, 0.1);
  const aim = (x: number, y: number, tolerance: number) =>
    pickRope(game.ropes.list, new Vector3(x, y, 6), new Vector3(0, 0, -1), 8, tolerance);
  // The rope is at height 2: a ray at 2.1 passes 0.1 m off, within 0.12, while one at 2.2 needs
  // the wider tolerance.
  expect([aim(0.3, 2.1, 0.12), aim(0.3, 2.2, 0.12), aim(0.3, 2.2, 0.25)]).toEqual([rope, null, rope]);
});

test('a ray comes nearest to a stretch of rope ahead of the eye', () => {
  const d = new Vector3(0, 0, -1);
  const o = new Vector3();
  expect(raySeg(o, d, new Vector3(-1, 0.05, -4), new Vector3(1, 0.05, -4), 0.1)).toBeCloseTo(4);
  // The stretch begins 0.2 m to the side, so even its nearest point is out of the 0.1 m reach.
  expect(raySeg(o, d, new Vector3(0.2, 0, -4), new Vector3(1, 0, -4), 0.1)).toBeNull();
  expect(raySeg(o, d, new Vector3(-1, 0, 2), new Vector3(1, 0, 2), 0.1)).toBeNull(); // behind the eye
});
