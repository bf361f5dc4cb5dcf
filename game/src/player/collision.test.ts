/*
 * Drives a simulated player with held keys through rooms built for one test or through the whole
 * lab, and checks where body and eye end up. `hold` names the keys that are down, `play` runs that
 * many seconds at a given frame rate, and its callback checks limits during the run that the final
 * position would not show. Many cases repeat at several frame rates, because steps of another
 * length meet edges at other places. Sizes, speed and clipping live in the shared settings `S`, so
 * they are put back after each test.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { standingBody, trialWorld } from '../body/ragdoll/trial';
import { S } from '../core/settings';
import { World } from '../world/world';
import type { Bystander } from './bystanders';
import { TrialPlayer } from './trial';

/**
 * Forward is (-sin yaw, -cos yaw) over the ground: yaw π gives (0, 1), and -π/2 gives (1, 0),
 * which is +X.
 */
const NORTH = Math.PI; // yaw of a view along +Z
const EAST = -Math.PI / 2;
const RATES = [20, 30, 60, 144];

/**
 * Read once, before a test changes them, so that `setSize` scales the original measures and
 * repeated calls don't multiply.
 */
const { height, radius } = S.player;
/**
 * Both settings must change together: the cylinder's radius is `S.player.radius` * `_size` /
 * `playerSize`, so at size 5 somebody whose `_size` is still 1 keeps the normal radius.
 */
const setSize = (size: number) => {
  S.debug.playerSize = size;
  Object.assign(S.player, { height: height * size, radius: radius * size });
};

afterEach(() => {
  S.debug.noClip = false;
  S.debug.playerSpeed = 1;
  setSize(1);
});

test('a walk through the lab ends in the same place at every frame rate', () => {
  const world = new World(null);
  const ends = RATES.map((fps) => {
    const p = new TrialPlayer(world, { x: 2, y: 0, z: -9 }, NORTH);
    p.hold('KeyW').play(2, fps);
    // Forward is now (cos 0.4, -sin 0.4), about (0.92, -0.39): mostly into the wall, with a share
    // left over for sliding along it.
    p.yaw = EAST + 0.4; // into the low wall at x = 4.9, and along it
    p.hold('KeyW', 'ShiftLeft').play(1.2, fps);
    p.hold('KeyW', 'KeyD').play(0.5, fps);
    return p.hold().play(0.5, fps).position.toArray();
  });
  for (const [x, y, z] of ends) {
    expect(x).toBeCloseTo(4.575, 2);
    expect(y).toBe(0);
    // The way slid along the wall may differ by up to 12 cm from the run at 60 frames/s, which is
    // `ends[2]`.
    expect(Math.abs(z - ends[2][2])).toBeLessThan(0.12);
  }
});

test('nobody gets over the outer walls of the lab, and everybody into its tunnels', () => {
  const world = new World(null);
  const goes = (y: number, z: number) =>
    new TrialPlayer(world, { x: 58, y, z }, EAST).hold('KeyW').play(2.5, 60).position.x;
  expect(goes(12, 0)).toBeCloseTo(59.7);
  expect(goes(0, 36)).toBeGreaterThan(60.5);
  // The walk that has just been stopped at 59.7 is repeated from the same place, so clipping alone
  // makes the difference.
  S.debug.noClip = true;
  expect(goes(12, 0)).toBeGreaterThan(61); // through everything, and back
});

// A sprint is 6 m/s. At 5 times that and 20 frames/s, one frame covers 1.5 m, thirty times the
// thickness of these walls.
test.each([
  { speed: 1, fps: 20 },
  { speed: 5, fps: 20 },
  { speed: 5, fps: 60 },
])('nobody sprints through a thin wall at $speed times the speed and $fps frames/s', ({ speed, fps }) => {
  S.debug.playerSpeed = speed;
  // A box is given by its centre and then its full size, in x, y, z. The four walls are 5 cm thick
  // and close a square.
  const walls = [-2, 2].flatMap((at) => [
    [at, 1, 0, 0.05, 2, 4.05] as const,
    [0, 1, at, 4.05, 2, 0.05] as const,
  ]);
  const world = trialWorld(walls);
  // 24 directions, 15° apart, so that walls are met head-on, at a slant and in the corners.
  for (let way = 0; way < 24; way++) {
    const p = new TrialPlayer(world, { x: 0, y: 0, z: 0 }, (way * Math.PI) / 12);
    p.hold('KeyW', 'ShiftLeft').play(1.5, fps, () => {
      // The inner faces are at 1.975 m; less the radius of 0.3 m, the centre may come to 1.675.
      expect(Math.max(Math.abs(p.position.x), Math.abs(p.position.z))).toBeLessThan(1.68);
    });
  }
});

