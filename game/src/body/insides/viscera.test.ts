/*
 * Hangs loops of gut from wounds of trial creatures and lets the game run, then looks at the
 * nodes: how they come out, hang, fall, rest and drip. gutted makes the body and its wound, hang
 * the loop, and nodes reads the part that is out. Bodies made here go on a shared list that is
 * emptied after each test, because the loops of all bodies draw on one limit. Settings in S are
 * shared too and keep the value a test set last.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { restToWorld, worldToRest } from '../creature/bone-space';
import type { Creature } from '../creature/creature';
import { play, TrialCreature, trialGame } from '../creature/trial';
import { WOUND, type WoundKind } from '../creature/wound-kind';
import type { Wound } from '../creature/wounds';
import { yoxiDef } from '../design/person';
import { STANDARD } from '../design/tables';
import { traceSkin } from '../health/skin-crossings';
import { addPerson, testHub } from '../human/test-hub';
import { trialWorld } from '../ragdoll/trial';
import { B } from '../skeleton/bones';
import { RAD } from './gut-rope';
import { Viscera } from './viscera';

const bodies: Creature[] = [];

afterEach(() => {
  // splice empties the list as it hands the bodies over, so none is disposed of twice.
  for (const c of bodies.splice(0)) c.dispose(); // the world bears eight loops
});

/**
 * The wound faces forward, along z, and its slit runs across the belly, along x. Each call gets a
 * world of its own unless one is passed in.
 */
function gutted(kind: WoundKind = WOUND.SLIT, world = trialWorld()): { c: TrialCreature; w: Wound } {
  const c = new TrialCreature(trialGame(world));
  bodies.push(c);
  const [x, y, z] = restToWorld(c, B.PELVIS, 0, 1.03, 0.1, new Float32Array(3));
  const axis = new Float32Array([1, 0, 0]);
  return { c, w: c.addWound(B.PELVIS, x, y, z, 0, 0, 1, kind, 0.008, { axis, slitL: 0.08 }) };
}

function hang({ c, w }: { c: Creature; w: Wound }, length = 0.9): Viscera {
  const loop = new Viscera(c, w, length);
  c.viscera.push(loop);
  return loop;
}

/**
 * Just the first `out` nodes, three numbers each; the rest of x is still inside.
 */
const nodes = ({ x, out }: Viscera) =>
  Array.from({ length: out }, (_, i) => new Vector3().fromArray(x, 3 * i));

/** m, the longest piece between two nodes. */
const longest = (loop: Viscera) =>
  Math.max(...nodes(loop).map((p, i, all) => (i === 0 ? 0 : p.distanceTo(all[i - 1]))));

// The outer rows show the limits: 0.9 m makes 28 pieces of about 32 mm, by which 0.1 m would be 3
// and 2 m would be 62.
test.each([
  { metres: 0.1, n: 6 },
  { metres: 0.9, n: 28 },
  { metres: 2, n: 36 },
])('$metres m of gut are $n pieces', ({ metres, n }) => {
  expect(hang(gutted(), metres).n).toBe(n);
});

test('with less gore a loop is neither seen nor drips; with more it hangs there', () => {
  const { c, w } = gutted();
  const loop = hang({ c, w });
  const spawn = vi.spyOn(c.game.blood, 'spawn');
  const shown = (cavity: boolean) => {
    // The order false, true matters: it leaves the setting on for the tests that follow.
    S.fx.cavity = cavity;
    spawn.mockClear();
    play(c.game, 4);
    return [loop.mesh.visible, spawn.mock.calls.length > 0];
  };
  expect([false, true].map(shown)).toEqual([
    [false, false],
    [true, true],
  ]);
});

test('a loop casts a shadow only while its body does', () => {
  const body = gutted();
  const loop = hang(body);
  const casts = (on: boolean) => {
    S.fx.npcShadows = on;
    play(body.c.game, 0.2);
    return [body.c.mesh.castShadow, loop.mesh.castShadow];
  };
  expect([false, true].map(casts)).toEqual([
    [false, false],
    [true, true],
  ]);
});

