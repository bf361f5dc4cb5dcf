/*
 * Steps Effects by hand through a trial world, so results hang on the seconds passed in and not on
 * a real clock. Cases are judged by the sounds they report and by the counts and matrices of their
 * meshes, read after an update; the light by its intensity and range. Each test gets fresh
 * Effects, but the settings are shared.
 */
import { Vector3 } from 'three';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { trialWorld } from '../body/ragdoll/trial';
import { S } from '../core/settings';
import { KINDS } from './case-models';
import { Effects } from './effects';

const MUZZLE = new Vector3(0, 1.4, 0);
const [RIGHT, UP, FWD] = [new Vector3(1, 0, 0), new Vector3(0, 1, 0), new Vector3(0, 0, 1)];

let fx: Effects;
beforeEach(() => {
  fx = new Effects(trialWorld());
});
// The last test switches this off. Left so, `muzzle` and `arc` would return early in whatever ran
// next.
afterEach(() => {
  S.fx.muzzleLight = true;
});

const eject = (kind?: string, ap = false, delay = 0) => fx.shell(MUZZLE, RIGHT, UP, FWD, kind, { ap, delay });
const play = (seconds: number) => {
  for (let n = Math.round(seconds * 60); n > 0; n--) fx.update(1 / 60);
};
const shown = () => Object.fromEntries(KINDS.map((kind, i) => [kind, fx.cases.meshes[i].count]));

test('a case bounces, sounds at most five times, and settles with a last sound on the floor', () => {
  const heard: { v: number; y: number; roll: boolean }[] = [];
  fx.onTink = (v, { y }, kind, roll) => {
    expect(kind).toBe('762');
    heard.push({ v, y, roll });
  };
  eject('762');
  play(5);
  const last = heard.pop();
  expect(last).toMatchObject({ v: 0.5, roll: true });
  expect(last?.y).toBeLessThan(0.01);
  expect(heard.length).toBeGreaterThan(0);
  expect(heard.length).toBeLessThanOrEqual(5);
  expect(heard.every(({ roll }) => !roll)).toBe(true);
  const still = heard.length;
  play(1);
  expect(heard).toHaveLength(still);
});

test.each([
  { kind: '50', ap: true, look: '50_ap' },
  { kind: '12ga', ap: true, look: '12ga' },
  { kind: 'unheard of', ap: false, look: '9mm' },
])('$kind, armour-piercing $ap, looks like $look', ({ kind, ap, look }) => {
  eject(kind, ap);
  fx.update(0);
  expect(shown()).toMatchObject({ [look]: 1 });
});

// 1 + 63 cases fill the 64 places. The hull waits outside them for 0.35 s, so at 0.3 s the 9 mm
// case is still there; at 0.4 s the hull has taken its place.
test('the 65th case takes the place of the first, and a pump holds its hull back', () => {
  eject('9mm');
  for (let n = 0; n < 63; n++) eject('50');
  eject('12ga', false, 0.35);
  play(0.3);
  expect(shown()).toMatchObject({ '9mm': 1, '50': 63, '12ga': 0 });
  play(0.1);
  expect(shown()).toMatchObject({ '9mm': 0, '50': 63, '12ga': 1 });
  fx.clear();
  expect(fx.cases.meshes.every((mesh) => !mesh.visible)).toBe(true);
});

test('a case at rest is drawn where it lies, whatever kinds come and go beside it', () => {
  const places = () => {
    const { count, instanceMatrix } = fx.cases.meshes[KINDS.indexOf('50')];
    return Array.from({ length: count }, (_, i) => instanceMatrix.array.slice(16 * i, 16 * i + 16).join());
  };
  eject('9mm');
  for (let n = 0; n < 2; n++) eject('50');
  play(5);
  const [first, second] = places();
  // 1 + 2 + 61 fill all places again. The next heavy case gets the 9 mm one's place and so is
  // drawn ahead of the two at rest, hence `slice(1)`. Joined matrices compare exactly: a resting
  // case may not shift at all.
  for (let n = 0; n < 61; n++) eject('762');
  eject('50'); // in the place of the first of all
  play(0.1);
  expect(places().slice(1)).toEqual([first, second]);
  eject('12ga'); // in that of the first heavy one
  play(0.1);
  expect(places().slice(1)).toEqual([second]);
});

test('one light serves muzzle, explosion and arc', () => {
  const { light } = fx;
  fx.muzzle(MUZZLE);
  fx.update(0);
  expect([light.intensity, light.distance]).toEqual([60, 7]);
  // Half of the muzzle's 0.05 s leaves half of 60. Likewise 0.09 of 0.18 s leaves 450 of an
  // explosion's 900 below, as `flash` starts the clock anew.
  fx.update(0.025);
  expect(light.intensity).toBeCloseTo(30);
  fx.flash(MUZZLE, 0.3);
  fx.arc(MUZZLE); // nothing beside a flash
  fx.update(0.09);
  expect([light.intensity, light.distance]).toEqual([450, 25]);
  fx.update(0.1);
  expect(light.intensity).toBe(0);
  fx.arc(MUZZLE);
  expect(light.intensity).toBeGreaterThanOrEqual(4);
  fx.update(0.06);
  expect(light.intensity).toBe(0);
  S.fx.muzzleLight = false;
  fx.muzzle(MUZZLE);
  fx.update(0);
  expect(light.intensity).toBe(0);
});
