/*
 * Checks the drawings of the player's gear by their SVG text: it draws a bullet, a grenade or a
 * vest from a small record and counts a mark that stands for one piece, such as a circle of a
 * certain radius. Colours and the blast radius are compared directly. The expected numbers hang on
 * the exact geometry, so a change to a drawing's measures or marks may need new numbers here.
 */
import { expect, test } from 'vitest';
import type { CustomBullet, CustomGrenade } from '../../core/custom';
import { bulletSVG, grains, tipColor } from './drawings/bullet';
import { grenadeSVG } from './drawings/grenade';
import { vestSVG } from './drawings/vest';
import { blastRadius } from './grenade-page';

const BULLET: CustomBullet = {
  mat: 'lead',
  dens: 0.58,
  hard: 0.15,
  exp: 0.6,
  powder: 'smokeless',
  charge: 'mid',
};
/**
 * Splitting at n places gives n + 1 parts.
 */
const count = (marks: string, what: string) => marks.split(what).length - 1;

test('an alloy is the darker the denser, and the cooler the harder; lead keeps its own colour', () => {
  const alloy = (dens: number, hard: number) => tipColor({ mat: 'custom', dens, hard });
  expect([alloy(0.58, 0.15), alloy(0, 0), alloy(1, 1), tipColor(BULLET)]).toEqual([
    'rgb(133,131,124)',
    'rgb(217,210,195)',
    'rgb(67,71,78)',
    '#7c8088',
  ]);
});

test.each([
  ['low', 20],
  ['mid', 18],
  ['high', 16],
] as const)(
  'a %s charge leaves room for %i pellets, and the picture stays still while it is redrawn',
  (charge, pellets) => {
    const marks = bulletSVG({ ...BULLET, charge });
    // The more charge, the fewer pellets fit.
    expect(count(marks, 'r="6.4"')).toBe(pellets);
    // Drawing twice must give the same text, or the grains would jump while a slider is dragged.
    expect(bulletSVG({ ...BULLET, charge })).toBe(marks);
  },
);

test('the powder fills its column', () => {
  const cy = 52;
  // (48.8 - 7) * 0.68 = 28.424, so the column runs from 316.576 to 344.
  const long = (0.8 * 61 - 7) * 0.68;
  const column = (black: boolean) => count(grains(345 - long, 344, cy - 12.5, cy - 1, black, 11), '<rect');
  expect([column(false), column(true)]).toEqual([28, 45]);
});

test.each<[CustomGrenade['filler'], number, string, number]>([
  ['rubber', 0.42, 'r="2.6"', 240],
  ['rubber', 0.92, 'r="2.6"', 14],
  ['none', 0.42, '#a7abb0', 0],
])('a grenade with %s around a core of %f', (filler, core, piece, pieces) => {
  // A core of 0.92 leaves room for 14 rubber balls where 0.42 leaves 240.
  expect(count(grenadeSVG({ core, filler }), piece)).toBe(pieces);
});

test('the body stands behind the thickest vest', () => {
  expect(vestSVG({ layers: ['foam', 'foam', 'foam'] })).toContain('<rect x="271.2"');
});

test('the air kills within', () => {
  // The last argument is the number of decimals: a difference below 0.05 passes.
  expect(blastRadius(0.243)).toBeCloseTo(1.4, 1);
  expect(blastRadius(1.27)).toBeCloseTo(2.3, 1);
});
