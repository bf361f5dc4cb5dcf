/*
 * Checks how a made bullet, grenade or vest is kept and cleaned, and which numbers come out of it.
 * The first group goes through the store in custom.ts. The second hands records straight to the
 * functions of custom-stats.ts, except for the black powder test, which stores a bullet first. The
 * records are module state that outlasts a test, so they are deleted before each one.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { GUNS } from '../weapons/profiles';
import {
  deleteCustom,
  ensureCustom,
  getCustom,
  onCustomChange,
  sanitize,
  setCustom,
  TIP_MATS,
} from './custom';
import { bulletOver, bulletStats, grenadeStats, vestStats } from './custom-stats';

// Deleting calls the listeners too, and there is no way to take a listener off again: one that is
// to hear just its own test has to be added after this.
beforeEach(() => {
  for (const key of ['bullet', 'grenade', 'vest'] as const) deleteCustom(key);
});

describe('records', () => {
  test('are made once, tell of every change and are deleted', () => {
    const heard = vi.fn();
    onCustomChange(heard);
    expect(getCustom('vest')).toBeNull();
    expect(ensureCustom('vest').layers).toEqual(['kevlar', 'ceramic', 'kevlar']);
    // The record is there by now, so this returns it without a change and `heard` isn't called
    // again.
    ensureCustom('vest');
    setCustom('bullet', { powder: 'black' });
    expect(heard.mock.calls).toEqual([['vest'], ['bullet']]);
    expect(getCustom('bullet')?.powder).toBe('black');
  });

  // A core of 0 reads as not given and becomes 0.42, while -1 is clamped to 0.12 and the text '5'
  // to 0.92. A list for `hard` isn't a missing value: it gives 0, not the default 0.15.
  // `constructor` and `toString` are names that plain objects inherit, so a plain lookup would
  // find them.
  test.each([
    { key: 'bullet', v: 5, clean: null },
    { key: 'constructor', v: {}, clean: null },
    { key: 'grenade', v: { core: 0, filler: 'sand' }, clean: { core: 0.42, filler: 'none' } },
    { key: 'grenade', v: { core: -1, filler: 'nails' }, clean: { core: 0.12, filler: 'nails' } },
    { key: 'grenade', v: { core: '5' }, clean: { core: 0.92, filler: 'none' } },
    {
      key: 'vest',
      v: { layers: ['steel', 'constructor'] },
      clean: { layers: ['steel', 'ceramic', 'kevlar'] },
    },
    {
      key: 'bullet',
      v: { mat: 'toString', dens: '0.5', hard: [], exp: 9, powder: 'wet' },
      clean: { mat: 'lead', dens: 0.5, hard: 0, exp: 1, powder: 'smokeless', charge: 'mid' },
    },
  ])('a stored $key $v is read as $clean', ({ key, v, clean }) => {
    expect(sanitize(key, v)).toEqual(clean);
  });
});

describe('what they do', () => {
  // The numbers stand in the order of `got`. E fits mass times speed squared: for wood 0.094 x
  // 2.032 x 2.032 is 0.388, within the tolerance of 0.389.
  test.each([
    ['wood', [0.094, 2.032, 0.389, 0.175, 4.71, 0.762, 0.862, 0.059, 0.024]],
    ['plastic', [0.144, 1.788, 0.461, 0.182, 3.954, 0.69, 1.398, 0.113, 0.018]],
    ['lead', [1.009, 0.997, 1.004, 0.452, 1.307, 0.735, 1.932, 0.339, 0]],
    ['steel', [0.71, 1.108, 0.872, 0.712, 0.766, 1.995, 0.723, 0.11, 0]],
    ['tungsten', [1.708, 0.852, 1.239, 1.297, 0.547, 3.125, 0.625, 0.136, 0]],
  ] as const)('a tip of %s', (mat, expected) => {
    const { dens, hard, exp } = TIP_MATS[mat];
    const s = bulletStats({ mat, dens, hard, exp, powder: 'smokeless', charge: 'mid' });
    const got = [s?.massK, s?.vK, s?.E, s?.penK, s?.boneK, s?.apK, s?.bleedK, s?.knockK, s?.dragK];
    expect(got).toEqual(expected.map((n) => expect.closeTo(n, 2)));
  });

  test('black powder: more smoke and noise, a slower bullet, heard through a suppressor', () => {
    setCustom('bullet', { powder: 'black' });
    const o = { alert: 0.2 };
    bulletOver(o, GUNS.ak);
    expect(o).toMatchObject({ round: 'custom', blackPowder: true });
    expect(o.alert).toBeCloseTo(0.34);
    // 596.3, give or take half a metre per second.
    expect(o).toHaveProperty('muzzleVelocity', expect.closeTo(715 * 0.834, 0));
    expect(o).toHaveProperty('loud', expect.closeTo(1.5 * 1.45, 5));
  });

  // `rubber` is compared just in the row that names it.
  test.each([
    { core: 0.42, filler: 'none', tnt: 0.243, frags: 273 },
    { core: 0.92, filler: 'nails', tnt: 1.273, frags: 445 },
    { core: 0.12, filler: 'rubber', tnt: 0.043, frags: 213, rubber: 414 },
  ] as const)('a grenade with a core of $core and $filler', ({ core, filler, tnt, ...counts }) => {
    const s = grenadeStats({ core, filler });
    expect(s?.tnt).toBeCloseTo(tnt, 3);
    expect(s).toMatchObject(counts);
  });

  // The order of the layers counts: ceramic moved from the middle to the outside raises T from
  // 2466 to 2592 and makes the vest hard, while sideT and speedK stay.
  test.each([
    { layers: ['kevlar', 'ceramic', 'kevlar'], T: 2466, sideT: 504, hard: false, speedK: 0.928 },
    { layers: ['ceramic', 'kevlar', 'kevlar'], T: 2592, sideT: 504, hard: true, speedK: 0.928 },
    { layers: ['steel', 'steel', 'steel'], T: 3450, sideT: 0, hard: true, speedK: 0.616 },
    { layers: ['foam', 'foam', 'foam'], T: 180, sideT: 108, hard: false, speedK: 1.05 },
  ] as const)('a vest of $layers', ({ layers, speedK, ...rest }) => {
    const s = vestStats({ layers });
    expect(s).toMatchObject(rest);
    expect(s?.speedK).toBeCloseTo(speedK, 3);
  });
});
