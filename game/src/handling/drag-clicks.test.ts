/*
 * Points the wand at a body three metres ahead, presses the virtual button and checks what the
 * press did, and to whom. The camera is aimed first, then the wand reads the button in a frame of
 * its own. No physics runs in between, so a body part is still where the camera was turned to. A
 * test that needs another world calls setUp again, which replaces the game, input and body made
 * before it.
 */
import { PerspectiveCamera } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { trialWorld } from '../body/ragdoll/trial';
import { P } from '../body/skeleton/particles';
import { Input } from '../core/input';
import { S } from '../core/settings';
import { Doors } from '../doors/doors';
import { Factions } from '../factions/factions';
import type { Game } from '../game';
import { DragTool } from './drag-tool';
import { Restraints } from './restraints';

/**
 * Every active update overwrites this setting, and a new DragTool takes it as its base force, so
 * the first value is kept here and put back after each test.
 */
const { maxForce } = S.drag;

let game: Game;
let input: Input;
let body: TrialCreature;
const camera = new PerspectiveCamera();

beforeEach(() => setUp());
afterEach(() => {
  S.drag.maxForce = maxForce;
});

function setUp(world = trialWorld()): void {
  game = trialGame(world);
  game.factions = new Factions(game);
  game.restraints = new Restraints(game);
  game.drag = new DragTool(game);
  input = new Input({} as HTMLCanvasElement);
  camera.position.set(0, 1.6, 0);
  body = new TrialCreature(game, 0, -3);
}

function frame(): void {
  game.drag.update(1 / 60, input, camera, game.creatures, true);
  input.endFrame();
}

/**
 * `at` is a flat list of coordinates and `o` the place of an x in it, so particle i is found at 3
 * * i. A click that achieves nothing leaves lastAction as it was, so the code returned may be that
 * of an earlier click.
 */
function click(at: ArrayLike<number>, o: number): string {
  camera.lookAt(at[o], at[o + 1], at[o + 2]);
  camera.updateMatrixWorld();
  input.vmouse(0, true);
  frame();
  input.vmouse(0, false);
  frame();
  return game.drag.lastAction;
}

function pressL(): void {
  input.vkey('KeyL', true);
  frame();
  input.vkey('KeyL', false);
  frame();
}

test('the wand locks whom it is pointed at, after L without a mind', () => {
  const { drag } = game;
  drag.mode = 'pin';
  expect(click(body.rag.x, 3 * P.CHEST)).toBe('pin.on');
  pressL();
  expect(click(body.rag.x, 3 * P.CHEST)).toBe('lobo.on');
  expect([Boolean(body.pinned), body.puppet]).toEqual([true, true]);
  pressL();
  // With L switched back the click toggles the lock itself; taking the lock off must also give the
  // mind back.
  expect(click(body.rag.x, 3 * P.HEAD)).toBe('pin.off');
  expect([drag.lobo, body.pinned, body.puppet]).toEqual([false, null, false]);
  body.rag.reset(0, 0, -9, 0); // out of reach
  click(body.rag.x, 3 * P.CHEST);
  // The return value would still read 'pin.off' from the click before, so the body itself is
  // asked.
  expect(body.pinned).toBeNull();
});

test('it puts a weight on the body part, a second one beside it, and takes off what is clicked', () => {
  const { drag, restraints } = game;
  drag.mode = 'weight';
  expect(click(body.rag.x, 3 * P.TIB_L)).toBe('weight.on');
  const [first] = restraints.weights;
  expect(first.i).toBe(P.TIB_L);
  click(body.rag.x, 3 * P.CHEST);
  expect(restraints.weights.length).toBe(2);
  // Point 8 of a weight is its ball, and 3 * 8 = 24. A weight that is hit is taken off before a
  // new one could be added.
  expect(click(first.p, 24)).toBe('weight.off');
  expect(restraints.weights.map(({ i }) => i)).toEqual([P.CHEST]);
});

test.each([
  { between: 'nothing', met: ['grab', 'pin', 'weight'] },
  { between: 'a wall', met: [] },
  { between: 'a shut door', met: [] },
])('with $between before somebody, these modes get at them: $met', ({ between, met }) => {
  const reached = ['grab', 'pin', 'weight'].filter((mode) => {
    setUp(trialWorld(between === 'a wall' ? [[0, 2, -2, 4, 4, 0.2]] : []));
    if (between === 'a shut door') {
      // The leaf is 2 m high, and the view sinks from 1.6 m to 1.3 m over 3 m, so it meets the
      // door at about 1.4 m.
      game.doors = new Doors(game, [{ kind: 'wood', x: -0.45, z: -2, a0: 0, w: 0.9, h: 2 }], []);
    }
    game.drag.mode = mode;
    camera.lookAt(0, 1.3, -3);
    camera.updateMatrixWorld();
    // The button stays down: letting go would clear the grab before it is looked at.
    input.vmouse(0, true);
    frame();
    // Whichever the mode could have set counts as reached. A door that is seized goes to doorGrab,
    // so it doesn't pass for a grabbed body.
    return game.drag.grab ?? body.pinned ?? game.restraints.weights[0];
  });
  expect(reached).toEqual(met);
});

test.each([
  { what: 'in the open', wall: false },
  { what: 'behind a wall', wall: true },
])('a click on somebody $what reaches the teams', ({ wall }) => {
  setUp(trialWorld(wall ? [[0, 2, -2, 4, 4, 0.2]] : []));
  const clicked = vi.fn(() => 'team.red');
  // Only click is replaced, because the wand also reads other members of the teams in this mode.
  game.factions = Object.assign(new Factions(game), { click: clicked });
  game.drag.mode = 'team';
  expect(click(body.rag.x, 3 * P.CHEST)).toBe('team.red');
  // A wall doesn't swallow the click: the teams still get it, with null for the person.
  expect(clicked).toHaveBeenCalledExactlyOnceWith(wall ? null : body);
});
