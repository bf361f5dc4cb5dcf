import { expect, test } from 'vitest';
import type { Game } from '../../../game';
import { newPossessInput } from '../../../player/chip/host-keys';
import type { PossessInput } from '../../../ports';
import { addPerson } from '../../human/test-hub';
import { live } from '../../mind/trial';
import type { Animal } from '../animal';
import { addFierce, wildHub } from './trial';

function led(): { game: Game; a: Animal; input: PossessInput } {
  const game = wildHub();
  const a = addFierce(game, 'animal_l');
  const input = newPossessInput();
  a.possessed = input;
  return { game, a, input };
}

const speed = ({ loco: { vel } }: Animal) => Math.hypot(vel.x, vel.z);

test('the keys walk it, run it, and get it up', () => {
  const { game, a, input } = led();
  Object.assign(input, { mx: 1, mag: 1 });
  live(game, 2);
  expect(speed(a)).toBeCloseTo(1.3, 1);
  input.sprint = true;
  live(game, 2);
  expect(speed(a)).toBeGreaterThan(8);
  expect(a.loco.root.x).toBeGreaterThan(5);
  input.mag = input.mx = 0;
  a.setState('fallen');
  live(game, 4);
  expect(a.state).toBe('fallen');
  input.jumpJust = true;
  live(game, 2.5);
  expect(a.state).toBe('calm');
});

test('left button: it pounces on who stands before it and holds on until Space', () => {
  const { game, a, input } = led();
  const victim = addPerson(game, { z: 1.4 });
  live(game, 0.5);
  expect(a.state).toBe('calm'); // hungry as it is
  input.fireJust = true;
  a.update(1 / 60);
  input.fireJust = false;
  expect([a.state, victim.grabbedBy]).toEqual(['maul', a]);
  live(game, 1.5);
  expect(victim.wounds.length).toBeGreaterThan(0);
  input.jumpJust = true;
  a.update(1 / 60);
  expect([a.state, victim.grabbedBy]).toEqual(['calm', null]);
  expect(a.hunt.cd).toBeCloseTo(1, 5);
});
