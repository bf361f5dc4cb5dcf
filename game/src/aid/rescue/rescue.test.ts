/*
 * Plays whole rescues in a small simulated world and checks which steps the crew took, how they
 * ended and how roughly the body was handled. `wreck` builds the scene, with the casualty seated
 * and the crew just started; `rescued` then runs it and samples the team until a final phase or 60
 * s. Tests that interfere halfway advance the same scene themselves, with `frame` as the callback
 * of `live`. They share one `game`, whose `onSubstep` hook gets wrapped, so a wrapper must call
 * the one it replaces.
 */
import { Scene } from 'three';
import { expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { addMind, live } from '../../body/mind/trial';
import type { Car } from '../../cars/car';
import { runaway } from '../../cars/fire/battery';
import { startBurn } from '../../cars/fire/ignition';
import { addCar, roadHub } from '../../cars/trial';
import { Doors } from '../../doors/doors';
import { Shards } from '../../fx/splinters';
import type { Game } from '../../game';
import type { VehicleKind } from '../../world/course';
import type { Phase } from '../crew/records';
import { startTeam } from '../crew/team';
import { Extinguishers } from '../fire/extinguishers';
import { FirstAid } from '../first-aid';
import type { ExtractionStep } from './records';

/** Whatever the body makes of it. */
const hold = ({ phys }: Human, of: 'conscious' | 'spo2', value: number) =>
  Object.defineProperty(phys, of, { get: () => value, set() {} });

/** Somebody unconscious in a car, and a crew on its way there. */
function wreck(kind: VehicleKind, seat: number, prepare?: (car: Car, h: Human) => void) {
  const game = roadHub([]);
  Object.assign(game, { vm: { scene: new Scene() }, explode: vi.fn() });
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
  };
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  const aid = new FirstAid(game);
  game.firstAid = aid;
  game.ext = new Extinguishers(game);
  const car = addCar(game, kind);
  if (car.fuel) car.fuel.L = 1; // too little to burst
  const { h } = addMind(game, { x: 20 });
  h.sitInCar(car, car.seats[seat]);
  // The empty setter swallows whatever the simulation writes, so the casualty cannot wake up
  // midway; with a getter alone, such a write would throw.
  hold(h, 'conscious', 0.1);
  live(game, 0.5);
  // After seating, before the crew: the plan fixes its door, its exit and `lies` when it is made,
  // so a car overturned or jammed later would not change them.
  prepare?.(car, h);
  startTeam(aid, h);
  return { game, aid, car, h };
}

function frame({ firstAid, ext, fire, creatures }: Game): void {
  firstAid.step(1 / 60);
  ext.step(1 / 60);
  fire.update(1 / 60, creatures);
}

/** Runs until the casualty is treated or the crew leaves. */
function rescued({ game, aid, h }: ReturnType<typeof wreck>) {
  const steps: ExtractionStep[] = [];
  const phases: Phase[] = [];
  let out = 0; // s
  let fastest = 0; // m/s, of the hips
  let was: number[] = [];
  const substep = game.onSubstep;
  game.onSubstep = (s) => {
    substep?.(s);
    // A copy is needed, as `subarray` is a view of the live positions: kept as it is, `was` would
    // move along and the speed would come out as 0.
    const now = [...h.rag.x.subarray(0, 3)];
    if (was.length) fastest = Math.max(fastest, Math.hypot(...now.map((v, k) => v - was[k])) / s);
    was = now;
  };
  for (let t = 0; t < 60 && phases.at(-1) !== 'assess' && phases.at(-1) !== 'leave'; t += 0.25) {
    live(game, 0.25, () => frame(game));
    const [team] = aid.teams;
    if (!team) break;
    // A finished plan keeps its last step, hence the check of `done`. Repeats in a row are folded,
    // but a step that is returned to counts again. Samples are 0.25 s apart, so a shorter step can
    // be missed.
    if (team.ext && !team.ext.done && steps.at(-1) !== team.ext.step) steps.push(team.ext.step);
    if (phases.at(-1) !== team.phase) phases.push(team.phase);
    // 0 also stands for "not out yet", so a bound on `out` means something only together with the
    // expected phase.
    if (!out && !h.ride && !h.inCab) out = t;
  }
  return { steps, phase: phases.at(-1), out, fastest };
}

/** m, from hips to hips. */
const apart = (a: Human, b: Human) => a.pelvis.clone().distanceTo(b.pelvis);

const jammed = (car: Car) => {
  for (const st of car.doorSt) st.jam = true;
};

