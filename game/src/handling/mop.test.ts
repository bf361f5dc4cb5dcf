/*
 * Runs the mop over bodies, what is tied to them, and the floor, one frame at a time and without
 * physics. Aiming works as with the wand: turn the camera, press the virtual button, let the mop
 * read it. The results are read from the game's own lists of creatures, weights and ropes, so
 * these are built before the mop and are new for each test.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { LONG, P } from '../body/skeleton/particles';
import { Input } from '../core/input';
import { Excreta } from '../fx/excreta/excreta';
import { Shards } from '../fx/splinters';
import type { Game } from '../game';
import { Mop } from './mop';
import { Restraints } from './restraints';
import { bodyEnd, type RopeEnd } from './rope/ends';
import { Ropes } from './rope/ropes';

let game: Game;
let input: Input;
let mop: Mop;
const camera = new PerspectiveCamera();

beforeEach(() => {
  game = trialGame();
  game.excreta = new Excreta(game.world);
  game.shards = new Shards(game);
  // Takes the creature out of the list at once, so a test can see right after the click who is
  // left.
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
  };
  input = new Input({} as HTMLCanvasElement);
  game.restraints = new Restraints(game);
  game.ropes = new Ropes(game);
  mop = new Mop(game);
  camera.position.set(0, 1.6, 0);
});

function frame(): void {
  mop.update(1 / 60, input, camera, game.creatures, true);
  input.endFrame();
}

function click(body: TrialCreature, particle: number): void {
  // The view begins at the particle's x, so its first three numbers are the position.
  const [x, y, z] = body.rag.x.subarray(3 * particle);
  camera.lookAt(x, y, z);
  camera.updateMatrixWorld();
  input.vmouse(0, true);
  frame();
  input.vmouse(0, false);
  frame();
}

test('a click takes away the dead, and nobody who lives', () => {
  const body = new TrialCreature(game, 0, -2);
  click(body, P.CHEST);
  expect([game.creatures.length, body.sharkEaten]).toEqual([1, undefined]);

  // Nothing else changes between the two clicks, so death alone decides.
  body.phys.dead = true;
  click(body, P.CHEST);
  expect(game.creatures).toEqual([]);
});

test('a severed arm goes, with what is tied to it; its living owner stays, and keeps the rest', () => {
  const body = new TrialCreature(game, 0, -2);
  const { restraints, ropes } = game;
  const nail: RopeEnd = { k: 'world', p: new Vector3(0, 3, -2), n: new Vector3(0, -1, 0) };
  // One weight and one rope on each side of the cut: the wrist goes with the severed arm, the
  // ankle stays with the owner.
  for (const i of [P.WRI_L, P.ANK_R]) {
    restraints.addWeight(body, i);
    ropes.add(bodyEnd(body, i), nail, 4);
  }
  body.sever(LONG.HUMERUS_L, null);
  click(body, P.WRI_L);
  // Marked per particle: 1 at the wrist that was taken, 0 at the chest that stays.
  expect([game.creatures.length, body.sharkEaten?.[P.WRI_L], body.sharkEaten?.[P.CHEST]]).toEqual([1, 1, 0]);
  expect(restraints.weights.map(({ i }) => i)).toEqual([P.ANK_R]);
  expect(ropes.list.map(({ a }) => a.k === 'body' && a.i)).toEqual([P.ANK_R]);
});

test('a held button wipes the floor at the crosshair, as wide as the wheel says', () => {
  const wiped = vi.spyOn(game.blood, 'wipe');
  const swept = vi.spyOn(game.shards, 'wipe');
  camera.lookAt(0, 0, -2);
  camera.updateMatrixWorld();
  input.wheel = 1;
  // Never let go here, since wiping goes on while the button is down.
  input.vmouse(0, true);
  frame();
  expect([mop.hold, mop.label]).toEqual([true, '1.4 m']);
  // The skipped places are the x and z of the floor's normal and one more argument. The label
  // gives the width, the call the radius: 1.4 m makes 0.7.
  const [x, y, z, , ny, , radius] = wiped.mock.calls[0];
  expect([x, y, z, ny, radius]).toEqual([expect.closeTo(0), expect.closeTo(0), expect.closeTo(-2), 1, 0.7]);
  expect(swept).toHaveBeenCalledWith(x, y, z, radius, expect.closeTo(0.057, 3));
});
