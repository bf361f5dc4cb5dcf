/*
 * Flies one airliner, opened here and used by every test, through cruise, held sticks, dead
 * engines, a stall, fires and a dive into the ground. Time passes in two ways: fly steps the
 * aircraft alone for long stretches, while play runs script commands such as keys and waits. Tests
 * that steer or press buttons take the captain's seat first. The precision p of toBeCloseTo allows
 * 10^-p / 2 either way: 0 means 0.5, -0.5 about 1.6 and -0.7 about 2.5.
 */
import { MathUtils } from 'three';
import { expect, test } from 'vitest';
import { openGame } from '../main/scene';

const { game, play, until, lookAt } = await openGame('?test=scenes&npc=0&map=airbus');
const { plane, sitdown, input, interact } = game;
// Arrow functions below keep this narrowing; function declarations are hoisted and don't, hence
// plane! in them.
if (!plane || !sitdown) throw new Error('The airliner did not open.');

const bank = () => MathUtils.radToDeg(plane.phi);
const lines = () => plane.st.ecam.map(({ t }) => t);

/** Frames of dt s in which only the aircraft moves. */
function fly(seconds: number, dt = 1 / 60): void {
  // Half a frame of margin absorbs the rounding error in t: fly(0.1) at 60 frames/s makes 6
  // frames, not a seventh.
  for (let t = 0; t < seconds - dt / 2; t += dt) {
    // In the game step() adds up its substeps here; none run in this loop, so the frame's time is
    // put in by hand.
    plane!._simAcc = dt;
    plane!.update(dt, game.camera.position);
  }
}

/** Takes the captain's seat by F. */
function sitDown(): void {
  play('player 11.8,0,90; wait 0.1');
  const [seat] = plane!.pilotSeats;
  lookAt(seat.x, seat.y, seat.z);
  play('wait 0.1; key KeyF; wait 0.2');
  expect(sitdown!.seat).toBe(seat);
}

/** Looks at a button and presses F. Returns what was offered. */
function pressButton(id: string): string | undefined {
  const { x, y, z } = plane!.buttons.find((b) => b.id === id)!;
  lookAt(x, y, z);
  play('wait 0.1');
  // Read before the key, because the press can change the label: a fire button then says
  // "(pushed)".
  const offer = interact.current?.label();
  play('key KeyF; wait 0.2');
  return offer;
}

test('in cruise it finds its speed, holds its height and warns of nothing', () => {
  // Collected every second, so that a warning which comes and goes within the 200 s still counts.
  const warned = new Set<string>();
  for (let s = 0; s < 200; s++) {
    fly(1);
    for (const line of lines()) warned.add(line);
  }
  expect([...warned]).toEqual([]);
  expect(plane.V).toBeCloseTo(241, 0);
  expect(plane.eng[0].n1).toBeCloseTo(0.72, 2);
  expect(Math.abs(plane.alt - 10670)).toBeLessThan(3);
});

test.each([20, 60, 144])('D banks to its limit and the stick lets go of it, alike at %i frames/s', (fps) => {
  sitDown();
  input.vkey('KeyD', true);
  fly(3, 1 / fps);
  expect(plane.ap).toBe(false);
  expect(bank()).toBeCloseTo(29, -0.5);
  fly(5, 1 / fps);
  expect(bank()).toBeCloseTo(67, 0);
  input.vkey('KeyD', false);
  fly(2, 1 / fps);
  const before = bank();
  fly(2, 1 / fps);
  // 10 degrees in 2 s are 5 degrees/s. At that rate 6 s more would take it from about 57 at most
  // down to 27, so the 33 below shows that it stops there by itself.
  expect(before - bank()).toBeCloseTo(10, 0);
  fly(6, 1 / fps);
  expect(bank()).toBeCloseTo(33, 0);
  expect(Math.abs(plane.alt - 10670)).toBeLessThan(60); // the wings carry it through the turn
});

test('however long the stick is held, the nose stays within bounds and the wings carry', () => {
  sitDown();
  const noses: number[] = [];
  for (const key of ['KeyS', 'KeyW']) {
    input.vkey(key, true);
    for (let t = 0; t < 60; t++) {
      fly(1);
      noses.push(MathUtils.radToDeg(plane.theta));
    }
    input.vkey(key, false);
  }
  // One list serves both keys: the highest nose comes from KeyS, the lowest from KeyW.
  expect(Math.max(...noses)).toBeCloseTo(32, -0.7);
  expect(Math.min(...noses)).toBeCloseTo(-15, -0.7);
  expect(plane).toMatchObject({ stall: false, law: 'normal' });
});

