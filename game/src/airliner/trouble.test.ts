// What becomes of those aboard when the air bursts out, when an engine burns, and when it is only the wind.

import { Matrix4, Vector3 } from 'three';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { P } from '../body/skeleton/particles';
import { openGame } from '../main/scene';

const { game, play, until, heard } = await openGame('?test=scenes&npc=0&map=airbus');
const { infect } = await import('../body/zombie/infection');
const { plane } = game;
if (!plane) throw new Error('The airliner did not open.');

const said: string[] = [];
beforeEach(() => {
  game.resetScene(); // as play begins
  // Cleared by hand besides the reset, so that a departure in one test isn't taken for one in the
  // next.
  plane._went = false;
  plane.wentTo = null;
  said.length = 0;
  vi.spyOn(console, 'info').mockImplementation((...words) => said.push(words.join(' ')));
});

const people = () => game.creatures.filter(isPerson);
const openBins = () => plane.bins.filter(({ latch }) => !latch).length;
/**
 * A fresh vector with each call, so it stays as it was while the body moves on.
 */
const at = ({ rag }: Human, i: number) => new Vector3().fromArray(rag.x, 3 * i);
const [seat] = plane.seats.filter(({ side, col, x }) => side < 0 && col === 0 && Math.abs(x) < 3);

/** Somebody belted in a seat, by default one amid the cabin. */
function passenger(where = seat): Human {
  const h = game.spawn(where.x, where.z, Math.PI / 2);
  h.sitAt(where, Number.POSITIVE_INFINITY);
  // Belted at once, without waiting for the person to buckle up.
  h._belt = h._abHome = where;
  return h;
}

/** For the rest of the test the flight feels like that, m/s2. */
function feel(x: number, y: number, z: number): void {
  // With the flight's own step replaced, nothing overwrites this acceleration until the test is
  // over.
  const flight = vi.spyOn(plane!, '_flight').mockImplementation(() => void plane!.acc.set(x, y, z));
  // Runs also when the test fails, so the next one gets its real flight back.
  onTestFinished(() => flight.mockRestore());
}

/** Frames of dt s in which only the aircraft lives on. */
function pass(seconds: number, dt = 0.05): void {
  // Half a step is taken off the end because sums of 0.05 are not exact: 10 s must give 200 steps,
  // not 201.
  for (let t = 0; t < seconds - dt / 2; t += dt) {
    // People, loose things and the flight stand still meanwhile, which makes it cheap to let many
    // minutes pass.
    plane!._engines(dt);
    plane!._cabin(dt);
  }
}

// ---- the air

test('a window: a bang, mist and dim lamps; the masks fall after 8 to 10 s; a reset brings calm', () => {
  play('player 0,0; plane win; wait 0.2');
  expect([...heard]).toContain('boom');
  expect([plane.fog, plane.dim]).toEqual([expect.closeTo(1, 1), 1]);
  expect(plane.mist.n).toBeGreaterThan(100);
  expect(plane.masks).toBe(false);
  expect(openBins()).toBeGreaterThan(2);
  const glass = new Matrix4();
  // Each window has three instances in a row, so this is the first of the broken one's. Shrunk to
  // almost nothing, it can't be seen.
  plane.panes?.getMatrixAt(3 * plane.windows.findIndex(({ broken }) => broken), glass);
  expect(glass.getMaxScaleOnAxis()).toBeLessThan(0.001);
  until(() => plane.masks, 15);
  expect(plane.decompT).toBeGreaterThan(8);
  expect(plane.decompT).toBeLessThan(10);
  expect(plane.st.ecam.map(({ t }) => t)).toContain('CAB PR EXCESS CAB ALT');
  play('plane door id=R2; wait 0.2');
  // Had the second hole started the burst anew, this time would be back near 0.
  expect(plane.decompT).toBeGreaterThan(8); // it bursts only once

  game.resetScene();
  play('people; wait 2');
  expect([plane.cab.holes.length, plane.masks, plane._pullOn]).toEqual([0, false, false]);
  expect(plane.fog + plane.dim).toBeCloseTo(0);
  expect(people().every(({ brain }) => brain.fear < 0.05)).toBe(true);
  expect(plane.loose.list.every(({ sleep }) => sleep)).toBe(true);
});