test('a loop slides out piece by piece, hangs before the body, and lies on the ground once it falls', () => {
  const body = gutted();
  const loop = hang(body);
  const counts: number[] = [];
  play(body.c.game, 4, () => {
    counts.push(loop.out);
    if (loop.out > 4) expect(longest(loop)).toBeLessThan(0.05); // nothing snaps from the wound to the end
  });
  expect(counts[29]).toBeLessThan(5);
  // Exactly 1: it never gains two nodes in one step, and does grow.
  expect(Math.max(...counts.map((n, i) => (i ? n - counts[i - 1] : 0)))).toBe(1);
  expect(loop.out).toBeGreaterThan(14);
  // The nodes next to the ends are left out, since the wound holds them close to the skin.
  const hanging = nodes(loop).slice(3, -3);
  expect(Math.min(...hanging.map((p) => p.y))).toBeLessThan(0.92);
  expect(Math.min(...hanging.map((p) => p.z))).toBeGreaterThan(0.05); // outside the skin
  const wound = body.c.woundWorld(body.w, new Vector3());
  for (const end of [nodes(loop)[0], nodes(loop).at(-1)!]) expect(end.distanceTo(wound)).toBeLessThan(0.06);

  const { x, px } = body.c.rag;
  // px is where each point was a step ago, so the difference is its speed. A point 1 m up gets 15
  // mm a step sideways and one on the ground none, which topples the body.
  for (let o = 0; o < x.length; o += 3) px[o] = x[o] - 0.015 * x[o + 1]; // onto its side
  body.c.setState('fallen');
  play(body.c.game, 5);
  const free = nodes(loop).slice(2, -2);
  const low = Math.min(...free.map((p) => p.y));
  expect(low).toBeGreaterThan(0.9 * RAD);
  expect(low).toBeLessThan(0.06);
  // A copy, as the simulation goes on writing to the same array.
  const before = loop.x.slice();
  play(body.c.game, 1);
  expect(Math.max(...before.map((v, i) => Math.abs(v - loop.x[i])))).toBeLessThan(0.002); // and lies still
});

test.each([
  { pace: 1.4, height: 1.03 },
  { pace: 4, height: 0.95 },
])('whoever goes on at $pace m/s keeps before them what hangs out in front', ({ pace, height }) => {
  const h = addPerson(testHub(), {}, ({ want }) => want.set(0, 0, pace));
  bodies.push(h);
  const [x, y, z] = restToWorld(h, B.PELVIS, 0.02, height, 0.1, new Float32Array(3));
  const slit = { axis: new Float32Array([1, 0.2, 0]), slitL: 0.08 };
  const loop = hang({ c: h, w: h.addWound(B.PELVIS, x, y, z, 0, 0, 1, WOUND.SLIT, 0.008, slit) });
  const at = new Float32Array(3);
  let behind = 0; // m
  play(h.game, 8, () => {
    for (const p of nodes(loop).slice(3, -3)) {
      // In the rest pose z points forward, so a negative z counts as behind. The largest value
      // over all steps is kept, not just the last.
      behind = Math.max(behind, -worldToRest(h, B.PELVIS, p.x, p.y, p.z, at)[2]);
    }
  });
  expect(behind).toBeLessThan(0.04);
});

