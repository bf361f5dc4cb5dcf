import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { trialWorld } from '../body/ragdoll/trial';
import { Game } from '../game';
import { Player } from '../player/player';
import { generalKeys } from './general-keys';
import { contextHint, heldGun, readTool, toolName } from './hud-readout';
import { parseHints } from './key-hints';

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
/**
 * Only what the readout and hints ask of a launcher. It is loaded and not busy, hence the "1" once
 * `mode` is on.
 */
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
  // The readout looks at the player's crane and vehicle first, so a player must exist even for a
  // plain gun.
  hub.player = new Player(new PerspectiveCamera(), trialWorld());
  const out = { value: '', suffix: '' };
  readTool(hub, heldGun(hub), out);
  expect([toolName(hub), out.value, out.suffix]).toEqual(shows);
  // Only the end is compared, because hints for attachments are appended after the gun's own.
  expect(contextHint(hub, heldGun(hub)).endsWith(hint)).toBe(true);
});

test('the general keys name that of the launcher only where one is mounted', () => {
  const game = Object.assign(new Game(), { ugl: { has: (tool: string) => tool === 'ak' }, tool: 'ak' });
  const keys = () => parseHints(generalKeys(game)).map(({ key }) => key);
  const withLauncher = keys();
  expect(withLauncher).toEqual(expect.arrayContaining(['WASD', 'Q', '1-5', 'K', 'ESC']));
  game.tool = 'pistol';
  // Filtering the first list also proves that the other keys keep their order and that nothing new
  // appears.
  expect(keys()).toEqual(withLauncher.filter((key) => key !== 'K'));
});