// `fills` is the `_size` expected while the chosen size is 5: indoors it stays 1, outside there is
// room to step away from the wall and grow.
test.each([
  { where: 'in a room', half: 2, roof: true, x: 1.5, fills: 1 },
  { where: 'in a narrow passage', half: 0.6, roof: false, x: 0.2, fills: 1 },
  { where: 'outside, beside a wall', half: 2, roof: true, x: 2.4, fills: 5 },
])('who has been a giant $where is on the same side of its walls', ({ half, roof, x, fills }) => {
  const walls = [-half, half].flatMap((at) => [
    [at, 1.3, 0, 0.1, 2.6, 2 * half] as const,
    [0, 1.3, at, 2 * half, 2.6, 0.1] as const,
  ]);
  // A giant's radius of 1.5 m would fit between walls 3.9 m apart, so in the room it is the roof,
  // from 2.6 m up, that refuses the growth. The passage is 1.1 m wide and needs none.
  const world = trialWorld(roof ? [...walls, [0, 2.7, 0, 2 * half, 0.2, 2 * half]] : walls);
  for (let way = 0; way < 8; way++) {
    const p = new TrialPlayer(world, { x, y: 0, z: 0 }, (way * Math.PI) / 4).play(0.1, 60);
    const isInside = () => Math.max(Math.abs(p.position.x), Math.abs(p.position.z)) < half;
    setSize(5);
    p.hold('KeyW').play(1, 60, () => expect(isInside()).toBe(x < half));
    expect(p._size).toBe(fills);
    setSize(1);
    p.hold().play(0.5, 60);
    // Shrinking again must not leave anybody behind a wall: the side is the same as at the start.
    expect([isInside(), p._size]).toEqual([x < half, 1]);
  }
});

test.each([30, 60, 144])('a wall of many boxes is as smooth as one, at %i frames/s', (fps) => {
  // Boxes 1 m wide stand side by side, with a seam at each metre. Their faces are at z = -0.9,
  // which the player touches from the start.
  const pieces = Array.from({ length: 30 }, (_, i) => [20 - i, 1, -1, 1, 2, 0.2] as const);
  const p = new TrialPlayer(trialWorld(pieces), { x: -5, y: 0, z: -0.6 }, -0.2);
  p.hold('KeyW', 'ShiftLeft').play(1, fps);
  const from = p.position.x;
  p.play(3, fps);
  // Only the part of the sprint along the wall remains: 3 s * 6 m/s * sin 0.2 is about 3.58 m.
  // Catching on a seam would shorten it.
  expect(p.position.x - from).toBeCloseTo(3 * 6 * Math.sin(0.2), 1);
});

describe('between a wall and a table', () => {
  // The wall's face is at x = 0 and the table begins at 0.3, so the gap is half as wide as the
  // player. The table's top is at 0.8.
  const world = trialWorld([
    [-1, 1.5, 0, 2, 3, 8],
    [0.8, 0.4, 0, 1, 0.8, 2],
  ]);

  test.each([30, 60, 144])('nobody falls into the narrow gap, at %i frames/s', (fps) => {
    const p = new TrialPlayer(world, { x: 0.8, y: 0.8, z: 0 }, Math.PI / 2);
    p.hold('KeyW').play(1, fps, () => expect(p.position.y).toBeCloseTo(0.8));
    // The wall stops the centre one radius away, just at the table's edge, where the feet must
    // stay up.
    expect(p.position.x).toBeCloseTo(0.3);
    p.hold('Space').play(2, fps);
    expect(p.position.y).toBeCloseTo(0.8);
  });

  test('who stands there nevertheless keeps the eye out of the wall', () => {
    const p = new TrialPlayer(world, { x: 0.15, y: 0, z: 0 }, Math.PI / 2).hold('KeyW').play(1, 60);
    expect(p.position.y).toBe(0);
    // The faces are 15 cm away on either side, so both push. The wall reaches over the head and
    // pushes last, which decides in its favour.
    expect(p.eyePos.x).toBeGreaterThan(0.2);
  });
});

