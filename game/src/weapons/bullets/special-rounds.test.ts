/*
 * Strikes a test person with beanbag, pepper and magnesium rounds and checks what remains: pain,
 * stun, blindness, a knocked weapon or fire. Each case goes through `strike`, which sets round and
 * speed by hand, so that the strength of the blow is known. Where the effect is drawn at random,
 * the bounds are those of the draw.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addMind } from '../../body/mind/trial';
import { P } from '../../body/skeleton/particles';
import { NpcWeapon } from '../carried/record';
import type { Round } from '../profiles';
import { rangeHub } from '../trial';

/** Shoots at one particle of somebody from in front, with the speed at which the round has its full strength. */
function strike(round: Round, particle: number, speed: number) {
  const game = rangeHub();
  const who = addMind(game, { heading: Math.PI });
  who.h.wpn = new NpcWeapon('fists', 'fists');
  game.armsKnock = vi.fn(() => true);
  const target = new Vector3().fromArray(who.h.rag.x, 3 * particle);
  const w = game.guns.get('shotgun')!;
  const st = w.shot(target.clone().setZ(-3), new Vector3(0, 0, 1));
  Object.assign(st, { round, speed });
  w.step(st, 6);
  return { game, st, ...who };
}

test.each([
  { round: 'bean', speed: 85, pain: 1.4 },
  { round: 'pepper', speed: 90, pain: 0.8 },
] as const)('a $round round hurts without a wound', ({ round, speed, pain }) => {
  const { st, h } = strike(round, P.CHEST, speed);
  expect(st.alive).toBe(false);
  expect(h.wounds).toHaveLength(0);
  expect(h.phys.pain).toBeGreaterThanOrEqual(pain);
});

test('a beanbag on the head stuns, and twice the speed counts as 1.6', () => {
  // 85 m/s is a beanbag's full speed: strength 1, so 0.55. 170 m/s would be 2 but is capped at
  // 1.6, and 1.6 * 0.55 = 0.88.
  expect(strike('bean', P.HEAD, 85).h.phys.concuss).toBeGreaterThanOrEqual(0.55);
  expect(strike('bean', P.HEAD, 170).h.phys.concuss).toBeGreaterThanOrEqual(0.88);
});

test('pepper blinds longer from the chest than from the leg', () => {
  const near = strike('pepper', P.CHEST, 90).b.blindT;
  const far = strike('pepper', P.KNEE_L, 90).b.blindT;
  expect(near).toBeGreaterThanOrEqual(5);
  expect(near).toBeLessThan(8);
  expect(far).toBeGreaterThanOrEqual(1.5);
  expect(far).toBeLessThan(2.5);
});

test('a hit on the arm always disarms', () => {
  // Elsewhere pepper disarms with a chance of 0.25, which would pass five times running about once
  // in a thousand.
  for (let n = 0; n < 5; n++) expect(strike('pepper', P.WRI_L, 90).game.armsKnock).toHaveBeenCalledOnce();
});

test('burning magnesium sets body and wall on fire', () => {
  const { game, h } = strike('dragon', P.CHEST, 400);
  expect(h.fuel.some((s) => s > 2)).toBe(true);
  const patch = vi.spyOn(game.fire, 'addPatch');
  const w = game.guns.get('shotgun')!;
  const st = w.shot(new Vector3(5, 1, 0), new Vector3(0, -1, 0));
  st.round = 'dragon';
  w.step(st, 6);
  expect(patch).toHaveBeenCalledOnce();
  // The count covers the hit on the body too, so these five are all from the ground: a body that
  // catches fire spawns none at once.
  expect(game.fire.flames.n).toBe(5);
});