test.each([
  { holes: 40, holds: true },
  { holes: 100, holds: false },
])('$holes bullet holes: the packs make up for them: $holds', ({ holes, holds }) => {
  // 40 holes leak 0.0016 and 100 leak 0.004; the limit of what the packs can replace lies between.
  plane.cab.leak = 4e-5 * holes;
  pass(900);
  expect(plane.cab.alt < 3000).toBe(holds);
  // However high the cabin climbs, a slow leak doesn't count as a burst.
  expect(plane.decompT).toBe(-1);
});

test('a door: who and what stands before it is gone, the belted stay, and who has no mask faints after 20 s', () => {
  play('player 0,0; person 10.1,-0.9; wait 0.5');
  const [can] = plane.loose.list.filter(({ kind }) => kind === 'can');
  can.p.set(10.1, 0.1, -1.2);
  const [stands] = people();
  const sits = passenger();
  const masked = passenger(plane.seats.find(({ x, z }) => x === seat.x && z > 0)!);
  masked._abReact = 1;
  play('plane door; wait 0.5');
  expect(plane.masks).toBe(true);
  play('wait 1.5');
  // Who stood at the door has left the list of creatures, and the two who were belted remain.
  expect(game.creatures).toEqual([sits, masked]);
  expect(can.out).toBe(true);
  expect(until(() => sits.state === 'unconscious', 30)).toBe(true);
  expect(plane.decompT).toBeGreaterThan(14);
  expect(plane.decompT).toBeLessThan(28);
  expect([stands._abOut, sits._belt, masked.state]).toEqual([true, seat, 'sitchair']);
  expect(masked.brain.fear).toBeGreaterThan(0.25);
  // If nobody's mask is found the distance is undefined, and that fails as well.
  expect(
    plane.maskList.find(({ worn }) => worn === masked)?.p.distanceTo(at(masked, masked.def.MOUTH)),
  ).toBeLessThan(0.1);
});

test('who is dragged to a broken window hangs there by the head or a hand; the trunk stays inside', () => {
  const window = plane.windows.find(({ side, cu }) => side < 0 && Math.abs(cu - seat.x) < 0.5)!;
  const h = passenger(plane.seats.find(({ x, z }) => x === seat.x && z < -1.4)!);
  play('player 5,0; wait 0.2');
  h._belt = null;
  h.phys.concuss = 1;
  plane._breach(window, 0.08);
  // Repeated in each substep, this drags the head to 2.1 m off the middle, through the window.
  game.onSubstep = () => h.rag.setGrab(h.def.HEAD, window.cu, window.cy, -2.1);
  play('wait 1.5');
  expect(at(h, h.def.HEAD).z).toBeLessThan(-1.9);
  game.onSubstep = null;
  // The pull is over. What keeps the head outside from now on is the aircraft's own doing.
  h.rag.grabI = -1;
  for (let n = 0; n < 20; n++) {
    play('wait 0.1');
    expect(at(h, h.def.HEAD).z).toBeLessThan(-1.75);
    // Head and trunk are checked every 0.1 s, so that a body which slips out and comes back is
    // noticed.
    for (const i of [h.def.ROOT, h.def.CORE, h.def.CHEST]) expect(at(h, i).z).toBeGreaterThan(-1.73);
  }
  // Even pulled just as hard by the chest, the trunk must not pass through.
  game.onSubstep = () => h.rag.setGrab(h.def.CHEST, window.cu, window.cy, -2.1);
  play('wait 1.5');
  game.onSubstep = null;
  expect(at(h, h.def.CHEST).z).toBeGreaterThan(-1.75);

  game.onSubstep = () => h.rag.setGrab(P.HAND_L, window.cu, window.cy, -2.2);
  play('wait 1');
  game.onSubstep = null;
  h.rag.grabI = -1;
  play('wait 3');
  expect(at(h, P.HAND_L).z).toBeLessThan(-2);
});