test.each([30, 60, 144])(
  'who pushes into a gap between two posts stands still there, at %i frames/s',
  (fps) => {
    for (let gap = 0.08; gap < 0.5; gap += 0.06) {
      // The posts' inner faces are at ±gap/2, and the widest gap is still narrower than the
      // player's 0.6 m. Starting 2 cm off the middle makes them meet one post before the other.
      const posts = [-1, 1].map((s) => [s * (0.05 + gap / 2), 1, 0, 0.1, 2, 0.1] as const);
      const p = new TrialPlayer(trialWorld(posts), { x: 0.02, y: 0, z: 1 }).hold('KeyW').play(2, fps);
      const { x, z } = p.position;
      // Freed of one post after the other, the player would tremble between them. Velocity is
      // zeroed in such a notch instead.
      p.play(0.5, fps, () => expect(Math.hypot(p.position.x - x, p.position.z - z)).toBeLessThan(0.001));
    }
  },
);

test.each([30, 60, 144])(
  'brushing against a board at breast height never ducks the view, at %i frames/s',
  (fps) => {
    const board = trialWorld([[0, 1.01, 0, 0.4, 0.02, 0.3]]);
    // The offsets run from one grazing pass to the other: half the board, 0.2 m, plus the radius
    // is 0.5 m. Taken for a ceiling, the board at 1 m would pull the whole body down.
    for (let off = -0.5; off < 0.5; off += 0.07) {
      const p = new TrialPlayer(board, { x: off, y: 0, z: 2 }).hold('KeyW', 'ShiftLeft');
      p.play(0.8, fps, () => expect(p.eyePos.y).toBeGreaterThan(S.player.eyeHeight - 0.08));
    }
  },
);

test.each([30, 60, 144])(
  'wading down a ramp along the pool wall is one smooth walk, at %i frames/s',
  (fps) => {
    const p = new TrialPlayer(new World(null), { x: 20.5, y: 0, z: -41.95 }, EAST)
      .hold('KeyW')
      .play(0.1, fps);
    let { z } = p.position;
    p.play(1.5, fps, () => {
      // As the ramp sinks, the wall beside it gets in the way by up to 25 cm. That push has to be
      // spread over frames, none faster than a walk.
      expect(p.position.z - z).toBeLessThan(S.player.walkSpeed / fps);
      z = p.position.z;
    });
    expect(z).toBeCloseTo(-41.7);
  },
);

