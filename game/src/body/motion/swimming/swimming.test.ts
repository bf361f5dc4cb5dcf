/*
 * Plays scenes of people in water and checks what mind, body and swimming forces make of them
 * together. Each test puts somebody in with inWater, which makes a new game unless it is handed
 * one, lets time pass with live or play, and then reads states and particle positions. Scenes are
 * steered by writing to the body h and the mind b between two stretches of time, so the order of
 * those writes and the calls that pass time matters. Most expectations are states passed through
 * and thresholds, not exact paths.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Car } from '../../../cars/car';
import { play } from '../../creature/trial';
import { addMind, live, type Minded, mindHub, standPlayer } from '../../mind/trial';
import { P } from '../../skeleton/particles';
import { LADDER, quayWorld } from './trial';

afterEach(() => vi.restoreAllMocks());

/** Somebody on the bottom, and the player far away. */
function inWater(
  x: number,
  z: number,
  skill: number,
  game = mindHub(),
  y = game.world.groundAt(x, z, 0),
): Minded {
  standPlayer(game, 0, 30, { x: 0, z: 40 });
  const minded = addMind(game, { x, z, y, heading: 1 });
  setSkill(minded, skill);
  return minded;
}

function setSkill({ h, b }: Minded, skill: number): void {
  // Skill is stored with the mind and with the body, so both are set at once and cannot disagree.
  b.skill = h.phys.skill = skill;
}

/** Every state that it passes through, until it has reached the last one named or the time is over. */
function states({ h }: Minded, seconds: number, until: string): string[] {
  const seen: string[] = [h.state];
  // `until` is looked at only between pieces of half a second, so a few later states may still get
  // into the list. A name that no state has, such as 'never', lets the whole time pass.
  for (let t = 0; t < seconds && h.state !== until; t += 0.5) {
    live(h.game, 0.5, () => {
      // Only changes are noted: a state can come twice in the list, but not twice in a row.
      if (h.state !== seen[seen.length - 1]) seen.push(h.state);
    });
  }
  return seen;
}

function aheadOfFace({ h }: Minded, i: number): number {
  const { x } = h.rag;
  const { heading } = h.swimmer;
  const dx = x[3 * i] - x[3 * P.FACE];
  const dz = x[3 * i + 2] - x[3 * P.FACE + 2];
  // The offset projected on the heading, height left out. At heading 0 forward is +z, so a hand
  // 0.4 m further along z gives 0.4, wherever it is in x.
  return dx * Math.sin(heading) + dz * Math.cos(heading);
}

const standsAshore = ({ h }: Minded): boolean =>
  h.loco.mode === 'stand' && h.pelvis.y > 0.8 && !h.world.inHole(h.pelvis.x, h.pelvis.z);

test.each([
  { from: 'the pool', x: -5, z: 9.5, by: ['swim', 'cling', 'climb', 'fallen', 'getup'] },
  { from: 'the wading slope, where the feet find the ground', x: 30, z: -39, by: ['swim', 'calm'] },
])('who can swim gets out of $from', ({ x, z, by }) => {
  const minded = inWater(x, z, 0.7);
  const seen = states(minded, 25, 'never');
  // Neither the order nor further states matter here, only that those named occurred.
  expect(seen).toEqual(expect.arrayContaining(by));
  expect(standsAshore(minded)).toBe(true);
  expect(minded.h.phys.hold).toBe(false);
});

test('who holds on to the edge rests in the water, the mouth above it, and lets go when fainting', () => {
  const { h, b } = inWater(-5, 9.5, 0.7);
  while (h.state !== 'cling') live(h.game, 0.1);
  const tired = b.stamina;
  live(h.game, 1.5);
  expect(h.state).toBe('cling');
  expect(b.stamina).toBeGreaterThan(tired);
  expect(h.rag.x[3 * P.FACE + 1]).toBeGreaterThan(h.world.pool.water);
  expect(h.rag.x[3 * P.CHEST + 1]).toBeLessThan(-0.1);
  // Below 0.2 apply() in thrust.ts adds no forces at all, so the hands no longer pull; style and
  // hold have to follow within 0.05 s.
  h.phys.conscious = 0.1;
  live(h.game, 0.05);
  expect([h.swimmer.style, h.swimmer.holds]).toEqual(['tread', false]);
});

test('where walls are high a swimmer climbs the ladder hand over hand', () => {
  const minded = inWater(0.5, 0.8, 0.8, mindHub(quayWorld()), -3.3);
  const { h } = minded;
  const rungs = new Set<string>();
  live(h.game, 24, () => {
    // Rounded to text, since steps of 0.3 don't add up exactly. The set drops repeats and keeps
    // the order in which rungs were first reached.
    if (h.state === 'climb' && h.swimmer.lad.phase === 0) rungs.add(h.swimmer.lad.lh.toFixed(2));
  });
  // Rungs lie 0.3 m apart below the top one at -0.25: -0.55, -0.85, -1.15, -1.45. The list must
  // run upward without a gap.
  expect([...rungs]).toEqual(['-1.45', '-1.15', '-0.85', '-0.55']);
  expect(standsAshore(minded)).toBe(true);
  expect(h.swimmer.ladder).toBeNull();
});