test('an attendant without a mask takes a free seat, buckles up and puts one on', () => {
  play('player 5,0; people');
  for (const h of people()) if (!h.crew) game.remove(h);
  play('wait 0.5');
  // Only the attendants in the aft half, who are found after everybody else has been removed.
  const crew = people().filter((h) => h.crew && h.pelvis.x < 0);
  play('plane win');
  expect(until(() => crew.every(({ _abMask, _belt }) => _abMask && _belt), 40)).toBe(true);
});

test('a thrown bag startles whom it hits', () => {
  play('player 5,0; person -8,0');
  const [h] = people();
  h.crew = true;
  play('wait 0.5; plane bag; wait 0.3');
  expect(h.brain.startleT).toBeGreaterThan(0.2);
  // The bag frightens but does no damage, and the person is still on their feet.
  expect([h.dmgLog, h.loco.mode]).toEqual([[], 'stand']);
});

// ---- belts

test('who faints or dies stays belted, lies still in calm air, and sits up when awake again', () => {
  play('player 8,0');
  const seats = plane.seats.filter(({ row }) => row === 8 || row === 12);
  const all = seats.slice(0, 4).map((where) => passenger(where));
  play('wait 0.2');
  const [faints, ...dead] = all;
  faints.phys.concuss = 0.9;
  for (const h of dead) h.phys.dead = true;
  play('wait 8');
  // Fainting or dying must not open a belt; it is compared seat by seat.
  expect(all.map(({ _belt }) => _belt)).toEqual(seats.slice(0, 4));
  play('wait 4');
  expect(dead.map(({ rag }) => rag.sleeping)).toEqual([true, true, true]);
  expect(until(() => faints.state === 'sitchair', 20)).toBe(true);
  expect(faints._belt).toBe(seats[0]);

  // To be grabbed does open it. The flag is set in every substep so that it holds for the whole
  // 0.1 s.
  game.onSubstep = () => {
    faints.grabbed = true;
  };
  play('wait 0.1');
  game.onSubstep = null;
  expect(faints._belt).toBeNull();
});

test('the belt holds who sits beside an exit that blows out', () => {
  play('player 9,0');
  const beside = plane.seats.filter(({ id }) => id === '10A' || id === '10F');
  const both = beside.map((where) => passenger(where));
  expect(both).toHaveLength(2);
  play('wait 0.5');
  // Both sides are blown out for real, with the passengers right beside them.
  for (const { o } of plane.doorPanels) if (o.kind === 'exit') plane._blowPanel(o, 8);
  for (let n = 0; n < 15; n++) {
    play('wait 0.2');
    for (const [i, { pelvis }] of both.entries()) {
      // Only the distance along the floor counts, looked at every 0.2 s for 3 s.
      expect(Math.hypot(pelvis.x - beside[i].x, pelvis.z - beside[i].z)).toBeLessThan(0.7);
    }
  }
});

test('who turns gets out of the belt and bites, and who is in flames leaps up', () => {
  play('player 8,0');
  const [turns, near] = plane.seats.filter(({ row }) => row === 12).map((where) => passenger(where));
  infect(turns, true);
  // The neighbour's infection is the proof of a bite, which the first one can give only once out
  // of the belt.
  expect(until(() => near.zInf !== undefined, 20)).toBe(true);

  const burns = passenger(plane.seats.find(({ row }) => row === 4));
  play('wait 0.2');
  for (const i of [P.PELVIS, P.CHEST, P.SPINE]) burns.ignite(i, 5);
  expect(until(() => burns.loco.mode === 'stand', 2)).toBe(true);
});

