// warm-up.ts: grenades go off where nobody sees or hears them, and somebody is blown up, shot and cut for a second, high over
// the map and far from it. The browser translates what has run often: without this, the first grenade of a game cost four
// times as much as the next.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { traceShot } from '../../body/health/ballistics';
import { Human } from '../../body/human/human';
import { Brain } from '../../body/mind/brain';
import { keepSpare } from '../../body/skin/skin-draft';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { strikeBody } from '../bullets/body-hit';
import { RANGE } from '../bullets/shot-state';
import { gunOf } from '../carried/shared-guns';
import { shakeBody } from './bodies';
import { type Blast, explode } from './explosion';
import { type Burst, FASTEST, fragment } from './fragments';
import { overpressure, W_TNT } from './overpressure';
import { findTargets } from './targets';

const AWAY = 3000; // m, each way, and up: their blood is gone before it meets a floor
const FRAMES = 45; // that they live
const EVERY = 15; // frames from one charge to the next
const OUT_OF_EARSHOT = new Vector3(3 * AWAY, AWAY, 0); // from there even an explosion is inaudible
const FEW = 30; // fragments of one that meet nobody
const FROM = new Vector3(2, -0.5, 0); // m, from the hips
const BLEEDS = 0.1; // s that their blood is in the air
const STEP = 12; // m that a bullet flies in a frame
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
        explode(game, OUT_OF_EARSHOT, { frags: FEW });
        yield;
        leaveNoTrace(game, () => somebody.sever(n / EVERY, FROM, 1, null)); // an arm or a leg
        yield;
        keepSpare(game.creatures); // the cut took the skin that lay ready
        yield;
      }
      live(somebody);
      yield;
      leaveNoTrace(game, () => {
        strike(game, somebody, centre, Math.min(1 + n, FRAGMENTS));
        shoot(game, somebody, centre, n);
      });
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
  const targets = findTargets({ creatures: [c] }, centre, fragments, undefined);
  const burst: Burst = { k: 1, mass: 0.0003, decay: 6.5, bleed: undefined, targets, sent: 0 };
  const way = new Vector3();
  for (let n = 0; n < fragments; n++) {
    way.fromArray(c.rag.x, 3 * ((5 * n) % c.def.NP)).sub(centre);
    fragment(game, burst, centre, way.normalize(), FASTEST);
  }
}

/** A rifle's bullet, through another part each time, and on through the open air. */
function shoot(game: Game, c: Creature, from: Vector3, n: number): void {
  const gun = gunOf(game, 'ak');
  const way = new Vector3().fromArray(c.rag.x, 3 * ((7 * n) % c.def.NP)).sub(from);
  const shot = gun.shot(from, way.normalize());
  shot.npc = true;
  const { o, dir, budget } = shot;
  const trace = traceShot(c, o.x, o.y, o.z, dir.x, dir.y, dir.z, RANGE, budget, gun.W.boneCostCm);
  if (trace) strikeBody(gun, shot, c, trace, RANGE);
  gun.step(shot, STEP);
}

/** Their blood is soon gone, and the player hasn't met them. */
function leaveNoTrace(game: Game, harm: () => void): void {
  const { lastTouched } = game;
  const { drops } = game.blood;
  const before = drops.n;
  harm();
  drops.life.fill(BLEEDS, before, drops.n);
  game.lastTouched = lastTouched;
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
