/*
 * Follows the preferences from a stored record through loading, changing and saving to the live
 * settings. The record is read while the prefs module is being imported, so each start stubs its
 * surroundings first and then imports afresh. A map stands in for the browser's storage and
 * outlives such a restart within one test, which is how a second visit finds what the first one
 * saved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

let store: Map<string, string>;

beforeEach(() => {
  store = new Map();
  // Without this the import in start() would return the module already loaded, with the
  // preferences of the test before.
  vi.resetModules();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.get(key) ?? null,
    setItem: (key: string, value: string) => store.set(key, value),
  });
});
afterEach(() => vi.unstubAllGlobals());

/** Starts the page anew over the stored record. */
async function start(stored?: unknown) {
  // A text goes in as it is, so that damaged JSON can be stored too; without an argument the
  // record of an earlier start stays.
  if (stored !== undefined)
    store.set('quv.prefs', typeof stored === 'string' ? stored : JSON.stringify(stored));
  // Imported after the reset, together with prefs, so that S is the very object applyPrefs writes
  // to.
  const { S } = await import('./settings');
  return { S, ...(await import('./prefs')) };
}

function stubPhone(): void {
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  vi.stubGlobal('navigator', { maxTouchPoints: 5, platform: 'Linux armv8l', languages: ['en'] });
}

test('a first start fits the device', async () => {
  const desktop = { quality: 'medium', vRes: 1.5, vShadows: true, vShadowMap: '2048', fpsCap: 2 };
  expect((await start()).prefs).toMatchObject({ ...desktop, scopeQ: 'high', audioLite: false });
  vi.resetModules();
  // Must come before start(), because the presets and defaults are chosen for the device during
  // import.
  stubPhone();
  const phone = await start();
  const expected = { quality: 'low', vRes: 2, vShadows: false, fpsCap: 1, scopeQ: 'low', audioLite: true };
  expect(phone.prefs).toMatchObject(expected);
  expect(phone.touchOn()).toBe(true);
});

// Records without vRes count as old: "high" has no shadows for people, so npcShadows "on" turns it
// into "custom", while "ultra" has them and keeps its name. The extreme numbers are raw text
// because JSON.stringify would write Infinity as null; 1e999 parses to Infinity and falls back to
// the default 0.8, whereas finite ones are clamped, -3 to 0 and fpsCap 9 to 2.
test.each([
  { what: 'a preset wins over stored visuals', stored: { quality: 'high', vRes: 1 }, loaded: { vRes: 2 } },
  {
    what: 'custom visuals stay',
    stored: { quality: 'custom', vRes: 1 },
    loaded: { vRes: 1, vBlood: '3072' },
  },
  {
    what: 'a wrong type is ignored',
    stored: { femaleNpc: 50, sfx: 0.1 },
    loaded: { femaleNpc: '50', sfx: 0.1 },
  },
  { what: 'an unknown preset', stored: { quality: 'constructor' }, loaded: { quality: 'medium', vRes: 1.5 } },
  {
    what: 'an old record that differs from its preset',
    stored: { quality: 'high', npcShadows: 'on' },
    loaded: { quality: 'custom', vNpcShadows: true, vRes: 2 },
  },
  {
    what: 'an old record that agrees with its preset',
    stored: { quality: 'ultra', npcShadows: 'on' },
    loaded: { quality: 'ultra', vNpcShadows: true },
  },
  {
    what: 'numbers beyond all bounds leave sound, picture and mouse alive',
    stored: '{"quality":"custom","master":1e999,"sfx":-3,"vRes":0,"sens":0,"fpsCap":9}',
    loaded: { master: 0.8, sfx: 0, vRes: 0.3, sens: 0.2, fpsCap: 2 },
  },
  { what: 'a damaged record', stored: '{"quality":"hi', loaded: { quality: 'medium' } },
  { what: 'a record that is no record', stored: 'null', loaded: { quality: 'medium' } },
])('loading: $what', async ({ stored, loaded }) => {
  const { prefs } = await start(stored);
  expect(prefs).toMatchObject(loaded);
});

