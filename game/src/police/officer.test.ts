/*
 * Plays short scenes in a trial world and checks what an officer ends up doing with a suspect.
 * Most scenes start from one setup that puts a person at the origin and an officer behind him,
 * then step the world while the officer's changes of task are noted. Assertions look at the
 * suspect's state, his restraint and that list of tasks. Time matters: effects show only after
 * enough seconds have been played, so some tests poll in small steps until a state appears.
 */
import { expect, test, vi } from 'vitest';
import type { Human } from '../body/human/human';
import { addMind, standPlayer } from '../body/mind/trial';
import type { TrialBox } from '../body/ragdoll/trial';
import { LONG } from '../body/skeleton/particles';
import { addWreck } from '../cars/escape/trial';
import { addCar } from '../cars/trial';
import { PlayerTarget } from '../scenarios/player-target';
import { equip } from '../weapons/carried/equip';
import { ASTATS } from '../weapons/carried/record';
import { holdsBody } from '../weapons/taser/cartridge';
import { isDown } from './suspects';
import { addOfficer, arrestTrial } from './trial';

/** An officer `far` m behind somebody who walks on at so many m/s. */
function chase(far: number, speed = 0, boxes: readonly TrialBox[] = []) {
  const trial = arrestTrial(boxes);
  const { game, play } = trial;
  standPlayer(game, 6, -4, { x: 0, z: 0 });
  const { h } = addMind(game);
  h.script = () => {
    h.want.set(0, 0, speed);
    return true;
  };
  play(0.1);
  const officer = addOfficer(game, { z: -far });
  const tasks: string[] = [];
  // Adds a task only when it differs from the last one, so `tasks` is the order of duties and not
  // a list of frames. Time passed through `play` directly is not recorded.
  const watch = (seconds: number) =>
    play(seconds, () => {
      const task = officer.cop?.task ?? '';
      if (tasks.at(-1) !== task) tasks.push(task);
    });
  return { ...trial, h, officer, tasks, watch };
}

test('whoever swings a bat is shot, who only stands there is not', () => {
  const { game, h, watch } = chase(5);
  const before = ASTATS.shots;
  watch(2);
  expect(ASTATS.shots).toBe(before);
  game.taser.clear();
  equip(h, 'bat');
  // On his feet again: `isLethal` passes over anybody who is down, bat or not, and the first two
  // seconds may have felled him.
  h.setState('alert');
  h.tz = null;
  watch(3);
  expect(ASTATS.shots).toBeGreaterThan(before);
});

test('a runner is tased, covered for 7 s, and cuffed', () => {
  const { h, officer, tasks, watch } = chase(5, 2.5);
  watch(5);
  expect([h.state, officer.cop?.task, officer.cop?.carts]).toEqual(['fallen', 'cover', 1]);
  h.setState('getup');
  watch(0.5); // of more current
  expect(h.state).toBe('fallen');
  watch(14);
  // It ends in idle because `isThere` drops whoever is cuffed, which leaves `decide` nobody but
  // `standBy`.
  expect([h._restraint, tasks]).toEqual(['cuffs', ['taser', 'cover', 'secure', 'idle']]);
});

test('without cartridges he runs him down', () => {
  const { h, officer, watch } = chase(3, 1);
  Object.assign(officer.cop ?? {}, { carts: 0 });
  watch(4);
  expect([h.state, officer.cop?.task]).toEqual(['fallen', 'secure']);
});

test('current that nobody falls from changes no duty', () => {
  const { game, h, tasks, watch } = chase(4);
  vi.spyOn(game.taser, 'npcZap').mockImplementation((_, dt) => {
    h.taze(dt, 0.32, null, null);
    return h;
  });
  watch(5);
  // Down and yet still a taser job: `kindOf` asks `lies`, not `isDown`, so somebody stunned but
  // not lying stays a runner.
  expect([isDown(h), tasks]).toEqual([true, ['taser']]);
});

test('who crawls away from an officer is held down, told so, and cuffed', () => {
  const { game, h, watch } = chase(14);
  const said = vi.fn();
  game.scenario = { begin() {}, update() {}, say: (_, what) => said(what) };
  h.script = undefined;
  for (const bone of [LONG.FEMUR_L, LONG.FEMUR_R]) h.rag.fracture(bone, 0.5);
  Object.assign(h.brain, { knowsThreat: true, fear: 1 });
  h.brain.threat.set(0, 1.5, -6);
  h.setState('fallen');
  // Stops within a tenth of a second of the first crawl, or gives up after 6 s and lets the next
  // line fail.
  for (let t = 0; t < 6 && h.state !== 'crawl'; t += 0.1) watch(0.1);
  expect(h.state).toBe('crawl');
  watch(12);
  expect(h._restraint).toBe('cuffs');
  expect(said).toHaveBeenCalledWith('staydown');
});

test('one cuffs, the other stands by with the muzzle low', () => {
  const { game, h, officer, watch } = chase(2);
  const other = addOfficer(game, { x: 2, z: -2 });
  equip(h, 'glock');
  h.setState('fallen');
  h.getupWait = 60;
  watch(1.5);
  // `isTaken` hides the suspect from the second officer while the first one has the secure task,
  // so he falls through to `standBy`.
  expect([officer.cop?.task, other.cop?.task]).toEqual(['secure', 'idle']);
  expect(other.loco.aimPt.y).toBeLessThan(0.3);
  for (let t = 0; t < 5 && h.wpn; t += 0.1) watch(0.1);
  expect([h.wpn, h.cuffed]).toEqual([null, undefined]); // the weapon first
  watch(8);
  expect([h._restraint, other.cop?.task]).toEqual(['cuffs', 'idle']);
});

