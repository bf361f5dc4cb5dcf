/*
 * Runs thrown things in a small game without a page and checks where they fly, what they cling to
 * and what sets them off. A test builds its scene from boxes and people, puts something into the
 * grenade tool through its hand or by a direct spawn, and then moves time on with `fly`. The
 * `explode` method of the game is replaced by a spy, so bursts can be counted and timed but harm
 * nobody. Fire, pain, wounds and blindness are read from the game's own state. The scene has to be
 * complete before time runs, since only the grenade tool is stepped here.
 */
import { Vector3 } from 'three';
import { describe, expect, test, vi } from 'vitest';
import { addPerson } from '../../body/human/test-hub';
import type { TrialBox } from '../../body/ragdoll/trial';
import { LONG, P } from '../../body/skeleton/particles';
import { TrialInput } from '../../core/trial';
import type { Doors } from '../../doors/doors';
import type { Panel } from '../../doors/records';
import { blastHub } from '../blast/trial';
import { shooter } from '../trial';
import type { GrenadeTool } from './grenade-tool';
import type { LiveThrowable, ThrownKind } from './kinds';

/**
 * As a fuse this never runs out, so whatever goes off in such a test was set off by something
 * else.
 */
const NEVER = Number.POSITIVE_INFINITY;
const FRAME = 1 / 60;

function tool(boxes: readonly TrialBox[] = []) {
  const game = blastHub(boxes);
  const { grenades } = game;
  const burst = vi.spyOn(game, 'explode').mockImplementation(() => {});
  return { game, grenades, burst };
}

/**
 * Steps only the grenades, in round(seconds * fps) equal steps: 0.2 s at 1000 a second are 200
 * steps of 1 ms, and `fly(grenades, 1 / fps, fps)` is exactly one step. People and ragdolls stand
 * still meanwhile.
 */
function fly(grenades: GrenadeTool, seconds: number, fps = 60): void {
  for (let n = Math.round(seconds * fps); n > 0; n--) {
    grenades.step(1 / fps);
    // The clock moves after the step, so whatever happens within a step still reads the time at
    // which that step began.
    grenades.game.simTime += 1 / fps;
  }
}

const put = (grenades: GrenadeTool, kind: ThrownKind, p: Vector3, v = new Vector3()) =>
  grenades.spawn(p, v, NEVER, kind);

describe('the hand', () => {
  test('throws on release, once in 0.7 s, and puts away what it only held', () => {
    const { game, grenades } = tool();
    const hands = new TrialInput();
    const frame = (buttons: number[] = [], active = true) =>
      grenades.update(FRAME, hands.hold(...buttons), game.camera, active);
    frame([0]);
    expect(grenades.holding).toBe(true);
    // The tool becomes inactive with the button still down. The release in the next frame must
    // then throw nothing, because what was held has been put away.
    frame([0], false);
    frame();
    expect(grenades.live).toHaveLength(0);
    frame([0]);
    frame();
    expect(grenades.live[0].fuse).toBeGreaterThan(3.8);
    // One frame after the throw, and so refused. The next press comes 45 frames after it, at 0.75
    // s, just past the pause of 0.7 s.
    frame([2]);
    expect(grenades.live).toHaveLength(1);
    for (let n = 0; n < 43; n++) frame();
    frame([2]);
    expect(grenades.live).toHaveLength(2);
  });

  test.each([
    { z: 0.25, what: 'a wall' },
    { z: 0.2, what: 'somebody' },
  ])('never reaches through $what', ({ z, what }) => {
    // The box is 0.2 m deep with its middle 0.1 m beyond z, which puts its near face exactly at z.
    // The thing thrown has to start on the player's side of that.
    const wall: TrialBox = [0, 1.5, z + 0.1, 4, 3, 0.2];
    const { game, grenades } = tool(what === 'a wall' ? [wall] : []);
    if (what === 'somebody') addPerson(game, { z: z + 0.2 });
    shooter(game, 0);
    // `shooter` aims at the origin, where this player already stands, so the direction is given by
    // hand. The camera has to be synced again afterwards, as `throw` goes by the camera.
    game.player.yaw = Math.PI; // toward +Z
    game.player.syncCamera(0);
    grenades.throw(game.camera, false);
    expect(grenades.live[0].p.z).toBeLessThan(z);
  });
});

