// model.ts: the pistol's model as the game loads it, from every side on one sheet, before a grid of 5 cm.
//   --arg file=Varnet.glb   a file of game/models
//   --arg view=aim          one view alone, as large as the picture: left, right, top, quarter, front or aim
//   --arg back=1            the slide's travel, 0 to 1

import {
  Box3,
  Color,
  DirectionalLight,
  Euler,
  GridHelper,
  Group,
  HemisphereLight,
  Mesh,
  type Object3D,
  Vector3,
} from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { createGunModel } from '../../../game/src/weapons/pistol/model';
import type { Show } from '../stage';

/** How the model is turned for somebody who looks along -Z; it points to +X. */
const VIEWS: Record<string, Euler> = {
  left: new Euler(0, Math.PI, 0),
  right: new Euler(0, 0, 0),
  top: new Euler(Math.PI / 2, 0, 0),
  quarter: new Euler(0.5, 2.3, 0),
  front: new Euler(0.25, -0.9, 0),
  aim: new Euler(0.12, Math.PI / 2, 0),
};
const UNIT = 0.0595; // m in one unit of the pistol
const CELL = { width: 0.24, height: 0.18 }; // m of one view
const DISTANCE = 6; // m, so far that sizes can be read off the grid

export const show: Show = async ({ scene, camera, args }) => {
  const file = await new GLTFLoader().loadAsync(`models/${args.get('file') ?? 'Varnet.glb'}`);
  const views = Object.entries(VIEWS).filter(([name]) => name === (args.get('view') ?? name));
  const columns = Math.ceil(Math.sqrt(views.length));
  const rows = Math.ceil(views.length / columns);
  scene.clear();
  scene.background = new Color(0x8b949b);
  const sun = new DirectionalLight(0xfff0d8, 2.6);
  sun.position.set(-0.6, 1, 0.7);
  const grid = new GridHelper(1, 20, 0x7b848b, 0x7b848b);
  grid.rotation.x = Math.PI / 2;
  grid.position.z = -0.2;
  scene.add(sun, new HemisphereLight(0x9dbcd8, 0x2a2620, 1.4), grid);

  let size = new Vector3();
  for (const [i, [, turn]] of views.entries()) {
    const { root, slide } = createGunModel(file.scene);
    size = new Box3().setFromObject(root).getSize(new Vector3());
    slide.position.x -= Number(args.get('back') ?? 0);
    const cell = centred(root);
    cell.rotation.copy(turn);
    const column = (i % columns) - (columns - 1) / 2;
    const row = Math.floor(i / columns) - (rows - 1) / 2;
    cell.position.set(column * CELL.width, -row * CELL.height, 0);
    scene.add(cell);
  }
  const height = Math.max(rows * CELL.height, (columns * CELL.width) / camera.aspect);
  camera.fov = (2 * Math.atan(height / 2 / DISTANCE) * 180) / Math.PI;
  camera.position.set(0, 0, DISTANCE);
  camera.lookAt(0, 0, 0);
  camera.updateProjectionMatrix();
  const triangles = triangleCount(file.scene);
  return {
    caption: () =>
      `${triangles} triangles, ${size
        .toArray()
        .map((s) => s.toFixed(3))
        .join(' x ')} units`,
  };
};

function centred(model: Object3D): Group {
  const middle = new Box3().setFromObject(model).getCenter(new Vector3());
  model.position.sub(middle).multiplyScalar(UNIT);
  model.scale.setScalar(UNIT);
  return new Group().add(model);
}

function triangleCount(model: Object3D): number {
  let count = 0;
  model.traverse((part) => {
    if (part instanceof Mesh) count += (part.geometry.index?.count ?? 0) / 3;
  });
  return count;
}
