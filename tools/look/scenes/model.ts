// model.ts: a gun's model as the game loads it, from every side on one sheet, before a grid of 5 cm.
//   --arg tool=ak      pistol (also without), or a gun of GLB_GUNS
//   --arg view=left    one view alone, as large as the picture: left, right, top, below, quarter, front, behind,
//                      or apart, with the moving blocks pulled out
//   --arg view=eye     as the player sees it down the sights, or view=hip; not the pistol
//   --arg paint=stock,handguard   these parts in orange; not the pistol
//   --arg back=1       the pistol's slide, 0 to 1

import {
  Box3,
  Color,
  DirectionalLight,
  Euler,
  GridHelper,
  Group,
  HemisphereLight,
  MathUtils,
  Mesh,
  type Object3D,
  type PerspectiveCamera,
  Vector3,
} from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { S } from '../../../game/src/core/settings';
import { captureSurroundings } from '../../../game/src/fx/surroundings';
import { buildGlbGun } from '../../../game/src/weapons/long-guns/build-gun';
import { GLB_GUNS, type GlbGunId } from '../../../game/src/weapons/long-guns/gun-models';
import type { GunModel, MovingParts } from '../../../game/src/weapons/long-guns/model-data';
import { tintParts } from '../../../game/src/weapons/long-guns/tint';
import { createGunModel } from '../../../game/src/weapons/pistol/model';
import type { Show } from '../stage';

/** How the model is turned for somebody who looks along -Z; it points to +X. */
const VIEWS: Record<string, Euler> = {
  left: new Euler(0, Math.PI, 0),
  right: new Euler(0, 0, 0),
  top: new Euler(Math.PI / 2, 0, 0),
  below: new Euler(-Math.PI / 2, 0, 0),
  quarter: new Euler(0.5, 2.3, 0),
  front: new Euler(0.25, -0.9, 0),
  behind: new Euler(0.12, Math.PI / 2 + 0.25, 0),
  apart: new Euler(0.3, Math.PI - 0.35, 0),
};
const ORANGE = 0xff7a1a;
const PISTOL_UNIT = 0.0595; // m
const MARGIN = 0.02; // m around each view
const DISTANCE = 12; // m, so far that sizes can be read off the grid

/** m, in the gun's frame, by which a moving block is pulled out. */
const APART: Record<keyof MovingParts, [x: number, y: number, z: number]> = {
  mag: [0, -0.12, 0],
  pump: [0, 0, 0.09],
  barrel: [0, 0, 0.032],
  bolt: [0, 0, 0.045],
  cyl: [-0.05, 0, 0],
  trigger: [0, -0.03, 0],
  hammer: [0, 0.03, 0],
  iron: [0, 0.05, 0],
  dot: [0, 0.05, 0],
  screen: [0, 0, 0.04],
  cart: [0, 0, -0.05],
  tank: [0, -0.12, 0],
  rgb: [0, 0, 0],
};

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const tool = args.get('tool') ?? 'pistol';
  const make = await maker(tool, Number(args.get('back') ?? 0), args.get('paint')?.split(',') ?? []);
  const view = args.get('view');
  scene.clear();
  scene.background = new Color(0x8b949b);
  scene.environment = captureSurroundings(scene, renderer);
  const sun = new DirectionalLight(0xfff0d8, 2.6);
  sun.position.set(-0.6, 1, 0.7);
  scene.add(sun, new HemisphereLight(0x9dbcd8, 0x2a2620, 1.4));
  const model = make(false);
  if (view === 'eye' || view === 'hip') {
    scene.add(model);
    hold(model.children[0] as GunModel, view === 'eye', camera);
  } else {
    const names = Object.keys(VIEWS).filter((name) => name === (view ?? name));
    scene.add(
      grid(),
      ...arrange(
        names.map((name) => turned(make(name === 'apart'), VIEWS[name])),
        camera,
      ),
    );
  }
  const size = new Box3().setFromObject(make(false)).getSize(new Vector3());
  const millimetres = size.toArray().map((s) => Math.round(s * 1000));
  return { caption: () => `${tool}: ${triangleCount(model)} triangles, ${millimetres.join(' x ')} mm` };
};

