// The crane in the whole game, worked by its keys.

import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { bodyEnd, moverEnd } from '../../handling/rope/ends';
import { openGame } from '../../main/scene';

/**
 * All tests here share this one game and crane, so they set up the hook, the angles and the load
 * they need themselves.
 */
const { game, play, until, heard, screen } = await openGame('?test=scenes&npc=0&map=dock');
const crane = game.crane!;
const containers = game.containers!;

/** Its hook hangs still over a point, m over the ground, and the player sits in the cab. */
function hangOver(x: number, z: number, y: number): void {
  // Turning by theta about the upright axis takes +x to (cos, -sin) in x and z, hence the minus
  // before dz. The radius is 1.55 + 32 cos(phi), solved for phi: 17.55 m gives acos(0.5), or 60°.
  // A point further out than 33.55 m would give NaN.
  const { now, axis } = crane;
  const [dx, dz] = [x - axis.x, z - axis.z];
  now.theta = Math.atan2(-dz, dx);
  now.phi = Math.acos((Math.hypot(dx, dz) - 1.55) / 32);
  crane.om = crane.reachV = 0;
  play('crane; wait 0.02');
  // The tip is read only now, after the game has run with the new angles. The hook then goes under
  // the tip itself and not under the x and z asked for, so that it hangs plumb.
  crane.rope = crane.reach = now.tip.y - y;
  now.H.set(now.tip.x, y, now.tip.z);
  crane.vel.set(0, 0, 0);
}

/** A container on free ground, and the magnet lies on it, switched on. */
function holdBox() {
  // The yard may hold other containers of this kind, so the last in the list is taken. The key is
  // down for 1 s of the 1.2 s wait, which leaves the hook time to settle on the box before the
  // click switches the magnet on.
  play('container c20 -15,1.3,6');
  const box = containers.list.findLast(({ kind }) => kind === 'c20')!;
  hangOver(-15, 6, 4.6);
  play('key KeyC 1; wait 1.2; click; wait 0.4');
  return box;
}

function holdCar() {
  play('car sedan -15,6,30; wait 0.2');
  hangOver(-15, 6, 4);
  play('key KeyC 1; wait 1; click; wait 0.5');
  return game.cars[0];
}

test('the hook sinks and rises evenly, and stops where the operator stops it', () => {
  hangOver(-15, 6, 16);
  const { rope } = crane;
  const speeds: number[] = [];
  // The key works on while later waits run. The first 0.3 s, in which the hook gathers speed, are
  // left out, and the 36 samples end at 3.9 s, just before the key comes up. At 1.8 m/s its 4 s
  // make the 7.2 m expected below.
  play('key KeyC 4; wait 0.3');
  for (let i = 0; i < 36; i++) {
    play('wait 0.1');
    speeds.push(crane.vel.y);
  }
  for (const speed of speeds) expect(speed).toBeCloseTo(-1.8, 1);
  play('wait 0.5');
  expect(crane.rope - rope).toBeCloseTo(7.2, 1);
  expect(crane.now.H.y).toBeCloseTo(16 - 7.2, 1);
  play('key Space 1; wait 0.9');
  expect(crane.vel.y).toBeCloseTo(1.8, 1);
  play('wait 0.5');
  expect(crane.vel.length()).toBeLessThan(0.05);
  expect(screen()).toMatch(/Harbor Crane 0.0 t MAGNET OFF/);
  const { radius } = crane;
  play('key KeyW 2; wait 2');
  expect(crane.radius).toBeGreaterThan(radius + 0.5); // out with W
});

test('a container is lifted, swings with the boom, and flies on when it is let go', () => {
  const box = holdBox();
  expect(crane.load?.o).toBe(box);
  expect(screen()).toContain(`${(box.mass / 1000).toFixed(1)} t MAGNET ON`);
  play('key Space 3; wait 3.2');
  expect(box.pos.y).toBeGreaterThan(5);
  play('key KeyA 3; wait 3');
  const speed = box.vel.length();
  expect(speed).toBeGreaterThan(2);
  play('click; wait 0.1');
  expect(box.holdBy).toBe(null);
  // Only the level part of the speed is compared, since falling adds to the upright part as soon
  // as the box is free.
  expect(Math.hypot(box.vel.x, box.vel.z)).toBeGreaterThan(0.8 * speed);
  expect(until(() => box.asleep, 8)).toBe(true);
  expect(box.pos.y).toBeCloseTo(1.3, 1);
  expect(crane.now.H.y).toBeGreaterThan(5);
});

