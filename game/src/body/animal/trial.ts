// trial.ts: animals that do as they are told, in a game without a page: for tests, benches and scenes.

import type { Game } from '../../game';
import { Animal, type AnimalKind } from './animal';
import { AnimalBrain } from './mind/animal-brain';

type Order = (a: Animal, dt: number) => void;

/** Keeps on its legs what can stand, and gets up. */
class LedMind extends AnimalBrain {
  constructor(
    a: Animal,
    private readonly order: Order | null,
  ) {
    super(a);
  }

  override update(dt: number): void {
    const { a } = this;
    const { loco, phys } = a;
    a.want.set(0, 0, 0);
    loco.lookActive = false;
    loco.headDown = loco.crouch = 0;
    if (phys.dead) a.setState('dead');
    else if (phys.conscious < 0.3) a.setState('unconscious');
    else if (a.state === 'getup' && loco.mode === 'stand') a.setState('calm');
    this.order?.(a, dt);
  }
}

export interface Standing {
  x?: number;
  z?: number;
  heading?: number;
  y?: number; // m, ground under the paws
}

export function addAnimal(
  game: Game,
  kind: AnimalKind,
  { x = 0, z = 0, heading = 0, y = 0 }: Standing = {},
  order: Order | null = null,
): Animal {
  const a = new Animal(game, game._id++, kind, x, z, heading, y);
  a.brain = new LedMind(a, order);
  game.creatures.push(a);
  return a;
}
