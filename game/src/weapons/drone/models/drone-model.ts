// drone-model.ts: a drone as others see it: its frame, camera, propellers and what it carries. Its nose points to -Z.

import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { Kit } from '../../../world/kit';
import type { CarriedModel } from '../../carried/models';
import { type DroneKind, KINDS } from '../kinds';
import { bombModel } from './grenade';
import { akGlb, akMount } from './rifle-mount';
import { WIRE_NOSE, wirePaths, wireTube } from './wires';

export class DroneModel extends Group {
  readonly props: Mesh[] = []; // turned about Y by whoever flies it
  payload: Mesh | null = null; // the bomber's grenade

  constructor(readonly led: Mesh<BufferGeometry, MeshBasicMaterial>) {
    super();
  }

  /** Turns the propellers by so much, rad, each against its neighbours. */
  spin(angle: number): void {
    for (const [i, prop] of this.props.entries()) prop.rotation.y += i % 2 ? -angle : angle;
  }

  /** A short flash every 1.2 s. `time`: s. */
  blink(time: number): void {
    const k = time % 1.2 < 0.12 ? 1 : 0.18 + 0.06 * Math.sin(9 * time);
    this.led.material.color.setRGB(k + 0.05, 0.16 * k, 0.12 * k);
  }
}

const HALF = Math.PI / 2; // lays a cylinder along Z
const CAM_UP = 0.44; // rad: level in fast flight
const CARBON = 0x1c1d1f;
const CORNERS = [
  [1, 1],
  [-1, 1],
  [1, -1],
  [-1, -1],
] as const;
const BLADE = { length: 0.085, thick: 0.0018, width: 0.013, pitch: 0.18 }; // m and rad
const FUSE = { x: 0, y: -0.035, z: -0.13 }; // m, tip of the warhead

/** `rifle`: the real one, for the drone that carries it. */
export function droneModel(kind: DroneKind = 'kamikaze', rifle: CarriedModel | null = null): DroneModel {
  const { fs } = KINDS[kind];
  const led = new Mesh(
    new SphereGeometry(0.0048, 8, 6),
    new MeshBasicMaterial({ color: 0xff2a1e, toneMapped: false }),
  );
  led.position.set(0, 0.05 + 0.036 * Math.cos(0.5), 0.05 - 0.036 * Math.sin(0.5));
  const model = new DroneModel(led);
  const kit = new Kit();
  addFrame(kit);
  if (kind === 'bomber') addRelease(kit);
  else addCamera(kit);
  if (kind === 'kamikaze') addWarhead(kit);
  if (kind === 'fpv') addActionCamera(kit);
  if (kind === 'rifle') addMount(kit, fs, rifle !== null);
  model.props.push(...propellers());
  const frame = new Group().add(kit.mesh({ roughness: 0.6, metalness: 0.3 }), led, ...model.props);
  frame.scale.setScalar(fs);
  model.add(frame);
  if (kind === 'bomber') hangGrenade(model, fs);
  if (rifle) model.add(akGlb(rifle));
  model.traverse((part) => {
    part.castShadow = part instanceof Mesh;
  });
  return model;
}

function addFrame(kit: Kit): void {
  for (const [sx, sz] of CORNERS) {
    kit
      .box(0.022, 0.005, 0.2, CARBON, 0.055 * sx, 0, 0.055 * sz, 0, Math.atan2(sx, sz))
      .cyl(0.014, 0.018, 0x3a3c40, 0.11 * sx, 0.011, 0.11 * sz, 0, 0, 0, 12)
      .cyl(0.004, 0.012, 0x999999, 0.11 * sx, 0.024, 0.11 * sz, 0, 0, 0, 6)
      .cyl(0.0025, 0.03, 0x777777, 0.026 * sx, 0.018, 0.045 * sz, 0, 0, 0, 6);
  }
  kit
    .box(0.07, 0.004, 0.11, CARBON, 0, 0.003, 0)
    .box(0.06, 0.004, 0.1, CARBON, 0, 0.034, 0)
    .box(0.036, 0.012, 0.036, 0x1f3b24, 0, 0.018, 0)
    .cyl(0.002, 0.07, 0x222222, 0, 0.05, 0.05, -0.5, 0, 0, 6)
    .box(0.036, 0.03, 0.075, 0x222a33, 0, 0.052, 0.005)
    .box(0.04, 0.032, 0.008, 0xaa2222, 0, 0.052, 0.02);
}

