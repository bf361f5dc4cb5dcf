/*
 * Runs damageOf on a table of hits and compares the points taken off. The rows share one eye
 * height, a player who isn't seated and 900 hit points, so only the event differs.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { PlayerHitEvent } from '../game';
import { damageOf } from './hits';

const EYE = 1.6; // m
const [HEAD, CHEST, LEG] = [1.55, 1.2, 0.6].map((y) => new Vector3(0, y, 0));

// Just below its limit of 1400 J the vest lets through 6 + 0.006 * 1399 = 14.394.
test.each<[string, PlayerHitEvent, number]>([
  ['the vest stops a pistol', { kind: 'bullet', p: CHEST, E: 1399 }, 14.394],
  ['but no rifle', { kind: 'bullet', p: CHEST, E: 1400 }, 45],
  ['nor what pierces armour', { kind: 'bullet', p: CHEST, E: 500, ap: true }, 45],
  ['a leg', { kind: 'bullet', p: LEG, E: 500 }, 28],
  ['a leg, from a rifle', { kind: 'bullet', p: LEG, E: 2000 }, 40],
  ['the head, with more life than usual', { kind: 'bullet', p: HEAD, E: 500 }, 900],
  ['a bean bag at the head', { kind: 'bullet', p: HEAD, E: 500, less: 14 }, 14],
  ['a knife', { kind: 'stab' }, 30],
  ['a bat', { kind: 'blunt', v: 10 }, 50],
  ['some blow', { kind: 'blunt' }, 20],
  ['a blast', { kind: 'blast', dmg: 33 }, 33],
])('%s', (_, e, points) => {
  expect(damageOf(e, EYE, false, 900).points).toBeCloseTo(points, 5);
});
