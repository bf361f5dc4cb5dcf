// airliner.ts: a narrow-body airliner in cruise. It never moves; the world outside is drawn on a dome around it.

import { BoxGeometry, InstancedMesh, Matrix4, MeshBasicMaterial, PointLight } from 'three';
import { type Course, emptyCourse } from '../../course';
import type { World } from '../../world';
import { every } from '../blocks';
import type { GameMap } from '../maps';
import { compileAirbus } from './model/compile';
import { loadAirbusModel } from './model/load';
import type { CabinModel, CockpitDoorRecord, LampMark } from './model/records';
import { AB } from './outline';
import { skyDome } from './sky-dome';

const NOWHERE = -1e6; // m
const COCKPIT = 'ck';
const SPAWN = { x: 9.6, y: 0, z: -0.9, yaw: Math.PI / 2 + 0.2 };
const PATH_LIGHT = 0x2a1c14; // out
const CLEAR = 0.002; // m around the cockpit's door

export const airbus: GameMap = {
  id: 'airbus',
  async prepare() {
    await loadAirbusModel();
  },
  build,
};

function build(W: World): Course {
  setUp(W);
  const { spawn, lamps, cockpitDoor, nacelles, fans, ...model } = compileAirbus(W, AB);
  placeEngines(nacelles);
  if (cockpitDoor) W.doorSpecs.push(cockpitLeaf(cockpitDoor));
  const pathMat = pathLights(W);
  const cabinLamps = hangLamps(W, lamps);
  const sky = skyDome();
  W.scene.add(sky.mesh);
  return {
    ...emptyCourse(),
    plan: [],
    airbus: { ...model, lamps: cabinLamps, pathMat, sky, ext: { fans, nacelles } },
    spawn: spawn ?? SPAWN,
    walk: { x0: AB.X0 + 0.3, x1: AB.NOSE - 0.5, z0: -AB.CZ + 0.05, z1: AB.CZ - 0.05 },
    ems: { x: 9.9, z: 0, out: { x: 10.2, z: 0 } },
  };
}

function setUp(W: World): void {
  W.half = 40;
  W.bg = 0x8fb4dd;
  W.floorColor = 0x4b5466;
  W.floorRect = { x0: AB.X0, x1: AB.NOSE, z0: -AB.CZ, z1: AB.CZ };
  W.light = { hemi: 1.1, sun: 2.4, sunPos: [4, 10, -14], sky: 0xeef3f8, ground: 0x6b6a66 };
  W.fogNear = 4000; // out of sight, but there: mist in the cabin needs no other shaders
  W.fogFar = 5000;
  W.inHole = (x, z) => Math.abs(z) > AB.SKIN || x < AB.X0 - 0.3 || x > AB.NOSE + 0.3;
  W.waterY = () => Number.NEGATIVE_INFINITY;
  W.pool.water = W.pool.floor = NOWHERE;
  W.playerRadiusK = 0.66; // between the armrests
}

/** Where the model has them. */
function placeEngines(nacelles: CabinModel['nacelles']): void {
  nacelles.forEach(({ x, y, z, R, L }, i) => {
    AB.ENG[i] = { x, y, z };
    AB.ENG_R = R;
    AB.ENG_L = L;
  });
}

/** It swings into the cockpit alone. */
function cockpitLeaf({ x, z, w, h }: CockpitDoorRecord): World['doorSpecs'][number] {
  return {
    kind: 'steel',
    style: 'cockpit',
    x,
    z: z + CLEAR,
    a0: -Math.PI / 2,
    w: w - 2 * CLEAR,
    h: h - 2 * CLEAR,
    color: 0xd5d8d6,
    open: [0, 98],
    cockpit: true,
  };
}

/** On both sides of the aisle. They show the way when it gets dark. */
function pathLights(W: World): MeshBasicMaterial {
  const places = every(0.9, AB.X0 + 1.5, AB.X1 - 0.6).flatMap((x) => [-0.27, 0.27].map((z) => [x, z]));
  const material = new MeshBasicMaterial({ color: PATH_LIGHT, toneMapped: false });
  const lights = new InstancedMesh(new BoxGeometry(0.05, 0.01, 0.03), material, places.length);
  const pose = new Matrix4();
  places.forEach(([x, z], i) => {
    lights.setMatrixAt(i, pose.makeTranslation(x, 0.012, z));
  });
  lights.frustumCulled = false;
  W.deco.add(lights);
  return material;
}

/** The cockpit's lamp is left alone later: only the cabin's are returned. */
function hangLamps(W: World, marks: readonly LampMark[]): PointLight[] {
  const lights = marks.map(({ id, p }) => {
    const light =
      id === COCKPIT ? new PointLight(0xffe9c8, 2.2, 5, 1.5) : new PointLight(0xf6f2ea, 6, 12, 1.4);
    light.position.copy(p);
    W.scene.add(light);
    return light;
  });
  return lights.filter((_, i) => marks[i].id !== COCKPIT);
}