/** Makes as many of them as there are views: in metres, pointing to +X. */
async function maker(tool: string, back: number, painted: string[]): Promise<(apart: boolean) => Group> {
  const load = async (file: string) => (await new GLTFLoader().loadAsync(file)).scene;
  if (isGlbGun(tool)) {
    const file = await load(GLB_GUNS[tool].file);
    return (apart) => {
      const gun = buildGlbGun(tool, file);
      if (apart) pullApart(gun);
      tintParts(gun, Object.fromEntries(painted.map((part) => [part, ORANGE])));
      const group = new Group().add(gun);
      group.rotation.y = -Math.PI / 2;
      return group;
    };
  }
  const file = await load('models/Varnet.glb');
  return () => {
    const { root, slide } = createGunModel(file);
    slide.position.x -= back;
    root.scale.setScalar(PISTOL_UNIT);
    return new Group().add(root);
  };
}

const isGlbGun = (tool: string): tool is GlbGunId => tool in GLB_GUNS;

function pullApart({ userData }: GunModel): void {
  for (const [block, [x, y, z]] of Object.entries(APART)) {
    userData[block as keyof MovingParts]?.position.add(new Vector3(x, y, z));
  }
}

function turned(model: Group, turn: Euler): Group {
  const group = new Group().add(model);
  group.rotation.copy(turn);
  group.position.copy(new Box3().setFromObject(group).getCenter(new Vector3()).negate());
  return new Group().add(group);
}

/** In rows and columns, as large as they fit into the picture. */
function arrange(cells: readonly Group[], camera: PerspectiveCamera): readonly Group[] {
  const sizes = cells.map((cell) => new Box3().setFromObject(cell).getSize(new Vector3()).addScalar(MARGIN));
  const layouts = cells.map((_, i) => layOut(sizes, i + 1));
  const heightOf = ({ widths, heights }: Layout) => Math.max(sum(heights), sum(widths) / camera.aspect);
  const best = layouts.reduce((a, b) => (heightOf(b) < heightOf(a) ? b : a));
  const { widths, heights } = best;
  for (const [i, { position }] of cells.entries()) {
    const [column, row] = [i % widths.length, Math.floor(i / widths.length)];
    position.x = sum(widths.slice(0, column)) + widths[column] / 2 - sum(widths) / 2;
    position.y = sum(heights) / 2 - sum(heights.slice(0, row)) - heights[row] / 2;
  }
  camera.fov = MathUtils.radToDeg(2 * Math.atan(heightOf(best) / 2 / DISTANCE));
  camera.position.set(0, 0, DISTANCE);
  camera.lookAt(0, 0, 0);
  camera.updateProjectionMatrix();
  return cells;
}

interface Layout {
  widths: number[]; // m, of the columns
  heights: number[]; // m, of the rows
}

function layOut(sizes: readonly Vector3[], columns: number): Layout {
  const widths = new Array<number>(columns).fill(0);
  const heights = new Array<number>(Math.ceil(sizes.length / columns)).fill(0);
  for (const [i, { x, y }] of sizes.entries()) {
    const [column, row] = [i % columns, Math.floor(i / columns)];
    widths[column] = Math.max(widths[column], x);
    heights[row] = Math.max(heights[row], y);
  }
  return { widths, heights };
}

const sum = (numbers: readonly number[]) => numbers.reduce((a, b) => a + b, 0);

function grid(): GridHelper {
  const lines = new GridHelper(4, 80, 0x7b848b, 0x7b848b);
  lines.rotation.x = Math.PI / 2;
  lines.position.z = -0.8;
  return lines;
}

/** The eye at the origin, the gun where its table says. */
function hold({ parent, position, userData }: GunModel, aiming: boolean, camera: PerspectiveCamera): void {
  const { sightRear, aimBack = 0.21, hip = [0.15, -0.17, -0.34] } = userData;
  if (aiming && sightRear)
    position
      .copy(sightRear)
      .negate()
      .setZ(-aimBack - sightRear.z);
  else position.set(...hip);
  parent?.rotation.set(0, 0, 0);
  camera.position.set(0, 0, 0);
  camera.rotation.set(0, 0, 0);
  camera.near = 0.01;
  camera.fov = S.weapon.viewFov;
  camera.updateProjectionMatrix();
}

function triangleCount(model: Object3D): number {
  let count = 0;
  model.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    count += (part.geometry.index?.count ?? part.geometry.getAttribute('position').count) / 3;
  });
  return count;
}