// A motorbike has no doors, so its way has no 'access'. The bus stands upright, which sends it
// through `atBus` instead of `atCar`.
test.each([
  { what: 'by the door', kind: 'sedan', seat: 0, way: ['goto', 'access', 'pull'] },
  { what: 'under a gull wing', kind: 'ev', seat: 3, way: ['goto', 'access', 'pull'] },
  { what: 'down from a motorbike', kind: 'moto', seat: 1, way: ['goto', 'pull'] },
  { what: 'out of a bus', kind: 'bus', seat: 6, way: ['goto', 'door', 'enter', 'grab', 'drag'] },
] as const)('who is unconscious is brought out $what, and gently', ({ kind, seat, way }) => {
  const scene = wreck(kind, seat);
  const { steps, phase, out, fastest } = rescued(scene);
  expect([steps, phase]).toEqual([way, 'assess']);
  expect(out).toBeLessThan(15);
  expect(fastest).toBeLessThan(5);
  expect(scene.h.state).toBe('unconscious');
  expect(scene.car.aboard).toHaveLength(0);
});

// On its side, a sedan's doors face ground and sky: their normal rises by about 1, over the 0.5 of
// `WALL`, and a window is chosen. On its roof the normal is level again, about 0, and a door will
// do. A bus that lies gets no door in either case.
test.each([
  { kind: 'sedan', on: 'side', roll: Math.PI / 2, height: 0.95, breaks: true },
  { kind: 'sedan', on: 'roof', roll: Math.PI, height: 1.5, breaks: false },
  { kind: 'bus', on: 'side', roll: Math.PI / 2, height: 0.95, breaks: true },
] as const)(
  'out of a $kind on its $on; a window is broken for it: $breaks',
  ({ kind, roll, height, breaks }) => {
    const scene = wreck(kind, 0, (car) => {
      car.pos.y += height;
      car.roll = roll;
      car._tumbleInit();
      live(car.game, 2);
    });
    const { steps, phase, out, fastest } = rescued(scene);
    expect([steps.includes('punch'), phase]).toEqual([breaks, 'assess']);
    // The clock starts with the crew, so 35 s stays below the 40 s of `LONGEST`, after which
    // `extract` calls `forceOut` and the test would prove nothing.
    expect(out).toBeLessThan(35); // later, they are put outside at once
    expect(fastest).toBeLessThan(8);
  },
);

test.each([
  { on: 'left', roll: -Math.PI / 2, seat: 24 },
  { on: 'right', roll: Math.PI / 2, seat: 12 },
])('deep in a bus on its $on side nobody moves without a hand on them', ({ roll, seat }) => {
  const scene = wreck('bus', seat, (car) => {
    car.pos.y += 0.95;
    car.roll = roll;
    car._tumbleInit();
    live(car.game, 3);
  });
  const { h, aid, game } = scene;
  const start = h.pelvis.clone();
  let farthest = 0; // m from the nearest medic, once the body is on its way
  const substep = game.onSubstep;
  game.onSubstep = (s) => {
    substep?.(s);
    const medics = aid.teams[0]?.medics ?? [];
    // Before the body has moved 1 m, the crew may still be on its way. Without medics,
    // `Math.min()` of nothing is Infinity and would spoil the maximum for good.
    if (h.pelvis.distanceTo(start) < 1 || medics.length === 0) return;
    farthest = Math.max(farthest, Math.min(...medics.map((m) => apart(m.h, h))));
  };
  const { steps, phase, out, fastest } = rescued(scene);
  // Just the last four: how they get to the opening is left open here.
  expect([steps.slice(-4), phase]).toEqual([['enter', 'grab', 'drag', 'pull'], 'assess']);
  expect(out).toBeLessThan(25);
  expect(fastest).toBeLessThan(8);
  expect(farthest).toBeLessThan(1.6);
});

test('the one who is deep in a wreck walks out of it when the casualty gets out by another way', () => {
  const scene = wreck('bus', 24, (car) => {
    car.pos.y += 0.95;
    car.roll = -Math.PI / 2;
    car._tumbleInit();
    live(car.game, 3);
  });
  const { h, aid, game, car } = scene;
  const isIn = () => aid.teams[0].ext?.step === 'drag';
  for (let t = 0; t < 15 && !isIn(); t += 0.25) live(game, 0.25, () => frame(game));
  expect(isIn()).toBe(true);
  const [{ h: medic }] = aid.teams[0].medics;
  // From now on `carOf` no longer gives this car, so `extract` turns to `walksOut`, which holds
  // back the treatment while the medic is on the way out.
  car.forceOut(h, car.doorSt[0]);
  expect(rescued(scene).phase).toBe('assess');
  live(game, 2, () => frame(game));
  expect(medic.phys.pain).toBeLessThan(0.5); // a stubbed toe at most
  expect(apart(medic, h)).toBeLessThan(1.5);
});

