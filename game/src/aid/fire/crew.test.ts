/*
 * Plays visits of a fire crew on world time with simulated cars and bodies, and checks when crews
 * come, what they put out, what they say and when they are gone. Most tests have a scene built
 * with cars in a row, light or place a car, call a crew and let time run in slices, reading the
 * live crew objects and message list in between. The last tests skip the crew and aim a camera
 * instead, to check which car or body a call would mean.
 */
import { PerspectiveCamera, Scene, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../../cars/car';
import { runaway } from '../../cars/fire/battery';
import { startBurn } from '../../cars/fire/ignition';
import type { CarKind } from '../../cars/specs/spec';
import { addCar, roadHub } from '../../cars/trial';
import { S } from '../../core/settings';
import { BR } from '../../fx/paint/brushes';
import type { Game } from '../../game';
import { platform } from '../../world/maps/platform/platform';
import { World } from '../../world/world';
import { calledTo } from '../calls';
import { FirstAid } from '../first-aid';
import { drawCans } from './crew';
import { Extinguishers } from './extinguishers';

const at = new Vector3();

function carPark(...kinds: CarKind[]): { game: Game; ext: Extinguishers; cars: Car[]; said: string[] } {
  return fireAt([], ...kinds);
}

/**
 * Messages land in `said`, since crews speak through `game.firstAid`. Cars stand 2.8 m apart along
 * one line, the first at 0.
 */
function fireAt(place: Parameters<typeof roadHub>[0], ...kinds: CarKind[]): ReturnType<typeof carPark> {
  const game = roadHub(place);
  Object.assign(game, { vm: { scene: new Scene() }, explode: vi.fn() });
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
  };
  const said: string[] = [];
  game.firstAid = new FirstAid(game);
  game.firstAid.msg = (text) => said.push(text);
  const ext = new Extinguishers(game);
  game.ext = ext;
  const cars = kinds.map((kind, i) => addCar(game, kind, 2.8 * i));
  for (const { fuel } of cars) if (fuel) fuel.L = 1; // too little to burst
  return { game, ext, cars, said };
}

/**
 * Asks `until` before each slice of 0.1 s and returns the seconds played so far, so times are good
 * to about a slice. Getting back all of `seconds` means that the condition was never seen to hold.
 */
function run({ game, ext }: ReturnType<typeof carPark>, seconds: number, until?: () => boolean): number {
  for (let t = 0; t < seconds; t += 0.1) {
    if (until?.()) return t;
    live(game, 0.1, () => {
      ext.step(1 / 60);
      game.fire.update(1 / 60, game.creatures);
    });
  }
  return seconds;
}

test('two firefighters come after 3 s, spray from both sides, and leave 2.5 s after the last flame', () => {
  const scene = carPark('sedan');
  const { game, ext, said } = scene;
  const [car] = scene.cars;
  startBurn(car, 0.7);
  run(scene, 8);
  expect([ext.callCrew(car), ext.callCrew(car)]).toEqual(['ff.called', 'fa.ems.already']);
  // A crew's clock starts at -3 and they arrive once it reaches 0: nobody after 2.9 s, both after
  // 3.2 s.
  run(scene, 2.9);
  expect(game.creatures).toHaveLength(0);
  run(scene, 0.3);
  expect(game.creatures).toHaveLength(2);
  const [crew] = ext.crews;
  run(scene, 10, () => crew.members.every(({ ff }) => ff.aims));
  // Nothing draws here, and the cans only get their props when drawn.
  drawCans(ext);
  for (const { h, prop } of crew.members) {
    const hand = new Vector3().fromArray(h.rag.renderPose(game.physAlpha), 3 * P.HAND_L);
    prop?.updateMatrixWorld();
    const held = prop?.children.some(
      (part) => part.visible && part.getWorldPosition(at).distanceTo(hand) < 0.08, // in the bend of the fingers
    );
    expect(held).toBe(true); // its nozzle
  }
  const cansShade = (on: boolean) => {
    S.fx.npcShadows = on;
    drawCans(ext);
    return crew.members.some(({ prop }) => prop?.children.some(({ castShadow }) => castShadow));
  };
  expect([true, false].map(cansShade)).toEqual([true, false]); // like who holds them
  const bodyFace = vi.spyOn(game.blood.surf, 'bodyFace');
  const paint = vi.spyOn(game.blood.surf, 'paint');
  run(scene, 30, () => !car.burn);
  expect(car.burn).toBeNull();
  // Powder also falls elsewhere, so only marks whose last argument is a face that `bodyFace`
  // returned are counted.
  const faces = new Set(bodyFace.mock.results.map(({ value }) => value));
  const white = paint.mock.calls.filter((mark) => mark[6] === BR.POWDER && faces.has(mark.at(-1)));
  expect(white.length).toBeGreaterThan(20); // on the car itself
  expect(crew.members.map(({ ff }) => ff.charge < 100)).toEqual([true, true]);
  // In the car's own frame: the first member stands on its positive x side, the second on the
  // other.
  const sides = crew.members.map(({ h }) => Math.sign(h.pelvis.applyMatrix4(car.inv).x));
  expect(sides).toEqual([1, -1]);
  // With 0 digits this allows just under 0.5 s either way, which covers the slices of `run`.
  expect(run(scene, 5, () => crew.phase === 'leave')).toBeCloseTo(2.5, 0);
  // Longer than the 25 s after which a leaving crew is taken away even if it hasn't reached its
  // exit.
  run(scene, 26);
  expect([game.creatures.length, ext.crews.length]).toEqual([0, 0]);
  expect(said).toEqual(['Fire crew: On scene, stand back!', 'Fire crew: Fire is out.']);
});