test('a dead left engine draws the aircraft to its side, until the rudder is trimmed for it', () => {
  fly(5);
  plane._engFail(plane.eng[0]);
  fly(3);
  expect(plane.ap).toBe(false);
  expect(plane.psi).toBeLessThan(-0.005);
  expect(bank()).toBeLessThan(-1);
  expect(plane.acc.z).toBeLessThan(-0.1); // everything aboard slides to the left
  fly(40);
  // Still on one engine: the sideways pull has to vanish although the cause remains.
  expect(Math.abs(plane.acc.z)).toBeLessThan(0.02);
});

test('a lever that is pulled back slows its engine; the autopilot brings it back', () => {
  const [lever] = plane.levers;
  // Set directly, past moveLever, which would have switched the autopilot off; hence the call
  // after it.
  lever.ang = -0.1;
  plane.apOff();
  fly(15);
  expect(plane.athr).toBe(false);
  expect(plane.eng[0].n1).toBeCloseTo(0.22, 2);
  expect(plane.eng[1].n1).toBeCloseTo(0.7, 1); // by its own lever
  plane.apOn();
  fly(15);
  // toEqual leaves no tolerance: the lever must arrive at exactly 0.32 and the return must be
  // over, not just close.
  expect([lever.ang, plane.athr, plane.levRet]).toEqual([0.32, true, false]);
  expect(plane.eng[0].n1).toBeGreaterThan(0.7);
});

test('in slow motion the hand is as fast as ever and the aircraft is not; a free camera has the keys to itself', () => {
  sitDown();
  // The wait ends before the key's 1 s does, so the stick is read while it is still held over.
  play('slow 0.1; key KeyD 1; wait 0.9');
  expect(plane.sticks[0].ix).toBeGreaterThan(0.6);
  expect(bank()).toBeLessThan(1);
  play('slow 1; wait 2');
  expect(plane.sticks[0].ix).toBeCloseTo(0, 2);

  game.quickFreeCam();
  play('key KeyD 1; wait 0.9');
  expect(plane.sticks[0]).toMatchObject({ held: false, ix: expect.closeTo(0, 2) });
  // Toggles the free camera off again, as the keys would not reach the stick otherwise.
  game.quickFreeCam();
});

test('without engines: it holds its height until it stalls, is caught by the stick, and glides', () => {
  sitDown();
  expect(pressButton('fire1')).toBe('ENG 1 FIRE pushbutton');
  expect(lines()).toEqual(['ENG 1 SHUT DOWN', 'AUTO FLT AP OFF']);
  expect(pressButton('fire2')).toBe('ENG 2 FIRE pushbutton');
  // This offer also proves that the autopilot is off; it is switched on here to hold the height
  // while the speed bleeds away.
  expect(pressButton('ap')).toBe('Engage autopilot');
  fly(95);
  expect(Math.abs(plane.alt - 10670)).toBeLessThan(5);
  expect(plane.stall).toBe(false);
  // Short steps end the loop within 0.1 s of the stall, so V is still the speed at which it began.
  for (let t = 0; t < 20 && !plane.stall; t += 0.1) fly(0.1);
  expect(plane.V).toBeCloseTo(143, -0.5);
  expect(lines()).toContain('STALL');
  // enterStall switches it off.
  expect(plane.ap).toBe(false);

  fly(20); // nobody does anything
  expect(plane.stall).toBe(true);
  expect(plane.alt).toBeLessThan(9800);
  input.vkey('KeyW', true);
  fly(2);
  // recover() wants more than 2.5 s of unbroken push and over 95 m/s: 2 s can't be enough, the 7 s
  // in all can.
  expect(plane.stall).toBe(true);
  fly(5); // on until it is fast enough
  input.vkey('KeyW', false);
  expect(until(() => plane.V > 190, 20)).toBe(true);
  input.vkey('KeyS', true);
  expect(until(() => plane.gam > 0, 40)).toBe(true);
  input.vkey('KeyS', false);
  expect(plane.stall).toBe(false);
  pressButton('ap');
  fly(200);
  expect(plane).toMatchObject({ ap: true, stall: false });
  // Vertical speed in m/s: the autopilot keeps the speed by giving up about 10 m of height a
  // second.
  expect(plane.V * Math.sin(plane.gam)).toBeCloseTo(-10, -0.5);
});