test('who is roped to a container is lifted with it, and not crushed by its underside', () => {
  for (const x of [-16.5, -15, -13.5]) play(`person ${x},4`);
  const { pos, mover } = holdBox();
  for (const c of game.creatures) {
    // `rag.x` holds x, y, z in a row for each point, so the root starts at three times its index.
    // The rope is a tenth shorter than the distance to the nail, which makes it pull from the
    // start.
    const root = new Vector3().fromArray(c.rag.x, 3 * c.def.ROOT);
    const nail = new Vector3(root.x, 2.3, 4.78);
    const rope = 0.9 * nail.distanceTo(root);
    game.ropes.add(bodyEnd(c, c.def.ROOT), moverEnd(mover, nail, new Vector3(0, 0, -1)), rope);
  }
  play('key Space 3; wait 3.2');
  expect(pos.y).toBeGreaterThan(5);
  expect(containers.crushed.size).toBe(0);
});

test('magnet, container and car are drawn as one at every moment of slow motion', () => {
  const apart = (top: Vector3) => top.distanceTo(crane.shown.magPos);
  const spread = (lengths: number[]) => Math.max(...lengths) - Math.min(...lengths);
  for (const hold of [holdBox, holdCar]) {
    hold();
    // Slow motion begins with KeyA still down for two more seconds, so the frames are taken in the
    // middle of a swing.
    play('key Space 2; wait 2; key KeyA 4; wait 2; slow 0.1');
    const steps: number[] = [];
    const gaps: number[] = [];
    const was = new Vector3().copy(crane.shown.magPos);
    const { load } = crane;
    const thing = load?.kind === 'car' ? load.o.body : load!.o.mesh;
    for (let frame = 0; frame < 30; frame++) {
      play(`wait ${1 / 60}`);
      // Brings the matrices of the thing and its parents up to date, or the gap would be measured
      // against an older pose.
      thing.updateWorldMatrix(true, false);
      gaps.push(apart(load!.at.clone().applyMatrix4(thing.matrixWorld)));
      steps.push(crane.shown.magPos.distanceTo(was));
      was.copy(crane.shown.magPos);
    }
    // The gap itself may be anything, but it has to stay the same from frame to frame.
    expect(spread(gaps), load?.kind).toBeLessThan(0.003); // m
    // After the slice, `step` is steps[i + 3], so it is compared with the one just before it. A
    // precision of 0.7 digits allows a difference of about 0.1, so no step may differ from the
    // last by more than a tenth.
    steps.slice(3).forEach((step, i) => {
      expect(step / steps[i + 2], `frame ${i}`).toBeCloseTo(1, 0.7);
    });
    // The second round needs normal speed and an empty magnet.
    play('slow 1');
    crane.dropAll();
  }
});

test('a car comes up to the magnet; its post takes it back, and containers go on moving', () => {
  const car = holdCar();
  expect(crane.load?.o).toBe(car);
  play('key Space 2; wait 2.2');
  expect(car.pos.y).toBeGreaterThan(2);
  car.respawn(false, true);
  play('container c20 -10,6,6; wait 0.2');
  // Both sides must let go: a load left on the crane or a hoist left on the car would go on tying
  // them together.
  expect([crane.load, crane.magnet, car.hoist]).toEqual([null, false, null]);
  expect(car.pos.x).toBeCloseTo(-27.5, 1);
  play('wait 2');
  expect(containers.list.findLast(({ kind }) => kind === 'c20')!.pos.y).toBeCloseTo(1.3, 1);
});

test('a car that has swung past the sea wall when it is let go comes down inside', () => {
  play('car sedan 4,-36,90; wait 0.2');
  const car = game.cars.find(({ kind }) => kind === 'sedan')!;
  // The hoist is set by hand, without the crane, to put the car beyond the wall at z = -42.
  car.hoist = { pos: new Vector3(4, 7, -42), heading: 0, pitch: 0, roll: 0, vel: new Vector3(), yawRate: 0 };
  play('wait 0.1');
  car.hoist = null;
  play('wait 2.5');
  expect(car.pos.z).toBeGreaterThan(-38);
  expect(car.pos.y).toBeLessThan(0.5);
});