test("to a fire on a station's track they come along the track, never from behind its walls", () => {
  const scene = fireAt(new World(null, null, platform), 'sedan');
  const { ext, cars } = scene;
  for (let n = 0; n < 8; n++) {
    cars[0].placeAt({ x: 9.5 * n - 22.5, y: 0, z: 0 }, Math.PI / 2); // the last time right before the tunnel's end
    // The car needn't burn: a call doesn't ask, and 3.1 s later they have only just arrived.
    ext.callCrew(cars[0]);
    run(scene, 3.1);
    const [{ members }] = ext.crews;
    for (const { h } of members) {
      const { x, z } = h.loco.root;
      expect([Math.abs(x) < 46, Math.abs(z) < 3]).toEqual([true, true]);
    }
    // While the old crew is listed, the next call for this same car would only return
    // 'fa.ems.already'.
    ext.clear();
  }
});

test('two burning neighbours take both crews, and stay out', () => {
  const scene = carPark('sedan', 'ev', 'sedan');
  const { ext, cars } = scene;
  startBurn(cars[0], 0.7);
  startBurn(cars[1], 0.7);
  run(scene, 5);
  // Two crews at once is the limit, so the third call is refused although that car has none.
  expect(cars.map((car) => ext.callCrew(car))).toEqual(['ff.called', 'ff.called', 'fa.ems.busy']);
  run(scene, 45);
  run(scene, 30);
  expect(cars.map(({ burn }) => burn)).toEqual([null, null, null]);
});

test('at a battery that burns on they give up when their cans are empty', () => {
  const scene = carPark('ev');
  const [car] = scene.cars;
  runaway(car);
  run(scene, 5);
  scene.ext.callCrew(car);
  run(scene, 10, () => scene.ext.crews[0].phase === 'fight');
  const [crew] = scene.ext.crews;
  const fought = run(scene, 40, () => crew.phase === 'leave');
  expect(fought).toBeGreaterThan(17 - 1);
  // They leave only when both cans are empty, so the one who starts spraying last sets the time.
  expect(fought).toBeLessThan(25); // one has to go round the car first
  expect(crew.members.map(({ ff }) => ff.charge)).toEqual([0, 0]);
  // The battery's line goes before the one for empty cans, as its runaway still goes on.
  expect(scene.said.at(-1)).toMatch(/reigniting/);
});

test('an attacked crew gives up, and is gone in half a minute', () => {
  const scene = carPark('sedan');
  const { game, ext, cars } = scene;
  startBurn(cars[0], 0.7);
  ext.callCrew(cars[0]);
  run(scene, 4);
  const [{ h }] = ext.crews[0].members;
  // Stands for a blow: it is later than the crew's start, and older hits don't count.
  h.lastHitT = h.time;
  run(scene, 0.1);
  // The crew is struck off at once, but its two people stay in the world as released ones until
  // their time is up.
  expect([ext.crews.length, h.medic, game.creatures.length]).toEqual([0, null, 2]);
  run(scene, 31);
  expect(game.creatures).toHaveLength(0);
});

test.each([
  { what: 'the car, with somebody right before it', at: -1.05, called: 'car' },
  { what: 'somebody well before the car', at: -4, called: 'body' },
])('the phone means $what', ({ at, called }) => {
  const { game, cars } = carPark('sedan');
  const [car] = cars;
  const { h } = addMind(game, { x: at });
  const camera = new PerspectiveCamera();
  camera.position.set(-9, 0.95, 0);
  camera.lookAt(0, 0.7, 0);
  camera.updateMatrixWorld();
  live(game, 0.1);
  // Before it burns, the car isn't offered in either case; the body is.
  expect(calledTo(game, camera)).toEqual({ car: null, body: h });
  startBurn(car, 0.7);
  expect(calledTo(game, camera)).toEqual({ car: called === 'car' ? car : null, body: h });
});

test('the phone means a burning bus also where one looks in at one window and out at another', () => {
  const { game, cars } = carPark('bus');
  const [bus] = cars;
  const camera = new PerspectiveCamera();
  camera.position.set(-9, 1.65, 0.4);
  camera.lookAt(0, 2, 0.4);
  camera.updateMatrixWorld();
  // Borrows `camera.up` for the ray's direction. The later `lookAt` then takes it as its up, which
  // alters the roll but not where the camera points.
  camera.getWorldDirection(camera.up);
  // Makes sure that the line of sight really misses the bodywork, or the check after lighting the
  // bus would prove nothing about windows.
  expect(game.rayVehicles?.(cars, camera.position, camera.up, 60)).toBeNull();
  expect(calledTo(game, camera).car).toBeNull();
  startBurn(bus, 0.7);
  expect(calledTo(game, camera).car).toBe(bus);
  camera.lookAt(0, 4, 0.4); // over its roof
  camera.updateMatrixWorld();
  expect(calledTo(game, camera).car).toBeNull();
});
