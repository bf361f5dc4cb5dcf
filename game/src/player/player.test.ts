/*
 * Plays short stretches of simulated time with held keys and mouse movement, then compares the
 * player's position, speed, view and state with worked values. A trial player is put into a small
 * world of boxes, told which keys are down, and stepped at a chosen frame rate; a callback samples
 * values that peak between start and end. The settings object is shared by the tests, so whatever
 * one of them changes must be put back before the next.
 */
import { Quaternion, Vector3 } from 'three';
import { afterEach, describe, expect, test } from 'vitest';
import { trialWorld } from '../body/ragdoll/trial';
import { zoomedFov } from '../core/maths';
import { S } from '../core/settings';
import { platform } from '../world/maps/platform/platform';
import { World } from '../world/world';
import { TrialPlayer } from './trial';

const ORIGIN = { x: 0, y: 0, z: 0 };
/**
 * Flat ground without obstacles. Boxes passed to `trialWorld` are centre x, y, z, then full width,
 * height and depth.
 */
const open = trialWorld();
/**
 * Read before a test scales them, so that the cleanup has the ordinary size to restore.
 */
const { height, radius } = S.player;

afterEach(() => {
  S.debug.noClip = false;
  S.debug.gravity = S.debug.playerSize = S.debug.jumpBonus = 1;
  Object.assign(S.player, { height, radius });
  S.player.bodycam = false;
  S.player.bobAmount = 1;
});

// Opposite keys cancel, and a diagonal is no faster than straight ahead. Sprinting needs the left
// Shift and a forward direction, and crouching overrides it.
test.each([
  { keys: ['KeyW'], speed: 3.2 },
  { keys: ['KeyW', 'KeyS'], speed: 0 },
  { keys: ['KeyW', 'KeyA'], speed: 3.2 },
  { keys: ['KeyW', 'ShiftLeft'], speed: 6 },
  { keys: ['KeyS', 'ShiftLeft'], speed: 3.2 },
  { keys: ['KeyW', 'ShiftRight'], speed: 3.2 },
  { keys: ['KeyW', 'ShiftLeft', 'KeyC'], speed: 1.6 },
])('$keys: $speed m/s', ({ keys, speed }) => {
  const p = new TrialPlayer(open, ORIGIN).hold(...keys).play(1.5, 60);
  expect(p.speed2D).toBeCloseTo(speed, 2);
});

test('a jump starts faster for a giant, and nobody floats away without gravity', () => {
  S.debug.playerSize = 4;
  S.debug.gravity = 0;
  const p = new TrialPlayer(open, ORIGIN)
    .play(0.1, 60)
    .hold('Space')
    .play(1 / 60, 60);
  expect(p.velocity.y).toBeCloseTo(9.2);
  p.play(1, 60);
  // Gravity set to 0 still pulls with 3 % of its normal strength: after one second 9.2 has become
  // about 8.91 m/s.
  expect(p.velocity.y).toBeCloseTo(9.2 - 0.03 * 9.81);
});

test('a jump is as high and a kick as strong at every frame rate', () => {
  const felt = [20, 30, 60, 144].map((fps) => {
    const p = new TrialPlayer(open, ORIGIN).play(0.1, fps);
    let top = 0;
    p.hold('Space').play(1, fps, () => {
      top = Math.max(top, p.position.y);
    });
    let kick = 0;
    p.addRecoil(10, 0, 0);
    p.play(0.3, fps, () => {
      kick = Math.max(kick, p.punchPitch);
    });
    return { top, kick };
  });
  for (const { top, kick } of felt) {
    // The ballistic height v² / 2g: 4.6 m/s gives 21.16 / 19.62 = 1.08 m.
    expect(top).toBeCloseTo(4.6 ** 2 / (2 * 9.81), 2);
    // Measured against the run at 144 frames/s. At 20 frames/s samples are 50 ms apart and can
    // miss the peak, hence the tolerance of a tenth.
    expect(kick / felt[3].kick).toBeGreaterThan(0.9);
  }
});

