/*
 * Hangs a person between two nails, reels the ropes in and checks what `tear` makes of the load:
 * wounds, breaks, severed cuts and where the pieces end up. A fresh game and body are built before
 * each test and shared through `game` and `h`. `pullApart` ties and winds the ropes while it runs
 * the world, and the tests then read the body's state.
 */
import { Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { addMind } from '../../body/mind/trial';
import { LONG, P } from '../../body/skeleton/particles';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { type BodyEnd, bodyEnd, endAt } from './ends';
import { nail, ropeHub, runRopes } from './trial';

let game: Game;
let h: Human;

beforeEach(() => {
  game = ropeHub();
  ({ h } = addMind(game));
});
afterEach(() => {
  // `S` is shared by all tests here, and one case below switches this off.
  S.fx.dismember = true;
});

/** Reels two body parts toward two sides; `each` sees every frame. */
function pullApart(parts: readonly [number, number], seconds: number, each?: () => void): BodyEnd[] {
  const ends = parts.map((part) => bodyEnd(h, part));
  const ropes = ends.map((end, n) => {
    const to = nail(n ? 4 : -4, 1.6, 0);
    return game.ropes.add(end, to, endAt(end, new Vector3()).distanceTo(to.p) + 0.03);
  });
  runRopes(game, seconds, (t) => {
    // Every 24 frames, or 0.4 s, so 10 s give at most 25 pulls of 0.15.
    if (Math.round(60 * t) % 24 === 0) for (const rope of ropes) if (rope.want > 1) rope.change(-0.15);
    each?.();
  });
  return ends;
}

const severed = () => h.def.CUTS.filter((_, ci) => h.rag.severed[ci]).map(({ id }) => id);
const at = (i: number) => new Vector3().fromArray(h.rag.x, 3 * i);

test('between two ropes the skin tears, the bone breaks, and the weakest part comes off and stays on its rope', () => {
  const cracks = vi.spyOn(game.audio, 'crack');
  const order: string[] = [];
  const note = (what: string, when: boolean) => {
    if (when && !order.includes(what)) order.push(what);
  };
  const [wrist] = pullApart([P.WRI_L, P.ANK_R], 10, () => {
    note(
      'skin',
      h.phys.injuries.some(({ key }) => key === 'a.laceration'),
    );
    note('bone', h.rag.fractured[LONG.FOREARM_L] === 1);
    // `severed` goes by cut point, so this relies on the forearm's cut having the same index as
    // its long bone.
    note('off', h.rag.severed[LONG.FOREARM_L] === 1);
  });
  expect(order).toHaveLength(3);
  // Skin splits above half the force and bone breaks above three quarters, but the break must last
  // 0.2 s, so only the end of the order is fixed.
  expect(order[2]).toBe('off');
  expect(severed()).toEqual(['forearm_l']);
  expect(cracks).toHaveBeenCalled();
  expect(h.phys.pain).toBeGreaterThan(1);
  expect(at(P.WRI_L).distanceTo(new Vector3(-4, 1.6, 0))).toBeLessThan(1.2);
  expect(at(P.PELVIS).x).toBeGreaterThan(0.5);
  expect(wrist.T).toBeLessThan(40); // N: only the hand hangs there
});

test('of two equal legs one gives, and takes the load off the other', () => {
  pullApart([P.ANK_L, P.ANK_R], 4);
  // Both legs are overloaded at once; `partAt` severs only the worst and sets every other point's
  // time back to 0.
  for (const rope of game.ropes.list) rope.setLength(rope.L - 0.4); // as by two cars
  runRopes(game, 1);
  expect(severed()).toHaveLength(1);
});

test('a head that is pulled off stays in its noose', () => {
  const [noose] = pullApart([P.HEAD, P.PELVIS], 9);
  expect(severed()).toEqual(['neck']);
  expect([noose.i, h.phys.deathCause]).toEqual([P.HEAD, 'decapitation']);
  expect(at(P.HEAD).x).toBeLessThan(-3);
  expect(bodyEnd(h, P.FACE).i).toBe(P.FACE); // it has no neck any more
});

test.each([
  { what: 'nobody who is invulnerable', prepare: () => Object.assign(h, { invuln: true }), hurt: false },
  {
    what: 'no limb where none may come off',
    prepare: () => Object.assign(S.fx, { dismember: false }),
    hurt: true,
  },
])('ropes tear off $what, and the body does not stretch like rubber', ({ prepare, hurt }) => {
  // Called here because `h` does not exist yet when the table is built.
  prepare();
  pullApart([P.WRI_L, P.ANK_R], 9);
  expect([severed(), h.phys.injuries.length > 0]).toEqual([[], hurt]);
  // The nails are 8 m apart.
  expect(at(P.WRI_L).distanceTo(at(P.ANK_R))).toBeLessThan(3.2);
});
