// bedroom.ts: a small bedroom on the 8th floor at night, and the hallway in front of its door where the player starts. The
// room's centre is the origin; the window looks west over a city 24 m below.

import { Mesh, MeshStandardMaterial } from 'three';
import { type Course, emptyCourse, type PlanEntry } from '../../course';
import { Kit } from '../../kit';
import { nightCity } from '../../night-city/night-city';
import { doorCasing } from '../../props/door-casing';
import { PALE } from '../../white-box/palette';
import { glass } from '../../white-box/panes';
import type { World } from '../../world';
import { block, fixed, lamp, type Span } from '../blocks';
import type { GameMap } from '../maps';
import { furnish } from './furniture';

const H = 2.7; // m
const PAPER = 0xe6ddd0;
const SKIRTING = 0xf2f0ea;
const FACADE = -3.2; // m, x of the building's outer wall
const STREET = -24; // m
const DOOR: Span = [1.35, 2.25];
const DOOR_TOP = 2.1; // m

export const bedroom: GameMap = {
  id: 'bedroom',
  build(W) {
    W.half = 12;
    W.bg = 0x05080f;
    W.floorColor = 0xb38d66;
    // Only here: looking down from the window, one sees the street and no floor on the way.
    W.floorRect = { x0: -3.2, x1: 3.2, z0: -4.8, z1: 2.7 };
    // Night: the lamps give the light. The weak sun overhead alone throws shadows, or the furniture would float.
    W.light = { hemi: 0.3, sun: 0.3, sunPos: [1.5, 16, 1], sky: 0xffe9cc, ground: 0x8a7a6c };
    const k = new Kit();
    const glow = new Kit();
    room(W, k);
    hallway(W, k);
    const { desk, bed } = furnish(W, k, glow);
    lamps(W, glow);
    W.deco.add(fixed(k.mesh({ roughness: 0.75, metalness: 0 })));
    const shine = new MeshStandardMaterial({
      vertexColors: true,
      emissive: 0xfff0d8,
      emissiveIntensity: 1.1,
    });
    W.deco.add(fixed(new Mesh(glow.geometry(), shine)));
    const city = nightCity(W, FACADE, STREET);
    const people: PlanEntry[] = [
      { x: desk.x, z: desk.z, heading: Math.PI / 2, mode: 'chair', seat: desk },
      { x: bed.x, z: bed.z, heading: Math.PI / 2, mode: 'chair', seat: bed },
      { x: -2.3, z: 1.2, heading: -Math.PI / 2, mode: 'stand' },
    ];
    return { ...course(people, city.update), glowing: [shine] };
  },
};

function room(W: World, k: Kit): void {
  const up: Span = [0, H];
  block(W, [-3, 3], [-0.05, 0.01], [-2.5, 2.5], 0xb38d66);
  block(W, [-3.2, 3.2], [H, H + 0.16], [-5.2, 3.4], PAPER, { shadow: false });
  block(W, [-3.15, 3.15], up, [2.5, 2.65], PAPER);
  block(W, [3, 3.15], up, [-2.5, 2.5], PAPER);
  windowWall(W, k);

  const south: Span = [-2.65, -2.5];
  block(W, [-3.15, DOOR[0]], up, south, PAPER);
  block(W, [DOOR[1], 3.15], up, south, PAPER);
  block(W, DOOR, [DOOR_TOP, H], south, PAPER);
  W._box(1.8, 0.006, -2.575, 0.9, 0.012, 0.17, 0xd9d3c7);
  W.doorSpecs.push({
    kind: 'wood',
    x: 2.242,
    y: 0.012,
    z: -2.575,
    a0: Math.PI,
    w: 0.88,
    h: 2.088,
    color: 0xefebe2,
    egg: 'bedroom',
  });
  doorCasing(k, ...DOOR, -2.575, DOOR_TOP, 0.15, 0xf4f1ea);
  k.box(6, 0.08, 0.015, SKIRTING, 0, 0.05, 2.49);
  k.box(0.015, 0.08, 5, SKIRTING, 2.99, 0.05, 0);
}

function windowWall(W: World, k: Kit): void {
  const wall: Span = [-3.15, -3];
  const open = { z: [0.5, 1.9] as const, y: [0.9, 2.1] as const };
  block(W, wall, [0, H], [-2.5, open.z[0]], PAPER);
  block(W, wall, [0, H], [open.z[1], 2.5], PAPER);
  // Thinner outside: a whole wall would hide the street from whoever stands at the window.
  block(W, [-3.07, -3], [0, open.y[0]], open.z, PAPER);
  block(W, wall, [open.y[1], H], open.z, PAPER);
  glass(W, -3.075, 1.5, 1.2, 0.03, 1.2, 1.4);
  k.box(0.2, 0.04, 1.5, 0xf4f4f2, -2.94, 0.9, 1.2);
  for (const z of [0.38, 2.02]) k.box(0.05, 1.5, 0.32, 0xb8463f, -2.92, 1.45, z);
  k.cyl(0.012, 2.3, 0x3a3d40, -2.9, 2.25, 1.2, Math.PI / 2);
}

function hallway(W: World, k: Kit): void {
  const up: Span = [0, H];
  block(W, [0, 3], [-0.05, 0.01], [-4.6, -2.65], 0xc9c4ba);
  block(W, [-0.15, 3.15], up, [-4.75, -4.6], PALE.wall2);
  for (const wall of [[-0.15, 0] as const, [3, 3.15] as const]) {
    block(W, wall, up, [-4.6, -2.65], PALE.wall2);
  }
  for (const x of [0.008, 2.992]) k.box(0.015, 0.08, 1.95, SKIRTING, x, 0.05, -3.625);
  k.box(3, 0.08, 0.015, SKIRTING, 1.5, 0.05, -4.592);
}

function lamps(W: World, glow: Kit): void {
  glow.cyl(0.22, 0.05, 0xfff4e6, 0, 2.67, 0, 0, 0, 0, 24);
  lamp(W, 0xfff4e6, 3.2, 9, 1.3, 0, 2.45, 0);
  lamp(W, 0xf4f6ff, 1.6, 5, 1.4, 1.5, 2.4, -3.6);
  for (const x of [-1.9, 0.3]) lamp(W, 0xffd9a6, 1.4, 4.5, 1.6, x, 0.95, 2.1);
}

function course(plan: PlanEntry[], animate: (dt: number) => void): Course {
  return {
    ...emptyCourse(),
    plan,
    spawn: { x: 1.6, y: 0, z: -3.9, yaw: Math.PI },
    walk: { x0: -2.7, x1: 2.7, z0: -2.2, z1: 2.2 },
    ems: { x: 0.9, z: -4.1, out: { x: 1.5, z: -4.3 } },
    animate,
  };
}
