// What bullets, fists, blasts, the wand and the wind do to the aircraft and to what is loose in it.

import { Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { P } from '../body/skeleton/particles';
import { openGame } from '../main/scene';

/**
 * All tests below share this one game and aircraft, so whatever a test changes must be undone by
 * the reset before the next.
 */
const { game, play, lookAt, heard } = await openGame('?test=scenes&npc=0&map=airbus');
const { plane, drag, input, player } = game;
if (!plane) throw new Error('The airliner did not open.');
const { AB, loose, levers, sticks } = plane;

/** What engines have taken: which one, how much and by what. */
const harmed: [engine: number, points: number, by: string][] = [];
/**
 * A set, because a pane or panel may be reported more than once in a test; the tests ask which
 * were opened, and take the first by insertion order.
 */
const opened = new Set<object>(); // windows and doors
beforeEach(() => {
  game.resetScene(); // as play begins
  harmed.length = 0;
  opened.clear();
  // The engines only note their hits here and lose no health, so a test can compare exact points.
  // Without a cause given the hit counts as a bullet's.
  vi.spyOn(plane, 'engHit').mockImplementation((i, dmg, by = 'bullet') => void harmed.push([i, dmg, by]));
  // Only the flag is set: no hole appears in the cabin's list, so the tests of glass go on in calm
  // air.
  vi.spyOn(plane, '_breach').mockImplementation((o) => {
    o.broken = true;
    opened.add(o);
  });
  vi.spyOn(plane, '_blowPanel').mockImplementation((o) => void opened.add(o));
});

const aim = ({ x, y, z }: Vector3) => lookAt(x, y, z);

// ---- bullets

const [window] = plane.windows.filter(({ side, cu }) => side > 0 && Math.abs(cu) < 2);
const pane = plane.panesList.find(({ id }) => id === 'FR')!;

test.each([
  { o: window, from: `${window.cu},0,0`, shots: 3 },
  { o: window, from: `${window.cu - 2.5},0,0`, shots: 3 }, // from far aside
  { o: pane, from: '11.8,0,90', shots: 6 },
])('glass holds until the last of $shots bullets', ({ o, from, shots }) => {
  play(`player ${from}; tool pistol; wait 0.3`);
  for (let n = 1; n <= shots; n++) {
    // Checked before each shot: with 3 shots the glass must have survived two, and only after the
    // third may it be in the set.
    expect(opened.size).toBe(0);
    aim(o.pc);
    play('wait 0.1; click 0.05; wait 0.5');
    // One more crack for each bullet proves that every shot met this pane, also the one from
    // aside.
    expect(o.crackIdx).toHaveLength(n);
  }
  expect([...opened][0]).toBe(o);
});

test('a bullet finds who sits at a window, not the glass behind', () => {
  const seat = plane.seats.find(({ side, col, x }) => side > 0 && col === 2 && Math.abs(x) < 3)!;
  const h = game.spawn(seat.x, seat.z, Math.PI / 2);
  h.sitAt(seat, Number.POSITIVE_INFINITY);
  play(`player ${seat.x + 0.1},0,0; tool pistol; wait 1`);
  // The body's coordinates lie in one flat array, three to a particle, so a particle's x is at
  // three times its index.
  aim(new Vector3().fromArray(h.rag.x, 3 * h.def.HEAD));
  play('wait 0.1; click 0.05; wait 0.2');
  expect(h.wounds.length).toBeGreaterThan(0);
  // Glass starts with 3 layers, so fewer mean that it was hit.
  const glass = plane.panesList.filter(({ layers }) => layers < 3);
  expect(glass.length).toBeLessThan(2); // a bullet may go through the head

  // The ray ends after 1.6 m. Meeting nothing on that way shows that the glass lies further out
  // than whoever sits before it.
  const before = plane.ray(new Vector3(window.cu, window.cy, 0), new Vector3(0, 0, 1), 1.6);
  expect(before).toBeNull();
});

test('a shot can flies off, and the bullet goes on through it', () => {
  const can = loose.list.find(({ kind, p }) => kind === 'can' && p.x < 0)!;
  play(`player -10,0,-90; tool pistol; wait 0.3`);
  aim(can.p);
  // A copy, as the can's own vector changes while it flies.
  const from = can.p.clone();
  play('wait 0.1; click 0.05; wait 0.02');
  expect(can.v.x).toBeLessThan(-1);
  // One shot must give both sounds: metal for the can, hard for what the bullet meets next.
  expect([...heard]).toEqual(expect.arrayContaining(['impact metal', 'impact hard'])); // the wall behind
  play('wait 6');
  expect(can.p.distanceTo(from)).toBeGreaterThan(0.05);
  expect(can.sleep).toBe(true);
});

test('a hole in the wall lets air out, up to a limit; one in the floor does not', () => {
  play(`player ${window.cu},0,0; tool pistol; wait 0.3`);
  lookAt(window.cu, 0.6, AB.CZ);
  play('wait 0.1; click 0.05; wait 0.2');
  expect(plane.cab.leak).toBeCloseTo(4e-5);
  lookAt(window.cu, 0, 0.5);
  play('wait 0.1; click 0.05; wait 0.2');
  expect(plane.cab.leak).toBeCloseTo(4e-5);
  // At 4e-5 a hole, 600 of them would make 0.024. The sum has to stop at 0.02, which 500 reach.
  for (let n = 0; n < 600; n++) plane.wallShot(new Vector3(0, 1, AB.CZ), new Vector3(0, 0, -1));
  expect(plane.cab.leak).toBe(0.02);
});

// ---- blasts. These feel the same pressure everywhere, in kPa

test.each([
  { P: 5, breaks: {} },
  { P: 26, breaks: { bins: true } },
  { P: 40, breaks: { bins: true, engines: true, windows: 1 } },
  { P: 91, breaks: { bins: true, engines: true, windows: 2, cockpit: 2, screens: true } },
  { P: 130, breaks: { bins: true, engines: true, windows: 2, cockpit: 2, screens: true, exits: true } },
  {
    P: 161,
    breaks: { bins: true, engines: true, windows: 3, cockpit: 3, screens: true, exits: true, doors: true },
  },
])('$P kPa', ({ P, breaks }) => {
  // In this test `P` is the pressure and hides the imported particle indices of the same name.
  const [thing] = loose.list;
  const [outside] = loose.list.slice(-1);
  // Marked as outside, it must stay unmoved although the pressure given below ignores distance.
  outside.out = true;
  plane.blast(new Vector3(0, 1, 0), () => P);
  // Counts the layers lost of 3, by the first pane of that kind.
  const lost = (kind: string) => 3 - plane.panesList.find((o) => o.kind === kind)!.layers;
  // True only if each panel of the kind was blown out; panels of other kinds don't matter.
  const gone = (kind: string) => plane.doorPanels.every(({ o }) => o.kind !== kind || opened.has(o));
  const found = {
    bins: plane.bins.every(({ latch }) => !latch),
    engines: harmed.length === 2,
    windows: lost('win'),
    cockpit: lost('ws'),
    screens: plane.screens.list.every(({ dmg }) => dmg.hits > 0),
    exits: gone('exit'),
    doors: gone('door'),
  };
  // What is false or 0 is dropped, so a row of the table names only what breaks. At 5 kPa that
  // leaves an empty object.
  expect(Object.fromEntries(Object.entries(found).filter(([, broken]) => broken))).toEqual(breaks);
  expect(thing.v.length()).toBeGreaterThan(0);
  expect(outside.v.length()).toBe(0);
});

// ---- blows

const [lever] = levers;
const [stick] = sticks;

test('fists and the bat work what they meet, and only the bat harms glass', () => {
  play('player 11.8,0,90; tool fist; wait 0.3');
  // Strikes from the eye towards a point, with a reach of 2.5 m. The result says whether the blow
  // worked anything, which for a pane depends on the bat.
  const strike = (at: Vector3, bat = false) => {
    const eye = game.camera.position;
    return plane.punch(eye, new Vector3().subVectors(at, eye).normalize(), 2.5, bat);
  };
  expect(strike(lever.top)).toBe(true);
  expect(lever.ang).toBeCloseTo(0.44);
  expect(plane.ap).toBe(false);
  expect(strike(stick.top)).toBe(true);
  expect(stick.vy).toBeLessThan(-5);
  const { x, y, z } = plane.buttons.find(({ id }) => id === 'fire1')!;
  expect(strike(new Vector3(x, y, z))).toBe(true);
  // The button's name counts engines from 1, the array from 0.
  expect(plane.eng[0].state).toBe('off');
  expect(strike(pane.pc)).toBe(false);
  // Ends at the blow that opens the pane. Sixty is just a bound, so that glass which never gives
  // way fails the test instead of hanging it.
  for (let n = 0; n < 60 && opened.size === 0; n++) expect(strike(pane.pc, true)).toBe(true);
  expect([...opened][0]).toBe(pane);
});

// ---- the wand

test('the wand pushes levers into their detent, moves a stick, and lets go of both', () => {
  play('player 11.8,0,90; tool drag; wait 0.3');
  aim(lever.top);
  play('wait 0.1');
  input.vmouse(0, true);
  play('wait 0.1');
  expect(drag.holding).toBe(true);
  player.pitch += 0.15;
  play('wait 0.1');
  // The detent is at 0.32 rad, so the lever has been pushed beyond it; touching it has also
  // switched the autopilot off.
  expect(lever.ang).toBeGreaterThan(0.35);
  expect(plane.ap).toBe(false);
  aim(lever.top.clone().setX(lever.x + 0.07));
  play('wait 0.1');
  input.vmouse(0, false);
  play('wait 0.1');

  aim(stick.top);
  play('wait 0.1');
  input.vmouse(0, true);
  player.yaw += 0.05;
  play('wait 0.2');
  expect(stick.held).toBe(true);
  expect(Math.abs(stick.ix)).toBeGreaterThan(0.2);
  input.vmouse(0, false);
  play('wait 1');
  expect(drag.holding).toBe(false);
  // Let go, the stick has to spring back to within 0.005 of its middle.
  expect(stick).toMatchObject({ held: false, ix: expect.closeTo(0, 2) });
});

test('a trolley in the hand follows and turns with the player, brake off, and rolls on', () => {
  const cart = plane.cart!;
  // Heading of the trolley's own x axis, seen from above: an axis that points along -z gives a
  // quarter turn.
  const yaw = () => {
    const ahead = new Vector3(1, 0, 0).applyQuaternion(cart.q);
    return Math.atan2(-ahead.z, ahead.x);
  };
  cart.p.set(-8, 0.52, 0);
  play('player -9.5,0,90; tool drag; wait 0.3');
  lookAt(-8, 0.95, 0);
  play('wait 0.1');
  input.vmouse(0, true);
  play('wait 0.1');
  // The trolley and the player measure yaw from different axes, so what must stay the same is the
  // difference, not the angle.
  const between = yaw() - player.yaw;
  input.vkey('KeyW', true);
  play('wait 1');
  input.vkey('KeyW', false);
  expect(cart.brake).toBe(false);
  expect(cart.p.x).toBeGreaterThan(-7.2);
  player.yaw += 0.1;
  play('wait 0.6');
  expect(yaw() - player.yaw).toBeCloseTo(between, 1);
  expect(cart.p.y).toBeCloseTo(0.52, 1);
  input.vmouse(0, false);
  play('wait 0.1');
  expect(drag.thingGrab).toBeNull();
});

// ---- outside

const [left] = AB.ENG;

/** Somebody who has left the aircraft, placed before the left engine, `up` m off its axis. */
function thrownOut(up: number) {
  const h = game.spawn(0, 0, 0);
  play('wait 0.1');
  plane!._eject(h);
  // Takes the first in the list, so nobody thrown out earlier may still be flying. Below, the
  // first is swallowed before the second is thrown.
  const [f] = plane!.flyers;
  f.p.set(left.x + 8, left.y + up, left.z);
  f.v.set(0, 0, 0);
  return { h, f };
}

test('who is blown out is drawn into the engine, or flies past it and is gone after 3 s', () => {
  const eaten = thrownOut(0.3);
  expect(game.creatures).not.toContain(eaten.h);
  play('wait 1');
  // A precision of -1 allows 5 points either way: 32.5 to 42.5.
  expect(harmed).toEqual([[0, expect.closeTo(37.5, -1), 'ingest']]);
  expect(plane.gore.n).toBeGreaterThan(0);
  expect([plane.flyers.length, eaten.h.mesh.parent]).toEqual([0, null]);

  const missed = thrownOut(3);
  const { x, detached } = missed.h.rag;
  // The flying body carries its particles along, but a severed one must keep its place, as the
  // comparison with the copy shows.
  detached[P.HAND_L] = 1; // severed, it lies in the aisle
  const hand = x.slice(3 * P.HAND_L, 3 * P.HAND_L + 3);
  play('wait 0.5');
  expect(x.slice(3 * P.HAND_L, 3 * P.HAND_L + 3)).toEqual(hand);
  expect(missed.f.p.x).toBeLessThan(left.x);
  expect(missed.h.rag.x[3 * missed.h.def.CORE]).toBeCloseTo(missed.f.p.x, 3);
  expect(missed.h.mesh.parent).not.toBeNull();
  // With the 0.5 s before, this makes 3.1 s, just past the 3 s after which the body is removed.
  play('wait 2.6');
  expect(missed.h.mesh.parent).toBeNull();
  expect(harmed).toHaveLength(1);
});

test('with gore off an engine leaves no red mist', () => {
  thrownOut(0.3);
  play('set fx.blood false; wait 0.5');
  expect(harmed).toHaveLength(1);
  // The engine is harmed as before; the setting takes away only the mist.
  expect(plane.gore.n).toBe(0);
});

test('in slow motion they fly smoothly', () => {
  const { f } = thrownOut(3);
  play('slow 0.1; wait 1');
  const ways: number[] = [];
  for (let n = 0; n < 6; n++) {
    const { x } = f.p;
    play('wait 0.0167');
    // The way made towards -x in about one frame at 60 a second.
    ways.push(x - f.p.x);
  }
  // If flyers moved only in whole simulation steps, some frames at a tenth of the speed would show
  // no way at all, and the smallest would be 0.
  expect(Math.min(...ways)).toBeGreaterThan(0.7 * Math.max(...ways));
});

test.each([
  { kind: 'frag', harm: [[0, 45, 'ingest']] },
  { kind: 'c4', harm: [[0, 120, 'ingest']] },
  { kind: 'rock', harm: [] },
] as const)('an engine swallows a $kind', ({ kind, harm }) => {
  game.grenades.spawn(new Vector3(left.x + 5, left.y, left.z), new Vector3(), 20, kind);
  play('wait 1.2');
  expect(harmed).toEqual(harm);
  // Also the rock has to vanish, though it does no harm.
  expect(game.grenades.live).toEqual([]);
});