test('what is thrown flies to what the crosshair covers, though the hand is beside the eye', () => {
  // The near face of this wall is at z = 0, so the crosshair of a player at z = -4 covers x = 0 on
  // it.
  const { game, grenades } = tool([[0, 1.5, 0.1, 8, 3, 0.2]]);
  shooter(game, -4);
  // A charge stays where it hits, so its place a second later still tells where the flight ended.
  grenades.kind = 'c4';
  grenades.throw(game.camera, false);
  fly(grenades, 1);
  expect(grenades.live[0].p.x).toBeCloseTo(0, 1);
  expect(grenades.live[0].stuck?.to).toBe('world');
});

describe('in flight', () => {
  test('nothing passes through a body, not even between its joints', () => {
    const { game, grenades } = tool();
    const h = addPerson(game, { heading: Math.PI });
    const { prox, dist } = h.def.LONG_BONES[LONG.FEMUR_L];
    // `rag.x` is one flat array with three numbers for each particle, hence the offset of 3 * i.
    // The two points are the ends of the left thigh bone.
    const [a, b] = [prox, dist].map((i) => new Vector3().fromArray(h.rag.x, 3 * i));
    for (const share of [0.2, 0.35, 0.5, 0.65, 0.8]) {
      // Starts 1 m before the body at the height of a point on the bone. At 14 m/s it gets there
      // after about 0.07 s, and the slight upward speed roughly makes up for the fall until then.
      // If it slipped through, 0.2 s would take it to about z = 1.8.
      const g = put(grenades, 'frag', a.clone().lerp(b, share).setZ(-1), new Vector3(0, 0.4, 14));
      fly(grenades, 0.2);
      expect(g.p.z).toBeLessThan(0);
    }
  });

  test.each([20, 60, 144])('a grenade bounces off a wall and comes to rest, at %i frames a second', (fps) => {
    // The near face is at z = 5. At 20 frames a second a grenade with 14 m/s covers 0.7 m in a
    // step, more than the wall's depth of 0.2 m, so testing only the end points of a step would
    // let it through.
    const { grenades } = tool([[0, 1.5, 5.1, 8, 3, 0.2]]);
    const g = put(grenades, 'frag', new Vector3(0, 1.5, 0), new Vector3(0, 2, 14));
    let far = 0;
    for (let n = 0; n < 8 * fps; n++) {
      fly(grenades, 1 / fps, fps);
      // Looks at the position after every step, since at the end the grenade has long bounced back
      // and would show nothing of how far it got.
      far = Math.max(far, g.p.z);
    }
    expect(far).toBeGreaterThan(4.8);
    expect(far).toBeLessThan(5);
    expect(g.p.y).toBeCloseTo(g.r, 1);
    expect(g.v.length()).toBeLessThan(0.3);
  });

  test.each([20, 60, 144])('whatever lands bounces, and is heard, at %i frames a second', (fps) => {
    const { game, grenades } = tool();
    const sounds = [vi.spyOn(game.audio, 'clank'), vi.spyOn(game.audio, 'impact')];
    for (let n = 0; n < 24; n++) {
      const kind = (['frag', 'flash', 'rock'] as const)[n % 3];
      // Each start is 13 mm higher than the last, so that the 24 throws meet the floor at
      // different moments within a frame. A bounce that gets lost only at an unlucky moment shows
      // up this way.
      const g = put(grenades, kind, new Vector3(0, 1.2 + 0.013 * n, 0), new Vector3(0, 2, 9));
      for (const sound of sounds) sound.mockClear();
      let rises = 0; // m/s
      for (let k = 0; k < 2 * fps; k++) {
        const falls = g.v.y < 0;
        fly(grenades, 1 / fps, fps);
        // Counts upward speed only after a step that began with falling. Otherwise the 2 m/s of
        // the throw itself would pass for a bounce.
        if (falls) rises = Math.max(rises, g.v.y);
      }
      expect(rises).toBeGreaterThan(1);
      expect(sounds.some(({ mock }) => mock.calls.length > 0)).toBe(true);
    }
  });

  test.each<{ kind: ThrownKind; upright: number }>([
    { kind: 'flash', upright: 0 },
    { kind: 'rock', upright: 1 },
  ])('a $kind ends up as it lies best', ({ kind, upright }) => {
    const { grenades } = tool();
    const g = put(grenades, kind, new Vector3(0, 1, 0), new Vector3(2, 0, 1));
    fly(grenades, 6);
    // The thing's own Y axis as it lies in the world. Its vertical part is near 0 for one that
    // lies on its side and near 1 for one that lies flat, and the sign is dropped because either
    // face may be up.
    const up = new Vector3(0, 1, 0).applyQuaternion(g.mesh.quaternion);
    expect(Math.abs(up.y)).toBeCloseTo(upright, 1);
  });

  test('people near a grenade that lies are warned, and told how long they have', () => {
    const { game, grenades } = tool();
    const h = addPerson(game, { z: 5 });
    const warned = vi.spyOn(h.brain!, 'onDanger');
    grenades.spawn(new Vector3(0, 0.04, 0), new Vector3(), 2);
    fly(grenades, 0.5);
    // The third argument is the time left. It has to be within 0.05 s of the full fuse of 2 s, so
    // the first warning must come in the first few steps.
    expect(warned.mock.calls[0][2]).toBeCloseTo(2, 1);
  });

  test('a stone at the head hurts', () => {
    const { game, grenades } = tool();
    const h = addPerson(game, { z: 2 });
    const head = new Vector3().fromArray(h.rag.x, 3 * P.HEAD);
    put(grenades, 'rock', head.clone().setZ(0), new Vector3(0, 1, 14));
    fly(grenades, 0.5);
    expect(h.phys.pain).toBeGreaterThan(0.2);
  });
});

