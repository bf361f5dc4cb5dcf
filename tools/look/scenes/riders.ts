// riders.ts: people in a car that drives; its near side stands open to the eye.
// --arg kind=sedan|ev|bus|moto
// --arg do=still|start|bend|kerb|wall|roll|roof
// --arg people=1.75,f,1.9,...  heights in m, f: a woman; one seat after another
// --arg from=side|right|low|hips|front|inside|aisle|top, near=M

import { Matrix4, Vector3 } from 'three';
import { femaleNpc } from '../../../game/src/body/design/person';
import { addMind, live } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import type { Car } from '../../../game/src/cars/car';
import { addCar, press, roadHub } from '../../../game/src/cars/trial';
import type { VehicleKind } from '../../../game/src/world/course';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Seats people in a vehicle, sends it through one manoeuvre and films them from a camera fixed to
 * its body. An act supplies what differs: obstacles for the road, a starting speed, a single
 * action before the drive, and controls for each step. The obstacles go in when the world is made,
 * and begin runs after the speed is set, so it may replace it. In each step the controls come
 * first, then the simulation, then the car's update, and the camera last, because it reads the
 * car's final matrix.
 */
interface Act {
  boxes?: TrialBox[];
  speed?: number; // m/s
  begin?(car: Car): void;
  go?(car: Car, t: number): void;
}

/**
 * A box is its centre and then its full size: the kerb reaches from 0 to 0.14 in height and from z
 * = 5 to 11. The bend changes its steering every 1.5 s. The wall has no go, so the car runs into
 * it without throttle or brake.
 */
const ACTS: Record<string, Act> = {
  still: {},
  start: { go: (car, t) => press(car, t < 2.5 ? { throttle: 1 } : { brake: true }) },
  bend: { speed: 10, go: (car, t) => press(car, { throttle: 0.4, steer: t % 3 < 1.5 ? 1 : -1 }) },
  kerb: { speed: 9, boxes: [[0, 0.07, 8, 12, 0.14, 6]], go: (car) => press(car, { throttle: 0.3 }) },
  wall: { speed: 12, boxes: [[0, 1.5, 9, 10, 3, 1]] },
  roll: {
    begin(car) {
      // Sideways, in place of the zero speed the show has just set.
      car.setVel(12, 0);
      car.trip(new Vector3(12, 0, 0));
    },
  },
  roof: {
    begin(car) {
      car.roofCrush = 0.3;
    },
  },
};

const KINDS: Record<string, VehicleKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus', moto: 'moto' };

/** From where the eye looks, in the car's frame, and at what. */
const VIEWS: Record<string, readonly [from: Vector3, to: Vector3]> = {
  side: [new Vector3(3, 1.15, -0.1), new Vector3(0, 0.85, -0.1)],
  right: [new Vector3(-3, 1.15, -0.1), new Vector3(0, 0.85, -0.1)],
  low: [new Vector3(3, 0.56, -0.1), new Vector3(0, 0.7, -0.1)],
  hips: [new Vector3(1.7, 0.52, -0.3), new Vector3(0, 0.6, -0.3)],
  front: [new Vector3(0.4, 1.5, 3.4), new Vector3(0, 0.9, 0)],
  inside: [new Vector3(0.1, 1.25, 1.1), new Vector3(0, 0.8, -0.6)],
  aisle: [new Vector3(0, 2, -0.9), new Vector3(0.35, 1.35, 1.6)],
  top: [new Vector3(0.3, 4, -0.2), new Vector3(0, 0.8, -0.1)],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'still');
  const game = roadHub(act.boxes ?? []);
  showWorld(scene, game.world);
  const car = addCar(game, choose(args, 'kind', KINDS, 'sedan'));
  car.npcDrive = true;
  game.blood.surf.envRT?.capture();
  const people = (args.get('people') ?? '1.75,f,1.9,f').split(',');
  // People beyond the last seat are left out; with fewer, seats stay empty.
  people.slice(0, car.seats.length).forEach((who, i) => {
    // A height of 1.75 is scale 1, so 1.9 gives about 1.09.
    const outfit = who === 'f' ? femaleNpc(i) : { scale: Number(who) / 1.75 };
    const { h } = addMind(game, { x: 20 + i, outfit });
    h.sitInCar(car, car.seats[i]);
  });
  car.setVel(0, act.speed ?? 0);
  act.begin?.(car);
  const [from, to] = choose(args, 'from', VIEWS, 'side');
  const near = Number(args.get('near') ?? 1);
  const target = new Vector3();
  const look = () => {
    // The matrices are read right below and would otherwise still be those from before the car
    // moved.
    car.group.updateMatrixWorld(true);
    const { matrixWorld } = car.body;
    // Only views from more than 1 m to the side need the doors gone; front, at 0.4, keeps them.
    if (from.x > 1 || from.x < -1) openSide(car, Math.sign(from.x));
    // near scales the distance to the target: 0.5 brings the side view from x = 3 to 1.5.
    camera.position.copy(from).sub(to).multiplyScalar(near).add(to).applyMatrix4(matrixWorld);
    // The eye tilts with the car, also when it rolls over. It has to be set before lookAt, which
    // uses it.
    camera.up.set(0, 1, 0).transformDirection(matrixWorld);
    camera.lookAt(target.copy(to).applyMatrix4(matrixWorld));
    game.world.followShadow(car.pos);
  };
  camera.fov = 40;
  camera.near = 0.05;
  camera.updateProjectionMatrix();
  look();
  let t = 0;
  return {
    step(dt) {
      t += dt;
      act.go?.(car, t);
      live(game, dt);
      car.update(dt, 1);
      look();
    },
    caption: () =>
      `${renderer.info.render.calls} draws, ${car.speed.toFixed(1)} m/s, ${game.creatures.map(({ state }) => state).join(' ')}`,
  };
};

/**
 * Scaling by zero shrinks a door to a point, so nothing of it is drawn.
 */
const away = new Matrix4().makeScale(0, 0, 0);

/** Takes the doors of that side out of the picture alone. */
function openSide({ spec, doorU }: Car, side: number): void {
  for (const { sg, id, id2 } of spec.doors) {
    if (sg !== side) continue;
    // Door ids count from 1, the array from 0. Only the drawing matrices change, not the doors
    // themselves.
    doorU.uDoor.value[id - 1].copy(away);
    if (id2) doorU.uDoor.value[id2 - 1].copy(away);
  }
}
