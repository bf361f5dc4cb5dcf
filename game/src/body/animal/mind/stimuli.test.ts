/*
 * Puts animals into small trial games, gives their minds a stimulus and checks the fear, the state
 * and the movement that follow. A table sends each stimulus to four characters, and again to the
 * same animal once it has turned. The later tests mostly let the game run for some seconds, since
 * fleeing, tiring and charging take many frames. Where a stimulus is repeated with no frame
 * between, nothing fades, and the expected numbers follow from the formulas in stimuli.ts alone.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Car } from '../../../cars/car';
import type { Game } from '../../../game';
import { addPerson } from '../../human/test-hub';
import { live, standPlayer } from '../../mind/trial';
import { Zombie } from '../../zombie/record';
import type { Animal } from '../animal';
import type { AnimalBrain } from './animal-brain';
import { addWild, wildHub } from './trial';

const FRAME = 1 / 60;

const WHO = {
  large: (game: Game) => addWild(game, 'animal_l'),
  small: (game: Game) => addWild(game, 'animal_s'),
  fierce(game: Game): Animal {
    const a = addWild(game, 'animal_l');
    a.brain.fierce = true;
    return a;
  },
  fighter(game: Game): Animal {
    const a = addWild(game, 'animal_l');
    game.factions.click(a);
    game.factions.start();
    return a;
  },
};

/**
 * Holds just the fields that a horn reads. At heading 0 the car's line runs along +z, through an
 * animal at the origin.
 */
const car = { pos: new Vector3(0, 0, -8), heading: 0, spec: { len: 4 } } as unknown as Car;

/**
 * What is left after one frame, with fear rounded to two places.
 */
type Answer = readonly [fear: number, state: string];

test.each<{ what: string; tell(b: AnimalBrain, at: Vector3): void } & Record<keyof typeof WHO, Answer>>([
  {
    what: 'a shot right beside it',
    tell: (b, at) => b.onHeard(at, 0),
    large: [0.35, 'alert'],
    small: [0.8, 'flee'],
    fierce: [0.15, 'calm'],
    fighter: [0.15, 'calm'],
  },
  {
    what: 'a hit by the player, 9 m away',
    // 9 m is beyond the 8 m within which a large one may charge, so chance has no part in this
    // row. Fear is lifted from 0 to 1, then by 0.3.
    tell: (b, at) => b.onHit(at),
    large: [1.3, 'flee'],
    small: [1.3, 'flee'],
    fierce: [0.7, 'flee'],
    fighter: [0.25, 'calm'],
  },
  {
    what: 'somebody else who is hit 5 m away',
    // 0.5 * exp(-5 / 10) is 0.303: times 0.7 it gives the large one 0.21, times 1.6 the small one
    // 0.49.
    tell: (b, at) => b.onWitness(at, 5),
    large: [0.21, 'calm'],
    small: [0.49, 'flee'],
    fierce: [0, 'calm'],
    fighter: [0, 'calm'],
  },
  {
    what: 'the horn of a car that comes its way',
    tell: (b) => b.onHorn(car, 6, 0.2, true),
    large: [0.25, 'calm'],
    small: [0.58, 'flee'],
    fierce: [0, 'calm'],
    fighter: [0.25, 'calm'],
  },
  {
    what: 'the horn of a car beside it',
    // The small one's 0.4 is below the 0.45 at which a frame turns calm into flight. It runs
    // because a horn asks for no more than 0.3.
    tell: (b) => b.onHorn(car, 0, 3, false),
    large: [0.18, 'calm'],
    small: [0.4, 'flee'],
    fierce: [0, 'calm'],
    fighter: [0.18, 'calm'],
  },
  {
    what: 'a grenade',
    tell: (b) => b.onDanger(new Vector3(0, 0, 8), 9, 2),
    large: [0.5, 'flee'],
    small: [0.5, 'flee'],
    fierce: [0.5, 'flee'],
    fighter: [0.5, 'flee'],
  },
  {
    what: 'a grenade out of reach',
    tell: (b) => b.onDanger(new Vector3(0, 0, 9.5), 9, 2),
    large: [0, 'calm'],
    small: [0, 'calm'],
    fierce: [0, 'calm'],
    fighter: [0, 'calm'],
  },
])('$what', ({ tell, ...answers }) => {
  // A new game for each, so that neither fear nor a started fight passes from one character to the
  // next.
  for (const who of ['large', 'small', 'fierce', 'fighter'] as const) {
    const game = wildHub();
    standPlayer(game, 0, 9, { x: 0, z: 0 });
    const a = WHO[who](game);
    tell(a.brain, game.player.position);
    a.update(FRAME);
    const [fear, state] = answers[who];
    expect([who, a.state]).toEqual([who, state]);
    // The tolerance is half of 10^-1.9, about 0.0063. Two full places would be too strict: the
    // large one beside the horn gets 0.175, which the table gives as 0.18.
    expect(a.brain.fear).toBeCloseTo(fear, 1.9);
    // Once turned, the same animal must ignore the same stimulus, so fear has to stay at exactly
    // 0.
    a.zombie = new Zombie(false);
    a.brain.fear = 0;
    tell(a.brain, game.player.position);
    expect(a.brain.fear).toBe(0);
  }
});