describe('ledges', () => {
  // The box's top is at `height` and its near face at z = -1.5. A step of 0.42 m is walked up, 0.5
  // m needs a jump.
  test.each([
    { height: 0.42, jump: false, up: true },
    { height: 0.5, jump: false, up: false },
    { height: 0.5, jump: true, up: true },
    { height: 0.3, jump: false, up: false, size: 0.1 }, // over their head
  ])('of $height m, with a jump: $jump', ({ height, jump, up, size = 1 }) => {
    setSize(size);
    const p = new TrialPlayer(trialWorld([[0, height / 2, -3, 4, height, 3]]), { x: 0, y: 0, z: 0 });
    p.hold('KeyW').play(0.1, 60);
    if (jump) p.hold('KeyW', 'Space');
    p.play(1, 60);
    expect(p.position.y).toBeCloseTo(up ? height : 0, 5);
  });

  // At 20 frames/s, anything faster than 2 m/s passes the floor's whole 10 cm within one frame,
  // and this fall is 37 m.
  test('a long fall ends on a thin floor even at 20 frames/s', () => {
    const p = new TrialPlayer(trialWorld([[0, 3, 0, 4, 0.1, 4]]), { x: 0, y: 40, z: 0 });
    p.play(4, 20);
    expect(p.position.y).toBeCloseTo(3.05, 5);
  });

  test.each([30, 60, 144])('who barely steps off one is never thrown aside, at %i frames/s', (fps) => {
    const platform = trialWorld([[0, 0.5, 0, 4, 1, 4]]);
    // The edge is at z = -2. These starts let a walk of 0.12 s end with the feet more or less far
    // over it.
    for (let before = 0.2; before < 0.45; before += 0.01) {
      const p = new TrialPlayer(platform, { x: 0, y: 1, z: before - 2 });
      let z = p.position.z;
      const slides = () => {
        // Bounds the movement away from the platform: a push by a whole radius in one frame would
        // exceed it.
        expect(z - p.position.z).toBeLessThan(S.player.walkSpeed / fps);
        z = p.position.z;
      };
      p.hold('KeyW').play(0.12, fps, slides).hold().play(1, fps, slides);
    }
  });

  test.each([30, 60, 144])('a jump that falls short of one slides down its side, at %i frames/s', (fps) => {
    const crate = trialWorld([[0, 0.7, -3, 4, 1.4, 2]]);
    for (let before = 0.3; before < 2; before += 0.1) {
      const p = new TrialPlayer(crate, { x: 0, y: 0, z: before - 2 }).play(0.1, fps);
      let z = p.position.z;
      p.hold('KeyW', 'Space').play(1, fps, () => {
        // Only movement back from the crate, towards +Z, is bounded; the approach itself is free.
        expect(p.position.z - z).toBeLessThan(S.player.walkSpeed / fps);
        z = p.position.z;
      });
    }
  });

  test.each([30, 60, 144])('the eye is carried up and down stairs without a jolt at %i frames/s', (fps) => {
    const world = new World(null);
    const p = new TrialPlayer(world, { x: 22.6, y: 0, z: -12 }, EAST).play(0.2, fps);
    let before = p.eyePos.y;
    // At 60 frames/s the limit is 0.35 * (1 - e^(-16/60)), about 8 cm a frame. The 0.35 leaves 10
    // cm over one stair for a gap not yet closed when the next comes.
    const steady = () => {
      // The eye closes its gap to a stair of 25 cm at 16/s and never moves faster than that.
      expect(Math.abs(p.eyePos.y - before)).toBeLessThan(0.35 * (1 - Math.exp(-16 / fps)));
      before = p.eyePos.y;
    };
    p.hold('KeyW').play(4, fps, steady);
    expect(p.position.y).toBeCloseTo(3.25);
    p.yaw += Math.PI;
    p.play(4, fps, steady);
    expect(p.position.y).toBeLessThan(0.3);
  });
});

test.each([30, 60, 144])('who jumps just beside a lintel is led past it, at %i frames/s', (fps) => {
  const lintel = trialWorld([[0, 2.45, -1, 2, 0.7, 0.2]]);
  // The lintel's face is at z = -0.9, so these starts are 0.2 to 0.4 m from it: from within the
  // head's 0.21 m to beyond the shoulders' 0.3 m.
  for (let z = -0.7; z < -0.5; z += 0.02) {
    const p = new TrialPlayer(lintel, { x: 0, y: 0, z }).play(0.1, fps).hold('Space');
    let last = z;
    p.play(0.9, fps, () => {
      expect(Math.abs(p.position.z - last)).toBeLessThan(2 / fps);
      last = p.position.z;
    });
  }
});

test('a low beam stops who stands and keeps down who crawled under it', () => {
  const p = new TrialPlayer(trialWorld([[0, 1.75, -2, 4, 0.5, 1]]), { x: 0, y: 0, z: 0 });
  p.hold('KeyW').play(1, 60);
  // The beam's near face is at -1.5 and its lower edge at 1.5 m, so a standing player stops one
  // radius short.
  expect(p.position.z).toBeCloseTo(-1.2);
  p.hold('KeyW', 'KeyC').play(0.8, 60);
  // With all keys released, the low ceiling alone holds the crouch.
  p.hold().play(1, 60);
  expect(p.position.z).toBeLessThan(-1.5);
  expect(p.crouch).toBeGreaterThan(0.9);
  p.hold('Space').play(0.5, 60, () => expect(p.eyePos.y).toBeLessThan(1.45)); // a hop doesn't lift the eye into it
  // Walking on leads out beyond the far side at z = -2.5, where the crouch may end.
  p.hold('KeyW').play(2, 60);
  expect(p.crouch).toBeLessThan(0.01);
});

