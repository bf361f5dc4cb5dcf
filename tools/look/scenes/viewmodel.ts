// viewmodel.ts: what the player holds, as it is drawn over the world. The player stands still.
//   --arg tool=pistol  what is held (also without); a wrong name lists all
//   --arg do=fire      hip (also without), aim, fire, reload, empty (the last round), run, walk, inspect, away
//                      or what the tool alone can do, see perform() in ../in-hand.ts: slash, stab, throw ...
//   --arg parts=holo   mounted on a gun, with commas between them
//   --arg mode=grab    of the drag tool; type=stinger of the rocket launcher, human of the item launcher; under=gl below a rifle
//   --arg shots=2      fired before a reload
//   --arg aim=1        down the sights meanwhile
//   --arg heading=0    degrees: where the player looks, as the light comes from one side; 0 is +Z, 90 is +X

import { Color, MathUtils, Mesh, MeshBasicMaterial, PlaneGeometry, Vector3 } from 'three';
import { S } from '../../../game/src/core/settings';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import { type Holding, Viewmodel } from '../../../game/src/weapons/viewmodel';
import { IN_HAND } from '../in-hand';
import type { Show } from '../stage';

const SUN = new Vector3(9, 16, 6); // the lab's
const PACE: Readonly<Record<string, number>> = { walk: 1, run: 1.6 }; // x the walking speed
const SETTLED = 1.2; // s

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const tool = args.get('tool') ?? 'pistol';
  const act = args.get('do') ?? 'hip';
  const aiming = act === 'aim' || args.has('aim');
  const take = IN_HAND[tool];
  if (!take) throw new Error(`Nobody can hold "${tool}". There are: ${Object.keys(IN_HAND).join(', ')}`);
  const vm = new Viewmodel();

  // The stage draws with its own camera, so that one takes over the view's eye; a plain wall stands for the world.
  scene.clear();
  scene.background = new Color(0x9fb2c0);
  const floor = new Mesh(new PlaneGeometry(60, 30), new MeshBasicMaterial({ color: 0x8d8a80 }));
  floor.position.set(0, -16, -20);
  scene.add(floor);
  scene.environment = captureSurroundings(scene, renderer);
  scene.add(vm.scene);
  camera.position.set(0, 0, 0);
  camera.rotation.set(0, 0, 0);
  camera.fov = S.weapon.viewFov;
  camera.updateProjectionMatrix();

  const pace = PACE[act] ?? 0;
  const player: Holding = {
    speedRatio: pace,
    stride: pace,
    sprintK: act === 'run' ? 1 : 0,
    adsBlend: aiming ? 1 : 0,
    vehicle: null,
  };
  const eye = camera.clone();
  eye.rotation.y = MathUtils.degToRad(Number(args.get('heading') ?? 0) + 180);
  const held = await take(vm);
  const step = (dt: number, away = act === 'away') => {
    vm.update(dt, player, 0, 0, SUN, eye, away || tool !== 'pistol');
    held.step(dt, player, away);
    scene.environmentRotation.copy(vm.scene.environmentRotation);
  };
  const settle = () => {
    for (let t = 0; t < SETTLED; t += 1 / 60) step(1 / 60, false);
  };
  settle();
  if (act === 'fire' || act === 'empty') held.fire(act === 'empty');
  held.perform?.(act);
  if (act === 'inspect') held.inspect();
  if (act === 'reload') {
    for (let n = Number(args.get('shots') ?? 2); n > 0; n--) {
      held.fire(false);
      settle();
    }
    held.reload();
  }
  return { step, caption: () => `${tool}: ${act}${aiming ? ', aiming' : ''}` };
};
