/*
 * Checks doors as people use them: by handle, by button, by walking into them and with the drag
 * tool, together with the panes they carry. Cars stand on an empty road or beside a few boxes, and
 * the player is either the game's plain one, moved by hand, or a `TrialPlayer` that walks by keys.
 * Time passes only through `roll`, or `play` with a roll for each frame, so a door that was asked
 * to open has moved only after one of these. Spies on sound and on the push that a door needs
 * stand in for ears and water.
 */
import { Matrix4, type PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { TrialBox } from '../../body/ragdoll/trial';
import { Doors } from '../../doors/doors';
import { Shards } from '../../fx/splinters';
import { isLost, pullDoor } from '../../handling/drag-doors';
import { TrialPlayer } from '../../player/trial';
import type { Car } from '../car';
import { rayVehicles } from '../ray-vehicles';
import type { CarKind } from '../specs/spec';
import { addCar, driven, roadHub, roll } from '../trial';
import type { DoorState } from './door-state';

const FRAME = 1 / 60;

/**
 * Shards and panes are set up only for `glazed`, and before the car is added.
 */
function parked(kind: CarKind, glazed = false): Car {
  const game = roadHub([]);
  if (glazed) {
    game.shards = new Shards(game);
    game.doors = new Doors(game, [], []);
  }
  return addCar(game, kind);
}

/** The player looks at a point from another one. */
function look({ game }: Car, from: Vector3, at: Vector3): PerspectiveCamera {
  game.camera.position.copy(from);
  game.camera.lookAt(at);
  // Nothing renders here, so the camera's matrix has to be brought up to date by hand.
  game.camera.updateMatrixWorld();
  return game.camera;
}

const label = ({ entry }: DoorState) => entry?.label();

test('a handle says what F does there, and a door that is held only rattles', () => {
  const car = parked('sedan');
  const [door] = car.doorSt;
  const rattle = vi.spyOn(car.game.audio, 'clank');
  // A made-up need tests the limit to the newton without any flooding: at 900 the handle still
  // opens, at 901 the water holds it.
  const need = vi.spyOn(car, 'doorPushNeed').mockReturnValue(900);
  car.cabWet = true;
  expect(label(door)).toBe('Open the door');
  need.mockReturnValue(901);
  expect(label(door)).toBe('Water pressure holds the door shut');
  expect([car.toggleDoor(door), door.latched]).toEqual([false, true]);
  // The third argument is the push: 950 beats the need of 901, where the player's own push just
  // failed.
  expect([car.toggleDoor(door, true, 950), door.latched]).toEqual([true, false]);
  roll(car.game, 0.6);
  expect(label(door)).toBe('Close the door');

  car._resetDoors();
  car.cabWet = false;
  door.jam = true;
  rattle.mockClear();
  expect(label(door)).toBe('Door jammed');
  // A jammed door answers true although its latch holds, unlike the one held by water.
  expect([car.toggleDoor(door), door.latched]).toEqual([true, true]);
  car.toggleAll();
  expect(rattle).toHaveBeenCalledTimes(1); // twice within half a second
  // Opening all doors skips the jammed one and gives the others a target.
  expect(car.doorSt.map(({ target }) => target !== null)).toEqual([false, true, true, true]);
  car.forceDoor(door);
  expect(door.off).not.toBeNull();
  // The entry of a torn-off door stays, but is no longer offered.
  expect(door.entry?.enabled?.()).toBe(false);
});

test('the handle follows its door, and rays pass where that was', () => {
  const car = parked('sedan');
  const [door] = car.doorSt;
  const before = door.hp.x;
  const at = new Vector3(2, 0.7, 0.2);
  // From x = 2 towards the car; a miss counts as the full 4 m. Shut, the side is met within 1.3 m;
  // open, the ray passes through the gap and goes beyond 1.6 m.
  const met = () => rayVehicles(car.game.cars, at, new Vector3(-1, 0, 0), 4)?.t ?? 4;
  expect(met()).toBeLessThan(1.3);
  car.toggleDoor(door);
  roll(car.game, 1.5);
  expect(door.hp.x).toBeGreaterThan(before + 0.6);
  expect(met()).toBeGreaterThan(1.6);
});

test('who sits in front finds handles and buttons under the crosshair, within reach', () => {
  const bus = driven(roadHub([]), 'bus');
  bus.fp = true;
  bus.update(0);
  // The picks need world matrices, which rendering would otherwise refresh.
  bus.group.updateMatrixWorld();
  const eye = new Vector3(...bus.spec.eye);
  const button = bus.buttons[1];
  const camera = look(bus, eye, button.local);
  expect(bus.fpPick(camera)).toBe(button);
  expect([button.label(), button.hl.visible]).toEqual(['Open rear door', true]);
  const click = vi.spyOn(bus.game.audio, 'click');
  button.fn();
  expect(click).toHaveBeenCalled();
  // Buttons work pairs of leaves: this one opens the last two and leaves the first two shut.
  expect([button.label(), ...bus.doorSt.map((door) => bus.doorIsOpen(door))]).toEqual([
    'Close rear door',
    ...[false, false, true, true],
  ]);
  // Looking over the button must also hide its mark, not just return nothing.
  look(bus, eye, button.local.clone().setY(2));
  expect([bus.fpPick(camera), button.hl.visible]).toEqual([null, false]);
  // Still aimed at the button, but 2 m further back and so out of reach. This changes `eye`
  // itself.
  look(bus, eye.add(new Vector3(0, 0, -2)), button.local);
  expect(bus.fpPick(camera)).toBeNull();
});

// The leaf stands out from the side at 0.8 rad. Walking against it from the front pushes it shut,
// from the rear it opens further.
test.each([
  { kind: 'sedan', from: 'ahead', z: 1.4, way: -1, closes: true },
  { kind: 'sedan', from: 'behind', z: -0.2, way: 1, closes: false },
] as const)('the player who walks into an open door from $from pushes it on', ({ kind, z, way, closes }) => {
  const car = parked(kind);
  const [door] = car.doorSt;
  // Set by hand with no target, so nothing but the player drives the door.
  door.latched = false;
  door.a = 0.8;
  car._doorPose();
  const { player } = car.game;
  player.position.set(1.4, 0, z);
  for (let t = 0; t < 1; t += FRAME) {
    // Given anew in each frame, so he walks on at 1.5 m/s whatever the door did to him in the last
    // one.
    player.velocity.set(0, 0, 1.5 * way);
    player.position.addScaledVector(player.velocity, FRAME);
    car.doorPlayer(player, 0.3, FRAME);
    roll(car.game, FRAME);
  }
  if (closes) expect(door.a).toBeLessThan(0.3);
  else expect(door.a).toBeGreaterThan(1);
});

/** Opens the driver's door by its handle and lets somebody walk on. Frames go on as in the game. */
function openAndWalk(kind: CarKind, boxes: TrialBox[]) {
  const game = roadHub(boxes);
  const car = addCar(game, kind, 9, 3, 1);
  // The car is added elsewhere and then brought beside the player, to show that a jump of the car
  // doesn't shove him.
  car.home = { x: 0, z: 0, heading: 0 };
  car.respawn(false, true);
  const player = new TrialPlayer(game.world, { x: 1.5, y: 0, z: 0.05 }, Math.PI / 2);
  Object.assign(game, { player, camera: player.camera });
  const [door] = car.doorSt;
  const each = () => roll(game, FRAME);
  player.play(0.1, 60, each);
  // A copy, as the position changes while he plays on.
  const before = player.position.clone();
  car.toggleDoor(door);
  player.play(1.5, 60, each);
  const opened = door.a;
  const stood = player.position.clone();
  // Walks ahead for 1.5 s towards the car, then lets go of the key.
  player.hold('KeyW').play(1.5, 60, each).hold();
  return { car, before, opened, stood };
}

test.each(['sedan', 'ev'] as const)(
  'who opens the door of a %s steps back from it, and can get in',
  (kind) => {
    const { car, before, opened, stood } = openAndWalk(kind, []);
    expect([before.x, before.z]).toEqual([1.5, 0.05]); // although the car has just come there
    expect(opened).toBeGreaterThan(1.1);
    expect(stood.x).toBeLessThan(2.5);
    // He has to get past the open leaf, not just step back from it.
    expect(car.cabinP).toBe(true);
  },
);

test('who stands in a corner stops the door', () => {
  // One box is at his back and one at his side, so he can't give way and the door must stop on
  // him.
  const behind: TrialBox = [1.95, 1, 0, 0.2, 2, 12];
  const beside: TrialBox = [1.6, 1, 0.7, 0.4, 2, 0.3];
  const { opened, stood } = openAndWalk('sedan', [behind, beside]);
  expect(opened).toBeGreaterThan(0.1);
  expect(opened).toBeLessThan(0.7);
  expect(stood.z).toBeLessThan(0.3);
});

// `to` is the point, in the frame of a car at the origin, to which the leaf is pulled; `left`
// tells whether it must end fully open by itself.
test.each([
  { kind: 'sedan', i: 0, to: [1.9, 0.9, 0.6], left: false },
  { kind: 'ev', i: 1, to: [1.5, 1.9, -0.8], left: false },
  { kind: 'bus', i: 1, to: [-0.6, 1.6, 5.2], left: true },
] as const)('the drag tool opens a door of a $kind, which swings on', ({ kind, i, to, left }) => {
  const car = parked(kind);
  const door = car.doorSt[i];
  // High on a bus, where its leaf is glass, and at the height of the panel on the others.
  const middle = new Vector3(...door.d.box.c).setY(kind === 'bus' ? 1.9 : 0.7);
  // `sg` puts the eye 2 m outside on the door's own side.
  const eye = middle.clone().add(new Vector3(2 * door.d.sg, 0.3, 0));
  const pick = car.doorPick(eye, middle.clone().sub(eye).normalize(), 4);
  expect(pick?.st).toBe(door);
  if (!pick) return;
  expect(pick.t).toBeGreaterThan(1.5);
  const target = new Vector3(...to);
  for (let t = 0; t < 0.4; t += FRAME) {
    car.dragDoor(door, pick.lp, target, FRAME);
    roll(car.game, FRAME);
  }
  // `lp` belongs to the shut door, so the leaf's matrix takes it to where the hand holds it now.
  // It needn't reach the target, only come 0.1 m nearer.
  const held = pick.lp.clone().applyMatrix4(door.M);
  expect(held.distanceTo(target)).toBeLessThan(pick.lp.distanceTo(target) - 0.1);
  const before = door.a;
  expect(before).toBeGreaterThan(0.3);
  roll(car.game, 3);
  expect(door.latched).toBe(false);
  // Dragged past 0.2 rad, a bus leaf has its end for a target and gets there exactly.
  if (left) expect(door.a).toBe(door.d.max);

  const grab = { car, st: door, lp: pick.lp, dist: pick.t };
  const pull = () => isLost(grab, pullDoor(car.game, grab, target, FRAME, 1), target);
  expect(pull()).toBe(false);
  car.home = { x: 30, z: 0, heading: 0 };
  car.respawn(false, true);
  // The pull runs before `latched` is read, so this also shows that a tool still pulling can't
  // open the door of a car that was put elsewhere.
  expect([pull(), door.latched]).toEqual([true, true]);
});

test('panes go with their doors, are lowered into them, and count by what is left', () => {
  const car = parked('sedan', true);
  const [door] = car.doorSt;
  const [window] = door.d.win;
  const pane = car.glass[window];
  // A point at the pane's edge, as its middle would move less when the door turns.
  const at = () => new Vector3(pane.sheet.w / 2, 0, 0).applyMatrix4(pane.local);
  const before = at();
  car.toggleDoor(door);
  roll(car.game, 1.5);
  expect(at().distanceTo(before)).toBeGreaterThan(0.3);

  const [main] = pane.ents;
  car.setWindow(window, 0.5);
  expect(at().y).toBeLessThan(before.y - 0.15);
  expect(main.group.visible).toBe(true);
  car.setWindow(window, 2);
  // A drop of 2 is cut to 1, and a pane that is all the way down isn't drawn.
  expect([car.winDrop[window], main.group.visible]).toEqual([1, false]);
  car.setWindow(window, 0);
  expect(main.group.visible).toBe(true);

  const { alive, inShape } = pane.sheet;
  // Counts the cells that belong to the pane's outline.
  const whole = inShape.reduce((sum, n) => sum + n, 0);
  let lost = 0;
  // Breaks cells one by one until a quarter is gone, passing over those that are not there.
  for (let c = 0; lost < whole / 4; c++) {
    if (!alive[c]) continue;
    pane.sheet.hurt(c, 1e9);
    lost++;
  }
  // One digit allows an error of 0.05, enough for the last cell, which may go beyond the quarter.
  expect(car.glassLeft(window)).toBeCloseTo(0.75, 1); // although nobody has asked before
  car.smashWindow(window);
  expect(car.glassLeft(window)).toBe(0);
  expect(new Matrix4().equals(pane.local)).toBe(false);
});
