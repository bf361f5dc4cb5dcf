/*
 * Leads an animal with made-up key input and checks that it walks, rises, bites, pounces and lets
 * go as told. `led` hands over an input object that the animal keeps, so a test steers it by
 * changing that object between steps. Nothing here resets the keys that count for one frame, so
 * tests clear `fireJust` themselves after one update.
 */
import { expect, test } from 'vitest';
import type { Game } from '../../../game';
import { newPossessInput, type PossessInput } from '../../../player/chip/host-keys';
import { addPerson } from '../../human/test-hub';
import { live } from '../../mind/trial';
import type { Animal, AnimalKind } from '../animal';
import { addFierce, wildHub } from './trial';

function led(kind: AnimalKind = 'animal_l'): { game: Game; a: Animal; input: PossessInput } {
  const game = wildHub();
  const a = addFierce(game, kind);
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
  // `sprint` stays on, but `lead` runs only if `mag` is over 0.1, so this stops it.
  input.mag = input.mx = 0;
  live(game, 2); // a fall at a gallop may break its legs
  a.setState('fallen');
  live(game, 4);
  // It doesn't rise unasked: `lie` waits for Space.
  expect(a.state).toBe('fallen');
  input.jumpJust = true;
  live(game, 2.5);
  expect(a.state).toBe('calm');
});

// Either row rules out the pounce in `strike`: the small one because its victim lies, the large
// one because its pause is not over. Of the 9 s, about 3 pass in the test.
test.each([
  { what: 'a small one, which never pounces on who lies', kind: 'animal_s', z: 0.7, cd: 0 },
  { what: 'a large one that has just pounced', kind: 'animal_l', z: 1.1, cd: 9 },
] as const)('who lies before it is bitten at each click: $what', ({ kind, z, cd }) => {
  const { game, a, input } = led(kind);
  a.hunt.cd = cd;
  const victim = addPerson(game, { z });
  victim.setState('fallen');
  live(game, 1);
  for (let n = 1; n <= 3; n++) {
    // Read anew for each bite, since the victim may have moved. The low point makes `lead` put the
    // muzzle down, and 0.7 s gives it time to get there.
    input.aimPt.fromArray(victim.rag.x, 3 * victim.def.CHEST);
    live(game, 0.7);
    input.aimDir.set(0, -0.6, 0.8);
    input.fireJust = true;
    a.update(1 / 60);
    input.fireJust = false;
    expect([a.state, victim.wounds.length]).toEqual(['calm', n]);
  }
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
  // `hold` sets a pause of 1 s on letting go, and nothing later in that update shortens it.
  expect(a.hunt.cd).toBeCloseTo(1, 5);
});