test('of two who lie equally near he cuffs one after the other', () => {
  const { game, play } = arrestTrial();
  standPlayer(game, 6, -4, { x: 0, z: 0 });
  // They lie about 0.9 m apart, so neither can be more than 0.9 m nearer than the other. `lead`
  // asks for more than 1 m before the officer changes his target, so he finishes one first.
  const people = [-0.45, 0.45].map((x) => addMind(game, { x, heading: 0.8 }).h);
  for (const h of people) {
    h.setState('fallen');
    h.getupWait = 60;
  }
  play(1);
  addOfficer(game, { z: -4 });
  play(13);
  expect(people.map(({ _restraint }) => _restraint)).toEqual(['cuffs', 'cuffs']);
});

test.each(['an officer who falls', 'an officer who is gone'])('%s lets go of who stands there', (who) => {
  const { h, officer, watch } = chase(2);
  h.setState('surrender');
  watch(2);
  // The very same vector object, not an equal one: `isHeld` and `isInHands` compare by identity.
  expect(h.cuffing).toBe(officer.loco.root);
  lose(officer, who);
  // The officer no longer runs `copTick`, which would clear this. His `onDutyT` goes stale after
  // 0.2 s, or he is missing from `creatures`, and then `isHeld` turns false.
  watch(0.5);
  expect(h.cuffing).toBeNull();
});

/**
 * `how` is the test's title, so its wording picks the branch: an ending of "gone" removes him from
 * the list, anything else kills him.
 */
const lose = (officer: Human, how: string) => {
  const { creatures } = officer.game;
  if (how.endsWith('gone')) creatures.splice(creatures.indexOf(officer), 1);
  else officer.phys.kill('brain');
};

test.each(['an officer who falls', 'an officer who is gone'])('%s lets go of whom he pulls out', (who) => {
  const { game, h, officer, watch } = chase(3);
  const car = addCar(game, 'sedan');
  h.sitInCar(car, car.seats[0]);
  h.stayPut = h.noFlee = true;
  for (let t = 0; t < 10 && !h.extractPull; t += 0.2) watch(0.2);
  expect(h.extractPull).toBeTruthy();
  lose(officer, who);
  watch(0.5);
  expect(h.extractPull).toBeNull();
});

/**
 * Leaves no room to work at the driver's own door, so `clearDoor` has to choose another with a
 * handle.
 */
const wall: TrialBox = [1.55, 1.25, 0, 0.2, 2.5, 6];

test.each<{
  who: string;
  kind?: 'sedan' | 'moto';
  jammed?: true;
  dead?: true;
  lies?: 'left';
  boxes?: TrialBox[];
}>([
  { who: 'a driver' },
  { who: 'a dead driver behind jammed doors', jammed: true, dead: true },
  { who: 'a driver whose door stands against a wall', boxes: [wall] },
  { who: 'somebody on a motorbike', kind: 'moto' },
  { who: 'a dead driver in a car on its left side', dead: true, lies: 'left' },
])('$who is pulled out and cuffed', ({ kind = 'sedan', jammed, dead, lies, boxes }) => {
  const { game, h, watch } = chase(5, 0, boxes);
  const car = lies ? addWreck(game, 'sedan', lies) : addCar(game, kind);
  const told: Human[] = [];
  game.scenario = { begin() {}, update() {}, onExtracted: (who, by) => told.push(who, by) };
  h.sitInCar(car, car.seats[kind === 'moto' ? 1 : 0]);
  h.stayPut = h.noFlee = true;
  if (dead) h.phys.kill('brain');
  // With every door jammed `otherDoor` finds none. He tries at 0, 0.6 and 1.2 s, and after the
  // third try `isOpen` lets him reach in regardless.
  if (jammed) for (const door of car.doorSt) door.jam = true;
  watch(25);
  expect([h.ride ?? null, h.inCab ?? null, h._restraint]).toEqual([null, null, 'cuffs']);
  // Equality of the whole list also proves that `onExtracted` came just once, with the suspect
  // first and the officer second.
  expect(told).toEqual([h, game.creatures.find(({ team }) => team === 'police')]);
});

test.each([
  { x: 1.1, heading: 5.2 },
  { x: 1.25, heading: 2.6 },
])('a corpse close to a car is cuffed by an officer from its other side: $x', ({ x, heading }) => {
  const { game, play } = arrestTrial();
  standPlayer(game, 6, -4, { x: 0, z: 0 });
  addCar(game, 'sedan');
  const { h } = addMind(game, { x, z: -0.5, heading });
  h.phys.kill('brain');
  play(1.5);
  addOfficer(game, { x: -4 });
  play(11);
  expect(h._restraint).toBe('cuffs');
});

test('nobody is tased through the player', () => {
  const { game, h, officer, watch } = chase(5);
  const target = new PlayerTarget(game);
  // On the straight line from the officer at z -5 to the suspect at 0, so he must keep both
  // cartridges until he has a clear line.
  target.a.set(0, 0, -2);
  target.active = true;
  game.playerTarget = target;
  watch(1.3);
  expect(officer.cop?.carts).toBe(2);
  expect(game.taser.groups.some(holdsBody)).toBe(false);
  watch(3); // he steps aside
  expect([officer.cop?.carts, h.state]).toEqual([1, 'fallen']);
  expect(officer.loco.root.x).toBeLessThan(-0.8);
});

test('whoever hides behind a wall is found, however near', () => {
  const { h, watch } = chase(2.5, 0, [[0, 1.25, -1.2, 4, 2.5, 0.2]]);
  watch(5);
  expect(h.state).toBe('fallen');
});