function addCamera(kit: Kit): void {
  kit
    .box(0.022, 0.022, 0.02, 0x111111, 0, 0.02, -0.052, CAM_UP)
    .cyl(0.007, 0.01, 0x333333, 0, 0.024, -0.064, HALF + CAM_UP, 0, 0, 10);
}

/** It looks down past the hooks that hold the grenade. */
function addRelease(kit: Kit): void {
  kit
    .box(0.022, 0.02, 0.022, 0x111111, 0, -0.008, -0.05)
    .cyl(0.007, 0.012, 0x333333, 0, -0.022, -0.05, 0, 0, 0, 10)
    .box(0.03, 0.018, 0.04, 0x222222, 0, -0.012, 0.01);
  for (const side of [-1, 1])
    kit.box(0.004, 0.024, 0.006, 0x8a8f96, 0.008 * side, -0.03, 0.01, 0, 0, 0.3 * side);
}

function addWarhead(kit: Kit): void {
  const green = 0x5f6b52;
  kit
    .cyl(0.028, 0.12, green, 0, -0.035, 0.02, HALF)
    .cone(0.012, 0.028, 0.07, green, 0, -0.035, -0.075, HALF) // laid down, a cone's top is its back
    .cyl(0.006, 0.02, 0x999999, 0, -0.035, -0.12, HALF, 0, 0, 8);
  for (const z of [-0.01, 0.05]) kit.torus(0.03, 0.0025, 0x111111, 0, -0.035, z);
  const { x, y, z } = WIRE_NOSE;
  for (const { pts, r } of wirePaths())
    kit.add(wireTube(pts, 1.15 * r, 4), 0xc4c4c4, FUSE.x - x, FUSE.y - y, FUSE.z - z);
}

function addActionCamera(kit: Kit): void {
  kit
    .box(0.03, 0.012, 0.03, 0xb01818, 0, 0.072, -0.03)
    .box(0.042, 0.03, 0.024, 0x151515, 0, 0.092, -0.032, -0.25)
    .cyl(0.008, 0.008, 0x333333, 0.01, 0.095, -0.047, HALF - 0.25, 0, 0, 10);
}

/** Both blades of a hub are one mesh. */
function propellers(): Mesh[] {
  const look = new MeshStandardMaterial({ color: new Color(0x2a2a2a), roughness: 0.5 });
  return CORNERS.map(([sx, sz]) => {
    const { length, thick, width, pitch } = BLADE;
    const blades = [-1, 1].map((side) =>
      new BoxGeometry(length, thick, width).rotateX(side * pitch).translate((side * length) / 2, 0, 0),
    );
    const hub = new Mesh(mergeGeometries(blades), look);
    hub.position.set(0.11 * sx, 0.032, 0.11 * sz);
    hub.rotation.y = 3 * Math.random();
    return hub;
  });
}

function hangGrenade(model: DroneModel, fs: number): void {
  model.payload = bombModel();
  model.payload.position.set(0, -0.042 * fs - 0.09, 0.01 * fs);
  model.add(model.payload);
}

/** At its true size within the scaled frame, so that both are one mesh. */
function addMount(kit: Kit, fs: number, loaded: boolean): void {
  const mount = new Kit();
  akMount(mount, fs, loaded);
  for (const { g } of mount.parts) g.scale(1 / fs, 1 / fs, 1 / fs);
  kit.parts.push(...mount.parts);
}
