/*
 * Plays ropes through a small game, from the player's click down to what the body at the other end
 * suffers. Before each test a fresh game, input, camera and standing person are set up, and the
 * tests share them through module variables. Clicks go through the camera and the drag tool, while
 * tests about physics tie ropes directly and let time run. Results are read from the rope, its
 * ends and the particles, mostly as ranges, because the simulation settles rather than lands on
 * exact values.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Human } from '../../body/human/human';
import { addMind } from '../../body/mind/trial';
import { LONG, P } from '../../body/skeleton/particles';
import { Input } from '../../core/input';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { type BodyEnd, bodyEnd, endAt, type RopeEnd } from './ends';
import { MAXR } from './rope';
import { nail, ropeHub, runRopes } from './trial';

/**
 * Kept from before the first test, so that afterEach can put the shared setting back.
 */
const { maxForce } = S.drag;
const WALL = -4; // m, the face that the player sees

let game: Game;
let input: Input;
let camera: PerspectiveCamera;
let h: Human;

beforeEach(() => {
  // The box is 1 m deep about z = WALL - 0.5 = -4.5, so its near face lies at -4.
  game = ropeHub([[0, 2, WALL - 0.5, 8, 4, 1]]);
  game.drag.mode = 'rope';
  input = new Input({} as HTMLCanvasElement);
  camera = new PerspectiveCamera();
  camera.position.set(0, 1.6, 0);
  h = addMind(game, { z: -2.5 }).h;
  h.pinned = { x: 0, y: 0, z: -2.5 }; // else it would wander off
});
afterEach(() => {
  S.drag.maxForce = maxForce;
});

/**
 * A copy: a place read before a run can be compared with the one after it.
 */
const at = (i: number, who = h) => new Vector3().fromArray(who.rag.x, 3 * i);

/**
 * One flag serves as both `equipped` and `active`, so false puts the wand away and drops a held
 * rope. The input's frame ends only after both updates have read it.
 */
function frame(equipped = true): void {
  game.drag.update(1 / 60, input, camera, game.creatures, equipped);
  game.ropes.update(1 / 60, input, camera, equipped, equipped);
  input.endFrame();
  runRopes(game, 1 / 60);
}

/**
 * Needs three frames: one to aim with the button up, one for the press and one for the release.
 * The camera stays turned to that spot afterwards.
 */
function click(x: number, y: number, z: number): string {
  camera.lookAt(x, y, z);
  camera.updateMatrixWorld();
  frame();
  input.vmouse(0, true);
  frame();
  input.vmouse(0, false);
  frame();
  return game.drag.lastAction;
}

/** Ties the first person there, with so many m of slack. */
function tie(part: number, to: RopeEnd, slack = 0.03, who = h) {
  const end = bodyEnd(who, part);
  // Measured from the end that bodyEnd chose, which may be another particle than `part`: a head
  // gives the neck.
  const way = endAt(end, new Vector3()).distanceTo(endAt(to, new Vector3()));
  return { end, rope: game.ropes.add(end, to, way + slack) };
}

test('a head is tied by the neck, the rope nailed to a wall, taken up again and dropped', () => {
  const { ropes } = game;
  expect(click(...at(P.HEAD).toArray())).toBe('rope.tie');
  const [rope] = ropes.list;
  // A new rope is made as target first, wand second, hence side b for the hand.
  expect([(rope.a as BodyEnd).i, ropes.held?.side]).toEqual([P.NECK, 'b']);
  camera.position.x = 1;
  frame();
  expect(rope.L).toBeGreaterThan(rope.d); // pays out as the player walks off

  expect(click(2, 1, WALL)).toBe('rope.pin');
  expect([rope.b.k, ropes.held, endAt(rope.b, new Vector3()).z]).toEqual([
    'world',
    null,
    expect.closeTo(WALL),
  ]);
  // Its length was never chosen with the wheel, so nailing it sets L to the gap plus 0.03 m.
  expect(rope.L - rope.d).toBeCloseTo(0.03, 1);

  expect(click(2, 1, WALL)).toBe('rope.pick');
  // With a rope in hand, a click on that rope's other end takes the whole rope away instead of
  // tying it.
  expect(click(...at(P.NECK).toArray())).toBe('rope.off');
  expect(ropes.list).toEqual([]);

  click(...at(P.WRI_L).toArray());
  expect(click(...at(P.WRI_L).toArray())).toBe('rope.off');
  click(...at(P.WRI_L).toArray());
  frame(false); // put away
  expect(ropes.list).toEqual([]);
});