test('who sits in a car that the crane drops is hurt from 6 m, not from 2', () => {
  // `lift` is the time in seconds that Space is held, not a height.
  for (const { lift, hurt } of [
    { lift: 1.5, hurt: false },
    { lift: 3.8, hurt: true },
  ]) {
    const car = holdCar();
    const h = game.spawn(-15, 9);
    h.sitInCar(car, car.seats[1]);
    play(`key Space ${lift}; wait ${lift + 0.5}; click; wait 1.5`);
    expect([car.hoist, h.phys.pain > 0.3]).toEqual([null, hurt]);
    game.remove(h);
  }
});

test('a load that is let down on a car presses its roof flat, and no further', () => {
  const car = game.cars[0];
  const box = holdBox();
  // The car is put in the same spot only once the box is up. Eight seconds of KeyC are more than
  // the way down takes, so the rope can go slack, and a resting load presses a roof only then.
  play('key Space 3; wait 3.2; car sedan -15,6,90');
  play('key KeyC 8; wait 8');
  expect(car.roofCrush).toBeGreaterThan(0.5);
  expect(car.roofCrush).toBeLessThan(0.7);
  expect(box.pos.y).toBeGreaterThan(1.8);
  expect([...heard]).toContain('clank');
});

test('the bare magnet stands on a car, however it is turned', () => {
  play('car sedan -15,6,0; wait 0.2');
  for (const turned of [0, 0.8, 1.6]) {
    hangOver(-15, 6, 5);
    // Turned relative to the crane, so that the magnet lies along the car, askew and nearly across
    // it, whichever way the boom points.
    game.cars[0].placeAt({ x: -15, y: 0, z: 6 }, crane.theta + turned, 0);
    play('key KeyC 3; wait 3');
    expect(crane.now.magPos.y, `${turned}`).toBeGreaterThan(1);
  }
});

test('a load stands on a thin roof', () => {
  const box = holdBox();
  play('key Space 4; wait 4.2');
  hangOver(-7.7, -6.9, 9);
  // Four seconds at 1.8 m/s would take the hook from 9 m down to 1.8, so only the roof at 3.06 m
  // can hold the box. Its middle then stands 1.3 m higher.
  play('key KeyC 4; wait 5');
  expect(box.pos.y).toBeCloseTo(3.06 + 1.3, 1);
  expect(crane.vel.length()).toBeLessThan(0.1);
});

test('a container is lifted out of its row and put back, and its neighbours stay', () => {
  const row = containers.list.filter(({ pos }) => Math.abs(pos.x + 2.8) < 0.1);
  // Copies, because the positions themselves move with the boxes. The lifted box is in the row
  // too, so it must also come back to within 0.1 m.
  const places = row.map(({ pos }) => pos.clone());
  hangOver(-2.8, -25, 5);
  play('key KeyC 1; wait 1.2; click; wait 0.3');
  const { o } = crane.load!;
  expect(row).toContain(o);
  play('key Space 3.5; wait 4');
  expect(o.pos.y).toBeGreaterThan(5);
  play('key KeyC 4; wait 4.2; click; wait 1');
  for (const [i, { pos }] of row.entries()) expect(pos.distanceTo(places[i]), `${i}`).toBeLessThan(0.1);
});

test.each([
  { x: -2.8, z: -27.7 },
  { x: -9.5, z: -30.4 },
])('the magnet slides off a taller stack, down to the box beside it at $x, $z', ({ x, z }) => {
  // Slightly off to either side as well as straight above. The stacks are put back after each try,
  // since the click has just picked a box up.
  for (const aside of [-0.3, 0, 0.3]) {
    hangOver(x, z + aside, 8);
    play('key KeyC 4; wait 4.5; click; wait 0.3');
    expect(crane.load?.o.pos.distanceTo({ x, y: 1.3, z }), `${aside}`).toBeLessThan(0.1);
    containers.reset();
  }
});

test('whoever stands under a load looks up and runs', () => {
  holdBox();
  play('key Space 2; wait 2; person -15,9; wait 4');
  const [x, , z] = game.creatures[0].rag.x;
  const { pos } = crane.load!.o;
  expect(Math.hypot(x - pos.x, z - pos.z)).toBeGreaterThan(5);
});