describe('the view', () => {
  // Raising the sights lowers the sensitivity linearly, 1 - 0.35 * 0.8 = 0.72; the scope's zoom
  // counts only at full blend.
  test.each([
    { what: 'from the hip', blend: 0, zoom: 4, factor: 1 },
    { what: 'half raised', blend: 0.8, zoom: 4, factor: 0.72 },
    { what: 'through a 4x scope', blend: 1, zoom: 4, factor: 0.65 / 3.4 },
  ])('turns with the mouse $what', ({ blend, zoom, factor }) => {
    const p = new TrialPlayer(open, ORIGIN);
    p.adsBlend = blend;
    p.scopeZoom = zoom;
    p.input.mouse.dx = -100;
    p.update(1 / 60, p.input, []);
    expect(p.yaw).toBeCloseTo(0.22 * factor);
  });

  test('narrows through a scope to its own field', () => {
    const p = new TrialPlayer(open, ORIGIN);
    p.adsBlend = 1;
    p.scopeZoom = 4;
    p.syncCamera(0);
    expect(p.camera.fov).toBeCloseTo(17.1, 1);
  });

  test('is narrowed from 70 degrees to 8 by a zoom of 10', () => {
    // The tangent of the half angle is divided, not the angle: 2 * atan(tan 35° / 10) = 8.01°,
    // where 70 / 10 would give 7.
    expect(zoomedFov(70, 10)).toBeCloseTo(8, 1);
  });

  test('leans only while aiming, and never through a wall', () => {
    // `x` is the near face: the box is 1 m wide, so its centre lies half a metre further.
    const wall = (x: number) => trialWorld([[x + 0.5, 1, 0, 1, 2, 4]]);
    const leaned = (world: typeof open, ads: boolean) => {
      const p = new TrialPlayer(world, ORIGIN);
      p.ads = ads;
      p.hold('KeyE').play(2, 60);
      return p.eyePos.x - p.position.x;
    };
    expect(leaned(open, false)).toBeCloseTo(0);
    expect(leaned(open, true)).toBeCloseTo(0.34);
    // The wall's face is at 0.4 m, so the eye stops 0.14 m short of it instead of reaching the
    // full 0.34.
    expect(leaned(wall(0.4), true)).toBeCloseTo(0.26);
  });

  test.each([30, 60, 144])('a lean past the end of a wall swings out and in, at %i frames/s', (fps) => {
    const end = { x: 0.3, z: 0 }; // of a wall on the right
    // The wall fills x 0.3 to 1.3 and z 0 to 2. The player starts beside it, and W takes him past
    // its end at z = 0, S back again.
    const p = new TrialPlayer(trialWorld([[0.8, 1, 1, 1, 2, 2]]), { x: 0, y: 0, z: 0.5 });
    const aim = () => {
      p.ads = true;
    };
    aim();
    p.hold('KeyE').play(1, fps, aim);
    const last = new Vector3();
    for (const key of ['KeyW', 'KeyS']) {
      last.subVectors(p.eyePos, p.position);
      p.hold('KeyE', key).play(0.7, fps, () => {
        aim();
        expect(Math.hypot(p.eyePos.x - end.x, p.eyePos.z - end.z)).toBeGreaterThan(0.05); // it sees no inside
        // The lean alone may move at up to 4 m/s, 0.067 m a frame at 60 frames/s. Taking the eye
        // relative to the feet keeps the walking out of it.
        expect(Math.abs(p.eyePos.x - p.position.x - last.x)).toBeLessThan(4 / fps);
        last.subVectors(p.eyePos, p.position);
      });
    }
  });

  test.each([
    { way: 'in a jump', keys: ['Space'], from: 0.2, height: 0, lag: [0, 0.001] },
    { way: 'in a fall', keys: ['KeyW'], from: 0.2, height: 0.4, lag: [0, 0.001] },
    { way: 'down a stair', keys: ['KeyW'], from: 0.2, height: 0.25, lag: [0.06, 0.12] },
    { way: 'up a stair', keys: ['KeyS'], from: -0.2, height: 0.25, lag: [0.15, 0.25] },
  ])('the eye lags $lag m behind the feet $way', ({ keys, from, height, lag: [least, most] }) => {
    // The head's bob would otherwise be counted as lag.
    S.player.bobAmount = 0;
    const stair = trialWorld([[0, height / 2, 2, 4, height, 4]]); // it ends at z = 0
    for (const fps of [60, 144]) {
      // A positive `from` starts on top of the block, a negative one on the ground in front of it.
      const p = new TrialPlayer(stair, { x: 0, y: from > 0 ? height : 0, z: from }).play(0.1, fps);
      let lag = 0;
      p.hold(...keys).play(1, fps, () => {
        lag = Math.max(lag, Math.abs(p.eyePos.y - p.position.y - S.player.eyeHeight));
      });
      expect(lag).toBeGreaterThanOrEqual(least);
      expect(lag).toBeLessThan(most);
    }
  });

  test('recoil moves the shot, and a part of the climb stays', () => {
    const p = new TrialPlayer(open, ORIGIN).play(0.1, 60);
    const shot = new Quaternion();
    // Needs a quaternion of its own: `aimQuat` writes into its argument, and `shot` is overwritten
    // by later calls.
    const still = p.aimQuat(new Quaternion());
    p.addRecoil(10, 0, 0.1);
    p.play(0.05, 60);
    expect(p.aimQuat(shot).angleTo(still)).toBeGreaterThan(0.1);
    p.play(2, 60);
    // Of the 10 degrees 30 % remain once the spring has settled: 3 degrees, or 0.052 rad.
    expect(p.aimQuat(shot).angleTo(still)).toBeCloseTo((0.3 * 10 * Math.PI) / 180, 3);
  });

  test('footsteps are heard while walking only', () => {
    const p = new TrialPlayer(open, ORIGIN);
    let steps = 0;
    p.onStep = () => steps++;
    p.play(2, 60);
    expect(steps).toBe(0);
    p.hold('KeyW').play(2, 60);
    expect(steps).toBeGreaterThan(7);
    expect(steps).toBeLessThan(11);
  });

  test('the gun of the chest camera moves first and the body follows from its edge', () => {
    S.player.bodycam = true;
    const p = new TrialPlayer(open, ORIGIN);
    p.input.mouse.dx = -100;
    p.play(1 / 60, 60);
    expect([p.yaw, p.aimYaw]).toEqual([0, 0.22]);
    p.input.mouse.dx = -100;
    p.play(1 / 60, 60);
    // Two movements of 0.22 make 0.44 rad. The gun may lead the body by 0.30, and the remaining
    // 0.14 turns the body.
    expect(p.yaw).toBeCloseTo(0.14);
    p.play(3, 60);
    expect(p.camera.rotation.y).toBeCloseTo(0.14, 2);
  });
});