test('the 25th rope is refused; those that are there can still be taken up', () => {
  for (let n = 0; n < MAXR; n++) game.ropes.add(nail(3, 3, -n), nail(3.5, 3, -n), 1);
  expect(click(2, 1, WALL)).toBe('rope.max');
  // With 23 left, the same click makes a new rope from the wall to the hand, which brings the list
  // back to 24.
  game.ropes._remove(game.ropes.list[0]);
  expect(click(2, 1, WALL)).toBe('rope.pin');
  expect(game.ropes.list).toHaveLength(MAXR);
});

test('the wheel winches the rope under the crosshair, gently', () => {
  const { end, rope } = tie(P.HEAD, nail(0, 3, -2.5));
  runRopes(game, 0.1);
  rope.change(-0.5);
  runRopes(game, 4);
  // A point between the neck and the nail above it, so the crosshair lies on the rope.
  camera.lookAt(0, 2.5, -2.5);
  camera.updateMatrixWorld();
  frame();
  expect(game.ropes.aim).toBe(rope);
  const { L } = rope;
  const { y } = at(P.PELVIS);
  // Two notches of 0.15 m each: the rope gets 0.3 m shorter, and the pelvis should rise as far.
  input.wheel = -2;
  frame();
  let most = 0;
  let highest = 0;
  runRopes(game, 2, () => {
    most = Math.max(most, end.T);
    highest = Math.max(highest, at(P.PELVIS).y);
  });
  expect(rope.L).toBeCloseTo(L - 0.3);
  expect(at(P.PELVIS).y - y).toBeCloseTo(0.3, 1);
  expect(highest - y).toBeLessThan(0.45); // never tossed up
  expect(most).toBeLessThan(2000); // N
});

test('who is hoisted by the neck faints after 10 to 16 s; a loose noose harms nobody', () => {
  const other = addMind(game, { x: 2, z: -2.5 }).h;
  other.pinned = { x: 2, y: 0, z: -2.5 };
  tie(P.HEAD, nail(2, 3, -2.5), 0.5, other);
  const { rope, end } = tie(P.HEAD, nail(0, 3, -2.5));
  rope.change(-0.5);
  // 0 means not yet; if he never fainted, the lower bound of 10 would fail as well.
  let faints = 0;
  runRopes(game, 20, (t) => {
    if (faints === 0 && h.phys.conscious < 0.3) faints = t;
  });
  expect(faints).toBeGreaterThan(10);
  expect(faints).toBeLessThan(16);
  expect(at(P.TOE_L).y).toBeGreaterThan(0.1);
  expect([h.grabbed, h.rag.lastGrab, end.hang]).toEqual([true, P.NECK, true]);
  expect(end.T).toBeGreaterThan(550); // N, its weight
  expect(end.T).toBeLessThan(650);
  expect([other.phys.conscious, other.grabbed, other.state]).toEqual([1, false, 'calm']);

  game.ropes.forget(other);
  expect(game.ropes.list).toEqual([rope]);
  game.ropes.clear();
  expect([game.ropes.list.length, h.grabbed]).toEqual([0, false]);
});

test('with more frames than substeps a noose stays as tight', () => {
  tie(P.HEAD, nail(0, 3, -2.5)).rope.change(-0.5);
  runRopes(game, 3);
  // A frame without a substep: the physiology runs, but strain has not pressed the neck again.
  // Only draw does, from the `ex` of the last substep. The press passes 0.9 once `ex` times the
  // share exceeds about 0.029 m.
  h.phys.update(1 / 240);
  expect(h.phys.neckPress).toBe(0);
  game.ropes.draw(1 / 240);
  expect(h.phys.neckPress).toBeGreaterThan(0.9);
});

test('a corpse that hangs still sleeps, until the rope is reeled or goes', () => {
  h.phys.kill('arrest');
  const { rope } = tie(P.HEAD, nail(0, 3.5, -2.5));
  rope.change(-1);
  runRopes(game, 40);
  expect(h.rag.sleeping).toBe(true);
  const { y } = at(P.PELVIS);
  // This changes only `want`; L follows in the substeps, and the sleeping body has to come along.
  rope.change(-0.3);
  runRopes(game, 2);
  expect(at(P.PELVIS).y - y).toBeCloseTo(0.3, 1);
  runRopes(game, 40);
  expect(h.rag.sleeping).toBe(true);
  // Removal wakes both ends; a body left asleep would stay in the air.
  game.ropes._remove(rope);
  runRopes(game, 1.5);
  expect(at(P.PELVIS).y).toBeLessThan(0.6);
});

