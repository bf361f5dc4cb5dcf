/*
 * Builds the same hall on the ground and on a floor 1 m up, and compares what people do in both.
 * Random numbers are seeded alike for each height, so a difference in the results comes from the
 * height. The last test instead watches the raised floor's edge, from above and from below.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { randomizer } from '../../core/random';
import { Factions } from '../../factions/factions';
import { FireFX } from '../../fx/fire/fire-fx';
import { Player } from '../../player/player';
import { emptyCourse } from '../../world/course';
import { Nav } from '../../world/nav';
import { World } from '../../world/world';
import { trialGame } from '../creature/trial';
import { hideLevel } from './cover';
import { threatEye } from './looking';
import { addMind, live, type Minded, standPlayer } from './trial';

/** A hall with a wall, a crate and a pillar, on a floor `up` m over the ground. */
function hall(up: number) {
  const world = new World(null, null, {
    id: 'hall',
    build(W) {
      W.half = 14;
      if (up) W._box(0, up / 2, 0, 24, up, 24, 0xffffff);
      W._box(0, up + 1.5, 0, 4, 3, 0.2, 0xffffff);
      W._box(5, up + 0.55, 4, 1.4, 1.1, 1.4, 0xffffff);
      W._box(-5, up + 1.5, 4, 0.6, 3, 0.6, 0xffffff);
      return { ...emptyCourse(), walk: { x0: -10, x1: 10, z0: -10, z1: 10, y: up } };
    },
  });
  const game = trialGame(world);
  game.player = new Player(new PerspectiveCamera(75, 1, 0.03, 100), world);
  game.camera = game.player.camera;
  game.nav = new Nav(world);
  game.factions = new Factions(game);
  game.fire = new FireFX(game);
  // standPlayer is given no height, so the player is lifted onto the floor afterwards and the
  // camera brought along.
  standPlayer(game, 0, -8, { x: 0, z: 0 });
  game.player.position.y = up;
  game.player.syncCamera(0);
  return game;
}

function choices({ h, b }: Minded, up: number) {
  const pos = h.loco.root;
  const out: number[] = [];
  for (let seed = 1; seed <= 12; seed++) {
    // Seeding anew in each round keeps one extra draw from shifting all later rounds.
    vi.spyOn(Math, 'random').mockImplementation(randomizer(seed));
    b.hasDest = false;
    b._pickWander(pos);
    out.push(b.dest.x, b.dest.z);
    b._pickCover(pos);
    out.push(b.dest.x, b.dest.z, b.coverLevel);
    b.gazeT = 0;
    b._idleGaze(0.02, pos);
    // loco.look holds world heights, so the floor's own is taken off before the two halls are
    // compared.
    out.push(b.gaze.y < 0 ? b.gaze.y : h.loco.look.y - up);
  }
  const eye = threatEye(b, new Vector3());
  // Samples x = -9 to 9 behind the crate and the pillar, as seen from the threat's eyes: 19 values
  // at the end of the list, which the test slices off again.
  for (let x = -9; x < 10; x++) out.push(hideLevel(h.game, eye, x, 5.5));
  return out.map((value) => Math.round(1000 * value) / 1000);
}

test('on a raised floor people walk, hide, crouch and look as on the ground', () => {
  const [ground, raised] = [0, 1].map((up) => {
    vi.spyOn(Math, 'random').mockImplementation(randomizer(5));
    const game = hall(up);
    const who = addMind(game, { x: 2, y: up, z: 2 });
    who.b.threat.set(0, up, -8);
    who.b.knowsThreat = true;
    return choices(who, up);
  });
  expect(raised).toEqual(ground);
  expect(new Set(ground.slice(-19)).size).toBeGreaterThan(2); // crate and pillar hide more or less
});

test('somebody gets round a wall on a raised floor as fast', () => {
  const [ground, raised] = [0, 1].map((up) => {
    vi.spyOn(Math, 'random').mockImplementation(randomizer(3));
    const game = hall(up);
    standPlayer(game, 9, 9, { x: 12, z: 12 });
    // The wall spans x = -2 to 2 between start and goal, so the straight way is shut.
    const { h, b } = addMind(game, { x: 0.3, y: up, z: -1.5 });
    let arrived = Number.POSITIVE_INFINITY;
    live(game, 12, (t) => {
      b.idle = 0;
      b.dest.set(0, 0, 1.5);
      b.hasDest = true;
      // Keeps the first time only: once arrived is set, it is no longer above 12. Who never gets
      // there leaves Infinity, which fails the check on the ground.
      if (arrived > 12 && h.loco.root.z > 1.1) arrived = t;
    });
    return arrived;
  });
  expect(ground).toBeLessThan(12);
  expect(Math.abs(raised - ground)).toBeLessThan(1);
});

test('nobody walks off the raised floor, and who has fallen beside it does not push against it', () => {
  vi.spyOn(Math, 'random').mockImplementation(randomizer(4));
  const game = hall(1);
  standPlayer(game, 9, 0, { x: 0, z: 0 });
  const { h, b } = addMind(game, { x: -9, y: 1, z: 5 });
  live(game, 3, () => {
    b.onHeard(game.player.position, 9, 1);
    // The danger lies on the inner side, so that fleeing from it leads toward the edge at x = -12.
    b.danger.set(-7.5, 1, 5);
    b.dangerT = 1;
  });
  expect(h.loco.root.x).toBeGreaterThan(-12);
  expect(h.loco.root.y).toBeCloseTo(1, 1);

  const below = addMind(game, { x: -13, y: 0, z: 0 });
  let pushes = 0;
  live(game, 8, () => {
    // Counts frames within 0.4 m of the floor's side in which the person still wants to go into
    // it.
    if (below.h.want.x > 0.5 && below.h.loco.root.x > -12.4) pushes++;
  });
  expect(pushes).toBeLessThan(30);
});