test('out of the way of a car that hoots, it is aside within two seconds, on the side where it stood', () => {
  const game = wildHub();
  const a = addWild(game, 'animal_s', { x: 0.4, z: 0 });
  // 0.4 m is well outside the 0.05 m middle, so its place decides the side and its id has no say.
  a.brain.onHorn(car, 6, 0.4, true);
  live(game, 2);
  expect(a.loco.root.x).toBeGreaterThan(1.5);
});

test('a short fire in its fur sends it running; a long run tires it', () => {
  const game = wildHub();
  const a = addWild(game, 'animal_l');
  for (let i = 0; i < a.def.NP; i++) a.ignite(i, 0.6);
  const seen = new Set<string>();
  live(game, 4, () => seen.add(a.state));
  expect([seen.has('burning'), a.burning, a.state]).toEqual([true, 0, 'flee']);
  a.brain.stamina = 1;
  // Fear is set anew all the time, else it would fade and the animal would stop running before it
  // tires.
  live(game, 12, () => {
    a.brain.fear = 1.2;
  });
  expect(a.brain.stamina).toBeLessThan(0.9);
});

test('it gets used to distant shots, until it is hit', () => {
  const { brain } = addWild(wildHub(), 'animal_s');
  // Fear starts from 0 each time, because a fright adds to what is there and is capped.
  const fright = (): number => {
    brain.fear = 0;
    brain.onHeard(new Vector3(0, 0, 10), 10);
    return brain.fear;
  };
  const first = fright();
  // Each shot from beyond 8 m adds 0.05 to the habit, which reaches its limit of 0.6 after twelve.
  // 1 - 0.6 leaves the 0.4 of the first fright.
  for (let n = 0; n < 14; n++) fright();
  expect(fright() / first).toBeCloseTo(0.4, 2);
  brain.onHit(new Vector3());
  expect(fright()).toBeCloseTo(first, 5);
});

test('of a hundred large ones that are hit from near, about 45 charge; none from far, none that lies', () => {
  const game = wildHub();
  const a = addWild(game, 'animal_l');
  const charges = (from: number, state: 'calm' | 'fallen'): number => {
    let n = 0;
    for (let k = 0; k < 100; k++) {
      // The state is set back before each hit, since the last one left it charging or fleeing. No
      // frame runs, so the animal stays at the origin and `from` is the distance.
      a.setState(state);
      a.brain.onHit(new Vector3(0, 1.5, from));
      if (a.state === 'charge') n++;
    }
    return n;
  };
  expect(charges(9, 'calm')).toBe(0);
  const near = charges(7, 'calm');
  // The chance is 0.45 a hit, so a hundred hits give 45 with a spread of about 5. The bounds leave
  // 12 to both sides.
  expect(near).toBeGreaterThan(33);
  expect(near).toBeLessThan(57);
  expect(charges(7, 'fallen')).toBe(0);
});

test('a charge throws the player back, with the muzzle', () => {
  const game = wildHub();
  const { player } = game;
  standPlayer(game, 0, 7, { x: 0, z: 0 });
  const a = addWild(game, 'animal_l', { heading: 1 });
  // A hit leads to a charge by chance, so it is repeated from calm until one does.
  while (a.state !== 'charge') {
    a.setState('calm');
    a.brain.onHit(player.position);
  }
  let away = 0; // m to the loins
  live(game, 3, () => {
    // Taken once, at the first moment the player moves away. More than 1.2 m shows that the front
    // end struck, not the middle of the body.
    if (away === 0 && player.velocity.z > 0) away = player.position.z - a.loco.root.z;
  });
  expect(away).toBeGreaterThan(1.2);
  expect(player.velocity.z).toBeGreaterThan(5);
  expect(player.velocity.y).toBeCloseTo(2.5, 5);
  expect(a.state).toBe('flee');
});

/**
 * Shared by all rows. The minds copy it, so flattening a threat below doesn't move it.
 */
const AT = new Vector3(0, 0, 3);

test.each<{ what: string; frighten(a: Animal, game: Game): void }>([
  {
    what: 'who bit it',
    frighten(a, game) {
      const biter = addWild(game, 'animal_s', AT);
      biter.brain.idle = 99;
      a.brain.onHit(new Vector3(0, 0.5, 3), false, biter);
    },
  },
  {
    what: 'one who has turned',
    frighten(_a, game) {
      addPerson(game, AT).zombie = new Zombie(true);
    },
  },
  { what: 'a grenade', frighten: (a) => a.brain.onDanger(AT, 9, 3) },
])('it flees from $what, wherever the player is, and not past it', ({ frighten }) => {
  const game = wildHub();
  // The player stands on the far side of the animal. One that feared the player by default would
  // run towards AT and fail.
  standPlayer(game, 0, -6, { x: 0, z: 0 });
  const a = addWild(game, 'animal_s');
  frighten(a, game);
  const { brain, loco, rag } = a;
  let nearest = 9;
  live(game, 3, () => {
    nearest = Math.min(nearest, Math.hypot(rag.x[0] - AT.x, rag.x[2] - AT.z));
  });
  // A grenade sets the danger and not the threat, hence the condition. Height is dropped because
  // only the place on the ground counts.
  if (brain.knowsThreat) expect(brain.threat.setY(0).distanceTo(AT)).toBeLessThan(1);
  // It starts 3 m away, so it may swing less than 1 m nearer while it turns.
  expect(nearest).toBeGreaterThan(2);
  expect(loco.root.distanceTo(AT)).toBeGreaterThan(9);
});
