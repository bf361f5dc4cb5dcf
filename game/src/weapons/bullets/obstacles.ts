// obstacles.ts: what a bullet may meet before the first body: how each kind is found, and what it and the bullet do
// to each other. Of all that lie ahead the nearest counts, whatever its kind.

import type { MapHitTarget } from '../../ports';
import { carAhead } from '../../world/first-hit';
import type { Weapon } from '../weapon';
import {
  advance,
  energy,
  pass,
  passOrEnd,
  piercesArmour,
  type ShotState,
  stop,
  throughWalls,
} from './shot-state';
import { isLessLethal } from './special-rounds';

const HELD_REACH = 0.05; // m: held things lie just behind the first skin

/**
 * The bullet meets the nearest thing within `reach` m, where the first body stands; without one this stretch ends
 * after `limit` m. False, and nothing is changed, where the way is clear.
 */
export function meetNearest(w: Weapon, st: ShotState, reach: number, limit: number): boolean {
  let nearest: Obstacle | null = null;
  let free = reach;
  for (const obstacle of OBSTACLES) {
    const t = obstacle.look(w, st, free, limit);
    if (t < 0) continue;
    nearest = obstacle;
    free = Math.min(free, t);
  }
  nearest?.strike(w, st);
  return nearest !== null;
}

interface Obstacle {
  /** Metres to the nearest of its kind within `reach`, or -1. It changes nothing. */
  look(w: Weapon, st: ShotState, reach: number, limit: number): number;
  /** The bullet arrives at what the last look has found, and is stopped or sent on beyond it. */
  strike(w: Weapon, st: ShotState): void;
}

/** One kind of thing. `find` first leaves out by a ball or box whatever the ray can't meet: it is asked for each shot. */
function obstacle<Hit extends { t: number }>(
  find: (w: Weapon, st: ShotState, reach: number, limit: number) => Hit | null | undefined,
  meet: (w: Weapon, st: ShotState, hit: Hit) => void,
): Obstacle {
  let found: Hit | null = null; // until it is struck: what then goes off may fire another bullet
  return {
    look(w, st, reach, limit) {
      found = find(w, st, reach, limit) ?? null;
      return found ? found.t : -1;
    },
    strike(w, st) {
      const hit = found;
      found = null;
      if (hit) meet(w, st, hit);
    },
  };
}

const explosive = obstacle(
  ({ game }, st, reach) => game.grenades.rayC4(st.o, st.dir, reach),
  ({ game }, st, { t, glass, g }) => {
    advance(st, t);
    game.grenades.shotC4(g);
    if (glass) {
      game.audio.impact('glass', st.o);
      pass(st, 0.08, 0.92);
    } else stop(st);
  },
);

const heldWeapon = obstacle(
  ({ game }, st, reach, limit) =>
    game.armsRay?.(game, st.o, st.dir, Math.min(limit, reach + HELD_REACH), st.skip, st.armSelf),
  ({ game }, st, hit) => {
    advance(st, hit.t);
    st.armSelf = hit.W;
    if (game.armsShot?.(hit, st.o, st.dir, st.W.bulletMass * st.speed, st.by)) pass(st, 0.06, 0.92);
    else stop(st);
  },
);

const craneGlass = obstacle(
  ({ game }, st, reach) => game.crane?.rayGlass(st.o, st.dir, reach),
  ({ game }, st, hit) => {
    const { t } = hit;
    game.crane?.glassHit(hit, energy(st), st.dir);
    pass(st, t + 0.01, 0.9);
  },
);

/** Things in the airliner or the maze. */
const mapObject = obstacle(
  ({ game }, st, reach) =>
    throughWalls(st) ? null : (game.plane ?? game.backrooms)?.ray(st.o, st.dir, reach),
  ({ game }, st, hit) => {
    advance(st, hit.t);
    const place: MapHitTarget | null = game.plane ?? game.backrooms;
    const k = place?.shot(hit, st.o, st.dir, energy(st)) ?? 0;
    if (k > 0) passOrEnd(st, 0.02, k);
    else stop(st);
  },
);

const doorOrGlass = obstacle(
  ({ game }, st, reach) => (throughWalls(st) ? null : game.doors?.raycast(st.o, st.dir, reach)),
  ({ game: { doors } }, st, hit) => {
    const through = hit.t1 - hit.t;
    advance(st, hit.t);
    // A slow, heavy round works by its momentum, and goes on wherever anything gets through.
    const less = isLessLethal(st.round);
    const left = doors?.shot(hit, st.o, st.dir, st.speed, st.W.bulletMass * (less ? 8 : 1)) ?? 0;
    if (st.round === 'dragon') doors?.dragon(hit, st.o, st.dir, st.speed);
    const k = less && left > 0 ? Math.max(left, 0.5) : left;
    if (k <= 0) {
      stop(st);
      return;
    }
    passOrEnd(st, through + 0.005, k);
    st.budget *= k * k;
  },
);

const vehicle = obstacle(
  ({ game }, st, reach) => carAhead(game, st.o, st.dir, reach, st.skipCar, true, false),
  (_w, st, hit) => {
    advance(st, hit.t);
    if (!hit.car.shot(hit, st.o, st.dir, false, energy(st), piercesArmour(st))) {
      stop(st); // a tyre, or armour that holds
      return;
    }
    passOrEnd(st, 0.01, 0.85 * (hit.slow ?? 1));
    st.budget--;
    if (st.budget <= 0) st.alive = false;
  },
);

/** In this order they are looked for: no look may ask doors or vehicles again, whose hits are shared records. */
const OBSTACLES: readonly Obstacle[] = [explosive, heldWeapon, craneGlass, mapObject, doorOrGlass, vehicle];