test('gusts throw who is not belted, and who stands in calm air does not feel the flight', () => {
  play('player 8,0; person 0,0');
  const [h] = people();
  // Kept from walking about, so that any way made in the calm 5 s would come from the flight.
  h.stayPut = true;
  play('wait 1');
  const from = h.pelvis.clone();
  play('wait 5');
  expect(h.pelvis.distanceTo(from)).toBeLessThan(0.2);
  expect(openBins()).toBe(0);
  const belted = passenger();
  let highest = 0;
  // More than gravity's 9.8, so whoever isn't held leaves the floor.
  feel(0, 16, 0);
  for (let n = 0; n < 10; n++) {
    play('wait 0.1');
    // The peak is kept, as the person may be on the way down again at the end.
    highest = Math.max(highest, h.pelvis.y);
  }
  expect(highest).toBeGreaterThan(1.4);
  expect(openBins()).toBeGreaterThan(2);
  expect(belted.pelvis.y - seat.y).toBeLessThan(0.35);
  expect(belted.brain.seatBrace).toBe(true);
});

test('a bag falls out of an open bin, but one that is already out stays where it lies', () => {
  const b = plane.bins.find(({ bags }) => bags.length > 0)!;
  const [bag] = b.bags;
  const lies = () => Math.abs(bag.p.z) < 1 && bag.p.y < 1.2;
  const lid = new Vector3(b.cx, (b.y0 + b.y1) / 2, b.side * b.face);
  // The charge flies at the lid and a rope is tied to it, to see that both lose their hold when
  // the bin opens.
  const charge = game.grenades.spawn(lid.clone().setZ(0), new Vector3(0, 0, 8 * b.side), Infinity, 'c4');
  game.ropes.add(
    { k: 'world', p: lid, n: new Vector3(0, 0, -b.side) },
    { k: 'world', p: lid.clone().setZ(0), n: new Vector3(0, 1, 0) },
    2,
  );
  play('wait 0.2');
  // Opened by hand with just this one bag, so it is certain which will fall.
  Object.assign(b, { latch: 0, bags: [bag] });
  feel(0, 0, 3.9);
  expect(until(lies, 10)).toBe(true);
  // Boxes take six numbers each. The first of the lid's is moved far away, so that nothing
  // collides with it any more.
  expect(plane.game.world.boxes[6 * b.bi]).toBe(1e5);
  expect([charge.p.y < 1.5, game.ropes.list]).toEqual([true, []]); // nothing hangs on a lid that is gone

  play('wait 3');
  // The bin again lists a bag that already lies on the floor. It has to drop it from the list
  // without putting it back at the bin.
  b.bags.push(bag);
  const from = bag.p.clone();
  expect(until(() => b.bags.length === 0, 10)).toBe(true);
  play('wait 0.5');
  expect(bag.p.distanceTo(from)).toBeLessThan(0.01);
});

// ---- engines

test('an engine that nobody cuts off burns for 88 s, then comes apart; its neighbour runs on', () => {
  const [burns, runs] = plane.eng;
  play('plane fire; wait 0.2');
  expect(plane.flame.n).toBeGreaterThan(3);
  // With the 0.2 s before, the fire is 86.2 s old here and 90.2 s after the next step, on either
  // side of 88.
  pass(86);
  expect(burns.state).not.toBe('destroyed');
  pass(4);
  expect([burns.state, runs.state, plane.ap]).toEqual(['destroyed', 'run', false]);
  const [nacelle] = plane.spec.ext.nacelles;
  expect(nacelle.group.rotation.z).toBeGreaterThan(0);
  // A destroyed engine can still be hit, but its health doesn't fall below 0.
  plane.engHit(0, 10);
  expect(burns.hp).toBe(0);
  game.resetScene();
  expect(nacelle.group.rotation.z).toBe(0);
});

test('bullets set an engine on fire, most often before the tenth', () => {
  // Twenty hits of 4 points are 80 of the engine's 100. Whether one starts a fire is chance, hence
  // the wide bound.
  for (let n = 0; n < 20 && plane.eng[0].fire === 0; n++) plane.engHit(0, 4);
  expect(plane.eng[0].fire).toBeGreaterThan(0.1);
});