describe('ladders', () => {
  // The ladder faces +z, toward the player, and its top at 3 m is level with the tower's. `tx` and
  // `tz` are where the climb ends.
  const ladder = { x: 0, z: -2, nx: 0, nz: 1, y0: 0, y1: 3, tx: 0, tz: -2.6 };
  const tower = trialWorld([[0, 1.5, -3.1, 3, 3, 2]]);
  tower.ladders.push(ladder);

  test('up to the platform, and backwards down again', () => {
    const p = new TrialPlayer(tower, { x: 0, y: 0, z: -1 }).hold('KeyW').play(1, 60);
    expect(p.onLadder).not.toBeNull();
    while (p.onLadder) p.play(1 / 60, 60);
    // Without keys the climb move ends exactly on the landing point; W would walk him on from
    // there.
    p.hold().play(1, 60);
    expect([p.position.y, p.position.z, p.onGround]).toEqual([3, -2.6, true]);
    p.hold('KeyS').play(2.8, 60);
    expect([p.position.y, p.onGround, p.onLadder]).toEqual([0, true, null]);
  });

  test('who flies off a ladder is not taken back to it', () => {
    const p = new TrialPlayer(tower, { x: 0, y: 0, z: -1 }).hold('KeyW').play(1, 60);
    S.debug.noClip = true;
    p.yaw = Math.PI;
    p.play(1, 60);
    S.debug.noClip = false;
    // A grip that outlived the flight would pull him back to z = -2 here.
    p.play(0.5, 60);
    expect(p.position.z).toBeGreaterThan(4);
  });
});

