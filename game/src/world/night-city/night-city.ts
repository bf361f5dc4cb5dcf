// night-city.ts: what one sees from a window at night, high over a street: flats across it, towers up to the skyline, lamps,
// traffic, beacons. Unlit, so that the room's lamps never reach it, and the same on every load. It lies toward -X.

import {
  BackSide,
  BufferAttribute,
  BufferGeometry,
  Color,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  Points,
  PointsMaterial,
  SphereGeometry,
} from 'three';
import { congruential } from '../../core/random';
import { Kit } from '../kit';
import { longBox } from '../long-box';
import type { World } from '../world';
import { addBuilding, type Batch, facadeTexture, meshFrom } from './buildings';
import { glows } from './glow';
import { traffic } from './traffic';

const SKY = 185; // m
const ACROSS = 19.5; // m from facade to facade
const WALK = 3.2; // m, pavements
const SHOP = 3.4; // m from a facade to the road
const ROAD = 150; // m

const BLINK = { every: 2.4, on: 0.9 }; // s

/** facadeX: the outer wall of the house we look out of. streetY: the street under a room whose floor lies at 0. */
export function nightCity(
  W: World,
  facadeX = -3.2,
  streetY = -24,
): { update: (dt: number) => void; group: Group } {
  // A fixed seed, handed from stars to houses, traffic and beacons in turn. Another draw in one of
  // them, or another order of these calls, changes everything that follows.
  const R = congruential(517);
  const group = new Group();
  const across = facadeX - ACROSS;
  // The city lies toward -X, so rd0, the edge on our side, is the larger number: -6.6 against
  // -19.3 with the default facade.
  const [rd0, rd1] = [facadeX - SHOP, across + SHOP];
  group.add(sky(facadeX), stars(facadeX, R));
  buildings(group, facadeX, across, streetY, R);
  street(group, facadeX, across, streetY);
  const drive = traffic(group, rd0 - 3, rd1 + 3, streetY, R);
  const lights = beacons(facadeX, streetY, R);
  group.add(lights);
  // Must come after the last add(), since it reaches only what is in the group by then. From here
  // on a changed position has no effect until updateMatrix() is called, for the group itself too.
  group.traverse((part) => {
    part.castShadow = part.receiveShadow = false;
    part.matrixAutoUpdate = false;
  });
  W.deco.add(group);

  let t = 0;
  const update = (dt: number): void => {
    t += dt;
    // At t = 3.0 s the remainder is 0.6 and the lights are on; at 3.5 s it is 1.1 and they are
    // off.
    lights.visible = t % BLINK.every < BLINK.on;
    drive(dt);
  };
  update(0);
  return { update, group };
}

/**
 * A new material at each call, because sky() changes its own.
 */
const flat = (): MeshBasicMaterial => new MeshBasicMaterial({ vertexColors: true, fog: false });

// ---- sky

const TOP = new Color(0x05080f);
const MID = new Color(0x111a2b);
const HORIZON = new Color(0x3a2c2a); // the city's own light
const LOW = new Color(0x0d0c0e);

function sky(x: number): Mesh {
  const g = new SphereGeometry(SKY, 32, 16);
  const { position } = g.attributes;
  const colors = new Float32Array(3 * position.count);
  const tint = new Color();
  for (let i = 0; i < position.count; i++) {
    // Height from -1 at the bottom of the sphere to 1 at the top.
    const e = position.getY(i) / SKY;
    // Halfway between the two colours at 0.55, and fully TOP from 0.85 up. The branch below ends
    // at 0.25 with MID, where this one starts, so no edge shows.
    if (e > 0.25) tint.lerpColors(MID, TOP, Math.min(1, (e - 0.25) / 0.6));
    else if (e >= -0.02) tint.lerpColors(HORIZON, MID, (e + 0.02) / 0.27);
    else tint.copy(LOW);
    tint.toArray(colors, 3 * i);
  }
  g.setAttribute('color', new BufferAttribute(colors, 3));
  // The geometry is shifted, not the mesh, whose matrix is not updated.
  const dome = new Mesh(g.translate(x, 0, 0), flat());
  dome.material.side = BackSide;
  // Some houses stand beyond the dome: 150 m out and 195 m to the side makes 246 m, against its
  // radius of 185. They show only because the dome leaves no depth and, by its renderOrder, is
  // drawn first.
  dome.material.depthWrite = false;
  dome.renderOrder = -10;
  return dome;
}

function stars(x: number, R: () => number): Points {
  const positions: number[] = [];
  for (let i = 0; i < 260; i++) {
    const a = 2 * Math.PI * R();
    // From about 10 to 79 degrees above the horizon. At 175 m the stars stay just inside the dome.
    const e = 0.18 + 1.2 * R();
    positions.push(x + 175 * Math.cos(a) * Math.cos(e), 175 * Math.sin(e), 175 * Math.sin(a) * Math.cos(e));
  }
  const g = new BufferGeometry();
  g.setAttribute('position', new BufferAttribute(new Float32Array(positions), 3));
  return new Points(
    g,
    new PointsMaterial({ color: 0x9aa6bb, size: 1.3, sizeAttenuation: false, fog: false }),
  );
}

// ---- houses

const NEAR = 8; // texture cells on each side
const FAR = 16;

/**
 * Blocks at a like distance. Each draws its distance and height from the ranges d and h, and its
 * brightness within a fifth of k either way.
 */
interface Row {
  d: readonly [number, number]; // m from our wall
  h: readonly [number, number];
  k: number;
  count: number;
}