test('two flights of stairs lead up to the deck', () => {
  const { player, input } = game;
  const { position } = player;
  const walk = (key: string, isThere: () => boolean): void => {
    input.vkey(key, true);
    // The message is put together after the walk, so on failure it shows where the player got
    // stuck. The key is released before the next leg, or the two directions would mix.
    expect(until(isThere), `${key} to ${position.toArray()}`).toBe(true);
    input.vkey(key, false);
  };
  play('player -2,-10.5,0');
  walk('KeyW', () => position.z > -3.8);
  expect(position.y).toBeCloseTo(3.8, 2);
  walk('KeyA', () => position.x > -0.9);
  walk('KeyS', () => position.z < -10.3);
  walk('KeyA', () => position.x > 0.3);
  expect(position.y).toBeCloseTo(crane.axis.y, 2);
});

test('who leaves the cab stands on the deck beside its ladder, however the crane is turned', () => {
  for (let theta = 0; theta < 2 * Math.PI; theta += 0.2) {
    crane.now.theta = theta;
    play('crane; wait 0.05; key KeyF; wait 0.3');
    const { position, crane: inside } = game.player;
    expect(inside).toBe(null);
    expect(position.y, `at ${theta}`).toBeCloseTo(crane.axis.y, 2);
    expect(Math.hypot(position.x - 4, position.z + 8)).toBeGreaterThan(3.6); // the railing may push a little
  }
  // Still at the last angle of the loop, the player looks up at the door and the same key leads
  // back in.
  game.player.pitch = 0.6; // at the door
  play('wait 0.1; key KeyF; wait 0.1');
  expect(game.player.crane).toBe(crane);
});

test('bullets go through the panes of the cab and break them; the containers’ button mends them', () => {
  const from = new Vector3();
  const ahead = new Vector3(1, 0, 0);
  crane.now.theta = 0;
  play('crane; wait 0.05');
  crane.seatWorld(from);
  const hit = crane.rayGlass(from, ahead, 50)!;
  expect(hit.t).toBeCloseTo(0.83, 2);
  // Each hit costs 600 / 2500 = 0.24 of the pane, so four leave 0.04 and the fifth breaks it. The
  // large front pane would make 131 pieces by its area and is held to 60, which is still over the
  // 50 asked for.
  for (let n = 0; n < 5; n++) {
    expect(hit.P.broken, `after ${n}`).toBe(false);
    crane.glassHit(hit, 600, ahead);
  }
  expect(hit.P.broken).toBe(true);
  expect(crane.rayGlass(from, ahead, 50)).toBe(null);
  expect(game.shards.n).toBeGreaterThan(50);
  // 8 kPa is over the 7 at which panes break at once, so the remaining ones go too, and the reset
  // has more than one to mend.
  crane.blast(from, () => 8);
  expect([...heard]).toEqual(expect.arrayContaining(['glassCrack', 'impact glass']));
  containers.reset();
  expect(crane.rayGlass(from, ahead, 50)?.P.hp).toBe(1);
});

test.each([
  {
    part: 'a pane of the cab, to its back wall',
    from: [6, 3.2, -2.05],
    way: [-1, 0, 0],
    end: 4.7,
    glass: true,
  },
  { part: 'nothing of its door', from: [2.1, 2.3, -6], way: [0, 0, 1], end: 3.15, glass: false },
  { part: 'nothing of the house', from: [-2, 3, 6], way: [0, 0, -1], end: 4.3, glass: false },
])('a bullet passes $part', ({ from, way, end, glass }) => {
  // Starts and ends are in the house's frame, which at angle 0 differs from the world's only by
  // the axis. The back wall's face is at x = 1.3, and 6 - 1.3 = 4.7; the door is at z = -2.85,
  // 3.15 from -6; the house's side is at z = 1.7, 4.3 from 6. The wait lets the colliders follow
  // the new angle.
  crane.now.theta = 0;
  play('wait 0.05');
  const start = new Vector3(...from).add(crane.axis);
  const gun = game.guns.get('pistol')!;
  const { o, alive } = gun.step(gun.shot(start, new Vector3(...way)), 20);
  expect([alive, o.distanceTo(start).toFixed(2)]).toEqual([false, end.toFixed(2)]);
  expect(heard.has('glassCrack')).toBe(glass);
  expect([...heard]).toContain('impact metal');
});