test.each([
  { from: 10000, mode: 'crz', to: 9990, within: 10 },
  { from: 900, mode: 'crz', to: 1500, within: 300 },
  { from: 9000, mode: 'emer', to: 3000, within: 270 }, // or who has no mask dies
] as const)(
  'the autopilot, engaged at $from m ($mode), flies to $to m at a safe speed within $within s',
  ({ from, mode, to, within }) => {
    play(`flight ${from}; wait 0.1`);
    plane.apOff(false);
    plane.mode = mode;
    expect(plane.apOn()).toBe(true);
    expect(plane.apOn()).toBe(false); // it is on
    // Ends early once within 100 m. From 10000 to 9990 it doesn't run at all, and the 120 s below
    // do the work; from 9000 to 3000 it has 5900 m to lose in 270 s, about 22 m/s.
    for (let t = 0; t < within && Math.abs(plane.alt - to) > 100; t++) fly(1);
    plane.mode = 'crz'; // the pilots see to that
    fly(120);
    expect(Math.abs(plane.alt - to)).toBeLessThan(5);
    expect(lines()).toEqual([]);
  },
);

test('a fire: the list says what to do, the buttons do it, and a silenced warning comes back for a second one', () => {
  sitDown();
  const [left, right] = plane.eng;
  left.fire = 0.5;
  play('wait 0.1');
  expect(lines()).toEqual(['ENG 1 FIRE', ' -THR LEVER 1.....IDLE', ' -ENG 1 FIRE P/B..PUSH']);
  // Looks the button up at each call, so both lamps are read as they are now.
  const lamp = (id: string) => plane.buttons.find((button) => button.id === id)!.mat.color;
  expect(lamp('fire1').r).toBeGreaterThan(5 * lamp('fire2').r);
  expect(plane._crc).toBe(true);
  expect(pressButton('mw1')).toBe('Silence master warning');
  expect(plane._crc).toBe(false);
  right.fire = 0.5;
  play('wait 0.1');
  expect(plane._crc).toBe(true);
  pressButton('mw1');
  expect(plane._crc).toBe(false);
  left.fire = 0;
  play('wait 0.1');
  expect(plane._crc).toBe(true); // for a change, too
  left.fire = 0.5;

  // Pressed in the pilot's name, it leaves the autopilot on; the player's press on the next button
  // costs it.
  plane.press(plane.buttons.find(({ id }) => id === 'fire2')!, 'pilot');
  expect([right.state, plane.ap]).toEqual(['off', true]);
  // One press does two things: it shuts the engine down and empties the second bottle, leaving [1,
  // 0].
  expect(pressButton('agent1b')).toBe('ENG 1 AGENT 2: discharge');
  expect([left.state, left.bottles, plane.ap]).toEqual(['off', [1, 0], false]);
  expect(left.fire).toBeLessThan(0.3);
  left.fire = 0.5;
  play('wait 0.1');
  // Burning again with the engine off, the list goes on to the bottle that is still full.
  expect(lines()).toContain(' -AGENT 1.......DISCH');
  // Nobody touched this button here; the agent's button has pushed it along.
  expect(pressButton('fire1')).toBe('ENG 1 FIRE (pushed)');
});

test('a dive: it calls out, meets the ground once, and lies there', () => {
  play('flight 900; wait 0.1');
  plane.apOff();
  plane.gam = -0.3;
  fly(0.1);
  expect([plane._pullUp, plane._crc]).toEqual([false, false]);
  fly(8);
  expect(plane._pullUp).toBe(true);
  fly(30);
  expect(plane).toMatchObject({ alt: 0, V: 0, _pullUp: false });
  expect(plane.blackT).toBeGreaterThanOrEqual(0);
  // Seconds since the impact, well past the 0.25 s in which step() hurls everybody forward.
  expect(plane.crashT).toBeGreaterThan(1);
  expect(plane.apOn()).toBe(false);
});
