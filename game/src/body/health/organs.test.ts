/*
 * Checks the reactions to organ hits mostly on a bare stand-up figure with a real Physiology and
 * mocked effects. The organ code is stepped alone there, so physiology values stay as a test sets
 * them, apart from what the organ code itself adds. Raised goals are not reset between steps
 * either, as no mind or gait runs. One test plays a full game instead, because balance needs the
 * real body.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import type { Wound } from '../creature/wounds';
import type { Human } from '../human/human';
import { addPerson, play, testHub } from '../human/test-hub';
import { OrganReact } from './organs';
import { Physiology } from './physiology';

// Math.random is mocked in several tests and must not stay fixed for the next one.
afterEach(() => {
  vi.restoreAllMocks();
});

/** Somebody who stands there, as far as organ reactions look. */
function standing() {
  // Upright, at rest and with free hands, so that neither guarding a wound nor resting on the
  // knees is ruled out.
  const loco = {
    mode: 'stand',
    vel: new Vector3(),
    leanF: 0,
    crouch: 0,
    stagger: 0,
    handsOnKnees: 0,
    kneesS: 0,
    armMode: ['swing', 'swing'],
    armTarget: [new Vector3(), new Vector3()],
    armNormal: [new Vector3(), new Vector3()],
  };
  // The identity frame makes the chest's axes the world's: x to the person's left, z forward.
  const h = {
    phys: new Physiology(),
    loco,
    state: 'calm',
    want: new Vector3(1, 0, 0),
    caps: { arm: [1, 1], hand: [1, 1] },
    bracing: -1,
    def: { CHEST_BONE: 0 },
    rag: {
      frames: new Float32Array([1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]),
      impulse: vi.fn(),
      wake() {},
    },
    game: { blood: { coughBlood: vi.fn(), spawn: vi.fn() } },
    excr: { leak: vi.fn() },
    marks: { stainWorld: vi.fn() },
    woundWorld: (_w: Wound, out: Vector3) => out.set(0, 1, 0.1),
    woundNormal: (_w: Wound, out: Vector3) => out.set(0, 0, 1),
    clutchReach: () => true,
    setState(state: string) {
      this.state = state;
    },
  };
  // Object.create returns any, which lets this partial figure pass as a Human.
  const human: Human = Object.assign(Object.create(null), h);
  return { h: human, loco, organs: new OrganReact(human) };
}

const wound = (): Wound => Object.assign(Object.create(null), { bone: 0, detached: false });

/**
 * Thirty steps a second; each runs before the update, as the mind's goals would.
 */
function run(organs: OrganReact, seconds: number, each?: () => void): void {
  for (let i = 0; i < seconds * 30; i++) {
    each?.();
    organs.update(1 / 30);
  }
}

// At adrenaline 1 the hit is felt at 1 - 0.45 = 0.55. The bend becomes 6 * (0.5 + 0.5 * 0.55) =
// 4.65 s, and the chance to fall 0.55 * 1.2 * 0.55 = 0.363.
test.each([
  { adrenaline: 0, bends: 6, falls: 0.66 },
  { adrenaline: 1, bends: 4.65, falls: 0.363 },
])('a shot kidney at adrenaline $adrenaline', ({ adrenaline, bends, falls }) => {
  const draw = vi.spyOn(Math, 'random');
  // One draw just below the chance and one just above it pin the threshold down.
  for (const [number, fallen] of [
    [falls - 0.01, true],
    [falls + 0.01, false],
  ] as const) {
    const { h, organs } = standing();
    h.phys.adrenaline = adrenaline;
    draw.mockReturnValue(number);
    organs.onHit('kidney_l', 1, null);
    expect(organs.bendT).toBeCloseTo(bends);
    expect(organs.hematuria).toBe(true);
    // The knees give way after 1.05 s at the latest.
    run(organs, 1.2);
    expect(h.state === 'fallen').toBe(fallen);
  }
});

