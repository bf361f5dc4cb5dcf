// drones.ts: the four drones from above and before them, a wreck, the bomber's grenade and the remote control.
//   --arg kind=rifle   one of them alone, and closer

import { Color, DirectionalLight, Group, HemisphereLight, type Object3D } from 'three';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import { DRONE_KINDS, isDroneKind } from '../../../game/src/weapons/drone/kinds';
import { droneModel } from '../../../game/src/weapons/drone/models/drone-model';
import { bombModel } from '../../../game/src/weapons/drone/models/grenade';
import { Tablet } from '../../../game/src/weapons/drone/models/tablet';
import type { Show } from '../stage';

const APART = 0.62; // m

/**
 * A known kind is shown alone; any other value, or none, gives the whole table. The surroundings
 * are captured while the scene has only its background, before lights and models join it. No step
 * is returned, as nothing here moves.
 */
export const show: Show = ({ renderer, scene, camera, args }) => {
  const only = args.get('kind') ?? null;
  scene.clear();
  scene.background = new Color(0x8b949b);
  scene.environment = captureSurroundings(scene, renderer);
  const sun = new DirectionalLight(0xfff0d8, 2.6);
  sun.position.set(-0.6, 1, 0.7);
  scene.add(sun, new HemisphereLight(0x9dbcd8, 0x2a2620, 1.4));
  if (isDroneKind(only)) {
    const drone = droneModel(only);
    drone.rotation.y = Math.PI - 0.6;
    scene.add(drone);
    camera.position.set(0, 0.3, 0.75);
    camera.lookAt(0, -0.02, 0);
  } else {
    scene.add(...table());
    camera.position.set(0, 1.15, 1.75);
    camera.lookAt(0, 0, 0.12);
  }
  return { caption: () => only ?? DRONE_KINDS.join(', ') };
};

function table(): Object3D[] {
  // Subtracting 1.5 centres a row of four on x = 0: they stand at -0.93, -0.31, 0.31 and 0.93 m.
  // Another number of kinds needs another offset.
  const drones = DRONE_KINDS.map((kind, i) => at(droneModel(kind), (i - 1.5) * APART, 0));
  for (const drone of drones) drone.rotation.y = Math.PI - 0.4;
  const wreck = droneModel('kamikaze');
  wreck.rotation.set(0.4, 1, 2.6);
  // Almost black, so that the lamp of the wreck looks dead beside the lit ones.
  wreck.led.material.color.setRGB(0.05, 0.02, 0.02);
  const tablet = new Tablet();
  tablet.draw('ready', 'kamikaze');
  tablet.rotation.x = -0.6;
  // The tilt goes to a group around the bomb, so whatever rotation the model has of its own stays
  // as it is.
  const grenade = new Group().add(bombModel());
  grenade.rotation.z = 0.3;
  return [...drones, at(wreck, -0.6, 0.55), at(grenade, 0, 0.6), at(tablet, 0.55, 0.55)];
}

/**
 * Hands back the same object with its type kept, so that it can be placed inside an array literal.
 * It overwrites the whole position, with y at 0.
 */
function at<T extends Object3D>(thing: T, x: number, z: number): T {
  thing.position.set(x, 0, z);
  return thing;
}
