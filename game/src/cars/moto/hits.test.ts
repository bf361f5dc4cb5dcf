/*
 * Puts a bike through bullets, blasts, a collision with somebody and a new coat of paint, and
 * checks both its state and what is drawn. Shots are aimed in the bike's frame, turned into world
 * space, traced by rayVehicles and then handed to the bike, so ray and damage are tested together.
 * Leaks, falls and fades need time, so the tests let some pass before they look.
 */
import { Color, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { rayVehicles } from '../ray-vehicles';
import { roll } from '../trial';
import type { Moto } from './moto';
import { placeOf } from './parts';
import { bike } from './trial';

/**
 * Indices into m.parts, which hold only as long as the bike lists its parts in this order.
 */
const LEFT_MIRROR = 6;
const HEADLIGHT = 4;

const LEFT = new Vector3(1, 0, 0);
const AHEAD = new Vector3(0, 0, 1);

/** A bullet from its left, or from ahead, towards a point of its frame. True: it passes on. */
function shoot(m: Moto, x: number, y: number, z: number, side = LEFT, frag = false): boolean {
  const to = new Vector3(x, y, z).applyMatrix4(m.mat);
  const way = side.clone().negate().transformDirection(m.mat);
  // Starts 3 m short of the target; the ray's 9 m then reach well past it.
  const from = to.clone().addScaledVector(way, -3);
  const hit = rayVehicles(m.game.cars, from, way, 9);
  if (!hit) throw new Error('It flew past.');
  return m.shot(hit, from.addScaledVector(way, hit.t), way, frag);
}

const shootPart = (m: Moto, i: number, side = LEFT, frag = false) =>
  shoot(m, ...placeOf(m, m.parts[i], new Vector3()).toArray(), side, frag);

test('bullets take off mirrors, flatten tyres and hurt the engine, and a respawn mends it all', () => {
  const m = bike([], false);
  roll(m.game, 1);
  expect(shootPart(m, LEFT_MIRROR)).toBe(true);
  expect(m.parts[LEFT_MIRROR].loose.deb).not.toBeNull();
  // A fragment knocks the lamp off only by chance but breaks its light regardless, so only the
  // light is checked.
  shootPart(m, HEADLIGHT, AHEAD, true);
  expect(m.lights[0].broken).toBe(true);
  expect(shoot(m, 0, 0.3, m.spec.zf)).toBe(false);
  // Below 0.68 m and near the middle this strikes the engine: 1 - 0.15 = 0.85. The next shot, at 1
  // m, passes above it and costs nothing.
  expect(shoot(m, 0, 0.5, 0.1)).toBe(true);
  expect(shoot(m, 0, 1, 0.3)).toBe(true); // through the tank
  roll(m.game, 3.1);
  m.update(0.016);
  expect([m.dmg.w[0].flat, m.dmg.engine]).toEqual([1, 0.85]);
  expect(m.rig?.wheels[0].hub.scale.y).toBeCloseTo(0.9);
  expect(m.fuel?.holes.length).toBeGreaterThan(0);
  const mirror = m.parts[LEFT_MIRROR].loose.mesh;
  expect(mirror.position.y).toBeLessThan(0.1);

  // Laid down first, so that the respawn has to stand it up too.
  m._crashDown(9);
  m.respawn(false, true);
  expect([m.dmg.w[0].flat, m.dmg.engine, m.down, m.fuel?.holes.length]).toEqual([0, 1, false, 0]);
  expect(m.parts.every(({ loose }) => loose.deb === null && loose.mesh.parent === loose.parent)).toBe(true);
  expect(m.lights.some(({ broken }) => broken)).toBe(false);
  expect(m.roll).toBe(0.17);
});

// It falls above 25 kPa. The wall has to bring 30 down to that or less.
test.each([
  { kPa: 20, behind: false, falls: false },
  { kPa: 30, behind: false, falls: true },
  { kPa: 30, behind: true, falls: false },
])('a blast of $kPa kPa knocks it over, away from it: $falls (behind a wall: $behind)', (at) => {
  const m = bike(at.behind ? [[1.5, 1, 0, 0.2, 2, 6]] : [], false);
  roll(m.game, 1);
  m.blast(new Vector3(3, 0.6, 0), () => at.kPa); // from its left
  expect([m.down, m.downSide]).toEqual([at.falls, at.falls ? -1 : 1]);
  if (!at.falls) return;
  // Already down, it is only turned onto its other side: downSide goes from -1 to 1, and the roll
  // follows to positive.
  m.blast(new Vector3(-3, 0.6, 0), () => at.kPa);
  roll(m.game, 1);
  expect(m.roll).toBeGreaterThan(1.2); // it rolled over
});

test.each([
  { v: 4, falls: false },
  { v: 9, falls: true },
])('somebody whom it meets at $v m/s slows it once, not at every contact, and it falls: $falls', (at) => {
  const m = bike();
  const { game } = m;
  addMind(game, { z: 3, heading: Math.PI });
  m.speed = at.v;
  let slowest = at.v;
  live(game, 1, () => {
    game.camera.position.copy(m.pos);
    // Only while it stands, as a fallen bike loses speed by sliding. From 4 m/s it must keep more
    // than 2.2, which repeated losses would undercut.
    if (!m.down) slowest = Math.min(slowest, m.speed);
  });
  expect(slowest).toBeGreaterThan(0.55 * at.v);
  expect([m.down, game.player.vehicle === null]).toEqual([at.falls, at.falls]);
});

test('paint fades over tank and fenders, and leaves seat and engine alone', () => {
  const m = bike();
  const { color, aFinish } = m.body.geometry.attributes;
  const isPaint = (i: number) => aFinish.getZ(i) === 1;
  const points = Array.from({ length: color.count }, (_, i) => i);
  const tank = points.find(isPaint) ?? 0;
  const others = () => points.filter((i) => !isPaint(i)).map((i) => color.getX(i));
  const before = others();
  const red = new Color(0xa01010);
  m.paint(0xa01010, true);
  m.update(0.2);
  // After 0.2 of 0.45 s the fade is under way, so green is still far above its target; 0.4 s more
  // completes it.
  expect(color.getY(tank)).toBeGreaterThan(2 * red.g);
  m.update(0.4);
  expect([color.getX(tank), color.getY(tank)]).toEqual([expect.closeTo(red.r), expect.closeTo(red.g)]);
  expect(others()).toEqual(before);
});