test('somebody in the way is pushed and gives way, somebody on the ground is stepped over', () => {
  const world = trialWorld();
  const body = standingBody(world, 0, -1);
  const shoves: number[][] = [];
  const person = {
    def: body.def,
    rag: body,
    onShove: (...push: (number | string)[]) => shoves.push(push.slice(0, 3).map(Number)),
  };
  const p = new TrialPlayer(world, { x: 0.05, y: 0, z: 0 });
  p.hold('KeyW').play(0.4, 60, undefined, [person]);
  const [, dz, speed] = shoves[0];
  expect(dz).toBeLessThan(-0.9);
  expect(speed).toBeGreaterThan(1);

  // Coordinates lie in one array as x, y, z, so every third one from index 1 is a height. At a
  // tenth of it the body lies flat.
  for (let y = 1; y < body.x.length; y += 3) body.x[y] *= 0.1;
  shoves.length = 0;
  p.play(1, 60, undefined, [person]);
  expect(shoves).toEqual([]);
  expect(p.position.z).toBeLessThan(-2);
});

test.each([30, 60, 144])('who gets up underfoot makes the player step aside, at %i frames/s', (fps) => {
  const world = trialWorld();
  const body = standingBody(world, 0, 0);
  const p = new TrialPlayer(world, { x: 0, y: 0, z: 0.05 });
  let z = 0.05;
  const steps = () => {
    expect(p.position.z - z).toBeLessThan(S.player.walkSpeed / fps);
    z = p.position.z;
  };
  // The body stands almost exactly where the player does, yet the way out must take several frames
  // at no more than a walk.
  p.play(1, fps, steps, [{ def: body.def, rag: body }]);
  expect(z).toBeGreaterThan(0.4);
});

test.each([30, 60, 144])(
  'people feel the same push at %i frames/s, and none is saved up in frozen time',
  (fps) => {
    const world = trialWorld([[0, 1, 1.3, 4, 2, 1]]); // a wall behind the player, who would else back off
    const body = standingBody(world, 0, 0);
    const people = [{ def: body.def, rag: body }];
    // Index of the force along z on the body's `CORE` point. The player stands on the +Z side, so
    // pushes are negative and `felt` subtracts them.
    const push = body.def.CORE * 3 + 2;
    const p = new TrialPlayer(world, { x: 0, y: 0, z: 0.5 }).hold('KeyW');
    let felt = 0;
    const physics = () => {
      felt -= body.ext[push];
      // Forces add up in `ext` until somebody clears them, as a physics step would.
      body.ext.fill(0);
    };
    p.play(1, fps, physics, people);
    // The sum over one second must be the same from 30 frames as from 144, so a frame's push has
    // to shrink with its length.
    expect(felt / 60).toBeGreaterThan(400);
    expect(felt / 60).toBeLessThan(470);
    // Nobody clears the forces during these 2 s, so without a limit they would pile up frame by
    // frame.
    p.play(2, fps, undefined, people);
    expect(-body.ext[push]).toBeLessThan(1000);
  },
);

