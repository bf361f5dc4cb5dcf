/*
 * Plays key presses and wheel picks through a ToolChoice on a fresh Game and compares the tool in
 * hand, the remembered items and the kind being spawned. The spawner is a small object over
 * `spawning`, so a test can read there what ToolChoice switched on or off.
 */
import { beforeEach, expect, test } from 'vitest';
import { Game } from '../game';
import { ToolChoice } from './tool-choice';

let game: Game;
let choice: ToolChoice;
let spawning: string | null;

beforeEach(() => {
  game = new Game();
  spawning = null;
  // Object.assign reads the properties of its source once, but `active` sits one level deeper and
  // stays a live getter.
  Object.assign(game, {
    spawner: {
      get active() {
        return spawning !== null;
      },
      activate(kind: string) {
        spawning = kind;
      },
      deactivate() {
        spawning = null;
      },
    },
  });
  choice = new ToolChoice(game);
});

test('a digit steps through the category in hand and returns to what another one remembers', () => {
  const pressed = (...cats: string[]) =>
    cats.map((cat) => {
      choice.hotkey(cat);
      return game.tool;
    });
  expect(pressed('firearm', 'thrown', 'thrown', 'firearm', 'thrown')).toEqual([
    'revolver',
    'rock',
    'grenade',
    'revolver',
    'grenade',
  ]);
  // The rocket is at place 10 of 11 firearms, so the step wraps: (10 + 1) % 11 is 0, the pistol.
  // The remembered revolver doesn't count, as a firearm is in hand.
  game.tool = 'rocket';
  expect(pressed('firearm')).toEqual(['pistol']);
});

test('what is spawned leaves the tool in hand; a digit then takes it up again without a step', () => {
  choice.choose(5, 1);
  expect([spawning, game.tool, choice._equippedCat()]).toEqual(['animal_l', 'pistol', 5]);
  choice.hotkey('firearm');
  expect([spawning, game.tool, choice._equippedCat()]).toEqual([null, 'pistol', 0]);
  // There are three kinds to spawn, so place 9 is empty and choose returns before it reaches the
  // spawner.
  choice.choose(5, 9);
  expect(spawning).toBeNull();
});

test('each group of guns returns the one last taken from it, while it is there', () => {
  const [guns] = choice.cats;
  const group = (id: string) => choice.groups(guns)?.find((g) => g.id === id);
  choice.select('ar');
  choice.select('pistol');
  const rifles = group('rifle');
  if (!rifles) throw new Error('There are rifles.');
  choice.setGroup(guns, rifles);
  expect(guns.items[guns.sel].tool).toBe('ar');

  expect(group('mods')).toBeUndefined();
  // The array stays the same one here; its new length is what makes groups() sort again.
  guns.items.push({ tool: 'mod:a:b', mod: true, icon: 'mod:a:b' });
  expect(group('mods')?.items).toEqual([guns.items.length - 1]);
  guns.items = guns.items.filter((item) => !item.mod && item.tool !== 'ar');
  expect(group('mods')).toBeUndefined();
  // `rifles` still lists places 4 and 5, now the ak and the shotgun. The remembered ar is at
  // neither, so the first place wins.
  choice.setGroup(guns, rifles);
  expect(guns.items[guns.sel].tool).toBe('ak');
});

test('the open ring picks from the group of the remembered gun', () => {
  choice.select('ak');
  choice.hover = 0;
  choice.exp = true;
  choice.outer = 1;
  choice._apply();
  expect(game.tool).toBe('ar');
});
