// hosts.ts: burning fuel on vehicles, machines, doors and panes. It rides along, heats what it sticks to, and falls off
// when that breaks away.

import { Matrix4, type Object3D, Vector3 } from 'three';
import type { VehicleHit } from '../../cars/ray-vehicles';
import { chance } from '../../core/random';
import type { Panel } from '../../doors/records';
import type { Mover } from '../../world/movers';
import type { FireFX } from './fire-fx';
import {
  type CarPatch,
  type DoorPatch,
  type FirePatch,
  type GroundPatch,
  type MachinePatch,
  spill,
} from './patches';

type Stuck = Exclude<FirePatch, GroundPatch>;

const REACH = 0.02; // m: the drop has stopped just before the surface
const R = 0.12; // m
const CAR_HEATED_EVERY = 1; // s
const DOOR_HEATED_EVERY = 0.5; // s
const RUNS_DOWN = 0.6; // chance, on the side of a vehicle

// Copies of what the shared records of hits hold: glass that is heated may burst and ask again.
const lp = new Vector3();
const ln = new Vector3();
const wn = new Vector3();
const at = new Vector3();

/** A drop has flown to `p` along the unit vector `way`. */
export function stickCar(fire: FireFX, p: Vector3, way: Vector3, fuel: number): void {
  const { game } = fire;
  at.copy(p).addScaledVector(way, -REACH);
  const hit = game.rayVehicles?.(game.cars, at, way, 2 * REACH);
  if (!hit) return;
  const { car, part } = hit;
  wn.copy(hit.wn);
  if (part === 'wheel') {
    car.flameHeat += 0.6 * fuel;
    fire.addPatch(p.x, car.pos.y + 0.02, p.z, 0, 1, 0, 0.6 * fuel); // drips off the tyre
    return;
  }
  const on = rideCar(hit, p, wn);
  if (wn.y < 0.3 && chance(RUNS_DOWN)) spill(fire, p.x, car.pos.y + 0.3, p.z, 0.5 * fuel);
  else fire.addPatch(p.x, p.y, p.z, wn.x, wn.y, wn.z, 0.8 * fuel, { r: R, ...on });
  game.vehFlame?.(car, on.lp, on.ln, fuel);
}

/** For a patch at the point p of a car, or of a door of it, where the normal is n. */
export function rideCar({ car, leaf }: VehicleHit, p: Readonly<Vector3>, n: Readonly<Vector3>) {
  const inverse = new Matrix4().copy(car.poseOf(leaf)).invert();
  const hostKind = 'car' as const;
  return {
    host: car,
    hostKind,
    leaf,
    lp: p.clone().applyMatrix4(inverse),
    ln: n.clone().transformDirection(inverse),
  };
}

export function stickDoor(fire: FireFX, p: Vector3, way: Vector3, fuel: number): void {
  const { doors } = fire.game;
  at.copy(p).addScaledVector(way, -REACH);
  const hit = doors?.raycast(at, way, 2 * REACH);
  if (!doors || !hit) return;
  const { door: host, cell, mat } = hit;
  lp.copy(hit.lp);
  ln.copy(hit.ln);
  wn.copy(hit.wn);
  if (isGlass(host) || mat === doors.GLASS_MAT) {
    doors.heatGlass(host, lp.x, lp.y, 1.1 * fuel, { laminated: isWindscreen(host) });
  }
  const on = { r: R, host, hostKind: 'door', lp, ln, cell } as const;
  fire.addPatch(p.x, p.y, p.z, wn.x, wn.y, wn.z, 0.7 * fuel, on);
}

/** A drop has flown to `p`, on the face of a machine with the normal n. */
export function stickMachine(fire: FireFX, { drawn }: Mover, p: Vector3, n: Vector3, fuel: number): void {
  if (!drawn || (n.y < 0.3 && chance(RUNS_DOWN))) {
    spill(fire, p.x + REACH * n.x, p.y, p.z + REACH * n.z, 0.5 * fuel);
  } else fire.addPatch(p.x, p.y, p.z, n.x, n.y, n.z, 0.8 * fuel, { r: R, ...rideOn(drawn, p, n) });
}

/** For a patch at the point p of a machine, whose face there has the normal n. */
export function rideOn(host: Object3D, p: Readonly<Vector3>, n: Readonly<Vector3>) {
  host.updateWorldMatrix(true, false);
  const inverse = host.matrixWorld.clone().invert();
  const hostKind = 'machine' as const;
  return { host, hostKind, lp: p.clone().applyMatrix4(inverse), ln: n.clone().transformDirection(inverse) };
}

/** Moves a patch with its host, and heats that. False when the host is gone, or has taken it under water. */
export function hostStep(fire: FireFX, p: Stuck, dt: number): boolean {
  if (fire.world.waterDepth(p.x, p.y, p.z) > 0) return false;
  if (p.hostKind === 'machine') return onMachine(p);
  return p.hostKind === 'car' ? onCar(fire, p, dt) : onDoor(fire, p, dt);
}

function onMachine(p: MachinePatch): boolean {
  p.host.updateWorldMatrix(true, false);
  follow(p, p.host.matrixWorld);
  return p.host.visible; // a parked train is hidden
}

function onCar({ game }: FireFX, p: CarPatch, dt: number): boolean {
  follow(p, p.host.poseOf(p.leaf));
  if (due(p, dt, CAR_HEATED_EVERY)) game.vehFlame?.(p.host, p.lp, p.ln, 0.6);
  return true;
}

function onDoor(fire: FireFX, p: DoorPatch, dt: number): boolean {
  const { doors } = fire.game;
  const { host, cell } = p;
  if (!doors?.list.includes(host) || !holds(host, cell)) {
    fire.fuelDrop(p.x, p.y, p.z, 0.5 * p.nx, 0, 0.5 * p.nz, Math.min(1, 0.1 * p.fuel));
    return false;
  }
  follow(p, host.M);
  if (!due(p, dt, DOOR_HEATED_EVERY)) return true;
  const glass = isGlass(host) || (cell >= 0 && host.sheet?.mat[cell] === doors.GLASS_MAT);
  if (glass) doors.heatGlass(host, p.lp.x, p.lp.y, 0.45, { laminated: isWindscreen(host) });
  else doors.burnWood(host, p.lp, p.ln, 0.14 * Math.min(1.5, 0.5 + 0.1 * p.fuel), p);
  return true;
}

/** Whether the cell on which a patch sits is still there. */
function holds({ sheet, pid }: Panel, cell: number): boolean {
  return cell < 0 || !sheet || (Boolean(sheet.alive[cell]) && sheet.owner[cell] === pid);
}

function follow(p: Stuck, toWorld: Readonly<Matrix4>): void {
  at.copy(p.lp).applyMatrix4(toWorld);
  wn.copy(p.ln).transformDirection(toWorld);
  p.x = at.x;
  p.y = at.y;
  p.z = at.z;
  p.nx = wn.x;
  p.ny = wn.y;
  p.nz = wn.z;
}

function due(p: CarPatch | DoorPatch, dt: number, every: number): boolean {
  p.heatT += dt;
  if (p.heatT < every) return false;
  p.heatT = 0;
  return true;
}

const isGlass = ({ kind, window }: Panel) => kind === 'carglass' || Boolean(window);

/** Laminated: fire opens it at the spot, where other glass shatters. */
const isWindscreen = ({ door }: Panel) => door !== null && door.attach?.glass?.[0] === door;
