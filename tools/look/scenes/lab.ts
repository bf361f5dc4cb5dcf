// lab.ts: the lab from any viewpoint: --arg x=0 --arg y=1.7 --arg z=9 --arg yaw=0 --arg pitch=0 (the
// player's angles, rad), --arg night, --arg quality=low|medium|high|ultra.
// With --arg tour it shows another place every second: --at 0,1,2,3,4,5,6,7,8,9

import { Color } from 'three';
import { QUALITY, renderQuality } from '../../../game/src/core/quality';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

type View = [name: string, x: number, y: number, z: number, yaw: number, pitch: number];

const TOUR: View[] = [
  ['hall', 0, 1.7, 9, 0, -0.05],
  ['pool', -0.5, 1.7, 13.5, 0.9, -0.35],
  ['desks', 14, 1.7, -0.5, 0.7, -0.2],
  ['office', 12.2, 1.7, 13.2, -2.4, -0.2],
  ['glass room', -12, 1.7, 5.5, 2.8, -0.1],
  ['storeroom', 12, 1.7, -13, -0.8, -0.2],
  ['hall from above', 0, 26, 20, 0, -0.95],
  ['course from above', 0, 70, 62, 0, -0.95],
  ['east', 24, 1.7, 10, -1.2, 0.05],
  ['wading ramp', 17, 2.5, -39, -1.57, -0.2],
];

export const show: Show = ({ renderer, scene, camera, args }) => {
  const number = (name: string, preset: number) => Number(args.get(name) ?? preset);
  const world = new World(renderer);
  showWorld(scene, world);

  const visuals = choose(args, 'quality', QUALITY, 'high');
  world.sun.castShadow = visuals.vShadows;
  world.setQuality(renderQuality(visuals), renderer);
  if (args.has('night')) turnNight(world);

  const from = (x: number, y: number, z: number, yaw: number, pitch: number) => {
    camera.rotation.set(pitch, yaw, 0, 'YXZ');
    camera.position.set(x, y, z);
    world.followShadow(camera.position);
  };
  camera.fov = number('fov', 75);
  camera.updateProjectionMatrix();
  from(number('x', 0), number('y', 1.7), number('z', 9), number('yaw', 0), number('pitch', 0));
  if (!args.has('tour')) return {};

  let time = 0;
  const stop = () => TOUR[Math.floor(time + 0.01) % TOUR.length];
  const [, ...first] = stop();
  from(...first);
  return {
    step(dt) {
      time += dt;
      const [, ...view] = stop();
      from(...view);
    },
    caption: () => stop()[0],
  };
};

// The lab has no night of its own: this is the training hall's.
function turnNight(world: World): void {
  const night = {
    hemi: 0.07,
    sun: 0.16,
    sky: 0x5a6f94,
    ground: 0x16171a,
    sunCol: 0x9db4e0,
    bg: 0x07090c,
    dark: 0.92,
  };
  const sky = { color: new Color() };
  world.course.dayNight = { btn: { x: 0, y: 0, z: 0 }, night, lamps: [], sky, skyNight: 0x28344a };
  world.setNight(true);
}
