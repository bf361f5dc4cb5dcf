// Who needs help, who gives it, and who is in the way: crews, water, fire, cars, animals and the turned in one game.

import { Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import type { Car } from '../cars/car';
import { openGame } from './scene';

const scene = await openGame();
const { game, play, until, press, screen } = scene;
const { chestOf } = await import('../body/creature/points');
const { isAnimal, isPerson } = await import('../body/human/person');
const { freeSpot } = await import('../body/mind/beside-body');
const { callCrew } = await import('../aid/calls');
const { spawnPoint } = await import('../aid/crew/places');
const { abortTeam } = await import('../aid/crew/team');
const { visit } = await import('../aid/crew/trial');
const { infect } = await import('../body/zombie/infection');
const { startBurn } = await import('../cars/fire/ignition');
const { bodyEnd } = await import('../handling/rope/ends');
const { firstAid, ext } = game;

beforeEach(() => play('slow 2')); // twice as much time in as many frames

const people = (): Human[] => game.creatures.filter(isPerson);
const crew = () => firstAid.teams[0];
const call = (h: Creature) => callCrew(firstAid, h);

/** The car that was put there, with too little in its tank to burst. */
function carAt(x: number, z: number): Car {
  const car = game.cars.find(({ pos }) => Math.hypot(pos.x - x, pos.z - z) < 1);
  if (!car) throw new Error('There is no car.');
  if (car.fuel) car.fuel.L = 1;
  return car;
}

test('a body at the bottom of the pool: the crew says that it cannot get there, and its place is free', () => {
  play('player 0,5,270; person -5,9.5; wait 0.2');
  const [drowned] = people();
  drowned.phys.kill('brain');
  play('wait 5');
  const others = ['3,0', '5,0'].map((at) => {
    play(`person ${at}`);
    return people()[people().length - 1];
  });
  expect([drowned, ...others].map(call)).toEqual(Array(3).fill('fa.ems.called'));
  play('person 7,0');
  const last = people()[people().length - 1];
  expect(call(last)).toBe('fa.ems.busy');
  const seen = new Set<string>();
  until(() => seen.add(crew()?.phase).has('leave'), 20);
  expect([...seen]).toEqual([undefined, 'approach', 'leave']);
  expect(screen()).toContain("EMS: Can't reach the patient.");
  expect(call(last)).toBe('fa.ems.called');
  expect(game.creatures).toContain(drowned);
});

test('no crew appears behind the locked door beside which somebody lies', () => {
  play('player 9,-6; person 13.5,-11.2; wait 0.2');
  const [h] = people();
  h.setState('fallen');
  h.getupWait = 99;
  play('wait 1');
  const at = new Vector3();
  for (let n = 0; n < 300; n++) {
    expect(spawnPoint(h, at)).toBe(true);
    expect(at.x > 11.5 && at.z < -12.5).toBe(false);
  }
});

test('nobody kneels behind the locked door against which somebody lies', () => {
  play('player 9,-6; person 14.1,-12,90; wait 0.2');
  const [h] = people();
  h.setState('fallen');
  play('wait 1.5');
  const at = chestOf(h, new Vector3());
  const behind = at.clone().setZ(at.z - 0.6);
  expect(freeSpot(h, at, behind, behind).z).toBeGreaterThan(-12.4);
});

test('whoever sits in the office chair is reached between desk and wall', () => {
  const seat = game.world.seats.find(({ x, z }) => x > 14 && z > 14)!;
  play('player 12,11');
  const h = game.spawn(seat.x, seat.z, Math.atan2(seat.fx, seat.fz));
  h.sitAt(seat);
  play('wait 0.5');
  h.phys.kill('brain');
  play('wait 2');
  expect(visit(scene, h)).toMatchObject({ end: 'carried off', crowded: false });
});

test("nobody sets out to who lies on a bus's roof, where no hands reach", () => {
  play('player 0,-4,180; car bus 0,-14,90');
  const [{ pos, spec }] = game.cars;
  const h = game.spawn(0, -14, 0, pos.y + spec.y1 + 0.3);
  h.phys.kill('brain');
  play('wait 2');
  call(h);
  play('wait 2');
  expect([firstAid.teams.length, screen().includes("Can't reach the patient")]).toEqual([0, true]);
});

test('who has climbed out of the pool wounded is treated where nobody falls back in', () => {
  play('player 0,3,0; swimmer -4.6,7.7; swimmer -3.7,11.3; swimmer -7.3,11.3; wait 0.7');
  const swimmers = people();
  for (const { phys } of swimmers) phys.addBleed('organ', 'a.liver', 1.6, true, null, 0.6);
  until(
    () => swimmers.every(({ pelvis, inWater }) => !inWater && !game.world.inHole(pelvis.x, pelvis.z)),
    30,
  );
  for (const h of swimmers) call(h);
  let wet = 0;
  until(() => {
    wet += swimmers.filter(({ inWater }) => inWater).length;
    return firstAid.teams.length > 0 && firstAid.teams.every(({ phase }) => phase === 'leave');
  }, 90);
  expect([wet, swimmers.every(({ phys }) => phys.bleedRate < 0.25)]).toEqual([0, true]);
});

test('a bitten medic whose crew gave up is not taken away before the bear has eaten', () => {
  play('player 0,-14; person 0,-3; wait 0.5');
  const [h] = people();
  h.setState('fallen');
  call(h);
  until(() => crew()?.phase === 'assess', 20);
  const [{ h: medic }] = crew().medics;
  abortTeam(firstAid, crew());
  play('wait 11');
  const { x, z } = medic.pelvis;
  play(`animal large ${x + 2.5},${z}; fierce`);
  const bear = game.creatures.find(isAnimal)!;
  until(() => bear.hunt.victim === medic && bear.hunt.holdT > 2, 20);
  medic.phys.kill('brain');
  until(() => bear.state === 'eat', 20);
  play('wait 5');
  expect([bear.brain.eatOn === medic, game.creatures.includes(medic)]).toEqual([true, true]);
});

test('an animal that drags itself along lies still for the crew', () => {
  play('player 0,-9; animal large 0,-3; wait 0.3');
  const [a] = game.creatures;
  for (const leg of [0, 1]) a.sever(leg, null);
  until(() => a.state === 'drag', 10);
  call(a);
  until(() => crew()?.phase === 'treat', 20);
  const at = new Vector3().fromArray(a.rag.x);
  play('wait 5');
  expect([a.state, at.distanceTo(new Vector3().fromArray(a.rag.x)) < 1]).toEqual(['fallen', true]);
});

test('an animal on its legs waits while it is treated', () => {
  play('player 0,-9; animal small 0,-3; wait 0.3');
  const [a] = game.creatures;
  a.phys.addBleed('organ', 'a.liver', 1, true, null, 0.6);
  call(a);
  until(() => crew()?.phase === 'assess', 20);
  const at = new Vector3().fromArray(a.rag.x);
  play('wait 8');
  expect(at.distanceTo(new Vector3().fromArray(a.rag.x))).toBeLessThan(0.5);
});

test.each([
  { where: 'on the rails', z: 36, goesOn: false },
  { where: 'beside them', z: 33, goesOn: true },
])('a train comes while a crew is at work $where: nobody is struck', ({ z, goesOn }) => {
  play(`player 0,26; person 0,${z}; wait 0.2`);
  const [h] = people();
  h.phys.kill('brain');
  play('wait 2');
  call(h);
  until(() => crew()?.medics.every(({ job }) => job.at), 20);
  const { medics } = crew();
  play('start train');
  let works = true;
  until(() => {
    works &&= medics.some(({ job }) => job.at);
    return !game.train?.running;
  }, 10);
  expect([works, medics.flatMap((medic) => medic.h.dmgLog), firstAid.teams.length]).toEqual([goesOn, [], 1]);
});

test('who lies beside a burning car is treated once the fire is out', () => {
  play('car sedan -20,20,0; player -11,20; person -18.4,20,40 woman; wait 0.2');
  const car = carAt(-20, 20);
  const [h] = people();
  h.setState('fallen');
  h.getupWait = 99;
  play('wait 1');
  startBurn(car, 0.6);
  call(h);
  expect(until(() => crew()?.phase === 'assess', 40)).toBe(true);
  expect([car.burn, h.pelvis.distanceTo(car.pos) < 3]).toEqual([null, true]);
});

test('who hangs by the neck is taken down, breathes again, and only then is stable', () => {
  play('player 0,-9; person 0,-3; wait 0.2');
  const [h] = people();
  const hook = { k: 'world' as const, p: new Vector3(0, 3.4, -3), n: new Vector3(0, -1, 0) };
  game.ropes.add(bodyEnd(h, h.def.NECK), hook, 1.2);
  play('wait 8');
  expect(h.phys.apneaT).toBeGreaterThan(5);
  call(h);
  expect(until(() => screen().includes('Patient stabilized'), 40)).toBe(true);
  expect([game.ropes.list.length, h.phys.apneaT, h.phys.dead]).toEqual([0, 0, false]);
});

test('a heart that stands still: shocks again and again, a drip that fills, adrenaline after half a minute', () => {
  play('player 0,-9; person 0,-3; wait 0.2');
  const [{ phys }] = people();
  phys.cardiacArrest = true;
  phys.blood = 0.7 * phys.volume;
  const shock = vi.spyOn(phys, 'shock').mockReturnValue(false);
  call(people()[0]);
  until(() => crew()?.did.has('iv'), 40);
  const { blood } = phys;
  let doses = 0;
  until(() => {
    phys._cprAcc = phys.brainDamage = 0; // no better, and no worse
    if (phys.epi > 0.5) doses++;
    return shock.mock.calls.length > 1 && doses > 0;
  }, 60);
  expect(shock.mock.calls.length).toBeGreaterThan(1);
  expect(doses).toBeGreaterThan(0);
  expect(phys.blood - blood).toBeGreaterThan(100);
});

test('a medic who turns ends the work of both, and nobody takes him away', () => {
  play('player 0,-9; person 0,-3; wait 0.2');
  const [h] = people();
  h.setState('fallen');
  h.phys.addBleed('organ', 'a.liver', 1, true, null, 0.6);
  call(h);
  until(() => crew()?.phase === 'treat', 20);
  const [turns, mate] = crew().medics.map((medic) => medic.h);
  infect(turns, true);
  play('wait 8');
  expect(firstAid.teams).toEqual([]);
  expect(mate.state).not.toBe('calm');
  play('wait 13');
  expect(game.creatures).toContain(turns);
});

test('a medic led by chip lets go of the patient, and stays when his crew has gone', () => {
  play('player 0,-9; person 0,-3; wait 0.2');
  const [h] = people();
  h.setState('fallen');
  h.phys.addBleed('organ', 'a.liver', 1, true, null, 0.6);
  call(h);
  until(() => crew()?.phase === 'treat', 20);
  const { h: led, job } = crew().medics[1];
  led.possessed = game.chip.pin;
  play('wait 1');
  expect(job.at).toBe(false);
  until(() => firstAid.teams.length === 0, 120);
  expect(firstAid.teams).toEqual([]);
  expect(game.creatures).toContain(led);
});

test('people run from a burning car; whoever comes for it stays, and, shot on the way back, can be helped', () => {
  // Far from the crates: who runs against one may fall, and then the crew gives up
  play('car sedan -36,28,0; player -36,17; person -33.5,28; person -38.8,29; person -36,33; wait 0.5');
  const car = carAt(-36, 28);
  const near = people();
  startBurn(car, 0.6);
  until(() => near.every((h) => h.pelvis.distanceTo(car.pos) > 8), 15);
  for (const h of near) expect(h.pelvis.distanceTo(car.pos)).toBeGreaterThan(8);
  ext.callCrew(car);
  until(() => ext.crews[0]?.phase === 'leave', 60);
  expect(screen()).toContain('Fire is out.');
  const [first, second] = ext.crews[0].members.map((member) => member.h);
  play('wait 1');
  first.setState('fallen');
  first.lastHitT = first.time;
  first.phys.addBleed('organ', 'a.liver', 3, true, null, 0.6);
  play('wait 0.2');
  expect([first.medic, second.medic !== null]).toEqual([null, true]);
  expect(call(first)).toBe('fa.ems.called');
  play('wait 20');
  expect(game.creatures).toContain(first);
  expect(game.creatures).not.toContain(second);
});

test('by chip into a car: F opens the door and sits down, F again gets out; "Go to" ends the view', () => {
  play('car sedan 0,2,0; player 0,-9; person 2.2,2; wait 0.3; chip; wait 0.3; key KeyV; wait 0.5');
  const [h] = people();
  play('key KeyF; wait 3');
  expect([h.ride?.car, h.ride?.sl.driver]).toEqual([carAt(0, 2), undefined]);
  play('key KeyF; wait 3');
  expect(h.ride).toBeNull();
  expect(game.chip.viewing).toBe(true);
  play('menu pause');
  press('Scene Settings');
  press('Go to: Fall test stairs');
  play('wait 0.3');
  expect(game.chip.viewing).toBe(false);
  expect(game.camera.position.x).toBeGreaterThan(25);
});

test('a bear and one of the turned leave who sits in a shut car alone, until they get out', () => {
  play('car sedan 0,2,0; player 0,-9; person 3,2; board 1; animal large 5,4; fierce; person -4,2; infect');
  const [sits] = people();
  play('wait 13');
  const car = carAt(0, 2);
  expect([sits.ride?.car, sits.wounds.length]).toEqual([car, 0]);
  car.forceOut(sits, car.doorSt[0]);
  expect(until(() => sits.wounds.length > 0, 25)).toBe(true);
});

test('a small fierce animal pounces by itself; a horse-sized one stands on when its prey is dead, and eats', () => {
  play('player 0,-9; person 0,0; animal small 4,0; fierce');
  const small = game.creatures.find(isAnimal);
  expect(until(() => small?.state === 'maul', 15)).toBe(true);
  game.clearHumans();
  play('person 0,0; animal large 5,0; fierce');
  const [prey] = people();
  const large = game.creatures.find(isAnimal);
  until(() => large?.state === 'maul', 15);
  play('wait 2');
  prey.phys.kill('trauma');
  const seen = new Set<string>();
  until(() => seen.add(large?.state ?? '').has('eat'), 15);
  expect([...seen]).toEqual(['maul', 'hunt', 'eat']);
  const bites = prey.wounds.length;
  play('wait 4');
  expect(prey.wounds.length).toBeGreaterThan(bites + 1);
});

test('a shot draws the turned; one that eats lets go for somebody who lives', () => {
  play('player 0,-9; person 0,4; infect; wait 10');
  const [turned] = people();
  const far = () => turned.pelvis.distanceTo(new Vector3(0, 0, -9));
  const before = far();
  play('tool pistol; click; wait 6');
  expect(far()).toBeLessThan(before - 5);
  const { x, z } = turned.pelvis;
  play(`person ${x + 1},${z + 3}`);
  const corpse = people()[1];
  corpse.phys.kill('trauma');
  expect(until(() => turned.zombie?.victim === corpse, 25)).toBe(true);
  play('wait 2');
  play(`person ${x + 6},${z + 3}`);
  expect(until(() => turned.zombie?.victim !== corpse, 3)).toBe(true);
});

test('a severed arm is packed without whoever is roped to it', () => {
  play('player 0,-9; person 0,-3; person 2,-3; wait 0.2');
  const [hurt, tied] = people();
  hurt.sever(
    hurt.def.LONG_BONES.findIndex(({ id }) => id.startsWith('hum')),
    null,
  );
  hurt.setState('fallen');
  play('wait 1.5');
  const [, hand] = hurt.def.HANDS.find(([, end]) => hurt.rag.detached[end]) ?? [0, 0];
  game.ropes.add(bodyEnd(hurt, hand), bodyEnd(tied, tied.def.CHEST), 2.5);
  call(hurt);
  let fastest = 0;
  const speed = new Vector3();
  until(() => {
    fastest = Math.max(fastest, tied.rag.comVel(speed).length());
    return hurt.sharkEaten?.[hand] === 1;
  }, 40);
  play('wait 1');
  expect(hurt.sharkEaten?.[hand]).toBe(1);
  expect(Math.max(fastest, tied.rag.comVel(speed).length())).toBeLessThan(6);
});
