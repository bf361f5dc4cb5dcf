/*
 * Feeds `sanitizeCompiled` records that are broken, out of range or too long, and checks what is
 * left of them. It never refuses a record here: values are clamped, replaced by defaults or
 * dropped, and whatever exceeds a limit is cut and reported. Most checks use `toMatchObject`, so a
 * row names the fields it is about and ignores the rest of the map.
 */
import { expect, test } from 'vitest';
import { LIMITS } from './format';
import { sanitizeCompiled } from './sanitize';

/**
 * Every place holds the same object, which is enough for counting.
 */
const many = (count: number, entry: unknown = {}) => Array.from({ length: count }, () => entry);
/**
 * Takes the numbers of any count of boxes, complete or not, as one flat list.
 */
const box = (...numbers: unknown[]) => ({ boxes: numbers });

// Whatever is not a usable record must still give a map that can be built, with a floor and walls
// around it.
test.each([null, 7, 'map', [], {}])('%j becomes an empty map', (given) => {
  expect(sanitizeCompiled(given)).toMatchObject({
    half: 40,
    floor: true,
    boundary: true,
    fog: null,
    spawn: { x: 0, y: 0, z: 0, yaw: 0 },
    light: { sun: 2.3, sunPos: [9, 16, 6] },
    boxes: [],
    water: { level: -0.12, pools: [] },
    glbT: { x: 0, y: 0, z: 0, rot: 0, scale: 1 },
  });
});

// Null and a missing value differ: null reads as 0 and is then clamped, so `half` becomes 10,
// while a missing one takes the default of 40. Places may lie 20 m outside the field: with `half`
// 30, x 1e9 ends at 50. Colours as numbers wrap to 24 bits, so -1 becomes 0xffffff. Of a box's
// bits the two known ones stay: 7 becomes 3.
test.each<[what: string, given: object, found: object]>([
  ['null counts as 0', { half: null }, { half: 10 }],
  ['a text that reads as a number is one', { half: '50' }, { half: 50 }],
  [
    'lists and records are no numbers',
    { half: [50], maxBoxes: { valueOf: 1 } },
    { half: 40, maxBoxes: 20_000 },
  ],
  [
    'places lie in the field or just outside',
    { half: 30, spawn: { x: 1e9, y: -1e9, z: -99 } },
    { spawn: { x: 50, y: -60, z: -50 } },
  ],
  ['a fog without distances', { fog: [] }, { fog: [60, 200] }],
  ['a fog that is none', { fog: 'thick' }, { fog: null }],
  ['a fog the wrong way round', { fog: [300, 100] }, { fog: [300, 100] }],
  ['a sun with one number', { light: { sunPos: [1] } }, { light: { sunPos: [1, 16, 6] } }],
  ['a sun in the ground', { light: { sunPos: [0, 0, 0] } }, { light: { sunPos: [0, 1, 0] } }],
  ['colours as text', { sky: '#aBcDeF', floorColor: '123' }, { sky: 0xabcdef, floorColor: 0x7d8386 }],
  ['colours out of range', { sky: -1, floorColor: 0x1000000 }, { sky: 0xffffff, floorColor: 0 }],
  [
    'a box with its corners exchanged',
    box(2, 1, 2, 0, 0, 0, null, 7),
    { boxes: [0, 0, 0, 2, 1, 2, 0xcccccc, 3] },
  ],
  ['a box without width, and half of one', box(1, 0, 0, 1, 1, 1, 0, 0, 5, 5), { boxes: [] }],
  [
    'a door that opens to one side',
    { doors: [{ open: [10, 200] }] },
    { doors: [{ open: [0, 170], kind: 'wood', w: 1 }] },
  ],
  ['a door with a colour that is none', { doors: [{ color: null }] }, { doors: [{ color: 0xcccccc }] }],
  ['a door with half a pane', { doors: [{ glass: [0.1, 1] }] }, { doors: [{ glass: null }] }],
  [
    'the edges that hold a pane',
    { panes: [{ hold: 'xlyr' }, { hold: 5 }, {}] },
    { panes: [{ hold: 'lr' }, { hold: '' }, { hold: 'lrbt' }] },
  ],
  [
    'a pool without width',
    { water: { pools: [{ x0: 3, x1: 3, z0: 5, z1: 1 }] } },
    { water: { pools: [{ x0: 3, x1: 3.5, z0: 1, z1: 5 }] } },
  ],
  [
    'words that are no choice',
    { cars: [{ kind: 'tank' }], npcs: [{ mode: 'Sit' }] },
    { cars: [{ kind: 'sedan' }], npcs: [{ mode: 'walk' }] },
  ],
  [
    'names that are none',
    { hide: ['a', 1, null, '', 'b'], movables: [{ node: 5 }, { node: '' }] },
    { hide: ['a', 'b'], movables: [{ node: null }, { node: null }] },
  ],
  [
    'null in every list',
    {
      doors: [null],
      windows: [null],
      panes: [null],
      movables: [null],
      npcs: [null],
      cars: [null],
      water: { pools: [null] },
    },
    {
      doors: [{ h: 1 }],
      windows: [{ sx: 1 }],
      panes: [{ w: 1 }],
      movables: [{ mass: 200 }],
      npcs: [{ x: 0 }],
      cars: [{ kind: 'sedan' }],
      water: { pools: [{ floor: -2.35 }] },
    },
  ],
])('%s', (_, given, found) => expect(sanitizeCompiled(given)).toMatchObject(found));

// Absence has a meaning here, the colour of the door's kind, so no default may be filled in; a
// null colour in the table above does become grey.
test('a door without a colour keeps that of its kind', () => {
  expect(sanitizeCompiled({ doors: [{}] }).doors[0]).not.toHaveProperty('color');
});

test('what is too much is cut and told, in the order of the record', () => {
  // Starts with a line of its own to show that the caller's report is added to, not replaced.
  const report = ['compiled'];
  const one = [0, 0, 0, 1, 1, 1, 0, 0];
  const boxes = many(LIMITS.boxes + 1, one).flat();
  // Cars are given first and boxes last, yet the report below begins with boxes and ends with
  // cars.
  const map = sanitizeCompiled({ cars: many(9), water: { pools: many(3) }, doors: many(41), boxes }, report);
  expect(report).toEqual([
    'compiled',
    'boxes: 20001 > 20000, extra removed (raise the box limit in map settings)',
    'boxes: 20000 (over 4000 costs performance)',
    'doors: 41 > 40, extra removed',
    'water: 3 > 2, extra removed',
    'cars: 9 > 8, extra removed',
  ]);
  // Eight numbers make a box, so the list's length is divided by 8.
  expect([map.boxes.length / 8, map.doors.length, map.water.pools.length, map.cars.length]).toEqual([
    20_000, 40, 2, 8,
  ]);
  // A map's own limit is itself clamped, 500 up to 1000.
  expect(sanitizeCompiled({ maxBoxes: 500 }).maxBoxes).toBe(1000);
  // One more than the usual limit lets all 20,001 boxes through.
  expect(sanitizeCompiled({ maxBoxes: 20_001, boxes }).boxes).toHaveLength(boxes.length);
});
