/*
 * Dresses a sedan as a patrol car and checks what moves on it: the light bar's colours and lamp
 * through one red and blue turn, and a door's text after the door has opened.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { addCar, roadHub, roll } from '../trial';
import { dressPolice } from './dress';

/**
 * Red's unlit colour, then blue's, in the order of `sides`; they must equal the light bar's own.
 */
const DARK = [0x3a0608, 0x07123a];

test('a patrol car flashes twice in red, twice in blue, and is dark between and when off', () => {
  const { light, lbR, lbB, flash } = dressPolice(addCar(roadHub(), 'sedan'));
  const lit = (turn: number, on = true) => {
    // From a part of a turn to seconds, at the bar's 2.2 turns a second.
    flash(turn / 2.2, on);
    const sides = [lbR, lbB].map(({ color }, i) => color.getHex() !== DARK[i]);
    expect(light.intensity > 0).toBe(sides[0] || sides[1]);
    return sides.map((is, i) => (is ? 'RB'[i] : '')).join('');
  };
  // Four in each half: 0.15 falls between two flashes, and 0.75 is 0.25 into blue's half, in its
  // second flash.
  const turns = [0.05, 0.15, 0.25, 0.4, 0.55, 0.65, 0.75, 0.9];
  expect(turns.map((turn) => lit(turn))).toEqual(['R', '', 'R', '', 'B', '', 'B', '']);
  expect(lit(0.05, false)).toBe('');
});

test('the text on a door goes where the door goes', () => {
  const car = addCar(roadHub(), 'sedan');
  dressPolice(car);
  expect(car.doorDecals).toHaveLength(2);
  const [{ m, door }] = car.doorDecals;
  const before = new Vector3().setFromMatrixPosition(m.matrix);
  const state = car.doorSt.find(({ d }) => d === door);
  if (state) car.toggleDoor(state, true);
  roll(car.game, 2);
  car.update(0);
  expect(new Vector3().setFromMatrixPosition(m.matrix).x - before.x).toBeGreaterThan(0.4);
});