const ROWS: readonly Row[] = [
  { d: [48, 75], h: [30, 70], k: 0.62, count: 18 },
  { d: [80, 115], h: [45, 120], k: 0.45, count: 22 },
  { d: [118, 150], h: [35, 160], k: 0.3, count: 26 },
];

function buildings(group: Group, facadeX: number, across: number, Y: number, R: () => number): void {
  const batch = (): Batch => ({ position: [], uv: [], color: [] });
  const near = batch();
  const far = batch();
  // A slab 0.3 m thick in the plane of our own facade. The four calls leave a hole 5.4 m wide,
  // from the floor at 0.02 up to 2.8 m.
  const own = (z0: number, z1: number, y0: number, y1: number): void => {
    addBuilding(near, facadeX - 0.3, facadeX, z0, z1, y0, y1, NEAR, R, 0.75);
  };
  // Around the opening of the room one looks out of
  own(-30, 30, Y, 0.02);
  own(-30, -2.7, 0.02, 15);
  own(2.7, 30, 0.02, 15);
  own(-2.7, 2.7, 2.8, 15);

  for (let z = -70; z < 70; ) {
    const w = 9 + 14 * R();
    const h = 18 + 30 * R();
    const dep = 12 + 8 * R();
    const k = 0.85 + 0.25 * R();
    const tint = R() < 0.5 ? ([1, 0.96, 0.9] as const) : ([0.92, 0.96, 1.05] as const);
    addBuilding(near, across - dep, across, z, z + w, Y, Y + h, NEAR, R, k, tint);
    // Mostly a slit of 0.3 m, at times an alley of 2 to 4 m. The last house starts before 70 but
    // may reach past it.
    z += w + (R() < 0.35 ? 2 + 2 * R() : 0.3);
  }

  for (const { d, h, k, count } of ROWS) {
    for (let i = 0; i < count; i++) {
      const dx = d[0] + (d[1] - d[0]) * R();
      // The row fans out with distance: up to 130 m to either side at 100 m. Blocks may overlap,
      // as nothing keeps them apart.
      const zz = (R() - 0.5) * 2.6 * dx;
      const w = 10 + 18 * R();
      const high = h[0] + (h[1] - h[0]) * R();
      const deep = 10 + 15 * R();
      const bright = k * (0.8 + 0.4 * R());
      const x1 = facadeX - dx;
      addBuilding(far, x1 - deep, x1, zz, zz + w, Y, Y + high, FAR, R, bright, [0.85, 0.92, 1.1]);
    }
  }
  // Each batch becomes one mesh with its own picture: 1024 pixels square with detail for the near
  // houses, 512 without for the far ones.
  group.add(meshFrom(near, facadeTexture(NEAR, 128, 11, true)));
  group.add(meshFrom(far, facadeTexture(FAR, 32, 29, false)));
}

// ---- street

const place = new Matrix4();

function street(group: Group, facadeX: number, across: number, Y: number): void {
  const k = new Kit();
  const [rd0, rd1] = [facadeX - SHOP, across + SHOP];
  k.add(longBox(ACROSS, 0.1, ROAD), 0x1c1d20, (facadeX + across) / 2, Y - 0.05, 0);
  for (const x of [facadeX - WALK / 2, across + WALK / 2]) {
    k.add(longBox(WALK, 0.16, ROAD), 0x2a2b2e, x, Y + 0.03, 0);
  }
  // The markings end a millimetre above the road, whose top is at Y; at the same height the two
  // would flicker.
  for (let z = -74; z <= 70; z += 6) k.box(0.12, 0.01, 3, 0x8d8a7e, (rd0 + rd1) / 2, Y + 0.006, z);
  for (const x of [rd0 - 0.1, rd1 + 0.1]) k.add(longBox(0.1, 0.01, ROAD), 0x6d6a60, x, Y + 0.006, 0);

  const heads = new Kit();
  // Room for exactly the lamps set below: seven values of z with two lamps each. More lamps need a
  // larger count here.
  const pools = glows(9, 9, 0x7a5a32, 14);
  let n = 0;
  const lamp = (x: number, z: number, way: number): void => {
    k.box(0.14, 7.5, 0.14, 0x26282b, x, Y + 3.75, z);
    k.box(1.6, 0.1, 0.12, 0x26282b, x + 0.8 * way, Y + 7.45, z);
    heads.box(0.5, 0.08, 0.25, 0xffd9a0, x + 1.4 * way, Y + 7.38, z);
    // setMatrixAt() copies the matrix, so one can serve all lamps. The patch lies a centimetre
    // above the pavement, whose top is at Y + 0.11.
    pools.setMatrixAt(n++, place.makeTranslation(x + 1.4 * way, Y + 0.12, z));
  };
  for (let z = -66; z <= 66; z += 22) {
    lamp(facadeX - WALK + 0.5, z, -1);
    // Set off by half the distance between lamps, so that the two sides alternate; the arm points
    // back over the road.
    lamp(across + 0.5, z + 11, 1);
  }
  const look = flat();
  group.add(new Mesh(k.geometry(), look), new Mesh(heads.geometry(), look), pools);
}

/** Red lights on towers, against aircraft. */
function beacons(facadeX: number, Y: number, R: () => number): Mesh {
  // All beacons share one mesh, so that a single visible flag makes them blink together.
  const k = new Kit();
  for (let i = 0; i < 7; i++) {
    const x = facadeX - 120 - 40 * R();
    const y = Y + 120 + 40 * R();
    k.box(0.9, 0.9, 0.9, 0xff1a10, x, y, 220 * (R() - 0.5));
  }
  return new Mesh(k.geometry(), flat());
}