test('choices are kept for the next visit, and a refused storage changes nothing for this one', async () => {
  // Loading takes over only keys that the defaults have, so this one is gone after the next save.
  const first = await start({ leftover: 1 });
  first.setQualityPreset('ultra');
  first.prefs.gore = 'reduced';
  first.savePrefs();
  vi.resetModules();
  const second = await start();
  expect(second.prefs).toEqual(first.prefs);
  expect(second.prefs).not.toHaveProperty('leftover');

  vi.resetModules();
  // Reading now throws inside load(), which catches it and keeps the defaults.
  vi.stubGlobal('localStorage', undefined);
  const third = await start();
  third.prefs.gore = 'off';
  expect(third.savePrefs).not.toThrow();
  third.applyPrefs({});
  expect(third.S.fx.blood).toBe(false);
});

test('applying writes the live settings, over the debug menu, and tells the systems in order', async () => {
  const { S, prefs, applyPrefs } = await start();
  const told: unknown[] = [];
  const hooks = {
    shadows: (on: boolean) => told.push(['shadows', on]),
    quality: (q: object) => told.push(q),
    // Notes the settings at the moment of the call: they must be written before resize is told.
    resize: () => told.push(['resize', S.fx.pixelRatio, S.fx.dynPR]),
  };
  S.fx.blood = false;
  S.fx.dynPR = 1.2;
  S.player.bodycam = true;
  applyPrefs(hooks);
  // No shadows entry, as that hook is called only when the setting changes, and it was already on.
  expect(told).toEqual([{ shadow: 2048, shadowR: 24, soft: 1, aniso: 4 }, ['resize', 1.5, 0]]);
  expect(S.fx).toMatchObject({
    blood: true,
    cavity: true,
    shadows: true,
    dynRes: true,
    fpsCap: 0,
    scopePip: true,
  });
  // Each volume is multiplied by master: 0.8 * 0.75 = 0.6, then 0.8 * 0.8 and 0.8 * 0.7.
  expect(S.fx.volume).toBeCloseTo(0.6);
  expect(S.fx.uiVolume).toBeCloseTo(0.64);
  expect(S.fx.musicVolume).toBeCloseTo(0.56);
  expect(S.player).toMatchObject({ bodycam: false, bulletCam: 0.5, sensitivity: 0.0022 });

  told.length = 0;
  // Set directly, these bypass the checks of loading: fpsCap 7 has no entry and becomes 0, no cap,
  // and "rarely" falls back to 0.5.
  Object.assign(prefs, { gore: 'reduced', vShadows: false, fpsCap: 7, bulletCam: 'rarely', femaleNpc: '75' });
  applyPrefs(hooks);
  expect(told[0]).toEqual(['shadows', false]);
  expect(S.fx).toMatchObject({ blood: true, cavity: false, bloodSmears: false, shadows: false, fpsCap: 0 });
  expect(S.body.femaleShare).toBe(0.75);
  expect(S.player.bulletCam).toBe(0.5);

  // Each switch reaches its setting, both ways
  const { fx, player, combat, xray } = S;
  // With one value alone, a setting that already stood at it would pass without being written.
  for (const on of [true, false]) {
    const switches = { vomit: on, excreta: on, flies: on, bloodDry: on, damageFeed: on, skinHoles: on };
    const more = { dismember: on, censor: on, screams: on, coughs: on, audioLite: on };
    Object.assign(prefs, switches, more, { invertScroll: on, buddyAid: on, noQuarter: on, xrayPulse: on });
    applyPrefs({});
    expect(fx).toMatchObject({ ...switches, ...more });
    expect(player.invertScroll).toBe(on);
    expect(combat).toMatchObject({ buddyAid: on, noQuarter: on });
    expect(xray.pulse).toBe(on);
  }
});
