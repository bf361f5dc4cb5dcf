/*
 * Takes up each entry of IN_HAND and measures how the hands lie on it, then fires and reloads the
 * guns while comparing the hand meshes with those from before the shot. The blank page is opened
 * before hands-on and in-hand are loaded; a static import of them would be evaluated first.
 */
import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { openBlankPage } from '../setup/blank-page';

openBlankPage('?test=hands');
const { handsOn, holds } = await import('./hands-on');
const { IN_HAND } = await import('./in-hand');

const eye = new PerspectiveCamera();
// A three.js camera looks along -z; half a turn makes it look along +z.
eye.rotation.y = Math.PI;
const standing = { speedRatio: 0, stride: 0, sprintK: 0, adsBlend: 0, vehicle: null };

/** Held with one hand; everything else takes both. */
const ONE_HAND = new Set([
  ...['knife', 'axe', 'drag', 'rock', 'grenade', 'flash', 'molotov', 'c4', 'chip'],
  ...['ems', 'bandage', 'painkiller', 'hemostat', 'sedative', 'zserum'],
]);

test.each(Object.keys(IN_HAND))('%s lies in the hand', async (tool) => {
  const { body } = await handsOn(tool, standing, eye);
  expect(body.hands.map(({ on }) => on)).toEqual([true, !ONE_HAND.has(tool)]);
  // A free hand or a fist gives null and passes as 0, so the check above has to settle which hands
  // are on.
  for (const hand of holds(body)) {
    expect(hand?.off ?? 0).toBeLessThan(0.006); // m
    expect(hand?.sunk ?? 0).toBeLessThan(0.003);
  }
  expect(body.bent).toBeLessThan(1.05); // rad
});

const GUNS = [
  'pistol',
  'ak',
  'shotgun',
  'barrett',
  'uzi',
  'revolver',
  'ar',
  'mp5',
  'taser',
  'rocket',
  'flamer',
];

test.each(GUNS)('shots and a reload of the %s neither swap nor move a hand on it', async (tool) => {
  const { body, held, step } = await handsOn(tool, standing, eye);
  const before = body.hands.map(({ mesh }) => mesh);
  held.fire(false);
  // One second for the shot, then four seconds of the reload, compared at every step.
  for (let i = 0; i < 60; i++) step(1 / 60, standing);
  held.reload();
  for (let i = 0; i < 240; i++) {
    step(1 / 60, standing);
    expect(body.hands.map(({ mesh }) => mesh)).toEqual(before);
  }
});