test('a train that meets the player throws them aside and shakes the view', () => {
  const world = trialWorld();
  const train = world.movers.add({ half: [1.5, 1.5, 4] });
  train.pos.set(0, 1.5, 0);
  train.vel.set(0, 0, 20);
  // The train's side is at x = 1.5 and needs the centre at 1.8: the player starts 20 cm too near,
  // and one frame must settle it.
  const p = new TrialPlayer(world, { x: 1.6, y: 0, z: 0 }).play(1 / 60, 60);
  expect(p.position.x).toBeCloseTo(1.8);
  expect(p.velocity.x).toBeGreaterThan(7);
  // Shake is a tenth of the hit, at most 1.5. `playerHit` must be back at 0, or the next frame
  // would count the same hit again.
  expect([p.shake > 1, p.shake <= 1.5, p.onGround, world.movers.playerHit]).toEqual([true, true, false, 0]);
  let now = 0;
  // A clock that advances by 1/60 s at each reading, so that what is read from it doesn't depend
  // on how fast the test runs.
  vi.spyOn(performance, 'now').mockImplementation(() => now++ * (1000 / 60));
  const looks: number[] = [];
  p.play(0.2, 60, () => looks.push(p.camera.rotation.x));
  expect(Math.max(...looks) - Math.min(...looks)).toBeGreaterThan(0.02);
});

test.each([30, 60, 144])('nobody falls between two containers that nearly touch, at %i frames/s', (fps) => {
  const world = trialWorld();
  const sides = [-1, 1].map((side) => {
    const box = world.movers.add({ half: [1.3, 1.22, 6] });
    // The inner sides are at ±0.13, which leaves a gap of 26 cm; the tops are at 2.44 m.
    box.pos.set(side * (1.3 + 0.13), 1.22, 0);
    return box.pos;
  });
  const covers = (x: number, r: number) => sides.find((at) => Math.abs(x - at.x) < 1.3 + r);
  world.dyn = {
    lastHit: null,
    lastSph: null,
    raycast: () => Number.POSITIVE_INFINITY,
    groundAt: (x, _z, fromY, g) => (covers(x, 0) && fromY > 2.39 ? 2.44 : g),
    // Pushes only below 2.14 m, the top less the 0.3 m that walkers pass over. Testing the gap
    // asks at 2.44 - 0.06 - 0.3 = 2.08 m, so it does get pushed, and from both sides in turn.
    pushCircle(p, r) {
      const box = p.y < 2.14 && covers(p.x, r);
      if (box) p.x = box.x + Math.sign(p.x - box.x) * (1.3 + r);
      return Boolean(box);
    },
    blocks: () => false,
  };
  const p = new TrialPlayer(world, { x: -1, y: 2.44, z: 0 }, EAST).hold('KeyW');
  p.play(0.8, fps, () => expect(p.position.y).toBeCloseTo(2.44));
  expect(p.position.x).toBeGreaterThan(1);
  p.hold().play(0.5, fps);
  // Put over the middle of the gap, where a jump has to land on both edges again.
  p.position.x = 0;
  p.hold('Space').play(2, fps);
  p.hold().play(1, fps);
  expect(p.position.x).toBeCloseTo(0, 1);
  expect(p.position.y).toBeCloseTo(2.44);
});

// Each arrival drives the player towards -Z, so one check serves them all.
test.each<{ what: string; comes(world: World, p: TrialPlayer, people: Bystander[]): void }>([
  {
    what: 'a trolley',
    comes({ movers }) {
      movers.add({ half: [0.5, 0.5, 0.5] }).pos.set(0, 0.5, 0.6);
      movers.sync();
    },
  },
  {
    what: 'somebody',
    comes(world, _, people) {
      const rag = standingBody(world, 0, 0.3);
      people.push({ rag, def: rag.def });
    },
  },
  { what: 'a blast', comes: (_, p) => p.velocity.set(0, 2, -3) },
  { what: 'a key', comes: (_, p) => p.hold('KeyW') },
])('who has long stood still is moved by $what in the same frame', ({ comes }) => {
  const world = trialWorld();
  const p = new TrialPlayer(world, { x: 0, y: 0, z: 0 }).play(1, 60);
  // Shows that a player at rest with nothing near skips collision altogether; the single frame
  // below must notice the change at once.
  const collide = vi.spyOn(p, '_collide');
  p.play(1, 60);
  expect(collide).not.toHaveBeenCalled(); // nothing is near
  const people: Bystander[] = [];
  comes(world, p, people);
  p.play(1 / 60, 60, undefined, people);
  expect(p.position.z).toBeLessThan(-0.001);
});
