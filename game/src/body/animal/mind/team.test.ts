/*
 * Sets one large animal against another on two sides and follows the fight from truce to mauling
 * to flight. The tests steer it through the faction calls, through blood and through hits, then
 * read the state, foe and place of each animal. Stretches of simulated time matter, because a foe
 * is chosen anew at intervals and not in every frame.
 */
import { expect, test } from 'vitest';
import type { Game } from '../../../game';
import { live } from '../../mind/trial';
import type { Animal } from '../animal';
import { addWild, wildHub } from './trial';

/**
 * Both start with heading 2, facing neither each other nor away, so they must turn before they can
 * stand face to face.
 */
function sides(apart: number): { game: Game; red: Animal; blue: Animal } {
  const game = wildHub();
  const red = addWild(game, 'animal_l', { heading: 2 });
  const blue = addWild(game, 'animal_l', { z: apart, heading: 2 });
  game.factions.assign(red, 'red');
  game.factions.assign(blue, 'blue');
  return { game, red, blue };
}

test('in a truce two sides stand and growl at each other; when the fight goes on they maul', () => {
  const { game, red, blue } = sides(6);
  const { factions } = game;
  const growls = new Set<string>();
  game.audio.vocal = (kind) => {
    growls.add(kind);
  };
  factions.start();
  factions.truce();
  live(game, 8, () => expect([red.state, blue.state]).toEqual(['alert', 'alert']));
  expect(red.loco.heading).toBeCloseTo(0, 0);
  // Blue looks along -z, which may be read as +π or -π.
  expect(Math.abs(blue.loco.heading)).toBeCloseTo(Math.PI, 0);
  expect(red.loco.root.distanceTo(blue.loco.root)).toBeCloseTo(6, 0);
  expect(growls).toContain('growl');
  factions.start();
  live(game, 6);
  expect(red.wounds.length + blue.wounds.length).toBeGreaterThan(3);
});

test('who has lost too much blood lets go, flees from the other side, and stays out of the fight', () => {
  const { game, red, blue } = sides(4);
  game.factions.start();
  blue.fx = null; // fights nobody
  live(game, 3, () => {
    // Puts the blood just below the 0.55 at which breaksOff gives up, and does so during a maul,
    // so that there is a victim to let go.
    if (red.state === 'maul') red.phys.blood *= 0.54 / red.phys.vf;
  });
  live(game, 8);
  expect(blue.grabbedBy ?? null).toBeNull();
  expect(red.fx?.out).toBe('flee');
  expect(red.state).toBe('flee');
  expect(red.loco.root.distanceTo(blue.loco.root)).toBeGreaterThan(8);
});

test('it turns on who bites it, though another foe is nearer', () => {
  const { game, red, blue } = sides(5);
  const biter = addWild(game, 'animal_s', { z: -8 });
  game.factions.assign(biter, 'blue');
  game.factions.start();
  red.update(1 / 60);
  expect(red.fx?.foe?.id).toBe(blue.id);
  red.brain.onHit(biter.loco.root, false, biter);
  // Longer than the 0.8 s that may pass until the next choice of foe, and shorter than the 4 s for
  // which a bite is remembered.
  live(game, 1);
  expect(red.fx?.foe?.id).toBe(biter.id);
});