describe('what holds on', () => {
  // `g` is a function so that a test can add people or panes first and throw the charge
  // afterwards. It flies toward +Z at 10 m/s from a height of 1.2 m.
  const charge = (boxes: TrialBox[] = [], z = 0) => {
    const all = tool(boxes);
    const g = () => put(all.grenades, 'c4', new Vector3(0, 1.2, z), new Vector3(0, 0, 10));
    return { ...all, g };
  };

  test('lies flat on a wall', () => {
    const { grenades, g } = charge([[0, 1.5, 2.1, 8, 3, 0.2]]);
    const c4 = g();
    fly(grenades, 1);
    expect(c4.stuck?.to).toBe('world');
    // The wall's near face is at z = 2, so the middle of the charge rests 16 mm in front of it.
    // Its own Y axis points back out of the wall, toward -Z.
    expect(c4.p.z).toBeCloseTo(1.984, 2);
    expect(new Vector3(0, 1, 0).applyQuaternion(c4.mesh.quaternion).z).toBeCloseTo(-1);
  });

  test('rides on a body, and falls when that is gone', () => {
    const { game, grenades, g } = charge();
    const h = addPerson(game, { z: 2 });
    const c4 = g();
    fly(grenades, 1);
    expect(c4.stuck?.to).toBe('body');
    const { z } = c4.p;
    // Every bone has a matrix of 16 numbers, and number 14 is its shift along Z. Moving all bones
    // by 0.5 m must take the charge along in a single step, whichever bone it holds on to.
    for (let b = 0; b < h.def.NB; b++) h.rag.frames[16 * b + 14] += 0.5;
    fly(grenades, FRAME);
    expect(c4.p.z).toBeCloseTo(z + 0.5);
    game.creatures.length = 0;
    fly(grenades, 2);
    expect(c4.p.y).toBeLessThan(0.1);
  });

  test('falls with the pane that breaks under it', () => {
    const { game, grenades, g } = charge();
    // One flag shared by the sheet and the ray below. Setting it to 0 marks the cell as broken and
    // at the same time lets rays pass.
    const alive = [1];
    const piece = {
      sheet: { alive, owner: [1], bodyKind: 'frame' },
      pid: 1,
      M: game.camera.matrix.clone().identity(),
    } as unknown as Panel;
    game.doors = {
      list: [piece],
      GLASS_MAT: 1,
      occludes: () => false,
      // A pane at z = 2, 1 cm thick, that answers only rays toward +Z which start before it and
      // are long enough. From z = 0.5 it gives t = 1.5 and t1 = 1.51, with the normal facing the
      // thrower.
      raycast: (o: Vector3, d: Vector3, maxT: number) =>
        alive[0] && d.z > 0 && o.z < 2 && 2 - o.z <= maxT
          ? { t: 2 - o.z, t1: 2.01 - o.z, door: piece, cell: 0, mat: 1, wn: new Vector3(0, 0, -1) }
          : null,
    } as unknown as Doors;
    const c4 = g();
    fly(grenades, 1);
    expect(c4.stuck?.to).toBe('door');
    alive[0] = 0;
    fly(grenades, 2);
    expect(c4.p.y).toBeLessThan(0.1);
  });

  test('an axe thrown from 8 m arrives edge first and stays in the body', () => {
    let stuck = 0;
    for (let n = 0; n < 5; n++) {
      const { game, grenades } = tool();
      const h = addPerson(game);
      shooter(game, -8);
      grenades.kind = 'axe';
      grenades.throw(game.camera, false);
      fly(grenades, 1.5);
      if (grenades.live[0].stuck?.to === 'body') stuck++;
      expect(h.wounds.length + h.phys.pain).toBeGreaterThan(0);
    }
    // At least four of the five axes have to stick. Every one of them, sticking or not, must leave
    // a wound or pain.
    expect(stuck).toBeGreaterThan(3);
  });
});

