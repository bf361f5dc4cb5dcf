// viewmodel.ts: the pistol in the player's hand, as it is drawn over the world. The player stands still.
//   --arg do=fire     hip (also without), aim, fire, reload, empty (the last round), run, inspect, away
//   --arg aim=1       down the sights meanwhile
//   --arg heading=0   degrees: where the player looks, as the light comes from one side; 0 is +Z, 90 is +X

import { Color, MathUtils, Mesh, MeshBasicMaterial, PlaneGeometry, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { S } from '../../../game/src/core/settings';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import { type Holding, Viewmodel } from '../../../game/src/weapons/viewmodel';
import type { Show } from '../stage';

const SUN = new Vector3(9, 16, 6); // the lab's

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const act = args.get('do') ?? 'hip';
  const aiming = act === 'aim' || args.has('aim');
  const vm = new Viewmodel();
  vm.setWeapon((await new GLTFLoader().loadAsync('models/Varnet.glb')).scene);
  vm.inspect = act === 'inspect';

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

  const player: Holding = {
    speedRatio: act === 'run' ? 1.6 : 0,
    stride: act === 'run' ? 1.6 : 0,
    sprintK: act === 'run' ? 1 : 0,
    adsBlend: aiming ? 1 : 0,
    vehicle: null,
  };
  const eye = camera.clone();
  eye.rotation.y = MathUtils.degToRad(Number(args.get('heading') ?? 0) + 180);
  const step = (dt: number) => {
    vm.update(dt, player, 0, 0, SUN, eye, act === 'away');
    scene.environmentRotation.copy(vm.scene.environmentRotation);
  };
  step(0);
  if (act === 'fire' || act === 'empty') vm.fire(act === 'empty');
  if (act === 'reload') vm.startReload(S.weapon.reloadTime);
  return { step, caption: () => `${act}${aiming ? ', aiming' : ''}` };
};
