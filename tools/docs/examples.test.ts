// What the pages in docs/ show can be copied, and the game takes it without a complaint.

import { expect, test, vi } from 'vitest';
import { zip } from '../../game/src/core/zip';
import { validatePack } from '../../game/src/packs/validate';
import { buildGun } from '../../game/src/weapons/mod-guns/build';
import { buildMelee } from '../../game/src/weapons/mod-melee/build';
import { prepareCustom } from '../../game/src/world/maps/custom/prepare';
import { follow } from './example';

// The trailing slash in `folder` matters: it is compared as a prefix, so a sibling such as
// `planks-old/` stays out.
test.each([
  { page: 'weapon-mods.md', folder: 'planks/' },
  { page: 'melee-weapon-mods.md', folder: 'woodshed/' },
])('the pack of $page has no errors and no warnings, and its weapon is built', async ({ page, folder }) => {
  // The page's folder also holds boxes.mjs and whatever scripts the page shows, which are no part
  // of a pack.
  const files = [...(await follow(page))].filter(([path]) => path.startsWith(folder));
  const { guns, melee, report, files: own } = await validatePack(new Map(files));
  expect(report.list.filter(({ lvl }) => lvl !== 'ok')).toEqual([]);
  const built = [
    ...guns.map((gun) => buildGun(gun, own, new Map())),
    ...melee.map((item) => buildMelee(item, own)),
  ];
  // Guns and melee weapons went into one list, so this one check serves both pages: no weapon
  // fails it, and so do two.
  expect(built).toEqual([expect.objectContaining({ kind: expect.any(String) })]);
});

test('the house of custom-maps.md has all that the page says, and its settings are heeded', async () => {
  const files = await follow('custom-maps.md');
  // Set before the first map is opened, so that the warnings of both openings are collected for
  // the last check.
  const told = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const [glb, json] = ['house.glb', 'map.json'].map((path) => files.get(path) ?? new Uint8Array());

  // The model alone comes first and shows the defaults; the zip below adds map.json, and the same
  // door goes from unlocked wood to locked steel.
  const plain = await open(glb);
  const { doors, windows, water, movables, npcs, cars, spawn } = plain;
  expect([doors, windows, water.pools, movables, npcs, cars].map(({ length }) => length)).toEqual([
    1, 1, 1, 1, 1, 1,
  ]);
  expect(spawn).toMatchObject({ x: -2, z: 8 });
  expect(doors[0]).toMatchObject({ kind: 'wood', locked: false });

  const set = await open(
    await zip(
      new Map([
        ['map.json', json],
        ['visual.glb', glb],
      ]),
    ),
  );
  expect(set.half).toBe(30);
  expect(set.doors[0]).toMatchObject({ kind: 'steel', locked: true });
  expect([set.movables[0].mass, set.npcs[0].mode, set.cars[0].color]).toEqual([80, 'stand', 0xa33a16]);
  expect(told.mock.calls.filter(([line]) => !line.includes('compiling collisions'))).toEqual([]);
});

/**
 * Hands the bytes over in the `src` parameter. Built from an object, the parameters keep the plus
 * signs of base64; parsed from a query string, each would become a space.
 */
async function open(file: Uint8Array) {
  const src = `data:application/octet-stream;base64,${Buffer.from(file).toString('base64')}`;
  return (await prepareCustom(new URLSearchParams({ src }))).compiled;
}
