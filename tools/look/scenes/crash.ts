// crash.ts: a car runs into something, is blown up or shot at, seen from close by.
// --arg into=wall|person|lying|car|c4|shots
// --arg kind=sedan|ev|bus, v=M/S, gear=plow, side=M: how far beside its middle
// --arg bags=1              its airbags are armed
// --arg from=side|far|corner|front|above|behind, near=K: x the distance
// --arg slow=0.2            slow motion
// --arg every=S             whole again, and off again, each S seconds

import { Vector3 } from 'three';
import { finishAnatomy } from '../../../game/src/body/anatomy/warm-up';
import { addMind, live } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import type { Car } from '../../../game/src/cars/car';
import type { GearType } from '../../../game/src/cars/specs/front-gear';
import type { CarKind } from '../../../game/src/cars/specs/spec';
import { addCar, roadHub } from '../../../game/src/cars/trial';
import { Doors } from '../../../game/src/doors/doors';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Effects } from '../../../game/src/fx/effects';
import { HeatHaze } from '../../../game/src/fx/haze/heat-haze';
import { Shards } from '../../../game/src/fx/splinters';
import type { Game } from '../../../game/src/game';
import { explode } from '../../../game/src/weapons/blast/explosion';
import { GrenadeTool } from '../../../game/src/weapons/thrown/grenade-tool';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Drives a car at an obstacle, or leaves it standing to be blown up or shot at, and follows its
 * nose with the camera. The chosen act brings its boxes, a default speed and hooks: begin sets up
 * the obstacle once, before the car under test is added, and go may strike the car in each step.
 * Time is scaled by slow before anything uses it, so physics, effects and restarts all slow down
 * together.
 */
const WALL: TrialBox = [0, 1.5, 1.5, 14, 3, 1]; // its face at z = 1
const C4 = 0.75; // kg of TNT

interface Act {
  boxes?: TrialBox[];
  v: number; // m/s
  begin?(game: Game, side: number): void;
  /**
   * Gets the time before and after the step, so that an event can fire in just the step that
   * crosses its moment.
   */
  go?(car: Car, before: number, t: number): void;
}

const ACTS: Record<string, Act> = {
  wall: { v: 10.5, boxes: [WALL] },
  person: { v: 11, begin: (game, x) => addMind(game, { x, z: 1, heading: Math.PI / 2 }) },
  lying: {
    v: 8,
    begin(game, x) {
      const { h } = addMind(game, { x, z: 2.5, heading: Math.PI / 2 });
      h.phys.kill('brain');
      // Lets the body fall and settle for 2.5 s while the car under test is not yet in the game.
      live(game, 2.5);
    },
  },
  car: { v: 13, begin: (game, x) => addCar(game, 'sedan', x, 3.4, Math.PI / 2) },
  c4: {
    v: 0,
    go({ game, spec }, before, t) {
      const at = new Vector3(spec.wid / 2 + 0.5, 0.1, -spec.len / 2);
      // True in one step only, as t runs on when the car starts again: with --arg every the charge
      // still goes off once.
      if (before < 0.5 && t >= 0.5) explode(game, at, { tnt: C4, frags: 0 });
    },
  },
  shots: {
    v: 0,
    go(car, before, t) {
      // Eight shots a second, numbered from 1: the step in which t passes 0.25 s fires number 2. A
      // step that crosses several eighths fires just the last.
      if (Math.floor(8 * t) > Math.floor(8 * before)) shoot(car, Math.floor(8 * t));
    },
  },
};

const KINDS: Record<string, CarKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus' };

