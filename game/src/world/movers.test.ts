/*
 * Checks what `Movers.pushPlayer` does to the player's feet and velocity. The single cases go
 * through `meet`, which registers a box, gives it a speed, calls `sync` and pushes once, so their
 * results can be worked out by hand. The last test turns boxes through a full circle and compares
 * each push with `touches`, which samples the player's cylinder point by point and shares no code
 * with the outline maths.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { type Mover, type MoverOptions, Movers } from './movers';

/** The player, 0.3 m wide and 1.8 m tall, at `feet` beside a box at the origin that moves at `speed` along x. */
function meet(feet: [number, number, number], speed = 0, o: Partial<MoverOptions> = {}, skip?: object) {
  const movers = new Movers();
  const mover = movers.add({ half: [3, 1, 1], ...o });
  mover.vel.x = speed;
  movers.sync();
  const p = new Vector3(...feet);
  const v = new Vector3();
  movers.pushPlayer(p, v, 0.3, 1.8, 1 / 60, skip);
  return { p, v, movers, mover };
}

test('a slow mover carries the player along', () => {
  const { p, v } = meet([3.1, -1, 0], 2);
  // The box ends at x = 3, so a circle of 0.3 m has to stand at 3.3. At 2 m/s, below `FAST`, the
  // player only gains the speed lacking along the push.
  expect(p.toArray()).toEqual([3.3, -1, 0]);
  expect(v.toArray()).toEqual([2, 0, 0]);
});

test('a train flings the player to its side, never in front of it', () => {
  const { p, v, movers } = meet([3, -1, 0.2], 20);
  expect(p.x).toBe(3);
  expect(p.z).toBeCloseTo(1.3);
  // x: a quarter of 20; y: `LIFT`; z: the kick, 2 + 0.3 * 20 = 8.
  expect(v.toArray()).toEqual([5, 2.5, 8]);
  expect(movers.playerHit).toBe(20);
  p.z = 0.2; // a platform's wall has pushed the player back into it
  movers.pushPlayer(p, v, 0.3, 1.8, 1 / 60);
  // The 5 m/s already make up the quarter of its speed, so the second push adds nothing along x.
  expect(v.x).toBe(5);
});

const car = {};
test.each([
  { what: 'who stands on its roof', feet: [0, 0.8, 0], o: {} },
  { what: 'who is below it', feet: [0, -3, 0], o: {} },
  { what: 'when it lets players through', feet: [0, 0, 0], o: { noPlayer: true } },
  { what: 'when it only catches blood', feet: [0, 0, 0], o: { ghost: true } },
  { what: 'who sits in it', feet: [0, 0, 0], o: { owner: car } },
])('a mover does not push the player $what', ({ feet: [x, y, z], o }) => {
  // Contact counts from 0.35 m above the feet up to the head: on the roof that starts at 1.15,
  // over the top at 1; below, the head is at -1.2, under the bottom at -1.
  expect(meet([x, y, z], 0, o, car).p.toArray()).toEqual([x, y, z]);
});

test('a trolley gives way to the player who walks into it', () => {
  // At x = 9 the player is out of reach, so this first push changes nothing.
  const { movers, mover } = meet([9, 0, 0], 0, { mass: 40 });
  const push: number[] = [];
  mover.pushK = 0.5;
  mover.react = (x, _y, _z, jx) => push.push(x, jx);
  const v = new Vector3(-1.5, 0, 0);
  movers.pushPlayer(new Vector3(3.2, 0, 0), v, 0.3, 1.8, 1 / 60);
  // The push leaves the player at 3.3, touching at 3; stopping 1.5 m/s gives -1.5 * 40 * 0.5 = -30
  // N s.
  expect(push).toEqual([3, -30]);
  expect(v.x).toBe(0);
});

/** Whether the player, over a step high and so wide, has a part in the box: tried at a point every few centimetres. */
function touches({ pos, quat, half }: Mover, feet: Vector3, r: number): boolean {
  const p = new Vector3();
  const inv = quat.clone().conjugate();
  for (let y = 0.36; y < 1.8; y += 0.04) {
    for (let d = r; d > 0; d -= 0.05) {
      for (let a = 0; a < 6.28; a += 0.1) {
        p.set(d * Math.sin(a), y, d * Math.cos(a))
          .add(feet)
          .sub(pos)
          .applyQuaternion(inv);
        if (Math.abs(p.x) < half.x && Math.abs(p.y) < half.y && Math.abs(p.z) < half.z) return true;
      }
    }
  }
  return false;
}

const AHEAD = new Vector3(0, 0, 1);
test.each<{ what: string; half: [number, number, number]; pose: (m: Mover, turn: number) => void }>([
  {
    what: 'a container on its side that somebody turns',
    half: [6.06, 1.3, 1.22],
    pose: (m, turn) => {
      m.pos.set(3, 1.3, 2);
      // `inv` is only scratch here; `sync` sets it right again.
      m.quat
        .setFromAxisAngle(AHEAD, Math.PI / 2)
        .premultiply(m.inv.setFromAxisAngle(m.pos.clone().normalize(), turn));
    },
  },
  {
    what: 'the sail of a windmill',
    half: [0.55, 3.7, 0.12],
    pose: (m, turn) => {
      m.quat.setFromAxisAngle(AHEAD, turn);
      m.pos.set(0, 4.1, 0).applyQuaternion(m.quat);
      // Taken while `pos` is still relative to the hub, before the 8.5 m are added.
      m.vel.set(-1.1 * m.pos.y, 1.1 * m.pos.x, 0);
      m.pos.y += 8.5;
    },
  },
])('$what pushes who touches it, and nobody else', ({ half, pose }) => {
  const movers = new Movers();
  const mover = movers.add({ half });
  const feet = new Vector3();
  let met = 0;
  for (let turn = 0; turn < 6.28; turn += 0.05) {
    pose(mover, turn);
    // Needed after each pose: `pushPlayer` rejects by the centres that `sync` copied.
    movers.sync();
    for (const at of [0, 0.3, 1, 2.4]) {
      const p = feet.set(at, 0, at / 4).clone();
      movers.pushPlayer(p, new Vector3(), 0.3, 1.8, 1 / 60);
      const pushed = p.distanceTo(feet) > 0.01;
      // The real radius is 0.3; between 0.28 and 0.32 either answer passes, as the sampling is
      // coarse.
      if (touches(mover, feet, 0.28)) expect(pushed).toBe(true);
      else if (!touches(mover, feet, 0.32)) expect(pushed).toBe(false);
      expect(touches(mover, p, 0.28)).toBe(false);
      if (pushed) met++;
    }
  }
  // Without contacts the checks above would prove little.
  expect(met).toBeGreaterThan(10);
});
