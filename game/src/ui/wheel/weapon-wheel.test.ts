/*
 * Drives the weapon wheel with hand-made input: key states, mouse travel and wheel notches are
 * written into an Input, and each simulated frame calls update once. The wheel learns of a press
 * or release only at the next frame, so the order of steps matters within a test. Game, input and
 * wheel are made anew before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { Input } from '../../core/input';
import { Game } from '../../game';
import { ICON } from './icons';
import { WeaponWheel } from './weapon-wheel';

let game: Game;
let input: Input;
let wheel: WeaponWheel;

beforeEach(() => {
  game = new Game();
  Object.assign(game, { player: { ads: false, vehicle: null } });
  input = new Input({} as HTMLCanvasElement);
  wheel = new WeaponWheel(game);
});

/** One frame with the mouse moved by so many pixels. */
function frame({ x = 0, y = 0, notches = 0 } = {}): boolean {
  Object.assign(input.mouse, { dx: x, dy: y });
  input.wheel = notches;
  const open = wheel.update(1 / 60, input);
  input.endFrame();
  return open;
}

const press = () => input.vkey('KeyQ', true);
const release = () => {
  input.vkey('KeyQ', false);
  frame();
};

test('letting go takes what is pointed at; who aims opens nothing', () => {
  press();
  expect(frame()).toBe(true);
  // This is 30 px from the middle, just past STILL, so the category follows the angle of 60
  // degrees.
  frame({ x: 26, y: -15 }); // to the upper right: melee, which begins with the fists
  // Three notches in one frame still move one place, from the fists to the knife.
  frame({ notches: -3 });
  release();
  expect([game.tool, wheel.open]).toEqual(['knife', false]);

  press();
  frame();
  // With neither `fp` nor `_fpWas` set, the next update closes the wheel without applying
  // anything.
  Object.assign(game.player, { vehicle: { fp: false } }); // seen from behind the car
  frame({ x: 0, y: -60 });
  release();
  expect([game.tool, wheel.open]).toEqual(['knife', false]);

  Object.assign(game.player, { vehicle: null, ads: true });
  press();
  expect(frame()).toBe(false);
});

test('pushed out, the firearms open a ring of one group, where only its guns are chosen until the mouse comes back', () => {
  press();
  frame({ y: -140 });
  expect([wheel.exp, wheel.outer]).toEqual([true, 0]);
  // The pointer goes from 140 px above to 160 px below: half a turn, and 0.5 * 2 guns gives index
  // 1.
  frame({ y: 300 }); // across to the other side: no other category, the second pistol
  expect([wheel.hover, wheel.outer]).toEqual([0, 1]);
  frame({ notches: -1 }); // submachine guns
  release();
  expect(game.tool).toBe('mp5');

  press();
  frame({ y: -140 });
  // Only 40 px remain, less than PULLED.
  frame({ y: 100 });
  expect(wheel.exp).toBe(false);
});

test('everything on the wheel has its picture and its name', () => {
  wheel.addItemGun();
  const items = wheel.cats.flatMap((cat) => cat.items);
  const keys = items.map(({ tool, mode, spawn }) => spawn ?? (mode ? `drag.${mode}` : tool));
  expect(keys.filter((key) => !key || !ICON[key])).toEqual([]);
  const names = items.map((item) => wheel._itemName(item));
  expect(names.filter((name) => /^(tool|drag|c)\./.test(name))).toEqual([]); // a missing text's key
});
