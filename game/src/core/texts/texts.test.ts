import { expect, test } from 'vitest';
import { anatomy } from './anatomy';
import { controls } from './controls';
import { custom } from './custom';
import { interaction } from './interaction';
import { menus } from './menus';
import { states } from './states';
import { terminal } from './terminal';
import { tools } from './tools';

const files = { anatomy, controls, custom, interaction, menus, states, terminal, tools };
const texts = Object.values(files).flatMap((file) => Object.entries<readonly [string, string]>(file));

test('no key stands in two files, where the later one would win', () => {
  const keys = texts.map(([key]) => key);
  expect(keys.filter((key, i) => keys.indexOf(key) !== i)).toEqual([]);
});

test('both languages hold the same placeholders, each once, since callers fill only the first', () => {
  const placeholders = (text: string) => (text.match(/\{\w+\}|%s/g) ?? []).sort();
  for (const [key, [en, zh]] of texts) {
    expect(placeholders(zh), key).toEqual(placeholders(en));
    expect(new Set(placeholders(en)).size, key).toBe(placeholders(en).length);
  }
});

test('key hints split into the same items in both languages', () => {
  const hints = texts.filter(([key]) => key === 'controls' || key.startsWith('hint.'));
  for (const [key, [en, zh]] of hints) {
    const items = { en: en.split('   '), zh: zh.split('   ') };
    for (const item of [...items.en, ...items.zh]) expect(item, key).toMatch(/^\S+( \S+)*$/);
    expect(items.zh.length, key).toBe(items.en.length);
    expect(zh, `${key}: Chinese takes the full-width colon`).not.toContain(':');
  }
});
