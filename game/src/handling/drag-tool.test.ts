/*
 * Carries and throws a body, a severed arm and a door with the wand while the world's physics
 * runs. A test sets buttons and view, then lets run() play whole frames, in which the wand moves
 * its target before the world is stepped. What counts is where things end up, so the limits are
 * wide ones on heights, distances and angles. All tests share the setting for the greatest force,
 * which is put back after each.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { LONG, P } from '../body/skeleton/particles';
import { Input } from '../core/input';
import { S } from '../core/settings';
import { Doors } from '../doors/doors';
import { Factions } from '../factions/factions';
import type { Game } from '../game';
import { runParts } from '../main/frame-parts';
import { FrameState } from '../main/frame-state';
import { WORLD } from '../main/step-world';
import { DragTool } from './drag-tool';

const FRAME = 1 / 60;
/**
 * At power 3 the wand leaves three times this value in the settings; the next DragTool would take
 * that as its base force.
 */
const { maxForce } = S.drag;

let game: Game;
let input: Input;
let camera: PerspectiveCamera;
let body: TrialCreature;
let f: FrameState;

beforeEach(() => {
  game = Object.assign(trialGame(), { grips: { update() {}, pre() {}, post() {} } });
  game.factions = new Factions(game);
  game.drag = new DragTool(game);
  input = new Input({} as HTMLCanvasElement);
  camera = new PerspectiveCamera();
  camera.position.set(0, 1.6, 0);
  body = new TrialCreature(game, 0, -1.8);
  f = new FrameState();
  lookAt(0, 1.3, -1.8);
});
afterEach(() => {
  S.drag.maxForce = maxForce;
});

function lookAt(x: number, y: number, z: number): void {
  camera.lookAt(x, y, z);
  camera.updateMatrixWorld();
}

/**
 * Input ends with each frame, while a button that was set down stays down until it is let go. A
 * part of a frame at the end is run as a whole one.
 */
function run(seconds: number): void {
  for (let t = 0; t < seconds; t += FRAME) {
    game.drag.update(FRAME, input, camera, game.creatures, true);
    input.endFrame();
    f.simDt = FRAME;
    runParts(WORLD, game, f);
  }
}

/**
 * A new vector each time, so a place noted earlier doesn't move along with the body.
 */
const at = (i: number) => new Vector3().fromArray(body.rag.x, 3 * i);

test('a body is lifted off its feet by the chest, and dropped when the button is let go', () => {
  input.vmouse(0, true);
  run(0.1);
  expect(game.drag.grab?.h).toBe(body);
  // Held 1.8 m away, the chest is now drawn to a height of about 1.6 + 1.8 * 1 / 2.06 = 2.47 m.
  lookAt(0, 2.6, -1.8);
  run(1.5);
  expect(Math.min(at(P.ANK_L).y, at(P.ANK_R).y)).toBeGreaterThan(0.25);
  input.vmouse(0, false);
  run(0.05);
  expect([game.drag.grab, body.grabbed]).toEqual([null, false]);
});

// `power` is a place in the wand's list of strengths, `charge` the seconds that F is held, 0 for
// the right button. 1.3 s is more than the 1.2 s of a full charge, so that throw starts at 13 *
// sqrt(3), about 22.5 m/s.
test.each([
  { what: 'the right button at normal strength', power: 1, charge: 0, far: [2.5, 6] },
  { what: 'the longest throw at the greatest strength', power: 3, charge: 1.3, far: [9, 30] },
])('$what throws a person', ({ power, charge, far: [least, most] }) => {
  game.drag.power = power;
  input.vmouse(0, true);
  run(0.1);
  lookAt(0, 1.8, -1.8);
  run(0.6);
  const from = at(P.PELVIS);
  if (charge) {
    input.vkey('KeyF', true);
    run(charge);
    // Letting go of F is what throws; the left button must still be down, or the body would just
    // be dropped.
    input.vkey('KeyF', false);
  } else input.vmouse(2, true);
  run(3);
  const flown = Math.hypot(at(P.PELVIS).x - from.x, at(P.PELVIS).z - from.z);
  expect(flown).toBeGreaterThan(least);
  expect(flown).toBeLessThan(most);
  expect(body.state).toBe('fallen');
});

test('a severed arm is taken up and thrown alone: its owner stands on', () => {
  body.sever(LONG.FOREARM_L, null);
  // Time for the arm to fall to the floor, where it is aimed at next.
  run(1.5);
  const { x, y, z } = at(P.WRI_L);
  expect(y).toBeLessThan(0.1);
  lookAt(x, y, z);
  input.vmouse(0, true);
  run(0.1);
  // The grab names the owner even for a lost limb, but he isn't marked as grabbed, as the wrist no
  // longer belongs to his main piece.
  expect([game.drag.grab?.h, body.grabbed]).toEqual([body, false]);
  lookAt(0, 1.8, -4);
  run(1);
  expect(at(P.WRI_L).y).toBeGreaterThan(1);
  input.vmouse(2, true);
  run(2);
  expect(at(P.WRI_L).distanceTo(at(P.PELVIS))).toBeGreaterThan(3);
  expect(body.state).toBe('calm');
  expect(at(P.HEAD).y).toBeGreaterThan(1.5);
});

test('a door before somebody is taken hold of first: it is pulled open, and shoved shut', () => {
  game.doors = new Doors(game, [{ kind: 'wood', x: -0.45, z: -1, a0: 0, w: 0.9, h: 2 }], []);
  const leaf = game.doors.doors[0].main;
  // Far from the edge at x = -0.45, and nearer than the body behind it.
  lookAt(0.3, 1, -1);
  input.vmouse(0, true);
  run(0.1);
  expect([game.drag.grab, game.drag.doorGrab?.d]).toEqual([null, leaf]);
  lookAt(-0.4, 1, -0.2);
  run(1.5);
  expect(leaf?.th).toBeLessThan(-0.5);
  const wide = leaf?.th;
  input.vmouse(2, true);
  run(0.3);
  expect(game.drag.doorGrab).toBeNull();
  // Opening made the angle negative, so a shove away from the player must raise it again.
  expect(leaf?.th).toBeGreaterThan((wide ?? 0) + 0.2);
});