describe('what sets them off', () => {
  test('the remote control: 60, 105 and 150 ms later, the oldest first', () => {
    const { game, grenades, burst } = tool();
    const at: number[] = [];
    burst.mockImplementation((p) => {
      // Notes which charge went off by its x, then the time in whole milliseconds. The steps of 1
      // ms below are fine enough to tell the delays apart.
      at.push(p.x, Math.round(1000 * game.simTime));
    });
    for (let x = 0; x < 3; x++) put(grenades, 'c4', new Vector3(x, 0.03, 0));
    expect(grenades.detonateC4()).toBe(3);
    // Charges that are already set off aren't counted again.
    expect(grenades.detonateC4()).toBe(0);
    fly(grenades, 0.2, 1000);
    // With a precision of -1 each time may be off by less than 5 ms. The first charge waits 60 ms,
    // and each further one 45 ms more.
    expect(at).toEqual([0, expect.closeTo(60, -1), 1, expect.closeTo(105, -1), 2, expect.closeTo(150, -1)]);
  });

  // The rows for the charge enclose its threshold between 290 and 310 kPa. A grenade follows only
  // when it was dropped, while one thrown live ignores even 9000 kPa, and a rock never follows.
  test.each<{ kind: ThrownKind; inert: boolean; kPa: number; follows: boolean }>([
    { kind: 'c4', inert: false, kPa: 310, follows: true },
    { kind: 'c4', inert: false, kPa: 290, follows: false },
    { kind: 'frag', inert: true, kPa: 410, follows: true },
    { kind: 'frag', inert: false, kPa: 9000, follows: false },
    { kind: 'molotov', inert: true, kPa: 150, follows: true },
    { kind: 'rock', inert: true, kPa: 9000, follows: false },
  ])('$kPa kPa and a $kind, dropped: $inert', ({ kind, inert, kPa, follows }) => {
    const { grenades } = tool();
    const g = grenades.spawn(new Vector3(), new Vector3(), NEVER, kind, { inert });
    grenades.blast(new Vector3(), () => kPa);
    // The fuse was endless, so a short one can only come from the blast.
    expect(g.fuse < 0.1).toBe(follows);
  });

  test('a bullet: a charge and a dropped bottle, but nothing that was thrown live', () => {
    const { grenades } = tool();
    const ray = () => grenades.rayC4(new Vector3(0, 0, -3), new Vector3(0, 0, 1), 9);
    put(grenades, 'frag', new Vector3());
    expect(ray()).toBeNull();
    const bottle = grenades.spawn(new Vector3(0, 0, 1), new Vector3(), NEVER, 'molotov', { inert: true });
    // The ray starts at z = -3 and the bottle is at z = 1, hence t = 4. The live grenade at the
    // origin lies nearer on the same line and is still passed over.
    expect(ray()).toMatchObject({ g: bottle, t: 4, glass: true });
    // Nearer than the bottle, so the ray must now report the charge, though it lies 5 cm off the
    // line.
    const c4 = put(grenades, 'c4', new Vector3(0, 0.05, 0.5));
    expect(ray()).toMatchObject({ g: c4, glass: false });
    grenades.shotC4(c4);
    expect(c4.fuse).toBeLessThan(0.05);
  });

  test('the 65th thing: the oldest charge bursts, an old rock only goes', () => {
    const { grenades, burst } = tool();
    put(grenades, 'rock', new Vector3());
    put(grenades, 'c4', new Vector3());
    for (let n = 0; n < 62; n++) put(grenades, 'rock', new Vector3());
    // The 65th. It pushes out the first rock without a burst, which leaves the charge as the
    // oldest, so the next rock makes the charge go off.
    put(grenades, 'rock', new Vector3());
    expect(burst).not.toHaveBeenCalled();
    put(grenades, 'rock', new Vector3());
    expect(burst).toHaveBeenCalledOnce();
    expect(grenades.live).toHaveLength(64);
  });
});