describe('water', () => {
  const POOL = { x0: -4, x1: 4, z0: -4, z1: 4, lip: 0, water: -0.12, floor: -2.35 };
  // The box's top, -2.5 + 0.15 = -2.35, matches the pool's floor.
  const lake = trialWorld([[0, -2.5, 0, 8, 0.3, 8]]);
  lake.pools.unshift(POOL);

  test('the eye sinks evenly', () => {
    const p = new TrialPlayer(lake, { x: 0, y: 0.2, z: 0 });
    const heights: number[] = [];
    p.play(1.2, 60, () => heights.push(p.eyePos.y));
    for (let i = 2; i < heights.length; i++) {
      // The second difference is the change of speed between frames. Free fall adds only 9.81 /
      // 60² = 0.003 m, so a larger value is a jolt at the surface.
      expect(Math.abs(heights[i] - 2 * heights[i - 1] + heights[i - 2])).toBeLessThan(0.02);
    }
  });

  test.each([30, 144])('the player floats, dives, and climbs out over the edge at %i frames/s', (fps) => {
    const p = new TrialPlayer(lake, { x: 0, y: 0.2, z: 0 }).play(4, fps);
    expect(p._swim).toBe(true);
    expect(p.eyePos.y - POOL.water).toBeCloseTo(0.08, 1);
    p.hold('KeyC').play(3, fps);
    expect(p.position.y).toBeCloseTo(POOL.floor, 1);
    p.hold('Space').play(5, fps);
    // Striving upwards adds 0.25 m to the 0.08 of floating, 0.33 in all. The edge is 4 m away,
    // beyond the 0.85 m searched for a bank.
    expect(p.eyePos.y - POOL.water).toBeLessThan(0.4); // the legs don't lift anybody out of deep water
    p.hold('KeyW').play(5, fps);
    expect([p._swim, p.onGround, p.position.y]).toEqual([false, true, 0]);
    expect(p.position.z).toBeLessThan(-4);
  });

  test.each([0.2, 4])('somebody %d x as tall sees over the water, and gets out', (size) => {
    S.debug.playerSize = size;
    // The body's measures are scaled along with the size setting. The floating depth shrinks for
    // the small but is capped at the ordinary one, so a giant lies just as deep.
    Object.assign(S.player, { height: height * size, radius: radius * size });
    const p = new TrialPlayer(lake, { x: 0, y: 0.2, z: 0 }).play(4, 60);
    expect(p._swim).toBe(true);
    expect(p.eyePos.y).toBeGreaterThan(POOL.water);
    p.hold('KeyW').play(5, 60);
    expect([p._swim, p.onGround, p.position.y]).toEqual([false, true, 0]);
  });
});

test('nobody needs to jump to get back from the track onto the platform', () => {
  const station = new World(null, null, platform);
  for (const x of [-33.5, 33.5]) {
    // A yaw of pi looks along +z, so W alone has to bring the feet from 0 up to the platform at 1
    // m.
    const p = new TrialPlayer(station, { x, y: 0, z: 0 }, Math.PI).hold('KeyW').play(2, 60);
    expect([p.position.y, p.onGround]).toEqual([1, true]);
  }
});