test('a fire without fuel spreads five times slower, and an extinguisher ends or halves it', () => {
  const [e] = plane.eng;
  e.fire = 0.5;
  plane._engCut(e, 'pilot');
  pass(10);
  // Ten seconds add 0.05 to the fire. With fuel it would have been five times that, 0.25.
  expect(e.fire).toBeCloseTo(0.55);
  play('plane agent');
  // Half of 0.55 is 0.275. Either the fire is out and 0 is looked for, or the quotient has to be 1
  // to within 0.05.
  expect([0, e.fire / 0.275]).toContainEqual(expect.closeTo(e.fire ? 1 : 0, 1));
  expect([e.state, e.bottles]).toEqual(['off', [0, 1]]);
});

// ---- the player

test('thin air makes everything go black after 34 s; a mask helps, and is torn off 1.2 m away', () => {
  play('player 2,0; plane door; wait 20');
  // 20 of 34 s are 0.59, which the tolerance of 0.05 takes in.
  expect(plane.pHyp).toBeCloseTo(0.62, 1);
  expect(Number(plane.ov.vig?.style.opacity)).toBeGreaterThan(0.4);
  plane._wearMask();
  expect(plane.pMask).not.toBeNull();
  play('wait 3');
  expect(plane.pHyp).toBeLessThan(0.35);
  // Placed away from where the mask hangs, not from the mask itself, which moves with the face.
  game.player.placeAt({ x: plane.pMask!.anchor.x + 1.2, y: 0, z: 0 });
  play('wait 0.1');
  expect(plane.pMask).toBeNull();
  // Set just short of the end, to save the long wait for it.
  plane.pHyp = 0.99;
  play('wait 1');
  expect(plane.blackT).toBeGreaterThan(0);
  play('wait 4');
  expect(said).toContain('[airbus] goto airbus');
});

test('a blown-out door takes the player along; an engine ahead of the fall swallows them', () => {
  play('player 10.1,-1.2; plane door');
  expect(until(() => plane.fall !== null, 4)).toBe(true);
  play('wait 1');
  expect(game.player.position.x).toBeLessThan(-10);
  const leaf = plane.doorPanels.find(({ gone }) => gone)!;
  // The door's leaf flies too, and must be far from where it was fitted.
  expect(leaf.g.position.distanceTo(leaf.home)).toBeGreaterThan(10);
  play('wait 6');
  expect(plane.wentTo).toMatch(/airbus|backrooms/);

  game.resetScene();
  play('wait 0.5');
  expect([plane.fall, plane.outside(game.player.position)]).toEqual([null, false]);

  const { x, y, z } = plane.AB.ENG[0];
  game.player.placeAt({ x: x + 4, y: y - 0.8, z });
  play('wait 0.6');
  expect(plane.fall?.eaten).toBe(true);
  // Here the engine's real health is read: being swallowed costs it more than 29 of 100.
  expect(plane.eng[0].hp).toBeLessThan(71);
});

test('shake by the frame is the same at 20 and at 144 frames a second', () => {
  feel(0, 5, 0);
  const shaken = (dt: number) => {
    const shakes: number[] = [];
    // The shakes are collected and not passed on to the player.
    const shake = vi.spyOn(game.player, 'addShake').mockImplementation((k) => void shakes.push(k));
    for (let t = 0; t < 1; t += dt) {
      // The aircraft is told by hand how much simulated time this frame holds, as no game loop
      // runs here.
      plane._simAcc = dt;
      game.simTime += dt;
      plane.update(dt, game.camera.position);
    }
    shake.mockRestore();
    return shakes.reduce((sum, k) => sum + k, 0);
  };
  // A fixed shake in each frame would give about 144 / 20, or 7.2. Scaled by the frame's length,
  // both sums agree to within 0.05.
  expect(shaken(1 / 144) / shaken(1 / 20)).toBeCloseTo(1, 1);
});