test('who cannot swim drowns step by step, and a weight on the feet drowns a good swimmer too', () => {
  const weak = inWater(-5, 9.5, 0.1);
  const bubbles = vi.spyOn(weak.h.game.water, 'bubbles');
  const seen = states(weak, 150, 'unconscious');
  const steps = ['idr', 'thrash', 'unconscious'].map((s) => seen.indexOf(s));
  expect(steps).toEqual([...steps].sort((a, b) => a - b));
  // The sorted order alone would let a missing state through: indexOf gives -1 for it, and [-1, 2,
  // 5] is in order, too.
  expect(Math.min(...steps)).toBeGreaterThan(-1);
  expect(weak.h.phys.lungWater).toBeGreaterThan(200);
  const sizes = bubbles.mock.calls.map(([, , , , size]) => size);
  expect(sizes).toEqual(expect.arrayContaining([0.004, 0.009])); // of its breath, and of a cough

  const tied = inWater(-5, 9.5, 1);
  const pull = tied.h.preStep;
  // A plain function, not an arrow, because the body comes in as `this` and has to be handed on to
  // the wrapped step.
  tied.h.preStep = function weighed() {
    pull.call(this);
    // 500 N down in all. Treading at ability 1 lifts at most 2.6 N/kg, which is 208 N for 80 kg.
    for (const i of [P.ANK_L, P.ANK_R]) this.rag.force(i, 0, -250, 0);
  };
  live(tied.h.game, 10);
  expect(tied.h.rag.x[3 * P.FACE + 1]).toBeLessThan(-0.5);
});

test('lifted out in time, somebody coughs up water, and no hand pulls back to the edge', () => {
  const { h } = inWater(-5, 9.5, 0.1);
  h.phys.lungWater = 90;
  live(h.game, 1);
  const spit = vi.spyOn(h.game.water, 'spit');
  // A grip left over from the water: if it lasted along with a clinging style, the wrist springs
  // would drag the body back to the edge.
  h.swimmer.holds = true;
  h.rag.reset(2, 0, 2, 0);
  live(h.game, 8);
  expect(spit).toHaveBeenCalled();
  expect([h.swimmer.style, h.phys.hold, h.inWater]).toEqual(['tread', false, false]);
  expect(Math.hypot(h.pelvis.x - 2, h.pelvis.z - 2)).toBeLessThan(1.5);
});

test('a swimmer who is shot at dives, then sprints to the far side', () => {
  const minded = inWater(-5, 9.5, 0.9);
  const { h, b } = minded;
  const paddles = vi.spyOn(h.game.audio, 'smp');
  live(h.game, 2);
  standPlayer(h.game, -5, 14, { x: -5, z: 9 });
  b.knowsThreat = true;
  // The position is copied, so the player has to be moved first.
  b.threat.copy(h.game.player.position);
  b.fear = 1;
  h.lastHitT = h.time;
  live(h.game, 0.3);
  expect(h.state).toBe('under');
  let sprint = 0;
  let look = 0;
  const reach: number[] = []; // m, how far ahead of the face the left hand is
  live(h.game, 5, () => {
    sprint = Math.max(sprint, h.swimmer.sprint);
    // The sprint counts in every state, the look and the strokes only while swimming at the
    // surface.
    if (h.state !== 'swim') return;
    if (Math.abs(h.swimmer.lookT) < 1) b._wLookT = 0; // it swims for a second only: at the next glance
    look = Math.max(look, Math.abs(h.swimmer.look));
    reach.push(aheadOfFace(minded, P.WRI_L));
  });
  expect(sprint).toBeGreaterThan(0.9);
  expect(look).toBeGreaterThan(0.8); // back at the threat: under water it never turns so far
  expect(paddles.mock.calls.some(([name]) => name === 'water_01')).toBe(true);
  // With no sample the difference is -Infinity, so this also fails if the state 'swim' never came.
  expect(Math.max(...reach) - Math.min(...reach)).toBeGreaterThan(0.6); // it strokes
  expect(h.pelvis.z).toBeLessThan(9);
});

test('a swimmer gets as far at 30 frames a second as at 60', () => {
  const [slow, fast] = [30, 60].map((fps) => {
    // The basin is 40 m wide to leave room for the whole swim, and the ladder moves along to its
    // wall at x = -20.
    const { h } = inWater(0, 0, 0.8, mindHub(quayWorld(20, [{ ...LADDER, x: -20 }])), -1.9);
    // Both runs begin with the same 4 s at 60 frames, so that only the measured stretch differs.
    play(h.game, 4, undefined, 1 / 60);
    const from = h.pelvis.clone();
    play(h.game, 5, undefined, 1 / fps);
    return h.pelvis.distanceTo(from);
  });
  // One-sided: 4.6 m against 5 m passes with 0.92, 4.4 m doesn't, and getting further at 30 frames
  // is allowed.
  expect(slow / fast).toBeGreaterThan(0.9);
});

test('legs that carry nobody crawl up the slope', () => {
  const { h } = inWater(27, -39, 0.9);
  for (const bone of [4, 5]) h.rag.fracture(bone, 0.5);
  h.phys.injuries.length = 0;
  live(h.game, 30);
  expect(h.alive).toBe(true);
  expect(h.phys.lungWater).toBeLessThan(30);
  // At least 3 m up from where it began, at x = 27.
  expect(h.pelvis.x).toBeLessThan(24);
});

test('in a flooded bus people swim to the door and wait until it opens', () => {
  const { h } = inWater(-5, 9.5, 0.9);
  let open = false;
  h.onBus = {
    spec: { bus: true },
    busExitTarget: (_c: unknown, out: { set(x: number, y: number, z: number): void }) => {
      // While shut, the target stays inside at z = 9.5; once open it lies beyond the door at z =
      // 11.
      out.set(-3, 0, open ? 11 : 9.5);
      return open;
    },
    nearDoorZ: () => 0.2,
  } as unknown as Car;
  live(h.game, 9);
  expect(h.state).toBe('tread');
  expect(h.pelvis.x).toBeGreaterThan(-4);
  open = true;
  // Taken as a number before time goes on, to measure the way through the door from here.
  const { z } = h.pelvis;
  live(h.game, 2);
  expect(h.pelvis.z).toBeGreaterThan(z + 0.5);
});