test('a hole in the belly: bent over it with both hands, later guarding it with pain that grows and levels off', () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.99); // the knees hold
  const { h, loco, organs } = standing();
  organs.onHit('stomach', 1, wound());
  run(organs, 1);
  expect(loco.armMode).toEqual(['clutch', 'clutch']);
  // The wound is at x = 0, and the palms lie 4.5 cm to either side, the left one towards +x.
  expect(loco.armTarget[0].x).toBeCloseTo(0.045);
  expect(loco.armTarget[1].x).toBeCloseTo(-0.045);
  expect(loco.leanF).toBeGreaterThan(0.4);
  // Fully bent, a single step already leaves only a quarter of the wanted speed.
  expect(h.want.x).toBeLessThan(0.3);

  // At a physiologyScale of 1 the pain grows by 0.004 a second and reaches its ceiling of 0.9
  // after 225 s.
  run(organs, 300);
  expect(organs.periPain).toBeCloseTo(0.9);
  expect(h.phys.painBase).toBeCloseTo(0.9);
  // The acute phase is over, so the bend follows the pain: 0.6 * 0.9 = 0.54, just under the cap of
  // 0.55.
  expect(organs.bend).toBeCloseTo(0.54, 1);
});

test('one hand is enough to guard a wound, and a braced or numb one stays away', () => {
  const { h, loco, organs } = standing();
  organs._hold(wound(), 1);
  expect(loco.armMode).toEqual(['clutch', 'swing']);
  loco.armMode = ['swing', 'swing'];
  h.bracing = 0;
  // Two hands are asked for, but the left one is bracing, so the right one presses alone.
  organs._hold(wound(), 2);
  expect(loco.armMode).toEqual(['swing', 'clutch']);
  // Below 0.15 a hand is too weak to press, and now neither is left.
  h.caps.hand[1] = 0.1;
  loco.armMode = ['swing', 'swing'];
  organs._hold(wound(), 2);
  expect(loco.armMode).toEqual(['swing', 'swing']);
});

test('with half the lungs left: hands on the knees, a breath every two seconds, froth from the wound', () => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  const { h, loco, organs } = standing();
  // Seven different wounds, of which only six are kept for froth.
  for (let i = 0; i < 7; i++) organs.onHit('lung_l', 1, wound());
  expect(organs.froth).toHaveLength(6);
  h.phys.lungL = 0.4;
  h.phys.lungR = 0.6;
  // Spied on only after the hits, since each of those gasps as well.
  const gasp = vi.spyOn(organs, '_gasp');
  run(organs, 30);
  // 1.6 * (1 - 0.5) = 0.8. That makes 35.2 breaths a minute, one in 1.7 s, or 17 to 18 in 30 s.
  expect(organs.dysp).toBeCloseTo(0.8);
  expect(gasp.mock.calls.length).toBeGreaterThanOrEqual(17);
  expect(gasp.mock.calls.length).toBeLessThanOrEqual(19);
  expect(loco.handsOnKnees).toBe(1);
  expect(h.game.blood.spawn).toHaveBeenCalled();
});

test('the cough of a shot lung turns into rest with the hands on the knees without toppling over', () => {
  const game = testHub();
  const h = addPerson(game);
  play(game, 0.5);
  // With the other lung whole this gives a breathlessness of 0.56, above the 0.4 that resting on
  // the knees needs.
  h.phys.lungL = 0.3;
  h.organs.onHit('lung_l', 1, null);
  let tilt = 0;
  // The largest tilt on the way counts, not the one at the end: the danger lies in the change from
  // one stoop to the other.
  play(game, 4, () => {
    tilt = Math.max(tilt, h.torsoTilt());
  });
  expect(h.organs.knees).toBe(true);
  expect(tilt).toBeLessThan(0.95); // minds give in at 1
});

test('nobody coughs under water, and the dead do nothing at all', () => {
  const { h, organs } = standing();
  organs.onHit('trachea', 1, null);
  h.phys.airBleed = 0.5;
  h.phys.mouthUnder = true;
  // Under water the cough timer stands still, so the cough is put off and comes after surfacing.
  run(organs, 20);
  expect(h.game.blood.coughBlood).not.toHaveBeenCalled();
  h.phys.mouthUnder = false;
  run(organs, 20);
  expect(h.game.blood.coughBlood).toHaveBeenCalled();

  organs.onHit('bladder', 1, null);
  h.phys.dead = true;
  // Longer than the 24 s a burst bladder can take to leak; death ends the update before that timer
  // moves.
  run(organs, 60);
  expect([organs.bend, organs.dysp, h.state]).toEqual([0, 0, 'calm']);
  expect(h.excr?.leak).not.toHaveBeenCalled();
});