describe('a bottle', () => {
  const throwAt = (
    h: 'nobody' | 'somebody',
    v: Vector3,
    inert = false,
  ): [LiveThrowable, ReturnType<typeof tool>] => {
    // The wall's near face is at z = 6, which a bottle with 12 m/s reaches in about half a second,
    // well within the 1.5 s flown here. Somebody at z = 2 is in its way before that.
    const all = tool([[0, 1.5, 6.1, 8, 3, 0.2]]);
    if (h === 'somebody') addPerson(all.game, { z: 2 });
    const g = all.grenades.spawn(new Vector3(0, 1.2, 0), v, NEVER, 'molotov', { inert });
    fly(all.grenades, 1.5);
    return [g, all];
  };

  test('breaks on a wall and burns there; dropped, it survives the floor', () => {
    const [g, { game, grenades }] = throwAt('nobody', new Vector3(0, 1, 12));
    expect(grenades.live).not.toContain(g);
    expect(game.fire.patches.length).toBeGreaterThan(0);
    expect(throwAt('nobody', new Vector3(), true)[1].grenades.live).toHaveLength(1);
  });

  test('sets alight whom it breaks on, and burns on at their feet', () => {
    const [, { game }] = throwAt('somebody', new Vector3(0, 1, 12));
    expect(Math.max(...game.creatures[0].fuel)).toBeGreaterThan(0);
    // The bottle breaks well above the ground, yet the patch has to lie on the floor.
    expect(game.fire.patches[0].y).toBeLessThan(0.05);
  });
});

describe('a flashbang', () => {
  test.each([
    { what: 'before the eyes', z: -7, white: 5 },
    { what: 'behind the back', z: -13, white: 2.25 },
    { what: 'beyond a wall', z: -7, wall: true, white: 0 },
  ])('$what', ({ z, white, wall }) => {
    const { game, grenades } = tool(wall ? [[0, 1.5, -8.5, 8, 3, 0.2]] : []);
    shooter(game, -10);
    grenades._flashbang(new Vector3(0, 1.5, z));
    expect(game.blind).toBeCloseTo(white, 1);
  });

  test('dazzles, stuns and may fell who stands near it, and leaves the invulnerable alone', () => {
    const { game, grenades } = tool();
    const people = [1, 2].map((x) => addPerson(game, { x, z: 3, heading: Math.PI }));
    people[1].invuln = true;
    grenades._flashbang(new Vector3(0, 0.5, 0));
    expect(people.map((h) => h.phys.adrenaline > 0.5)).toEqual([true, false]);
  });
});