test.each([
  { what: 'two ropes on one neck share the weight', parts: [P.HEAD, P.HEAD], each: [330, 500] },
  { what: 'four limbs in ropes hang quietly', parts: [P.WRI_L, P.WRI_R, P.ANK_L, P.ANK_R], each: [10, 450] },
])('$what', ({ parts, each: [least, most] }) => {
  h.phys.kill('arrest');
  // The nails alternate between left and right; the first two are at z = -2 and the next two at
  // -3, so four surround the body at -2.5.
  const ties = parts.map((part, n) => tie(part, nail(n % 2 ? -0.6 : 0.6, 3.4, n < 2 ? -2 : -3)));
  for (const { rope } of ties) rope.change(-0.9);
  runRopes(game, 6);
  const mean = ties.map(() => 0);
  let highest = 0;
  runRopes(game, 4, () => {
    highest = Math.max(highest, at(P.PELVIS).y);
    ties.forEach(({ end }, n) => {
      // Over 4 s the divisor 240 amounts to 60 calls a second, which makes the sum a mean.
      mean[n] += end.T / 240;
    });
  });
  expect(at(P.PELVIS).y).toBeGreaterThan(0.8);
  expect(highest).toBeLessThan(2.4); // nobody is flung about
  for (const T of mean) {
    expect(T).toBeGreaterThan(least);
    expect(T).toBeLessThan(most);
  }
});

test('a hanging body swings when it is pushed', () => {
  h.phys.kill('arrest');
  const { rope } = tie(P.WRI_L, nail(0, 4, -2.5));
  rope.change(-1.2);
  runRopes(game, 6);
  const { x } = at(P.PELVIS);
  // An impulse of twice its mass gives each free particle 2 m/s along x, so the body starts to
  // swing as a whole.
  for (let i = 0; i < h.def.NP; i++)
    if (!h.rag.attached[i]) h.rag.impulse(i, 2 * h.def.MASS[i], 0, 0, 1 / 120);
  let right = 0;
  let left = 0;
  runRopes(game, 3, () => {
    right = Math.max(right, at(P.PELVIS).x - x);
    left = Math.min(left, at(P.PELVIS).x - x);
  });
  expect(right).toBeGreaterThan(0.5);
  expect(left).toBeLessThan(-0.3);
});

test('a severed hand on a rope hardly pulls at who it is tied to', () => {
  const { h: other } = addMind(game, { x: 1.5, z: -2.5 });
  other.phys.kill('arrest');
  other.sever(2, null);
  const hand = bodyEnd(other, P.WRI_L);
  const { end, rope } = tie(P.WRI_R, hand);
  // Takes effect at once, unlike change, so the ends start much too far apart.
  rope.setLength(0.4);
  runRopes(game, 3);
  expect(end.T).toBeCloseTo(hand.T);
  expect(end.T).toBeLessThan(30); // N
  expect([h.state, h.grabbed]).toEqual(['calm', false]);
});

test('while a severed hand hangs in a rope, who has lost it stands on', () => {
  h.sever(LONG.FOREARM_L, null);
  runRopes(game, 1);
  const { rope } = tie(P.WRI_L, nail(0, 3, -2.5));
  // With the nail at 3 m, the hand should hang at about 3 - 1.5 = 1.5 m. It is still a particle of
  // h, but an end that is no longer on the body counts as no pull when hanging is judged, so h
  // isn't marked as grabbed.
  rope.setLength(1.5);
  runRopes(game, 2);
  expect(at(P.WRI_L).y).toBeGreaterThan(1.3);
  expect(h.grabbed).toBe(false);
  expect(at(P.HEAD).y).toBeGreaterThan(1.4);
});

