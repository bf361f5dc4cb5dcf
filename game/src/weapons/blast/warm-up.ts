// warm-up.ts: somebody whom nobody sees or hears is blown up and lives on for a second, high over the map and far from it.
// The browser translates what has run often: without this, the first grenade of a game cost four times as much as the next.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { Human } from '../../body/human/human';
import { Brain } from '../../body/mind/brain';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { shakeBody } from './bodies';
import type { Blast } from './explosion';
import { type Burst, FASTEST, fragment } from './fragments';
import { overpressure, W_TNT } from './overpressure';
import { findTargets } from './targets';

const AWAY = 3000; // m, each way, and up: their blood is gone before it meets a floor
const FRAMES = 45; // that they live
const EVERY = 15; // frames from one charge to the next
const FROM = new Vector3(2, -0.5, 0); // m, from the hips
const BLEEDS = 0.1; // s that their blood is in the air
const FRAGMENTS = 12; // a frame, but fewer in the first, whose every line is new

export function* warmUpBlasts(game: Game): Generator<undefined> {
  const somebody = new Human(game, 0, AWAY, AWAY, 0, AWAY);
  somebody.mesh.visible = false;
  somebody.brain = new Brain(somebody);
  try {
    yield;
    for (let n = 0; n < FRAMES; n++) {
      const centre = rootOf(somebody, new Vector3()).add(FROM);
      if (n % EVERY === 0) {
        shakeBody(game, grenadeAt(centre), somebody, false);
        yield;
      }
      live(somebody);
      yield;
      strike(game, somebody, centre, Math.min(1 + n, FRAGMENTS));
      yield;
    }
  } finally {
    somebody.dispose();
  }
}

const grenadeAt = (centre: Vector3): Blast => ({
  centre,
  wet: false,
  tnt: W_TNT,
  big: 1,
  felt: 1,
  OP: (r) => overpressure(r),
  opts: {},
});

function strike(game: Game, c: Creature, centre: Vector3, fragments: number): void {
  const { lastTouched } = game;
  const { drops } = game.blood;
  const before = drops.n;
  const targets = findTargets({ creatures: [c] }, centre, fragments, undefined);
  const burst: Burst = { k: 1, mass: 0.0003, decay: 6.5, bleed: undefined, targets, sent: 0 };
  const way = new Vector3();
  for (let n = 0; n < fragments; n++) {
    way.fromArray(c.rag.x, 3 * ((5 * n) % c.def.NP)).sub(centre);
    fragment(game, burst, centre, way.normalize(), FASTEST);
  }
  drops.life.fill(BLEEDS, before, drops.n);
  game.lastTouched = lastTouched; // the player hasn't met them
}

/** As in a frame of the game, to which they don't belong. */
function live(c: Creature): void {
  const h = 1 / S.sim.physicsHz;
  c.update(2 * h);
  for (let n = 0; n < 2; n++) {
    c.preStep();
    c.rag.step(h);
  }
  c.post(2 * h);
}
