// lab.ts: the lab, or another map with --arg map=metro, from any viewpoint: --arg x=0 --arg y=1.7 --arg z=9 --arg yaw=0
// --arg pitch=0 (the player's angles, rad), --arg night, --arg quality=low|medium|high|ultra.
// With --arg tour it shows another place every second: --at 0,1,2,3,4,5,6,7,8,9

import { QUALITY, renderQuality } from '../../../game/src/core/quality';
import { turnNight } from '../../../game/src/main/lab-night';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Angles are in radians. Yaw 0 looks along -Z and a positive yaw turns toward -X, so -1.57 looks
 * along +X. A negative pitch looks down: -0.95 is about 54 degrees below the horizon.
 */
type View = [name: string, x: number, y: number, z: number, yaw: number, pitch: number];

const LAB: View[] = [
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

/**
 * The keys are compared with world.map. A map without an entry is handed to houseTour.
 */
const TOURS: Record<string, View[]> = {
  lab: LAB,
  metro: [
    ['along the car', -9.5, 1.6, 0, -1.57, 0],
    ['bench and window', -5, 1.5, -0.6, 3.14, -0.05],
    ['door', -2.75, 1.5, 0.8, 0, 0],
    ['straps', 4, 1.7, 0.2, 1.3, 0.15],
    ['seat', 1, 1.1, 1.1, 0.4, 0],
  ],
  school: [
    ['corridor', -20, 1.6, 0, -1.57, 0],
    ['west room', -11.6, 1.6, 6.5, 1.57, 0],
    ['third row', -17.5, 1.2, 6.1, 1.57, 0.05],
    ['east room', 3, 1.6, 2.6, -2.2, -0.15],
    ['laptop', 20.2, 1.15, 7.5, -1.57, -0.45],
    ['storage room', 23.6, 1.6, 0, -1.57, -0.05],
    ['in it', 25, 1.6, 3, -0.9, -0.2],
    ['courtyard', 0, 1.6, 0.8, 0, 0],
    ['corridor back', 20, 1.6, 0, 1.57, 0],
    ['report board', 17.5, 1.2, 6.1, -1.57, 0.05],
  ],
  platform: [
    ['along the platform', -24, 2.6, 5, -1.57, 0],
    ['track', -10, 2.6, 3, -0.9, -0.15],
    ['tunnel mouth', 22, 2.6, 4, -1.3, -0.1],
    ['from the track', 0, 1.6, 0, -1.9, 0.05],
    ['back wall', 0, 2.6, 3.2, 3.14, 0],
    ['call post', -27, 2.6, 7, 2.2, -0.2],
  ],
  bedroom: [
    ['hallway', 1.6, 1.6, -3.9, 3.14, 0],
    ['in the doorway', 1.8, 1.6, -2.5, 2.5, -0.1],
    ['window', -1.6, 1.6, 1, 1.45, -0.1],
    ['street', -2.5, 1.55, 1.2, 1.57, -0.7],
    ['desk', 1.4, 1.5, -0.4, -2.2, -0.25],
    ['bed', 1.5, 1.6, -1.5, 2.4, -0.2],
    ['dresser', 0.5, 1.6, 1, 0.5, -0.15],
  ],
};

/** The close-quarters house is another one each time. */
function houseTour({ course: { cqb, catwalk, walk } }: World): View[] {
  // Any map that has no entry in TOURS arrives here, so one without these three parts stops with a
  // message instead of failing on a missing field below.
  if (!cqb || !catwalk || !walk) throw new Error('There is no tour of this map.');
  const { plan, briefing } = cqb;
  const { table, stand } = briefing;
  const up = 1.65; // m, an eye
  // Four metres beyond the middle of the walk in z. The views that stand at gate - 4 are therefore
  // on its middle line.
  const gate = (walk.z0 + walk.z1) / 2 + 4;
  // Half a metre is added at both ends, which is why bay starts from x0 - 0.5.
  const long = walk.x1 - walk.x0 + 1;
  // The length is split into equal bays of about 6 m, but at least four. For a walk from -15 to
  // 15, long is 31, which gives 5 bays of 6.2 m and the first column at -9.3.
  const bay = walk.x0 - 0.5 + long / Math.max(4, Math.round(long / 6)); // the first column
  // Takes the eye and the point it looks at, and works out the angles, because the house's
  // measures differ and fixed angles would miss their targets.
  const from = (name: string, x: number, y: number, z: number, tx: number, ty: number, tz: number): View => {
    const [dx, dz] = [tx - x, tz - z];
    // Both differences are negated because a camera with yaw 0 looks along -Z. For the board, 2 m
    // ahead in +Z and 0.2 m below the eye, this gives a half turn and a pitch of about -0.1.
    return [name, x, y, z, Math.atan2(-dx, -dz), Math.atan2(ty - y, Math.hypot(dx, dz))];
  };
  return [
    from('board', stand.x, up, stand.z, stand.x, 1.45, stand.z + 2),
    from('table', table.x - 0.4, up, table.z - 1.3, table.x - 0.4, 0.6, table.z),
    from('exit', walk.x1 - 3, up, gate - 4, walk.x1, 1.5, gate - 5.2),
    from('roll-up door', walk.x1 - 10, up, gate - 4, walk.x1, 2.6, gate),
    from('targets', walk.x1 - 4, up, walk.z0 + 5, walk.x1 - 3.8, 1.1, walk.z0 + 2.6),
    from('lockers', walk.x0 + 3.5, up, walk.z0 + 6, walk.x0, 1, walk.z0 + 3.6),
    from('front door', plan.entryX + 0.8, up, plan.z0 - 4, plan.entryX, 1.2, plan.z0),
    from('catwalk', catwalk.x0 + 1, catwalk.y + up, plan.catZ, catwalk.x0 + 9, 1, plan.catZ + 3),
    from('ladder', plan.x1 + 3, up, plan.catZ - 2.4, plan.x1 + 0.4, 1.9, plan.catZ),
    from('corner', plan.x0 - 1.2, up, plan.z0 - 1.2, plan.x0, 1.2, plan.z0),
    from('hall', walk.x0 + 1, up, walk.z0 + 1, 0, 3, plan.z0),
    from('fire board', bay + 0.6, up, walk.z0 + 1.7, bay, 1.4, walk.z0),
  ];
}

export const show: Show = ({ renderer, scene, camera, args }) => {
  const number = (name: string, preset: number) => Number(args.get(name) ?? preset);
  const world = new World(renderer);
  showWorld(scene, world);

  const visuals = choose(args, 'quality', QUALITY, 'high');
  world.sun.castShadow = visuals.vShadows;
  world.setQuality(renderQuality(visuals), renderer);
  if (args.has('night')) turnNight(world);

  const from = (x: number, y: number, z: number, yaw: number, pitch: number) => {
    // In the order YXZ the pitch is about the camera's own sideways axis after the yaw, so the
    // horizon stays level. In the default order a turned view would tilt.
    camera.rotation.set(pitch, yaw, 0, 'YXZ');
    camera.position.set(x, y, z);
    world.followShadow(camera.position);
  };
  camera.fov = number('fov', 75);
  camera.updateProjectionMatrix();
  from(number('x', 0), number('y', 1.7), number('z', 9), number('yaw', 0), number('pitch', 0));
  // Without a tour there is no step, so the world isn't animated and the view from the arguments
  // stays.
  if (!args.has('tour')) return {};

  let time = 0;
  // houseTour is called just when the table has no entry, which matters because it throws for maps
  // without a house.
  const tour = TOURS[world.map] ?? houseTour(world);
  // The sum of many frame lengths can fall just short of a whole second; the 0.01 makes 2.9999
  // count as 3. The remainder starts the tour over, for the lab's ten views after 10 s.
  const stop = () => tour[Math.floor(time + 0.01) % tour.length];
  // The name is dropped and the other five values match the parameters of from in order. This
  // replaces the viewpoint from the arguments before the first step.
  const [, ...first] = stop();
  from(...first);
  return {
    step(dt) {
      time += dt;
      world.animate(dt);
      const [, ...view] = stop();
      from(...view);
    },
    caption: () => stop()[0],
  };
};