test.each([
  { what: 'whose blood lacks oxygen', spo2: 70, luck: 0.9, by: 'punch' },
  { what: 'who can wait', spo2: 98, luck: 0.9, by: 'spreader' },
])('a jammed door: $what is out within 40 s with the $by', ({ spo2, luck, by }) => {
  const scene = wreck('sedan', 0, (car, h) => {
    // All doors, because `chooseDoor` prefers one that is not jammed.
    jammed(car);
    hold(h, 'spo2', spo2);
  });
  const random = vi.spyOn(Math, 'random');
  const { game, aid, car } = scene;
  live(game, 1, () => frame(game));
  // Frame by frame, so that the fixed luck below starts as soon as 'goto' is over.
  for (let t = 0; t < 10 && aid.teams[0].ext?.step === 'goto'; t += 1 / 60)
    live(game, 1 / 60, () => frame(game));
  // Until here the spy passes calls on to the real `Math.random`. The luck is fixed for 0.1 s
  // only, and the step is read right after it.
  random.mockReturnValue(luck);
  live(game, 0.1, () => frame(game));
  random.mockRestore();
  expect(aid.teams[0].ext?.step).toBe(by);
  const { phase, fastest } = rescued(scene);
  expect(phase).toBe('assess');
  expect(fastest).toBeLessThan(15);
  // Both lines check both ways: with the spreader the door must come off and the glass stay, with
  // the punch the reverse.
  expect(car.doorSt[0].off !== null).toBe(by === 'spreader');
  expect(car.glassLeft(car.doorSt[0].d.win[0]) < 0.3).toBe(by === 'punch');
});

test.each([
  {
    what: 'is let go of by an attacked crew',
    happens: ({ aid }: ReturnType<typeof wreck>) => {
      const [{ h }] = aid.teams[0].medics;
      h.lastHitT = h.time;
    },
  },
  {
    what: 'was in a car that is put elsewhere',
    happens: ({ car }: ReturnType<typeof wreck>) => {
      car.home.x += 25;
      car.respawn();
    },
  },
])('who hangs out of the door and $what sinks to the ground there', ({ happens }) => {
  const scene = wreck('sedan', 0);
  const { game, aid, h } = scene;
  const [{ ext }] = aid.teams;
  // `ext` was taken once, before the loop, and is the plan that the crew goes on changing. It
  // stops past the middle of the way out, when the body hangs in the doorway.
  for (let t = 0; t < 20 && !(ext?.mv && ext.mv.t > 0.5 * ext.mv.T); t += 0.1) {
    live(game, 0.1, () => frame(game));
  }
  const hung = h.pelvis.clone();
  happens(scene);
  live(game, 7, () => frame(game));
  expect(h.inCab).toBeNull();
  expect(h.pelvis.y).toBeLessThan(0.25);
  expect(h.pelvis.distanceTo(hung)).toBeLessThan(0.6);
});

test('who is dragged along the aisle when the crew is attacked finds the way out of the bus later', () => {
  const scene = wreck('bus', 6);
  const { game, aid, car, h } = scene;
  for (let t = 0; t < 40 && aid.teams[0].ext?.step !== 'drag'; t += 0.25) {
    live(game, 0.25, () => frame(game));
  }
  // While dragged, the casualty is in the cab but no passenger. `extEnd` boards whoever is still
  // inside, which sets `onBus`.
  expect([h.inCab, h.onBus]).toEqual([car, null]);
  const [{ h: medic }] = aid.teams[0].medics;
  medic.lastHitT = medic.time;
  live(game, 0.1, () => frame(game));
  expect([aid.teams.length, h.onBus]).toEqual([0, car]);
});

test('a burning car is put out first', () => {
  const scene = wreck('sedan', 0, (car) => startBurn(car, 0.5));
  const { steps, phase } = rescued(scene);
  // 'goto' comes after 'fire' because `extract` notes the interrupted step in `prev` and
  // `fightFire` returns to it.
  expect([steps, phase]).toEqual([['fire', 'goto', 'access', 'pull'], 'assess']);
  for (const { h } of scene.aid.teams[0].medics) expect(h.burning).toBe(0);
});

test('nobody steps up to a battery that burns on', () => {
  const scene = wreck('ev', 0, (car) => {
    runaway(car);
    live(car.game, 6);
  });
  const { steps, phase } = rescued(scene);
  // The crew gives up after 25 s of `FIGHTS`, well within the 60 s of `rescued`, and the casualty
  // stays seated.
  expect([steps[0], phase]).toEqual(['fire', 'leave']);
  expect(scene.h.ride?.car).toBe(scene.car);
  for (const { h } of scene.aid.teams[0].medics) expect(h.burning).toBe(0);
});
