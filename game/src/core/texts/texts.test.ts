/*
 * Flattens the text tables into one list of keys with their English and Chinese, then checks that
 * list as a whole. Three tests compare the texts with each other: keys across files, placeholders
 * and key hints across the two languages. The last goes the other way, building keys from the
 * game's own tables and looking each up in the list. Nothing is changed, so the tests can run in
 * any order.
 */
import { expect, test } from 'vitest';
import { STRUCTS } from '../../body/anatomy/human-structures';
import { QUAD } from '../../body/animal/quadruped/definition';
import { BODIES, HEADS } from '../../body/armor/pieces';
import { POOL } from '../../modifiers/daily/pool';
import { GROUPS } from '../../ui/settings/rows';
import { GUN_OPTS, MSLOTS } from '../../weapons/attachments/offer';
import { IL_TYPES } from '../../weapons/attachments/saved';
import { RL_TYPES } from '../../weapons/rocket/kinds';
import { anatomy } from './anatomy';
import { controls } from './controls';
import { custom } from './custom';
import { interaction } from './interaction';
import { menus } from './menus';
import { states } from './states';
import { terminal } from './terminal';
import { tools } from './tools';

const files = { anatomy, controls, custom, interaction, menus, states, terminal, tools };
/**
 * Stays a list of pairs: merged into one object, a repeated key would vanish before the first test
 * could see it.
 */
const texts = Object.values(files).flatMap((file) => Object.entries<readonly [string, string]>(file));

test('no key stands in two files, where the later one would win', () => {
  const keys = texts.map(([key]) => key);
  // indexOf gives the first place of a key, so a, b, a leaves the second a and the failure names
  // it.
  expect(keys.filter((key, i) => keys.indexOf(key) !== i)).toEqual([]);
});

test('both languages hold the same placeholders, each once, since callers fill only the first', () => {
  // Sorted, because the word order of the two languages may differ; match gives null for a text
  // without placeholders.
  const placeholders = (text: string) => (text.match(/\{\w+\}|%s/g) ?? []).sort();
  for (const [key, [en, zh]] of texts) {
    expect(placeholders(zh), key).toEqual(placeholders(en));
    // The Set drops repeats: "%s of %s" gives 1 against 2 and fails.
    expect(new Set(placeholders(en)).size, key).toBe(placeholders(en).length);
  }
});

test('key hints split into the same items in both languages', () => {
  const hints = texts.filter(([key]) => key === 'controls' || key.startsWith('hint.'));
  for (const [key, [en, zh]] of hints) {
    const items = { en: en.split('   '), zh: zh.split('   ') };
    // Three spaces part the items and one space parts words. A fourth would leave an item that
    // starts with a space, which this pattern refuses.
    for (const item of [...items.en, ...items.zh]) expect(item, key).toMatch(/^\S+( \S+)*$/);
    expect(items.zh.length, key).toBe(items.en.length);
    expect(zh, `${key}: Chinese takes the full-width colon`).not.toContain(':');
  }
});

test('whatever the game offers or shows out of a table has its text', () => {
  const parts = [...GUN_OPTS.values()].flatMap((offer) => MSLOTS.flatMap((slot) => offer[slot] ?? []));
  const structures = [STRUCTS, QUAD.animal_l.STRUCTS, QUAD.animal_s.STRUCTS].flat();
  const rows = GROUPS.flatMap((group) => group.rows);
  const keys = [
    ...parts.flatMap((id) => [`mods.${id}`, `mods.d.${id}`]),
    ...RL_TYPES.flatMap((id) => [`mods.rl.${id}`, `mods.d.rl.${id}`]),
    ...IL_TYPES.map((id) => `mods.d.il.${id}`),
    ...[...HEADS, ...BODIES, 'custom'].flatMap((id) => [`ar.${id}`, `ar.${id}.d`]),
    ...POOL.flatMap(({ id }) => [`dfx.${id}`, `dfx.${id}.d`]),
    ...structures.map(({ id }) => `a.${id}`),
    ...rows.flatMap(({ label, note }) => [label, note ?? label]),
  ];
  const known = new Set(texts.map(([key]) => key));
  // Guns share parts and a row without a note repeats its label, so the Set names a missing key
  // once.
  expect([...new Set(keys)].filter((key) => !known.has(key))).toEqual([]);
});
