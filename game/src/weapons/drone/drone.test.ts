/*
 * Flies the drones through short scripts and checks what follows: strikes, bombs, shots, crashes,
 * recall, launches out of cars, wrecks, the menu and what a change of kind releases. `play`
 * carries out a script of commands and waits, `until` runs on until a condition holds or its time
 * is up, and `heard` and `screen` give the sounds and the text to compare. A single game, opened
 * once, serves the whole file, so settings and replaced functions can reach later tests unless
 * they are put back.
 */
import { Mesh, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { openGame } from '../../main/scene';

const { game, play, until, heard, screen } = await openGame();
const { drone, world } = game;
/**
 * Ends in the command's name, so that a test appends the kind and further steps.
 */
const FACING = 'player -0.25,-9,0; drone'; // it leaves the left hand, straight at whoever stands at the origin

/** The car's speed when its pilot launches out of it. */
function launchFromCar(kind: string, speed: number, look = '') {
  play(`wait 0.8; car sedan 20,-30,0,${speed}; drive; drone ${kind}`); // the last one is just back in the hand
  const car = game.cars.find((c) => c.kind === 'sedan')!;
  car.fp = true;
  play(`wait 0.2; ${look}; wait 0.1; click; wait 0.1`);
  return car;
}

test('a strike: the world stands still, then a film in slow motion shows the blast from a distance', () => {
  play(`person 0,0; ${FACING} kamikaze; click; wait 0.1; key KeyW 2`);
  // W is still held when the drone reaches the person; the strike must come within 1.2 s.
  expect(until(() => drone.state === 'nosignal', 1.2)).toBe(true);
  const { simTime } = game;
  play('wait 0.7');
  expect(screen()).toContain('NO SIGNAL');
  // The simulation's clock stands still while the screen is dead, and the blast is held back for
  // the film.
  expect(game.simTime).toBe(simTime);
  expect(heard).not.toContain('boom');
  play('wait 0.3');
  expect(drone.state).toBe('replay');
  const { x, z } = drone.replayCam.position;
  expect(Math.hypot(x - drone.blast.x, z - drone.blast.z)).toBeCloseTo(11.1, 0);
  expect(heard).not.toContain('boom');
  play('wait 0.4');
  expect(heard).toContain('boom');
  expect(game.creatures[0].wounds.length).toBeGreaterThan(0);
  play('wait 5');
  // Brackets the whole show: 0.7 + 0.3 + 0.4 + 5 = 6.4 s after the link died it still runs, and at
  // 7.3 s it is over.
  expect(drone.busy).toBe(true);
  play('wait 0.9');
  expect(drone.busy).toBe(false);
  expect(drone.timeWarp).toBe(1);
});

test('a skipped film still has its blast, a scene that is emptied never', () => {
  const strike = () => {
    play(`${FACING} kamikaze; wait 0.9; click; wait 0.5; click; wait 1`);
    expect(drone.state).toBe('replay');
    // Forgets earlier sounds, so that a boom heard later can only come from the film's own blast.
    heard.clear();
  };
  strike();
  play('key Space; wait 0.1');
  expect(drone.state).toBe('hand');
  expect(heard).toContain('boom');
  strike();
  game.resetScene();
  play('wait 1');
  expect(drone.state).toBe('hand');
  expect(heard).not.toContain('boom');
});

test('a strike under a ceiling is filmed from below it', () => {
  const lintel = 3.2; // m
  play('player -16.25,-1,0,80; drone kamikaze; click; wait 0.1; key KeyW 2');
  expect(until(() => drone.state === 'replay', 3)).toBe(true);
  expect(drone.blast.y).toBeCloseTo(lintel, 0);
  // Six looks, 0.9 s apart, because the camera may move during the film.
  for (let t = 0; t < 6; t++) {
    const { x, y, z } = drone.replayCam.position;
    expect(y).toBeLessThan(lintel);
    // The height difference is zero on purpose of the check: the ray runs level from the camera to
    // the point above or below the blast. It must get within 0.2 of that point, so no wall stands
    // between them.
    const way = new Vector3(drone.blast.x - x, y - y, drone.blast.z - z);
    const far = way.length();
    way.normalize();
    expect(world.raycast(x, y, z, way.x, 0, way.z, far, new Vector3())).toBeGreaterThan(far - 0.2);
    play('wait 0.9');
  }
});

test('the bomber hits what its circle shows, and crashes with its own bomb', () => {
  const bursts: Vector3[] = [];
  // Records the places of the bursts instead of letting them do harm. Each is cloned, so a later
  // change to the passed vector cannot alter the record.
  const explode = vi.spyOn(game, 'explode').mockImplementation((at) => bursts.push(at.clone()));
  play(`${FACING} bomber; click; wait 0.1; key Space 2; key KeyW 1.4; wait 2.5`);
  expect(screen()).toMatch(/ALT 1\d\.\dm.*BOMB x1 IMP 1\.\ds/);
  // Cloned before the drop, since the forecast goes on changing in flight.
  const aimed = drone.impactAt.clone();
  play('click; wait 0.2');
  expect(screen()).toContain('BOMB x0 [R] IMP --');
  play('key KeyR; wait 2.5');
  // The reloaded bomb is back, yet one burst is counted so far, within a metre of the forecast.
  expect(screen()).toContain('BOMB x1');
  expect(bursts.length).toBe(1);
  expect(bursts[0].distanceTo(aimed)).toBeLessThan(1);
  play('key KeyC 4; wait 2.2; click');
  expect(until(() => drone.state !== 'fly', 4)).toBe(true); // low over the ground, with the next one on its hooks
  explode.mockRestore();
});

test('the rifle shoots where it looks, empties its magazine in three seconds, and is filled in flight', () => {
  play('person 0,0; player -0.25,-9,30; drone rifle; wait 0.9; click; wait 0.5'); // it starts 30 degrees off him
  play('turn 270,30; wait 0.1; click 0.3; wait 0.5');
  expect(game.creatures[0].wounds.length).toBeGreaterThan(0);
  // Refills first, then holds the trigger: after 2.85 s one round of the 30 is left, and 0.4 s
  // later none.
  play('key KeyR; wait 1.9; click 3.2; wait 2.85');
  expect(drone.ammo).toBe(1);
  play('wait 0.4');
  expect(drone.ammo).toBe(0);
  // The text blinks between the two, so either may be on the screen.
  expect(screen()).toMatch(/EMPTY|\[R\]/);
  play('key KeyR; wait 0.9');
  expect(screen()).toContain('RELOAD');
  play('wait 1');
  expect(drone.ammo).toBe(30);
});

test('water ends a flight', () => {
  // C makes it sink, here over the water.
  play('player -5,6.4,0; drone fpv; wait 0.9; click; wait 1; key KeyC 1; wait 0.9');
  expect(drone.state).toBe('lost');
});

test('turned with an arm into a wall, each kind still flies off it', () => {
  for (const kind of ['bomber', 'rifle', 'fpv']) {
    // Flies against the wall, then turns in place so that an arm swings into it. D must afterwards
    // carry the drone more than a metre away.
    play(
      `player 8,-57,180; drone ${kind}; wait 0.9; click; wait 0.1; key KeyW 3; wait 2.5; turn 600,0; wait 0.5`,
    );
    const from = drone.pos.clone();
    play('key KeyD 1; wait 1.1');
    expect(drone.pos.distanceTo(from)).toBeGreaterThan(1);
    game.resetScene();
  }
});

test('the wires on its nose set the warhead off, however slowly they touch a wall', () => {
  play('player 8,-57,180; drone kamikaze; wait 0.9; click; wait 0.1; key KeyS 0.2; wait 1');
  // A condition with a side effect: each time it is asked it sets the speed back to 1 towards the
  // wall, so the contact stays slow.
  const creeps = () => {
    drone.vel.set(0, 0, -1);
    return drone.state !== 'fly';
  };
  expect(until(creeps, 6)).toBe(true);
});

test('nobody who walks into one holds it there', () => {
  play('player 0,-9,180; drone bomber; wait 0.9; click; wait 1; person 0,-14');
  const { rag, def } = game.creatures[0];
  // `rag.x` holds three numbers to a point, so point n begins at 3n. The drone is put right into
  // the person's body, and the copy remembers that place.
  const from = drone.pos.fromArray(rag.x, 3 * def.ROOT).clone();
  play('key KeyS 1; wait 1.1');
  expect(drone.pos.distanceTo(from)).toBeGreaterThan(1);
});

test('with its pilot on the stick it stops at the flank of a bear that moves', () => {
  play('player -0.25,-4,0; drone bomber; animal large 0,0,90; wait 0.9; click; wait 0.1');
  const { rag, def } = game.creatures[0];
  // On the bear's -z side, 0.1 inside its radius, as if the body had swung over the drone.
  const flank = new Vector3().fromArray(rag.x, 3 * def.CORE).add(new Vector3(0, 0, 0.1 - def.bodyR));
  drone.pos.copy(flank); // it has just turned against the drone
  drone.vel.set(0, 0, 0);
  play('key KeyW 0.4; wait 0.4');
  // Forward would lead through the bear; less than 0.1 of headway is allowed.
  expect(drone.pos.z).toBeLessThan(flank.z + 0.1);
});

test.each([
  { speed: 8, ends: 'fly' },
  { speed: 25, ends: 'lost' },
])('a car that drives into it at $speed m/s: $ends, and never through it', ({ speed, ends }) => {
  play('player 3,-40,180; drone fpv; wait 0.9; click; wait 0.3');
  drone.pos.set(-1, 0.6, -40);
  drone.vel.set(0, 0, 0);
  // Within the second the car can cover 8 m or 25 m from z -45, and so passes z -40, where the
  // drone hovers.
  play(`car sedan -1,-45,0,${speed}; wait 1`);
  const car = game.cars.find(({ kind }) => kind === 'sedan')!;
  expect(drone.state).toBe(ends);
  // The drone has to stay ahead of the front bumper, half a length before the car's middle; behind
  // that it would have slipped into the car.
  if (ends === 'fly') expect(drone.pos.z - car.pos.z).toBeGreaterThan(car.spec.len / 2);
});

test('whoever crouches as it leaves the hand sinks nothing, until C is pressed anew', () => {
  // C is held for 1.5 s but only 1.3 s pass up to the check, so the key is still down from before
  // the launch. The next wait lets it go, and the fresh press sinks the drone.
  play(`${FACING} kamikaze; key KeyC 1.5; wait 0.4; click; wait 0.9`);
  expect(drone.state).toBe('fly');
  play('wait 0.4; key KeyC 1; wait 0.9');
  expect(drone.state).not.toBe('fly');
});

test('the bare one breaks on a wall in full flight, bounces off below that, and comes back when called', () => {
  play('player 8,0,180; drone fpv; click; wait 0.1; key KeyW 2');
  expect(until(() => drone.state === 'lost', 2)).toBe(true);
  const { simTime } = game;
  play('wait 0.9');
  expect(screen()).toContain('NO SIGNAL');
  // Unlike after a kamikaze strike, the world runs on behind the dead screen.
  expect(game.simTime).toBeGreaterThan(simTime + 0.8);
  play('wait 3');
  // Exactly one wreck, at rest and low on the ground.
  expect(drone.wrecks.map(({ rest, o }) => rest && o.position.y < 0.3)).toEqual([true]);

  // Starts 13 nearer to the wall, so there is less room to gather speed and the drone survives the
  // knock.
  play('player 8,-13,180; click; wait 0.1; key KeyW 2; wait 2');
  expect(drone.state).toBe('fly');
  expect(heard).toContain('impact metal');
  // F must be held: at 0.6 s the drone still flies, at 0.8 s it is back in the hand.
  play('key KeyF 1; wait 0.6');
  expect(drone.state).toBe('fly');
  play('wait 0.2');
  expect(drone.state).toBe('hand');
});

test('a gamepad flies it, and its first button detonates once', () => {
  const up = { pressed: false, value: 0 };
  // All 17 entries are the same object, so a press below replaces one entry; changing the object
  // would press every button. The -1 pushes a stick forward.
  const pad = { connected: true, axes: [0, -1, 0, 0], buttons: Array.from({ length: 17 }, () => up) };
  Object.assign(navigator, { getGamepads: () => [pad] });
  play(`${FACING} kamikaze; wait 0.2`);
  pad.buttons[0] = { pressed: true, value: 1 };
  play('wait 0.5');
  expect(drone.state).toBe('fly'); // the press that launched it is still the same one
  expect(drone.vel.length()).toBeGreaterThan(10);
  pad.buttons[0] = up;
  play('wait 0.1');
  // Released and pressed anew, the button now counts as the order to detonate.
  pad.buttons[0] = { pressed: true, value: 1 };
  play('wait 0.1');
  Object.assign(navigator, { getGamepads: undefined });
  expect(drone.state).toBe('nosignal');
});

test.each([
  { what: 'without axes or buttons', pad: { axes: [], buttons: [] } },
  { what: 'with nonsense', pad: { axes: [Number.NaN, Number.NaN], buttons: [{ pressed: false }] } },
])('a gamepad $what leaves the drone where it is', ({ pad }) => {
  // The empty slot before the pad has to be passed over too.
  Object.assign(navigator, { getGamepads: () => [null, { connected: true, ...pad }] });
  play(`${FACING} fpv; click; wait 1`);
  Object.assign(navigator, { getGamepads: undefined });
  expect(drone.pos.distanceTo(game.camera.position)).toBeLessThan(2);
});

test.each([
  { machine: 'usual', substeps: 4, look: 0 },
  { machine: 'slow', substeps: 1, look: 0 }, // half of each frame
  { machine: 'usual', substeps: 4, look: 700 }, // px: out of the window beside its pilot
])('on a $machine machine the drone hovers in the car out of which it is launched', ({ substeps, look }) => {
  // The last row sets 4 again, so the slow machine does not outlast these cases.
  play(`set sim.maxSubsteps ${substeps}`);
  const car = launchFromCar('kamikaze', 15, `turn ${-look},0`);
  // `car.inv` turns a place in the world into one relative to the car, so a drone that rides along
  // keeps the same numbers while the car drives.
  const place = () => drone.pos.clone().applyMatrix4(car.inv);
  play('wait 0.6');
  const there = place();
  play('wait 1.4');
  expect(drone.state).toBe('fly');
  expect(place().distanceTo(there)).toBeLessThan(0.05);
});

test('the car out of which a drone is launched coasts, whatever its pilot presses', () => {
  launchFromCar('fpv', 15);
  play('key KeyL; wait 0.1');
  expect(game.carMods?.open).toBe(false); // the keys are the drone's
  game.resetScene();
  // The same launch twice, without keys and then with handbrake and brake keys held; the speeds
  // must agree to within 0.05.
  const speeds = ['', 'key Space 0.5; key KeyS 0.5;'].map((keys) => {
    const car = launchFromCar('fpv', 15);
    play(`${keys} wait 0.6`);
    const { speed } = car;
    game.resetScene();
    return speed;
  });
  expect(speeds[1]).toBeCloseTo(speeds[0], 1);
});

test("what is left of one lies on a car's roof and rides along, until a crash throws it off", () => {
  play('player 3,-40,180; drone fpv; car sedan 0,-30; wait 0.9; click; wait 0.1');
  const car = game.cars.find(({ kind }) => kind === 'sedan')!;
  // Lost right above the roof, so that the wreck drops onto it.
  drone.lose(drone.pos.set(0, 2.5, -30.2));
  const { wrecks } = drone;
  expect(until(() => wrecks[0].rest)).toBe(true);
  const { position } = wrecks[0].o;
  // Reads the wreck's live position and the car's current pose at each call, which is why one
  // function serves before and after the drive.
  const place = () => position.clone().applyMatrix4(car.inv);
  const there = place();
  expect(there.y).toBeGreaterThan(1.3);
  play('drive; key KeyW 1.5; wait 1.5');
  expect(position.z).toBeGreaterThan(-27);
  expect(place().distanceTo(there)).toBeLessThan(0.1);
  // Stops the car dead, as a crash would; the wreck must then shift by more than 0.5 on or off it.
  car.setVel(0, 0);
  play('wait 1');
  expect(place().distanceTo(there)).toBeGreaterThan(0.5);
});

test('what is left of one that a train has struck falls down before the train', () => {
  play('player 20,30,0; drone fpv; wait 0.9; click; wait 0.1');
  drone.pos.set(0, 2.5, 36);
  drone.vel.set(0, 0, 0);
  play('start train');
  expect(until(() => drone.state === 'lost', 20)).toBe(true);
  play('wait 1.2');
  const { position } = drone.wrecks[0].o;
  // Struck at x 0 and found beyond 20, it was thrown along ahead of the train; the low height
  // shows that it came down.
  expect(position.x).toBeGreaterThan(20);
  expect(position.y).toBeLessThan(1);
});

test('nothing is launched from where another camera is', () => {
  play(`${FACING} fpv`);
  game.freecam.on = true;
  play('click; wait 0.2');
  game.freecam.on = false;
  expect(drone.state).toBe('hand');
});

test('L and right clicks choose the drone; the click that closes the menu launches nothing', () => {
  play(`${FACING} kamikaze; key KeyL; wait 0.2`);
  expect(screen()).toMatch(/DRONE MODS.*Kamikaze 1\/4.*Bare FPV 4\/4/);
  // Button 2 stays down for a moment before its release, so that the game sees a whole click.
  game.input.vmouse(2, true);
  play('wait 0.1');
  game.input.vmouse(2, false);
  play('wait 0.1; click; wait 0.2');
  // The left click only closed the menu: the drone is still in the hand.
  expect([drone.kind, drone.state, drone.modOpen]).toEqual(['bomber', 'hand', false]);
  expect(localStorage.getItem('quv.drone')).toBe('bomber');
});

test('a wreck is drawn in at most eight calls', () => {
  for (const kind of ['kamikaze', 'bomber', 'rifle', 'fpv']) {
    play(`${FACING} ${kind}; wait 0.2`);
    let meshes = 0;
    drone.mesh.traverse((part) => {
      if ('isMesh' in part) meshes++;
    });
    expect(meshes).toBeLessThanOrEqual(8);
  }
});

test('another kind gives back all that the last one held of the graphics card', () => {
  play(`${FACING} rifle; wait 0.2`);
  for (const kind of ['kamikaze', 'bomber', 'fpv', 'rifle', 'kamikaze']) {
    // Things are added once however many parts share them, and each strikes itself off when it is
    // disposed of.
    const held = new Set<object>();
    for (const model of [drone.mesh, drone.rig, drone.handDrone]) {
      model.traverse((part) => {
        // Parts marked `noDispose` are left out, as they are not expected to be given back.
        if (!(part instanceof Mesh) || part.userData.noDispose) return;
        for (const thing of [part.geometry, part.material, part.material.map]) {
          if (!thing) continue;
          held.add(thing);
          thing.addEventListener('dispose', () => held.delete(thing));
        }
      });
    }
    // Guards against an empty set, with which the check after the change would pass without
    // proving anything.
    expect(held.size).toBeGreaterThan(10);
    drone.setKind(kind);
    expect(held.size).toBe(0);
  }
});
