import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { trialWorld } from '../body/ragdoll/trial';
import { Game } from '../game';
import { Player } from '../player/player';
import { generalKeys } from './general-keys';
import { contextHint, heldGun, readTool, toolName } from './hud-readout';
import { parseHints } from './key-hints';
import { WeaponWheel } from './wheel/weapon-wheel';

test.each([
  {
    text: 'LMB: fire   R: reload',
    rows: [
      ['LMB', 'fire'],
      ['R', 'reload'],
    ],
  },
  {
    text: '左鍵：射擊   右鍵：瞄準',
    rows: [
      ['左鍵', '射擊'],
      ['右鍵', '瞄準'],
    ],
  },
  {
    text: 'W/S throttle / brake   A/D steer',
    rows: [
      ['W/S', 'throttle / brake'],
      ['A/D', 'steer'],
    ],
  },
  {
    text: 'LMB on a person: call   quietly',
    rows: [
      ['LMB on a person', 'call'],
      ['', 'quietly'],
    ],
  },
  { text: '', rows: [] },
])('"$text" is read as keys and what they do', ({ text, rows }) => {
  expect(parseHints(text).map(({ key, label }) => [key, label])).toEqual(rows);
});

const AK = { spread: 1, ammo: 12, reloading: 0, W: { magSize: 30 } };
const launcher = { mode: false, busy: false, has: () => true, loadedOf: () => true, typeOf: () => 'he' };

test.each([
  { what: 'a gun', gun: AK, shows: ['AK Rifle', '12', '/ 30'], hint: 'R: reload' },
  { what: 'a reload', gun: { ...AK, reloading: 1 }, shows: ['AK Rifle', '12', '/ ...'], hint: 'R: reload' },
  {
    what: 'a launcher',
    gun: AK,
    ugl: launcher,
    shows: ['AK Rifle', '12', '/ 30'],
    hint: 'K: grenade launcher',
  },
  {
    what: 'a launcher in use',
    gun: AK,
    ugl: { ...launcher, mode: true },
    shows: ['AK Rifle', '1', '/ 1  40 mm HE'],
    hint: 'K: back to rifle',
  },
])('$what is named, counted and explained', ({ gun, ugl, shows, hint }) => {
  const hub = Object.assign(new Game(), { guns: new Map([['ak', gun]]), tool: 'ak', ugl });
  hub.player = new Player(new PerspectiveCamera(), trialWorld());
  const out = { value: '', suffix: '' };
  readTool(hub, heldGun(hub), out);
  expect([toolName(hub), out.value, out.suffix]).toEqual(shows);
  expect(contextHint(hub, heldGun(hub)).endsWith(hint)).toBe(true);
});

test.each([
  { there: {}, digits: undefined, others: ['F', 'R'], missing: ['Q', 'E', 'X'] },
  { there: { melee: {} }, digits: ['1/4', 'gun / melee (press again for next)'], others: [], missing: ['X'] },
  {
    there: { melee: {}, drag: {}, grenades: {}, firstAid: { offers: () => true }, xray: {} },
    digits: ['1-5', 'gun / drag / throw / melee / aid (press again for next)'],
    others: ['X'],
    missing: ['L'],
  },
])('with $there the general keys are those that do something', ({ there, digits, others, missing }) => {
  const game = new Game();
  game.wheel = new WeaponWheel(game);
  Object.assign(game, { guns: new Map([['pistol', AK]]) }, there);
  const hints = parseHints(generalKeys(game)).map(({ key, label }) => [key, label]);
  const keys = hints.map(([key]) => key);
  expect(hints.find(([key]) => key.startsWith('1'))).toEqual(digits);
  expect(keys).toEqual(expect.arrayContaining(others));
  for (const key of missing) expect(keys).not.toContain(key);
});