test('a reeled rope drags a body to the hand, and slips when it pulls too hard', () => {
  h.pinned = null;
  h.phys.kill('arrest');
  runRopes(game, 2);
  click(...at(P.ANK_L).toArray());
  const end = game.ropes.held?.R.a as BodyEnd; // whatever lies in front of the ankle
  const from = at(end.i).distanceTo(camera.position);
  // Ten notches ask for 1.5 m less. The first also marks the length as chosen; until then it would
  // follow the hand.
  for (let n = 0; n < 10; n++) {
    input.wheel = -1;
    frame();
  }
  for (let n = 0; n < 120; n++) frame();
  expect(at(end.i).distanceTo(camera.position)).toBeLessThan(from - 0.7);
  expect(end.hold.f).toBe(S.drag.maxForce); // no stronger than the wand

  // More than 30.3 m from the body, which is MAXL plus three times the stretch: there the end
  // slips through the hand.
  camera.position.z = 34; // at once out of reach
  frame();
  expect([game.ropes.held, game.ropes.list.length]).toEqual([null, 0]);
});

test('a reeled rope slips through the hand of who walks away from a wall, and is dropped', () => {
  click(2, 1, WALL);
  input.wheel = -3;
  frame();
  runRopes(game, 1);
  const [rope] = game.ropes.list;
  camera.position.z = 2;
  for (let n = 0; n < 60; n++) frame();
  // Each time the pull stretches it by more than 0.1 m, L and `want` are both set to the distance
  // less 0.1 m.
  expect(rope.ex).toBeCloseTo(0.1, 1); // nor does it reel itself in again
  expect(rope.want).toBe(rope.L);
  input.vmouse(2, true);
  frame();
  // Read from the ropes, since the right button is handled in their own update and not as a click.
  expect([game.ropes.lastAction, game.ropes.list.length]).toEqual(['rope.drop', 0]);
});

test('a short rope that is nailed far away reels itself in, and tears nothing off', () => {
  click(...at(P.WRI_L).toArray());
  input.wheel = -15;
  frame();
  expect(click(3.5, 2, WALL)).toBe('rope.pin');
  const [rope] = game.ropes.list;
  // Nailing raises L to the gap but leaves `want` short, so the rope starts without a jerk and
  // then winds in.
  expect(rope.ex).toBeLessThan(0.1);
  expect(rope.want).toBeLessThan(rope.L - 0.5);
  runRopes(game, 8);
  expect(rope.L).toBeCloseTo(rope.want);
  expect(h.rag.anyCut).toBe(false);
});

test('a rope to the own hand strangles nobody', () => {
  const { rope } = tie(P.HEAD, bodyEnd(h, P.FA_L));
  expect((rope.b as BodyEnd).i).toBe(P.WRI_L); // the end of the bone that was clicked
  rope.change(-0.4);
  runRopes(game, 1);
  // That it is taut shows that the neck is spared because both ends are on one body, not because
  // of slack.
  expect([rope.ex > 0, h.phys.neckPress]).toEqual([true, 0]);
});

test('who is cut loose stays in the hand that holds him', () => {
  tie(P.HEAD, nail(0, 3, -2.5)).rope.change(-0.5);
  runRopes(game, 3);
  // Stands for the player's grip: clear frees whoever hung, except the one that the drag tool
  // holds.
  game.drag.grab = { h, i: P.CHEST, dist: 2 };
  game.drag.target.copy(at(P.CHEST));
  game.ropes.clear();
  expect(h.grabbed).toBe(true);
});

test('ropes go with the thing they are nailed to', () => {
  const audio = vi.spyOn(game.audio, 'click');
  const owner = {};
  const mover = game.world.movers.add({ half: [0.5, 0.5, 0.5], owner });
  mover.pos.set(1.5, 1, -2);
  game.world.movers.sync();
  expect(click(1.5, 1, -1.5)).toBe('rope.pin');
  expect(audio).toHaveBeenLastCalledWith(0.35);
  const [rope] = game.ropes.list;
  // The nail is kept relative to the mover, so its end moves 0.5 m along with it.
  mover.pos.x = 2;
  expect(endAt(rope.a, new Vector3()).toArray()).toEqual([
    expect.closeTo(2, 1),
    expect.closeTo(1, 1),
    expect.closeTo(-1.5),
  ]);
  game.ropes.forgetOwner(owner);
  expect([game.ropes.list.length, game.ropes.held]).toEqual([0, null]);

  click(2, 1, -1.5);
  // An inactive mover retires its ends, and the next substep removes the rope without any call to
  // forgetOwner.
  mover.active = false;
  runRopes(game, 0.1);
  expect(game.ropes.list).toEqual([]);
});