test('it hangs before the belly of a heavy woman, not in it', () => {
  const c = new TrialCreature(trialGame(), 0, 0, 0, 0, yoxiDef({ ...STANDARD, sex: 1, weight: 0.75 }));
  bodies.push(c);
  const [x, y, z] = restToWorld(c, B.PELVIS, 0, 1.03, 0.14, new Float32Array(3));
  const slit = { axis: new Float32Array([1, 0, 0]), slitL: 0.08 };
  const loop = hang({ c, w: c.addWound(B.PELVIS, x, y, z, 0, 0, 1, WOUND.SLIT, 0.008, slit) });
  play(c.game, 5);
  const free = nodes(loop).slice(2, -2);
  // A ray starts 1 m before the node and runs back to it. Skin met after 0.97 m means the node
  // lies 3 cm inside; no skin on the way gives 0.
  const depths = free.map((p) => 1 - (traceSkin(c, p.x, p.y, p.z + 1, 0, 0, -1, 1)[0]?.t ?? 1)); // m
  expect(Math.max(...depths)).toBeLessThan(0.01);
});

test('in slow motion it falls as far in the same time of the world, and not at all while the world stands', () => {
  const [normal, slow] = [gutted(), gutted()].map((body) => {
    const loop = hang(body);
    play(body.c.game, 2);
    // Index 5 is the z of the second node: the first one, in the wound, is not thrown.
    for (let o = 5; o < 3 * loop.out; o += 3) loop.px[o] -= 0.01; // thrown forward
    return loop;
  });
  const middle = (loop: Viscera) => nodes(loop)[Math.floor(loop.out / 2)].z;
  // Both loops live through 0.1 s, one in 6 steps and the other in 60 short ones.
  for (let i = 0; i < 6; i++) normal.update(1 / 60);
  for (let i = 0; i < 60; i++) slow.update(1 / 600);
  expect(Math.abs(middle(slow) - middle(normal))).toBeLessThan(0.03);
  const still = slow.x.slice();
  slow.c.mesh.visible = false;
  // A step of no time must move nothing, yet still pass on whether the body is seen.
  slow.update(0);
  expect(slow.x).toEqual(still);
  expect(slow.mesh.visible).toBe(false); // who is hidden hides it, too
});

const SHELF = 0.14; // m before the body's middle

test('the cut through a trunk leaves a loose end, a cut in its wall two ends in the wound', () => {
  for (const [kind, far] of [
    [WOUND.STUMP, true],
    [WOUND.DEFECT, false],
  ] as const) {
    // The box is 1 m deep around z = SHELF + 0.5, so its near face stands at SHELF.
    const body = gutted(kind, trialWorld([[0, 0.85, SHELF + 0.5, 2, 0.7, 1]]));
    const loop = hang(body);
    play(body.c.game, 3);
    expect(Math.max(...nodes(loop).map((p) => p.z))).toBeLessThan(SHELF - 0.9 * RAD); // it lies against that
    const end = nodes(loop).at(-1)!;
    // Over 8 cm from the wound counts as loose, which only the stump may be.
    expect(end.distanceTo(body.c.woundWorld(body.w, new Vector3())) > 0.08).toBe(far);
  }
});

test('the world bears eight loops, and takes new ones when a body leaves', () => {
  const { c, w } = gutted();
  // Seven loops leave room for one, which the other body takes; its next try finds the world full.
  for (let i = 0; i < 7; i++) hang({ c, w });
  const other = gutted();
  const belly = other.w;
  expect(other.c.eviscerate(belly, 1)).toBe(true);
  expect(other.c.viscera).toHaveLength(1); // there was no room for a second one
  expect(other.c.eviscerate(belly, 1)).toBe(false);
  // Off the list first, or afterEach would dispose of it again.
  bodies.splice(bodies.indexOf(c), 1);
  c.dispose();
  expect(Viscera.canSpawn()).toBe(true);
});

test('it drips from its lowest point', () => {
  const body = gutted();
  const loop = hang(body);
  const heights: number[] = [];
  body.c.game.blood.spawn = (_x, y) => heights.push(y - Math.min(...nodes(loop).map((p) => p.y)));
  play(body.c.game, 5);
  // Asked first, because the maximum of an empty list is -Infinity and would pass the next line.
  expect(heights.length).toBeGreaterThan(1);
  expect(Math.max(...heights)).toBeLessThan(0);
});