/** From where the eye looks, and at what: beside the car's front, which it follows. */
const VIEWS: Record<string, readonly [from: Vector3, to: Vector3]> = {
  side: [new Vector3(5.5, 1.3, -1.2), new Vector3(0, 0.8, -1.2)],
  far: [new Vector3(9, 2.4, 0), new Vector3(0, 0.8, -1)],
  corner: [new Vector3(2.4, 1.7, -0.25), new Vector3(0.2, 0.6, -0.9)],
  front: [new Vector3(2, 1.5, 3), new Vector3(0, 0.6, -0.8)],
  above: [new Vector3(2, 3.6, -0.25), new Vector3(0, 0.6, -0.9)],
  behind: [new Vector3(2.2, 2, -7.5), new Vector3(0, 0.8, -4)],
};

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const act = choose(args, 'into', ACTS, 'wall');
  const game = roadHub(act.boxes ?? []);
  game.blood = new BloodFX(game.world, renderer);
  game.shards = new Shards(game);
  game.doors = new Doors(game, [], []);
  game.effects = new Effects(game.world);
  game.haze = new HeatHaze(game);
  game.grenades = new GrenadeTool(game);
  game.onGunshot = () => {};
  showWorld(scene, game.world);
  game.blood.surf.envRT?.capture();
  act.begin?.(game, Number(args.get('side') ?? 0));
  const car = addCar(game, choose(args, 'kind', KINDS, 'sedan'));
  car.npcDrive = true;
  // Puts the nose at z = 0 for every kind, whatever its length. The wall's face is then 1 m ahead,
  // reached after about 0.1 s at 10.5 m/s.
  car.home.z = -car.spec.len / 2;
  game.simTime = 1; // long after its glass last cracked
  // Only the car is renewed here; what it hit, and the blood, stay as they are. The speed is given
  // after the respawn, to the car back at its start.
  const begin = () => {
    car.respawn(args.has('bags'), true);
    car.setVel(0, Number(args.get('v') ?? act.v));
  };
  car.setGear((args.get('gear') ?? 'stock') as GearType);
  begin();
  await finishAnatomy();

  const [from, to] = choose(args, 'from', VIEWS, 'side');
  const near = Number(args.get('near') ?? 1);
  camera.fov = 45;
  camera.updateProjectionMatrix();
  const front = new Vector3();
  const look = () => {
    front.copy(car.rpos).addScaledVector(car.forward, car.spec.len / 2);
    // Near stretches the line from the aim to the eye, not from the nose: side with near=2 puts
    // the eye 11 m out and 1.8 m up. The offsets follow the nose but do not turn with the car.
    camera.position.copy(from).sub(to).multiplyScalar(near).add(to).add(front);
    // This add moves front itself to the aim point, which the shadow then follows; the next look
    // starts by copying it afresh.
    camera.lookAt(front.add(to));
    game.world.followShadow(front);
  };
  look();
  const slow = Number(args.get('slow') ?? 1);
  const every = Number(args.get('every') ?? Number.POSITIVE_INFINITY);
  let t = 0;
  return {
    step(real) {
      const dt = real * slow;
      act.go?.(car, t, t + dt);
      // Without --arg every the divisor is infinite, both sides are 0 and the car never restarts.
      // The seconds are slowed ones: every=2 with slow=0.2 takes 10 s to watch.
      if (Math.floor((t + dt) / every) > Math.floor(t / every)) begin();
      t += dt;
      live(game, dt);
      for (const each of game.cars) each.update(dt, 1);
      // At most one queued job a step, which spreads the work over several pictures.
      game.later.shift()?.();
      game.doors?.draw(1);
      game.doors?.flushCracks(8);
      game.shards.update(dt);
      game.fire.update(dt, game.creatures);
      game.effects.update(dt);
      game.blood.update(dt, game.creatures);
      look();
    },
    caption: () =>
      [
        `${car.speed.toFixed(1)} m/s`,
        `nose ${(car.spec.len / 2 - car.ext.f).toFixed(2)} m in`,
        ...game.creatures.map(({ state }) => state),
        `${renderer.info.programs?.length} programs`,
        `${renderer.info.memory.geometries} geometries`,
        `${renderer.info.memory.textures} textures`,
      ].join(', '),
  };
};

/** From the left, one hole after the other. */
function shoot(car: Car, n: number): void {
  const { game, spec } = car;
  // Each hole lies 0.2 m further back, at one of four heights: number 3 at 0.77 m, number 4 at 0.5
  // m again. A ray that meets no vehicle leaves no hole.
  const o = new Vector3(6, 0.5 + 0.09 * (n % 4), car.pos.z + spec.zf - 0.6 - 0.2 * n);
  const d = new Vector3(-1, 0, 0);
  const hit = game.rayVehicles?.(game.cars, o, d, 20);
  if (hit) hit.car.shot(hit, o.addScaledVector(d, hit.t), d);
}
