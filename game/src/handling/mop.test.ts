import { PerspectiveCamera } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { P } from '../body/skeleton/particles';
import { Input } from '../core/input';
import { Excreta } from '../fx/excreta/excreta';
import type { Game } from '../game';
import { Mop } from './mop';

let game: Game;
let input: Input;
let mop: Mop;
const camera = new PerspectiveCamera();

beforeEach(() => {
  game = trialGame();
  game.excreta = new Excreta(game.world);
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
  };
  input = Object.assign(Object.create(Input.prototype), {
    ...{ keys: new Set(), pressed: new Set(), released: new Set(), mouse: { dx: 0, dy: 0, buttons: 0 } },
    ...{ mousePressed: 0, mouseReleased: 0, wheel: 0, mirror: false },
  });
  mop = new Mop(game);
  camera.position.set(0, 1.6, 0);
});

function frame(): void {
  mop.update(1 / 60, input, camera, game.creatures, true);
  input.endFrame();
}

function click(body: TrialCreature, particle: number): void {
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

  body.phys.dead = true;
  click(body, P.CHEST);
  expect(game.creatures).toEqual([]);
});

test('a held button wipes the floor at the crosshair, as wide as the wheel says', () => {
  const wiped = vi.spyOn(game.blood, 'wipe');
  camera.lookAt(0, 0, -2);
  camera.updateMatrixWorld();
  input.wheel = 1;
  input.vmouse(0, true);
  frame();
  expect([mop.hold, mop.label]).toEqual([true, '1.4 m']);
  const [x, y, z, , ny, , radius] = wiped.mock.calls[0];
  expect([x, y, z, ny, radius]).toEqual([expect.closeTo(0), expect.closeTo(0), expect.closeTo(-2), 1, 0.7]);
});
