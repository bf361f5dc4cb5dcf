/*
 * Checks the numbers that built-in parts give a gun, against the real profiles. `chosen` turns
 * part ids into a full selection, `profileOf` finds the gun's own numbers, and the overlay made of
 * both is compared field by field. The player's bullet is a shared setting, so it is deleted after
 * each test.
 */
import { afterEach, expect, test } from 'vitest';
import { deleteCustom, setCustom } from '../../core/custom';
import { S } from '../../core/settings';
import { GUNS, type GunId, type GunProfile } from '../profiles';
import { factoryChoice, GUN_OPTS, MSLOTS, type Selection } from './offer';
import { overlayOf, overrides } from './overlay';

afterEach(() => deleteCustom('bullet'));

/** The factory's gun with some parts. */
function chosen(kind: string, ...parts: string[]): Selection {
  const offer = GUN_OPTS.get(kind) ?? { bore: 0 };
  const sel = factoryChoice(offer);
  for (const id of parts) {
    // An id that no list holds, such as `custom`, is taken for ammunition.
    const slot = MSLOTS.find((slot) => offer[slot]?.includes(id)) ?? 'ammo';
    sel[slot] = id;
  }
  return sel;
}

const profileOf = (kind: string) => (kind === 'pistol' ? S.weapon : GUNS[kind as GunId]);

// Factors multiply across slots: choke and 20ga make 2.4 * 0.55 * 1.15 = 1.518. A value that
// ammunition sets wins over them, so bean stays at 0.4 with a choke.
test.each<[kind: string, parts: string, numbers: Partial<GunProfile>]>([
  [
    'pistol',
    'suppressor',
    { loud: 0.3, alert: 0.65, suppressed: true, muzzleVelocity: 386.25, adsTime: 0.16 },
  ],
  ['ak', 'ext', { magSize: 45, reloadTime: 2.75, adsTime: 0.22 }],
  ['ak', 'drum', { magSize: 75, reloadTime: 3.4, adsTime: 0.28 }],
  ['shotgun', 'ext', { magSize: 8, reloadTime: undefined }],
  ['barrett', 'ext', { magSize: 15 }],
  ['mp5', 'ext', { magSize: 40 }],
  ['shotgun', 'choke 20ga', { pelletSpread: 1.518, pellets: 20 }],
  ['shotgun', 'choke dragon', { pelletSpread: 3.168 }],
  ['shotgun', 'choke bean', { pelletSpread: 0.4, pellets: 1 }],
  ['barrett', 'pepper', { zero: 0, gravK: 1, dragK: 0.006, maxRange: 70, loud: 0.84, alert: 1.82 }],
  ['ak', 'suppressor pepper', { loud: 0.135, alert: 0.975 }], // heard less, but only once
  ['ar', 'comp gl', { recoilKickUp: 0.47872, recoilKickSide: 0.324 }],
])('%s with %s', (kind, parts, numbers) => {
  const over = overlayOf(kind, chosen(kind, ...parts.split(' ')), profileOf(kind));
  for (const [key, value] of Object.entries(numbers)) {
    const is = over[key as keyof GunProfile];
    // Products of fractions are compared loosely. An expected `undefined` needs `toBe`, as for the
    // shotgun, which must not gain a reload time.
    if (typeof value === 'number') expect(is, key).toBeCloseTo(value, 6);
    else expect(is, key).toBe(value);
  }
});

test('what no part touches is read from the gun itself, at the moment of use', () => {
  // A copy, because the test writes to it and the settings are shared.
  const base = { ...S.weapon };
  const over = overlayOf('pistol', chosen('pistol', 'comp'), base);
  const kick = over.recoilKickUp;
  Object.assign(base, { spreadHip: 9, recoilKickUp: 9 });
  expect([over.spreadHip, over.recoilKickUp]).toEqual([9, kick]);
});

test("the player's own bullet is laid on last: its noise counts through a suppressor too", () => {
  setCustom('bullet', { powder: 'black', charge: 'high' });
  const o = overrides('ak', chosen('ak', 'suppressor', 'custom'), GUNS.ak);
  // 1.5 * 0.65 is the suppressed range; the last two factors come with the bullet.
  expect(o.alert).toBeCloseTo(1.5 * 0.65 * 1.7 * 1.2);
  expect(o.round).toBe('custom');
});
