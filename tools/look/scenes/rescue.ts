// rescue.ts: a crew gets somebody who doesn't move out of a car, or firefighters put one out.
// --arg kind=sedan|ev|bus|moto
// --arg seat=N
// --arg jam=1                every door is jammed
// --arg fire=1               it burns, too; fire=battery: its battery does
// --arg lies=side|roof
// --arg crew=ems|fire
// --arg beside=M             another car burns so far beside it
// --arg from=X,Y,Z           the eye, m from the vehicle; at=X,Y,Z: what it looks at
// --arg near=1               both are seen from the first of the crew: X to the left, Z ahead

import { Vector3 } from 'three';
import { startTeam } from '../../../game/src/aid/crew/team';
import { Extinguishers } from '../../../game/src/aid/fire/extinguishers';
import { FirstAid } from '../../../game/src/aid/first-aid';
import { LooseHats } from '../../../game/src/body/armor/loose-hats';
import { addMind, live } from '../../../game/src/body/mind/trial';
import { runaway } from '../../../game/src/cars/fire/battery';
import { startBurn } from '../../../game/src/cars/fire/ignition';
import { addCar, roadHub } from '../../../game/src/cars/trial';
import { Doors } from '../../../game/src/doors/doors';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Effects } from '../../../game/src/fx/effects';
import { Shards } from '../../../game/src/fx/splinters';
import { explode } from '../../../game/src/weapons/blast/explosion';
import { GrenadeTool } from '../../../game/src/weapons/thrown/grenade-tool';
import { Viewmodel } from '../../../game/src/weapons/viewmodel';
import { emptyCourse, type VehicleKind } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Sets up a road world with the systems a rescue needs, puts a vehicle into it and lets medics or
 * firefighters work on it. The vehicle is laid down, occupied, jammed and set alight first; one
 * second of game time then passes before a crew is called. After that each step advances the game
 * together with crews and fire, and then brings what is seen up to date. Messages from the first
 * aid are collected and the latest one ends the caption.
 */
const KINDS: Record<string, VehicleKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus', moto: 'moto' };
/**
 * Roll in radians, and how many metres the car is lifted for it.
 */
const LIES: Record<string, readonly [roll: number, height: number]> = {
  wheels: [0, 0],
  side: [Math.PI / 2, 0.95],
  roof: [Math.PI, 1.5],
};
const FRAME = 1 / 60; // s

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build: () => emptyCourse() });
  const game = roadHub(world);
  game.vm = new Viewmodel();
  game.blood = new BloodFX(world, renderer);
  game.shards = new Shards(game);
  game.effects = new Effects(world);
  game.grenades = new GrenadeTool(game);
  game.hats = new LooseHats(game);
  game.onGunshot = () => {};
  game.explode = (pos, opts) => explode(game, pos, opts);
  // Expects c to be in the list: indexOf would give -1 for a stranger, and splice would then take
  // out the last creature.
  game.remove = (c) => {
    game.creatures.splice(game.creatures.indexOf(c), 1);
    c.dispose();
  };
  const aid = new FirstAid(game);
  game.firstAid = aid;
  game.ext = new Extinguishers(game);
  game.doors = new Doors(game, [], []);
  const said: string[] = [];
  aid.msg = (text) => said.push(text);

  const car = addCar(game, choose(args, 'kind', KINDS, 'sedan'));
  const [roll, height] = choose(args, 'lies', LIES, 'wheels');
  if (roll) {
    car.pos.y += height;
    car.roll = roll;
    // Comes after position and roll are set, so that the tumbling starts from them.
    car._tumbleInit();
  }
  const beside = args.get('beside');
  // The text is tested, not the number, so beside=0 adds a car as well, at 1.8.
  if (beside) addCar(game, 'sedan', Number(beside) + 1.8);
  for (const each of game.cars) {
    if (each.fuel) each.fuel.L = 1; // too little to burst
  }
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);

  const fire = args.get('fire');
  const fireCrew = args.get('crew') === 'fire';
  const { h } = addMind(game, { x: 20 });
  // Firefighters come for the cars alone, so nobody sits inside.
  if (fireCrew) game.remove(h);
  else {
    h.sitInCar(car, car.seats[Number(args.get('seat') ?? 0)]);
    h.phys.giveSedative();
    h.phys.giveSedative();
    // The level is set outright, without waiting for it to rise after the two doses.
    h.phys.sedation = 1;
  }
  // Being given is enough, whatever the value.
  if (args.has('jam')) for (const st of car.doorSt) st.jam = true;
  // A battery fire starts in the main vehicle only; any other value lights every car, the one
  // beside it included.
  if (fire === 'battery') runaway(car);
  else if (fire) for (const each of game.cars) startBurn(each, 0.7);

  const eye = new Vector3(...(args.get('from') ?? '4.2,1.7,3').split(',').map(Number));
  const look = new Vector3(...(args.get('at') ?? '0.8,0.7,0').split(',').map(Number));
  game.camera = camera;
  camera.fov = 55;
  camera.updateProjectionMatrix();
  camera.position.copy(eye);
  camera.lookAt(look);
  live(game, 1);
  if (fireCrew) for (const each of game.cars) game.ext.callCrew(each);
  else startTeam(aid, h);
  world.followShadow(car.pos);
  return {
    step(dt) {
      // The crews and the fire advance by a fixed 1/60 s inside live, while the effects below take
      // the whole dt once.
      live(game, dt, () => {
        aid.step(FRAME);
        game.ext.step(FRAME);
        game.fire.update(FRAME, game.creatures);
      });
      // After live, so that the crews are shown where its last frame left them.
      aid.sync();
      game.ext.sync();
      for (const each of game.cars) each.update(dt);
      game.effects.update(dt);
      game.shards.update(dt);
      game.blood.surf.syncBodies();
      game.blood.update(dt, game.creatures);
      game.blood.surf.flush(dt);
      // A firefighter goes before a medic. Until one of them exists the camera stays where it was
      // put.
      const first = game.ext.crews[0]?.members[0]?.h ?? aid.teams[0]?.medics[0].h;
      if (!args.has('near') || !first) return;
      const { root, heading } = first.loco;
      // eye and look serve as offsets here, turned by the person's heading. They are copied or
      // cloned, because changing them would add up from step to step.
      camera.position.copy(eye).applyAxisAngle(camera.up, heading).add(root);
      camera.lookAt(look.clone().applyAxisAngle(camera.up, heading).add(root));
    },
    caption: () => {
      const [team] = aid.teams;
      const crews = game.ext.crews.map(
        ({ phase, members }) => `${phase} ${members.map(({ ff }) => Math.ceil(ff.charge)).join(' ')}`,
      );
      // The comparison with false also leaves the step out when the team has no ext at all.
      const crew = team ? `${team.phase} ${team.ext?.done === false ? team.ext.step : ''}` : crews.join('; ');
      return `${crew}, burns ${(car.burn?.level ?? 0).toFixed(2)}; ${said.at(-1) ?? ''}`;
    },
  };
};
